using System;
using System.Collections.Generic;
using System.IO;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.Serialization;
using System.Runtime.Serialization.Formatters.Binary;
using System.Security.Cryptography;
using System.Threading;
using OrvelEngine;
using OrvelScript.Lang;

/// <summary>Members that are looked up at run time, where nothing is compiled any more.</summary>
public static class Language {
    class Thing {
        public float weight = 1;
        public float Grow(float by) => weight += by;
        public virtual int Rank => 3;
    }

    static string Tell() {
        var thing = new Thing();
        DynamicDispatch.SetProperty(thing, "weight", 2);
        DynamicDispatch.SetProperty(thing, "colour", "red");
        DynamicDispatch.SetProperty(thing, "twice", (Func<object, object>)(x => 2 * (int)x));
        string lengths = "";
        foreach (object sized in new object[] { "abc", new[] { 1, 2 } })
            lengths += DynamicDispatch.GetProperty(sized, "length");
        return string.Join(" ", DynamicDispatch.Invoke(thing, "Grow", 0.5f),
                           DynamicDispatch.GetProperty(thing, "colour"), DynamicDispatch.Invoke(thing, "twice", 7),
                           lengths, DynamicDispatch.GetProperty(thing, "none"),
                           typeof(Thing).GetProperty("Rank").GetValue(thing, null));
    }

    // Internal calls that take and return small structs by value.
    static string UseEngineProperties() {
        var gameObject = new GameObject("Thing");
        Transform transform = gameObject.transform;
        DynamicDispatch.SetProperty(transform, "position", new Vector3(1, 2, 3));
        typeof(Transform).GetProperty("localScale").SetValue(transform, new Vector3(4, 5, 6), null);
        DynamicDispatch.SetProperty(transform, "name", "Renamed");
        return string.Join(" ", transform.position.z, transform.localScale.z,
                           ((Vector3)DynamicDispatch.GetProperty(transform, "position")).y,
                           ((Quaternion)DynamicDispatch.GetProperty(transform, "rotation")).w,
                           ((Vector3)typeof(Transform).GetProperty("localScale").GetValue(transform, null)).x,
                           DynamicDispatch.GetProperty(gameObject, "name"));
    }

    static void Fail() { throw new InvalidOperationException("which is caught"); }

    static string HashInThread() {
        string hash = "";
        var thread = new Thread(() => {
            try {
                new ThreadStart(Fail).DynamicInvoke();
            } catch (Exception) {}
            hash = BitConverter.ToString(MD5.Create().ComputeHash(new byte[0]));
            throw new InvalidOperationException("which ends only this thread");
        });
        thread.Start();
        ThreadPool.QueueUserWorkItem(state => { throw new InvalidOperationException("which ends only this item"); });
        thread.Join();
        // Nothing waits for this one.
        new Thread(() => Thread.Sleep(Timeout.Infinite)).Start();
        return hash;
    }

    static string CallEngineInThread() {
        string told = "";
        var thread = new Thread(() => {
            told = Mathf.ClosestPowerOfTwo(5) + " ";
            try {
                new GameObject("Astray");
            } catch (OrvelException error) {
                told += error.Message;
            }
        });
        thread.Start();
        thread.Join();
        return told;
    }

    class Owner {
        public static string told = "";
        ~Owner() {
            try {
                new GameObject("Astray");
            } catch (OrvelException) {
                told = "refused";
            }
        }
    }

    static string CallEngineInFinalizer() {
        // In another thread, whose stack keeps no reference.
        var thread = new Thread(() => new Owner());
        thread.Start();
        thread.Join();
        GC.Collect();
        GC.WaitForPendingFinalizers();
        return Owner.told;
    }

    // Calls the finalisers of the engine's classes in another thread, as the runtime does.
    static string FindFailingFinalizers() {
        string failing = "";
        foreach (Type type in typeof(GameObject).Assembly.GetTypes()) {
            MethodInfo finalizer = type.GetMethod(
                "Finalize", BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.DeclaredOnly);
            if (finalizer == null)
                continue;
            RuntimeHelpers.RunClassConstructor(type.TypeHandle);
            object target = FormatterServices.GetUninitializedObject(type);
            var thread = new Thread(() => {
                try {
                    finalizer.Invoke(target, null);
                } catch (TargetInvocationException error) {
                    failing += type.Name + ": " + error.InnerException.Message + "\n";
                }
            });
            thread.Start();
            thread.Join();
        }
        return failing;
    }

    static int Endless => Endless + 1;

    // The lengths of two traces.
    static string FillStackTwice() {
        string lengths = "";
        for (int i = 0; i < 2; ++i) {
            try {
                lengths += Endless;
            } catch (StackOverflowException error) {
                lengths += error.StackTrace.Split('\n').Length + " ";
            }
        }
        return lengths;
    }

    // A saved game names the assembly of each type, not always that where it is now.
    static string SaveAndLoad() {
        var saved = new object[] { new Queue<string>(new[] { "mill" }), new Stack<int>(new[] { 7 }), TimeZoneInfo.Utc };
        var file = new MemoryStream();
        new BinaryFormatter().Serialize(file, saved);
        file.Position = 0;
        var loaded = (object[])new BinaryFormatter().Deserialize(file);
        return string.Join(" ", ((Queue<string>)loaded[0]).Peek(), ((Stack<int>)loaded[1]).Peek(), loaded[2]);
    }

    static string LoopOverNulls() {
        var array = new OrvelScript.Lang.Array(new[] { 1, 2 }) { length = 3 };
        for (var loop = Iteration.ToIterable(array); loop.MoveNext();)
            Iteration.WriteBackLoopValue(loop, Equals(loop.Current, 1) ? null : loop.Current);
        return array.Join();
    }

    struct Box<T> {
        public T content;
    }

    // A box within a box is a value type of its own.
    static int Pack<T>(T content, int layers) {
        if (layers == 0)
            return 0;
        IList<T> list = new List<T> { content };
        return list.IndexOf(content) + list.Count + Pack(new Box<T> { content = content }, layers - 1);
    }

    static string PackBoxes() => Pack(1, 100).ToString();
}
