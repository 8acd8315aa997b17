#include "Runtime/Audio/SoundDevice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <vector>

#include "Platform/Clock.h"
#include "Runtime/Utilities/Report.h"

// In Hz. Nobody hears the silent device, so it mixes few samples, but keeps the positions of sounds exact: a
// frame of 1/30 s is a whole number of samples, and each advances a sound of 44,100 Hz by exactly three.
static constexpr int kSilentRate = 14700;

static ALCcontext* s_Context = nullptr;

template <class Function>
static Function FindExtension(ALCdevice* device, const char* name) {
    return reinterpret_cast<Function>(alcGetProcAddress(device, name));
}

namespace {

// A loopback device that mixes at the pace of the clock and discards the output.
class SilentDevice {
 public:
    ALCdevice* Open() {
        const auto open = FindExtension<LPALCLOOPBACKOPENDEVICESOFT>(nullptr, "alcLoopbackOpenDeviceSOFT");
        m_Render = FindExtension<LPALCRENDERSAMPLESSOFT>(nullptr, "alcRenderSamplesSOFT");
        m_Device = open && m_Render ? open(nullptr) : nullptr;
        return m_Device;
    }
    void Close() { *this = {}; }
    bool IsOpen() const { return m_Device != nullptr; }

    void SetSuspended(bool suspended) {
        LetTimePass();
        m_IsSuspended = suspended;
    }

    void LetTimePass() {
        const double now = Platform::ClockSeconds();
        if (!m_Device || m_IsSuspended) m_MixedUntil = now;
        // Rounded, since a sum of small steps may fall just short of a whole sample.
        int left = static_cast<int>((now - m_MixedUntil) * kSilentRate + 0.5);
        m_MixedUntil += static_cast<double>(left) / kSilentRate;
        while (left > 0) {
            constexpr int kMaxFrames = 1024;
            int16_t discarded[kMaxFrames * 2];
            const int count = std::min(left, kMaxFrames);
            m_Render(m_Device, discarded, count);
            left -= count;
        }
    }

 private:
    ALCdevice* m_Device = nullptr;
    LPALCRENDERSAMPLESSOFT m_Render = nullptr;
    double m_MixedUntil = 0;
    bool m_IsSuspended = true;
};

SilentDevice s_SilentDevice;

}  // namespace

static ALCdevice* OpenDevice() {
    if (!Platform::IsClockDrivenByFrames()) {
        if (ALCdevice* device = alcOpenDevice(nullptr)) return device;
        PrintConsole("Failed OpenAL device initialization\n");
    }
    return s_SilentDevice.Open();
}

static ALCcontext* CreateContext(ALCdevice* device) {
    // More sounds than a computer can mix. OpenAL itself would refuse the 257th, be it the music.
    constexpr ALCint kMaxSounds = 1 << 20;
    std::vector<ALCint> attributes = {ALC_MONO_SOURCES, kMaxSounds};
    if (s_SilentDevice.IsOpen())
        attributes.insert(attributes.end(),
                          {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT,
                           ALC_FREQUENCY, kSilentRate, ALC_OUTPUT_LIMITER_SOFT, ALC_FALSE});
    attributes.push_back(0);
    return alcCreateContext(device, attributes.data());
}

bool OpenSoundDevice() {
    ALCdevice* device = OpenDevice();
    if (!device) return false;
    ALCcontext* context = CreateContext(device);
    if (context && alcMakeContextCurrent(context)) {
        s_Context = context;
        ResumeAudioContext();
        return true;
    }
    PrintConsole(!context ? "Failed OpenAL context initialization\n"
                          : "Failed openal making context active initialization\n");
    if (context) alcDestroyContext(context);
    s_SilentDevice.Close();
    alcCloseDevice(device);
    return false;
}

bool CloseSoundDevice() {
    if (!s_Context) return true;
    if (!alcMakeContextCurrent(nullptr)) return false;
    ALCdevice* device = alcGetContextsDevice(s_Context);
    alcDestroyContext(s_Context);
    s_Context = nullptr;
    s_SilentDevice.Close();
    const bool isClean = alcGetError(device) == ALC_NO_ERROR;
    return alcCloseDevice(device) && isClean;
}

// OpenAL may keep mixing a suspended context, so the device has to be paused too.
static void CallPauseExtension(const char* function) {
    ALCdevice* device = alcGetContextsDevice(s_Context);
    if (!alcIsExtensionPresent(device, "ALC_SOFT_pause_device")) return;
    FindExtension<LPALCDEVICEPAUSESOFT>(device, function)(device);
}

void SuspendAudioContext() {
    if (!s_Context) return;
    alcSuspendContext(s_Context);
    if (s_SilentDevice.IsOpen()) {
        s_SilentDevice.SetSuspended(true);
    } else {
        CallPauseExtension("alcDevicePauseSOFT");
    }
}

void ResumeAudioContext() {
    if (!s_Context) return;
    alcProcessContext(s_Context);
    if (s_SilentDevice.IsOpen()) {
        s_SilentDevice.SetSuspended(false);
    } else {
        CallPauseExtension("alcDeviceResumeSOFT");
    }
}

void LetSilentSoundPass() {
    s_SilentDevice.LetTimePass();
}
