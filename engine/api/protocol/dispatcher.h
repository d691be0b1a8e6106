// The callback through which the results of a request are sent to the app. The results are in results.h.
#pragma once

namespace kx {

struct ResultRecord;

using Dispatcher = void (*)(const ResultRecord& result);

}  // namespace kx
