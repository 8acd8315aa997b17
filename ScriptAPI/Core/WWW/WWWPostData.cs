using System;
using System.Collections;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Text;

namespace OrvelEngine {
    /// <summary>
    /// Builds an HTTP form body: URL-encoded if it has only text fields, multipart if it has a binary field.
    /// </summary>
    public class WWWPostData {
        private const string PngSignature = "\u0089PNG\r\n\u001A\n";
        private const string EncodedWordOpener = "=?";
        private const string EncodedWordCloser = "?=";

        // Parallel lists with one entry per field.
        private readonly List<byte[]> fieldData = new List<byte[]>();
        private readonly List<string> fieldNames = new List<string>();
        private readonly List<string> fileNames = new List<string>();
        private readonly List<string> contentTypes = new List<string>();
        private readonly byte[] boundary;
        private bool hasBinaryFields;

        public WWWPostData() : this(NewBoundary()) {}

        internal WWWPostData(byte[] boundary) { this.boundary = boundary; }

        // The boundary must not occur in any part, so it is 40 random letters and digits.
        private static byte[] NewBoundary() {
            var boundary = new byte[40];
            for (int i = 0; i < boundary.Length; ++i)
                boundary[i] = BoundaryCharacter(Random.Range(48, 110));
            return boundary;
        }

        // Maps 48 to 109 onto the digits, upper-case and lower-case letters, skipping the gaps in ASCII.
        internal static byte BoundaryCharacter(int c) {
            if (c > '9')
                c += 'A' - '9' - 1;
            if (c > 'Z')
                c += 'a' - 'Z' - 1;
            return (byte)c;
        }

        public void AddTextField(string name, int value) =>
            AddTextField(name, value.ToString(CultureInfo.InvariantCulture));
        public void AddTextField(string name, string value) => AddTextField(name, value, Encoding.UTF8);
        public void AddTextField(string name, string value, Encoding encoding) =>
            AddField(name, null, encoding.GetBytes(value),
                     "text/plain; charset=\"" + encoding.WebName + "\"");

        public void AddBinaryField(string name, byte[] contents) => AddBinaryField(name, contents, null);
        public void AddBinaryField(string name, byte[] contents, string fileName) =>
            AddBinaryField(name, contents, fileName, null);

        /// <summary>A missing file name or content type is derived from the contents.</summary>
        public void AddBinaryField(string name, byte[] contents, string fileName, string contentType) {
            bool isPng = IsPng(contents);
            AddField(name, fileName ?? name + (isPng ? ".png" : ".dat"), contents,
                     contentType ?? (isPng ? "image/png" : "application/octet-stream"));
            hasBinaryFields = true;
        }

        private static bool IsPng(byte[] contents) {
            if (contents.Length <= PngSignature.Length)
                return false;
            for (int i = 0; i < PngSignature.Length; ++i) {
                if (contents[i] != PngSignature[i])
                    return false;
            }
            return true;
        }

        private void AddField(string name, string fileName, byte[] contents, string contentType) {
            fieldNames.Add(name);
            fileNames.Add(fileName);
            fieldData.Add(contents);
            contentTypes.Add(contentType);
        }

        /// <summary>The HTTP headers to send with the body.</summary>
        public Hashtable formHeaders => new Hashtable {
            { "Content-Type",
              hasBinaryFields ? "multipart/form-data; boundary=\"" + Encoding.UTF8.GetString(boundary) + "\""
                              : "application/x-www-form-urlencoded" }
        };

        public byte[] formBody {
            get {
                var body = new MemoryStream(1024);
                if (hasBinaryFields)
                    WriteParts(body);
                else
                    WriteUrlEncoded(body);
                return body.ToArray();
            }
        }

        private void WriteUrlEncoded(Stream body) {
            for (int i = 0; i < fieldData.Count; ++i) {
                if (i > 0)
                    Write(body, "&");
                Write(body, WWWTextEncoding.UrlEncode(Encoding.UTF8.GetBytes(fieldNames[i])));
                Write(body, "=");
                Write(body, WWWTextEncoding.UrlEncode(fieldData[i]));
            }
        }

        private void WriteParts(Stream body) {
            for (int i = 0; i < fieldData.Count; ++i) {
                Write(body, "\r\n--");
                Write(body, boundary);
                Write(body, "\r\nContent-Type: " + contentTypes[i]);
                Write(body, "\r\nContent-Disposition: form-data; name=\"" + ForHeader(fieldNames[i]) + "\"");
                if (fileNames[i] != null)
                    Write(body, "; filename=\"" + ForHeader(fileNames[i]) + "\"");
                Write(body, "\r\n\r\n");
                Write(body, fieldData[i]);
            }
            Write(body, "\r\n--");
            Write(body, boundary);
            Write(body, "--\r\n");
        }

        // A name that cannot be quoted safely is written as a MIME encoded word.
        private static string ForHeader(string name) {
            Encoding encoding = Encoding.UTF8;
            if (WWWTextEncoding.IsPrintableAscii(name, encoding) && !name.Contains(EncodedWordOpener) &&
                !name.Contains("\""))
                return name;
            return EncodedWordOpener + encoding.HeaderName + "?Q?" +
                   WWWTextEncoding.QuotedPrintableEncode(name, encoding) + EncodedWordCloser;
        }

        private static void Write(Stream body, string text) => Write(body, Encoding.UTF8.GetBytes(text));
        private static void Write(Stream body, byte[] bytes) => body.Write(bytes, 0, bytes.Length);
    }
}
