// Field tables of the app's records for notes and their objects.
#pragma once

#include <optional>
#include <string>

#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/note_info.h"
#include "engine/jni/records/record_fields.h"

namespace kx {

// The name of a value that is stored with an object.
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
