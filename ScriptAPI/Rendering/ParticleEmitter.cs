namespace OrvelEngine {
    public class ParticleEmitter : Component {
    }
}
