namespace OrvelEngine {
    /// <summary>Draws and runs what is in the window of that id.</summary>
    public delegate void WindowCallback(int id);
}
