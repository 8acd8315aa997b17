using OrvelEngine;

/// <summary>Ends the level when the player's character gets here.</summary>
public class LevelFinishTrigger : MonoBehaviour {
    private void OnTriggerEnter(Collider other) {
        var level = (LevelTimerAndFinish)other.GetComponent(typeof(LevelTimerAndFinish));
        if (!level || other.tag != SceneNames.PlayerTag)
            return;
        level.StartCoroutine(level.FinishRoutine());
    }
}
