using System;
using System.Globalization;

/// <summary>
/// Compares what the tests got with what they expect; a difference is told and the test goes on.
/// </summary>
static class Check {
    private static string test;
    public static int Failures { get; private set; }

    public static void Begin(string name) { test = name; }

    public static void Fail(string message) {
        ++Failures;
        Console.WriteLine("{0}: {1}", test, message);
    }

    public static void Equal(object expected, object actual, string what) {
        if (!Equals(expected, actual))
            Fail(string.Format(CultureInfo.InvariantCulture, "{0} is {1}, not {2}", what, Text(actual),
                               Text(expected)));
    }

    public static void True(bool condition, string what) => Equal(true, condition, what);
    public static void False(bool condition, string what) => Equal(false, condition, what);

    public static void Near(float expected, float actual, string what) {
        if (!(Math.Abs(expected - actual) <= 1e-6f * Math.Max(1, Math.Abs(expected))))
            Fail(string.Format(CultureInfo.InvariantCulture, "{0} is {1:R}, not {2:R}", what, actual,
                               expected));
    }

    public static void Throws<T>(Action action, string what) where T : Exception {
        try {
            action();
        } catch (T) {
            return;
        }
        Fail(what + " throws no " + typeof(T).Name);
    }

    private static string Text(object value) =>
        value == null    ? "null"
        : value is float ? ((float)value).ToString("R", CultureInfo.InvariantCulture)
                         : value.ToString();
}
