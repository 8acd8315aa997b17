using System;
using System.Collections;
using System.Collections.Generic;
using System.Reflection;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Calls the engine's public members with hostile arguments. Each call is printed before it is made.
public class HostileCaller : MonoBehaviour
{
    // The test quits a little after this many frames.
    const int CallingFrames = 30;
    const float DefaultFixedStep = 0.02f;
    static readonly float[] Floats = { 0, 1, -1, 0.5f, float.NaN, float.PositiveInfinity, float.NegativeInfinity, float.MaxValue, 1e-40f };
    static readonly int[] Integers = { 0, 1, 2, 16, -1, int.MinValue, int.MaxValue, 65536 };
    static readonly int[] Lengths = { 0, 1, 3, 3, 70000 };
    static readonly string[] Strings = { null, "", "a", "_MainTex" };
    // Members that leave the player or the level, or that reach the network.
    static readonly string[] LeftOut = { "Network", "MasterServer", "Ping", "WWW", "Application", "Debug" };
    System.Random random;
    readonly Dictionary<Type, object> pool = new Dictionary<Type, object>();

    T Pick<T>(T[] values) { return values[random.Next(values.Length)]; }

    // Returns the shared object of that type, made anew if it was destroyed; null if none can be made.
    object Live(Type type)
    {
        object found;
        if (pool.TryGetValue(type, out found) && (!(found is Object) || (Object)found != null)) return found;
        found = null;
        if (type == typeof(GameObject) || type == typeof(Object)) found = GameObject.CreatePrimitive(PrimitiveType.Cube);
        else if (typeof(Component).IsAssignableFrom(type))
        {
            GameObject host = GameObject.CreatePrimitive(PrimitiveType.Cube);
            found = host.GetComponent(type);
            if ((Object)found == null) found = host.AddComponent(type);
        }
        else if (type == typeof(Texture) || type == typeof(Texture2D)) found = new Texture2D(8, 8);
        else if (type == typeof(Material)) found = ((Renderer)Live(typeof(Renderer))).material;
        else if (type == typeof(Mesh)) found = ((MeshFilter)Live(typeof(MeshFilter))).mesh;
        else if (!type.IsAbstract && type.GetConstructor(Type.EmptyTypes) != null) found = Activator.CreateInstance(type);
        return pool[type] = found;
    }

    object Make(Type type)
    {
        if (type.IsByRef) type = type.GetElementType();
        if (type == typeof(float)) return Pick(Floats);
        if (type == typeof(int)) return Pick(Integers);
        if (type == typeof(bool)) return random.Next(2) == 0;
        if (type == typeof(string)) return Pick(Strings);
        if (type.IsEnum) return Enum.ToObject(type, Pick(Integers));
        if (type.IsValueType)
        {
            object value = Activator.CreateInstance(type);
            if (type.IsPrimitive) return value;
            foreach (FieldInfo field in type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic))
                if (field.FieldType.IsValueType && (field.IsPublic || field.FieldType != typeof(int))) field.SetValue(value, Make(field.FieldType));
            return value;
        }
        int kind = random.Next(6);
        if (kind == 0) return null;
        if (type.IsArray)
        {
            Array array = Array.CreateInstance(type.GetElementType(), new int[type.GetArrayRank()]);
            if (array.Rank > 1) return array;
            array = Array.CreateInstance(type.GetElementType(), Pick(Lengths));
            for (int i = 0; i < Math.Min(array.Length, 8); i++) array.SetValue(Make(type.GetElementType()), i);
            return array;
        }
        object live = Live(type);
        if (kind == 1 && live is Object) DestroyImmediate(live is Transform ? ((Transform)live).gameObject : (Object)live);
        return live;
    }

    // Returns whether the member was entered. An exception from it is a proper answer.
    bool Call(Type type, MethodBase member)
    {
        try
        {
            Console.WriteLine("preparing " + type.Name + "." + member.Name);
            object[] arguments = Array.ConvertAll(member.GetParameters(), p => Make(p.ParameterType));
            bool needsTarget = !member.IsStatic && !member.IsConstructor;
            object target = !needsTarget ? null : type.IsValueType ? Make(type) : Live(type);
            if (needsTarget && target == null) return false;
            Console.WriteLine("calling " + type.Name + "." + member.Name + "(" + string.Join(", ", Array.ConvertAll(arguments,
                a => a == null ? "null" : a is Array ? "[" + ((Array)a).Length + "]" : a is ValueType || a is string ? a.ToString() : a.GetType().Name)) + ")");
            if (!member.IsConstructor) member.Invoke(target, arguments);
            else pool[type] = ((ConstructorInfo)member).Invoke(arguments);
            return true;
        }
        catch (TargetInvocationException) { return true; }
        catch (Exception) { return false; }
    }

    static List<MethodBase> ListMembers()
    {
        const BindingFlags own = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;
        var members = new List<MethodBase>();
        foreach (Type type in typeof(GameObject).Assembly.GetExportedTypes())
        {
            if (typeof(Delegate).IsAssignableFrom(type)) continue;
            members.AddRange(type.GetMethods(own));
            members.AddRange(type.GetConstructors());
        }
        return members;
    }

    static int ReadSetting(string name) { return int.Parse(Environment.GetEnvironmentVariable(name) ?? "1"); }

    static void RestoreTime()
    {
        Time.captureFramerate = 0;
        Time.fixedDeltaTime = DefaultFixedStep;
        Time.maximumDeltaTime = 1f / 3;
        Time.timeScale = 1;
    }

    IEnumerator Start()
    {
        random = new System.Random(ReadSetting("ORVEL_ARGUMENTS_SEED"));
        int tries = ReadSetting("ORVEL_ARGUMENTS_TRIES"), reached = 0;
        List<MethodBase> members = ListMembers();
        int membersPerFrame = members.Count / CallingFrames + 1;
        for (int index = 0; index < members.Count; index++)
        {
            if (index % membersPerFrame == 0)
            {
                // The shortest fixed step is legal, but makes thousands of physics steps a frame.
                Time.fixedDeltaTime = Mathf.Max(Time.fixedDeltaTime, DefaultFixedStep);
                yield return null;
                RestoreTime();
            }
            MethodBase member = members[index];
            if (Array.Exists(LeftOut, member.DeclaringType.Name.Contains) || member.Name.Contains("Movie")) continue;
            bool wasCalled = false;
            for (int i = 0; i < tries; i++) wasCalled |= Call(member.DeclaringType, member);
            if (wasCalled) reached++;
        }
        Debug.Log("# reached: " + reached + " of " + members.Count);

        RestoreTime();
        Physics.sleepVelocity = 0;
        Physics.gravity = new Vector3(0, -10, 0);
        Rigidbody body = (Rigidbody)new GameObject().AddComponent(typeof(Rigidbody));
        yield return new WaitForSeconds(0.2f);
        Debug.Log("# falls: " + (body.position.y < 0));
    }
}
