// The zooms that the view gets when the app asks it to fit the page. A PDF has rules of its own.
#pragma once

#include "engine/api/protocol/view_messages.h"

namespace kx {

struct EngineContext;

int32_t GetFitZoom(const EngineContext& context, FitMode mode);

}  // namespace kx
