// What the natives that post requests have in common.
#pragma once

#include <initializer_list>
#include <optional>

#include "engine/api/protocol/gui_event_record.h"
#include "engine/jni/natives.h"
#include "engine/jni/result_dispatch.h"

namespace kx {

// The answers go to the channel's dispatcher. Without a code nothing is posted.
void Post(std::optional<EventCode> code, AnyRecord record = {}, Dispatcher channel = BEventProcess);
// The same, for where the next step depends on the engine's RequestAnswer.
int32_t PostRequest(const GuiEventRecord& event, Dispatcher channel);

// The request that the app's selector chooses from a list; none for a selector outside it.
std::optional<EventCode> Select(int32_t selector, std::initializer_list<EventCode> codes);

// A choice of the app's among 0 to `last`; any other number counts as 0.
constexpr uint16_t KnownOrZero(int32_t choice, uint16_t last) {
    return choice >= 0 && choice <= last ? static_cast<uint16_t>(choice) : 0;
}

// The whole native, where a request has no record, or one number of the given width:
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

// Takes the requests in place of the engine, for tests; null gives them back to it.
void SetRequestHandler(int32_t (*handler)(const GuiEventRecord& event, Dispatcher dispatcher));

}  // namespace kx
