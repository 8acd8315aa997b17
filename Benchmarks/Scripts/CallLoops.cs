using System.Runtime.CompilerServices;
using OrvelEngine;

/// Loops over the same internal call, bound in two ways.
public class CallLoops {
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern Vector3 INTERNAL_CALL_MoveByHand(TextAsset asset, ref Vector3 offset);
    [MethodImpl(MethodImplOptions.InternalCall)]
    static extern Vector3 INTERNAL_CALL_MoveByTemplate(TextAsset asset, ref Vector3 offset);

    static void RunByHand(TextAsset asset, int count) {
        Vector3 position = new Vector3(1, 2, 3);
        for (int i = 0; i < count; ++i) position = INTERNAL_CALL_MoveByHand(asset, ref position);
    }

    static void RunByTemplate(TextAsset asset, int count) {
        Vector3 position = new Vector3(1, 2, 3);
        for (int i = 0; i < count; ++i) position = INTERNAL_CALL_MoveByTemplate(asset, ref position);
    }
}

public class Idle : MonoBehaviour {
    void Update() {}
}

public class Spinner : MonoBehaviour {
    void Update() { transform.Rotate(1, 2, 3); }
}
