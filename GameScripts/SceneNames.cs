/// <summary>Names by which scripts know things of a level.</summary>
public static class SceneNames {
    /// <summary>The object whose place the player starts from.</summary>
    public const string Spawn = "Spawn";
    /// <summary>The tag of the player's character.</summary>
    public const string PlayerTag = "Player";
    /// <summary>The level that follows when one has been finished.</summary>
    public const string NextLevel = "Menu";
}
