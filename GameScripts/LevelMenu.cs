using System.Collections;
using Boo.Lang.Runtime;
using OrvelEngine;

/// <summary>
/// A touch on the game object's GUITexture opens a row of buttons, one for each level. The chosen level is loaded
/// additively once the transition is over.
/// </summary>
public class LevelMenu : MonoBehaviour {
    private const int RowWidth = 400;
    private const int RowHeight = 60;
    private const int NoEntry = -1;

    public LevelMenuEntry[] entries;
    /// <summary>Their game objects are destroyed when a level has been chosen.</summary>
    public Component[] removeOnChoice;
    /// <summary>Activated on a choice; the level loads when this object has destroyed itself.</summary>
    public GameObject transitionObject;
    /// <summary>Covers the screen while the level loads.</summary>
    public Texture backgroundImage;
    public Font menuFont;
    /// <summary>Shown as the level comes in.</summary>
    public GameObject revealObject;

    private bool menuShown;
    private bool backgroundShown;
    private int chosenEntry = NoEntry;

    private void Start() {
        transitionObject.SetActiveWithChildren(false);
        revealObject.SetActiveWithChildren(false);
    }

    private void Update() {
        if (menuShown || chosenEntry != NoEntry)
            return;
        for (int i = 0; i < iPhoneInput.touchCount; ++i) {
            iPhoneTouch touch = iPhoneInput.GetTouch(i);
            if (touch.phase != iPhoneTouchPhase.Began || !guiTexture.HitTest(touch.position))
                continue;
            menuShown = true;
            guiTexture.enabled = false;
        }
    }

    private void OnGUI() {
        GUI.skin.font = menuFont;
        if (backgroundShown) {
            GUI.DrawTexture(new Rect(0, 0, Screen.width, Screen.height), backgroundImage,
                            TextureScaleMode.Stretch, false);
        }
        if (menuShown)
            ShowEntries();
    }

    private void ShowEntries() {
        int chosen = NoEntry;
        AutoLayoutGUI.BeginArea(new Rect((Screen.width - RowWidth) / 2, (Screen.height - RowHeight) / 2, RowWidth,
                                         RowHeight));
        AutoLayoutGUI.BeginHorizontal();
        for (int i = 0; i < entries.Length; ++i) {
            if (AutoLayoutGUI.Button(entries[i].label, AutoLayoutGUI.HintMinHeight(RowHeight)))
                chosen = i;
        }
        if (chosen != NoEntry) {
            chosenEntry = chosen;
            menuShown = false;
            StartCoroutine(StartRoutine());
        }
        AutoLayoutGUI.EndHorizontal();
        AutoLayoutGUI.EndArea();
    }

    private IEnumerator StartRoutine() {
        foreach (Component component in removeOnChoice)
            Destroy(component.gameObject);
        transitionObject.SetActiveWithChildren(true);
        yield return StartCoroutine(WaitRoutine(transitionObject));
        backgroundShown = true;
        revealObject.SetActiveWithChildren(true);
        Application.LoadLevelAdditive(entries[chosenEntry].levelName);
        Destroy(gameObject, 1);
    }

    // Waits until the object has been destroyed.
    private static IEnumerator WaitRoutine(object awaited) {
        while (RuntimeServices.ToBool(awaited))
            yield return new WaitForFixedUpdate();
    }
}
