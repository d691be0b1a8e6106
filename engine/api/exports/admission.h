// Which open documents an exported function serves. Each of these runs a query or command when the engine is
// not suspended and a document of the right kind is open:
//
//     int32_t VxGetPageTagStringCount(int32_t page) noexcept { return AskNote(GetPageTagCount, page); }
//
// Otherwise, and when the work fails, the answer is the result type's default, or the refusal that the form
// ending in Or is given. The work of the word processor gets its document as the first argument.
#pragma once

#include <functional>
#include <type_traits>

#include "engine/api/state/api_guard.h"

namespace kx {

class CWpDocument;

// The word processor's document; null when the call is to be refused.
CWpDocument* AdmittedNote();    // notes and word-processor documents
CWpDocument* AdmittedEditor();  // presentations too
// Whether a workbook answers. Some of its queries are admitted while the engine is suspended too.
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
