// The requests that wait for the engine: first in, first out, at most 32 of them.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/api/protocol/any_record.h"
#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/message_codes.h"

namespace kx {

constexpr uint16_t kNoEvent = 0xFFFF;  // of messages that the engine sends itself

struct EngineMessage {
    MessageCode code{};
    uint16_t event = 0;  // the code of the app's request, for the answer
    Dispatcher dispatcher = nullptr;
    AnyRecord record;
};

constexpr int kMessageQueueSize = 32;

// While the queue is full this lets the engine work. False when it stays full: then the message is not
// queued.
[[nodiscard]] bool EngineMessagePost(EngineMessage message);
std::optional<EngineMessage> EngineMessageDequeue();
void EngineMessagePurge();

// The youngest message, or null. It stays until the queue changes.
const EngineMessage* EngineMessagePeekLast();
bool EngineMessageIsQueued(MessageCode code);
// Keeps the oldest message with this code. True when there were others.
bool EngineMessageRemoveDuplicates(MessageCode code);

// The event that was noted since the last post, and when.
struct LastEvent {
    int32_t code = -1;
    uint32_t tick = 0;
};
void EngineMessageSetLastEvent(int32_t code);
const LastEvent& EngineMessageLastEvent();

}  // namespace kx
