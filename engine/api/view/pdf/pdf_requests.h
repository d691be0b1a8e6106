// The requests that exist only for PDF, or are handled differently: touches, copying, the arrangement of
// pages, outline and annotations, and the work at the ticks of the app's timer.
#pragma once

#include <cstdint>

namespace kx {

struct EngineContext;
struct EngineMessage;

// Returns false for any other request, or if no PDF is open.
bool PdfModuleMessage(EngineContext& context, const EngineMessage& request);

// The most urgent work while no task runs.
enum class PdfWork : uint8_t {
    none,
    animation,  // or a tap that waits to be confirmed: MessageCode::pdfAnimationStep
    drawing,    // the view is not complete
    ahead,      // prefetching, see RefillPdfPageCache
};
PdfWork DuePdfWork();

}  // namespace kx
