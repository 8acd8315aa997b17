using System;
using System.Collections;
using System.Collections.Generic;
using MeshInstance = OrvelEngine.CombinedMeshBuilder.MeshInstance;

namespace OrvelEngine {
    /// <summary>Gathers meshes into batches and builds one combined mesh for each batch.</summary>
    public class MeshCombiner {
        private const int MaxBatchVertices = 64000;

        public static void CombineUnderRoot(GameObject root, bool useStrips) =>
            CombineUnderRoot(root, false, useStrips);

        public static void CombineUnderRoot(GameObject root, bool staticOnly, bool useStrips) {
            var taken = new List<GameObject>();
            foreach (GameObject candidate in Object.FindObjectsOfType(typeof(GameObject))) {
                bool isBelow = !root || candidate.transform.IsChildOf(root.transform);
                if (isBelow && (!staticOnly || candidate.isStatic))
                    taken.Add(candidate);
            }
            CombineObjects(taken.ToArray(), root, useStrips);
        }

        public static void CombineObjects(GameObject[] gameObjects, GameObject root, bool useStrips) {
            Transform rootTransform = root ? root.transform : null;
            Matrix4x4 toRoot = root ? rootTransform.worldToLocalMatrix : Matrix4x4.identity;

            int batchIndex = 0;
            int meshVertices = 0, combinedVertices = 0;
            var batch = new ArrayList();
            foreach (GameObject gameObject in gameObjects) {
                foreach (MeshFilter filter in gameObject.GetComponents(typeof(MeshFilter))) {
                    Mesh mesh = filter.sharedMesh;
                    Renderer renderer = filter.renderer;
                    if (!mesh || !renderer || !renderer.enabled || renderer.staticBatchIndex != 0)
                        continue;

                    // The combined mesh gets a copy of all vertices for each material.
                    int slots = renderer.sharedMaterials.Length;
                    int vertices = mesh.vertexCount;
                    if (vertices * slots > CombinedMeshBuilder.MaxVertexCount)
                        continue;
                    if (meshVertices + vertices > MaxBatchVertices ||
                        combinedVertices + vertices * slots > CombinedMeshBuilder.MaxVertexCount) {
                        MakeBatch(batch, rootTransform, batchIndex++, useStrips);
                        batch.Clear();
                        meshVertices = combinedVertices = 0;
                    }
                    meshVertices += vertices;
                    combinedVertices += vertices * slots;

                    Matrix4x4 transform = toRoot * filter.transform.localToWorldMatrix;
                    for (int slot = 0; slot < slots; ++slot) {
                        batch.Add(new MeshInstance {
                            mesh = mesh,
                            renderer = renderer,
                            subMeshIndex = Mathf.Min(slot, mesh.subMeshCount - 1),
                            transform = transform
                        });
                    }
                }
            }
            MakeBatch(batch, rootTransform, batchIndex, useStrips);
        }

        /// <summary>
        /// Builds one combined mesh from a list of MeshInstance values and assigns it to their renderers. A
        /// renderer's instances follow each other in the order of its materials.
        /// </summary>
        public static void MakeBatch(ArrayList batch, Transform root, int batchIndex, bool useStrips) {
            var instances = (MeshInstance[])batch.ToArray(typeof(MeshInstance));
            instances = Array.FindAll(instances, instance => instance.mesh);
            if (instances.Length < 2)
                return;
            string name = "Combined mesh of " + (root ? root.name : "the scene");
            if (batchIndex > 0)
                name += " " + (batchIndex + 1);

            Mesh[] meshes = CombinedMeshBuilder.Build(instances, name, useStrips);
            if (!meshes[0])
                return;
            for (int i = 0, slot = 0; i < instances.Length; ++i) {
                Renderer renderer = instances[i].renderer;
                // Materials beyond the mesh's sub-meshes all have the last sub-mesh's index.
                bool isSameRenderer = i > 0 && instances[i - 1].renderer == renderer;
                slot = Mathf.Max(instances[i].subMeshIndex, isSameRenderer ? slot + 1 : 0);
                renderer.SetSubsetIndex(slot, i);
                renderer.staticBatchRootTransform = root;
                ((MeshFilter)renderer.GetComponent(typeof(MeshFilter))).mesh = meshes[i];
                // Re-adds the renderer to the scene with its new mesh.
                renderer.enabled = false;
                renderer.enabled = true;
            }
        }
    }
}
