using System;
using System.Collections.Generic;
using OrvelEngine;

[Serializable]
public class Weapon {
    public string label = "none";
    public int[] levels;
    public Transform grip;
    public Weapon spare;  // holds itself: not stored
}

[Serializable]
public struct Reward {
    public int points;
    public string title;
    public GameObject prefab;
}

public enum Mood { Calm, Angry = 5 }

/// A field of every kind that is stored, and some that are not.
public class Fields : MonoBehaviour {
    public bool flag;
    public sbyte small;
    public char letter;
    public ushort port;
    public int number;
    public long large;
    public float ratio;
    public double precise;
    public Mood mood;
    public string text;
    public Vector2 vector2;
    public Vector3 vector3;
    public Quaternion rotation;
    public Color color;
    public Rect rect;
    public LayerMask mask;
    public AnimationCurve curve;
    public AnimationCurve noCurve;
    public AnimationCurve[] curves;
    public bool[] flags;
    public Vector3[] path;
    public string[] names;
    public Mood[] moods;
    public GameObject owner;
    public Transform[] links;
    public Fields other;
    public Weapon weapon;
    public Weapon[] arsenal;
    public Reward reward;
    public Reward[] rewards;
    public List<int> numbers;
    public List<Transform> places = new List<Transform>();
    public List<string> absent;

    [NonSerialized] public int forgotten;
    public readonly int constant = 3;
    int hidden;
    public object anything;

    void Fill() {
        flag = true;
        small = -5;
        letter = '\u20ac';
        port = 65000;
        number = -7;
        large = 1L << 40;
        ratio = 0.5f;
        precise = 1e-3;
        mood = Mood.Angry;
        text = "\u00fcber";
        vector2 = new Vector2(1, 2);
        vector3 = new Vector3(3, 4, 5);
        rotation = new Quaternion(0, 1, 0, 0);
        color = new Color(0.25f, 0.5f, 0.75f, 1);
        rect = new Rect(1, 2, 3, 4);
        mask = 256;
        curve = AnimationCurve.Linear(0, 1, 2, 5);
        curve.postWrapMode = WrapMode.Loop;
        curves = new[] { null, curve };
        flags = new[] { true, false, true };
        path = new[] { Vector3.zero, new Vector3(1, 1, 1) };
        names = new[] { "a", null, "c" };
        moods = new[] { Mood.Angry, Mood.Calm };
        owner = gameObject;
        links = new[] { transform, null };
        other = this;
        weapon = new Weapon { label = "sword", levels = new[] { 1, 2 }, grip = transform, spare = new Weapon() };
        arsenal = new[] { new Weapon { label = "bow" }, null };
        reward = new Reward { points = 10, title = "first", prefab = gameObject };
        rewards = new[] { reward, new Reward { points = 5 } };
        numbers = new List<int> { 4, 5, 6 };
        places.Add(transform);
        forgotten = hidden = 9;
        anything = this;
    }

    void Tell() {
        Journal.Write(string.Join(" ", flag, small, (int)letter, port, number, large, ratio, precise, mood, text,
                                  vector2.y, vector3.z, rotation.y, color.b, rect.height, mask.value));
        Journal.Write(string.Join(" ", flags.Length, flags[2], path[1].x, names[0] + names[1] + names[2], moods[0],
                                  owner == gameObject, links.Length, links[0] == transform, links[1] == null,
                                  ReferenceEquals(other, this)));
        Journal.Write(string.Join(" ", weapon.label, weapon.levels[1], weapon.grip == transform, weapon.spare == null,
                                  arsenal.Length, arsenal[0].label, arsenal[1].label, reward.points, reward.title,
                                  reward.prefab == gameObject, rewards.Length, rewards[0].title, rewards[1].points));
        Journal.Write(string.Join(" ", curve.length, curve.Evaluate(1), curve.postWrapMode, noCurve.length, curves.Length,
                                  curves[0].length, curves[1].Evaluate(2)));
        Journal.Write(string.Join(" ", numbers.Count, numbers[2], places.Count, places[0] == transform, absent.Count));
        Journal.Write(string.Join(" ", forgotten, constant, hidden, anything == null));
    }

    void Clone() {
        Fields clone = (Fields)Instantiate(this, new Vector3(1, 2, 3), Quaternion.identity);
        Journal.Write(clone.name + " " + clone.transform.position.z);
        clone.Tell();
    }
}

public class Settings : ScriptableObject {
    public int volume = 3;

    static string Make() {
        Settings made = new Settings { volume = 8 };
        Settings created = (Settings)CreateInstance("Settings");
        Settings copy = (Settings)Instantiate(made);
        string text = made.volume + " " + created.volume + " " + copy.volume + " " + (made == created) + " " + (made != null);
        DestroyImmediate(made);
        return text + " " + (made == null);
    }
}
