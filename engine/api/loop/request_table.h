// All that the engine loop knows of each request that is simply queued, one row for each: the record that
// goes with it, the message that it becomes, who carries it out in a text or a workbook, and its answer.
// Those that need more than a row, such as opening and scrolling, are in gui_event.cpp.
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
    plainView,  // a document, and no preview of two pages
};

using RecordCheck = bool (*)(const AnyRecord&);

template <typename T>
bool Is(const AnyRecord& record) {
    return record.isEmpty() || record.holds<T>();
}
inline bool IsAnyRecord(const AnyRecord&) { return true; }

// What follows when a worker has changed something.
enum class Then : uint8_t {
    nothing,
    draw,
    drawAll,  // and forget what was noted as changed: the worker has dealt with it
    job,      // the worker has drawn; a page may still have to be read
};

// When the app is notified of the outcome.
enum class Reported : uint8_t {
    ofChanges,
    always,
    evenOfFailures,  // with -1
    never,
};

// How a text, a note or a presentation carries the request out.
struct TextAction {
    // More than 0 when it has changed something. Null where edit_dispatch.cpp has a way of its own.
    int32_t (*run)(EngineContext&, const EngineMessage&) = nullptr;
    Then then = Then::draw;
    Reported reported = Reported::ofChanges;
};

// What a workbook makes of it.
enum class InSheet : uint8_t { ignored, silent, answered, answeredByJob };

constexpr MessageCode MessageOf(EventCode event) { return static_cast<MessageCode>(event); }

struct Request {
    EventCode event;
    RecordCheck fits = IsAnyRecord;
    Needs needs = Needs::nothing;
    MessageCode message = MessageOf(event);
    // Of several requests with one message, the first has these.
    TextAction text;
    ResultCode answer = ResultCodeOf(Number(message));
    InSheet sheet = InSheet::ignored;
};

// Null for a code without a row.
const Request* FindRequest(EventCode event);
const Request* FindRequest(MessageCode message);

}  // namespace kx
