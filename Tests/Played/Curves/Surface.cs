using System;
using System.Collections.Generic;
using OrvelEngine;

enum Form { Ramp, Tube, Log, Bowl, Globe, Bend, Waves }

// A curved surface as a formula. Its section is a line in the plane of y and z, whose lowest or highest point
// is the origin. Ramps, tubes, logs and waves have this section all along x. Bowls, globes and banked bends
// have it all around an upright axis.
class Surface {
    public readonly Form form;
    // Of the sharpest curve, in metres.
    public readonly float radius;

    private const float kTurn = 2 * (float)Math.PI;
    // In radii: to the sides of what has the same section all along x, and before a ramp.
    private const float kReach = 6;
    // In radii: to both ends of the waves.
    private const float kWavesReach = 2 * kTurn;
    // Of the waves, as a tangent.
    private const float kSteepest = 0.5f;

    public Surface(Form form, float radius) {
        this.form = form;
        this.radius = radius;
    }

    public bool hasCrests => isHill || form == Form.Waves;
    // About the upright axis.
    public bool isTurned => form == Form.Bowl || form == Form.Globe || form == Form.Bend;
    private bool isHill => form == Form.Log || form == Form.Globe;
    // From the upright axis to the origin.
    private float ring => form == Form.Bend ? 4 * radius : 0;
    // In radians per metre.
    private float waveNumber => 1 / (kSteepest * radius);

    // How far a place is above the surface.
    public float GetGap(Vector3 place) {
        float y = place.y, z = isTurned ? Length(place.x + ring, place.z) - ring : place.z;
        if (form == Form.Waves) return GetGapOfWaves(y, z);
        if (form == Form.Ramp && z < 0) return y;
        return isHill ? Length(y + radius, z) - radius : radius - Length(y - radius, z);
    }

    public Vector3 GetNormal(Vector3 place) {
        float near = 0.01f * radius;
        Func<Vector3, float> getSlope = axis => GetGap(place + axis * near) - GetGap(place - axis * near);
        return new Vector3(getSlope(Vector3.axisX), getSlope(Vector3.axisY), getSlope(Vector3.axisZ))
            .normalizedCopy;
    }

    // The acceleration with which the surface falls away below what moves straight on.
    public float GetFall(Vector3 place, Vector3 velocity) {
        if (velocity.length < 0.01f) return 0;
        Vector3 way = velocity.normalizedCopy * 0.05f * radius;
        float time = way.length / velocity.length;
        return (GetGap(place + way) + GetGap(place - way) - 2 * GetGap(place)) / (time * time);
    }

    // Whether a place is near where the surface ends, or below it.
    public bool IsBeyond(Vector3 place) {
        Vector3 at = place / radius;
        bool isOpen = form == Form.Ramp || form == Form.Bowl || form == Form.Bend;
        return at.y < -1 || (isOpen && at.y > 0.9f) || (!isTurned && Mathf.Abs(at.x) > kReach - 1) ||
               Mathf.Abs(at.z) > (form == Form.Waves ? kWavesReach : kReach) - 1;
    }

    // The section's height, for circles that of the half with the origin.
    public float GetHeight(float z) {
        if (form == Form.Waves) return kSteepest * kSteepest * radius * (1 - Mathf.Cos(waveNumber * z));
        float rise = radius - Mathf.Sqrt(radius * radius - z * z);
        return isHill ? -rise : rise;
    }

    // The section's points from one end to the other, as far apart as those of a circle are by the angle.
    public List<Vector3> GetSection(float angle) {
        float start = 0, end = kTurn;
        switch (form) {
            case Form.Ramp: end = kTurn / 4; break;
            case Form.Bowl: end = kTurn / 4 + angle; break;
            case Form.Globe: end = kTurn / 2; break;
            case Form.Bend: start = -kTurn / 4; end = kTurn / 4; break;
            case Form.Waves: start = -kWavesReach; end = kWavesReach; break;
        }
        var points = new List<Vector3>();
        if (form == Form.Ramp) points.Add(Vector3.negativeAxisZ * kReach * radius);
        int last = Mathf.RoundAsInt((end - start) / angle);
        for (int i = 0; i <= last; ++i) {
            float at = start + i * angle, rise = radius * (1 - Mathf.Cos(at));
            float z = i * angle * radius + start * radius;
            points.Add(form == Form.Waves ? new Vector3(0, GetHeight(z), z)
                                          : new Vector3(0, isHill ? -rise : rise, radius * Mathf.Sin(at)));
        }
        return points;
    }

    // Where a point of the section comes by a share of the whole way across the surface.
    public Vector3 MoveAcross(Vector3 point, float share) {
        if (!isTurned) return point + Vector3.axisX * (share - 0.5f) * 2 * kReach * radius;
        return Quaternion.Euler(0, 360 * share, 0) * (point + Vector3.axisZ * ring) - Vector3.axisX * ring;
    }

    private static float Length(float a, float b) => Mathf.Sqrt(a * a + b * b);

    // Finds the nearest point of the waves by Newton's method.
    private float GetGapOfWaves(float y, float z) {
        float foot = z;
        for (int i = 0; i < 5; ++i) {
            float phase = waveNumber * foot, slope = kSteepest * Mathf.Sin(phase), rise = GetHeight(foot) - y;
            float change = 1 + slope * slope + rise * Mathf.Cos(phase) / radius;
            foot -= (foot - z + rise * slope) / Mathf.Max(0.3f, change);
        }
        return Length(z - foot, y - GetHeight(foot)) * (y < GetHeight(z) ? -1 : 1);
    }
}
