using System;
using System.Collections;
using System.Reflection;
using System.Runtime.CompilerServices;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Makes arguments of any type. A sane one gets a call past its checks, so that a hostile one beside it arrives.
public static class Values
{
    private const int MaxDepth = 3;
    // More than a 16-bit index reaches.
    private const int HugeLength = 70000;
    // Each material is one more draw, and each component type one more sibling to notify: slow, but as ordered.
    private const int MaxCostlyLength = 300;
    private const int DistinctElements = 6;

    private static readonly float[] SaneFloats = { 0.1f, 0.5f, 1, 2, 10 };
    private static readonly float[] HostileFloats = {
        0, -1, float.NaN, float.NaN, float.PositiveInfinity, float.NegativeInfinity, float.MaxValue, float.MinValue,
        1e-40f, 1e-20f, 1e9f, 1e19f
    };
    private static readonly int[] SaneIntegers = { 0, 0, 1, 1, 2, 4, 16 };
    // The system grants 1 << 27 elements, but they are gigabytes. The squares of the last two overflow.
    private static readonly int[] HostileIntegers = { -1, 3, 32, int.MinValue, int.MaxValue, 1 << 27, 46341, 65536 };
    // 24 is the number of the block's vertices.
    private static readonly int[] SaneLengths = { 1, 2, 3, 24, 24 };
    private static readonly int[] HostileLengths = { 0, 1, 3, 24, HugeLength };
    private static readonly int[] GridLengths = { 0, 1, 1, 2, 17, 40 };
    private static readonly string[] HostileTexts = {
        null, "", "%s%n{0}", "\0\ud800\n\t/", new string('W', HugeLength)
    };
    private static readonly string[] Names = { "Crate", "Hear", "Untagged", "Horizontal", "Rigidbody", "box", "space" };
    // The names that mean something to the classes with these prefixes.
    private static readonly string[][] Vocabularies = {
        new[] { "Material", "_Color", "_MainTex", "_Matrix" },
        new[] { "Shader", "_Color", "_MainTex", "Diffuse" },
        new[] { "AnimationClip", "Hat", "localPosition.x", "localRotation.w" },
        new[] { "Animation", "Nod", "Nod", "Hear" },
        new[] { "MonoBehaviour", "Hear", "Linger" },
        new[] { "iPhoneUtils", "short.mov", "missing.mov", "http://127.0.0.1:1/" }
    };
    // These classes look texts up as host names. Nothing may leave this machine.
    private static readonly Type[] NetworkClasses = { typeof(Network), typeof(MasterServer), typeof(Ping) };
    private static readonly string[] Hosts = { null, "", "127.0.0.1", "127.0.0.1" };
    private static readonly Type[] SaneTypes = {
        typeof(Transform), typeof(Rigidbody), typeof(Light), typeof(Prompter)
    };
    private static readonly Type[] HostileTypes = {
        typeof(int), typeof(object), typeof(Object), typeof(Collider), typeof(Mesh), typeof(MonoBehaviour),
        typeof(IEnumerable), typeof(Vector3[]), typeof(System.Collections.Generic.List<>)
    };
    private static readonly Type[] BoxedTypes = {
        typeof(int), typeof(float), typeof(string), typeof(Vector3), typeof(GameObject), typeof(int[])
    };

    public static Specimens live = new Specimens();
    // Those of the round before: the engine's objects among them are destroyed.
    public static Specimens stale = new Specimens();
    // The class whose member is about to be called.
    public static Type callee;

    private static readonly Hashtable dataMembers = new Hashtable();
    private static int depth;

    public static object Make(Type type, bool isHostile)
    {
        if (type.IsByRef) type = type.GetElementType();
        if (type == typeof(bool)) return Dice.OneIn(2);
        if (type == typeof(float)) return Dice.Pick(isHostile ? HostileFloats : SaneFloats);
        if (type == typeof(string)) return MakeText(isHostile);
        if (type == typeof(IntPtr)) return IntPtr.Zero;
        if (type.IsEnum && !isHostile) return Dice.Pick(Enum.GetValues(type));
        if (type.IsEnum || type.IsPrimitive) return MakeInteger(type, isHostile);
        if (depth == MaxDepth || (isHostile && !type.IsValueType && Dice.OneIn(3))) return null;
        ++depth;
        try { return MakeCompound(type, isHostile); }
        finally { --depth; }
    }

    // Returns a copy of a structure or array with one hostile part, which is harder to refuse than a whole one.
    public static object Spoil(object value)
    {
        var array = value as Array;
        if (array == null) return SpoilMember(RuntimeHelpers.GetObjectValue(value));
        array = (Array)array.Clone();
        if (array.Length > 0) array.SetValue(Make(array.GetType().GetElementType(), true), Dice.Below(array.Length));
        return array;
    }

    private static object MakeInteger(Type type, bool isHostile)
    {
        var value = (int)Dice.Pick(isHostile ? HostileIntegers : SaneIntegers);
        if (type.IsEnum) return Enum.ToObject(type, value);
        if (type == typeof(byte)) return (byte)value;
        if (type == typeof(short)) return (short)value;
        if (type == typeof(ushort)) return (ushort)value;
        if (type == typeof(char)) return (char)value;
        return value;
    }

    private static object MakeText(bool isHostile)
    {
        if (Array.IndexOf(NetworkClasses, callee) >= 0) return Dice.Pick(Hosts);
        if (isHostile) return Dice.Pick(HostileTexts);
        foreach (string[] words in Vocabularies)
            if (callee.Name.StartsWith(words[0], StringComparison.Ordinal))
                return words[1 + Dice.Below(words.Length - 1)];
        return Dice.Pick(Names);
    }

    private static object MakeCompound(Type type, bool isHostile)
    {
        if (type == typeof(object)) return Make((Type)Dice.Pick(BoxedTypes), isHostile);
        if (type == typeof(Type)) return Dice.Pick(isHostile ? HostileTypes : SaneTypes);
        if (type == typeof(IEnumerator)) return Prompter.Linger();
        if (type == typeof(WindowCallback)) return new WindowCallback(id => Director.Cue("window"));
        if (type == typeof(GUICallback)) return new GUICallback(() => {});
        if (type.IsArray) return type.GetArrayRank() == 1 ? MakeArray(type, isHostile) : MakeGrid(type, isHostile);
        if (typeof(Object).IsAssignableFrom(type)) return (isHostile && Dice.OneIn(2) ? stale : live).Pick(type);

        // What the engine has handed out may hold handles that a script cannot make up.
        object value = RuntimeHelpers.GetObjectValue((isHostile && Dice.OneIn(4) ? stale : live).Pick(type));
        if (value == null || Dice.OneIn(4)) value = Construct(type) ?? value;
        return isHostile && value != null ? SpoilMember(value) : value;
    }

    private static object Construct(Type type)
    {
        if (!type.IsValueType && (type.IsAbstract || type.GetConstructor(Type.EmptyTypes) == null)) return null;
        object value = Activator.CreateInstance(type);
        // A style has a hundred settings, and works without any.
        if (type == typeof(GUIStyle)) return value;
        foreach (MemberInfo member in ListDataMembers(type)) Assign(value, member, false);
        return value;
    }

    private static object SpoilMember(object value)
    {
        ArrayList members = ListDataMembers(value.GetType());
        if (members.Count == 0) return value;
        if (value is ValueType && Dice.OneIn(8)) return Activator.CreateInstance(value.GetType());
        do Assign(value, (MemberInfo)Dice.Pick(members), true);
        while (Dice.OneIn(3));
        return value;
    }

    // Only what any script may write.
    private static ArrayList ListDataMembers(Type type)
    {
        const BindingFlags flags = BindingFlags.Public | BindingFlags.Instance;
        if (dataMembers.ContainsKey(type)) return (ArrayList)dataMembers[type];
        var members = new ArrayList();
        dataMembers[type] = members;
        if (type.Assembly != typeof(Object).Assembly) return members;
        foreach (FieldInfo field in type.GetFields(flags))
            if (!field.IsInitOnly) members.Add(field);
        foreach (PropertyInfo property in type.GetProperties(flags))
            if (property.GetSetMethod() != null && property.GetIndexParameters().Length == 0) members.Add(property);
        return members;
    }

    private static void Assign(object target, MemberInfo member, bool isHostile)
    {
        var field = member as FieldInfo;
        var property = member as PropertyInfo;
        if (field != null) field.SetValue(target, Make(field.FieldType, isHostile));
        else Caller.Call(property.GetSetMethod(), target, Make(property.PropertyType, isHostile));
    }

    private static Array MakeArray(Type type, bool isHostile)
    {
        Type element = type.GetElementType();
        var length = (int)Dice.Pick(isHostile ? HostileLengths : SaneLengths);
        if (element == typeof(Material) || element == typeof(Type)) length = Math.Min(length, MaxCostlyLength);
        Array array = Array.CreateInstance(element, length);
        int filled = Math.Min(array.Length, DistinctElements);
        for (int i = 0; i < filled; ++i) array.SetValue(Make(element, false), i);
        for (; filled < array.Length; filled *= 2)
            Array.Copy(array, 0, array, filled, Math.Min(filled, array.Length - filled));
        return isHostile && !Dice.OneIn(3) ? (Array)Spoil(array) : array;
    }

    private static Array MakeGrid(Type type, bool isHostile)
    {
        var lengths = new int[type.GetArrayRank()];
        for (int i = 0; i < lengths.Length; ++i)
            lengths[i] = isHostile && Dice.OneIn(2) ? (int)Dice.Pick(GridLengths) : 1;
        Array grid = Array.CreateInstance(type.GetElementType(), lengths);
        if (grid.Length > 0) grid.SetValue(Make(type.GetElementType(), isHostile), new int[lengths.Length]);
        return grid;
    }
}
