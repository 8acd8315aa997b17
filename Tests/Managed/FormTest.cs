using System.Text;
using OrvelEngine;

static class FormTest {
    static readonly string boundary = new string('b', 40);

    static WWWPostData NewForm() => new WWWPostData(Encoding.ASCII.GetBytes(boundary));
    static string Body(WWWPostData form) => Encoding.UTF8.GetString(form.formBody);

    public static void TextGoesUrlEncoded() {
        WWWPostData form = NewForm();
        Check.Equal("", Body(form), "an empty form");
        form.AddTextField("a", 1);
        form.AddTextField("b", "x y");
        form.AddTextField("c&", "ä", Encoding.GetEncoding("iso-8859-1"));
        Check.Equal("a=1&b=x+y&c%26=%e4", Body(form), "the body");
        Check.Equal("application/x-www-form-urlencoded", form.formHeaders["Content-Type"], "the type");
    }

    public static void ABinaryFieldMakesParts() {
        WWWPostData form = NewForm();
        form.AddTextField("a_b", "x y");
        form.AddBinaryField("data", new byte[] { 65, 66 });
        form.AddBinaryField("ü\"", new byte[] { 67 }, "a=?b", "text/x");
        Check.Equal("multipart/form-data; boundary=\"" + boundary + "\"", form.formHeaders["Content-Type"],
                    "the type");
        string part = "\r\n--" + boundary;
        Check.Equal(part + "\r\nContent-Type: text/plain; charset=\"utf-8\"\r\n" +
                    "Content-Disposition: form-data; name=\"a_b\"\r\n\r\nx y" +
                    part + "\r\nContent-Type: application/octet-stream\r\n" +
                    "Content-Disposition: form-data; name=\"data\"; filename=\"data.dat\"\r\n\r\nAB" +
                    part + "\r\nContent-Type: text/x\r\n" +
                    "Content-Disposition: form-data; name=\"=?utf-8?Q?=C3=BC=22?=\"; " +
                    "filename=\"=?utf-8?Q?a=3D=3Fb?=\"\r\n\r\nC" +
                    part + "--\r\n", Body(form), "the body");
    }

    // The signature alone is no picture.
    public static void KnowsPictures() {
        var signature = new byte[] { 0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A };
        foreach (int length in new[] { 8, 9 }) {
            System.Array.Resize(ref signature, length);
            WWWPostData form = NewForm();
            form.AddBinaryField("p", signature);
            Check.Equal(length > 8, Body(form).Contains("image/png") && Body(form).Contains("p.png"),
                        length + " bytes are a picture");
        }
    }

    public static void AFailedFieldLeavesTheFormAsItWas() {
        WWWPostData form = NewForm();
        form.AddTextField("a", "1");
        Check.Throws<System.ArgumentNullException>(() => form.AddTextField("b", null),
                                                   "a text field without text");
        Check.Throws<System.NullReferenceException>(() => form.AddBinaryField("c", null),
                                                    "a field without contents");
        form.AddTextField("d", "2");
        Check.Equal("a=1&d=2", Body(form), "the body");
    }

    public static void BoundariesAreLettersAndDigits() {
        string all = "";
        for (int c = 48; c < 110; ++c)
            all += (char)WWWPostData.BoundaryCharacter(c);
        Check.Equal("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz", all, "the characters");
    }

    public static void EscapesAndReadsBack() {
        Check.Equal("%c3%a4+%25%2b", WWWTextEncoding.UrlEncode("ä %+"), "URL encoding");
        Check.Equal("=C3=A4_=3D=5F", WWWTextEncoding.QuotedPrintableEncode("ä =_"), "quoted-printable");
        Check.Equal("%4", WWWTextEncoding.UrlDecode("%4"), "a lone digit");
        Check.Equal("?", WWWTextEncoding.UrlDecode("%4g"), "a wrong digit");
        var every = new char[128];
        for (int i = 0; i < every.Length; ++i)
            every[i] = (char)i;
        string text = new string(every) + "äöü€";
        Check.Equal(text, WWW.UrlUnescape(WWW.UrlEscape(text)), "URL encoding there and back");
        Check.Equal(text, WWWTextEncoding.QuotedPrintableDecode(WWWTextEncoding.QuotedPrintableEncode(text)),
                    "quoted-printable there and back");
        Check.Equal(null, WWW.UrlEscape(null), "null escaped");
        Check.Equal("", WWW.UrlEscape(""), "nothing escaped");
        Check.Equal(null, WWW.UrlUnescape(null), "null unescaped");
    }
}
