#include "Tests/Played/PlayedGame.h"

#include <sys/wait.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>

#include "Runtime/Images/PictureFiles.h"

namespace {

// All homes of this run, below one folder that goes with it.
class HomeFolders {
 public:
    HomeFolders() {
        std::string pattern = (std::filesystem::temp_directory_path() / "played-XXXXXX").string();
        m_Root = mkdtemp(pattern.data());
    }
    ~HomeFolders() {
        std::error_code ignored;
        std::filesystem::remove_all(m_Root, ignored);
    }
    std::string Make() {
        const std::filesystem::path home = m_Root / std::to_string(++m_Count);
        std::filesystem::create_directory(home);
        return home.string();
    }

 private:
    std::filesystem::path m_Root;
    std::atomic<int> m_Count = 0;
};

}  // namespace

std::string MakeHome() {
    static HomeFolders folders;
    return folders.Make();
}

std::string GetBundleOf(const std::string& name) {
    return std::string(PLAYED_BUNDLES) + "/" + name;
}

std::string CopyBundleOf(const std::string& name) {
    using std::filesystem::copy_options;
    const std::string bundle = MakeHome();
    std::filesystem::copy(GetBundleOf(name), bundle, copy_options::recursive | copy_options::copy_symlinks);
    return bundle;
}

PlayedGame Play(const std::string& name, const std::string& input, const std::string& home) {
    return PlayBundle(GetBundleOf(name), input, home);
}

PlayedGame PlayBundle(const std::string& bundle, const std::string& input, const std::string& home,
                      int limitInSeconds) {
    const std::string inputFile = home + "/input.txt";
    std::ofstream(inputFile) << input;
    // The variables go with the command, since games may be played side by side. A game that does not come to
    // its end is a failure like any other. The script runtime leaves its crash reports in the working folder.
    // In Germany 1.5 is written 1,5, which no script should notice.
    const std::string command =
        "cd '" + home + "' && ORVEL_BUNDLE='" + bundle + "' ORVEL_HOME='" + home + "' ORVEL_INPUT='" +
        inputFile + "' LC_ALL=de_DE.UTF-8 SDL_VIDEODRIVER=offscreen ALSOFT_DRIVERS=null timeout -k 5 " +
        std::to_string(limitInSeconds) + " " PLAYER " 2>&1";
    std::FILE* player = popen(command.c_str(), "r");
    std::string output;
    char buffer[4096];
    // Of an endless log only the beginning and the end are kept. Those of the long searches have some 20 MB.
    constexpr size_t kKeptBytes = 100 << 20;
    while (const size_t count = std::fread(buffer, 1, sizeof buffer, player)) {
        output.append(buffer, count);
        if (output.size() > 3 * kKeptBytes) output.erase(kKeptBytes, kKeptBytes);
    }
    const int status = pclose(player);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), output, home};
}

int GetNumberFromEnvironment(const char* name, int defaultValue) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : defaultValue;
}

std::string PlayedGame::GetEndOfOutput() const {
    constexpr size_t kLength = 12000;
    return m_Output.substr(m_Output.size() - std::min(m_Output.size(), kLength));
}

std::vector<std::string> PlayedGame::GetJournal() const {
    std::vector<std::string> journal;
    std::istringstream lines(m_Output);
    for (std::string line; std::getline(lines, line);) {
        // Reading shader texts leaves blanks on the output, which come before the next line of the journal.
        line.erase(0, line.find_first_not_of(' '));
        if (line.starts_with("# ")) journal.push_back(line.substr(2, line.find(" (Filename: ") - 2));
    }
    return journal;
}

std::vector<std::string> PlayedGame::GetJournal(const std::string& topic) const {
    const std::string prefix = topic + ": ";
    std::vector<std::string> lines;
    for (const std::string& line : GetJournal())
        if (line.starts_with(prefix)) lines.push_back(line.substr(prefix.size()));
    return lines;
}

Image PlayedGame::GetPicture(const std::string& name) const {
    std::ifstream file(m_Home + "/" + name + ".png", std::ios::binary);
    const std::string bytes((std::istreambuf_iterator<char>(file)), {});
    std::string error;
    return DecodePicture(bytes.data(), bytes.size(), error);
}
