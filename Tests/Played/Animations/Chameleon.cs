using OrvelEngine;

// Animates the colours of its two materials, which are one at first.
public class Chameleon : MonoBehaviour
{
    private void Start()
    {
        AnimationClip clip = new AnimationClip();
        clip.SetCurve("", typeof(Material), "_Color.g", AnimationCurve.Linear(0, 0.5f, 1, 0.5f));
        clip.SetCurve("", typeof(Material), "[1]._Color.a", AnimationCurve.Linear(0, 0.25f, 1, 0.25f));
        clip.SetCurve("", typeof(Material), "[1]._MainTex.offset.y", AnimationCurve.Linear(0, 3, 1, 3));
        clip.SetCurve("", typeof(Material), "[2]._Color.r", AnimationCurve.Linear(0, 3, 1, 3));
        animation.AddClip(clip, "change");
        animation.Play("change");
    }

    private void LateUpdate()
    {
        Material[] materials = renderer.sharedMaterials;
        Debug.Log("# Chameleon: " + materials[0].color + " " + materials[1].color + " " +
                  materials[1].mainTextureOffset.y + " " + (materials[0] == materials[1]));
        enabled = false;
    }
}
