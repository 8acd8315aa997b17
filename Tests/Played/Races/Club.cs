using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Threading;
using OrvelEngine;

// Four players meet in the menu and drive three races. The club lives through all of them. After the first race they
// go back to the menu together; after the second the host closes the game and opens another. In the second race one
// player leaves before the finish, and returns to the running race. A file in the game's home folder holds the player's
// number and the port.
public class Club : MonoBehaviour
{
    private const int RaceCount = 3, PlayerCount = 4, Finish = 10;

    public GameObject kart;
    public GameObject coin;

    private static Club club;
    private static string Home { get { return Environment.GetEnvironmentVariable("ORVEL_HOME"); } }

    // 0 is the host. The player's number is also the place of its coin.
    private int self;
    private int port;
    private int race;
    private bool hasLeft;
    private bool isOver;
    // On the host.
    private int waitingCount;
    private int finishedCount;

    private void Awake()
    {
        if (club != null)
        {
            Destroy(gameObject);
            return;
        }
        club = this;
        DontDestroyOnLoad(gameObject);
        string[] words = File.ReadAllText(Home + "/role.txt").Split(' ');
        self = int.Parse(words[0]);
        port = int.Parse(words[1]);
        StartCoroutine(self == 0 ? Host() : Join());
    }

    private void Update()
    {
        // Recorded frames are counted, and don't wait for the clock.
        if (!isOver) Thread.Sleep(40);
    }

    private static void Tell(string words) { Debug.Log("# " + words); }

    // The host.

    private IEnumerator Host()
    {
        for (int next = 1; next <= RaceCount; ++next)
        {
            if (!Network.isServer) Open();
            while (waitingCount < PlayerCount - 1) yield return null;
            GameObject.Find("Board").networkView.RPC("Write", RPCMode.Others, "race " + next);
            networkView.RPC("Drive", RPCMode.AllBuffered, next);
            while (finishedCount < PlayerCount) yield return null;
            waitingCount = finishedCount = 0;
            if (next == 1)
            {
                Network.RemoveRPCsInGroup(0);
                networkView.RPC("GoToMenu", RPCMode.All);
            }
            else
            {
                Network.Disconnect();
                Application.LoadLevel(0);
            }
            while (Application.loadedLevel != 0) yield return null;
        }
        isOver = true;
    }

    private void Open()
    {
        Network.InitializeServer(PlayerCount - 1, port);
        if (port != 0) return;
        port = Network.player.port;
        // Renamed, so that the test never reads half a number.
        File.WriteAllText(Home + "/port.new", port.ToString());
        File.Move(Home + "/port.new", Home + "/port.txt");
    }

    [RPC]
    private void Enter() { ++waitingCount; }

    [RPC]
    private void CrossLine() { ++finishedCount; }

    private void OnPlayerDisconnected(NetworkPlayer player)
    {
        Network.RemoveRPCs(player);
        Network.DestroyPlayerObjects(player);
    }

    // The others.

    private IEnumerator Join()
    {
        while (Application.loadedLevel != 0) yield return null;
        Network.Connect("127.0.0.1", port);
    }

    private void OnFailedToConnect(NetworkConnectionError error)
    {
        // On such a line, and before the next game is open, an attempt may fail.
        if (error != NetworkConnectionError.ConnectionFailed) Tell("refused: " + error);
        StartCoroutine(Join());
    }

    private void OnConnectedToServer() { networkView.RPC("Enter", RPCMode.Server); }

    private void OnDisconnectedFromServer(NetworkDisconnection reason)
    {
        if (self == 0) return;
        isOver = race == RaceCount;
        if (isOver) return;
        Application.LoadLevel(0);
        StartCoroutine(Join());
    }

    // All players.

    [RPC]
    private IEnumerator GoToMenu()
    {
        race = 0;
        yield return StartCoroutine(Load(0));
        if (self != 0) networkView.RPC("Enter", RPCMode.Server);
    }

    // What arrives for the new level waits until that is there.
    private IEnumerator Load(int level)
    {
        Network.isMessageQueueRunning = false;
        Network.SetLevelPrefix(race);
        Application.LoadLevel(level);
        while (Application.loadedLevel != level) yield return null;
        yield return null;
        Network.isMessageQueueRunning = true;
    }

    [RPC]
    private IEnumerator Drive(int number)
    {
        race = number;
        yield return StartCoroutine(Load(1));
        for (int place = 0; self == 0 && place < PlayerCount; ++place)
            Network.Instantiate(coin, new Vector3(place, 0, 0), Quaternion.identity, 0);
        GameObject mine = (GameObject)Network.Instantiate(kart, Vector3.zero, Quaternion.identity, 0);
        while (mine.transform.position.x < Finish)
        {
            mine.transform.Translate(1, 0, 0);
            yield return null;
        }
        if (self == 3 && race == 2 && !hasLeft)
        {
            while (FindAll("Coin(Clone)").Count != 1) yield return null;
            hasLeft = true;
            Network.Disconnect();
            yield break;
        }
        GameObject prize;
        while ((prize = FindAll("Coin(Clone)").Find(IsMine)) == null) yield return null;
        Network.Destroy(prize);
        while (!IsRaceOver()) yield return null;
        Tell("race " + race + " is over");
        if (self == 0) CrossLine(); else networkView.RPC("CrossLine", RPCMode.Server);
    }

    private bool IsMine(GameObject prize) { return prize.transform.position.x == self; }

    private static bool IsRaceOver()
    {
        List<GameObject> karts = FindAll("Kart(Clone)");
        return karts.Count == PlayerCount && karts.TrueForAll(HasFinished) && FindAll("Coin(Clone)").Count == 0;
    }

    private static bool HasFinished(GameObject driven)
    {
        return driven.transform.position.x >= Finish && ((Kart)driven.GetComponent(typeof(Kart))).isPainted;
    }

    private static List<GameObject> FindAll(string name)
    {
        List<GameObject> found = new List<GameObject>();
        foreach (NetworkView view in FindObjectsOfType(typeof(NetworkView)))
            if (view.name == name) found.Add(view.gameObject);
        return found;
    }
}
