// Which answer the app's listener knows each editing request by.
#pragma once

#include <optional>

#include "engine/api/protocol/message_codes.h"
#include "engine/api/protocol/results.h"

namespace kx {

// Of text and slides.
ResultCode EditResultCode(MessageCode message);
// Of a spreadsheet, where some requests have no answer.
std::optional<ResultCode> SheetResultCode(MessageCode message);

}  // namespace kx
