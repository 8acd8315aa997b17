using System.Collections;
using OrvelEngine;

// A skinned triangle that starts outside the view. Its animation rests while it cannot be seen.
public class Puppet : MonoBehaviour
{
    private IEnumerator Start()
    {
        var skin = (SkinnedMeshRenderer)renderer;
        Transform bone = transform.GetChild(0);
        var weight = new BoneWeight { weight0 = 1 };
        skin.bones = new[] { bone };
        skin.sharedMesh = new Mesh {
            vertices = new[] { Vector3.zero, Vector3.axisY * 0.1f, Vector3.axisX * 0.1f },
            triangles = new[] { 0, 1, 2 },
            boneWeights = new[] { weight, weight, weight },
            bindposes = new[] { Matrix4x4.identity }
        };
        var clip = new AnimationClip();
        clip.SetCurve(bone.name, typeof(Transform), "localPosition.z", AnimationCurve.Linear(0, 0, 10, 10));
        animation.AddClip(clip, "walk");
        animation.Play("walk");
        yield return new WaitForSeconds(0.2f);
        Debug.Log("# Puppet: moved off screen: " + (bone.localPosition.z > 0));
        skin.updateWhenOffscreen = true;
        yield return new WaitForSeconds(0.1f);
        Debug.Log("# Puppet: moved when told to: " + (bone.localPosition.z > 0));
        skin.updateWhenOffscreen = false;

        float rest = bone.localPosition.z;
        transform.position = new Vector3(0, 7, 0);
        yield return new WaitForSeconds(0.3f);
        Debug.Log("# Puppet: moved on screen: " + (bone.localPosition.z > rest));

        var leap = new AnimationClip();
        leap.SetCurve(bone.name, typeof(Transform), "localPosition.y", AnimationCurve.Linear(0, 0, 0.2f, 900));
        animation.AddClip(leap, "leap");
        animation["leap"].wrapMode = WrapMode.ClampForever;
        animation.Play("leap");
        yield return new WaitForSeconds(0.3f);
        Debug.Log("# Puppet: leapt out of the picture to " + bone.localPosition.y.ToString("F0"));

        animation.Stop();
        transform.position = new Vector3(100, 0, 0);
        foreach (bool updates in new[] { false, true }) {
            skin.updateWhenOffscreen = updates;
            bone.localPosition = new Vector3(50, 0, 0);
            yield return new WaitForSeconds(0.1f);
            Debug.Log("# Puppet: bounds at " + skin.bounds.center.x.ToString("F0"));
        }

        bone.localPosition = new Vector3(float.NaN, 0, 0);
        yield return null;
        skin.updateWhenOffscreen = false;
        bone.localPosition = new Vector3(20, 0, 0);
        yield return null;
        Debug.Log("# Puppet: bounds at " + skin.bounds.center.x.ToString("F0"));

        skin.updateWhenOffscreen = true;
        skin.bones = new[] { bone, bone };
        yield return null;
        Destroy(gameObject);
    }
}
