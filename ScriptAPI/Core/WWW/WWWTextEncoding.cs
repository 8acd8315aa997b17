using System;
using System.IO;
using System.Text;

namespace OrvelEngine {
    /// <summary>
    /// URL encoding, for URLs and forms, and quoted-printable encoding, for words in MIME headers.
    /// </summary>
    public static class WWWTextEncoding {
        private static readonly byte[] upperHexDigits = Encoding.ASCII.GetBytes("0123456789ABCDEF");
        private static readonly byte[] lowerHexDigits = Encoding.ASCII.GetBytes("0123456789abcdef");
        private const byte urlEscapeByte = (byte)'%';
        private const byte urlSpaceByte = (byte)'+';
        private static readonly byte[] urlEscapedBytes = Encoding.ASCII.GetBytes("%+&=#?/:;@,$\"<>'");
        private const byte qpEscapeByte = (byte)'=';
        private const byte qpSpaceByte = (byte)'_';
        private static readonly byte[] qpEscapedBytes = Encoding.ASCII.GetBytes("=_?\"()<>@");

        public static string UrlEncode(string text) => UrlEncode(text, Encoding.UTF8);
        public static string UrlEncode(string text, Encoding encoding) =>
            Encoding.ASCII.GetString(UrlEncode(encoding.GetBytes(text)));
        public static byte[] UrlEncode(byte[] bytes) =>
            EscapeBytes(bytes, urlEscapeByte, urlSpaceByte, urlEscapedBytes, false);

        public static string UrlDecode(string text) => UrlDecode(text, Encoding.UTF8);
        public static string UrlDecode(string text, Encoding encoding) =>
            encoding.GetString(UrlDecode(Encoding.ASCII.GetBytes(text)));
        public static byte[] UrlDecode(byte[] bytes) => UnescapeBytes(bytes, urlEscapeByte, urlSpaceByte);

        public static string QuotedPrintableEncode(string text) => QuotedPrintableEncode(text, Encoding.UTF8);
        public static string QuotedPrintableEncode(string text, Encoding encoding) =>
            Encoding.ASCII.GetString(QuotedPrintableEncode(encoding.GetBytes(text)));
        public static byte[] QuotedPrintableEncode(byte[] bytes) =>
            EscapeBytes(bytes, qpEscapeByte, qpSpaceByte, qpEscapedBytes, true);

        public static string QuotedPrintableDecode(string text) => QuotedPrintableDecode(text, Encoding.UTF8);
        public static string QuotedPrintableDecode(string text, Encoding encoding) =>
            encoding.GetString(QuotedPrintableDecode(Encoding.ASCII.GetBytes(text)));
        public static byte[] QuotedPrintableDecode(byte[] bytes) =>
            UnescapeBytes(bytes, qpEscapeByte, qpSpaceByte);

        public static bool IsPrintableAscii(string text) => IsPrintableAscii(text, Encoding.UTF8);
        public static bool IsPrintableAscii(string text, Encoding encoding) =>
            IsPrintableAscii(encoding.GetBytes(text));
        public static bool IsPrintableAscii(byte[] bytes) => Array.TrueForAll(bytes, IsPrintable);

        private static bool IsPrintable(byte b) => b >= 0x20 && b <= 0x7E;

        /// <summary>
        /// Replaces unprintable bytes and those in escapedSet with the escape byte and two hexadecimal
        /// digits.
        /// </summary>
        public static byte[] EscapeBytes(byte[] input, byte escape, byte space, byte[] escapedSet,
                                         bool upperCase) {
            byte[] digits = upperCase ? upperHexDigits : lowerHexDigits;
            var output = new MemoryStream(input.Length * 2);
            foreach (byte b in input) {
                if (b == ' ') {
                    output.WriteByte(space);
                } else if (!IsPrintable(b) || Array.IndexOf(escapedSet, b) >= 0) {
                    output.WriteByte(escape);
                    output.Write(ByteToHex(b, digits), 0, 2);
                } else {
                    output.WriteByte(b);
                }
            }
            return output.ToArray();
        }

        /// <summary>An escape byte that is not followed by two more bytes is copied unchanged.</summary>
        public static byte[] UnescapeBytes(byte[] input, byte escape, byte space) {
            var output = new MemoryStream(input.Length);
            for (int i = 0; i < input.Length; ++i) {
                if (input[i] == space) {
                    output.WriteByte((byte)' ');
                } else if (input[i] == escape && i + 2 < input.Length) {
                    output.WriteByte(HexToByte(input, i + 1));
                    i += 2;
                } else {
                    output.WriteByte(input[i]);
                }
            }
            return output.ToArray();
        }

        public static byte[] ByteToHex(byte value, byte[] digits) =>
            new[] { digits[value >> 4], digits[value & 15] };

        /// <summary>Parses two hexadecimal digits of either case. Returns '?' for anything else.</summary>
        public static byte HexToByte(byte[] bytes, int offset) {
            int high = HexValue(bytes[offset]), low = HexValue(bytes[offset + 1]);
            return high > 15 || low > 15 ? (byte)'?' : (byte)(high << 4 | low);
        }

        private static int HexValue(byte digit) {
            if (digit >= '0' && digit <= '9')
                return digit - '0';
            if (digit >= 'A' && digit <= 'F')
                return digit - 'A' + 10;
            if (digit >= 'a' && digit <= 'f')
                return digit - 'a' + 10;
            return digit;
        }
    }
}
