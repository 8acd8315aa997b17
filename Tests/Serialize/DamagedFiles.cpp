// Loads data files that are cut short or have bytes changed at random. Every variant must be refused or load
// with zeros in the place of what is lost: without a crash, a hang, or an allocation that the file's size
// does not explain.
//
//     DamagedFiles [VARIANTS [SEED]]
//
// Run it in a build with sanitisers.

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <random>
#include <set>

#include "GameData/Writer/DataFileWriter.h"
#include "Runtime/Serialize/PathNamePersistentManager.h"
#include "Runtime/Serialize/SerializedFile.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/GameData/DistinctValues.h"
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

Bytes MakeSampleFile(bool isSwapped) {
    Sample sample(kCreateUnregistered);
    sample.Fill();
    TestDataFile file;
    file.isSwapped = isSwapped;
    file.types = {&sample};
    file.externalFiles = {"elsewhere"};
    for (int32_t localFileID = 1; localFileID <= 4; ++localFileID) file.Add(localFileID, sample);
    return file.Encode();
}

// A file for each class of the engine, with one object that has a value in every field.
std::vector<Bytes> MakeFileOfEveryClass() {
    std::vector<Bytes> files;
    std::vector<ClassID> classes;
    ListDerivedClasses(Object::kClassID, classes, true);
    for (const ClassID classID : classes) {
        const std::unique_ptr<Object> object(ObjectFactory(classID, 0, kCreateRegistered));
        if (!object) continue;
        object->ApplyDefaults();
        PathNamePersistentManager manager(2);
        DistinctValues values(manager.FileIDToInstanceID("elsewhere", 1));
        NamedFieldRead reader(values);
        object->TransferByName(reader);
        const DataFileFormat format = {.version = 6, .isSwapped = files.size() % 2 == 1};
        files.push_back(EncodeDataFile(manager, "damaged", {{1, object.get()}}, format));
    }
    return files;
}

// Loads the objects completely, data-ready calls included.
void LoadSamples(const TemporaryFile& file, const Bytes& bytes) {
    file.Write(bytes);
    alarm(kSecondsForOneFile);
    PathNamePersistentManager manager(2);
    manager.LoadAllObjectsOfFile(file.GetPath());
    std::set<InstanceID> instanceIDs;
    manager.GetLoadedInstanceIDsAtPath(file.GetPath(), instanceIDs);
    for (const InstanceID instanceID : instanceIDs) DestroyObjectNow(InstanceIDToObject(instanceID));
}

// Only reads the fields, since most classes need a device for their data-ready call.
void ReadObjects(const TemporaryFile& file, const Bytes& bytes) {
    file.Write(bytes);
    alarm(kSecondsForOneFile);
    PathNamePersistentManager manager(2);
    const PersistentManager::ActiveFile active(manager, manager.PathNameToFileIndex("damaged", true));
    SerializedFile serialized;
    if (!serialized.OpenForRead(file.GetPath(), 16384, 2)) return;
    std::vector<int32_t> localFileIDs;
    serialized.GetAllFileIDs(localFileIDs);
    for (const int32_t localFileID : localFileIDs) UnloadObject(serialized.ReadObject(localFileID, 0));
}

// The header is adjusted to the cut, so that the reader notices it only later.
Bytes Cut(const Bytes& good, size_t length) {
    Bytes bytes(good.begin(), good.begin() + static_cast<ptrdiff_t>(length));
    for (size_t i = 0; i < 4 && length >= 12; ++i)
        bytes[4 + i] = static_cast<uint8_t>(length >> (24 - 8 * i));
    return bytes;
}

Bytes ChangeSomeBytes(const Bytes& good, std::mt19937& random) {
    static constexpr uint8_t kTellingBytes[] = {0x00, 0x01, 0x7F, 0x80, 0xFF};
    Bytes bytes = good;
    for (unsigned changes = 1 + random() % 4; changes > 0; --changes) {
        // Another file size, at bytes 4 to 7, only ever leads to a refusal.
        const size_t choice = random() % (bytes.size() - 4);
        uint8_t& byte = bytes[choice < 4 ? choice : choice + 4];
        byte = random() % 2 == 0 ? kTellingBytes[random() % std::size(kTellingBytes)]
                                 : static_cast<uint8_t>(random());
    }
    return bytes;
}

}  // namespace

int main(int argumentCount, char** arguments) {
    const size_t variants = argumentCount > 1 ? std::strtoul(arguments[1], nullptr, 10) : 100000;
    const unsigned seed = argumentCount > 2 ? static_cast<unsigned>(std::atol(arguments[2])) : 1;
    std::printf("%zu files with changed bytes, seed %u\n", variants, seed);
    std::fflush(stdout);
    // Nearly every file gives a report.
    dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);

    Engine::Start();
    const TemporaryFile file("DamagedFile" + std::to_string(getpid()), {});
    std::mt19937 random(seed);
    const Bytes samples[] = {MakeSampleFile(false), MakeSampleFile(true)};
    for (const Bytes& good : samples) {
        for (size_t length = 0; length < good.size(); ++length) {
            LoadSamples(file, Bytes(good.begin(), good.begin() + static_cast<ptrdiff_t>(length)));
            LoadSamples(file, Cut(good, length));
        }
    }
    const std::vector<Bytes> everyClass = MakeFileOfEveryClass();
    for (size_t i = 0; i < variants / 2; ++i) {
        LoadSamples(file, ChangeSomeBytes(samples[i % 2], random));
        const Bytes& good = everyClass[i % everyClass.size()];
        ReadObjects(file, i % 8 == 0 ? Cut(good, random() % good.size()) : ChangeSomeBytes(good, random));
    }
    return 0;
}
