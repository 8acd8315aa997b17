using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The level's lightmaps, which renderers refer to by Renderer.lightmapIndex.</summary>
    public class LightmapSettings {
        public static extern LightmapData[] lightmaps {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
