using OrvelEngine;

// What scripts see of shaders and materials.
public class Speaker : MonoBehaviour
{
    private void Start()
    {
        Shader flat = Shader.Find("Flat");
        Debug.Log("# " + flat.name + " " + flat.isSupported + " " + flat.renderQueue + " " + flat.maximumLOD);
        Debug.Log("# " + (Shader.Find("Nothing") == null) + " " + Shader.Find("Normal-Bumped").isSupported);
        Debug.Log("# own decal " + (Shader.Find("Decal").renderQueue == 1000) + ", level's tinted " +
                  (Shader.Find("Tinted").renderQueue == 1000) + ", other level's flare " +
                  (Shader.Find("Flare").renderQueue == 1000));
        Debug.Log("# glass " + Shader.Find("Glass").renderQueue + ", level's " + Shader.Find("Level Glass").renderQueue);

        var material = new Material(flat);
        material.renderQueue = 3000;
        material.color = Color.red;
        material.SetFloat("_Size", 4);
        material.shader = Shader.Find("Borrowed");
        Debug.Log("# " + material.renderQueue + " " + material.passCount + " " + material.color.r + " " +
                  material.GetFloat("_Size") + " " + material.HasProperty("_Size"));

        var other = new Material(material) { color = Color.black };
        material.SetFloat("_Size", 4);
        other.Lerp(material, other, 0.25f);
        Debug.Log("# " + other.color.r + " " + other.GetFloat("_Size"));
        Debug.Log("# " + material.GetTag("Queue", true, "none") + " " +
                  new Material("Shader \"Own\" { SubShader { Tags { \"Queue\" = \"Overlay\" } Pass { } } }").GetTag("Queue", true) +
                  " " + Shader.Find("Own").renderQueue + " " + material.SetPass(7));
    }
}
