using System;
using System.Collections;
using System.Reflection;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Random values for the fields of scripts and for the references of components.
public class Filler
{
    private const int MaxElements = 3;

    private readonly System.Random random;
    private readonly ArrayList objects = new ArrayList();

    public Filler(int seed) { random = new System.Random(seed); }

    // What references may point at.
    public void Offer(Object candidate) { objects.Add(candidate); }
    public void Clear() { objects.Clear(); }

    public int Below(int limit) { return random.Next(limit); }
    public bool OneIn(int count) { return Below(count) == 0; }
    public object Pick(IList values) { return values[Below(values.Count)]; }

    // Null if there is none, and sometimes although there is one.
    public Object PickObject(Type type)
    {
        var suitable = new ArrayList();
        foreach (Object candidate in objects)
            if (candidate && type.IsInstanceOfType(candidate)) suitable.Add(candidate);
        return suitable.Count == 0 || OneIn(6) ? null : (Object)Pick(suitable);
    }

    public void FillFields(object target)
    {
        foreach (FieldInfo field in Snapshot.ListFields(target.GetType()))
            field.SetValue(target, MakeValue(field.FieldType, field.GetValue(target)));
    }

    // As a game does it: through the properties of the component that take an object.
    public void FillReferences(Component component)
    {
        foreach (PropertyInfo property in Snapshot.ListProperties(component.GetType()))
        {
            if (!typeof(Object).IsAssignableFrom(property.PropertyType) || component is Transform) continue;
            Object value = PickObject(property.PropertyType);
            if (value && value != component) property.GetSetMethod().Invoke(component, new object[] { value });
        }
    }

    private object MakeValue(Type type, object present)
    {
        if (typeof(Object).IsAssignableFrom(type)) return PickObject(type);
        if (type == typeof(string)) return "text " + Below(1000);
        if (type == typeof(int)) return Below(1000);
        if (type == typeof(bool)) return OneIn(2);
        if (type.IsEnum) return Enum.ToObject(type, Below(3));
        if (type == typeof(Vector3)) return new Vector3(Below(9), Below(9), Below(9));
        if (type == typeof(Color)) return new Color(Below(2), Below(2), Below(2), 1);
        if (type == typeof(AnimationCurve)) return AnimationCurve.Linear(0, Below(9), 1, Below(9));
        if (type.IsArray)
        {
            Array array = Array.CreateInstance(type.GetElementType(), Below(MaxElements + 1));
            for (int i = 0; i < array.Length; ++i) array.SetValue(MakeValue(type.GetElementType(), null), i);
            return array;
        }
        if (present is IList)
        {
            Type elementType = type.GetGenericArguments()[0];
            for (int i = Below(MaxElements + 1); i > 0; --i) ((IList)present).Add(MakeValue(elementType, null));
            return present;
        }
        object group = present ?? Activator.CreateInstance(type);
        FillFields(group);
        return group;
    }
}
