// A request of the app: its code, and its parameters as one record.
//
// The records are defined by subject in events_document.h, events_view.h, events_text.h, events_objects.h,
// events_note.h, events_sheet.h and events_slides.h; request_table.cpp lists the record type of each code. A
// request without a record means the default values of all fields. The fields are in the order in which the
// app passes them. Texts and paths are UTF-8, colours are 0xBBGGRR, and sizes are in pixels unless noted
// otherwise.
#pragma once

#include "engine/api/protocol/any_record.h"
#include "engine/api/protocol/event_codes.h"

namespace kx {

// Used instead of a colour: a new object gets none, and a change keeps the present one.
constexpr uint32_t kKeepColor = 0xFFFFFFFF;

// The record of requests with a single number.
struct NumberEvent {
    int32_t value = 0;
};

struct GuiEventRecord {
    EventCode code{};
    AnyRecord record;
};

enum RequestAnswer : int32_t {
    kRequestTaken = 1,  // done or queued
    kRequestNotInitialised = -256,
    kRequestRefused = -257,  // no document, or the view cannot do it now
    kRequestSuspended = -258,
    kRequestNotApplicable = -259,
    kRequestNotInBitmapView = -260,
    kRequestWhileSaving = -261,  // also: nothing was queued
};

}  // namespace kx
