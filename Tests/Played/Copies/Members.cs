using System;
using System.Collections.Generic;
using OrvelEngine;
using Object = OrvelEngine.Object;

// Scripts that refer to each other in every way that is stored. Which is read first depends on the hierarchy.
public abstract class Member : MonoBehaviour
{
    public Member leader;
    public Member[] comrades;
    public List<Member> rivals = new List<Member>();
    public Object belonging;
    public Kit kit = new Kit();
}

public class Scout : Member
{
    public Guard guard;
    public List<GameObject> places = new List<GameObject>();
    public Kit[] spares;
    public Texture2D map;
    public AnimationCurve path = new AnimationCurve();
    public Badge badge;
}

public class Guard : Member
{
    public Scout scout;
    public Transform post;
    public List<Kit> stores = new List<Kit>();
    public Material paint;
    public Recipe recipe;
    public Badge[] badges;
}

public class Recipe : ScriptableObject
{
    public Recipe next;
    public Object result;
    public Texture[] pictures;
    public Kit kit = new Kit();
    public int portions;
}

[Serializable]
public class Kit
{
    public string label;
    public Member owner;
    public Component[] parts;
    public List<Object> things = new List<Object>();
    public Pouch pouch = new Pouch();
}

[Serializable]
public class Pouch
{
    public Member finder;
    public Mesh gem;
    public bool[] marks;
    public Vector3 size;
}

[Serializable]
public struct Badge
{
    public Rank rank;
    public Member giver;
    public Color color;
}

public enum Rank { Private, Corporal, General }
