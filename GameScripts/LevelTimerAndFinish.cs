using System.Collections;
using OrvelEngine;

/// <summary>
/// The rules of a level, on the player's character: a time limit, a number of pickups to deposit, and how many can be
/// carried at once.
/// </summary>
public class LevelTimerAndFinish : MonoBehaviour {
    private const string TimePrefix = "Time ";
    private const string FullLoadText = "Your hands are full!";
    private const string SuccessText = "Well done!\nTouch to go on";
    private const string FailureText = "Not enough this time\nTouch to go on";
    private const float VoiceChance = 0.1f;
    private const float VoiceVolume = 0.25f;
    // In seconds.
    private const float VoicePause = 5;
    private const float FullLoadMessageTime = 2;
    // Thumbs are still busy when a level ends: their touches must not take the result away before it is read.
    private const float ShortestResultTime = 1;

    /// <summary>A prefab with a GUIText, instantiated for each message.</summary>
    public GameObject messagePrefab;
    public GUIText messageText;
    public GUIText statusText;
    public GUIText timerText;
    /// <summary>A pickup occasionally plays one of these.</summary>
    public AudioClip[] voiceClips;
    public AudioClip successClip;
    public AudioClip failureClip;
    public AudioClip pickupClip;
    public AudioClip depositClip;
    public int maxCarried;
    public int requiredDeposits;
    /// <summary>In seconds.</summary>
    public int timeLimit;

    private float lastVoiceTime;
    private float secondsLeft;
    private bool isFinished;
    private GameObject message;

    public int carriedCount { get; private set; }
    public int depositedCount { get; private set; }

    private void Start() {
        secondsLeft = timeLimit;
        lastVoiceTime = Time.time;
        ClearMessage();
        ClearStatus();
        StartCoroutine(CountdownRoutine());
    }

    private void ClearMessage() { messageText.text = ""; }
    private void ClearStatus() { statusText.text = ""; }
    private void ShowTime() { timerText.text = TimePrefix + FormatSecondsLeft(secondsLeft); }

    /// <summary>Minutes, when there are any, and two digits of seconds: 2:05, 59.</summary>
    public static string FormatSecondsLeft(float secondsLeft) {
        int seconds = (int)secondsLeft;
        string text = seconds > 59 ? seconds / 60 + ":" : "";
        return seconds < 0 ? text : text + (seconds % 60).ToString("00");
    }

    private IEnumerator CountdownRoutine() {
        while (secondsLeft > 0) {
            ShowTime();
            yield return new WaitForSeconds(1);
            secondsLeft -= 1;
        }
        ShowTime();
        StartCoroutine(FinishRoutine());
    }

    /// <summary>Shows how the level went and waits for a touch. A level ends once, whatever ends it first.</summary>
    public IEnumerator FinishRoutine() {
        if (isFinished)
            yield break;
        isFinished = true;
        var driver = (CharacterAnimationDriver)GetComponent(typeof(CharacterAnimationDriver));
        bool isWon = depositedCount >= requiredDeposits;
        ShowMessage(isWon ? SuccessText : FailureText);
        PlayOneShotAt(isWon ? successClip : failureClip, Vector3.zero, 1);
        driver.animationComponent.Play(isWon ? CharacterAnimationDriver.WinClip
                                             : CharacterAnimationDriver.FailureClip);
        SendMessage("LevelEnded");
        yield return new WaitForSeconds(ShortestResultTime);
        do
            yield return new WaitForFixedUpdate();
        while (!HasNewTouch());
        Application.LoadLevel(SceneNames.NextLevel);
    }

    // Thumbs may still rest on the sticks' places.
    private static bool HasNewTouch() {
        foreach (iPhoneTouch touch in iPhoneInput.touches) {
            if (touch.phase == iPhoneTouchPhase.Began)
                return true;
        }
        return false;
    }

    // A message replaces the one before.
    private void ShowMessage(string text) {
        if (message)
            Destroy(message);
        message = (GameObject)Instantiate(messagePrefab);
        ((GUIText)message.GetComponent(typeof(GUIText))).text = text;
    }

    /// <summary>Plays a clip at the same volume at any distance.</summary>
    private static AudioSource PlayOneShotAt(AudioClip clip, Vector3 position, float volume) {
        var place = new GameObject("Sound");
        place.transform.position = position;
        var source = (AudioSource)place.AddComponent(typeof(AudioSource));
        source.rolloffFactor = 0;
        source.clip = clip;
        source.volume = volume;
        source.Play();
        Destroy(place, clip.length);
        return source;
    }

    /// <summary>Takes a pickup that the character has walked into, when there is a hand free.</summary>
    public void CollectPickup(ParticleBurstOnce pickup) {
        if (carriedCount < maxCarried) {
            ++carriedCount;
            ClearMessage();
            SpeakNowAndThen();
            pickup.Collect();
            PlayOneShotAt(pickupClip, pickup.transform.position, 1);
        } else if (!isFinished) {
            ShowMessage(FullLoadText);
            Destroy(message, FullLoadMessageTime);
        }
        if (carriedCount >= maxCarried)
            pickup.emitter.gameObject.SendMessage("CarryLimitReached");
    }

    private void SpeakNowAndThen() {
        if (Random.value >= VoiceChance || lastVoiceTime + VoicePause >= Time.time || voiceClips.Length == 0)
            return;
        PlayOneShotAt(voiceClips[Random.Range(0, voiceClips.Length)], Vector3.zero, VoiceVolume);
        lastVoiceTime = Time.time;
    }

    private void DepositCarried() {
        depositedCount += carriedCount;
        carriedCount = 0;
        ClearMessage();
        ClearStatus();
        PlayOneShotAt(depositClip, transform.position, 1);
    }

    /// <summary>Credits more deposits than the level requires.</summary>
    public void AwardFullDeposit() { depositedCount = requiredDeposits * 2; }
}
