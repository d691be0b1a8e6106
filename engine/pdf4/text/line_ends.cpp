#include "engine/pdf4/text/line_ends.h"

#include <algorithm>
#include <set>
#include <span>
#include <string>

#include "engine/common/text/letter_case.h"
#include "engine/pdf4/text/table_rows.h"

namespace kx::pdf {

namespace {

// Chinese and Japanese words have about two signs, and no space between them.
int32_t CountWords(const PdfTextLine& line) {
    int32_t count = 0;
    for (const PdfTextWord& word : line.words)
        count += std::max(1, static_cast<int32_t>(std::ranges::count_if(word.chars, IsIdeograph, &PdfTextChar::unicode)) / 2);
    return count;
}

// Where the lines of a block may begin and end.
struct Column {
    int32_t start;
    int32_t end;
    bool isCentred = false;
};

Column ColumnOf(const PdfTextBlock& block) {
    Column column{block.lines.front()->extent.x0, block.lines.front()->extent.x1};
    int32_t latestStart = column.start;
    for (const PdfTextLine* line : block.lines) {
        column.start = std::min(column.start, line->extent.x0);
        column.end = std::max(column.end, line->extent.x1);
        latestStart = std::max(latestStart, line->extent.x0);
    }
    const auto isInMiddle = [&](const PdfTextLine* line) {
        const int32_t left = line->extent.x0 - column.start, right = column.end - line->extent.x1;
        return std::abs(left - right) <= line->size / 2;
    };
    column.isCentred = latestStart - column.start > block.lines.front()->size &&
                       std::ranges::all_of(block.lines, isInMiddle);
    return column;
}

// Dots that lead to a page number, or a line to write on.
bool HasLeader(const PdfTextLine& line) {
    constexpr int kLeastSigns = 5;
    int signs = 0;
    for (const PdfTextWord& word : line.words) {
        for (const PdfTextChar& c : word.chars) {
            signs = c.unicode() == U'.' || c.unicode() == U'_' ? signs + 1 : 0;
            if (signs == kLeastSigns) return true;
        }
    }
    return false;
}

bool IsSmallLetter(char32_t c) { return c <= UINT16_MAX && ToCapitalLetter(static_cast<char16_t>(c)) != c; }

bool BeginsWithCapital(const PdfTextLine* line) {
    const char32_t first = line->words.front().chars.front().unicode();
    return first <= UINT16_MAX && ToSmallLetter(static_cast<char16_t>(first)) != first;
}

// Running text would have taken the first word of the next line into this one.
bool HasRoomForNext(const PdfTextLine& line, const PdfTextLine& next, const Column& column) {
    const int32_t before = line.extent.x0 - column.start, behind = column.end - line.extent.x1;
    const int32_t room = column.isCentred ? before + behind : line.readsRightToLeft() ? before : behind;
    const PdfTextWord& word = next.words.front();
    const int32_t width = IsIdeograph(word.chars.front().unicode()) ? word.chars.front().extent.width() : word.extent.width();
    // Some programs count letters and do not measure them, so their lines end more or less early.
    const int32_t ragged = BeginsWithCapital(&next) ? 0 : (column.end - column.start) / 12;
    return room > width + std::max(line.size / 4, ragged);
}

void FindKeptEndsOfText(const PdfTextBlock& block) {
    constexpr int32_t kFewWords = 3;  // a column of running text has more in each line

    const Column column = ColumnOf(block);
    const std::span ends = std::span(block.lines).first(block.lines.size() - 1);
    int32_t words = 0, kept = 0;
    for (size_t i = 0; i < ends.size(); ++i) {
        words += CountWords(*ends[i]);
        ends[i]->isEndKept = HasRoomForNext(*ends[i], *block.lines[i + 1], column);
        kept += ends[i]->isEndKept;
        ends[i]->isEndKept |= HasLeader(*ends[i]);
    }
    const auto count = static_cast<int32_t>(ends.size());
    const bool isVerse = kept > 0 && std::ranges::all_of(block.lines, BeginsWithCapital);
    if (words <= kFewWords * count || isVerse) {
        for (PdfTextLine* line : ends) line->isEndKept = true;
    } else if (2 * kept >= count) {
        // One line among short ones is filled by chance; several in a row are a paragraph, if a sentence goes
        // on.
        bool goesOn = false;
        for (size_t i = 0; i < ends.size(); ++i)
            goesOn |= !ends[i]->isEndKept &&
                      IsSmallLetter(block.lines[i + 1]->words.front().chars.front().unicode());
        for (size_t i = 0; i < ends.size(); ++i) {
            const bool followsFilled = i > 0 && !ends[i - 1]->isEndKept;
            const bool isBeforeFilled = i + 1 < ends.size() && !ends[i + 1]->isEndKept;
            if (!goesOn || (!followsFilled && !isBeforeFilled)) ends[i]->isEndKept = true;
        }
    }
}

// A row has a line in each of its cells.
void FindRowEnds(const PdfTextBlock& table) {
    for (size_t i = 0; i + 1 < table.lines.size(); ++i) {
        const Box cell = table.lines[i]->box(), next = table.lines[i + 1]->box();
        table.lines[i]->isEndKept = next.centre().y > cell.y1 || next.centre().y < cell.y0;
    }
}

// ---- Divided words

// The letters and hyphens of a word, without the signs around it.
std::u32string SpellingOf(const PdfTextWord& word) {
    std::u32string letters;
    for (const PdfTextChar& c : word.chars) {
        const char32_t code = c.unicode();
        if (IsHyphen(code))
            letters += U'-';
        else if (IsWordCharacter(code))
            letters += code <= UINT16_MAX ? ToSmallLetter(static_cast<char16_t>(code)) : code;
    }
    return letters;
}

// The words that have a hyphen within a line, such as "well-known".
std::set<std::u32string> FindCompounds(const std::vector<PdfTextBlock>& blocks) {
    std::set<std::u32string> compounds;
    for (const PdfTextBlock& block : blocks) {
        for (const PdfTextLine* line : block.lines) {
            for (const PdfTextWord& word : line->words) {
                const auto isInner = [&](const PdfTextChar& c) {
                    return IsHyphen(c.unicode()) && &c != &word.chars.front() && &c != &word.chars.back();
                };
                if (std::ranges::any_of(word.chars, isInner)) compounds.insert(SpellingOf(word));
            }
        }
    }
    return compounds;
}

// A hyphen at the end of a line belongs to the word if this has it elsewhere on the page, too.
bool DividesWord(const PdfTextLine& line, const PdfTextLine& next, const std::set<std::u32string>& compounds) {
    const PdfTextWord &word = line.words.back(), &rest = next.words.front();
    if (word.chars.size() < 2) return false;
    const char32_t hyphen = word.chars.back().unicode();
    if (hyphen == U'\u00AD') return true;
    return IsHyphen(hyphen) && IsSmallLetter(word.chars.end()[-2].unicode()) &&
           IsSmallLetter(rest.chars.front().unicode()) && !compounds.contains(SpellingOf(word) + SpellingOf(rest));
}

}  // namespace

void FindLineEnds(std::vector<PdfTextBlock>& blocks) {
    const std::set<std::u32string> compounds = FindCompounds(blocks);
    for (const PdfTextBlock& block : blocks) {
        if (block.kind == PdfTextBlock::Kind::text && !IsRowOfCells(block)) FindKeptEndsOfText(block);
        if (block.kind == PdfTextBlock::Kind::table) FindRowEnds(block);
        for (size_t i = 0; i + 1 < block.lines.size(); ++i)
            block.lines[i]->dividesWord = DividesWord(*block.lines[i], *block.lines[i + 1], compounds);
    }
}

}  // namespace kx::pdf
