#include "GameData/Builder/SoundImporter.h"

#include <cstring>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Importers.h"
#include "Platform/SoundFile.h"
#include "Runtime/Audio/AudioClip.h"

static std::span<const uint8_t> GetBytes(const ImportedFile& file) {
    return {reinterpret_cast<const uint8_t*>(file.contents.data()), file.contents.size()};
}

void ImportSound(ImportedFile& file) {
    Platform::SampledSound sound;
    std::string error;
    if (!Platform::ReadSampledSound(GetBytes(file), sound, error)) {
        file.input.AddError(file.place, "the sound cannot be read: " + error);
        return;
    }
    std::vector<uint8_t> bytes(sound.samples.size() * sizeof(int16_t));
    std::memcpy(bytes.data(), sound.samples.data(), bytes.size());
    static_cast<AudioClip&>(file.object)
        .SetSamples(sound.channels == 1 ? kAudioMono16 : kAudioStereo16, sound.samplesPerSecond,
                    std::move(bytes));
}

void ImportCompressedSound(ImportedFile& file) {
    const JsonValue* isCompressed = file.fields.Find("m_AppleNative");
    if (isCompressed && isCompressed->integer == 0) {
        ImportSound(file);
        return;
    }
    Platform::PackedSound sound;
    std::string error;
    if (!Platform::ReadPackedSound(GetBytes(file), sound, error)) {
        file.input.AddError(file.place, "the sound cannot be read: " + error);
        return;
    }
    static_cast<AudioClip&>(file.object)
        .SetCompressedSound(sound.format, std::move(sound.cookie), std::move(sound.packets),
                            std::move(sound.data));
}
