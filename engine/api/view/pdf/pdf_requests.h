// The requests that only a PDF has, or answers in a way of its own: touches, copying, the arrangement of its
// pages, its outline and annotations, and what it does at the ticks of the app's timer.
#pragma once

#include <cstdint>

namespace kx {

struct EngineContext;
struct EngineMessage;

// False for any other request, and when no PDF is open.
bool PdfModuleMessage(EngineContext& context, const EngineMessage& request);

// The most urgent thing, while no task runs.
enum class PdfWork : uint8_t {
    none,
    animation,  // or a tap that waits to be confirmed: MessageCode::pdfAnimationStep
    drawing,    // the view is not complete
    ahead,      // for RefillPdfPageCache
};
PdfWork DuePdfWork();

}  // namespace kx
