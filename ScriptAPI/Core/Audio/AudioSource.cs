using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Plays sounds at the game object's position. Disabling the source does not silence it: Stop and Pause do.
    /// </summary>
    public class AudioSource : Behaviour {
        public extern float volume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float pitch { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The playback position in seconds.</summary>
        public extern float time { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AudioClip clip { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool isPlaying { [MethodImpl(InternalCall)] get; }
        public extern bool loop { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool ignoreListenerVolume {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>True by default, also for a source that a script adds: its clip begins by itself.</summary>
        public extern bool playOnAwake { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// The lower bound of the volume after distance attenuation; maxVolume is the upper.
        /// </summary>
        public extern float minVolume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float maxVolume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>How quickly the volume falls with distance.</summary>
        public extern float rolloffFactor { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AudioVelocityUpdateMode velocityUpdateMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public void Play() => INTERNAL_CALL_Play(this);
        public void Stop() => INTERNAL_CALL_Stop(this);
        public void Pause() => INTERNAL_CALL_Pause(this);

        /// <summary>Plays a clip once, in addition to what the source is playing.</summary>
        public void PlayOneShot(AudioClip clip) => PlayOneShot(clip, 1);
        public void PlayOneShot(AudioClip clip, float volumeScale) =>
            INTERNAL_CALL_PlayOneShot(this, clip, volumeScale);

        /// <summary>Plays a clip once at a position, on a temporary game object.</summary>
        public static void PlayClipAtPosition(AudioClip clip, Vector3 position) =>
            PlayClipAtPosition(clip, position, 1);
        public static void PlayClipAtPosition(AudioClip clip, Vector3 position, float volume) {
            // Throws for a null clip before a game object is created.
            float length = clip.length;
            var place = new GameObject("One-shot sound");
            place.transform.position = position;
            var source = (AudioSource)place.AddComponent(typeof(AudioSource));
            source.clip = clip;
            source.volume = volume;
            source.Play();
            // The delay is game time, which is faster than the sound in fast forward.
            Destroy(place, length * Mathf.Max(Time.timeScale, 1));
        }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Play(AudioSource self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Stop(AudioSource self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Pause(AudioSource self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PlayOneShot(AudioSource self, AudioClip clip,
                                                             float volumeScale);
    }
}
