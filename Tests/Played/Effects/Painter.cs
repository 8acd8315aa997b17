using System.Collections;
using OrvelEngine;

// Places particles by hand: a red one stays.
public class Painter : MonoBehaviour
{
    private static void Write(object text) { Debug.Log("# " + text); }

    private void Start()
    {
        ParticleEmitter emitter = particleEmitter;
        emitter.Emit(5);
        emitter.Emit(Vector3.zero, new Vector3(0, 1, 0), 2, 1.5f, Color.green);
        Particle[] particles = emitter.particles;
        Write("Emitter: emitted: " + emitter.particleCount + " " + particles[5].velocity + " " + particles[0].color);

        particles[0].energy = 0;
        particles[5].position = transform.position;
        particles[5].color = Color.red;
        emitter.particles = particles;
        Write("Emitter: assigned: " + emitter.particleCount + " " + emitter.particles[4].color);
        emitter.particles = new Particle[] { particles[5] };
        emitter.particles = new Particle[20000];
        Write("Emitter: assigned dead ones: " + emitter.particleCount);
        emitter.Emit(transform.position, Vector3.zero, 2, 1, Color.red);

        ParticleRenderer look = renderer as ParticleRenderer;
        look.xTile = 4;
        Write("ParticleRenderer: sheet: " + look.uvTiles.Length + " " + look.uvTiles[3]);
        look.uvTiles = new Rect[] { new Rect(0, 0, 0.5f, 1), new Rect(0.5f, 0, 0.5f, 1) };
        Write("ParticleRenderer: tiles: " + look.uvAnimationXTile + " " + look.uvTiles[1] + " " + look.particleRenderMode);
        look.widthCurve = AnimationCurve.Linear(0, 0.5f, 1, 0.5f);
        look.rotationCurve = null;
        look.widthCurve.RemoveKey(0);
        Write("ParticleRenderer: curve keys: " + look.widthCurve.length + " " + look.rotationCurve.length);

        ParticleAnimator animator = new GameObject("Other").AddComponent(typeof(ParticleAnimator)) as ParticleAnimator;
        animator.colorAnimation = new Color[] { Color.red, Color.red, Color.red, Color.red, Color.blue };
        Write("ParticleAnimator: " + animator.colorAnimation[4] + " " + animator.damping);
        StartCoroutine(PlaceLate());
        animator.colorAnimation = new Color[4];
    }

    // As pools do: an effect is switched on, and then placed.
    private IEnumerator PlaceLate()
    {
        var puff = new GameObject("Puff");
        var emitter = (ParticleEmitter)puff.AddComponent("EllipsoidParticleEmitter");
        emitter.minEmission = emitter.maxEmission = 300;
        puff.active = false;
        yield return null;
        puff.active = true;
        puff.transform.position = new Vector3(900, 0, 0);
        yield return new WaitForEndOfFrame();
        int strays = 0;
        foreach (Particle particle in emitter.particles)
            if (particle.position.x < 890) strays++;
        Write("Emitter: strays: " + strays + " " + (emitter.particleCount > 0));
        Destroy(puff);
    }
}
