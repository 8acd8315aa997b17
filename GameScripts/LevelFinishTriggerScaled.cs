using OrvelEngine;

/// <summary>Ends the level when the player's character gets here, and getting here is enough to win it.</summary>
public class LevelFinishTriggerScaled : MonoBehaviour {
    private void OnTriggerEnter(Collider other) {
        if (other.tag != SceneNames.PlayerTag)
            return;
        var level = (LevelTimerAndFinish)other.GetComponent(typeof(LevelTimerAndFinish));
        level.AwardFullDeposit();
        level.StartCoroutine(level.FinishRoutine());
    }
}
