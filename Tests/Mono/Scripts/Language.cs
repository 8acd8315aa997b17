using System;
using OrvelScript.Lang;

/// <summary>Members that are looked up at run time, where nothing is compiled any more.</summary>
public static class Language {
    class Thing {
        public float weight = 1;
        public float Grow(float by) => weight += by;
    }

    static string Tell() {
        var thing = new Thing();
        DynamicDispatch.SetProperty(thing, "weight", 2);
        DynamicDispatch.SetProperty(thing, "colour", "red");
        DynamicDispatch.SetProperty(thing, "twice", (Func<object, object>)(x => 2 * (int)x));
        string lengths = "";
        foreach (object sized in new object[] { "abc", new[] { 1, 2 } })
            lengths += DynamicDispatch.GetProperty(sized, "length");
        return string.Join(" ", DynamicDispatch.Invoke(thing, "Grow", 0.5f),
                           DynamicDispatch.GetProperty(thing, "colour"), DynamicDispatch.Invoke(thing, "twice", 7),
                           lengths, DynamicDispatch.GetProperty(thing, "none"));
    }
}
