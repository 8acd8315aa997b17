using OrvelEngine;

/// <summary>Shakes while the intro clip plays, then plays the burst clip and emits particles.</summary>
public class RepeatingSoundEffect : MonoBehaviour {
    private const float JiggleSeconds = 0.05f;
    private const int JiggleDegrees = 5;

    public ParticleEmitter emitter;
    public AudioClip introClip;
    public AudioClip burstClip;

    private Transform ownTransform;
    private AudioSource source;

    private void Start() {
        ownTransform = transform;
        source = audio;
        source.PlayOneShot(introClip);
        InvokeRepeating("Jiggle", 0, JiggleSeconds);
        Invoke("Burst", introClip.length);
    }

    private void Jiggle() {
        ownTransform.localEulerDegrees = new Vector3(Random.Range(0, JiggleDegrees), Random.Range(0, JiggleDegrees), 0);
    }

    private void Burst() {
        emitter.emit = true;
        source.PlayOneShot(burstClip);
    }
}
