#include "Runtime/Audio/AudioClip.h"

#include <algorithm>
#include <numeric>

#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(AudioClip)

struct SoundRecordFieldType {
    static constexpr FieldShape kShape = FieldShape::kGroup;
    static constexpr TransferMetaFlags kNodeFlags = {};
    static constexpr bool kIsPlain = false;
};

template <>
struct FieldType<Platform::SoundFormat> : SoundRecordFieldType {
    static const char* GetTypeName() { return "AudioClip_AudioStreamBasicDescription"; }
    template <class Context>
    static void Transfer(Platform::SoundFormat& format, Context& transfer) {
        transfer.Transfer(format.sampleRate, "mSampleRate");
        transfer.Transfer(format.formatID, "mFormatID");
        transfer.Transfer(format.formatFlags, "mFormatFlags");
        transfer.Transfer(format.bytesPerPacket, "mBytesPerPacket");
        transfer.Transfer(format.framesPerPacket, "mFramesPerPacket");
        transfer.Transfer(format.bytesPerFrame, "mBytesPerFrame");
        transfer.Transfer(format.channelsPerFrame, "mChannelsPerFrame");
        transfer.Transfer(format.bitsPerChannel, "mBitsPerChannel");
        transfer.Transfer(format.reserved, "mReserved");
    }
};

template <>
struct FieldType<Platform::SoundPacket> : SoundRecordFieldType {
    static const char* GetTypeName() { return "AudioClip_AudioStreamPacketDescription"; }
    template <class Context>
    static void Transfer(Platform::SoundPacket& packet, Context& transfer) {
        transfer.Transfer(packet.startOffset, "mStartOffset");
        transfer.Transfer(packet.frames, "mVariableFramesInPacket");
        transfer.Transfer(packet.byteSize, "mDataByteSize");
    }
};

static void SwapSamples(std::vector<uint8_t>& samples) {
    for (size_t i = 0; i + 1 < samples.size(); i += 2) std::swap(samples[i], samples[i + 1]);
}

// 16-bit samples are stored in the file's byte order.
template <class Context>
void AudioClip::TransferSamples(Context& transfer) {
    const bool hasOtherOrder = (Context::kIsReading || Context::kIsWriting) &&
                               transfer.HasFlag(kTransferSwapped) &&
                               (m_Format == kAudioMono16 || m_Format == kAudioStereo16);
    if (hasOtherOrder && Context::kIsWriting) SwapSamples(m_Data->samples);
    transfer.TransferTypelessData(m_Data->samples, "audio data", kMetaInternal);
    if (hasOtherOrder) SwapSamples(m_Data->samples);
    if constexpr (Context::kIsReading) m_Size = static_cast<int32_t>(m_Data->samples.size());
}

template <class Context>
void AudioClip::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    // Channels that are playing keep the old data.
    if (Context::kIsReading && m_Data.use_count() > 1) m_Data = std::make_shared<SoundData>(*m_Data);
    transfer.TransferAs("SInt32", m_Format, "m_Format", kMetaFixed);
    transfer.Transfer(m_Length, "m_Length", kMetaFixed);
    transfer.Transfer(m_Frequency, transfer.IsCurrentVersion() ? "m_Frequency" : "m_Freq", kMetaFixed);
    transfer.Transfer(m_Size, "m_Size", kMetaFixed);
    transfer.Transfer(m_DecompressOnLoad, "m_DecompressOnLoad", kMetaFixed);
    transfer.Align();
    TransferSamples(transfer);
    transfer.Transfer(m_AppleNative, "m_AppleNative", kMetaFixed);
    transfer.Transfer(m_Data->compressedFormat, "m_AudioStreamDescription", kMetaFixed | kMetaInternal);
    transfer.TransferTypelessData(m_Data->magicCookie, "magic cookie data", kMetaInternal);
    transfer.TransferTypelessData(m_Data->channelLayout, "channel layout data", kMetaInternal);
    // Two of the names begin with a space and one is misspelt; existing data files have them that way.
    transfer.Transfer(m_Data->packets, " m_PacketDesc", kMetaFixed | kMetaInternal);
    transfer.Transfer(m_Data->largestPacket, " m_MaxPacketsize", kMetaFixed | kMetaInternal);
    transfer.TransferTypelessData(m_Data->compressed, "comressed audio data", kMetaInternal);
    if (Context::kIsReading && transfer.HasFlag(kTransferSwapped) && IsPlatformNative())
        ReportError("Endianess conversion is not supported for compressed audio files on iPhone!", this);
}
IMPLEMENT_ENGINE_FIELDS(AudioClip)

void AudioClip::CheckConsistency() {
    if (m_Format < kAudioNone || m_Format >= kAudioFormatCount) m_Format = kAudioNone;
}

void AudioClip::OnDataReady(DataReadyMode) {
    CreateALBuffer();
}

void AudioClip::SetSamples(AudioFormat audioFormat, int32_t frequency, std::vector<uint8_t> samples) {
    m_Format = audioFormat;
    m_Frequency = frequency;
    m_Length =
        static_cast<float>(samples.size() / GetBytesPerFrame(audioFormat)) / static_cast<float>(frequency);
    m_Size = static_cast<int32_t>(samples.size());
    m_AppleNative = 0;
    m_Data = std::make_shared<SoundData>();
    m_Data->samples = std::move(samples);
    m_Buffer.reset();
}

void AudioClip::SetCompressedSound(const Platform::SoundFormat& format, std::vector<uint8_t> magicCookie,
                                   std::vector<Platform::SoundPacket> packets, std::vector<uint8_t> data) {
    using Platform::SoundPacket;
    const uint64_t frames =
        std::accumulate(packets.begin(), packets.end(), uint64_t{0},
                        [](uint64_t sum, const SoundPacket& packet) { return sum + packet.frames; });
    m_Format = kAudioNone;
    m_Frequency = static_cast<int32_t>(format.sampleRate);
    m_Length = static_cast<float>(static_cast<double>(frames) / format.sampleRate);
    m_Size = 0;
    m_AppleNative = 1;
    m_Data = std::make_shared<SoundData>();
    m_Data->compressedFormat = format;
    m_Data->magicCookie = std::move(magicCookie);
    m_Data->packets = std::move(packets);
    for (const SoundPacket& packet : m_Data->packets)
        m_Data->largestPacket = std::max(m_Data->largestPacket, packet.byteSize);
    m_Data->compressed = std::move(data);
    m_Buffer.reset();
}

bool AudioClip::IsStreamed() const {
    return m_Format == kAudioVorbis && !m_DecompressOnLoad && GetOpenALFormat(kAudioVorbis) == 0;
}

std::shared_ptr<const SoundBuffer> AudioClip::CreateALBuffer() {
    const bool isDecoded = m_Format == kAudioVorbis && m_DecompressOnLoad;
    if (m_Buffer || IsPlatformNative() || (!isDecoded && GetOpenALFormat(m_Format) == 0)) return m_Buffer;
    const auto buffer = std::make_shared<SoundBuffer>();
    if (buffer->GetName() == 0) return nullptr;
    if (isDecoded) {
        buffer->UploadDecodedVorbis(*m_Data);
    } else {
        buffer->Upload(m_Format, m_Frequency, m_Data);
    }
    m_Buffer = buffer;
    return m_Buffer;
}
