using System;
using System.Collections;
using System.Reflection;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Remembers the values of properties, to set them again later.
public class Settings
{
    private class Setting
    {
        public PropertyInfo property;
        public object target;
        public object value;
    }

    // Any subset index makes a renderer part of a static batch, and removing the tangents removes the normals.
    private static readonly string[] OneWayProperties = { "subsetIndex", "tangents" };

    private readonly ArrayList settings = new ArrayList();

    // The properties of the engine's objects and the static ones, if they can be read and written.
    public static ArrayList ListProperties()
    {
        const BindingFlags flags =
            BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;
        var properties = new ArrayList();
        foreach (Type type in typeof(Object).Assembly.GetExportedTypes())
            foreach (PropertyInfo property in type.GetProperties(flags))
                if (property.GetGetMethod() != null && property.GetSetMethod() != null &&
                    property.GetIndexParameters().Length == 0 && (IsStatic(property) || IsEngineClass(type)) &&
                    Array.IndexOf(OneWayProperties, property.Name) < 0)
                    properties.Add(property);
        return properties;
    }

    public static bool IsStatic(PropertyInfo property) { return property.GetGetMethod().IsStatic; }

    private static bool IsEngineClass(Type type)
    {
        return typeof(Object).IsAssignableFrom(type) || type == typeof(AnimationState);
    }

    public void Remember(PropertyInfo property, object target)
    {
        if (target == null && !IsStatic(property)) return;
        object value = Caller.Call(property.GetGetMethod(), target);
        settings.Add(new Setting { property = property, target = target, value = value });
    }

    // Hostile values may throw things about, through a new parent or through physics.
    public void RememberMotion()
    {
        foreach (Transform transform in Values.live.GetAll(typeof(Transform)))
            foreach (string name in new[] { "localPosition", "localRotation", "localScale" })
                Remember(typeof(Transform).GetProperty(name), transform);
        foreach (Rigidbody body in Values.live.GetAll(typeof(Rigidbody)))
            foreach (string name in new[] { "velocity", "angularVelocity" })
                Remember(typeof(Rigidbody).GetProperty(name), body);
    }

    // Each property has dice of its own, so that it gets the same value whatever is set with it.
    public static void SeedFor(PropertyInfo property, int seed)
    {
        Dice.Seed(seed ^ (property.DeclaringType.Name + property.Name).GetHashCode());
    }

    public void SetToAnything(int seed)
    {
        foreach (Setting setting in settings)
        {
            SeedFor(setting.property, ~seed);
            Values.callee = setting.property.DeclaringType;
            object value = setting.value;
            bool hasParts = value is Array || (value is ValueType && !value.GetType().IsPrimitive && !(value is Enum));
            value = hasParts && Dice.OneIn(2) ? Values.Spoil(value) : Values.Make(setting.property.PropertyType, true);
            Caller.Call(setting.property.GetSetMethod(), setting.target, new[] { value });
        }
    }

    // Twice, since some properties limit each other.
    public void Restore()
    {
        for (int pass = 0; pass < 2; ++pass)
            foreach (Setting setting in settings)
                Caller.Call(setting.property.GetSetMethod(), setting.target, new[] { setting.value });
    }
}
