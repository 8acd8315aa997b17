using System;
using System.Collections;
using System.Reflection;
using OrvelEngine;

// Finds accessors that are bound to the wrong field: each property must return what it was given and leave the
// other properties of its class as they were.
public class PropertyChecks : Checks
{
    private static readonly Type[] components = {
        typeof(Animation), typeof(AudioSource), typeof(AudioListener), typeof(Camera), typeof(Light), typeof(Projector),
        typeof(LensFlare), typeof(GUIText), typeof(GUITexture), typeof(TextMesh), typeof(TrailRenderer),
        typeof(LineRenderer), typeof(SkinnedMeshRenderer), typeof(ParticleAnimator), typeof(ParticleRenderer),
        typeof(Rigidbody), typeof(ConstantForce), typeof(BoxCollider), typeof(SphereCollider), typeof(CapsuleCollider),
        typeof(MeshCollider), typeof(RaycastCollider), typeof(WheelCollider), typeof(CharacterController),
        typeof(HingeJoint), typeof(SpringJoint), typeof(CharacterJoint), typeof(ConfigurableJoint), typeof(NetworkView) };
    private static readonly Type[] staticClasses = {
        typeof(RenderSettings), typeof(QualitySettings), typeof(Physics), typeof(Texture), typeof(iPhoneKeyboard),
        typeof(iPhoneInput), typeof(iPhoneSettings), typeof(Application), typeof(Screen), typeof(Shader) };

    // Properties in one row are views of the same value.
    private static readonly string[] related = {
        "fovAngle fieldOfView", "nearPlane nearClipPlane", "farPlane farClipPlane", "orthographic isOrthographic",
        "orthoSize orthographicSize", "maxParticleSize particleSizeLimit", "uvAnimationXTile xTile", "size extents",
        "frictionDirection frictionDirection2", "bounceThreshold legacyBounceThreshold",
        "screenOrientation verticalOrientation" };
    // These are fixed on this device or on these objects, take only certain sizes, or switch a whole set of values.
    private static readonly string[] skipped = {
        "AudioSource.time", "Texture.width", "Texture.height", "Screen.lockCursor", "Screen.fullScreen",
        "Physics.penetrationPenaltyForce", "RenderTexture.depth", "TerrainData.heightmapResolution",
        "TerrainData.detailResolution", "TerrainData.alphamapResolution", "TerrainData.baseMapResolution",
        "QualitySettings.currentLevel" };

    private void Start()
    {
        foreach (Type type in components) {
            GameObject owner = new GameObject(type.Name);
            CheckProperties(type, owner.AddComponent(type));
            DestroyImmediate(owner);
        }
        GameObject emitter = new GameObject();
        CheckProperties(typeof(ParticleEmitter), emitter.AddComponent("EllipsoidParticleEmitter"));
        CheckProperties(typeof(Renderer), emitter.AddComponent("MeshRenderer"));
        DestroyImmediate(emitter);
        CheckProperties(typeof(PhysicMaterial), new PhysicMaterial());
        CheckProperties(typeof(Texture), new Texture2D(4, 4));
        CheckProperties(typeof(RenderTexture), new RenderTexture(4, 4, 0));
        CheckProperties(typeof(TerrainData), new TerrainData());
        CheckProperties(typeof(GUIStyle), new GUIStyle());
        foreach (Type type in staticClasses) CheckProperties(type, null);
        Finish();
    }

    private static void CheckProperties(Type type, object target)
    {
        BindingFlags scope = target == null ? BindingFlags.Static : BindingFlags.Instance;
        ArrayList properties = new ArrayList();
        foreach (PropertyInfo property in type.GetProperties(BindingFlags.Public | BindingFlags.DeclaredOnly | scope))
            if (property.CanWrite && property.CanRead && Array.IndexOf(skipped, type.Name + "." + property.Name) < 0 &&
                Vary(Get(property, target)) != null)
                properties.Add(property);

        foreach (PropertyInfo property in properties) {
            Hashtable before = new Hashtable();
            foreach (PropertyInfo other in properties) before[other] = Get(other, target);
            object value = Vary(before[property]);
            string what = type.Name + "." + property.Name;
            Set(property, target, value);
            Expect(what, Get(property, target), value);
            foreach (PropertyInfo other in properties)
                if (other != property && !AreRelated(property.Name, other.Name))
                    Expect(other.Name + " after setting " + what, Get(other, target), before[other]);
            Set(property, target, before[property]);
        }
    }

    // PropertyInfo.GetValue would generate code, which the player cannot.
    private static object Get(PropertyInfo property, object target) => property.GetGetMethod().Invoke(target, null);
    private static void Set(PropertyInfo property, object target, object value) =>
        property.GetSetMethod(true).Invoke(target, new[] { value });

    private static bool AreRelated(string a, string b)
    {
        foreach (string row in related) {
            string[] names = row.Split(' ');
            if (Array.IndexOf(names, a) >= 0 && Array.IndexOf(names, b) >= 0) return true;
        }
        return false;
    }

    // Returns a different value within the usual limits, or null for a type that is not varied.
    private static object Vary(object value)
    {
        if (value is bool) return !(bool)value;
        if (value is int) return (int)value > 1 ? (int)value - 1 : (int)value + 1;
        if (value is float) return (float)value > 0.1f && (float)value < 1e6f ? (float)value * 0.75f : 0.25f;
        if (value is Vector3) return new Vector3(0.48f, 0.6f, 0.64f);
        if (value is Color) return new Color(1, 0, 1, 0);
        if (value is Quaternion) return Quaternion.Euler(10, 20, 30);
        if (value is Enum) {
            foreach (object other in Enum.GetValues(value.GetType()))
                if (!other.Equals(value)) return other;
        }
        if (value is SoftJointLimit) return new SoftJointLimit { limit = 5, spring = 2, damper = 3, bouncyness = 0.5f };
        if (value is WheelFrictionCurve)
            return new WheelFrictionCurve { extremumSlip = 2, extremumValue = 9, asymptoteSlip = 3, asymptoteValue = 7 };
        if (value is JointDrive) return new JointDrive { positionSpring = 2, positionDamper = 3, maximumForce = 4 };
        return null;
    }
}
