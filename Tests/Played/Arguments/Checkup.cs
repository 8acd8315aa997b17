using System;
using System.Collections;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Sets each subsystem a small task on the stage, and reports those that do not carry it out.
public class Checkup
{
    private const int Frames = 4;
    // The share of the screen's height, from the bottom, that shows moving things.
    private const float MonitorHeight = 0.11f;
    private const float ColorTolerance = 0.05f;
    // Edges move by a pixel with the rounding of a pose.
    private const int MaxDifferingPixels = 30;

    private static Color[] firstPicture;

    private readonly Stage stage;
    private bool hasWaited;

    // Empty if all is well.
    public string findings = "";

    public Checkup(Stage stage) { this.stage = stage; }

    public IEnumerator Run()
    {
        Rigidbody ball = stage["Ball"].rigidbody;
        ball.position = new Vector3(100, 0.55f, 0);
        ball.velocity = ball.angularVelocity = Vector3.zero;
        ball.WakeUp();

        Transform hat = stage["Hat"].transform;
        hat.localPosition = Vector3.zero;
        Prompter.timesHeard = 0;
        stage["Dancer"].animation.Stop();
        stage["Dancer"].animation.Play("Nod");

        stage["Crate"].audio.Play();
        Expect(stage["Crate"].audio.isPlaying, "the sound does not play");
        stage.StartCoroutine(Wait());
        if (!Network.isServer) Network.InitializeServer(1, 0);

        yield return null;
        // The drops of the first frame lie along the emitter's way back.
        ParticleEmitter rain = stage["Rain"].particleEmitter;
        rain.ClearParticles();
        for (int frame = 1; frame < Frames; ++frame) yield return null;
        yield return new WaitForEndOfFrame();

        Expect(hasWaited, "the coroutine does not wake");
        Expect(Mathf.Abs(ball.position.y - 0.5f) < 0.03f, "the ball does not land, but is at " + ball.position);
        Expect(hat.localPosition.y > 0 && Prompter.timesHeard == 1, "the animation does not play");
        Expect(rain.particleCount > 0, "no rain falls");
        Expect(Array.TrueForAll(rain.particles, drop => Mathf.Abs(drop.position.y) < 3), "the rain falls elsewhere");
        Expect(Physics.Raycast(new Vector3(0, 0, 1), -Vector3.axisY), "the ray misses the terrain");
        Expect(Network.isServer, "the server does not run");
        CheckWalker((CharacterController)stage["Walker"].collider);
        CheckPicture();
        yield return null;
    }

    private IEnumerator Wait()
    {
        yield return new WaitForFixedUpdate();
        yield return new WaitForSeconds(0.01f);
        hasWaited = true;
    }

    private void CheckWalker(CharacterController walker)
    {
        walker.transform.position = new Vector3(96, 2, 0);
        walker.Move(new Vector3(0, -3, 0));
        Expect(walker.isGrounded, "the character does not land, but is at " + walker.transform.position);
    }

    private void CheckPicture()
    {
        int bottom = (int)(Screen.height * MonitorHeight);
        var screen = new Texture2D(Screen.width, Screen.height - bottom, TextureFormat.RGB24, false);
        screen.ReadPixels(new Rect(0, bottom, screen.width, screen.height), 0, 0);
        Color[] picture = screen.GetPixels();
        firstPicture = firstPicture ?? picture;
        int differing = Mathf.Abs(picture.Length - firstPicture.Length), last = 0;
        for (int i = 0; i < picture.Length && i < firstPicture.Length; ++i)
        {
            if (IsClose(picture[i], firstPicture[i])) continue;
            ++differing;
            last = i;
        }
        Expect(differing <= MaxDifferingPixels,
               $"{differing} pixels differ, up to ({last % screen.width}, {bottom + last / screen.width})");
        Object.Destroy(screen);
    }

    private static bool IsClose(Color a, Color b)
    {
        return Mathf.Abs(a.r - b.r) + Mathf.Abs(a.g - b.g) + Mathf.Abs(a.b - b.b) < ColorTolerance;
    }

    private void Expect(bool holds, string otherwise)
    {
        if (!holds) findings += " " + otherwise + ";";
    }
}
