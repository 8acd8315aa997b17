using OrvelEngine;

/// <summary>A pickup: a particle that the player collects by walking into it, with a burst.</summary>
public class ParticleBurstOnce : MonoBehaviour {
    /// <summary>The emitter and the index of the particle that shows this pickup.</summary>
    public ParticleEmitter emitter;
    public int particleIndex;
    public Object burstPrefab;

    private void OnTriggerEnter(Collider other) {
        var level = (LevelTimerAndFinish)other.GetComponent(typeof(LevelTimerAndFinish));
        if (level)
            level.CollectPickup(this);
    }

    public void Collect() {
        Instantiate(burstPrefab, transform.position, Quaternion.identity);
        // The others keep their indices: the particle stays, too small to see.
        Particle[] particles = emitter.particles;
        particles[particleIndex].size = 0;
        emitter.particles = particles;
        Destroy(gameObject);
    }
}
