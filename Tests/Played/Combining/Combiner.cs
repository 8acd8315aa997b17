using System;
using System.Collections;
using OrvelEngine;

// Shows each of several hierarchies for four frames, and combines it after the second.
public class Combiner : MonoBehaviour
{
    private IEnumerator Start()
    {
        SplitIntoBatches();
        yield return StartCoroutine(Show(Vector3.one, false));
        yield return StartCoroutine(Show(new Vector3(2, 2, 2), false));
        yield return StartCoroutine(Show(new Vector3(-2, 1, 0.5f), false));
        yield return StartCoroutine(Show(new Vector3(1.5f, 2, 1), true));
    }

    private IEnumerator Show(Vector3 rootScale, bool useStrips)
    {
        var root = new GameObject("Root");
        Add(root, PrimitiveType.Sphere, new Vector3(0.8f, 1.2f, 0), new Vector3(1, 2, 1), useStrips);
        Add(root, PrimitiveType.Cube, new Vector3(0.4f, -1.5f, 0), new Vector3(-1.2f, 1.2f, 1.2f), useStrips);
        // The second material has no sub-mesh of its own and draws the last one again.
        Renderer twice = Add(root, PrimitiveType.Cube, new Vector3(-0.9f, 0, 0), Vector3.one, useStrips);
        var tint = new Material("Shader \"Tint\" { SubShader { Tags { \"Queue\" = \"Transparent\" } " +
                                "Pass { Offset -1, -1 Blend One One Color (0.5, 0, 0, 1) } } }");
        twice.sharedMaterials = new[] { twice.sharedMaterial, tint };
        root.transform.localScale = rootScale;
        root.transform.localRotation = Quaternion.Euler(0, 0, 10);
        yield return null;
        yield return null;

        MeshBatching.CombineHierarchy(root);
        Mesh combined = GetMesh(twice);
        Debug.Log("# Combined: " + combined.subMeshCount + " " + combined.HasStrips(0));
        yield return null;
        yield return null;
        DestroyImmediate(root);
    }

    private static Renderer Add(GameObject root, PrimitiveType type, Vector3 position, Vector3 scale,
                                bool useStrips)
    {
        GameObject part = GameObject.CreatePrimitive(type);
        DestroyImmediate(part.collider);
        part.transform.parent = root.transform;
        part.transform.localPosition = position;
        part.transform.localRotation = Quaternion.Euler(20, 30, 0);
        part.transform.localScale = scale;
        Mesh mesh = ((MeshFilter)part.GetComponent(typeof(MeshFilter))).mesh;
        mesh.triangles = mesh.triangles;
        if (useStrips) mesh.Optimize();
        return part.renderer;
    }

    private static Mesh GetMesh(Component part) => ((MeshFilter)part.GetComponent(typeof(MeshFilter))).sharedMesh;

    // Five meshes of 30,000 vertices: two batches of two, and one that is left alone.
    private static void SplitIntoBatches()
    {
        var large = new Mesh { name = "Large", vertices = new Vector3[30000], triangles = new[] { 0, 1, 2 } };
        var root = new GameObject("Town");
        var parts = new GameObject[5];
        for (int i = 0; i < parts.Length; ++i) {
            parts[i] = GameObject.CreatePrimitive(PrimitiveType.Cube);
            ((MeshFilter)parts[i].GetComponent(typeof(MeshFilter))).sharedMesh = large;
        }
        MeshBatching.CombineObjects(parts, root);
        foreach (GameObject part in parts) {
            Debug.Log("# Batch: " + GetMesh(part.transform).name + ": " + part.renderer.GetSubsetIndex(0));
            DestroyImmediate(part);
        }

        // With two materials each they are 65,200 vertices together: 16 bits would do, but no mesh takes them.
        large.vertices = new Vector3[16300];
        parts = Array.ConvertAll(new int[2], i => GameObject.CreatePrimitive(PrimitiveType.Cube));
        foreach (GameObject part in parts) {
            ((MeshFilter)part.GetComponent(typeof(MeshFilter))).sharedMesh = large;
            part.renderer.sharedMaterials = new Material[2];
        }
        MeshBatching.CombineObjects(parts, root);
        Debug.Log("# Batch: vertices: " + GetMesh(parts[0].transform).vertexCount);
        Array.ForEach(parts, DestroyImmediate);
    }
}
