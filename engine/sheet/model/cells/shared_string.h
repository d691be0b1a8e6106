// A shared string of a file: the text, plain or rich, of all cells with this content.
#pragma once

#include <functional>

#include "engine/sheet/model/cells/cell.h"

namespace kx::sheet {

struct TextHash {
    size_t operator()(const RefString& text) const { return std::hash<std::u16string_view>()(text.view()); }
};

struct SharedString {
    RefString text;
    RichRuns runs;  // null for plain text

    std::span<const RichRun> richRuns() const { return runs ? *runs : std::span<const RichRun>(); }

    bool operator==(const SharedString&) const = default;
    struct Hash {
        size_t operator()(const SharedString& string) const { return TextHash()(string.text); }
    };
};

}  // namespace kx::sheet
