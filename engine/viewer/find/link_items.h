// The links of a page that lead to a text.
#pragma once

#include "engine/api/protocol/dispatcher.h"

namespace kx {

struct EngineContext;

// Reports to the app all of the current page, none included.
void ReportLinkItems(const EngineContext& context, Dispatcher dispatcher);

}  // namespace kx
