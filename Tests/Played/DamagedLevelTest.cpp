#include <gtest/gtest.h>

#include <bit>
#include <cstring>
#include <fstream>
#include <iterator>
#include <limits>
#include <map>

#include "Runtime/Utilities/StringUtility.h"
#include "Tests/Played/PlayedGame.h"
#include "Tests/Played/SeededSearch.h"
#include "Tests/Played/StoredFields.h"
#include "Tests/Played/Tour.h"

// Plays the shipped levels with a few fields of their files changed. The player may report errors or refuse
// to start, but it must not crash or hang.

namespace {

using Bytes = std::vector<uint8_t>;

struct DataFile {
    std::string name;
    Bytes bytes;
    std::map<FieldKind, std::vector<StoredField>> fields;
};

DataFile ReadDataFile(const std::string& name) {
    std::ifstream stream(GetBundleOf("Tour") + "/Data/" + name, std::ios::binary);
    DataFile file = {name, Bytes(std::istreambuf_iterator<char>(stream), {}), {}};
    for (const StoredField& field : ListStoredFields(file.bytes)) file.fields[field.kind].push_back(field);
    return file;
}

struct Game {
    Game() {
        for (int i = 0; i < kTourLevelCount; ++i) levels.push_back(ReadDataFile("level" + std::to_string(i)));
        for (const char* name :
             {"mainData", "Looks", "Clips", "Sounds", "Prefabs", "Scripts", "orvel default resources"})
            sharedFiles.push_back(ReadDataFile(name));
    }

    std::vector<DataFile> levels;
    std::vector<DataFile> sharedFiles;
};

template <class Range>
const auto& Pick(const Range& range, std::mt19937& random) {
    return range[random() % std::size(range)];
}

const StoredField& PickField(const DataFile& file, std::mt19937& random) {
    using enum FieldKind;
    static constexpr FieldKind kWeightedKinds[] = {kReference, kReference, kReference, kClassID, kCount,
                                                   kInteger,   kInteger,   kFloat,     kFloat,   kFloat};
    while (true) {
        const auto fields = file.fields.find(Pick(kWeightedKinds, random));
        if (fields != file.fields.end()) return Pick(fields->second, random);
    }
}

int32_t ReadField(const DataFile& file, const StoredField& field) {
    int32_t value = 0;
    std::memcpy(&value, &file.bytes[field.offset], field.size);
    return value;
}

// Returns the bits of the new value.
int32_t PickValue(const DataFile& file, const StoredField& field, std::mt19937& random) {
    using Float = std::numeric_limits<float>;
    static constexpr float kFloats[] = {
        Float::quiet_NaN(), Float::infinity(), -Float::infinity(), Float::max(), -1e20f, 1e9f, 1e-30f, 0, -1};
    static constexpr int32_t kIntegers[] = {INT32_MIN, -1, 0, 1, 2, 3, 7, 32, 255, 4096, 1 << 20, INT32_MAX};
    if (field.kind == FieldKind::kFloat) return std::bit_cast<int32_t>(Pick(kFloats, random));
    if (field.kind == FieldKind::kInteger || random() % 8 == 0) return Pick(kIntegers, random);
    // Plausible values get furthest: a neighbour of the right one, or one that is right elsewhere.
    if (field.kind != FieldKind::kClassID && random() % 2 == 0)
        return ReadField(file, field) + static_cast<int32_t>(random() % 7) - 3;
    return ReadField(file, Pick(file.fields.at(field.kind), random));
}

// A copy of the game, in which one variant after another is played.
class Copy {
 public:
    explicit Copy(const Game& game) : m_Game(game) {}

    void PlayVariant(int seed, int fieldCount) {
        constexpr int kFramesInLevel = 8;
        constexpr int kLastFrame = kFramesInLevel + 6;

        std::mt19937 random(static_cast<unsigned>(seed));
        const int level = seed % kTourLevelCount;
        const DataFile& sharedFile = Pick(m_Game.sharedFiles, random);
        std::map<const DataFile*, Bytes> damaged;
        std::string changes;
        for (int i = 0; i < fieldCount; ++i) {
            const DataFile& file = random() % 3 == 0 ? sharedFile : m_Game.levels[static_cast<size_t>(level)];
            const StoredField& field = PickField(file, random);
            const int32_t value = PickValue(file, field, random);
            Bytes& bytes = damaged.try_emplace(&file, file.bytes).first->second;
            std::memcpy(&bytes[field.offset], &value, field.size);
            changes += "  " + file.name + ": " + field.name + " = " +
                       (field.kind == FieldKind::kFloat ? FormatString("%g", std::bit_cast<float>(value))
                                                        : std::to_string(value)) +
                       "\n";
        }

        for (const auto& [file, bytes] : damaged) Write(file->name, bytes);
        const PlayedGame game =
            PlayBundle(m_Bundle, MakeTourInput({level + 1, kFramesInLevel, kLastFrame}, random), m_Home);
        for (const auto& [file, bytes] : damaged) Write(file->name, file->bytes);

        EXPECT_TRUE(HasEndedCleanly(game))
            << "seed " << seed << " ended with status " << game.GetExitStatus() << "\n"
            << changes << game.GetEndOfOutput();
        if (game.Says("# left the level")) ++m_CompletedCount;
    }

    int GetCompletedCount() const { return m_CompletedCount; }

 private:
    static bool HasEndedCleanly(const PlayedGame& game) {
        // A sanitiser ends the player with the same status as a refusal to start.
        if (game.Says("Sanitizer") || game.Says("runtime error: ")) return false;
        return game.GetExitStatus() == 0 || (game.GetExitStatus() == 1 && game.Says("intialization failed"));
    }

    void Write(const std::string& name, const Bytes& bytes) const {
        std::ofstream(m_Bundle + "/Data/" + name, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }

    const Game& m_Game;
    std::string m_Bundle = CopyBundleOf("Tour");
    std::string m_Home = MakeHome();
    int m_CompletedCount = 0;
};

}  // namespace

TEST(DamagedLevels, NeitherCrashNorHangThePlayer) {
    const SeededSearch search("DAMAGE", kTourLevelCount);
    const int seedCount = search.GetSeedCount();
    const int fieldCount = GetNumberFromEnvironment("DAMAGE_FIELDS", 8);

    const Game game;
    std::vector<Copy> copies;
    for (int i = 0; i < SeededSearch::kPlayersAtOnce; ++i) copies.emplace_back(game);
    search.Run([&](int seed, size_t player) { copies[player].PlayVariant(seed, fieldCount); });

    int completedCount = 0;
    for (const Copy& copy : copies) completedCount += copy.GetCompletedCount();
    std::printf("%d of %d variants were played to their end\n", completedCount, seedCount);
    // Variants that never reach their level would pass without testing it.
    if (seedCount >= kTourLevelCount) {
        EXPECT_GT(completedCount, seedCount / 2);
    }
}
