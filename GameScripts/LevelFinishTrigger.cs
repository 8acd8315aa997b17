using OrvelEngine;

/// <summary>Ends the level when the player's character gets here.</summary>
public class LevelFinishTrigger : MonoBehaviour {
    private void OnTriggerEnter(Collider other) {
        if (other.tag != SceneNames.PlayerTag)
            return;
        var level = (LevelTimerAndFinish)other.GetComponent(typeof(LevelTimerAndFinish));
        level.StartCoroutine(level.FinishRoutine());
    }
}
