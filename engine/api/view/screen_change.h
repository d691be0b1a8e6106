// The view on another screen: the device was turned, or its window has another size now.
#pragma once

#include <cstdint>

#include "engine/api/state/message_queue.h"

namespace kx {

struct PictureResult;
struct EngineContext;

// Does a MessageCode::changeScreen.
void ChangeScreen(EngineContext& context, const EngineMessage& message);

// What the app asks for while the device turns: lays the view out for the new screen and gives its picture,
// at once and roughly. A page that can be drawn better follows as an answer. Null pixels when there is
// nothing to show.
PictureResult VxPivotScreen(int32_t landscape, int32_t width, int32_t height, Dispatcher dispatcher) noexcept;

}  // namespace kx
