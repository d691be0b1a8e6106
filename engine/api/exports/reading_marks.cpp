#include "engine/api/exports/reading_marks.h"

#include <algorithm>

#include "engine/api/exports/admission.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/note/bookclip_file.h"
#include "engine/pdf4/pdf_outline.h"
#include "engine/viewer/open/bookclips.h"
#include "engine/viewer/open/view_record.h"

namespace kx {
namespace {

bool Relabel(const std::string& path, const std::string& label) {
    std::vector<ViewRecord> records = ReadViewRecords();
    const auto record = std::ranges::find(records, path, &ViewRecord::path);
    if (record == records.end()) return false;
    record->label = label;
    WriteViewRecords(records);
    return true;
}

bool SetLabel(const VxBookmarkLabel& request, bool storesPlace) {
    const std::string& openPath = Globals().document.path;
    const std::string& path = request.path.empty() ? openPath : request.path;
    const std::string label = request.label.empty() ? path.substr(path.rfind('/') + 1) : request.label;
    return storesPlace && path == openPath ? SaveViewRecord(*GetEngineContext(), label)
                                           : Relabel(path, label);
}

}  // namespace

int32_t VxGetPDFTOCCount(int32_t parent) noexcept {
    return static_cast<int32_t>(VxGetPDFTOCList(parent).size());
}
std::vector<VxOutlineItem> VxGetPDFTOCList(int32_t parent) noexcept {
    return AnswerIf(IsPdfDocument(), [&] { return GetPdfOutlineChildren(parent); });
}

int32_t VxSetBookClip(const BookclipEvent& clip) noexcept {
    return AnswerIf(HasOpenDocument(), [&] { return AddBookclip(*GetEngineContext(), clip); });
}
int32_t VxGetBookClipCount(const std::string& file) noexcept {
    return AnswerIf(HasOpenDocument(), [&] { return static_cast<int32_t>(GetBookclipNames(file).size()); });
}
std::optional<std::string> VxGetBookClipName(int32_t index, const std::string& file) noexcept {
    return AnswerIf(HasOpenDocument() && index >= 0, [&]() -> std::optional<std::string> {
        const std::vector<std::string> names = GetBookclipNames(file);
        if (index >= std::ssize(names)) return {};
        return names[index];
    });
}
void VxDeleteBookClip(const BookclipEvent& clip) noexcept {
    AnswerIf(HasOpenDocument(), [&] { RemoveBookclip(clip); });
}

bool VxCopyBookclipforFile(const std::string& source, const std::string& target,
                           const std::string& file) noexcept {
    return AnswerIf(HasOpenDocument(), [&] {
        return note::BookclipFile(file).copyForFile(NormalizePathSeparators(source),
                                                    NormalizePathSeparators(target)),
               true;
    });
}
bool VxMoveBookclipforFile(const std::string& source, const std::string& target,
                           const std::string& file) noexcept {
    return AnswerIf(HasOpenDocument(), [&] {
        return note::BookclipFile(file).moveForFile(NormalizePathSeparators(source),
                                                    NormalizePathSeparators(target)),
               true;
    });
}
bool VxDeleteBookclipforFile(const std::string& document, const std::string& file) noexcept {
    return AnswerIf(HasOpenDocument(), [&] {
        return note::BookclipFile(file).deleteForFile(NormalizePathSeparators(document)), true;
    });
}

bool VxSetBookmarkLabel(const VxBookmarkLabel& label, bool storesPlace) noexcept {
    return AnswerIf(HasOpenDocument(), [&] { return SetLabel(label, storesPlace); });
}
VxBookmarkLabel VxGetBookmarkLabel(int32_t index) noexcept {
    return AnswerIf(index >= 0, [&]() -> VxBookmarkLabel {
        const std::vector<ViewRecord> records = ReadViewRecords();
        if (index >= std::ssize(records)) return {};
        return {records[index].label, records[index].path};
    });
}
int32_t VxGetBookmarkCount() noexcept {
    return Answer(0, [] { return ReadViewRecords().size(); });
}
bool VxIsSavedBookmarkInfo(const std::string& path) noexcept {
    return AnswerIf(HasOpenDocument(),
                    [&] { return loadPosition(NormalizePathSeparators(path)).has_value(); });
}

}  // namespace kx
