// Which command of the frame each request of the app stands for, and what becomes of an open entry before it:
// most requests commit it, and do nothing where it is refused.
#pragma once

#include "engine/api/protocol/edit_reports.h"
#include "engine/api/state/message_queue.h"

namespace kx {

namespace sheet {
class xlsFrame;
}

// A request without a record has the record's defaults.
template <typename Record>
Record RecordOf(const EngineMessage& message) {
    return message.record.holds<Record>() ? message.record.as<Record>() : Record{};
}

// Answers a sheet::CommandStatus, and fills the rest of the result.
int32_t RunSheetRequest(sheet::xlsFrame& frame, const EngineMessage& message, SheetActionResult& result);

}  // namespace kx
