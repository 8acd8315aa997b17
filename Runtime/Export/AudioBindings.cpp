#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Export/Bind.h"

static const InternalCalls s_AudioCalls([] {
    Bind<"OrvelEngine.AudioClip::get_length", &AudioClip::GetLength>();
    Bind<"OrvelEngine.AudioClip::get_isReadyToPlay", &AudioClip::IsReadyToPlay>();

    BindProperty<"OrvelEngine.AudioListener", "volume", [] { return GetAudioManager().GetVolume(); },
                 [](float volume) { GetAudioManager().SetVolume(volume); }>();
    BindProperty<"OrvelEngine.AudioListener", "pause", [] { return GetAudioManager().IsPaused(); },
                 [](bool pause) { GetAudioManager().SetPause(pause); }>();
    BindProperty<"OrvelEngine.AudioListener", "velocityUpdateMode", &AudioListener::GetVelocityUpdateMode,
                 &AudioListener::SetVelocityUpdateMode>();

    BindProperty<"OrvelEngine.AudioSource", "volume", &AudioSource::GetVolume, &AudioSource::SetVolume>();
    BindProperty<"OrvelEngine.AudioSource", "pitch", &AudioSource::GetPitch, &AudioSource::SetPitch>();
    BindProperty<"OrvelEngine.AudioSource", "time", &AudioSource::GetTime, &AudioSource::SetTime>();
    BindProperty<"OrvelEngine.AudioSource", "clip", &AudioSource::GetAudioClip, &AudioSource::SetAudioClip>();
    Bind<"OrvelEngine.AudioSource::get_isPlaying", &AudioSource::IsPlaying>();
    BindProperty<"OrvelEngine.AudioSource", "loop", &AudioSource::GetLoop, &AudioSource::SetLoop>();
    BindProperty<"OrvelEngine.AudioSource", "ignoreListenerVolume", &AudioSource::GetIgnoreListenerVolume,
                 &AudioSource::SetIgnoreListenerVolume>();
    BindProperty<"OrvelEngine.AudioSource", "playOnAwake", &AudioSource::GetPlayOnAwake,
                 &AudioSource::SetPlayOnAwake>();
    BindProperty<"OrvelEngine.AudioSource", "minVolume", &AudioSource::GetMinVolume,
                 &AudioSource::SetMinVolume>();
    BindProperty<"OrvelEngine.AudioSource", "maxVolume", &AudioSource::GetMaxVolume,
                 &AudioSource::SetMaxVolume>();
    BindProperty<"OrvelEngine.AudioSource", "rolloffFactor", &AudioSource::GetRolloffFactor,
                 &AudioSource::SetRolloffFactor>();
    BindProperty<"OrvelEngine.AudioSource", "velocityUpdateMode", &AudioSource::GetVelocityUpdateMode,
                 &AudioSource::SetVelocityUpdateMode>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_Play", &AudioSource::Play>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_Stop", &AudioSource::Stop>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_Pause", &AudioSource::Pause>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_PlayOneShot", &AudioSource::PlayOneShot>();
});
