// Checks that an exported function is allowed for the open document. These functions run a query or command
// if the engine is not suspended and a document of the right kind is open:
//
//     int32_t VxGetPageTagStringCount(int32_t page) noexcept { return AskNote(GetPageTagCount, page); }
//
// Otherwise, and if the work fails, they return the default of the result type, or the `refusal` passed to
// the variants ending in Or. Functions of the word processor get its document as the first argument.
#pragma once

#include <functional>
#include <type_traits>

#include "engine/api/state/api_guard.h"

namespace kx {

class CWpDocument;

// The word processor's document; null if the call must be refused.
CWpDocument* AdmittedNote();    // notes and word-processor documents
CWpDocument* AdmittedEditor();  // presentations too
// Whether a workbook is open and the engine is not suspended. Some queries are also allowed while it is
// suspended: these use IsSheetOpen.
bool IsSheetAdmitted();
bool IsSheetOpen();

template <typename Work>
auto AnswerIf(bool isAdmitted, Work work) noexcept {
    using Result = std::invoke_result_t<Work>;
    if constexpr (std::is_void_v<Result>) {
        if (isAdmitted) Answer(false, [&] { return work(), true; });
    } else {
        return isAdmitted ? Answer(Result(), work) : Result();
    }
}

template <typename Work, typename... Arguments>
auto Ask(CWpDocument* document, Work work, const Arguments&... arguments) noexcept {
    return AnswerIf(document != nullptr, [&] { return work(*document, arguments...); });
}
template <typename Result, typename Work, typename... Arguments>
Result AskOr(Result refusal, CWpDocument* document, Work work, const Arguments&... arguments) noexcept {
    return document ? Answer(refusal, [&] { return work(*document, arguments...); }) : refusal;
}

auto AskNote(auto work, const auto&... arguments) noexcept { return Ask(AdmittedNote(), work, arguments...); }
auto AskNoteOr(auto refusal, auto work, const auto&... arguments) noexcept {
    return AskOr(refusal, AdmittedNote(), work, arguments...);
}

auto AskEditor(auto work, const auto&... arguments) noexcept {
    return Ask(AdmittedEditor(), work, arguments...);
}
auto AskEditorOr(auto refusal, auto work, const auto&... arguments) noexcept {
    return AskOr(refusal, AdmittedEditor(), work, arguments...);
}

auto AskSheet(auto work, const auto&... arguments) noexcept {
    return AnswerIf(IsSheetAdmitted(), [&] { return work(arguments...); });
}

}  // namespace kx
