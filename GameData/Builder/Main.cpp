// Builds the data that the player reads from the JSON files of a project:
//
//     databuilder PROJECT DATA_FOLDER [DEFAULT_RESOURCES [DEPENDENCY_FILE]]
//
// The data folder holds the assemblies of the scripts already, if there are any. The dependency file tells a
// build tool which files the data was built from.

#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/DataBuilder.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Mono/ScriptRuntime.h"
#include "Runtime/Player/EngineInitialization.h"
#include "Runtime/Player/ObjectUnloading.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Utilities/File.h"
#include "Runtime/Utilities/PathUtility.h"

// Starts and ends as in the player, but without sound and graphics.
class Engine {
 public:
    explicit Engine(const std::string& dataFolder)
        : m_HasScripts(IsRegularFile(JoinPath(dataFolder, "mscorlib.dll"))) {
        if (m_HasScripts && !ScriptRuntimeStartup(dataFolder, dataFolder))
            throw std::runtime_error("the scripts in " + dataFolder + " cannot be used");
        InitializeEngine();
        // Texts that name no font are measured in the default one.
        RegisterBuiltinResources(GetBuiltinResourceManager());
        // The constructors of scripts run while their components are built, and may use the level's settings.
        for (int slot = kGlobalManagerCount; slot < kManagerSlotCount; ++slot) {
            ManagerContext& context = AccessManagerContext();
            context.m_Managers[slot] = CreateGameManager(context.m_ManagerClassIDs[slot]);
        }
    }
    Engine(const Engine&) = delete;
    ~Engine() {
        UnloadEverything();
        if (m_HasScripts) ScriptRuntimeShutdown();
    }

 private:
    bool m_HasScripts;
};

// The folder Raw beside the project file holds what the player opens by path, such as movies.
static void CopyRawFiles(const std::string& projectFile, const std::string& dataFolder, BuildInput& input) {
    namespace fs = std::filesystem;
    const fs::path source = fs::absolute(projectFile).parent_path() / "Raw";
    const fs::path target = fs::path(dataFolder) / "Raw";
    const bool hasSource = fs::is_directory(source);
    if (hasSource && fs::exists(target) && fs::equivalent(source, target)) return;
    fs::remove_all(target);
    // Folders are dependencies too: their modification time changes when something is added to them.
    if (!hasSource) {
        input.AddDependency(source.parent_path());
        return;
    }
    fs::copy(source, target, fs::copy_options::recursive);
    input.AddDependency(source);
    for (const fs::path& path : fs::recursive_directory_iterator(source)) input.AddDependency(path);
}

static std::string EscapeForMake(const std::string& path) {
    std::string escaped;
    for (const char character : std::filesystem::absolute(path).string()) {
        if (character == ' ' || character == '#') escaped += '\\';
        escaped += character == '$' ? "$$" : std::string(1, character);
    }
    return escaped;
}

static void WriteDependencies(const std::string& path, const std::string& dataFolder,
                              const BuildInput& input) {
    std::ofstream out(path);
    out << EscapeForMake(dataFolder + "/mainData") << ":";
    for (const std::string& file : input.GetFiles()) out << " \\\n " << EscapeForMake(file);
    out << "\n";
}

int main(int argumentCount, char** arguments) {
    if (argumentCount < 3 || argumentCount > 5) {
        std::fprintf(stderr, "usage: %s PROJECT DATA_FOLDER [DEFAULT_RESOURCES [DEPENDENCY_FILE]]\n",
                     arguments[0]);
        return 2;
    }
    const std::string dataFolder = std::filesystem::absolute(arguments[2]).string();
    BuildInput input;
    try {
        const Engine engine(dataFolder);
        // The constructors of scripts run while their components are built.
        const DestructionScope scope;
        DataBuilder builder(input);
        if (argumentCount > 3) builder.AddDefaultResources(arguments[3]);
        builder.AddProject(arguments[1]);
        builder.WriteDataFiles(dataFolder);
        if (input.GetErrorCount() == 0) CopyRawFiles(arguments[1], dataFolder, input);
    } catch (const std::exception& exception) {
        input.AddError({}, exception.what());
    }
    if (input.GetErrorCount() != 0) return 1;
    if (argumentCount > 4) WriteDependencies(arguments[4], dataFolder, input);
    return 0;
}
