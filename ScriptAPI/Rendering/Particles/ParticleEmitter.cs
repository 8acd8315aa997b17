using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Emits particles, as the component EllipsoidParticleEmitter or MeshParticleEmitter; a ParticleRenderer shows them.
    /// An energy is a lifetime in seconds; velocities are in units per second.
    /// </summary>
    public class ParticleEmitter : Component {
        /// <summary>Whether particles are emitted automatically.</summary>
        public extern bool emit { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float minSize { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float maxSize { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float minEnergy { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float maxEnergy { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Particles per second, or per burst of a one-shot emitter.</summary>
        public extern float minEmission { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float maxEmission { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float emitterVelocityScale {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 worldVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 localVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 rndVelocity { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool useWorldSpace { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Returns a copy. Assign it back to apply changes.</summary>
        public extern Particle[] particles { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern int particleCount { [MethodImpl(InternalCall)] get; }

        /// <summary>For clones that are used again, which start where they stopped.</summary>
        public void ClearParticles() => INTERNAL_CALL_ClearParticles(this);
        public void Emit() => Emit2((int)Random.Range(minEmission, maxEmission));
        public void Emit(int count) => Emit2(count);
        public void Emit(Vector3 position, Vector3 velocity, float size, float energy, Color color) =>
            Emit3(position, velocity, size, energy, color);
        private void Emit2(int count) => INTERNAL_CALL_Emit2(this, count);
        private void Emit3(Vector3 position, Vector3 velocity, float size, float energy, Color color) =>
            INTERNAL_CALL_Emit3(this, ref position, ref velocity, size, energy, ref color);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ClearParticles(ParticleEmitter self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Emit2(ParticleEmitter self, int count);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Emit3(ParticleEmitter self, ref Vector3 position,
                                                       ref Vector3 velocity, float size, float energy,
                                                       ref Color color);
    }
}
