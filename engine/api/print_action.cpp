// A print request: the view becomes a sheet of paper while its pages are drawn.

#include "engine/api/actions_document.h"
#include "engine/api/api_guard.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/viewer/context.h"
#include "engine/viewer/print_pages.h"
#include "engine/viewer/zoom.h"

namespace kx {

namespace {

// A size in pixels with its resolution. ViewOnPaper also keeps the real screen's values in one.
struct Paper {
    int32_t width = 0;
    int32_t height = 0;
    int32_t dpi = 0;
};

Paper PaperOf(const PrintEvent& request) {
    constexpr double kA4Width = 8.26771653543307, kA4Height = 11.69291338582677;  // inches
    constexpr Paper kPapers[] = {
        {595, 841, 72},    {826, 1169, 100},  {1240, 1753, 150},
        {1653, 2338, 200}, {2480, 3507, 300}, {4960, 7015, 600},
    };
    // Sizes count from 1, so 3 picks 1240 by 1753 at 150 dpi. A 0 wraps round to a huge index and,
    // like a number above 6, gets A4 at the screen's resolution, about 794 by 1123 at 96 dpi.
    const size_t choice = static_cast<size_t>(request.paperSize) - 1;
    const int32_t dpi = GetScreenDpi();
    Paper paper = choice < std::size(kPapers) ? kPapers[choice]
                                              : Paper{ToInt(dpi * kA4Width), ToInt(dpi * kA4Height), dpi};
    // A requested width or height replaces the pixels only; the dpi of the chosen paper stays.
    if (request.width > 0) paper.width = request.width;
    if (request.height > 0) paper.height = request.height;
    return paper;
}

// The screen and the view are those of the paper for as long as this lives.
class ViewOnPaper {
public:
    // The old view and screen are saved in the initializers, before the body changes them. Only
    // the PageView part of the context is copied, so a field changed here is put back only if it
    // belongs to that part.
    ViewOnPaper(EngineContext& context, const Paper& paper)
        : m_context(context), m_view(context), m_screen{GetScreenWidth(), GetScreenHeight(), GetScreenDpi()} {
        SetScreen(paper);
        context.dpi = paper.dpi;
        context.isPrinting = true;
    }
    ~ViewOnPaper() {
        SetScreen(m_screen);
        static_cast<PageView&>(m_context) = m_view;
    }
    ViewOnPaper(const ViewOnPaper&) = delete;
    ViewOnPaper& operator=(const ViewOnPaper&) = delete;

private:
    static void SetScreen(const Paper& size) {
        SetScreenSize(size.width, size.height);
        SetScreenDpi(size.dpi);
    }

    EngineContext& m_context;
    PageView m_view;
    Paper m_screen;
};

}  // namespace

int32_t PrintAction(const PrintEvent& request, Dispatcher dispatcher) {
    if (!HasOpenDocument()) return 0;
    EngineContext& context = *GetEngineContext();
    Status().print.state = PrintState::printing;
    {
        // The block ends the paper view before UpdateZoomRange, which would otherwise work with
        // the paper's size instead of the screen's.
        ViewOnPaper view(context, PaperOf(request));
        Status().print.result = PrintPagesToImages(context, {}, request.outputFolder, dispatcher);
    }
    UpdateZoomRange(context);
    return Status().print.result;
}

}  // namespace kx
