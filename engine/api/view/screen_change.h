// Adjusts the view after the device was rotated, or its window was resized.
#pragma once

#include <cstdint>

#include "engine/api/state/message_queue.h"

namespace kx {

struct PictureResult;
struct EngineContext;

// Executes a MessageCode::changeScreen.
void ChangeScreen(EngineContext& context, const EngineMessage& message);

// Called by the app while the device is rotated: lays out the view for the new screen and immediately returns
// a preview. The final drawing follows as a result. The pixels are null if there is nothing to show.
PictureResult VxPivotScreen(int32_t landscape, int32_t width, int32_t height, Dispatcher dispatcher) noexcept;

}  // namespace kx
