using OrvelEngine;

// Logs the values that the previous run saved, and saves new ones.
public class SettingsChooser : MonoBehaviour
{
    private void Start()
    {
        Debug.Log("# quality " + QualitySettings.currentLevel + ", visits " + PlayerPrefs.GetInt("visits", 0) +
                  ", share " + PlayerPrefs.GetFloat("share", -1) + ", name " + PlayerPrefs.GetString("name", "nobody"));
        QualitySettings.currentLevel = QualityLevel.Fantastic;
        PlayerPrefs.SetFloat("share", 0.1f);
        PlayerPrefs.SetString("name", "Zoë = \"two\nlines\"");
    }

    // Runs while the player unloads its objects, after OnApplicationQuit.
    private void OnDisable() { PlayerPrefs.SetInt("visits", PlayerPrefs.GetInt("visits", 0) + 1); }
}
