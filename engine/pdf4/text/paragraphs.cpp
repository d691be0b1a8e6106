/*
 * Turns the loose lines of a page into chains, one for a paragraph, linked through `before` and
 * `after`. ChainParagraphs first merges pieces that stand side by side and removes the emptied
 * lines, then joins words, links lines that are mutual neighbours, and from there on only cuts
 * links. The links and the sorted index hold addresses of list elements, so no line may be erased
 * once it is linked. A cut clears both ends of a link, which keeps `after->before` pointing back
 * at the line.
 */
#include "engine/pdf4/text/paragraphs.h"

#include <iterator>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/common/task/task.h"
#include "engine/common/text/characters.h"

namespace kx::pdf {

namespace {

using Lines = std::list<PdfTextLine>;

// The lines of a page sorted by their tops, to find those near a height quickly.
class LinesByTop {
public:
    // The tops are copied and do not follow later changes of an extent, so a new index is needed
    // after lines were merged.
    explicit LinesByTop(Lines& lines) {
        for (PdfTextLine& line : lines) {
            m_entries.push_back({line.extent.y0, &line});
            m_tallest = std::max(m_tallest, line.extent.height());
        }
        std::ranges::stable_sort(m_entries, {}, &Entry::top);
    }

    int32_t tallest() const { return m_tallest; }

    // Calls `visit` with the other lines of the same direction whose tops were between `first` and `last`.
    template <typename Visit>
    void near(const PdfTextLine& line, int32_t first, int32_t last, Visit visit) const {
        for (auto entry = std::ranges::lower_bound(m_entries, first, {}, &Entry::top);
             entry != m_entries.end() && entry->top <= last; ++entry) {
            PdfTextLine& other = *entry->line;
            if (&other != &line && !other.words.empty() && other.direction == line.direction &&
                other.isVertical == line.isVertical)
                visit(other);
        }
    }

private:
    struct Entry {
        int32_t top;
        PdfTextLine* line;
    };
    std::vector<Entry> m_entries;
    int32_t m_tallest = 0;
};

// ---- Fragments

bool IsDropCapital(const PdfTextLine& left, const PdfTextLine& right) {
    const char32_t first = left.firstChar().unicode();
    return left.extent.height() > right.extent.height() * 3 / 2 && left.words.size() == 1 &&
           left.words[0].chars.size() == 1 && first >= 'A' && first <= 'Z';
}

// The nearest line that begins where this one ends, at the same height.
PdfTextLine* ContinuationOf(const PdfTextLine& line, const LinesByTop& index) {
    constexpr int32_t kOverlap = 20;
    PdfTextLine* nearest = nullptr;
    index.near(line, line.extent.y0 - index.tallest(), line.extent.y1, [&](PdfTextLine& other) {
        const int32_t gap = other.extent.x0 - line.extent.x1;
        const int32_t shared =
            std::min(other.extent.y1, line.extent.y1) - std::max(other.extent.y0, line.extent.y0);
        // Half of the smaller height has to be shared: lines at 100 to 110 and 104 to 112 share 6
        // of 8, so they are level.
        const bool isLevel = 2 * shared >= std::min(other.extent.height(), line.extent.height());
        if (isLevel && gap >= -kOverlap && gap <= line.size && other.extent.x0 >= line.extent.x0 &&
            (!nearest || other.extent.x0 < nearest->extent.x0))
            nearest = &other;
    });
    return nearest;
}

void MergeFragments(Lines& lines) {
    constexpr int32_t kSureGap = 29;  // a wider one may separate two columns
    constexpr int32_t kSlack = 10;

    const LinesByTop index(lines);
    for (auto line = lines.begin(); line != lines.end(); ++line) {
        // Repeats because the grown line may reach a further fragment. It ends since a merged
        // fragment has no words left, and the index passes over such lines.
        while (PdfTextLine* rest =
                   line->words.empty() || line->isVertical ? nullptr : ContinuationOf(*line, index)) {
            const auto next = std::find_if(std::next(line), lines.end(),
                                           [](const PdfTextLine& l) { return !l.words.empty(); });
            // Tells a wide gap within a line from one between columns: if the next line in the
            // list is nearer in sequence than the fragment, the two pieces were not drawn in one
            // go.
            const bool isDrawnApart = next == lines.end() ? line->sequence - rest->sequence > 1
                                                          : next->sequence - line->sequence <
                                                                std::abs(rest->sequence - line->sequence);
            // The first line of a cell of which this is the next one.
            const bool isFromCell = next != lines.end() && &*next != rest &&
                                    std::abs(next->extent.x0 - rest->extent.x0) <= kSlack;
            if ((rest->extent.x0 - line->extent.x1 > kSureGap && isDrawnApart) || isFromCell ||
                IsDropCapital(*line, *rest))
                break;
            line->extent.unite(rest->extent);
            std::ranges::move(std::exchange(rest->words, {}), std::back_inserter(line->words));
        }
    }
    lines.remove_if([](const PdfTextLine& line) { return line.words.empty(); });
}

void JoinWords(PdfTextLine& line) {
    std::vector<PdfTextWord> joined;
    for (PdfTextWord& word : line.words) {
        PdfTextWord* const last = joined.empty() ? nullptr : &joined.back();
        // A seventh of the size is tolerated, so 2 units at size 14. A negative gap, where the
        // words overlap, passes as well.
        const auto isSlight = [&](int32_t distance) { return distance <= last->size / 7; };
        if (last && !word.followsSpace && word.extent.x0 >= last->extent.x0 &&
            isSlight(word.extent.x0 - last->extent.x1) && isSlight(std::abs(word.size - last->size)) &&
            isSlight(std::abs(word.extent.y1 - last->extent.y1))) {
            last->extent.unite(word.extent);
            last->chars.insert(last->chars.end(), word.chars.begin(), word.chars.end());
        } else {
            joined.push_back(std::move(word));
        }
    }
    line.words = std::move(joined);
}

// ---- Paragraphs

void CutAfter(PdfTextLine& line) {
    if (line.after) std::exchange(line.after, nullptr)->before = nullptr;
}

// Two lines are linked when each is the other's nearest neighbour.
void LinkNeighbours(Lines& lines) {
    constexpr int32_t kDoubleSpacing = 150;  // of ordinary text

    const LinesByTop index(lines);
    for (PdfTextLine& line : lines) {
        const int32_t top = line.extent.y0;
        // Tops come in ascending order, so the first line at or below this top is the nearest one
        // after it, while `before` keeps being replaced by a lower line.
        index.near(line, top - kDoubleSpacing, top + kDoubleSpacing, [&](PdfTextLine& other) {
            if (!other.extent.overlapsAcross(line.extent)) return;
            if (other.extent.y0 < top && (!line.before || other.extent.y0 > line.before->extent.y0))
                line.before = &other;
            if (other.extent.y0 >= top && !line.after) line.after = &other;
        });
    }
    // A heading over two columns can be the nearest line above both, but it has one `after`, so
    // the other column loses its `before` here. The second loop then drops an `after` that is not
    // returned.
    for (PdfTextLine& line : lines)
        if (line.before && line.before->after != &line) line.before = nullptr;
    for (PdfTextLine& line : lines)
        if (line.after && line.after->before != &line) line.after = nullptr;
}

void CutAtWiderSpacing(PdfTextLine& line) {
    if (!line.before || !line.after) return;
    const int32_t above = line.extent.y0 - line.before->extent.y0,
                  below = line.after->extent.y0 - line.extent.y0;
    // A quarter more is allowed: with 12 below, 15 above still holds and 16 cuts. Both distances
    // were taken before the first cut, which clears `line.before`.
    if (above > below + below / 4) CutAfter(*line.before);
    if (below > above + above / 4) CutAfter(line);
}

int32_t StepTo(const PdfTextLine& line) { return line.extent.y1 - line.before->extent.y1; }

// A few words are rather a cell or an item, and signs by themselves a table.
bool IsProse(const PdfTextLine& line) {
    constexpr size_t kLeastWords = 4, kLeastLettersOfWord = 3;
    size_t letters = 0;
    for (const PdfTextWord& word : line.words)
        letters += static_cast<size_t>(std::ranges::count_if(word.chars, [](const PdfTextChar& c) {
            // Characters from 0xC0 on count as letters, so accented and non-Latin text can be
            // prose too. Five words need 15 letters.
            return IsAsciiLetter(c.unicode()) || c.unicode() >= 0xC0;
        }));
    return line.words.size() >= kLeastWords && letters >= kLeastLettersOfWord * line.words.size();
}

// Whether a line of text was broken only because the column ends there.
bool FillsColumn(const PdfTextLine& line, const Box& column) {
    // Needs a line with an `after`. The line is full if the next word would not have fitted: in a
    // column ending at 400, a line of size 12 that ends at 370 is full before a word 30 wide, as
    // 370 + 30 + 3 passes 400.
    const int32_t nextWord = line.after->words.front().extent.width();
    return 4 * line.extent.width() >= 3 * column.width() &&
           line.extent.x1 + nextWord + line.size / 4 >= column.x1 && IsProse(line);
}

// The lines of text that is set with wide spacing, such as an essay in double spacing, but for the first of
// each paragraph. `first` begins a chain of neighbours.
void FindSpacedOutLines(PdfTextLine& first, std::unordered_set<const PdfTextLine*>& found) {
    constexpr size_t kLeastLines = 3;
    Box column = first.extent;
    for (const PdfTextLine* line = first.after; line; line = line->after) column.unite(line->extent);
    std::vector<const PdfTextLine*> paragraph;
    const auto finish = [&] {
        // The first line is left out so that CutBeforeDistantLine can still end the previous
        // paragraph above it.
        if (paragraph.size() >= kLeastLines) found.insert(paragraph.begin() + 1, paragraph.end());
        paragraph.clear();
    };
    for (const PdfTextLine* line = &first; line; line = line->after) {
        const bool isNear = line->before && StepTo(*line) <= 2 * line->extent.height();
        // From the third line on, steps may differ by a tenth: 26 after 24 goes on, 27 after 24
        // ends the paragraph. Two collected lines guarantee that the line before has a `before` of
        // its own.
        const bool isEven =
            paragraph.size() < 2 || 10 * std::abs(StepTo(*line) - StepTo(*line->before)) <= StepTo(*line);
        if (!paragraph.empty() && !(isNear && isEven && FillsColumn(*line->before, column))) finish();
        paragraph.push_back(line);
    }
    finish();
}

// Ends the paragraph before a line if its distance is much more than its height.
void CutBeforeDistantLine(PdfTextLine& line) {
    constexpr int32_t kSlack = 20, kWidestSpacing = 100;
    if (!line.before) return;
    const PdfTextLine& last = *line.before;
    // The smaller of two steps is used, so one large step after a normal one does not cut unless
    // the tops are over 100 apart. With letters 12 high, the limit for the step is 32.
    const int32_t step = last.before ? std::min(StepTo(line), StepTo(last)) : StepTo(line);
    if (step > line.firstChar().extent.height() + kSlack || line.extent.y0 - last.extent.y0 > kWidestSpacing)
        CutAfter(*line.before);
}

// How many more parentheses it opens than it closes.
int32_t CountOpen(const PdfTextLine& line) {
    int32_t open = 0;
    for (const PdfTextWord& word : line.words)
        for (const PdfTextChar& c : word.chars) open += (c.unicode() == U'(') - (c.unicode() == U')');
    return open;
}

bool StartsListItem(const PdfTextLine& line) {
    // If the line above holds "(see 1 and" and this one begins with "2)", the counts are 1 and -1.
    const bool closesParenthesis = line.before && CountOpen(*line.before) > 0 && CountOpen(line) < 0;
    if (closesParenthesis) return false;  // "2)" is no number then
    std::u32string word;
    for (const PdfTextChar& c : line.words.front().chars) word += c.unicode();
    return isListItemStart(word);
}

bool ConsistsOf(std::u32string_view text, std::u32string_view characters) {
    return !text.empty() && text.find_first_not_of(characters) == text.npos;
}

constexpr std::u32string_view kDigits = U"0123456789";

bool IsLetterOrRoman(std::u32string_view text) {
    return (text.size() == 1 && IsAsciiLetter(text[0])) || ConsistsOf(text, U"ivx") ||
           ConsistsOf(text, U"IVX");
}

}  // namespace

bool isListItemStart(std::u32string_view word) {
    constexpr std::u32string_view kBullets = U"-*>\u2022\x96\x97";
    if (word.empty()) return false;
    if (kBullets.find(word[0]) != kBullets.npos || word == U"o") return true;
    if (word.back() == '.') {
        // Two digits at most, so "12." begins an item, but a year such as "1998." at the start of
        // a line does not.
        const std::u32string_view label = word.substr(0, word.size() - 1);
        if ((label.size() <= 2 && ConsistsOf(label, kDigits)) || IsLetterOrRoman(label)) return true;
    }
    // Accepts "3)", "(3)", "[3]" and, through the last test, "a.)". What follows the closing
    // bracket is ignored, and without one the word is no label.
    const size_t start = word[0] == '[' || word[0] == '(' ? 1 : 0,
                 end = word.find(word[0] == '[' ? ']' : ')');
    if (end == word.npos) return false;
    const std::u32string_view label = word.substr(start, end - start);
    return ConsistsOf(label, kDigits) || IsLetterOrRoman(label) ||
           (label.size() == 2 && IsAsciiLetter(label[0]) && label[1] == '.');
}

void Unchain(PdfTextLine& line) {
    // The lines above and below are not linked to each other, so a paragraph taken apart in its
    // middle falls into three chains.
    if (line.before) CutAfter(*line.before);
    CutAfter(line);
}

void ChainParagraphs(Lines& lines) {
    MergeFragments(lines);
    YieldToNextTask();
    for (PdfTextLine& line : lines) JoinWords(line);
    LinkNeighbours(lines);
    for (PdfTextLine& line : lines) CutAtWiderSpacing(line);
    for (PdfTextLine& line : lines)
        if (line.before && StartsListItem(line)) CutAfter(*line.before);
    // Collected for the whole page before distances are judged, because the cuts in the last loop
    // would shorten the chains that are measured here.
    std::unordered_set<const PdfTextLine*> spacedOut;
    for (PdfTextLine& line : lines)
        if (!line.before && line.after) FindSpacedOutLines(line, spacedOut);
    for (PdfTextLine& line : lines)
        if (!spacedOut.contains(&line)) CutBeforeDistantLine(line);
}

}  // namespace kx::pdf
