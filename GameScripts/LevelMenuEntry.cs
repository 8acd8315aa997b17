using System;

/// <summary>A button of the level menu.</summary>
[Serializable]
public class LevelMenuEntry {
    public string label;
    public string levelName;
}
