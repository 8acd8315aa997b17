using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The friction and bounciness of a surface.</summary>
    public class PhysicMaterial : Object {
        public PhysicMaterial() : this(null) {}
        public PhysicMaterial(string name) { Internal_CreateDynamicsMaterial(this, name); }

        public extern float dynamicFriction {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float staticFriction { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float bouncyness { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The direction along which the second pair of frictions applies; zero for none.</summary>
        public extern Vector3 frictionDirection2 {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float dynamicFriction2 {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float staticFriction2 {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern PhysicMaterialCombine frictionCombine {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern PhysicMaterialCombine bounceCombine {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The older name of frictionDirection2.</summary>
        public Vector3 frictionDirection {
            get { return frictionDirection2; }
            set { frictionDirection2 = value; }
        }

        private static void Internal_CreateDynamicsMaterial(PhysicMaterial material, string name) =>
            INTERNAL_CALL_Internal_CreateDynamicsMaterial(material, name);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CreateDynamicsMaterial(
            PhysicMaterial material, string name);
    }
}
