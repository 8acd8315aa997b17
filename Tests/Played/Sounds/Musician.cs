using System.Collections;
using OrvelEngine;

// Keeps music playing across levels and logs its position. The beep lasts 15 frames, the song 60.
public class Musician : MonoBehaviour
{
    public AudioClip beep;
    public AudioClip song;

    private void Tell(string what)
    {
        string state = audio.isPlaying ? "playing" : "silent";
        Debug.Log("# " + what + ": " + state + " at " + (int)(audio.time * 30 + 0.5f));
    }

    private IEnumerator Wait(int frames)
    {
        for (int i = 0; i < frames; ++i) yield return null;
    }

    private IEnumerator Start()
    {
        DontDestroyOnLoad(gameObject);
        Tell("woken");
        yield return StartCoroutine(Wait(10));
        Tell("on awake");
        yield return StartCoroutine(Wait(10));
        Tell("ended");

        audio.loop = true;
        audio.Play();
        yield return StartCoroutine(Wait(20));
        Tell("looping");
        audio.Pause();
        yield return StartCoroutine(Wait(5));
        Tell("paused");
        audio.Play();
        Application.LoadLevel("Garden");
        yield return StartCoroutine(Wait(5));
        Tell("in the garden");

        AudioListener.pause = true;
        yield return StartCoroutine(Wait(5));
        Tell("all paused");
        AudioListener.pause = false;
        yield return StartCoroutine(Wait(2));
        Tell("all resumed");
        audio.Stop();
        Tell("stopped");

        // Fast forward leaves sounds as long as they are.
        Time.timeScale = 3;
        audio.PlayOneShot(beep, 0.5f);
        AudioSource.PlayClipAtPosition(beep, Vector3.zero);
        yield return StartCoroutine(Wait(10));
        Debug.Log("# sources: " + FindObjectsOfType(typeof(AudioSource)).Length);
        yield return StartCoroutine(Wait(10));
        Debug.Log("# sources: " + FindObjectsOfType(typeof(AudioSource)).Length);

        Time.timeScale = 1;

        audio.loop = false;
        audio.clip = song;
        audio.Play();
        yield return StartCoroutine(Wait(30));
        Tell("song");
        yield return StartCoroutine(Wait(40));
        Tell("song over");
    }
}
