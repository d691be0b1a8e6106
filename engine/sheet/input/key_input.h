// Handles keys for the selection and an open entry. Each function returns a CommandStatus.
#pragma once

#include "engine/api/protocol/event_codes.h"

namespace kx::sheet {

class xlsFrame;

// The key codes of the requests.
constexpr uint16_t kTabKey = 9, kShiftKey = 16, kControlKey = 17;

// How the app's field ends an entry. Any other value means Enter.
enum class FieldAction : uint16_t { enter, cancel, enterDown, enterUp, enterRight, enterLeft };

// Commits the entry and moves to the next cell of the selection. Returns kEntryStaysOpen if the entry is
// refused.
int32_t endFieldEntry(xlsFrame& frame, FieldAction action);

// Commits the entry and moves along the row.
int32_t onTabKey(xlsFrame& frame, bool backwards);

// One of the requests from caretUp to caretPageDown. `extends` extends the selection instead of moving the
// active cell, and `jumps` goes to the edge of the data or the sheet. Page keys scroll by the same distance.
// A step down or right from a day or month name that was just typed proposes the next one.
int32_t onNavigationKey(xlsFrame& frame, EventCode key, bool extends, bool jumps);

// Deletes the selected objects, or else the selected cells with their formats. Does nothing while an entry is
// open.
int32_t onDeleteKey(xlsFrame& frame);

}  // namespace kx::sheet
