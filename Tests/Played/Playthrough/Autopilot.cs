using System;
using System.Collections;
using System.Runtime.InteropServices;
using OrvelEngine;
using Object = OrvelEngine.Object;

/// <summary>
/// Plays whichever level is chosen in the menu, logs how it ends, and quits. When the phone lies on its face, it goes
/// home without any firefly.
/// </summary>
public class Autopilot : MonoBehaviour {
    private const float WalkingRise = 0.45f, JumpingRise = 1.3f;
    private const int IgnoreRaycastLayer = 2, CharacterLayer = 8;
    // The boom may take this long to bring the camera out from behind an obstacle.
    private const int MaxFramesHidden = 20;
    // Nearer to his eyes than this, the camera loses sight of the character.
    private const float MinViewDistance = 1;
    private const int TerminateSignal = 15;
    // Drawing is what takes the time.
    private const int FramesPerDrawnFrame = 30;

    private LevelTimerAndFinish level;
    private CharacterController mover;
    private Hands hands;
    private Transform view;
    private int framesHidden;
    private bool hasLostSight;

    private static void Log(string text) => Debug.Log("# " + text);

    private IEnumerator Start() {
        DontDestroyOnLoad(gameObject);
        Application.LoadLevel("Menu");
        while (!(level = (LevelTimerAndFinish)FindObjectOfType(typeof(LevelTimerAndFinish))))
            yield return null;
        // The level's scripts start.
        yield return null;
        mover = (CharacterController)level.collider;
        view = GameObject.FindWithTag("MainCamera").transform;
        hands = new Hands(level.gameObject, view);
        var planner = new RoutePlanner(hands.hasSticks ? JumpingRise : WalkingRise);
        CheckTriggers();
        yield return StartCoroutine(StandBeforeAWall());
        if (GameObject.Find("Water"))
            yield return StartCoroutine(WatchWater());
        if (GameObject.Find("Toys")) {
            yield return StartCoroutine(TryAllMoves());
            yield return StartCoroutine(ThrowToysAtFireflies());
        }
        yield return StartCoroutine(Play(planner));
        // A phone's applications cannot quit by themselves.
        raise(TerminateSignal);
    }

    [DllImport("libc")]
    private static extern int raise(int signal);

    private void Update() {
        foreach (Camera camera in FindObjectsOfType(typeof(Camera)))
            camera.enabled = Time.frameCount % FramesPerDrawnFrame == 0;
    }

    private IEnumerator Play(RoutePlanner planner) {
        Vector3 door = GameObject.Find("Doorstep").collider.bounds.center;
        Vector3 lantern = GameObject.Find("Lantern").transform.position;
        int framesStuck = 0;
        string ending;
        while ((ending = FindEnding()) == null) {
            CheckView();
            bool goesHome = level.depositedCount >= level.requiredDeposits || iPhoneInput.acceleration.z > 0;
            bool delivers = level.carriedCount == level.maxCarried ||
                            level.carriedCount + level.depositedCount >= level.requiredDeposits;
            Predicate<Vector3> isGoal = goesHome ? Near(door, 0.5f) : delivers ? Near(lantern, 1.5f) : NearFireflies();
            Vector3 position = mover.transform.position;
            Vector3 waypoint = planner.GetWaypoint(position, isGoal, Near(door, goesHome ? 0 : 2));

            bool isStuck = mover.isGrounded && new Vector2(mover.velocity.x, mover.velocity.z).length < 1.5f;
            framesStuck = isStuck ? framesStuck + 1 : 0;
            hands.Steer(waypoint - position, framesStuck > 3);
            yield return null;
        }
        Log(ending);
    }

    private static Predicate<Vector3> Near(Vector3 target, float radius) =>
        place => new Vector2(place.x - target.x, place.z - target.z).length < radius &&
                 Mathf.Abs(place.y - target.y) < 1.5f;

    private static Predicate<Vector3> NearFireflies() {
        Predicate<Vector3>[] fireflies = Array.ConvertAll(FindObjectsOfType(typeof(ParticleBurstOnce)),
                                                          firefly => Near(((Component)firefly).transform.position, 0.8f));
        return place => Array.Exists(fireflies, isNear => isNear(place));
    }

    private static string FindEnding() {
        foreach (GUIText message in FindObjectsOfType(typeof(GUIText))) {
            if (message.text.EndsWith("Touch to go on", StringComparison.Ordinal))
                return message.text.Split('\n')[0];
        }
        return null;
    }

    // A trigger that rays hit would catch taps and pull the camera in.
    private static void CheckTriggers() {
        foreach (Collider collider in FindObjectsOfType(typeof(Collider))) {
            if (collider.isTrigger && collider.gameObject.layer != IgnoreRaycastLayer)
                Log("rays hit the trigger " + collider.name);
        }
    }

    private IEnumerator StandBeforeAWall() {
        GameObject wall = GameObject.CreatePrimitive(PrimitiveType.Cube);
        Vector3 back = -view.worldAxisZ;
        back.y = 0;
        wall.transform.localScale = new Vector3(4, 4, 1);
        wall.transform.position = mover.transform.position + Vector3.Normalize(back);
        wall.transform.LookAt(wall.transform.position + back);
        yield return null;
        yield return null;
        CheckView();
        DestroyImmediate(wall);
    }

    private void CheckView() {
        Vector3 eyes = GameObject.Find("Eye Level").transform.position;
        if (!hasLostSight && Vector3.Distance(eyes, view.position) < MinViewDistance) {
            hasLostSight = true;
            Log("the camera is too close");
        }
        RaycastHit hit;
        bool isHidden = Physics.RaycastBetween(eyes, view.position, out hit,
                                               ~(1 << IgnoreRaycastLayer | 1 << CharacterLayer));
        framesHidden = isHidden ? framesHidden + 1 : 0;
        if (framesHidden == MaxFramesHidden)
            Log("the camera is behind " + hit.collider.name);
    }

    private static IEnumerator WatchWater() {
        Material water = GameObject.Find("Water").renderer.material;
        Vector2 before = water.mainTextureOffset;
        yield return null;
        Log(water.mainTextureOffset.x != before.x ? "the water moves" : "the water is still");
    }

    // Logs the clip that has the most weight whenever it changes.
    private IEnumerator TryAllMoves() {
        const int FramesPerMove = 12;
        Animation animation = GameObject.Find("Figure").animation;
        Vector2 rest = Vector2.zero;
        Vector2[] moves = { rest, new Vector2(0, 1), new Vector2(0, -1), new Vector2(1, 0), new Vector2(-1, 0), rest,
                            rest, rest, rest, rest, rest, rest, rest };
        const int JumpFrame = 6 * FramesPerMove;
        string clips = "clips:", last = null;
        for (int frame = 0; frame < moves.Length * FramesPerMove; ++frame) {
            hands.Push(moves[frame / FramesPerMove], 0, frame == JumpFrame);
            yield return null;
            foreach (AnimationState state in animation) {
                if (state.enabled && state.weight > 0.5f && state.name != last)
                    clips += " <" + (last = state.name) + ">";
            }
        }
        Log(clips);
    }

    private static IEnumerator ThrowToysAtFireflies() {
        Object[] fireflies = FindObjectsOfType(typeof(ParticleBurstOnce));
        string[] toys = { "Ball(Clone)", "Crate(Clone)" };
        for (int i = 0; i < toys.Length; ++i) {
            GameObject toy = GameObject.Find(toys[i]);
            Log((toy ? "spawned " : "missing ") + toys[i]);
            toy.transform.position = ((Component)fireflies[i]).transform.position;
            yield return new WaitForSeconds(0.1f);
            Destroy(toy);
        }
    }
}
