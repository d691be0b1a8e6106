#include "engine/api/state/progress_report.h"

#include <algorithm>

#include "engine/api/state/api_guard.h"

namespace kx {

namespace {

bool isShown = false;
ProgressKind shownKind = ProgressKind::load;

int32_t Percent(int64_t done, int64_t total) {
    return total <= 0 ? 0 : static_cast<int32_t>(std::clamp<int64_t>(100 * done / total, 0, 100));
}

// Text and slides count their own work. A spreadsheet does this only when saving, and other documents never
// do: then the caller must pass the percentage.
bool CountsItsWork(ProgressKind kind) {
    switch (GetDocumentKind()) {
        case DocumentKind::text:
        case DocumentKind::slides:
            return true;
        case DocumentKind::sheet:
            return kind == ProgressKind::save;
        case DocumentKind::pages:
            break;
    }
    return false;
}

ProgressReport PrintProgressReport() {
    const PrintStatus& print = Status().print;
    const Progress& progress = CurrentProgress();
    const int64_t pagesBegun = 1 + int64_t{print.currentPage} - print.firstPage;
    const int64_t pages = 1 + int64_t{print.lastPage} - print.firstPage;
    return {Percent(progress.done * pagesBegun, progress.total * pages), print.currentPage};
}

ProgressReport CountProgress(int32_t percent) {
    const EngineStatus& status = Status();
    const int32_t counted = Percent(CurrentProgress().done, CurrentProgress().total);
    switch (shownKind) {
        case ProgressKind::print:
            if (status.print.state == PrintState::asked || status.print.state == PrintState::printing) {
                return PrintProgressReport();
            }
            break;
        case ProgressKind::search:
            if (status.search.state == SearchState::begun || status.search.state == SearchState::searching) {
                return {CountsItsWork(shownKind) ? counted : percent};
            }
            break;
        case ProgressKind::save:
            if (status.save.isRunning()) {
                return {CountsItsWork(shownKind) ? counted : percent};
            }
            break;
        case ProgressKind::load:
            return {status.job.state == JobState::finished ? 100 : counted};
    }
    return {percent};
}

}  // namespace

void SetProgressState(bool shown, ProgressKind kind) {
    isShown = shown;
    shownKind = kind;
    CurrentProgress() = {};
}
bool IsProgressShown() { return isShown; }
ProgressKind GetProgressKind() { return shownKind; }

std::optional<ProgressReport> ComputeProgressPercent(int32_t percent) {
    const ProgressReport report = CountProgress(percent);
    int32_t& lastPercent = CurrentProgress().lastPercent;
    if (report.percent == lastPercent) return {};
    lastPercent = report.percent;
    return report;
}

}  // namespace kx
