using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The level's light as it was worked out beforehand; renderers name their lightmap by its place here.
    /// </summary>
    public class LightmapSettings {
        public static extern LightmapData[] lightmaps {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
