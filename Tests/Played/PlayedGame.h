#pragma once

#include <string>
#include <vector>

#include "Runtime/Images/Image.h"

// What came of playing a small game in the real player, without display or sound card.
class PlayedGame {
 public:
    PlayedGame(int exitStatus, std::string output, std::string home)
        : m_ExitStatus(exitStatus), m_Output(std::move(output)), m_Home(std::move(home)) {}

    // 128 and more: a signal ended it.
    int GetExitStatus() const { return m_ExitStatus; }
    // All that the player printed.
    const std::string& GetOutput() const { return m_Output; }
    // Its last part, which is enough to show how the player died.
    std::string GetEndOfOutput() const;
    bool Says(const std::string& text) const { return m_Output.find(text) != std::string::npos; }
    // What scripts logged with a "# " before it, a line each.
    std::vector<std::string> GetJournal() const;
    // The journal's lines that start with "TOPIC: ", without that prefix.
    std::vector<std::string> GetJournal(const std::string& topic) const;

    // Where the player kept preferences, documents and pictures.
    const std::string& GetHome() const { return m_Home; }
    // Taken by a `picture NAME` of the input, or a screenshot "Documents/NAME.png".
    Image GetPicture(const std::string& name) const;

 private:
    int m_ExitStatus;
    std::string m_Output;
    std::string m_Home;
};

// A folder of its own, removed when the test program ends.
std::string MakeHome();

// Plays the project Tests/Played/NAME with recorded input. A home may be handed from one game to the next.
PlayedGame Play(const std::string& name, const std::string& input, const std::string& home = MakeHome());
// The same with a bundle folder of the test's making. A game that outlasts the time limit is ended.
PlayedGame PlayBundle(const std::string& bundle, const std::string& input,
                      const std::string& home = MakeHome(), int limitInSeconds = 120);
// The folder that holds the project's Data.
std::string GetBundleOf(const std::string& name);
// Returns a copy of that folder for the test to change.
std::string CopyBundleOf(const std::string& name);

// Seeded searches take the extent of their long run from environment variables.
int GetNumberFromEnvironment(const char* name, int defaultValue);
