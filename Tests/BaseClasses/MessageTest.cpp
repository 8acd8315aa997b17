#include "Runtime/BaseClasses/Message.h"

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Tests/BaseClasses/EngineFixture.h"

class MessageTest : public EngineTest {};

TEST_F(MessageTest, MessagesAreNumberedByNameAndNotificationsApart) {
    const MessageHandler& messages = GetMessageHandler();
    for (int32_t id = 1; id < messages.GetMessageCount(); ++id)
        EXPECT_LT(std::string(messages.GetMessageName(id - 1)), messages.GetMessageName(id));
    EXPECT_EQ(messages.MessageNameToID("OnDestroyedComponent"), -1);
    const int32_t added = messages.MessageNameToID("OnDidAddComponent");
    ASSERT_NE(added, -1);
    EXPECT_EQ(messages.GetMessageParameterType(added), GetMessageTypeTag<Component*>());
}

TEST_F(MessageTest, ContradictingDeclarationsAreReported) {
    const size_t declared = GetMessageIdentifierList().size();
    {
        MessageIdentifier same("OnLayersChanged", kEngineMessage);
        MessageIdentifier otherOptions("OnLayersChanged", kScriptMessage);
        MessageIdentifier otherParameter("OnLayersChanged", kEngineMessage, GetMessageTypeTag<int>());
        testing::internal::CaptureStdout();
        std::map<std::string, MessageIdentifier> sorted;
        GetSortedMessageIdentifiers(sorted, false);
        const std::string output = testing::internal::GetCapturedStdout();
        EXPECT_NE(output.find("There are conflicting options of the message: OnLayersChanged"),
                  std::string::npos);
        EXPECT_NE(output.find("There are conflicting definitions of the message: OnLayersChanged."),
                  std::string::npos);
        EXPECT_EQ(sorted.at("OnLayersChanged").options, kEngineMessage) << "the first declaration holds";
    }
    GetMessageIdentifierList().resize(declared);
}
