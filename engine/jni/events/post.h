// Common functions of the natives that post requests.
#pragma once

#include <initializer_list>
#include <optional>

#include "engine/api/protocol/gui_event_record.h"
#include "engine/jni/natives.h"
#include "engine/jni/result_dispatch.h"

namespace kx {

// Posts a request, whose results are sent to the channel's dispatcher. Does nothing if there is no code.
void Post(std::optional<EventCode> code, AnyRecord record = {}, Dispatcher channel = BEventProcess);
// The same, but returns the engine's RequestAnswer.
int32_t PostRequest(const GuiEventRecord& event, Dispatcher channel);

// Returns the event at the index `selector`; no value for an index outside the list.
std::optional<EventCode> Select(int32_t selector, std::initializer_list<EventCode> codes);

// Returns a number from 0 to `last` unchanged, and 0 for any other.
constexpr uint16_t KnownOrZero(int32_t choice, uint16_t last) {
    return choice >= 0 && choice <= last ? static_cast<uint16_t>(choice) : 0;
}

// Complete natives for requests without a record, or with one number of the given width:
//
//     natives.add<PostPlain<EventCode::selectAll>>("ISelectAll");
template <EventCode code, Dispatcher channel = BEventProcess>
void PostPlain() {
    Post(code, {}, channel);
}
template <EventCode code, typename Number = int32_t>
void PostNumber(Number value) {
    Post(code, NumberEvent{static_cast<int32_t>(value)});
}

// Replaces the engine as the receiver of requests, for tests; null restores it.
void SetRequestHandler(int32_t (*handler)(const GuiEventRecord& event, Dispatcher dispatcher));

}  // namespace kx
