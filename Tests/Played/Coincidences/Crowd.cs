using System.Collections.Generic;
using OrvelEngine;
using static Figures;

enum Ground { Box, Sheet, Tiles, Terrain, MeshTiles, MeshOfSlabs }
enum Placing { OnePoint, Spawner, Tower, HalfInside, Row, Crossed, HalfInFloor, Corner, HeadOn, Sliding }

// Two to six things of round sizes at round places, as people put them: in one point, on one axis, flush, or
// crossed at right angles.
class Crowd {
    // A crate is one unit high.
    public readonly float unit, step;
    public readonly Placing placing;
    public readonly Ground ground;
    public readonly List<Transform> members = new List<Transform>();

    // In seconds.
    private const float kSpawnInterval = 0.5f;
    // The slabs in the middle of a ground are two units wide, so that much crosses their seams.
    private static readonly float[] kSeams = { -50, -20, -8, -6, -4, -2, 0, 2, 4, 6, 8, 20, 50 };

    private readonly Vector3 origin;
    private readonly float mass, speed;
    private readonly int count;
    // Of every other member.
    private readonly string kind, otherKind;
    private readonly Dice dice;
    private readonly GameObject root = new GameObject("Crowd");

    // The crowd of a seed may also be put on a single box, to compare the two.
    public Crowd(int seed, bool isOnOneBox) {
        dice = new Dice(seed);
        unit = dice.Pick(0.25f, 1, 1, 4);
        step = dice.Pick(0.01f, 1 / 60f, 0.02f, 1 / 30f);
        placing = (Placing)dice.NextInt(0, 10);
        ground = (Ground)dice.NextInt(0, 6);
        origin = dice.Pick(Vector3.zero, new Vector3(100, 0, 100));
        mass = dice.Pick(1, 1, 10);
        speed = dice.Pick(1, 5, 10);
        count = placing == Placing.HeadOn ? 2 : dice.NextInt(2, 7);
        kind = dice.Pick("ball", "capsule", "log", "crate", "plank", "barrel", "mesh crate", "doll", "character",
                         "character");
        if (placing == Placing.HalfInFloor && kind == "doll") kind = "capsule";
        if (placing == Placing.Sliding)
            kind = dice.Pick("ball", "crate", "crate", "plank", "barrel", "mesh crate");
        bool isMixed = !walks && placing != Placing.Sliding && dice.NextInt(0, 3) == 0;
        otherKind = isMixed ? dice.Pick("ball", "capsule", "crate", "barrel") : kind;
        // What begins on both sides of a sheet may leave it on either.
        if (isOnOneBox || placing == Placing.HalfInFloor) ground = Ground.Box;
        MakeGround();
        if (placing == Placing.Corner) MakeCorner();
        while (placing != Placing.Spawner && members.Count < count) AddMember();
    }

    public bool walks => kind == "character";
    public bool isOfOneKind => kind == otherKind;
    // Round things may roll on, and push others.
    public bool mayRoll => IsRound(kind) || IsRound(otherKind);

    public override string ToString() =>
        "[" + count + " x " + kind + (isOfOneKind ? "" : " and " + otherKind) + ", " + placing + " on " + ground +
        ", unit " + unit + " m, step " + Round(step) + " s, " + mass + " kg" +
        (placing == Placing.HeadOn ? ", " + speed + " units/s" : "") + (origin.x > 0 ? ", far away]" : "]");

    // In units.
    public Vector3 GetPlace(int member) => (members[member].position - origin) / unit;

    public List<Vector3> GetPlaces() {
        var places = new List<Vector3>();
        for (int i = 0; i < members.Count; ++i) places.Add(GetPlace(i));
        return places;
    }

    // Called before each physics step.
    public void Spawn(int stepIndex) {
        if (members.Count < count && stepIndex % Mathf.RoundAsInt(kSpawnInterval / step) == 0) AddMember();
    }

    public void Destroy() => OrvelEngine.Object.DestroyImmediate(root);

    private static bool IsRound(string kind) => kind != "crate" && kind != "mesh crate" && kind != "plank";

    // All positions and sizes below are in units.
    private GameObject Place(string name, Vector3 position, Quaternion rotation) {
        var made = new GameObject(name);
        made.transform.parent = root.transform;
        made.transform.position = origin + position * unit;
        made.transform.rotation = rotation;
        return made;
    }
    private GameObject Place(string name, Vector3 position) => Place(name, position, Quaternion.identity);

    private void AddBox(GameObject to, Vector3 size) =>
        ((BoxCollider)to.AddComponent(typeof(BoxCollider))).size = size * unit;

    private void AddCapsule(GameObject to) {
        var capsule = (CapsuleCollider)to.AddComponent(typeof(CapsuleCollider));
        capsule.radius = 0.25f * unit;
        capsule.height = unit;
    }

    private void MakeGround() {
        const float width = 100;
        switch (ground) {
            case Ground.Box:
                AddBox(Place("Ground", Vector3.negativeAxisY), new Vector3(width, 2, width));
                break;
            case Ground.Sheet:
                Meshes.AddCollider(Place("Ground", Vector3.zero), Meshes.Sheet(width * unit, 20), false);
                break;
            case Ground.Terrain:
                var data = new TerrainData();
                data.heightmapResolution = 33;
                data.size = new Vector3(width * unit, 10, width * unit);
                GameObject land = Place("Ground", new Vector3(-width / 2, 0, -width / 2));
                ((TerrainCollider)land.AddComponent(typeof(TerrainCollider))).terrainData = data;
                break;
            default: MakeSlabs(); break;
        }
    }

    private void MakeSlabs() {
        var slabs = new List<Bounds>();
        for (int x = 1; x < kSeams.Length; ++x)
            for (int z = 1; z < kSeams.Length; ++z) {
                var center = new Vector3(kSeams[x - 1] + kSeams[x], -1, kSeams[z - 1] + kSeams[z]) / 2;
                var size = new Vector3(kSeams[x] - kSeams[x - 1], 1, kSeams[z] - kSeams[z - 1]);
                slabs.Add(new Bounds(center * unit, size * unit));
                if (ground == Ground.Tiles)
                    AddBox(Place("Ground", center), size);
                else if (ground == Ground.MeshTiles)
                    Meshes.AddCollider(Place("Ground", center),
                                       Meshes.Boxes(new Bounds(Vector3.zero, size * unit)), false);
            }
        if (ground == Ground.MeshOfSlabs)
            Meshes.AddCollider(Place("Ground", Vector3.zero), Meshes.Boxes(slabs.ToArray()), false);
    }

    private void MakeCorner() {
        AddBox(Place("Wall", new Vector3(-1, 5, 0)), new Vector3(1, 10, 20));
        AddBox(Place("Wall", new Vector3(0, 5, -1)), new Vector3(20, 10, 1));
    }

    private static float GetHeight(string kind) {
        switch (kind) {
            case "character":
            case "doll": return 2;
            case "log": return 0.5f;
            case "plank": return 0.25f;
            default: return 1;
        }
    }

    private void AddMember() {
        int i = members.Count;
        string added = i % 2 == 0 ? kind : otherKind;
        float height = GetHeight(added);
        Vector3 at = Vector3.axisY * height / 2;
        Quaternion rotation = Quaternion.identity;
        switch (placing) {
            case Placing.Spawner: at.y += dice.Pick(0, 0, 2); break;
            case Placing.Tower: at.y += i * height; break;
            case Placing.HalfInside: at.y += i * height / 2; break;
            case Placing.Row: at.x += i; break;
            case Placing.Crossed: rotation = Quaternion.Euler(0, 90 * i, 0); break;
            case Placing.HalfInFloor: at = Vector3.axisX * i * 2; break;
            case Placing.Corner: at += new Vector3(added == "plank" ? 0.5f : 0, i * height, 0); break;
            case Placing.HeadOn: at.x += i * 8 - 4; break;
            case Placing.Sliding: at += new Vector3(-5, 0, i * 4 - 8); break;
        }
        if (added == "log") rotation *= Quaternion.Euler(0, 0, 90);
        GameObject made = Place(added, added == "doll" ? at - Vector3.axisY / 2 : at, rotation);
        members.Add(made.transform);
        switch (added) {
            case "ball": ((SphereCollider)made.AddComponent(typeof(SphereCollider))).radius = unit / 2; break;
            case "crate": AddBox(made, Vector3.one); break;
            case "plank": AddBox(made, new Vector3(2, 0.25f, 0.5f)); break;
            case "barrel": Meshes.AddCollider(made, Meshes.Round(unit / 2, unit, unit / 2), true); break;
            case "mesh crate":
                Meshes.AddCollider(made, Meshes.Boxes(new Bounds(Vector3.zero, Vector3.one * unit)), true);
                break;
            case "character":
                var character = (CharacterController)made.AddComponent(typeof(CharacterController));
                character.radius = unit / 2;
                character.height = 2 * unit;
                character.stepOffset = 0.3f * unit;
                return;
            default: AddCapsule(made); break;
        }
        Rigidbody body = AddBody(made);
        if (added == "doll") AddUpperHalf(Place("Upper half", at + Vector3.axisY / 2, rotation), body);
    }

    private void AddUpperHalf(GameObject to, Rigidbody lower) {
        AddCapsule(to);
        AddBody(to);
        var joint = (CharacterJoint)to.AddComponent(typeof(CharacterJoint));
        joint.anchor = Vector3.negativeAxisY * unit / 2;
        joint.connectedBody = lower;
    }

    private Rigidbody AddBody(GameObject to) {
        var body = (Rigidbody)to.AddComponent(typeof(Rigidbody));
        body.mass = mass;
        if (placing == Placing.HeadOn)
            body.velocity = (members.Count == 1 ? Vector3.axisX : Vector3.negativeAxisX) * speed * unit;
        if (placing == Placing.Sliding) body.velocity = Vector3.axisX * 6 * Mathf.Sqrt(unit);
        return body;
    }
}
