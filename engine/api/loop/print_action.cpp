// Executes print requests.

#include <algorithm>

#include "engine/api/loop/actions_document.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/viewer/output/print_pages.h"
#include "engine/viewer/view/context.h"

namespace kx {

namespace {

// Picks size and resolution. Pixels in the request override the paper one by one, so a height of 0
// keeps the paper's height. Example: choice 3 with 100 x 200 pixels starts at 150 dpi; 100 is less
// than 150, so the dpi becomes the smaller of 12.1 and 17.1, as an integer 12. The lower limit of
// 1 keeps tiny pictures from getting 0 dpi.
PrintPaper PaperOf(const PrintEvent& request) {
    constexpr double kA4Width = 8.26771653543307, kA4Height = 11.69291338582677;  // inches
    constexpr PrintPaper kPapers[] = {
        {595, 841, 72},    {826, 1169, 100},  {1240, 1753, 150},
        {1653, 2338, 200}, {2480, 3507, 300}, {4960, 7015, 600},
    };
    // Choice 1 is index 0. A paper size of 0 wraps to the largest size_t, fails the range check
    // and gets A4 at the computed dpi.
    const size_t choice = static_cast<size_t>(request.paperSize) - 1;
    const bool hasPixels = request.width > 0 || request.height > 0;
    const int32_t dpi = hasPixels ? GetScreenDpi() : GetResolutionFor(kA4Width * kA4Height, GetScreenDpi());
    PrintPaper paper = choice < std::size(kPapers)
                           ? kPapers[choice]
                           : PrintPaper{ToInt(dpi * kA4Width), ToInt(dpi * kA4Height), dpi};
    if (request.width > 0) paper.width = request.width;
    if (request.height > 0) paper.height = request.height;
    // So few pixels are a small picture of a whole paper, not a piece of one.
    if (std::min(paper.width, paper.height) < paper.dpi)
        paper.dpi = std::max(ToInt(std::min(paper.width / kA4Width, paper.height / kA4Height)), 1);
    return paper;
}

}  // namespace

// Without a document it returns 0 and leaves the print status as it was. Otherwise the state is
// set before the pages are made, so it can be seen meanwhile.
int32_t PrintAction(const PrintEvent& request, Dispatcher dispatcher) {
    if (!HasOpenDocument()) return 0;
    PrintStatus& print = Status().print;
    print.state = PrintState::printing;
    print.result =
        PrintPagesToImages(*GetEngineContext(), PaperOf(request), {}, request.outputFolder, dispatcher);
    return print.result;
}

}  // namespace kx
