using System.Collections;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Plays clips on the game object, by the names of their states. Enumerating it gives the states.
    /// </summary>
    public class Animation : Behaviour, IEnumerable {
        private const float DefaultFade = 0.3f;

        /// <summary>The clip that plays when no name is given.</summary>
        public extern AnimationClip clip { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool playAutomatically {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern WrapMode wrapMode { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool isPlaying { [MethodImpl(InternalCall)] get; }
        /// <summary>Whether the pose is updated in fixed steps, so that it can push rigid bodies.</summary>
        public extern bool animatePhysics { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        public void Stop() => INTERNAL_CALL_Stop(this);
        public void Stop(string name) => Internal_StopByName(name);
        public void Rewind() => INTERNAL_CALL_Rewind(this);
        public void Rewind(string name) => Internal_RewindByName(name);
        /// <summary>Applies the current pose immediately.</summary>
        public void Sample() => INTERNAL_CALL_Sample(this);
        public bool IsPlaying(string name) => INTERNAL_CALL_IsPlaying(this, name);
        /// <summary>Returns null if there is no state of that name.</summary>
        public AnimationState this[string name] => GetState(name);

        public bool Play() => Play(PlayMode.StopSameLayer);
        public bool Play(PlayMode mode) => PlayDefaultAnimation(mode);
        public bool Play(string animation) => Play(animation, PlayMode.StopSameLayer);
        public bool Play(string animation, PlayMode mode) => INTERNAL_CALL_Play(this, animation, mode);
        public bool Play(AnimationPlayOption mode) => PlayDefaultAnimation((PlayMode)mode);
        public bool Play(string animation, AnimationPlayOption mode) => Play(animation, (PlayMode)mode);

        /// <summary>Fades one animation in and the others out. The fade length is in seconds.</summary>
        public void CrossFade(string animation) => CrossFade(animation, DefaultFade);
        public void CrossFade(string animation, float fadeLength) =>
            CrossFade(animation, fadeLength, PlayMode.StopSameLayer);
        public void CrossFade(string animation, float fadeLength, PlayMode mode) =>
            INTERNAL_CALL_CrossFade(this, animation, fadeLength, mode);

        /// <summary>Fades one animation to a weight without affecting the others.</summary>
        public void Blend(string animation) => Blend(animation, 1);
        public void Blend(string animation, float targetWeight) =>
            Blend(animation, targetWeight, DefaultFade);
        public void Blend(string animation, float targetWeight, float fadeLength) =>
            INTERNAL_CALL_Blend(this, animation, targetWeight, fadeLength);

        /// <summary>The queued forms play a copy of the state and return it.</summary>
        public AnimationState CrossFadeQueued(string animation) => CrossFadeQueued(animation, DefaultFade);
        public AnimationState CrossFadeQueued(string animation, float fadeLength) =>
            CrossFadeQueued(animation, fadeLength, QueueMode.CompleteOthers);
        public AnimationState CrossFadeQueued(string animation, float fadeLength, QueueMode queue) =>
            CrossFadeQueued(animation, fadeLength, queue, PlayMode.StopSameLayer);
        public AnimationState CrossFadeQueued(string animation, float fadeLength, QueueMode queue,
                                              PlayMode mode) =>
            INTERNAL_CALL_CrossFadeQueued(this, animation, fadeLength, queue, mode);
        public AnimationState PlayQueued(string animation) => PlayQueued(animation, QueueMode.CompleteOthers);
        public AnimationState PlayQueued(string animation, QueueMode queue) =>
            PlayQueued(animation, queue, PlayMode.StopSameLayer);
        public AnimationState PlayQueued(string animation, QueueMode queue, PlayMode mode) =>
            INTERNAL_CALL_PlayQueued(this, animation, queue, mode);

        /// <summary>
        /// Adds a clip, or a range of its frames, under a name. A loop frame repeats the first frame at the
        /// end.
        /// </summary>
        public void AddClip(AnimationClip clip, string newName) =>
            AddClip(clip, newName, int.MinValue, int.MaxValue);
        public void AddClip(AnimationClip clip, string newName, int firstFrame, int lastFrame) =>
            AddClip(clip, newName, firstFrame, lastFrame, false);
        public void AddClip(AnimationClip clip, string newName, int firstFrame, int lastFrame,
                            bool addLoopFrame) =>
            INTERNAL_CALL_AddClip(this, clip, newName, firstFrame, lastFrame, addLoopFrame);
        public void RemoveClip(AnimationClip clip) => INTERNAL_CALL_RemoveClip(this, clip);
        public void RemoveClip(string clipName) => RemoveClip2(clipName);
        public int GetClipCount() => INTERNAL_CALL_GetClipCount(this);
        /// <summary>Returns null if there is no state of that name.</summary>
        public AnimationClip GetClip(string name) {
            AnimationState state = GetState(name);
            return state ? state.clip : null;
        }
        /// <summary>
        /// Keeps the layer's animations at the same normalized time and speed, for example to blend a walk
        /// with a run.
        /// </summary>
        public void SyncLayer(int layer) => INTERNAL_CALL_SyncLayer(this, layer);
        public IEnumerator GetEnumerator() => new AnimationStateEnumerator(this);

        // Queries the animation at every step, so states may be added and removed meanwhile.
        private sealed class AnimationStateEnumerator : IEnumerator {
            private readonly Animation outer;
            private int currentIndex = -1;

            public AnimationStateEnumerator(Animation outer) { this.outer = outer; }
            public object Current => outer.GetStateAtIndex(currentIndex);
            public bool MoveNext() {
                int count = outer.GetStateCount();
                return ++currentIndex < count;
            }
            public void Reset() { currentIndex = -1; }
        }

        private void Internal_StopByName(string name) => INTERNAL_CALL_Internal_StopByName(this, name);
        private void Internal_RewindByName(string name) => INTERNAL_CALL_Internal_RewindByName(this, name);
        private bool PlayDefaultAnimation(PlayMode mode) => INTERNAL_CALL_PlayDefaultAnimation(this, mode);
        private void RemoveClip2(string clipName) => INTERNAL_CALL_RemoveClip2(this, clipName);
        private AnimationState GetState(string name) => INTERNAL_CALL_GetState(this, name);
        private AnimationState GetStateAtIndex(int index) => INTERNAL_CALL_GetStateAtIndex(this, index);
        private int GetStateCount() => INTERNAL_CALL_GetStateCount(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Stop(Animation self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_StopByName(Animation self, string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Rewind(Animation self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_RewindByName(Animation self, string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Sample(Animation self);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_IsPlaying(Animation self, string name);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_PlayDefaultAnimation(Animation self, PlayMode mode);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Play(Animation self, string animation, PlayMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CrossFade(Animation self, string animation, float fadeLength,
                                                           PlayMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Blend(Animation self, string animation, float targetWeight,
                                                       float fadeLength);
        [MethodImpl(InternalCall)]
        private static extern AnimationState INTERNAL_CALL_CrossFadeQueued(
            Animation self, string animation, float fadeLength, QueueMode queue, PlayMode mode);
        [MethodImpl(InternalCall)]
        private static extern AnimationState INTERNAL_CALL_PlayQueued(
            Animation self, string animation, QueueMode queue, PlayMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddClip(Animation self, AnimationClip clip, string newName,
                                                         int firstFrame, int lastFrame, bool addLoopFrame);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RemoveClip(Animation self, AnimationClip clip);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RemoveClip2(Animation self, string clipName);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetClipCount(Animation self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SyncLayer(Animation self, int layer);
        [MethodImpl(InternalCall)]
        private static extern AnimationState INTERNAL_CALL_GetState(Animation self, string name);
        [MethodImpl(InternalCall)]
        private static extern AnimationState INTERNAL_CALL_GetStateAtIndex(Animation self, int index);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetStateCount(Animation self);
    }
}
