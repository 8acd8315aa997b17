#include "Runtime/Mono/AOTModules.h"

#include <mono/jit/jit.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "Runtime/Mono/MonoHeaders.h"

// Empty in programs that may compile just in time, such as the data builder.
static std::set<std::string> s_LinkedAssemblies;

void UseOnlyAOTModules(std::initializer_list<AOTModule> modules) {
    mono_jit_set_aot_mode(MONO_AOT_MODE_FULL);
    for (const AOTModule& module : modules) {
        mono_aot_register_module(static_cast<void**>(module.info));
        s_LinkedAssemblies.insert(module.assemblyName);
    }
}

// Each compilation gives an assembly a new GUID. Empty if the file is not an assembly.
static std::string ReadAssemblyGUID(const std::string& path) {
    MonoImageOpenStatus status;
    MonoImage* image = mono_image_open(path.c_str(), &status);
    if (!image) return "";
    const std::string guid = mono_image_get_guid(image);
    mono_image_close(image);
    return guid;
}

bool HasNativeCode(const std::string& assemblyPath) {
    if (s_LinkedAssemblies.empty() || s_LinkedAssemblies.contains(std::filesystem::path(assemblyPath).stem()))
        return true;
    std::ostringstream module;
    if (!(module << std::ifstream(assemblyPath + ".so", std::ios::binary).rdbuf())) return false;
    // A module holds its assembly's GUID as text.
    return module.view().find(ReadAssemblyGUID(assemblyPath)) != std::string_view::npos;
}
