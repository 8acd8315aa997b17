using System;
using System.Runtime.InteropServices;
using System.Threading;
using OrvelEngine;

// Sends the player the signal whose number is the accelerometer's x, twice, with y milliseconds between. If z is not
// 0, the frame then never ends. Without a signal, z makes the player crash in a way that leaves its heap locked.
public class Signaller : MonoBehaviour
{
    [DllImport("libc.so.6")]
    private static extern int raise(int signal);
    [DllImport("libc.so.6")]
    private static extern IntPtr malloc(IntPtr size);
    [DllImport("libc.so.6")]
    private static extern void free(IntPtr block);

    private void Update()
    {
        Vector3 order = iPhoneInput.acceleration;
        if (order.x == 0 && order.z > 0) FreeTwice(malloc((IntPtr)5000));
        if (order.x == 0) return;
        raise((int)order.x);
        Thread.Sleep((int)order.y);
        raise((int)order.x);
        if (order.z != 0) Thread.Sleep(Timeout.Infinite);
    }

    private static void FreeTwice(IntPtr block)
    {
        free(block);
        free(block);
    }

    private void OnApplicationQuit() { Debug.Log("OnApplicationQuit"); }
}
