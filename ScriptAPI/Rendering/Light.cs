namespace OrvelEngine {
    public class Light : Behaviour {
    }
}
