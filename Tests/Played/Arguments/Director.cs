using System;
using System.Collections;
using System.IO;
using System.Reflection;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Plays round after round, each on a stage that is loaded anew and must work. The test gives its orders as the phone's
// tilt: x is the seed, and y the only round to play, or 0 for all.
public class Director : MonoBehaviour
{
    private const int MembersInRound = 100;
    private const int PropertiesInRound = 40;
    private const int FramesAfterCalls = 2;
    private const int MaxNesting = 2;

    private static Director instance;
    private static IList members = new ArrayList();
    private static readonly Hashtable cues = new Hashtable();
    private static int nesting;

    private readonly Settings staticSettings = new Settings();
    private int seed;
    private int onlyRound;
    private int round;
    private int failureCount;

    // Calls the round's members, once for each kind of cue.
    public static void Cue(string cue)
    {
        if (members.Count == 0 || nesting == MaxNesting || cues.ContainsKey(cue)) return;
        cues[cue] = true;
        Console.WriteLine("cue " + cue);
        ++nesting;
        try
        {
            foreach (MethodBase member in members) Caller.CallWithAnything(member);
        }
        catch (Exception thrown)
        {
            Fail("the search itself threw " + thrown);
        }
        --nesting;
    }

    private static void Fail(string what)
    {
        ++instance.failureCount;
        Debug.Log($"# fails: round {instance.round}, frame {Time.frameCount}: {what}");
    }

    private void FixedUpdate() { Cue("FixedUpdate"); }
    private void OnGUI() { Cue("OnGUI " + Event.current.type); }

    private IEnumerator Start()
    {
        if (instance)
        {
            Destroy(gameObject);
            yield break;
        }
        instance = this;
        DontDestroyOnLoad(gameObject);
        yield return null;
        seed = Mathf.RoundAsInt(iPhoneInput.acceleration.x);
        onlyRound = Mathf.RoundAsInt(iPhoneInput.acceleration.y);

        Dice.Seed(seed);
        ArrayList allMembers = Caller.ListMembers();
        // Odd seeds call the members of a class together, even ones mix the classes.
        if (seed % 2 == 0) Dice.Shuffle(allMembers);
        ArrayList properties = Settings.ListProperties();
        Dice.Shuffle(properties);
        foreach (PropertyInfo property in properties)
            if (Settings.IsStatic(property)) staticSettings.Remember(property, null);

        yield return StartCoroutine(LoadStage());
        foreach (IList batch in Split(allMembers, MembersInRound))
            if (BeginRound()) yield return StartCoroutine(CallMembers(batch));
        foreach (ArrayList batch in Split(properties, PropertiesInRound))
            if (BeginRound()) yield return StartCoroutine(SetProperties(batch));

        foreach (MethodBase member in allMembers)
            if (onlyRound == 0 && !Caller.HasCalled(member))
                Debug.Log("# not called: " + member.DeclaringType.Name + "." + member.Name);
        Debug.Log("# members: " + allMembers.Count);
        Debug.Log("# peak kB: " + GetPeakKilobytes());
        // The frames until the test quits should cost nothing.
        foreach (Camera camera in Camera.allCameras) camera.enabled = false;
    }

    private static IEnumerable Split(ArrayList all, int size)
    {
        for (int first = 0; first < all.Count; first += size)
            yield return all.GetRange(first, Math.Min(size, all.Count - first));
    }

    private bool BeginRound()
    {
        const int MaxRounds = 1000;
        ++round;
        Dice.Seed(seed * MaxRounds + round);
        Console.WriteLine("round " + round);
        return onlyRound == 0 || onlyRound == round;
    }

    // Methods do what cannot be undone, so only the next stage has to work.
    private IEnumerator CallMembers(IList batch)
    {
        members = batch;
        cues.Clear();
        Cue("Update");
        for (int frame = 0; frame < FramesAfterCalls; ++frame) yield return null;
        members = new ArrayList();
        yield return null;
        yield return StartCoroutine(LoadStage());
    }

    // The same stage has to work again once its properties have their old values.
    private IEnumerator SetProperties(ArrayList batch)
    {
        var settings = new Settings();
        var motion = new Settings();
        motion.RememberMotion();
        foreach (PropertyInfo property in batch)
        {
            Settings.SeedFor(property, seed);
            settings.Remember(property, Settings.IsStatic(property) ? null : Values.live.Pick(property.DeclaringType));
        }
        settings.SetToAnything(seed);
        string change = Caller.lastCall;
        for (int frame = 0; frame < FramesAfterCalls; ++frame) yield return null;
        settings.Restore();
        motion.Restore();
        // A terrain's new resolution or prototypes clear what grew on it.
        Stage.current.Plant();
        var checkup = new Checkup(Stage.current);
        yield return StartCoroutine(checkup.Run());
        yield return StartCoroutine(LoadStage());
        if (checkup.findings == "") yield break;

        // Halving the batch finds the property, unless it takes two.
        int failuresBefore = failureCount;
        if (batch.Count > 1)
            foreach (ArrayList half in Split(batch, (batch.Count + 1) / 2))
                yield return StartCoroutine(SetProperties(half));
        if (failureCount == failuresBefore)
            Fail("after undoing " + (batch.Count == 1 ? change : batch.Count + " properties") + ":" + checkup.findings);
    }

    private IEnumerator LoadStage()
    {
        Network.Disconnect();
        // Loading alone would keep the assets, and whatever was told to outlive its level.
        foreach (GameObject left in FindObjectsOfTypeAll(typeof(GameObject)))
            if (left && left != gameObject) DestroyImmediate(left);
        foreach (Object left in Values.live.GetAll(typeof(Object)))
            if (left) DestroyImmediate(left, true);
        staticSettings.Restore();
        // These settings have no property.
        GL.SetRevertBackfacing(false);
        GUIClip.SetAbsoluteGUIScroll(Vector2.zero);
        Application.LoadLevel(0);
        yield return null;
        yield return null;
        Stage stage = Stage.current;
        var checkup = new Checkup(stage);
        yield return StartCoroutine(checkup.Run());
        if (checkup.findings != "") Fail("on a new stage:" + checkup.findings);
        Values.stale = Values.live;
        Values.live = stage.CollectSpecimens();
    }

    private static string GetPeakKilobytes()
    {
        string[] status = File.ReadAllLines("/proc/self/status");
        string peak = Array.Find(status, line => line.StartsWith("VmHWM:", StringComparison.Ordinal));
        return peak.Split(new[] { ' ', '\t' }, StringSplitOptions.RemoveEmptyEntries)[1];
    }
}
