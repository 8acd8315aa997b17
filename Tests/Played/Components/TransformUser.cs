using System;
using OrvelEngine;

// Applies each of the transform's operations to a child whose parent stands at x = 10, turned right.
public class TransformUser : MonoBehaviour
{
    private static int Round(float value) => (int)Math.Round(value);
    private static string Round(Vector3 v) => Round(v.x) + "," + Round(v.y) + "," + Round(v.z);

    private void Try(string operation, Action<Transform> apply)
    {
        Transform child = new GameObject().transform;
        child.parent = transform;
        child.localPosition = Vector3.zero;
        child.localRotation = Quaternion.identity;
        apply(child);
        Debug.Log("# transform: " + operation + " at " + Round(child.position) + " facing " + Round(child.worldAxisZ));
    }

    private void Start()
    {
        transform.position = new Vector3(10, 0, 0);
        transform.eulerDegrees = new Vector3(0, 90, 0);
        Transform reversed = new GameObject().transform;
        reversed.eulerDegrees = new Vector3(0, 180, 0);

        Try("Translate", t => t.Translate(0, 0, 2));
        Try("Translate in world", t => t.Translate(0, 0, 2, RotationFrame.World));
        Try("Translate along other", t => t.Translate(0, 0, 2, reversed));
        Try("Rotate", t => t.Rotate(90, 0, 0));
        Try("Rotate in world", t => t.Rotate(0, 0, 90, RotationFrame.World));
        Try("Rotate about axis", t => t.Rotate(Vector3.axisX, -90));
        Try("RotateAround", t => t.RotateAround(new Vector3(7, 0, 0), Vector3.axisY, 90));
        Try("LookAt", t => t.LookAt(reversed));
        try { transform.GetChild(transform.childCount); } catch (Exception e) { Debug.Log("# transform: " + e.Message); }
    }
}
