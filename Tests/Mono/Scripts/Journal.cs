using System.Text;

/// Where the scripts of a test log what happens to them.
public static class Journal {
    static readonly StringBuilder text = new StringBuilder();

    public static void Write(string entry) {
        if (text.Length > 0) text.Append(", ");
        text.Append(entry);
    }

    public static string Take() {
        string taken = text.ToString();
        text.Length = 0;
        return taken;
    }
}
