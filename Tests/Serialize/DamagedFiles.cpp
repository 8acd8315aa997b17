// Loads a data file cut at every length and with bytes changed at random. Every variant must be refused or
// load with zeros in the place of what is lost: without a crash, a hang, or an allocation that the file's
// size does not explain.
//
//     DamagedFiles [VARIANTS [SEED]]
//
// Run it in a build with sanitisers.

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <random>
#include <set>

#include "Runtime/Serialize/PathNamePersistentManager.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Serialize/TestDataFile.h"
#include "Tests/Serialize/TestObjects.h"

static constexpr unsigned kSecondsForOneFile = 20;

namespace {

using Bytes = std::vector<uint8_t>;

class Engine : public EngineTest {
 public:
    static void Start() { SetUpTestSuite(); }
    void TestBody() override {}
};

Bytes MakeDataFile(bool isSwapped) {
    Sample sample(kCreateUnregistered);
    sample.Fill();
    TestDataFile file;
    file.isSwapped = isSwapped;
    file.types = {&sample};
    file.externalFiles = {"elsewhere"};
    for (int32_t localFileID = 1; localFileID <= 4; ++localFileID) file.Add(localFileID, sample);
    return file.Encode();
}

void Load(const TemporaryFile& file, const Bytes& bytes) {
    file.Write(bytes);
    alarm(kSecondsForOneFile);
    PathNamePersistentManager manager(kCheckConsistencyOnLoad, 2);
    manager.LoadAllObjectsOfFile(file.GetPath());
    std::set<InstanceID> instanceIDs;
    manager.GetLoadedInstanceIDsAtPath(file.GetPath(), instanceIDs);
    for (const InstanceID instanceID : instanceIDs) DestroyObjectNow(InstanceIDToObject(instanceID));
}

void LoadCutAtEveryLength(const TemporaryFile& file, const Bytes& good) {
    for (size_t length = 0; length < good.size(); ++length) {
        Bytes bytes(good.begin(), good.begin() + static_cast<ptrdiff_t>(length));
        Load(file, bytes);
        // Again with a header that agrees, so that the cut is found further in.
        if (length < 12) continue;
        bytes[6] = static_cast<uint8_t>(length >> 8);
        bytes[7] = static_cast<uint8_t>(length);
        Load(file, bytes);
    }
}

void LoadWithChangedBytes(const TemporaryFile& file, const Bytes& good, std::mt19937& random) {
    static constexpr uint8_t kTellingBytes[] = {0x00, 0x01, 0x7F, 0x80, 0xFF};
    Bytes bytes = good;
    for (unsigned changes = 1 + random() % 4; changes > 0; --changes) {
        // Another file size, at bytes 4 to 7, only ever leads to a refusal.
        const size_t choice = random() % (bytes.size() - 4);
        uint8_t& byte = bytes[choice < 4 ? choice : choice + 4];
        byte = random() % 2 == 0 ? kTellingBytes[random() % std::size(kTellingBytes)]
                                 : static_cast<uint8_t>(random());
    }
    Load(file, bytes);
}

}  // namespace

int main(int argumentCount, char** arguments) {
    const long variants = argumentCount > 1 ? std::atol(arguments[1]) : 100000;
    const unsigned seed = argumentCount > 2 ? static_cast<unsigned>(std::atol(arguments[2])) : 1;
    std::printf("%ld files with changed bytes, seed %u\n", variants, seed);
    std::fflush(stdout);
    // Nearly every file gives a report.
    dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);

    Engine::Start();
    const TemporaryFile file("DamagedFile" + std::to_string(getpid()), {});
    std::mt19937 random(seed);
    for (const bool isSwapped : {false, true}) {
        const Bytes good = MakeDataFile(isSwapped);
        LoadCutAtEveryLength(file, good);
        for (long i = 0; i < variants / 2; ++i) LoadWithChangedBytes(file, good, random);
    }
    return 0;
}
