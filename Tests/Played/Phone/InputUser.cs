using System;
using OrvelEngine;

// Logs the accelerometer, and the keys and axes that a finger stands for.
public class InputUser : MonoBehaviour
{
    private float lastTilt;

    private void Start()
    {
        try { Input.GetKey("Space"); } catch (Exception e) { Debug.Log("# keys: " + e.Message); }
        try { Input.GetKeyDown((KeyCode)530); } catch (Exception e) { Debug.Log("# keys: " + e.Message); }
    }

    private void Update()
    {
        if (Input.GetButtonDown("Fire1") || Input.GetButtonUp("Fire1"))
            Debug.Log("# keys: " + Input.GetKey("mouse 0") + " " + Input.GetKeyUp(KeyCode.Mouse0) + " " + Input.GetAxis("Fire1"));

        if (Input.GetMouseButtonDown(0) || Input.GetMouseButtonUp(0))
            Debug.Log("# buttons: " + Input.GetButton("Fire1") + " " + Input.GetAxisRaw("Fire1"));

        if (iPhoneInput.acceleration.x == lastTilt) return;
        lastTilt = iPhoneInput.acceleration.x;
        string line = "# tilt: " + iPhoneInput.orientation;
        foreach (iPhoneAccelerationEvent sample in iPhoneInput.accelerationEvents)
            line += ", " + sample.acceleration.x + " after " + sample.deltaTime.ToString("F2");
        Debug.Log(line);
    }
}
