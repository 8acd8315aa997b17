using System.Globalization;

namespace OrvelEngine {
    internal static class Text {
        /// <summary>Formats with a decimal point whatever the device's language.</summary>
        public static string Format(string format, params object[] values) =>
            string.Format(CultureInfo.InvariantCulture, format, values);
    }
}
