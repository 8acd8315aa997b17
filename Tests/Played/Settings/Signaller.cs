using System.Runtime.InteropServices;
using System.Threading;
using OrvelEngine;

// Sends the player the signal whose number is the accelerometer's x, twice, with y milliseconds between. If z is not
// 0, the frame then never ends.
public class Signaller : MonoBehaviour
{
    [DllImport("libc.so.6")]
    private static extern int raise(int signal);

    private void Update()
    {
        Vector3 order = iPhoneInput.acceleration;
        if (order.x == 0) return;
        raise((int)order.x);
        Thread.Sleep((int)order.y);
        raise((int)order.x);
        if (order.z != 0) Thread.Sleep(Timeout.Infinite);
    }

    private void OnApplicationQuit() { Debug.Log("OnApplicationQuit"); }
}
