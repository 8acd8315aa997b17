using System.Collections;
using OrvelEngine;

/// Coroutines that wait in every way.
public class Patient : MonoBehaviour {
    IEnumerator Start() {
        Journal.Write("started");
        yield return null;
        Journal.Write("frame");
        yield return new WaitForFixedUpdate();
        Journal.Write("fixed");
        yield return new WaitForEndOfFrame();
        Journal.Write("end");
        yield return new WaitForSeconds(0.09f);
        Journal.Write("seconds");
        yield return StartCoroutine(Inner());
        Journal.Write("done");
    }

    IEnumerator Inner() {
        Journal.Write("inner");
        yield return 0;
        Journal.Write("inner done");
    }

    void Update() { Journal.Write("-"); }
}

/// Is destroyed while one of its coroutines waits for another.
public class Nester : MonoBehaviour {
    static readonly ArrayList made = new ArrayList();

    IEnumerator Start() {
        made.Add(new System.WeakReference(this));
        yield return StartCoroutine(Inner());
    }
    IEnumerator Inner() { yield return new WaitForSeconds(1000); }

    public static string CountUncollected() {
        System.GC.Collect();
        int count = 0;
        foreach (System.WeakReference script in made)
            if (script.IsAlive) ++count;
        return count.ToString();
    }
}

public class Counter : MonoBehaviour {
    IEnumerator Count(int from) {
        for (int i = from;; ++i) {
            Journal.Write("count " + i);
            yield return null;
        }
    }

    IEnumerator Wait() {
        yield return StartCoroutine("Count", 7);
        Journal.Write("never");
    }

    void Begin() { StartCoroutine("Count", 1); }
    void End() { StopCoroutine("Count"); }
    void BeginWaiting() { StartCoroutine(Wait()); }
    void EndAll() { StopAllCoroutines(); }

    void Ring() { Journal.Write("ring"); }
    void Alarm() {
        Invoke("Ring", 0.09f);
        InvokeRepeating("Ring", 0.05f, 0.06f);
        Journal.Write(IsInvoking("Ring") + " " + IsInvoking("Nothing"));
    }
    void Silence() {
        CancelInvoke("Ring");
        Journal.Write(IsInvoking().ToString());
    }
    void RingAtOnce() { InvokeRepeating("Ring", 0, 0.09f); }
    void RingLongAgo() { InvokeRepeating("Ring", -1e9f, 0.09f); }
    void RingAfterNaN() {
        Invoke("Ring", float.NaN);
        Invoke("Ring", 0.05f);
    }
    void TooFast() {
        try {
            InvokeRepeating("Ring", 0, 0.000005f);
        } catch (OrvelException exception) {
            Journal.Write(exception.Message);
        }
    }

    /// Leaves many handles to the collector.
    void Litter() {
        for (int i = 0; i < 1000; ++i) StartCoroutine(Inner());
        System.GC.Collect();
        System.GC.WaitForPendingFinalizers();
    }
    IEnumerator Inner() { yield return null; }
}
