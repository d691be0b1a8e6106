// What keys do to the selection and to an open entry. Each answers a CommandStatus.
#pragma once

#include "engine/api/protocol/event_codes.h"

namespace kx::sheet {

class xlsFrame;

// As requests name them.
constexpr uint16_t kTabKey = 9, kShiftKey = 16, kControlKey = 17;

// How the app's field ends an entry. Any other number is a plain Enter.
enum class FieldAction : uint16_t { enter, cancel, enterDown, enterUp, enterRight, enterLeft };

// Commits and steps on through the selection; after pointing, the formula's cell stays active.
// kEntryStaysOpen for one that is refused.
int32_t endFieldEntry(xlsFrame& frame, FieldAction action);

// Commits, and steps along the row.
int32_t onTabKey(xlsFrame& frame, bool backwards);

// One of the requests from caretUp to caretPageDown. `extends` moves the selection's corner in place of the
// active cell, and `jumps` goes to the edge of the data or of the sheet. Paging scrolls as far as it moves. A
// step down or right from a day or a month that was just typed offers the next one.
int32_t onNavigationKey(xlsFrame& frame, EventCode key, bool extends, bool jumps);

// The selected objects, or else all of the selected cells. Nothing while an entry is open.
int32_t onDeleteKey(xlsFrame& frame);

}  // namespace kx::sheet
