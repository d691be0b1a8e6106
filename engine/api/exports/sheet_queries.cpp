#include "engine/api/exports/sheet_queries.h"

#include "engine/api/exports/admission.h"
#include "engine/api/state/globals.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {
namespace {

int32_t AskForIndex(int32_t (*query)()) { return IsSheetAdmitted() ? Answer(-1, query) : -1; }

std::optional<std::string> GoToComment(sheet::CommentStep step, Dispatcher dispatcher) {
    return AnswerIf(IsSheetOpen(), [&] {
        sheet::xlsFrame& frame = *sheet::GetSheetFrame();
        const sheet::CellPosition before = frame.selection().activeCell();
        std::optional<std::string> text = sheet::QueryCommentText(step);
        if (frame.selection().activeCell() != before && IsSheetAdmitted()) {
            PullViewFromSheetFrame(*GetEngineContext(), frame);
            RunEngineLoopStep({MessageCode::refresh, Number(EventCode::redraw), dispatcher, {}});
        }
        return text;
    });
}

}  // namespace

int32_t VxGetSheetCount() noexcept { return AskSheet(sheet::getSheetCount); }
std::vector<std::string> VxGetSheetNameList() noexcept { return AskSheet(sheet::QuerySheetNames); }
int32_t VxGetCurrentSheetIndex() noexcept { return AskForIndex(sheet::QueryCurrentSheet); }
VxSheetInfo VxGetSheetInfo(int32_t index) noexcept { return AskSheet(sheet::QuerySheetInfo, index); }

int32_t VxGetCellType() noexcept { return AskForIndex(sheet::getCellType); }
VxCellInfo VxGetCellInfo() noexcept { return AskSheet(sheet::getCellInfo); }
VxCellFormatInfo VxGetFormatInfo() noexcept { return AskSheet(sheet::getFormatInfo); }

std::optional<CellRange> VxGetSortRange(bool extend) noexcept {
    return AskSheet(sheet::getSortRange, extend);
}
bool VxSetSortRange(const CellRange& range) noexcept { return AskSheet(sheet::setSortRange, range); }
bool VxCanExtendSortRange() noexcept { return AskSheet(sheet::canExtendSortRange); }

std::optional<InsertChartEvent> VxGetChartInfo() noexcept { return AskSheet(sheet::getChartInfo); }
ChartTitleEvent VxGetChartTitleInfo() noexcept { return AskSheet(sheet::getChartTitleInfo); }
ChartAxesEvent VxGetChartAxesInfo() noexcept { return AskSheet(sheet::getChartAxesInfo); }
ChartDataLabelEvent VxGetChartDataLabelInfo() noexcept { return AskSheet(sheet::getChartDataLabelInfo); }
VxChartFonts VxGetChartFontInfo() noexcept { return AskSheet(sheet::getChartFontInfo); }

bool VxIsRunningAutoFilter() noexcept { return AnswerIf(IsSheetOpen(), sheet::QueryIsFilterRunning); }
std::optional<std::string> VxGetCommentText() noexcept {
    return AnswerIf(IsSheetOpen(), [] { return sheet::QueryCommentText(sheet::CommentStep::current); });
}
std::optional<std::string> VxGetNextCommentText(Dispatcher dispatcher) noexcept {
    return GoToComment(sheet::CommentStep::next, dispatcher);
}
std::optional<std::string> VxGetPrevCommentText(Dispatcher dispatcher) noexcept {
    return GoToComment(sheet::CommentStep::previous, dispatcher);
}
std::optional<VxRect> VxGetCurCommentPos() noexcept {
    return AnswerIf(IsSheetOpen(), sheet::QueryCommentPlace);
}

}  // namespace kx
