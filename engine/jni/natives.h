// The natives of the app's engine class, by family, and what they share: each turns its arguments into one
// request. Java hears of a refused request only by the absence of an answer.
#pragma once

#include <vector>

#include "engine/api/loop/gui_event.h"
#include "engine/jni/native_method.h"
#include "engine/jni/result_dispatch.h"

namespace kx {

std::vector<NativeMethod> BridgeNatives();
std::vector<NativeMethod> LifeCycleNatives();
std::vector<NativeMethod> ViewNatives();

// The answers go to the channel's dispatcher.
void Post(EventCode code, AnyRecord record = {}, Dispatcher channel = BEventProcess);

// Takes the requests in place of the engine, for tests; null gives them back to it.
void SetRequestHandler(int32_t (*handler)(const GuiEventRecord& event, Dispatcher dispatcher));

}  // namespace kx
