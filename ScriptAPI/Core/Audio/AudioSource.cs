namespace OrvelEngine {
    public class AudioSource : Behaviour {
    }
}
