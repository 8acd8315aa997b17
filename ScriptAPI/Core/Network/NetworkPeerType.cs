namespace OrvelEngine {
    public enum NetworkPeerType {
        Disconnected,
        Server,
        Client
    }
}
