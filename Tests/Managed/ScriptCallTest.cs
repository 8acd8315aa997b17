using OrvelEngine;

static class ScriptCallTest {
    public static void ArgumentsBecomeScriptText() {
        string quote = "\"";
        var cases = new[] {
            new[] { "f();", Call() },
            new[] { "f(1, 2.5, \"a\");", Call(1, 2.5f, "a") },
            new[] { "f(null, 7, 0.25);", Call(null, (byte)7, 0.25) },
            new[] { "f(\"\\\"\", \"x\");", Call('"', 'x') },
            new[] { "f(\"say \\\"a\\\"\");", Call("say " + quote + "a" + quote) },
            // Must not reach beyond its quotes.
            new[] { "f(\"\\\\\\\");alert(1)//\");", Call("\\" + quote + ");alert(1)//") },
            new[] { "f(new Array(1, 2, new Array(\"a\")));",
                    Call(new object[] { 1, 2, new[] { "a" } }, null).Replace(", null", "") },
            new[] { "f(\"True\", \"9\");", Call(true, 9L) },
        };
        var before = System.Threading.Thread.CurrentThread.CurrentCulture;
        System.Threading.Thread.CurrentThread.CurrentCulture = new System.Globalization.CultureInfo("de-DE");
        foreach (string[] c in cases)
            Check.Equal(c[0], c[1], "the call");
        Check.Equal("f(2.5);", Call(2.5f), "the call in German");
        System.Threading.Thread.CurrentThread.CurrentCulture = before;
    }

    static string Call(params object[] arguments) => Application.FormatScriptCall("f", arguments);

    public static void ScriptsEndInASemicolon() {
        foreach (var c in new[] { new[] { "", "" }, new[] { "a()", "a();" }, new[] { "a();", "a();" } })
            Check.Equal(c[1], Application.FinishScript(c[0]), "'" + c[0] + "'");
    }
}
