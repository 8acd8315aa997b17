using System;
using System.Collections;
using System.Reflection;
using OrvelEngine;
using Object = OrvelEngine.Object;

// The state of an object: a list of values, each with its path. Of a game object it holds the components, the children
// and, if wanted, all the assets that they use.
public class Snapshot
{
    // These create what they return, follow from others, or change by themselves.
    private static readonly string[] leftOutProperties = {
        "active", "hideFlags", "material", "materials", "mesh", "name", "parent", "position", "rotation",
        "eulerAngles", "localEulerAngles", "up", "right", "forward", "time", "inertiaTensor", "velocityUpdateMode"
    };

    private readonly ArrayList paths = new ArrayList();
    private readonly ArrayList values = new ArrayList();
    private readonly ArrayList visitedAssets = new ArrayList();
    private readonly bool holdsAssets;
    // What a clone has of its own: the game objects and components, in the order of the hierarchy, or one asset.
    public readonly ArrayList members = new ArrayList();

    public Snapshot(Object target, bool holdsAssets)
    {
        this.holdsAssets = holdsAssets;
        var component = target as Component;
        if (component) target = component.gameObject;
        if (target is GameObject)
        {
            VisitGameObject("", (GameObject)target);
        }
        else
        {
            members.Add(target);
            VisitAsset("", target);
        }
    }

    public static ArrayList ListFields(Type type)
    {
        var fields = new ArrayList();
        foreach (FieldInfo field in type.GetFields(BindingFlags.Public | BindingFlags.Instance)) fields.Add(field);
        return fields;
    }

    public static ArrayList ListProperties(Type type)
    {
        var properties = new ArrayList();
        foreach (PropertyInfo property in type.GetProperties(BindingFlags.Public | BindingFlags.Instance))
            if (property.CanRead && property.CanWrite && property.GetIndexParameters().Length == 0 &&
                property.GetSetMethod() != null && Array.IndexOf(leftOutProperties, property.Name) < 0)
                properties.Add(property);
        return properties;
    }

    public delegate Object Redirection(Object reference);

    // Returns the first differences. `redirect` gives what a reference of this snapshot is in the other one.
    public string Compare(Snapshot other, Redirection redirect)
    {
        if (members.Count != other.members.Count)
            return ": " + ListMembers() + " became " + other.ListMembers();
        var found = new Hashtable();
        for (int i = 0; i < other.paths.Count; ++i) found[other.paths[i]] = other.values[i];
        for (int i = 0; i < paths.Count; ++i)
        {
            object expected = values[i], actual = found[paths[i]];
            if (expected is Object) expected = redirect((Object)expected);
            bool isLost = expected is Object && !(Object)expected;
            if (isLost || !Equals(expected, actual))
                return paths[i] + ": " + Describe(values[i]) + " became " + Describe(actual) + ", not " +
                       Describe(expected);
        }
        return "";
    }

    private string ListMembers()
    {
        string list = "";
        foreach (Object member in members) list += (list == "" ? "" : ", ") + Describe(member);
        return list;
    }

    private static string Describe(object value)
    {
        if (value is Object)
            return (Object)value ? value.GetType().Name + " " + ((Object)value).name : "a destroyed " + value.GetType().Name;
        return value == null ? "null" : value.ToString();
    }

    private void Add(string path, object value)
    {
        paths.Add(path);
        values.Add(value);
    }

    private void VisitGameObject(string path, GameObject target)
    {
        members.Add(target);
        Add(path + ".tag", target.tag);
        Add(path + ".layer", target.layer);
        // A clone is always active.
        if (holdsAssets) Add(path + ".active", target.active);
        Component[] components = target.GetComponents(typeof(Component));
        foreach (Component component in components) members.Add(component);
        for (int i = 0; i < components.Length; ++i)
        {
            string componentPath = path + "." + components[i].GetType().Name + i;
            VisitProperties(componentPath, components[i]);
            if (components[i] is Member) VisitFields(componentPath, components[i]);
        }
        for (int i = 0; i < target.transform.childCount; ++i)
            VisitGameObject(path + "/" + i, target.transform.GetChild(i).gameObject);
    }

    private void VisitAsset(string path, Object asset)
    {
        if (visitedAssets.Contains(asset)) return;
        visitedAssets.Add(asset);
        VisitProperties(path, asset);
        if (asset is Recipe) VisitFields(path, asset);
    }

    private void VisitProperties(string path, object target)
    {
        foreach (PropertyInfo property in ListProperties(target.GetType()))
            VisitValue(path + "." + property.Name, property.GetGetMethod().Invoke(target, null));
    }

    private void VisitFields(string path, object target)
    {
        foreach (FieldInfo field in ListFields(target.GetType()))
            VisitValue(path + "." + field.Name, field.GetValue(target));
    }

    private void VisitValue(string path, object value)
    {
        if (value is Object)
        {
            var reference = (Object)value;
            Add(path, reference ? reference : null);
            bool isAsset = !(value is GameObject || value is Component);
            if (reference && isAsset && holdsAssets) VisitAsset(path, reference);
        }
        else if (value is IList)
        {
            Add(path + ".Count", ((IList)value).Count);
            for (int i = 0; i < ((IList)value).Count; ++i) VisitValue(path + "[" + i + "]", ((IList)value)[i]);
        }
        else if (value is AnimationCurve)
        {
            VisitValue(path, ((AnimationCurve)value).keys);
        }
        else if (value is Kit || value is Pouch || value is Badge)
        {
            VisitFields(path, value);
        }
        else
        {
            Add(path, value);
        }
    }
}
