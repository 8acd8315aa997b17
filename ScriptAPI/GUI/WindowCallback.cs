namespace OrvelEngine {
    /// <summary>Runs the controls of the window with that id.</summary>
    public delegate void WindowCallback(int id);
}
