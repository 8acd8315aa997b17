using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Accesses assets by their data files. The player only reads them; the saving calls log an error.
    /// </summary>
    public class AssetUtility {
        public static Object CreateEngineObject(string className) =>
            INTERNAL_CALL_CreateEngineObject(className);
        public static Object LoadWithPathAndFileID(string path, int fileID) =>
            INTERNAL_CALL_LoadWithPathAndFileID(path, fileID);
        public static int GetObjectCountAtPath(string path) => INTERNAL_CALL_GetObjectCountAtPath(path);

        public static void CreateAsset(Object asset, string path) => CreateAsset(asset, path, "asset");
        public static void CreateAsset(Object asset, string path, string kind) =>
            INTERNAL_CALL_CreateAsset(asset, path, kind);
        public static void AddAssetToSameFile(Object asset, Object other) =>
            INTERNAL_CALL_AddAssetToSameFile(asset, other);
        public static void SaveAsset(Object asset) => INTERNAL_CALL_SaveAsset(asset);

        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_CreateEngineObject(string className);
        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_LoadWithPathAndFileID(string path, int fileID);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetObjectCountAtPath(string path);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CreateAsset(Object asset, string path, string kind);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddAssetToSameFile(Object asset, Object other);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SaveAsset(Object asset);
    }
}
