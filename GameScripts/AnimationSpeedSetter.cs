using OrvelEngine;

/// <summary>Has an animation's own clip play faster or slower than it was made.</summary>
public class AnimationSpeedSetter : MonoBehaviour {
    public Animation animationComponent;
    public float playbackSpeed = 1;

    private void Start() { animationComponent[animationComponent.clip.name].speed = playbackSpeed; }
}
