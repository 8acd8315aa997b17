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
    Vector3f place{1, 2, 3};
    Quaternionf turn{0, 0, 0, 1};
    NetworkViewID view = NetworkViewID::Scene(4);
    std::string name = "Meadow";

    void Serialize(BitstreamPacker& packer) {
        packer.Serialize(isOn);
        packer.Serialize(letter);
        packer.Serialize(small);
        packer.Serialize(count);
        packer.Serialize(height, 0.01f);
        packer.Serialize(place, 0.01f);
        packer.Serialize(turn, 0.01f);
        packer.Serialize(view);
        packer.Serialize(name);
    }
    bool operator==(const State&) const = default;
};
constexpr size_t kFieldCount = 14;

// A sender and a receiver that keep what they last said and heard.
class Conversation {
 public:
    // The number of bits; 0 when there was nothing to say.
    size_t Tell(State state) {
        BitStream stream;
        BitstreamPacker::Record record;
        BitstreamPacker writer(stream, record, m_Sent, false);
        state.Serialize(writer);
        if (!writer.HasChanged()) return 0;
        m_Sent = record;
        BitstreamPacker::Record received;
        BitstreamPacker reader(stream, received, m_Received, true);
        heard = {};
        heard.Serialize(reader);
        EXPECT_TRUE(reader.IsOk());
        EXPECT_EQ(stream.GetUnreadBitCount(), 0u);
        m_Received = received;
        EXPECT_EQ(m_Received, m_Sent);
        return stream.GetBitCount();
    }

    State heard;

 private:
    BitstreamPacker::Record m_Sent;
    BitstreamPacker::Record m_Received;
};
}  // namespace

TEST(BitstreamPacker, SendsOnlyWhatHasChanged) {
    Conversation conversation;
    State state;
    EXPECT_GT(conversation.Tell(state), 200u);
    EXPECT_EQ(conversation.heard, state);
    EXPECT_EQ(conversation.Tell(state), 0u);

    state.count = -1;
    EXPECT_EQ(conversation.Tell(state), kFieldCount + 32);
    EXPECT_EQ(conversation.heard, state);
    state.isOn = true;
    EXPECT_EQ(conversation.Tell(state), kFieldCount);
    EXPECT_EQ(conversation.heard, state);

    // A slow drift is told when it has added up.
    for (int i = 1; i <= 4; ++i) {
        state.height += 0.003f;
        EXPECT_EQ(conversation.Tell(state), i < 4 ? 0u : kFieldCount + 32) << i;
    }
    EXPECT_EQ(conversation.heard, state);
    state.name = "";
    state.view = {};
    conversation.Tell(state);
    EXPECT_EQ(conversation.heard, state);
}

TEST(BitstreamPacker, ShortStreamsLeaveWhatWasThere) {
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
