using OrvelEngine;

/// <summary>Sets the playback speed of an animation's default clip.</summary>
public class AnimationSpeedSetter : MonoBehaviour {
    public Animation animationComponent;
    public float playbackSpeed = 1;

    private void Start() { animationComponent[animationComponent.clip.name].speed = playbackSpeed; }
}
