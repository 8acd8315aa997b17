using System;
using System.Collections;
using System.Reflection;
using OrvelEngine;

static class EntryPointTest {
    class Receiver {
        private string Greet() => "hello";
        private string Greet(string name) => "hello " + name;
        private static int Twice(int number) => 2 * number;
        private void Break() { throw new InvalidOperationException("broken"); }
    }

    class Heir : Receiver {}

    public static void CallsMethodsByName() {
        var receiver = new Receiver();
        Check.Equal("hello", SetupCoroutine.InvokeMember(receiver, "Greet", null), "without argument");
        Check.Equal("hello you", SetupCoroutine.InvokeMember(receiver, "Greet", "you"), "with argument");
        Check.Equal("hello you", SetupCoroutine.InvokeMember(new Heir(), "Greet", "you"),
                    "a private method of the base");
        Check.Equal(6, SetupCoroutine.InvokeStatic(typeof(Receiver), "Twice", (short)3),
                    "with a converted argument");
        Check.Throws<MissingMethodException>(() =>
            SetupCoroutine.InvokeMember(receiver, "Nothing", null), "a missing method");
        Check.Throws<TargetInvocationException>(() =>
            SetupCoroutine.InvokeMember(receiver, "Break", null), "a broken method");
    }

    class Plain : MonoBehaviour {}
    [RequiredComponents(typeof(Camera))]
    class One : MonoBehaviour {}
    [RequiredComponents(typeof(Light), typeof(Rigidbody))]
    class OneMore : One {}
    [RequiredComponents(typeof(Camera)), RequiredComponents(typeof(Light))]
    class Two : MonoBehaviour {}
    [RunsInEditor]
    class Edited : MonoBehaviour {}
    class EditedToo : Edited {}

    public static void ReadsWhatScriptsRequire() {
        Check.Equal(null, AttributeHelperEngine.GetRequiredComponents(typeof(Plain)), "without attribute");
        Check.Equal("Camera - -", Names(typeof(One)), "one attribute");
        Check.Equal("Light Rigidbody Camera", Names(typeof(OneMore)), "one more than the base");
        string two = Names(typeof(Two));
        Check.True(two == "Camera Light" || two == "Light Camera", "two attributes are " + two);

        Check.False(AttributeHelperEngine.CheckIsEditorScript(typeof(MonoBehaviour)),
                    "MonoBehaviour runs in the editor");
        Check.False(AttributeHelperEngine.CheckIsEditorScript(typeof(Plain)),
                    "a plain script runs in the editor");
        Check.True(AttributeHelperEngine.CheckIsEditorScript(typeof(EditedToo)),
                   "a script below a marked one does");
    }

    static string Names(Type script) =>
        string.Join(" ", Array.ConvertAll(AttributeHelperEngine.GetRequiredComponents(script), t =>
            t == null ? "-" : t.Name));

    public static void ExceptionsCarryTheEnginesCode() {
        var exceptions =
            new Exception[] { new OrvelException(), new MissingComponentException(),
                              new UnassignedReferenceException(), new MissingReferenceException() };
        foreach (Exception e in exceptions) {
            Check.Equal(unchecked((int)0x80004003), e.HResult, "the code of " + e.GetType().Name);
            Check.Equal(exceptions[0].Message, e.Message, "the message of " + e.GetType().Name);
        }
        Check.Equal("why", new OrvelException("why").Message, "a message of its own");
    }

    public static void ListsEachAssemblyOnce() {
        var console = Console.Out;
        Console.SetOut(System.IO.TextWriter.Null);
        var list = new ArrayList();
        Assembly engine = typeof(Vector3).Assembly;
        AssemblyHelper.AddReferencedAssembliesRecurse(engine, list);
        int count = list.Count;
        AssemblyHelper.AddReferencedAssembliesRecurse(engine, list);
        string[] names = AssemblyHelper.CollectReferencedAssemblyNames(engine);
        Console.SetOut(console);

        Check.Equal(engine, list[0], "the first");
        Check.Equal(count, list.Count, "the count after adding it again");
        Check.True(Array.IndexOf(names, "mscorlib") >= 0, "the class library is named");
    }
}
