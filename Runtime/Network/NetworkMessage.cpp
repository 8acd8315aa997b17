#include "Runtime/Network/NetworkMessage.h"

#include "Runtime/Network/Kit/MessageID.h"
#include "Runtime/Network/NetworkReport.h"

NetworkMessage::NetworkMessage(std::span<const uint8_t> bytes, const SystemAddress& from)
    : sender(from), data(bytes) {
    if (bytes.front() == kTimeStamp && bytes.size() > kTimeStampSize) {
        std::memcpy(&time.emplace(), &bytes[1], sizeof *time);
        bytes = bytes.subspan(kTimeStampSize);
    }
    id = bytes.front();
    body = bytes.subspan(1);
}

void NetworkMessage::ReportUnhandled() const {
    NetworkError(nullptr, "Unhandled message %d from %s", id, ToString(sender).c_str());
}
