#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Export/Bind.h"

static const InternalCalls s_AudioCalls([] {
    Bind<"OrvelEngine.AudioClip::get_length", &AudioClip::GetLength>();
    Bind<"OrvelEngine.AudioClip::get_isReadyToPlay", &AudioClip::IsReadyToPlay>();

    Bind<"OrvelEngine.AudioListener::get_volume", [] { return GetAudioManager().GetVolume(); }>();
    Bind<"OrvelEngine.AudioListener::set_volume",
         [](float volume) { GetAudioManager().SetVolume(volume); }>();
    Bind<"OrvelEngine.AudioListener::get_pause", [] { return GetAudioManager().IsPaused(); }>();
    Bind<"OrvelEngine.AudioListener::set_pause", [](bool pause) { GetAudioManager().SetPause(pause); }>();
    Bind<"OrvelEngine.AudioListener::get_velocityUpdateMode", &AudioListener::GetVelocityUpdateMode>();
    Bind<"OrvelEngine.AudioListener::set_velocityUpdateMode", &AudioListener::SetVelocityUpdateMode>();

    Bind<"OrvelEngine.AudioSource::get_volume", &AudioSource::GetVolume>();
    Bind<"OrvelEngine.AudioSource::set_volume", &AudioSource::SetVolume>();
    Bind<"OrvelEngine.AudioSource::get_pitch", &AudioSource::GetPitch>();
    Bind<"OrvelEngine.AudioSource::set_pitch", &AudioSource::SetPitch>();
    Bind<"OrvelEngine.AudioSource::get_time", &AudioSource::GetTime>();
    Bind<"OrvelEngine.AudioSource::set_time", &AudioSource::SetTime>();
    Bind<"OrvelEngine.AudioSource::get_clip", &AudioSource::GetAudioClip>();
    Bind<"OrvelEngine.AudioSource::set_clip", &AudioSource::SetAudioClip>();
    Bind<"OrvelEngine.AudioSource::get_isPlaying", &AudioSource::IsPlaying>();
    Bind<"OrvelEngine.AudioSource::get_loop", &AudioSource::GetLoop>();
    Bind<"OrvelEngine.AudioSource::set_loop", &AudioSource::SetLoop>();
    Bind<"OrvelEngine.AudioSource::get_ignoreListenerVolume", &AudioSource::GetIgnoreListenerVolume>();
    Bind<"OrvelEngine.AudioSource::set_ignoreListenerVolume", &AudioSource::SetIgnoreListenerVolume>();
    Bind<"OrvelEngine.AudioSource::get_playOnAwake", &AudioSource::GetPlayOnAwake>();
    Bind<"OrvelEngine.AudioSource::set_playOnAwake", &AudioSource::SetPlayOnAwake>();
    Bind<"OrvelEngine.AudioSource::get_minVolume", &AudioSource::GetMinVolume>();
    Bind<"OrvelEngine.AudioSource::set_minVolume", &AudioSource::SetMinVolume>();
    Bind<"OrvelEngine.AudioSource::get_maxVolume", &AudioSource::GetMaxVolume>();
    Bind<"OrvelEngine.AudioSource::set_maxVolume", &AudioSource::SetMaxVolume>();
    Bind<"OrvelEngine.AudioSource::get_rolloffFactor", &AudioSource::GetRolloffFactor>();
    Bind<"OrvelEngine.AudioSource::set_rolloffFactor", &AudioSource::SetRolloffFactor>();
    Bind<"OrvelEngine.AudioSource::get_velocityUpdateMode", &AudioSource::GetVelocityUpdateMode>();
    Bind<"OrvelEngine.AudioSource::set_velocityUpdateMode", &AudioSource::SetVelocityUpdateMode>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_Play", &AudioSource::Play>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_Stop", &AudioSource::Stop>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_Pause", &AudioSource::Pause>();
    Bind<"OrvelEngine.AudioSource::INTERNAL_CALL_PlayOneShot", &AudioSource::PlayOneShot>();
});
