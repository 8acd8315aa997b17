using OrvelEngine;

// One drop falls on a floor and tells both of it.
public class Rain : MonoBehaviour
{
    private void Start()
    {
        if (particleEmitter != null)
            particleEmitter.Emit(transform.position, new Vector3(1, -4, 0), 1, 10, Color.white);
    }

    private void OnParticleCollision(GameObject other)
    {
        string course = "";
        if (particleEmitter != null)
        {
            Particle drop = particleEmitter.particles[0];
            course = " at " + drop.position.y.ToString("F2") + ", going up by " + drop.velocity.y.ToString("F2");
        }
        Debug.Log("# Collision: " + name + " meets " + other.name + course);
        // Refused for now.
        Object.DestroyImmediate(gameObject);
    }
}
