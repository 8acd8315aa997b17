namespace OrvelEngine {
    /// <summary>
    /// Merges the meshes of objects that do not move relative to each other, so that they are drawn together.
    /// They then follow the root, or stay fixed in the world if there is none.
    /// </summary>
    public class MeshBatching {
        public static void CombineHierarchy(GameObject root) => MeshCombiner.CombineUnderRoot(root, true);
        public static void CombineObjects(GameObject[] gameObjects, GameObject root) =>
            MeshCombiner.CombineObjects(gameObjects, root, true);
    }
}
