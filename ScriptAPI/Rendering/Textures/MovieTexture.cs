using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A texture that plays a movie. This player shows movies only full-screen: see iPhoneUtils.
    /// </summary>
    public class MovieTexture : Texture {
        public void Play() => INTERNAL_CALL_Play(this);
        public void Stop() => INTERNAL_CALL_Stop(this);
        public void Pause() => INTERNAL_CALL_Pause(this);
        public extern AudioClip audioClip { [MethodImpl(InternalCall)] get; }
        public extern bool loop { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool isPlaying { [MethodImpl(InternalCall)] get; }
        public extern bool isReadyToPlay { [MethodImpl(InternalCall)] get; }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Play(MovieTexture self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Stop(MovieTexture self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Pause(MovieTexture self);
    }
}
