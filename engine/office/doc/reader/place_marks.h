// Marks in the text that tell where in the file the characters behind them are. Only the copy of a document
// has them that a save reads to find what has changed.
#pragma once

#include <optional>

#include "engine/office/doc/records/fib.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::doc {

// Their ids are below all those of word::FileMarks.
inline CTextChar PlaceMark(Cp cp) {
    return BookmarkMark(INT32_MIN + static_cast<int32_t>(cp), kBookmarkStart);
}

inline std::optional<Cp> PlaceOfMark(int32_t id) {
    return id < INT32_MIN / 2 ? std::optional(static_cast<Cp>(id - INT32_MIN)) : std::nullopt;
}

}  // namespace kx::doc
