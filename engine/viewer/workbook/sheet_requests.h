// Maps the requests of the app to commands of the frame. Most requests first commit an open entry, and do
// nothing if it is refused.
#pragma once

#include "engine/api/protocol/edit_reports.h"
#include "engine/api/state/message_queue.h"

namespace kx {

namespace sheet {
class xlsFrame;
}

// Returns a default record if the request has none.
template <typename Record>
Record RecordOf(const EngineMessage& message) {
    return message.record.holds<Record>() ? message.record.as<Record>() : Record{};
}

// Returns a sheet::CommandStatus, and fills the rest of the result.
int32_t RunSheetRequest(sheet::xlsFrame& frame, const EngineMessage& message, SheetActionResult& result);

}  // namespace kx
