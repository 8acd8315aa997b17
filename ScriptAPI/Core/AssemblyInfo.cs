using System.Runtime.CompilerServices;

[assembly: InternalsVisibleTo("ManagedTest")]
