/*
 * Lets an edited text file keep bytes and line ends that decoding and encoding would lose. Both
 * functions split a file into lines of raw bytes in its own code page. The first tells whether a
 * round trip would change anything; the second walks through the edited lines with a place in the
 * original that only moves forward, and takes the old bytes where the decoded text agrees.
 */
#include "engine/xwp/host/original_lines.h"

#include <algorithm>
#include <vector>

#include "engine/common/text/code_page.h"

namespace kx {

namespace {

// Both are views into the file's bytes, which must outlive the line.
struct Line {
    std::string_view text;
    std::string_view end;
};

// The width of a unit in bytes, and which of these has an ASCII character.
struct Units {
    size_t width = 1;
    size_t low = 0;
};

Units UnitsOf(int codePage) {
    switch (codePage) {
        case kCodePageUtf16LittleEndian:
            return {2, 0};
        case kCodePageUtf16BigEndian:
            return {2, 1};
        case kCodePageUtf32LittleEndian:
            return {4, 0};
        case kCodePageUtf32BigEndian:
            return {4, 3};
        default:
            return {};
    }
}

// A vertical tab breaks a line, too. The last line has no end.
std::vector<Line> SplitLines(std::string_view file, int codePage) {
    const Units units = UnitsOf(codePage);
    const auto isAt = [&](size_t at, std::string_view codes) {
        // The place may lie behind the end when the unit after a final CR is looked up; substr
        // would throw there without the limit.
        const std::string_view unit = file.substr(std::min(at, file.size()), units.width);
        if (unit.size() < units.width || codes.find(unit[units.low]) == codes.npos) return false;
        // All other bytes of the unit must be zero. In little-endian UTF-16 the bytes 0D 0A are
        // one character, U+0A0D, and no line end.
        return std::ranges::count(unit, '\0') + 1 == std::ssize(unit);
    };
    std::vector<Line> lines;
    size_t start = 0;
    for (size_t at = 0; at < file.size(); at += units.width) {
        if (!isAt(at, "\r\n\v")) continue;
        const size_t length = isAt(at, "\r") && isAt(at + units.width, "\n") ? 2 * units.width : units.width;
        lines.push_back({file.substr(start, at - start), file.substr(at, length)});
        start = at + length;
        at = start - units.width;
    }
    // Added even when empty, so the result has at least one line, and callers may use end() - 1.
    lines.push_back({file.substr(start), {}});
    return lines;
}

}  // namespace

bool HasMoreThanText(std::string_view file, const TextEncoding& encoding) {
    const std::string end = WideToMultiByte(encoding.codePage, encoding.lineEnd);
    const std::vector<Line> lines = SplitLines(file, encoding.codePage);
    return std::any_of(lines.begin(), lines.end() - 1, [&](const Line& line) { return line.end != end; }) ||
           WideToMultiByte(encoding.codePage, MultiByteToWide(encoding.codePage, file)) != file;
}

std::string WithOriginalLines(std::string_view written, std::string_view original,
                              const TextEncoding& encoding) {
    constexpr ptrdiff_t kMostDeleted = 1000;  // lines at one place, for the search to go on behind them
    const auto textOf = [&](const Line& line) {
        std::u16string text = MultiByteToWide(encoding.codePage, line.text);
        std::ranges::replace(text, u'\uFFFD', u'?');  // as TextEncoding::encode writes it
        return text;
    };
    const std::vector<Line> lines = SplitLines(original, encoding.codePage);
    std::vector<std::u16string> texts;
    std::ranges::transform(lines, std::back_inserter(texts), textOf);

    std::string merged;
    auto next = texts.begin();
    bool isAfterEdit = false;
    for (const Line& line : SplitLines(written, encoding.codePage)) {
        const std::u16string text = textOf(line);
        // An empty line would be found anywhere.
        const ptrdiff_t reach = !text.empty() ? kMostDeleted : isAfterEdit ? 2 : 1;
        // An edited line leaves `next` where it was, so an empty line after it may match one place
        // further on. With "a", "", "c" changed to "x", "", "c", the empty line is found behind
        // "a".
        const auto end = next + std::min(texts.end() - next, reach), found = std::find(next, end, text);
        isAfterEdit = found == end;
        // Lines added behind the original's end use its last line, which has no line end, so they
        // keep the written one.
        const auto place = std::min(isAfterEdit ? next : found, texts.end() - 1);
        const Line& old = lines[static_cast<size_t>(place - texts.begin())];
        merged += isAfterEdit ? line.text : old.text;
        if (!line.end.empty()) merged += old.end.empty() ? line.end : old.end;
        // Moves only on a match, which also passes over deleted lines: if "a", "b", "c" became
        // "a", "c", finding "c" skips "b".
        if (!isAfterEdit) next = found + 1;
    }
    return merged;
}

}  // namespace kx
