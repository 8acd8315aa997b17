using System;
using System.Collections;
using System.Reflection;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Calls members of the engine by reflection. Each call is printed first, so that the log shows where the player died.
public static class Caller
{
    private const int ShownLength = 60;
    // These end the player or leave it by design.
    private static readonly string[] LeftOut = { "Quit", "OpenURL", "CommitSuicide" };

    private static readonly Hashtable called = new Hashtable();

    public static string lastCall;

    public static bool HasCalled(MethodBase member) { return called.ContainsKey(member); }

    // The public methods, accessors and constructors, those of one class together.
    public static ArrayList ListMembers()
    {
        const BindingFlags flags =
            BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;
        Type[] types = typeof(Object).Assembly.GetExportedTypes();
        Dice.Shuffle(types);
        var members = new ArrayList();
        foreach (Type type in types)
        {
            if (type.IsInterface || typeof(Delegate).IsAssignableFrom(type)) continue;
            var own = new ArrayList(type.GetConstructors());
            foreach (MethodInfo method in type.GetMethods(flags))
                if (Array.IndexOf(LeftOut, method.Name) < 0) own.Add(method);
            Dice.Shuffle(own);
            members.AddRange(own);
        }
        return members;
    }

    // Usually one argument is hostile, sometimes none or several.
    public static void CallWithAnything(MethodBase member)
    {
        Values.callee = member.DeclaringType;
        ParameterInfo[] parameters = member.GetParameters();
        var arguments = new object[parameters.Length];
        int hostile = Dice.OneIn(5) ? -1 : Dice.Below(Math.Max(arguments.Length, 1));
        for (int i = 0; i < arguments.Length; ++i)
            arguments[i] = Values.Make(parameters[i].ParameterType, i == hostile || Dice.OneIn(8));

        object target = null;
        if (!member.IsStatic && !member.IsConstructor)
        {
            target = Values.Make(member.DeclaringType, Dice.OneIn(6)) ?? Values.Make(member.DeclaringType, false);
            if (target == null) return;
        }
        Keep(Call(member, target, arguments), member.IsConstructor);
        foreach (object argument in arguments)
            if (argument is ValueType) Keep(argument, false);
    }

    // Returns null if the member throws, which is a proper answer.
    public static object Call(MethodBase member, object target, params object[] arguments)
    {
        lastCall = member.DeclaringType.Name + "." + member.Name + "(" +
                   string.Join(", ", Array.ConvertAll(arguments, Describe)) + ")";
        if (target is Object && (Object)target) lastCall += " on " + Describe(((Object)target).name);
        Console.WriteLine("calling " + lastCall);
        called[member] = true;
        try
        {
            if (member.IsConstructor) return ((ConstructorInfo)member).Invoke(arguments);
            return member.Invoke(target, arguments);
        }
        // Reflection wraps all that the member throws, except for overflows.
        catch (Exception thrown) when (thrown is TargetInvocationException || thrown is OverflowException)
        {
            Console.WriteLine("throws " + (thrown.InnerException ?? thrown).GetType().Name);
            return null;
        }
    }

    // Of the engine's objects only new ones are kept: the others may be the director, or be shared by all levels.
    private static void Keep(object result, bool isNew)
    {
        if (isNew || !(result is Object || result is GUIStyle || result is ControlContent)) Values.live.Add(result);
    }

    private static string Describe(object value)
    {
        if (value == null) return "null";
        if (value is Array) return value.GetType().GetElementType().Name + "[" + ((Array)value).Length + "]";
        if (value is Object) return ((Object)value ? "" : "destroyed ") + value.GetType().Name;
        if (!(value is ValueType || value is string || value is Type)) return value.GetType().Name;
        string text = value.ToString().Replace('\n', ' ');
        return text.Length > ShownLength ? text.Substring(0, ShownLength) + "..." : text;
    }
}
