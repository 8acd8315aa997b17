using OrvelEngine;

/// <summary>Ends the level when the player's character gets here, and getting here is enough to win it.</summary>
public class LevelFinishTriggerScaled : MonoBehaviour {
    private void OnTriggerEnter(Collider other) {
        var level = (LevelTimerAndFinish)other.GetComponent(typeof(LevelTimerAndFinish));
        if (!level || other.tag != SceneNames.PlayerTag)
            return;
        level.AwardFullDeposit();
        level.StartCoroutine(level.FinishRoutine());
    }
}
