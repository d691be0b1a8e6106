/*
 * Turns a page's display list into lines of words, rules, pictures and grounds. Collector walks
 * the list in drawing order and descends into groups; it drops double strikes and shadows from the
 * text runs, converts their glyphs to line coordinates, and place() appends them to the last line
 * or opens a new one. The last run, its word gaps and the flags for an ended word carry over from
 * one run to the next, so the order matters. CollectContent() then makes two passes over the
 * finished lines: one puts small raised or lowered signs into their line, the next joins the cells
 * of a row.
 */
#include "engine/pdf4/text/words_lines.h"

#include <cmath>
#include <unordered_map>

#include "engine/common/text/characters.h"
#include "engine/pdf4/items/group_item.h"
#include "engine/pdf4/items/path_item.h"

namespace kx::pdf {

namespace {

// Keeps products such as 4 * size well within 32 bits.
constexpr int32_t kLargestSize = 1 << 16;
constexpr double kDoubleStrike = 2;  // text that is drawn twice within this distance only simulates bold

// Besides the plain and no-break spaces, this takes the Unicode spaces from U+2000 to the
// zero-width U+200B, and the ideographic space U+3000.
bool IsSpace(char32_t c) { return IsSpaceOrNbspCode(c) || (c >= 0x2000 && c <= 0x200B) || c == 0x3000; }

// Compares only the first character and the frame. Both runs need at least one glyph, which
// addTextRun() checks first.
bool Repeats(const PdfTextRunItem& run, const PdfTextRunItem& last) {
    const auto isNear = [](double a, double b) { return std::fabs(a - b) <= kDoubleStrike; };
    return run.glyphs().front().unicode == last.glyphs().front().unicode &&
           isNear(run.box.left, last.box.left) && isNear(run.box.top, last.box.top) &&
           isNear(run.box.width(), last.box.width()) && isNear(run.box.height(), last.box.height());
}

// Text on its own shadow.
bool LiesOver(const PdfTextRunItem& run, const PdfTextRunItem& last) {
    // At size 80 the copy may be off by 10 in x, in y and in width. A run of one glyph does not
    // count.
    const double widest = run.binding().size / 8;
    const CanvasPoint place = run.glyphs().front().pen, below = last.glyphs().front().pen;
    return run.glyphs().size() > 1 && std::fabs(place.x - below.x) <= widest &&
           std::fabs(place.y - below.y) <= widest &&
           std::fabs(run.box.width() - last.box.width()) <= widest &&
           std::ranges::equal(run.glyphs(), last.glyphs(), {}, &RunGlyph::unicode, &RunGlyph::unicode);
}

// The advance has to exceed 4, because narrower glyphs can stand within 2 units of each other
// without being a double strike.
bool Repeats(const RunGlyph& glyph, const RunGlyph& last) {
    return glyph.shape == last.shape && glyph.unicode == last.unicode && glyph.advance > 2 * kDoubleStrike &&
           std::hypot(glyph.pen.x - last.pen.x, glyph.pen.y - last.pen.y) <= kDoubleStrike;
}

// The way from pen to pen, measured along the writing direction, less the advance of the glyph
// before. With pens at 100 and 130 and an advance of 25 the gap is 5; it is negative where glyphs
// overlap. The index must be at least 1.
double GapBefore(const PdfTextRunItem& run, size_t index) {
    const RunGlyph &glyph = run.glyphs()[index], &last = run.glyphs()[index - 1];
    const CanvasPoint forward = run.binding().forward();
    return (glyph.pen.x - last.pen.x) * forward.x + (glyph.pen.y - last.pen.y) * forward.y - last.advance;
}

// Which gaps between the glyphs of a run separate words.
enum class WordGaps : uint8_t {
    // The order matters: the least gap shrinks from one value to the next, and leastGapBefore()
    // uses std::max to raise `none` to `wide`.
    none,    // it is spaced out, or is all Chinese or Japanese
    wide,    // ordinary ones
    narrow,  // those of tightly set text too
};

// A short run does not tell how tightly it is set, but the one before it may.
WordGaps WordGapsOf(const PdfTextRunItem& run, double size, WordGaps before) {
    constexpr size_t kLongestUsualWord = 7, kLettersThatTell = 4;
    constexpr double kEven = 1.3;

    const size_t count = run.glyphs().size();
    size_t spaces = 0, letters = 0, cjk = 0, smallGaps = 0;
    // A run of one glyph has no gaps and keeps these values, so the tests below must work with
    // them.
    double largestGap = 0, smallestGap = size;
    for (size_t i = 0; i < count; ++i) {
        spaces += IsSpace(run.glyphs()[i].unicode);
        letters += run.glyphs()[i].unicode >= 'A' && !IsSpace(run.glyphs()[i].unicode);
        cjk += IsIdeograph(run.glyphs()[i].unicode);
        if (i == 0) continue;
        const double gap = GapBefore(run, i);
        largestGap = std::max(largestGap, gap);
        smallestGap = std::min(smallestGap, gap);
        smallGaps += gap < size / 8;
    }
    // An integer division: 8 glyphs without a space lack spaces, 7 do not; with 2 spaces it takes
    // 16 glyphs.
    const bool lacksSpaces = count / std::max<size_t>(spaces, 1) > kLongestUsualWord;
    // Of the 8 gaps between 9 glyphs, at least 7 have to be below an eighth of the size.
    const bool isCompact = smallGaps > 2 * count / 3;
    // Figures and dots stand apart by themselves, unless they go with a word.
    const bool isSpacedOut = letters >= kLettersThatTell && 3 * (letters + spaces) >= 2 * count &&
                             smallestGap > size / 8 && largestGap < std::min(smallestGap * kEven, size / 2);
    // At size 80, letters with gaps from 12 to 15 are spaced out: 12 is more than 10, and 15 is
    // less than 12 * 1.3 = 15.6. An ordinary threshold of 16 would be close to splitting them, so
    // only a gap of 40 counts.
    if (cjk == count || isSpacedOut) return WordGaps::none;
    // Without spaces, the gaps alone have to show the words, so tight text gets the smallest
    // threshold.
    if (lacksSpaces) return isCompact || largestGap <= size / 5 + 1 ? WordGaps::narrow : WordGaps::wide;
    // Here the run has enough spaces to mark its words, and gaps only add to them.
    if (spaces > 0) return isCompact ? WordGaps::wide : WordGaps::none;
    // What is left are runs of up to 7 glyphs without a space, which take over `narrow` from the
    // run before.
    return before == WordGaps::narrow ? WordGaps::narrow : WordGaps::wide;
}

// At size 70 the least gaps are 35, 14 and 10.
double LeastWordGap(WordGaps gaps, double size) {
    switch (gaps) {
        case WordGaps::none:
            return size / 2;
        case WordGaps::wide:
            return size / 5;
        case WordGaps::narrow:
            break;
    }
    return size / 7;
}

class Collector {
public:
    explicit Collector(PixelSize pageSize) : m_page{0, 0, pageSize.width, pageSize.height} {
        content.width = pageSize.width;
    }

    void add(const DisplayList& items) { add(items, {}); }

    PageContent content;

private:
    struct Surroundings {
        bool areGroup = false;
        double opacity = 1;
    };

    void add(const DisplayList& items, const Surroundings& around);
    void addGround(const PdfDisplayItem& item, double opacity);
    void addTextRun(const PdfTextRunItem& run);
    void showInstead(const PdfTextRunItem& run, const PdfTextRunItem& shadow);
    double leastGapBefore(int32_t size, int32_t baseline) const;
    bool continuesLine(const PdfTextChar& next) const;
    void place(const PdfTextChar& next, int32_t size, int32_t baseline, double wordGap);
    void addPathItem(const PdfPathItem& path);

    Box m_page;
    int32_t m_sequence = 0;
    // The last run that was not skipped as a repetition. Pictures, paths and group borders in
    // between do not reset it.
    const PdfTextRunItem* m_lastRun = nullptr;
    WordGaps m_wordGaps = WordGaps::wide;  // of that run
    bool m_wordHasEnded = true;
    bool m_followsSpace = false;
    // Keyed by the exact y0 of a rule, and the next map by x0. The pointers lead into
    // content.rules, a deque, whose elements stay where they are when more are added at the end.
    std::unordered_map<int32_t, PdfRule*> m_lastInRow;
    std::unordered_map<int32_t, PdfRule*> m_lastInColumn;
};

// What is painted through a mask is a shadow rather than a ground.
double OpacityOf(const PdfDisplayItem& item) { return item.clip.softMask ? 0 : (item.colour >> 24) / 255.0; }

void Collector::add(const DisplayList& items, const Surroundings& around) {
    for (const auto& item : items) {
        const double opacity = around.opacity * OpacityOf(*item);
        // Text is collected whatever its opacity, which matters only for grounds.
        if (const auto* run = item->as<PdfTextRunItem>()) {
            addTextRun(*run);
            continue;
        }
        if (const auto* group = item->as<PdfGroupItem>()) {
            // Opacities multiply on the way down. Paths in a group can become grounds, but not
            // rules, while pictures and text are collected as anywhere else.
            add(group->children(), {.areGroup = true, .opacity = opacity});
            continue;
        }
        // Has to come before the picture or path takes its number: the ground uses the current
        // number without using it up, so a line that is begun later never has a lower one.
        addGround(*item, opacity);
        if (item->kind() == PdfDisplayItem::Kind::picture)
            content.images.push_back({Box::from(item->box), m_sequence++, item.get()});
        else if (const auto* path = item->as<PdfPathItem>(); path && !around.areGroup)
            addPathItem(*path);
    }
}

void Collector::addGround(const PdfDisplayItem& item, double opacity) {
    constexpr int32_t kLeastSide = 15;

    const auto* const path = item.as<PdfPathItem>();
    const Box box = Box::from(item.box);
    // Skips what is invisible or masked, outlines, and anything too narrow to lie behind text.
    if (opacity == 0 || (path && path->isStroked()) || std::min(box.width(), box.height()) < kLeastSide)
        return;
    PdfGround ground{.box = box, .sequence = m_sequence};
    // The opacity of the groups goes into the top byte: alpha 0x80 within a group of alpha 0x80
    // gives 64.25, rounded to 0x40.
    if (path && !path->isShaded())
        ground.colour = (item.colour & ~kOpaque) | uint32_t(ToInt(std::round(opacity * 255))) << 24;
    content.grounds.push_back(ground);
}

void Collector::addTextRun(const PdfTextRunItem& run) {
    // A repeated run does not become the last run, so a third copy is again compared with the
    // first.
    if (run.glyphs().empty() || (m_lastRun && Repeats(run, *m_lastRun))) return;
    const PdfTextRunItem* const under = std::exchange(m_lastRun, &run);
    // The upper run takes over the characters of its shadow; adding its glyphs as well would
    // double the text.
    if (under && LiesOver(run, *under)) return showInstead(run, *under);
    const PdfFontBinding& binding = run.binding();
    const int32_t size = std::clamp(ToInt(binding.size), 1, kLargestSize);
    // The extent is 4/3 of the size high. At size 90 that is 90 above and 30 below the baseline,
    // or 60 on both sides of the pen in vertical text.
    const double above = binding.isVertical ? size * 2.0 / 3 : size, below = size * 4.0 / 3 - above;
    // Glyph pens are in page coordinates; the opposite direction turns them into line coordinates,
    // and `toPage` turns the finished extent back.
    const CanvasMatrix toPage = LineToPage(binding.direction), toLine = LineToPage(-binding.direction);
    m_wordGaps = WordGapsOf(run, size, m_wordGaps);
    const RunGlyph* last = nullptr;
    for (const RunGlyph& glyph : run.glyphs()) {
        // `last` stays at the glyph that was kept, so a row of copies cannot creep away from it in
        // small steps.
        if (last && Repeats(glyph, *last)) continue;
        const bool isFirst = std::exchange(last, &glyph) == nullptr;
        const CanvasPoint pen = toLine.map(glyph.pen);
        const CanvasRect extent{pen.x, pen.y - above, pen.x + glyph.advance, pen.y + below};
        const PdfTextChar next{.extent = Box::from(extent),
                               .box = Box::from(toPage.mapRect(extent)),
                               .run = &run,
                               .glyph = &glyph};
        // Symbol fonts have glyphs at the codes of control characters.
        const bool isBlank = glyph.unicode < ' ' ? !glyph.shape : IsSpace(glyph.unicode);
        // A glyph off the page counts as a space, so that the letters before and after it do not
        // become one word.
        if (isBlank || !next.box.inflated(1).overlaps(m_page))
            m_wordHasEnded = m_followsSpace = true;
        else
            place(next, size, ToInt(pen.y),
                  isFirst ? leastGapBefore(size, ToInt(pen.y)) : LeastWordGap(m_wordGaps, size));
    }
}

void Collector::showInstead(const PdfTextRunItem& run, const PdfTextRunItem& shadow) {
    if (content.lines.empty()) return;
    // The shadow was the last run, so the search is limited to the last line. Extents and boxes
    // stay those of the shadow.
    for (PdfTextWord& word : content.lines.back().words) {
        for (PdfTextChar& c : word.chars) {
            if (c.run != &shadow) continue;
            // The glyph has the same index in both runs, as LiesOver() has found their characters
            // equal one by one.
            c.glyph = &run.glyphs()[c.glyph - shadow.glyphs().data()];
            c.run = &run;
        }
    }
}

// Between two runs all gaps count. In small capitals, the space has the size of the small letters.
double Collector::leastGapBefore(int32_t size, int32_t baseline) const {
    const PdfTextLine* const line = content.lines.empty() ? nullptr : &content.lines.back();
    // After small letters of size 60, a run of size 80 on the same baseline starts a new word at a
    // gap of 60 / 5 = 12 and not only at 16.
    if (line && std::abs(line->baseline - baseline) <= 1) size = std::min(size, line->words.back().size);
    return LeastWordGap(std::max(m_wordGaps, WordGaps::wide), size);
}

bool Collector::continuesLine(const PdfTextChar& next) const {
    if (content.lines.empty()) return false;
    const PdfTextLine& line = content.lines.back();
    const Box& box = next.extent;
    const Box& last = line.words.back().chars.back().extent;
    // Arabic and Hebrew text may be drawn from the right.
    const int32_t step = IsRightToLeft(next.unicode()) ? line.size : 0;
    // A sign that still touches the last character, such as an accent, does not go back.
    // Right-to-left letters may stand up to one size further left.
    const bool goesBack = box.x1 < line.extent.x1 && box.x1 < last.x0 - step;
    // Columns may be written row by row.
    const int32_t gap = IsRightToLeft(next.unicode()) ? line.extent.x0 - box.x1 : box.x0 - line.extent.x1;
    // At size 80 a gap of 120 still continues the line and 121 does not. JoinCellsOfRows() may
    // join the parts again later.
    const bool isInNextColumn = !line.isVertical && 2 * gap > 3 * line.size;
    // A single first character of height 200 stays by itself before text of height 90.
    const bool isInitial =
        line.words.size() == 1 && line.words[0].chars.size() == 1 && last.height() > 2 * box.height();
    // Closely spaced lines overlap, so the middle of one has to be within the other.
    const auto holdsMiddle = [](const Box& a, const Box& b) {
        return a.y0 < b.centre().y && b.centre().y < a.y1;
    };
    // Extents can only be compared within one direction. The middle is tested both ways, so that a
    // small sign can follow a large letter and a large letter a small sign.
    return line.direction == next.run->binding().direction &&
           line.isVertical == next.run->binding().isVertical &&
           (holdsMiddle(line.extent, box) || holdsMiddle(box, last)) && !goesBack && !isInNextColumn &&
           !isInitial;
}

void Collector::place(const PdfTextChar& next, int32_t size, int32_t baseline, double wordGap) {
    if (!continuesLine(next)) {
        const PdfFontBinding& binding = next.run->binding();
        content.lines.push_back(
            {next.extent, m_sequence++, baseline, size, binding.direction, binding.isVertical});
        // The new line has no words yet. The flag makes the code below add one before anything
        // asks for the last word.
        m_wordHasEnded = true;
    }
    PdfTextLine& line = content.lines.back();
    // The larger distance of the two sides, so that it works for a character to the right or left
    // of the word; it is negative if they overlap.
    const auto gapAfter = [&](const Box& word) {
        return std::max(next.extent.x0 - word.x1, word.x0 - next.extent.x1);
    };
    if (m_wordHasEnded || gapAfter(line.words.back().extent) >= wordGap)
        line.words.push_back({next.extent, size, m_followsSpace});
    m_wordHasEnded = m_followsSpace = false;
    line.words.back().chars.push_back(next);
    line.words.back().extent.unite(next.extent);
    line.extent.unite(next.extent);
}

void Collector::addPathItem(const PdfPathItem& path) {
    constexpr int32_t kThickest = 29, kSlenderness = 35;  // its thickness in percent of its length
    constexpr int32_t kLargestBreak = 30;

    const Box box = Box::from(path.box);
    // With integer division, 10 by 30 gives 33 and is a rule, while 10 by 28 gives 35 and is an
    // area. A height or width of 0 counts as 1.
    const auto isRule = [&](int32_t thickness, int32_t length) {
        return thickness <= kThickest && 100 * std::max(thickness, 1) / std::max(length, 1) < kSlenderness;
    };
    PdfRule rule{.box = box, .items = {&path}};
    PdfRule** last = nullptr;
    bool extendsLast = false;
    if (isRule(box.height(), box.width())) {
        rule.shape = PdfRule::Shape::horizontal;
        // A row that is seen for the first time gets a null pointer here, which the next test
        // checks.
        last = &m_lastInRow[box.y0];
        // If the last rule ends at 500, a piece that starts at 530 still extends it and one at 531
        // does not; nor does one that ends at 470 or before.
        extendsLast =
            *last && box.x0 <= (*last)->box.x1 + kLargestBreak && box.x1 > (*last)->box.x1 - kLargestBreak;
    } else if (isRule(box.width(), box.height())) {
        rule.shape = PdfRule::Shape::vertical;
        last = &m_lastInColumn[box.x0];
        extendsLast =
            *last && box.y0 <= (*last)->box.y1 + kLargestBreak && box.y1 > (*last)->box.y1 - kLargestBreak;
    }
    if (extendsLast) {
        (*last)->box.unite(box);
        (*last)->items.push_back(&path);
        // A piece uses up no number: the rule keeps that of its first path.
        return;
    }
    rule.sequence = m_sequence++;
    content.rules.push_back(std::move(rule));
    // Later pieces are compared only with the newest rule of their row or column.
    if (last) *last = &content.rules.back();
}

// Tells lines of text from the cells of a table by how many words begin at the same place across the page.
class TextColumns {
public:
    // Copies what it needs, so the lines may be joined and erased afterwards.
    explicit TextColumns(const std::list<PdfTextLine>& lines) {
        for (const PdfTextLine& line : lines) m_starts.push_back({line.extent.x0, line.words.size()});
        std::ranges::sort(m_starts, {}, &Start::x);
        // One entry more than there are starts, so that the end of a range can be looked up too.
        m_wordsBefore.push_back(0);
        for (const Start& start : m_starts) m_wordsBefore.push_back(m_wordsBefore.back() + start.words);
    }

    bool contain(const PdfTextLine& line) const {
        constexpr int32_t kSlack = 10;
        constexpr size_t kLeastLines = 4, kLeastWords = 5;  // in a line
        const auto first = std::ranges::lower_bound(m_starts, line.extent.x0 - kSlack, {}, &Start::x);
        const auto end = std::ranges::upper_bound(m_starts, line.extent.x0 + kSlack, {}, &Start::x);
        const auto lines = static_cast<size_t>(end - first);
        // The difference of two running totals gives the words of all lines in the range.
        const size_t words = m_wordsBefore[end - m_starts.begin()] - m_wordsBefore[first - m_starts.begin()];
        // Four lines with 6, 5, 7 and 2 words have 20 and just pass, so a short last line does no
        // harm.
        return lines >= kLeastLines && words >= kLeastWords * lines;
    }

private:
    struct Start {
        int32_t x;
        size_t words;
    };
    std::vector<Start> m_starts;
    std::vector<size_t> m_wordsBefore;  // each of them
};

// The number of a heading, the sign of an item, or a large initial.
bool IsLabel(const PdfTextLine& line) {
    // "7", "A" and "2.1" are labels; "a)" is not, as it has two characters and one is a letter.
    const std::vector<PdfTextChar>& first = line.words.front().chars;
    return line.words.size() == 1 &&
           (first.size() == 1 ||
            std::ranges::none_of(first, [](const PdfTextChar& c) { return IsAsciiLetter(c.unicode()); }));
}

// Columns of text that were written row by row stay apart, while the cells of a row are one line.
void JoinCellsOfRows(std::list<PdfTextLine>& lines) {
    const TextColumns columns(lines);
    auto line = lines.begin();
    bool wasText = false, wasLabel = false;  // the cell before
    // The first cell meets itself as `line`, is not level by definition, and so opens the first
    // row.
    for (auto cell = line; cell != lines.end();) {
        const bool followsLabel = std::exchange(wasLabel, IsLabel(*cell));
        const bool followsText = std::exchange(wasText, columns.contain(*cell));
        // A label joins what follows even in a column of text, so "2.1" stays with its heading.
        const bool isApart = !followsLabel && (followsText || wasText);
        const bool isLevel = cell != line && cell->direction == line->direction && !cell->isVertical &&
                             std::abs(cell->baseline - line->baseline) <= 1 &&
                             !cell->extent.overlapsAcross(line->extent);
        if (isApart || !isLevel) {
            line = cell++;
            continue;
        }
        // The row keeps the number, baseline and size of its first cell, and takes the words in
        // drawing order.
        line->extent.unite(cell->extent);
        std::ranges::move(cell->words, std::back_inserter(line->words));
        cell = lines.erase(cell);
    }
}

// Whether these are small raised or lowered signs for which the other line has left gaps.
bool AreScriptsOf(const PdfTextLine& signs, const PdfTextLine& line) {
    constexpr int32_t kSlack = 3;
    const auto hasGap = [&](const PdfTextWord& sign) {
        const Box place{sign.extent.x0 + kSlack, sign.extent.y0, sign.extent.x1 - kSlack, sign.extent.y1};
        return std::ranges::none_of(line.words,
                                    [&](const PdfTextWord& word) { return word.extent.overlapsAcross(place); });
    };
    // Beside a line of size 80, signs may have a size of up to 60 and a baseline up to 40 away.
    // Each of their words needs a gap of its own.
    return signs.direction == line.direction && !signs.isVertical && !line.isVertical &&
           4 * signs.size <= 3 * line.size && 2 * std::abs(signs.baseline - line.baseline) <= line.size &&
           signs.extent.x0 > line.extent.x0 && signs.extent.x1 <= line.extent.x1 + line.size &&
           std::ranges::all_of(signs.words, hasGap);
}

// Some programs draw the small signs of a line once they are done with its letters.
void PutScriptsInPlace(std::list<PdfTextLine>& lines) {
    if (lines.empty()) return;
    // Signs are compared only with the line just before them in the list. That line stays current
    // after a match, so it can take in several groups of signs.
    for (auto line = lines.begin(), signs = std::next(line); signs != lines.end();) {
        if (!AreScriptsOf(*signs, *line)) {
            line = signs++;
            continue;
        }
        for (PdfTextWord& sign : signs->words) {
            const auto isBehind = [&](const PdfTextWord& word) { return word.extent.x0 > sign.extent.x0; };
            // Only the width grows; raised signs do not make the line taller.
            line->extent.unite({sign.extent.x0, line->extent.y0, sign.extent.x1, line->extent.y1});
            line->words.insert(std::ranges::find_if(line->words, isBehind), std::move(sign));
        }
        signs = lines.erase(signs);
    }
}

}  // namespace

PageContent CollectContent(const DisplayList& items, PixelSize pageSize) {
    Collector collector(pageSize);
    collector.add(items);
    // Goes first, because signs between two cells in the list would keep JoinCellsOfRows() from
    // seeing the cells as neighbours.
    PutScriptsInPlace(collector.content.lines);
    JoinCellsOfRows(collector.content.lines);
    // A member of a local object is not moved by itself on return; without std::move everything
    // would be copied.
    return std::move(collector.content);
}

}  // namespace kx::pdf
