#include "Runtime/Network/Kit/StringCompressor.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkUtility.h"
#include "Tests/Network/NetworkFixture.h"

namespace {

// Keeps one table, as a master server does.
class TableServer {
 public:
    TableServer() {
        EXPECT_TRUE(m_Peer.Start(4, 0, 1));
        m_Peer.SetMaxIncomingConnections(4);
        table.columns = {
            {"a", ColumnType::kNumeric}, {"b", ColumnType::kNumeric}, {"c", ColumnType::kNumeric}};
        GetMasterServerInterface().SetAddress(GetAddressOf(m_Peer));
    }

    // Handles the next message of this kind, while the game goes on.
    void Serve(uint8_t messageID) {
        bool isDone = false;
        EXPECT_TRUE(WaitUntil([&] {
            GetNetworkManager().NetworkUpdate();
            GetMasterServerInterface().Update();
            const std::optional<NetworkPacket> packet = m_Peer.Receive();
            if (packet && packet->data.front() == messageID) {
                Handle(*packet);
                isDone = true;
            }
            return isDone;
        })) << int{messageID};
    }

    Table table;

 private:
    void Handle(const NetworkPacket& packet) {
        BitStream message(packet.data);
        uint8_t messageID = 0;
        message.Read(messageID);
        std::vector<uint8_t> header(messageID == kRowRemoval ? 0 : 3);
        message.ReadBytes(header);
        std::string gameType;
        bool hasPassword = true;
        EXPECT_TRUE(ReadCompressedString(message, gameType, 32) && message.ReadBit(hasPassword));
        EXPECT_EQ(gameType, "Meadow");
        EXPECT_FALSE(hasPassword);
        BitStream answer;
        if (messageID == kTableQuery) {
            answer.Write(uint8_t{kTableReply});
            WriteTable(answer, table);
        } else if (messageID == kRowUpdate) {
            UpdateRow(message);
            answer.Write(uint8_t{kHostRowID});
            answer.Write(int32_t{77});
        } else {
            int32_t rowID = 0;
            EXPECT_TRUE(message.Read(rowID));
            EXPECT_EQ(rowID, 77);
            table.rows.clear();
        }
        m_Peer.Send(answer.GetBytes(), packet.sender, Delivery::kReliable);
    }

    void UpdateRow(BitStream& message) {
        uint8_t mode = 0, cellCount = 0;
        bool hasRowID = false;
        int32_t rowID = 0;
        EXPECT_TRUE(message.Read(mode) && message.ReadBit(hasRowID));
        EXPECT_EQ(hasRowID, !table.rows.empty());
        if (hasRowID) message.Read(rowID);
        EXPECT_TRUE(message.Read(cellCount));
        table.columns.resize(3);
        table.rows = {{77, {TableCell(), TableCell(), TableCell()}}};
        for (; cellCount > 0; --cellCount) {
            TableColumn column;
            TableCell cell;
            EXPECT_TRUE(ReadCellUpdate(message, column, cell));
            table.columns.push_back(column);
            table.rows[0].cells.push_back(cell);
        }
    }

    NetworkPeer m_Peer;
};

}  // namespace

TEST_F(NetworkTest, MasterServerListsTheGame) {
    TableServer masterServer;
    MasterServerInterface& interface = GetMasterServerInterface();
    StartServer();
    Manager().GetPeer().SetIncomingPassword("clover");
    interface.RegisterHost("Meadow", "Our meadow", "come in");
    masterServer.Serve(kRowUpdate);

    const auto findHost = [&]() -> const HostData* {
        interface.ClearHostList();
        interface.QueryHostList("Meadow");
        masterServer.Serve(kTableQuery);
        const bool hasCome = WaitUntil([&] {
            interface.Update();
            return !interface.PollHostList().empty();
        });
        return hasCome ? &interface.PollHostList().front() : nullptr;
    };
    const HostData* host = findHost();
    ASSERT_TRUE(host);
    EXPECT_EQ(host->gameType, "Meadow");
    EXPECT_EQ(host->gameName, "Our meadow");
    EXPECT_EQ(host->comment, "come in");
    EXPECT_EQ(host->connectedPlayers, 1);
    EXPECT_EQ(host->playerLimit, 5);
    EXPECT_EQ(host->port, GetServerAddress().port);
    EXPECT_TRUE(host->isPasswordProtected);
    EXPECT_FALSE(host->usesNAT);
    EXPECT_EQ(host->addresses, GetInterfaceAddresses());

    // The row follows the game.
    Manager().GetPeer().SetIncomingPassword("");
    Stranger client;
    client.Join();
    interface.UpdateHost();
    masterServer.Serve(kRowUpdate);
    host = findHost();
    ASSERT_TRUE(host);
    EXPECT_EQ(host->connectedPlayers, 2);
    EXPECT_FALSE(host->isPasswordProtected);

    interface.UnregisterHost();
    masterServer.Serve(kRowRemoval);
    EXPECT_TRUE(masterServer.table.rows.empty());
}

TEST(NetworkUtility, KnowsPrivateAddresses) {
    for (const char* host :
         {"10.1.2.3", "127.0.0.1", "169.254.7.7", "172.16.0.1", "172.31.255.254", "192.168.1.1"})
        EXPECT_FALSE(IsPublicHost(ParseHost(host))) << host;
    for (const char* host :
         {"9.255.255.255", "11.0.0.1", "127.0.0.2", "172.15.0.1", "172.32.0.1", "192.169.0.1"})
        EXPECT_TRUE(IsPublicHost(ParseHost(host))) << host;
}
