using System;
using System.Globalization;
using System.Reflection;

/// <summary>Runs every public static method of the classes whose names end in "Test".</summary>
static class Program {
    static int Main() {
        // Before any of its methods is compiled.
        StandInEngine.Register();
        // As in the player.
        CultureInfo.DefaultThreadCurrentCulture = CultureInfo.InvariantCulture;
        int tests = 0;
        foreach (Type type in Assembly.GetExecutingAssembly().GetTypes()) {
            if (!type.Name.EndsWith("Test"))
                continue;
            foreach (MethodInfo test in type.GetMethods(BindingFlags.Public | BindingFlags.Static)) {
                ++tests;
                Check.Begin(type.Name + "." + test.Name);
                try {
                    test.Invoke(null, null);
                } catch (TargetInvocationException e) {
                    Check.Fail("threw " + e.InnerException);
                }
            }
        }
        Console.WriteLine("{0} tests, {1} failures", tests, Check.Failures);
        return tests > 0 && Check.Failures == 0 ? 0 : 1;
    }
}
