// The way back to the channel that asked. What goes this way is in results.h.
#pragma once

namespace kx {

struct ResultRecord;

using Dispatcher = void (*)(const ResultRecord& result);

}  // namespace kx
