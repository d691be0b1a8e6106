// What the app asks of the engine: the code of the request, and its parameters as one record.
//
// The records are by subject in events_document.h, events_view.h, events_text.h, events_objects.h,
// events_note.h, events_sheet.h and events_slides.h; request_table.cpp says which record goes
// with which code. A request without a record has the defaults of every field. The fields are in the order
// in which the app hands them over. Texts and paths are UTF-8, colors are 0xBBGGRR, and sizes are pixels
// unless they say otherwise.
#pragma once

#include "engine/api/protocol/any_record.h"
#include "engine/api/protocol/event_codes.h"

namespace kx {

// In place of a color: what has none gets none, and a change leaves the present one.
constexpr uint32_t kKeepColor = 0xFFFFFFFF;

// The record of the requests that need one number.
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
