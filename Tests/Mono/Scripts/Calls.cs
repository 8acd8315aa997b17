using System;
using System.Collections;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Threading;
using OrvelEngine;

/// Internal calls of every kind of value, each answered by the test's native code.
public class Calls {
    public struct Wide {
        public float a, b, c, d;
        public int e, f;
    }

    public int number { [MethodImpl(MethodImplOptions.InternalCall)] get; }

    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern int Sum(sbyte a, ushort b, long c, bool d);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern double Scale(float a, double b);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern Vector3 Turn(Vector3 v, Wide wide);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern Vector3 INTERNAL_CALL_Turn(ref Vector3 v, ref Wide wide, out float length);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern string Join(string[] words, string separator);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern string[] Split(string text);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern Vector3[] Scaled(Vector3[] vectors, float[] factors);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern int CountOrMinusOne(int[] numbers);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern Type Echo(Type type);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern void Raise(int kind);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern Matrix4x4 Unbound(int a);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern int Misfit(float a);

    [MethodImpl(MethodImplOptions.InternalCall)]
    public static extern TextAsset MakeText(string name);
    [MethodImpl(MethodImplOptions.InternalCall)]
    public static extern void Destroy(TextAsset text);
    [MethodImpl(MethodImplOptions.InternalCall)]
    public static extern string NameOf(TextAsset text);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern string NameOrNone(TextAsset text);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern TextAsset[] Reversed(TextAsset[] texts);

    static string Values() {
        Vector3 v = new Vector3(1, 2, 3);
        Wide wide = new Wide { a = 2, d = 10, e = 3, f = 4 };
        float length;
        Vector3 turned = INTERNAL_CALL_Turn(ref v, ref wide, out length);
        Vector3[] scaled = Scaled(new[] { v, turned }, new[] { 2f, 10f });
        return string.Join("|", Sum(-1, 65535, 1L << 20, true), Scale(1.5f, 2), Turn(v, wide).x, turned.z, length,
                           Join(new[] { "a", "\u00e4\u20ac\ud83d\ude00", null }, "-"), string.Join("+", Split("x y")),
                           scaled.Length, scaled[1].z, CountOrMinusOne(null), CountOrMinusOne(new int[3]),
                           Echo(typeof(Vector3)).Name, new Calls().number);
    }

    static string Caught(Action call) {
        try {
            call();
            return "nothing";
        } catch (Exception exception) {
            return exception.GetType().Name + ": " + exception.Message;
        }
    }

    static string Failures() {
        return string.Join("\n", Caught(() => Raise(0)), Caught(() => Raise(1)), Caught(() => Raise(2)),
                           Caught(() => Raise(3)), Caught(() => Unbound(1)), Caught(() => Misfit(1)),
                           Caught(() => Join(null, "")), Caught(() => NameOf(null)));
    }

    static string Objects() {
        TextAsset first = MakeText("first"), second = MakeText("second");
        TextAsset[] reversed = Reversed(new[] { first, null, second });
        string names = NameOf(reversed[0]) + NameOrNone(reversed[1]) + NameOf(reversed[2]);
        bool isSame = ReferenceEquals(reversed[2], first);
        Destroy(first);
        return string.Join("|", names, isSame, NameOrNone(first), Caught(() => NameOf(first)));
    }

    static int NullCallsWhileCollecting() {
        bool isDone = false;
        Thread collector = new Thread(() => {
            while (!Volatile.Read(ref isDone)) {
                GC.Collect();
                Thread.Sleep(10);
            }
        });
        collector.Start();
        int caught = 0;
        for (int i = 0; i < 100000; ++i) {
            try {
                NameOf(null);
            } catch (NullReferenceException) {
                ++caught;
            }
        }
        Volatile.Write(ref isDone, true);
        collector.Join();
        return caught;
    }

    static IEnumerable<int> Counting() {
        for (int i = 0; i < 3; ++i) yield return i;
    }

    static void Throw() {
        int sum = 0;
        foreach (int i in Counting()) sum += i;
        throw new InvalidOperationException("sum " + sum);
    }
}
