// The app's records about notes and their objects.
#pragma once

#include <optional>
#include <string>

#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/note_info.h"
#include "engine/jni/records/record_fields.h"

namespace kx {

// One of the names under which an object has values.
struct ObjectName {
    std::optional<std::string> name;
};

RecordTable TableOf(VxNoteProperties& properties);
RecordTable TableOf(VxPageRange& pages);
RecordTable TableOf(ViewPositionEvent& position);
RecordTable TableOf(VxObjectAtPoint& object);
RecordTable TableOf(VxObjectImage& image);
RecordTable TableOf(VxObjectValue& value);
RecordTable TableOf(ObjectName& name);

}  // namespace kx
