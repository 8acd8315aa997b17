/// <summary>The names and tags that scripts rely on in a level.</summary>
public static class SceneNames {
    /// <summary>The object at whose position the player starts.</summary>
    public const string Spawn = "Spawn";
    /// <summary>The tag of the player's character.</summary>
    public const string PlayerTag = "Player";
    /// <summary>The level that follows when one has been finished.</summary>
    public const string NextLevel = "Menu";
}
