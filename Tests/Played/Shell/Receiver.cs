using OrvelEngine;

// Answers the native test through a preference.
public class Receiver : MonoBehaviour
{
    private static void Reply(string text) { PlayerPrefs.SetString("reply", PlayerPrefs.GetString("reply") + text + ";"); }

    private static string Describe(object value)
    {
        var array = value as object[];
        if (array == null) return value.GetType().Name + " " + value;
        string text = "";
        foreach (object element in array) text += "[" + Describe(element) + "]";
        return text;
    }

    private void Ping() { Reply("ping"); }
    private void Echo(object value) { Reply(Describe(value)); }

    private void StartLocation() { iPhoneSettings.StartLocationServiceUpdates(10, 500); }
    private void StopLocation() { iPhoneSettings.StopLocationServiceUpdates(); }
    private void ReportLocation()
    {
        LocationInfo location = iPhoneInput.lastLocation;
        Reply(iPhoneSettings.locationServiceStatus + " " + location.latitude + " " + location.verticalAccuracy + " " +
              location.timestamp);
    }
}
