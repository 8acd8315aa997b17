using System;
using System.Collections;
using System.Reflection;

namespace OrvelEngine {
    /// <summary>
    /// Finds the dependencies of a script assembly, and logs its steps to the console for diagnosis.
    /// </summary>
    public class AssemblyHelper {
        /// <summary>
        /// The names of all assemblies that the given one references, directly or through others.
        /// </summary>
        public static string[] CollectReferencedAssemblyNames(Assembly assembly) {
            Console.WriteLine("Assemblies referenced by " + assembly.GetName().Name + ":");
            var found = new ArrayList();
            foreach (AssemblyName reference in assembly.GetReferencedAssemblies())
                AddReferencedAssembliesRecurse(Assembly.Load(reference), found);

            var names = new string[found.Count];
            for (int i = 0; i < names.Length; ++i) {
                names[i] = ((Assembly)found[i]).GetName().Name;
                Console.WriteLine("  " + names[i]);
            }
            return names;
        }

        /// <summary>Adds the assembly and what it references, each once.</summary>
        public static void AddReferencedAssembliesRecurse(Assembly assembly, ArrayList list) {
            if (assembly == null || list.Contains(assembly))
                return;
            Console.WriteLine("Adding " + assembly.GetName().Name);
            list.Add(assembly);
            foreach (AssemblyName reference in assembly.GetReferencedAssemblies()) {
                Console.WriteLine("Loading " + reference.Name);
                AddReferencedAssembliesRecurse(Assembly.Load(reference), list);
            }
        }
    }
}
