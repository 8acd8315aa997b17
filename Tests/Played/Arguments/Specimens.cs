using System;
using System.Collections;
using System.Collections.Generic;

// Objects and values that calls can be made on and with, by their type.
public class Specimens
{
    private readonly Dictionary<Type, ArrayList> byType = new Dictionary<Type, ArrayList>();

    public void Add(object specimen)
    {
        if (specimen == null) return;
        for (Type type = specimen.GetType(); type != null; type = type.BaseType)
        {
            if (!byType.ContainsKey(type)) byType[type] = new ArrayList();
            byType[type].Add(specimen);
        }
    }

    public IList GetAll(Type type) { return byType.ContainsKey(type) ? byType[type] : new ArrayList(); }

    // Returns null if there is none.
    public object Pick(Type type) { return byType.ContainsKey(type) ? Dice.Pick(byType[type]) : null; }
}
