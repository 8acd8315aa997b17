using OrvelEngine;

/// <summary>
/// Spawns a level's pickups at randomly chosen children: each is a particle of the game object's emitter and an
/// instance of the prefab.
/// </summary>
public class ParticlePlacementSpawner : MonoBehaviour {
    public Object pickupPrefab;
    /// <summary>Switched on when the player can carry no more.</summary>
    public EffectSwitch depositSwitch;

    private void Start() {
        ParticleEmitter emitter = particleEmitter;
        emitter.ClearParticles();
        emitter.Emit();
        Particle[] particles = emitter.particles;
        Transform pickups = new GameObject("Pickups").transform;
        // A chosen place is reparented, so that no two pickups share one.
        var taken = new GameObject("Taken places");
        for (int i = 0; i < particles.Length && transform.childCount > 0; ++i) {
            Transform place = transform.GetChild(Random.Range(0, transform.childCount));
            particles[i].position = place.position;
            place.parent = taken.transform;

            var pickup = (GameObject)Instantiate(pickupPrefab, place.position, Quaternion.identity);
            var burst = (ParticleBurstOnce)pickup.GetComponent(typeof(ParticleBurstOnce));
            burst.emitter = emitter;
            burst.particleIndex = i;
            pickup.transform.parent = pickups;
        }
        Destroy(taken);
        emitter.particles = particles;
    }

    private void CarryLimitReached() { depositSwitch.SwitchOn(); }
}
