#include "Runtime/Mono/ScriptAssemblies.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <system_error>

#include "Runtime/Mono/AOTModules.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

static ScriptAssemblies s_Assemblies;

// The libraries lie in the same folder as the game's assemblies, but hold no scripts.
static const char* const kLibraries[] = {"mscorlib.dll", "Boo.Lang.dll", "OrvelScript.Lang.dll",
                                         "OrvelEngine.dll"};

static MonoImage* LoadAssembly(const std::string& path) {
    MonoAssembly* assembly = mono_domain_assembly_open(mono_get_root_domain(), path.c_str());
    if (assembly) return mono_assembly_get_image(assembly);
    ReportMessageString("Failed to load the assembly '" + path + "'", 0, __FILE__, __LINE__,
                        kReportAssemblyLoad);
    return nullptr;
}

static std::vector<std::string> ListScriptAssemblyNames(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = entry.path().filename().string();
        if (entry.path().extension() == ".dll" && std::ranges::find(kLibraries, name) == std::end(kLibraries))
            names.push_back(name);
    }
    std::ranges::sort(names);
    return names;
}

const ScriptAssemblies& GetScriptAssemblies() {
    return s_Assemblies;
}

bool LoadScriptAssemblies(const std::string& assemblyFolder, const std::string& dataFolder) {
    s_Assemblies.engine = LoadAssembly(JoinPath(assemblyFolder, "OrvelEngine.dll"));
    if (!s_Assemblies.engine) return false;
    const std::vector<std::string> names = ListScriptAssemblyNames(dataFolder);
    // All are checked first, since loading one assembly loads those that it references.
    for (const std::string& name : names) {
        const std::string path = JoinPath(dataFolder, name);
        if (HasNativeCode(path)) continue;
        ReportMessageString("The native module '" + path + ".so' is missing or out of date", 0, __FILE__,
                            __LINE__, kReportAssemblyLoad);
        return false;
    }
    for (const std::string& name : names) {
        if (MonoImage* image = LoadAssembly(JoinPath(dataFolder, name)))
            s_Assemblies.scripts.push_back(image);
    }
    return true;
}

MonoClass* FindEngineScriptClass(const char* name) {
    return mono_class_from_name(s_Assemblies.engine, "OrvelEngine", name);
}

MonoClass* FindScriptClass(const char* nameSpace, const char* name) {
    for (MonoImage* image : s_Assemblies.scripts) {
        if (MonoClass* found = mono_class_from_name(image, nameSpace, name)) return found;
    }
    return mono_class_from_name(s_Assemblies.engine, nameSpace, name);
}

// A generic class, such as Pool`1, has no instances without its type arguments. Nor have the classes within
// it.
static bool IsGeneric(MonoClass* scriptClass) {
    return scriptClass && (std::strchr(mono_class_get_name(scriptClass), '`') ||
                           IsGeneric(mono_class_get_nesting_type(scriptClass)));
}

static std::vector<MonoClass*> CollectScriptClasses() {
    std::vector<MonoClass*> classes;
    for (MonoImage* image : s_Assemblies.scripts) {
        // The first row is the pseudo-class of module-level members.
        for (int row = 2; row <= mono_image_get_table_rows(image, MONO_TABLE_TYPEDEF); ++row) {
            MonoClass* scriptClass = mono_class_get(image, MONO_TOKEN_TYPE_DEF | static_cast<uint32_t>(row));
            if (!IsGeneric(scriptClass)) classes.push_back(scriptClass);
        }
    }
    return classes;
}

const std::vector<MonoClass*>& ListScriptClasses() {
    static const std::vector<MonoClass*> classes = CollectScriptClasses();
    return classes;
}

static MonoClass* FindInnerClass(MonoClass* outer, const std::string& name) {
    void* iterator = nullptr;
    while (MonoClass* inner = outer ? mono_class_get_nested_types(outer, &iterator) : nullptr)
        if (name == mono_class_get_name(inner)) return inner;
    return nullptr;
}

MonoClass* FindScriptClassByName(const std::string& name) {
    // The runtime's name for a class within another is Outer+Inner.
    const size_t plus = name.rfind('+');
    if (plus != std::string::npos)
        return FindInnerClass(FindScriptClassByName(name.substr(0, plus)), name.substr(plus + 1));
    const size_t dot = name.rfind('.');
    if (dot != std::string::npos) return FindScriptClass(name.substr(0, dot).c_str(), name.c_str() + dot + 1);
    if (MonoClass* found = FindScriptClass("", name.c_str())) return found;
    for (MonoClass* scriptClass : ListScriptClasses()) {
        if (!mono_class_get_nesting_type(scriptClass) && name == mono_class_get_name(scriptClass))
            return scriptClass;
    }
    return FindEngineScriptClass(name.c_str());
}

std::string GetUniqueClassName(MonoClass* scriptClass) {
    if (MonoClass* outer = mono_class_get_nesting_type(scriptClass))
        return GetUniqueClassName(outer) + "+" + mono_class_get_name(scriptClass);
    const std::string name = mono_class_get_name(scriptClass),
                      nameSpace = mono_class_get_namespace(scriptClass);
    return nameSpace.empty() || FindScriptClassByName(name) == scriptClass ? name : nameSpace + "." + name;
}
