#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <vector>

#include "Runtime/Serialize/CacheReadCursor.h"
#include "Runtime/Serialize/FileCacherRead.h"

// Reads as many bytes as a level's textures and meshes have, through the cursor that objects are read with.
// The baseline is a plain read of the same file.
static constexpr size_t kSize = 64 << 20;

namespace {
class TemporaryFile {
 public:
    TemporaryFile() {
        const int descriptor = mkstemp(m_Path);
        const std::vector<char> bytes(kSize, 'x');
        if (descriptor == -1 || write(descriptor, bytes.data(), kSize) != ssize_t{kSize}) std::abort();
        close(descriptor);
    }
    ~TemporaryFile() { unlink(m_Path); }
    const char* GetPath() const { return m_Path; }

 private:
    char m_Path[32] = "/tmp/file-cache-XXXXXX";
};
}  // namespace

static const char* GetFile() {
    static const TemporaryFile file;
    return file.GetPath();
}

static void ReadBlockThroughFileCache(benchmark::State& state) {
    const char* path = GetFile();
    std::vector<char> bytes(kSize);
    for (auto _ : state) {
        FileCacherRead cache(path, 16384, 2);
        CacheReadCursor cursor;
        cursor.Open(cache, 0, kSize);
        cursor.ReadBytes(bytes.data(), kSize);
        cursor.Close();
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(state.iterations() * kSize);
}
BENCHMARK(ReadBlockThroughFileCache)->Unit(benchmark::kMillisecond);

static void ReadBlockPlainly(benchmark::State& state) {
    const char* path = GetFile();
    std::vector<char> bytes(kSize);
    for (auto _ : state) {
        FILE* file = fopen(path, "rb");
        if (fread(bytes.data(), 1, kSize, file) != kSize) std::abort();
        fclose(file);
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(state.iterations() * kSize);
}
BENCHMARK(ReadBlockPlainly)->Unit(benchmark::kMillisecond);
