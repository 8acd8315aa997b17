using OrvelEngine;

// Drops particles on the ground below and logs how many survive. Each collision may emit a new drop.
public class Splash : MonoBehaviour
{
    public bool emitsOnCollision;
    private int collisions;

    private void Update()
    {
        if (Time.frameCount == 5) {
            Drop(3, 0.5f);
            Drop(3, 5);
            Drop(6, 5);
        } else if (Time.frameCount == 6) {
            string energies = "";
            foreach (Particle particle in particleEmitter.particles) energies += " " + particle.energy.ToString("F0");
            Debug.Log("# " + name + ": " + collisions + " collisions, energies" + energies);
            Destroy(gameObject);
        }
    }

    private void Drop(float speed, float energy)
    {
        particleEmitter.Emit(transform.position, new Vector3(0, -speed, 0), 1, energy, Color.white);
    }

    private void OnParticleCollision(GameObject other)
    {
        if (++collisions < 1000 && emitsOnCollision)
            particleEmitter.Emit(transform.position - new Vector3(0, 0.1f, 0), new Vector3(0, -3, 0), 1, 9, Color.white);
    }
}
