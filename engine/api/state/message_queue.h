// The queue of requests for the engine: first in, first out, with at most 32 messages.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/api/protocol/any_record.h"
#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/message_codes.h"

namespace kx {

constexpr uint16_t kNoEvent = 0xFFFF;  // for messages that the engine sends to itself

struct EngineMessage {
    MessageCode code{};
    uint16_t event = 0;  // the code of the app's request, for the results
    Dispatcher dispatcher = nullptr;
    AnyRecord record;
};

constexpr int kMessageQueueSize = 32;

// While the queue is full this lets the engine work. Returns false, and does not queue the message, if it
// stays full.
[[nodiscard]] bool EngineMessagePost(EngineMessage message);
std::optional<EngineMessage> EngineMessageDequeue();
void EngineMessagePurge();

// The latest message, or null. Valid until the queue changes.
const EngineMessage* EngineMessagePeekLast();
bool EngineMessageIsQueued(MessageCode code);
// Removes all messages with this code except the oldest. Returns true if any were removed.
bool EngineMessageRemoveDuplicates(MessageCode code);

// The event set since the last post, and its time.
struct LastEvent {
    int32_t code = -1;
    uint32_t tick = 0;
};
void EngineMessageSetLastEvent(int32_t code);
const LastEvent& EngineMessageLastEvent();

}  // namespace kx
