namespace OrvelEngine {
    public class AnimationClip : Object {
    }
}
