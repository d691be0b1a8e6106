#include "engine/jni/events/post.h"

#include "engine/api/loop/gui_event.h"

namespace kx {
namespace {

int32_t (*requestHandler)(const GuiEventRecord&, Dispatcher) = VxSetGUIEvent;

}  // namespace

void Post(std::optional<EventCode> code, AnyRecord record, Dispatcher channel) {
    if (code) PostRequest({*code, std::move(record)}, channel);
}

int32_t PostRequest(const GuiEventRecord& event, Dispatcher channel) {
    return requestHandler(event, channel);
}

std::optional<EventCode> Select(int32_t selector, std::initializer_list<EventCode> codes) {
    if (selector < 0 || selector >= std::ssize(codes)) return {};
    return codes.begin()[selector];
}

void SetRequestHandler(int32_t (*handler)(const GuiEventRecord&, Dispatcher)) {
    requestHandler = handler ? handler : VxSetGUIEvent;
}

}  // namespace kx
