namespace OrvelEngine {
    public delegate void GUICallback();
}
