using System.Collections;
using OrvelEngine;

// Does mischief in every callback, and reports callbacks that come out of order.
public class Actor : MonoBehaviour
{
    // The chance of mischief, in percent, in callbacks that come all the time and in those that come seldom.
    private const int Constant = 2;
    private const int Seldom = 25;

    public static int enabledCount;
    private bool isAwake;
    private bool isEnabled;

    // Runs in the middle of loading and cloning.
    public Actor() { Mischief.Perhaps(this, "constructor", Constant); }

    private void Hear(string callback, int chance)
    {
        if (this == null) Director.Fail(callback + " after destruction");
        Mischief.Perhaps(this, callback, chance);
    }

    private void HearWhileEnabled(string callback, int chance)
    {
        if (!isEnabled) Director.Fail(callback + " while disabled");
        Hear(callback, chance);
    }

    private void Awake()
    {
        if (isAwake) Director.Fail("a second Awake");
        isAwake = true;
        Mischief.Enlist(this);
        Hear("Awake", Seldom);
    }

    private void OnEnable()
    {
        if (isEnabled || !isAwake) Director.Fail("OnEnable out of turn");
        isEnabled = true;
        ++enabledCount;
        Hear("OnEnable", Seldom);
    }

    private void OnDisable()
    {
        if (!isEnabled) Director.Fail("OnDisable out of turn");
        isEnabled = false;
        --enabledCount;
        Hear("OnDisable", Seldom);
    }

    private IEnumerator Start()
    {
        if (animation) Mischief.Animate(animation);
        Invoke("Invoked", 0.1f);
        HearWhileEnabled("Start", Seldom);
        yield return new WaitForFixedUpdate();
        if (gameObject.active) yield return StartCoroutine(Nested());
        Hear("coroutine", Seldom);
    }

    private IEnumerator Nested()
    {
        yield return new WaitForEndOfFrame();
        Hear("coroutine", Seldom);
    }

    private void Update()
    {
        HearWhileEnabled("Update", Constant);
        if (this == null) return;
        var character = (CharacterController)GetComponent(typeof(CharacterController));
        if (character) character.SimpleMove(new Vector3(-3, 0, 0));
    }

    private void FixedUpdate() { HearWhileEnabled("FixedUpdate", Constant); }
    private void LateUpdate() { HearWhileEnabled("LateUpdate", Constant); }
    private void OnRenderObject(int queue) { HearWhileEnabled("OnRenderObject", Constant); }
    private void OnGUI() { Hear("OnGUI", Constant); }
    private void Invoked() { Hear("Invoke", Seldom); }
    private void OnMessage() { Hear("SendMessage", Seldom); }
    private void OnAnimationEvent() { Hear("animation event", Seldom); }
    private void OnLevelWasLoaded(int level) { Hear("OnLevelWasLoaded", Seldom); }
    private void OnApplicationPause(bool paused) { Hear("OnApplicationPause", Seldom); }
    private void OnApplicationQuit() { Hear("OnApplicationQuit", Seldom); }
    private void OnBecameVisible() { Hear("OnBecameVisible", Seldom); }
    private void OnBecameInvisible() { Hear("OnBecameInvisible", Seldom); }
    private void OnWillRenderObject() { Hear("OnWillRenderObject", Seldom); }
    private void OnPreCull() { Hear("OnPreCull", Seldom); }
    private void OnPreRender() { Hear("OnPreRender", Seldom); }
    private void OnPostRender() { Hear("OnPostRender", Seldom); }
    private void OnRenderImage(RenderTexture source, RenderTexture target) { Hear("OnRenderImage", Seldom); }
    private void OnCollisionEnter(Collision collision) { Hear("OnCollisionEnter", Seldom); }
    private void OnCollisionStay(Collision collision) { Hear("OnCollisionStay", Constant); }
    private void OnCollisionExit(Collision collision) { Hear("OnCollisionExit", Seldom); }
    private void OnTriggerEnter(Collider other) { Hear("OnTriggerEnter", Seldom); }
    private void OnTriggerStay(Collider other) { Hear("OnTriggerStay", Constant); }
    private void OnTriggerExit(Collider other) { Hear("OnTriggerExit", Seldom); }
    private void OnJointBreak(float impulse) { Hear("OnJointBreak", Seldom); }
    private void OnControllerColliderHit(ControllerColliderHit hit) { Hear("OnControllerColliderHit", Seldom); }
    private void OnParticleCollision(GameObject other) { Hear("OnParticleCollision", Seldom); }
    private void OnMouseEnter() { Hear("OnMouseEnter", Seldom); }
    private void OnMouseOver() { Hear("OnMouseOver", Seldom); }
    private void OnMouseExit() { Hear("OnMouseExit", Seldom); }
    private void OnMouseDown() { Hear("OnMouseDown", Seldom); }
    private void OnMouseDrag() { Hear("OnMouseDrag", Seldom); }
    private void OnMouseUp() { Hear("OnMouseUp", Seldom); }
}
