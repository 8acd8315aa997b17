#include "Runtime/Network/BitstreamPacker.h"

#include <gtest/gtest.h>

#include "Runtime/Math/Quaternion.h"
#include "Runtime/Network/Kit/BitStream.h"

namespace {
struct State {
    bool isOn = false;
    int8_t letter = 'a';
    int16_t small = -3;
    int32_t count = 100000;
    float height = 1.5f;
    Vector3f position{1, 2, 3};
    Quaternionf rotation{0, 0, 0, 1};
    NetworkViewID view = NetworkViewID::Scene(4);
    std::vector<int32_t> scores;
    std::string name = "Meadow";

    void Serialize(BitstreamPacker& packer) {
        packer.Serialize(isOn);
        packer.Serialize(letter);
        packer.Serialize(small);
        packer.Serialize(count);
        packer.Serialize(height, 0.01f);
        packer.Serialize(position, 0.01f);
        packer.Serialize(rotation, 0.01f);
        packer.Serialize(view);
        int32_t scoreCount = static_cast<int32_t>(scores.size());
        packer.Serialize(scoreCount);
        scores.resize(static_cast<size_t>(scoreCount));
        for (int32_t& score : scores) packer.Serialize(score);
        packer.Serialize(name);
    }
    bool operator==(const State&) const = default;
};
constexpr size_t kFieldCount = 15;

// A sender and a receiver with their delta bases.
class DeltaChannel {
 public:
    // Returns the number of bits sent; 0 when nothing has changed.
    size_t Send(State state) {
        BitStream stream;
        BitstreamPacker::Record record;
        BitstreamPacker writer(stream, record, m_Sent, false);
        state.Serialize(writer);
        if (!writer.HasChanged()) return 0;
        m_Sent = record;
        BitstreamPacker::Record received;
        BitstreamPacker reader(stream, received, m_Received, true);
        arrived = {};
        arrived.Serialize(reader);
        EXPECT_TRUE(reader.IsOk());
        EXPECT_EQ(stream.GetUnreadBitCount(), 0u);
        m_Received = received;
        EXPECT_EQ(m_Received, m_Sent);
        return stream.GetBitCount();
    }

    State arrived;

 private:
    BitstreamPacker::Record m_Sent;
    BitstreamPacker::Record m_Received;
};
}  // namespace

TEST(BitstreamPacker, SendsOnlyWhatHasChanged) {
    DeltaChannel channel;
    State state;
    EXPECT_GT(channel.Send(state), 200u);
    EXPECT_EQ(channel.arrived, state);
    EXPECT_EQ(channel.Send(state), 0u);

    state.count = -1;
    EXPECT_EQ(channel.Send(state), kFieldCount + 32);
    EXPECT_EQ(channel.arrived, state);
    state.isOn = true;
    EXPECT_EQ(channel.Send(state), kFieldCount);
    EXPECT_EQ(channel.arrived, state);

    // A slow drift is sent once it has added up.
    for (int i = 1; i <= 4; ++i) {
        state.height += 0.003f;
        EXPECT_EQ(channel.Send(state), i < 4 ? 0u : kFieldCount + 32) << i;
    }
    EXPECT_EQ(channel.arrived, state);
    state.name = "";
    state.view = {};
    channel.Send(state);
    EXPECT_EQ(channel.arrived, state);
}

// What follows a list is then compared with other bytes of the base than its own.
TEST(BitstreamPacker, ListsMayChangeTheirLength) {
    DeltaChannel channel;
    State state;
    const std::string tooLong(5000, 'x');
    const struct {
        std::vector<int32_t> scores;
        std::string name;
    } steps[] = {
        {{-1}, "Meadow"},        {{}, "Meadow"}, {{6, 7, 8}, ""},
        {{1000, 1000}, tooLong}, {{}, tooLong},  {{1}, "Hill"},
    };
    for (const auto& [scores, name] : steps) {
        state.scores = scores;
        state.name = name;
        channel.Send(state);
        EXPECT_EQ(channel.arrived.scores, scores);
        EXPECT_EQ(channel.arrived.name, name.substr(0, 4095));
    }
}

TEST(BitstreamPacker, TruncatedStreamsLeaveValuesUnchanged) {
    State state;
    BitStream stream;
    BitstreamPacker writer(stream, false);
    state.Serialize(writer);
    for (size_t size = 0; size + 1 < stream.GetBytes().size(); ++size) {
        BitStream part(stream.GetBytes().first(size));
        BitstreamPacker reader(part, true);
        State read;
        read.count = 5;
        read.Serialize(reader);
        EXPECT_FALSE(reader.IsOk()) << size;
        if (size < 7) {
            EXPECT_EQ(read.count, 5);
        }
    }
}
