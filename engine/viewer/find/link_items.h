// Reports the text links of a page to the app.
#pragma once

#include "engine/api/protocol/dispatcher.h"

namespace kx {

struct EngineContext;

// Reports all links of the current page, also if there are none.
void ReportLinkItems(const EngineContext& context, Dispatcher dispatcher);

}  // namespace kx
