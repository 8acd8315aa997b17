using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Plays sounds from where the game object is.</summary>
    public class AudioSource : Behaviour {
        public extern float volume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float pitch { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Where in the clip it is, in seconds.</summary>
        public extern float time { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AudioClip clip { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool isPlaying { [MethodImpl(InternalCall)] get; }
        public extern bool loop { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool ignoreListenerVolume {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern bool playOnAwake { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Distance never makes it quieter than this, nor louder than maxVolume.</summary>
        public extern float minVolume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float maxVolume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>How fast it gets quieter with distance.</summary>
        public extern float rolloffFactor { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AudioVelocityUpdateMode velocityUpdateMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public void Play() => INTERNAL_CALL_Play(this);
        public void Stop() => INTERNAL_CALL_Stop(this);
        public void Pause() => INTERNAL_CALL_Pause(this);

        /// <summary>Plays a clip beside what plays already.</summary>
        public void PlayOneShot(AudioClip clip) => PlayOneShot(clip, 1);
        public void PlayOneShot(AudioClip clip, float volumeScale) =>
            INTERNAL_CALL_PlayOneShot(this, clip, volumeScale);

        /// <summary>Plays a clip once at a place, on a game object that goes away afterwards.</summary>
        public static void PlayClipAtPosition(AudioClip clip, Vector3 position) =>
            PlayClipAtPosition(clip, position, 1);
        public static void PlayClipAtPosition(AudioClip clip, Vector3 position, float volume) {
            // Fails without a clip, before there is an object to leave behind.
            float length = clip.length;
            var place = new GameObject("One-shot sound");
            place.transform.position = position;
            var source = (AudioSource)place.AddComponent(typeof(AudioSource));
            source.clip = clip;
            source.volume = volume;
            source.Play();
            Destroy(place, length);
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
