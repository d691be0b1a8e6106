// The table of all requests that are simply queued, with one row for each: its record type, its message, its
// worker function for texts or workbooks, and its result. Requests that need special code, such as opening
// and scrolling, are in gui_event.cpp.
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/message_queue.h"

namespace kx {

struct EngineContext;

enum class Needs : uint8_t {
    nothing,
    document,
    plainView,  // a document that is not in the preview of two pages
};

using RecordCheck = bool (*)(const AnyRecord&);

template <typename T>
bool Is(const AnyRecord& record) {
    return record.isEmpty() || record.holds<T>();
}
inline bool IsAnyRecord(const AnyRecord&) { return true; }

// The action after a worker function has changed something.
enum class Then : uint8_t {
    nothing,
    draw,
    drawAll,  // also render the images of the slides again
    job,      // the worker has already drawn; start a job because a page may have to be loaded
};

// When the result is sent to the app.
enum class Reported : uint8_t {
    ofChanges,
    always,
    evenOfFailures,  // as -1
    never,
};

// How a request is executed for texts, notes and presentations.
struct TextAction {
    // Returns a value above 0 if it has changed something. Null for requests with special handling in
    // edit_dispatch.cpp.
    int32_t (*run)(EngineContext&, const EngineMessage&) = nullptr;
    Then then = Then::draw;
    Reported reported = Reported::ofChanges;
};

// How a request is executed for workbooks.
enum class InSheet : uint8_t { ignored, silent, answered, answeredByJob };

constexpr MessageCode MessageOf(EventCode event) { return static_cast<MessageCode>(event); }

struct Request {
    EventCode event;
    RecordCheck fits = IsAnyRecord;
    Needs needs = Needs::nothing;
    MessageCode message = MessageOf(event);
    // If several requests have the same message, these are set only in the first row.
    TextAction text;
    ResultCode answer = ResultCodeOf(Number(message));
    InSheet sheet = InSheet::ignored;
};

// Null for an unknown code.
const Request* FindRequest(EventCode event);
const Request* FindRequest(MessageCode message);

}  // namespace kx
