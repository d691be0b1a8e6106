// The selection functions of PdfTextPage: they convert points and rectangles to text ranges, and back.

#include <cmath>

#include "engine/pdf4/text/text_page.h"

namespace kx::pdf {

namespace {

constexpr int32_t kNone = -1;

double Outside(double value, double low, double high) { return std::max({low - value, value - high, 0.0}); }

// In the axes of lines x runs along the text. Those of upright text are exchanged.
VxPoint InLineAxes(VxPoint point, bool isUpright) { return isUpright ? VxPoint(point.y, point.x) : point; }
Box InLineAxes(const Box& box, bool isUpright) {
    return isUpright ? Box{box.y0, box.x0, box.y1, box.x1} : box;
}

// It is greater across the lines than along them.
double DistanceTo(const Box& box, VxPoint point) {
    // A character 50 units away along the line scores 50 and one 10 units above or below it scores
    // 80, so a point stays with its own line.
    constexpr double kAcrossLines = 8;
    const double dx = Outside(point.x, box.x0, box.x1), dy = Outside(point.y, box.y0, box.y1);
    const double toCentre = std::hypot(double(point.x) - box.centre().x, double(point.y) - box.centre().y);
    return dx + kAcrossLines * dy + toCentre / 1000;
}

struct ShownLine {
    Box reach;  // in its own axes, and as long as the longest line of its paragraph
    bool isUpright = false;
    PdfTextRange places;

    double distanceTo(VxPoint point) const { return DistanceTo(reach, InLineAxes(point, isUpright)); }
    // Whether this line is in the same column, and on the way from the other one to the point.
    bool isBetween(const ShownLine& other, VxPoint point) const {
        // Downwards, this line must have its centre under the other line and begin no lower than
        // the point. From a line at 0 to 10, with the point at 50, a line at 20 to 30 qualifies
        // and one at 60 to 70 does not. Upwards it is mirrored.
        const int32_t y = InLineAxes(point, isUpright).y, centre = reach.centre().y;
        const Box& from = other.reach;
        return isUpright == other.isUpright && reach.overlapsAcross(from) &&
               ((from.y1 < std::min(centre, y) && reach.y0 <= y) ||
                (from.y0 > std::max(centre, y) && reach.y1 >= y));
    }
};

// Only the extent along the text grows, over the lines linked before and after. Across the text it
// stays that of this line.
Box ReachOf(const PdfTextLine& line, bool isUpright) {
    Box reach = InLineAxes(line.box(), isUpright);
    const auto lengthen = [&](const PdfTextLine& other) {
        const Box box = InLineAxes(other.box(), isUpright);
        reach.x0 = std::min(reach.x0, box.x0), reach.x1 = std::max(reach.x1, box.x1);
    };
    for (const PdfTextLine* other = line.before; other; other = other->before) lengthen(*other);
    for (const PdfTextLine* other = line.after; other; other = other->after) lengthen(*other);
    return reach;
}

}  // namespace

std::vector<Box> BoxesOf(std::span<const LineRect> lines) {
    std::vector<Box> boxes;
    for (const LineRect& line : lines) boxes.push_back(line.box);
    return boxes;
}

// The index must be within the text. In reflow there is no box before the first layout, nor for a
// character that it hides.
const Box* PdfTextPage::boxAt(int32_t index, TextSpace space) const {
    const PdfTextChar* c = m_places[index].character;
    if (!c) return nullptr;
    if (space == TextSpace::page) return &c->box;
    return m_reflowed && !c->isHiddenInReflow ? &c->reflowBox : nullptr;
}

// The character with the least `distance(box)`, which is infinite for characters to ignore.
template <typename Distance>
int32_t PdfTextPage::nearest(PdfTextRange places, TextSpace space, Distance distance) const {
    int32_t found = kNone;
    double least = INFINITY;
    for (int32_t index = places.start; index < places.end; ++index) {
        const Box* box = boxAt(index, space);
        if (!box) continue;
        const double value = distance(*box);
        // Strictly less, so the first of equals wins and an infinite distance is not taken.
        if (value < least) {
            least = value;
            found = index;
        }
    }
    return found;
}

// A point beside the end of a line belongs to that line, and one below a column to its last line, even if a
// longer line is nearer.
int32_t PdfTextPage::characterNear(VxPoint point, TextSpace space) const {
    std::vector<ShownLine> lines;
    for (const LineRect& rect : rectsForRange(all(), space)) {
        const PdfTextLine& line = *m_places[rect.places.start].line;
        const bool isUpright = space == TextSpace::page && line.direction % 180 == 90;
        lines.push_back(
            {space == TextSpace::page ? ReachOf(line, isUpright) : rect.box, isUpright, rect.places});
    }
    if (lines.empty()) return kNone;
    // This is a copy, because erasing moves the elements while the test still reads the chosen
    // line.
    ShownLine line;
    do {
        // Say a long line spans x 0 to 300, y 0 to 10, and a short one of another paragraph x 0 to
        // 100, y 12 to 22. For the point (200, 30) the long one wins at first, with about 160
        // against 164. The short one is between it and the point, so the second round takes that.
        line = *std::ranges::min_element(lines, {},
                                         [&](const ShownLine& near) { return near.distanceTo(point); });
        // The chosen line is not between itself and the point, so it goes too and the loop ends.
        std::erase_if(lines, [&](const ShownLine& other) { return !other.isBetween(line, point); });
    } while (!lines.empty());
    const VxPoint place = InLineAxes(point, line.isUpright);
    return nearest(line.places, space,
                   [&](const Box& box) { return DistanceTo(InLineAxes(box, line.isUpright), place); });
}

// Where a drag has passed all text of the page it selects to its end, whatever the order in which it is read.
std::optional<int32_t> PdfTextPage::boundaryBeyondText(VxPoint point) const {
    bool hasText = false, isAnyAhead = false, isAnyBehind = false;
    for (const PdfTextBlock& block : blocks()) {
        for (const PdfTextLine* line : block.lines) {
            if (line->direction != 0) continue;
            const Box& box = line->extent;
            const int32_t below = box.centre().y - point.y;
            const bool isBeside = std::abs(below) <= box.height();
            // A right-to-left line beside the point counts as both ahead and behind, which leaves
            // the choice to the nearest character.
            const bool isBackward = isBeside && line->readsRightToLeft();
            hasText = true;
            isAnyAhead |= isBackward || (isBeside ? box.x1 > point.x : below > 0);
            isAnyBehind |= isBackward || (isBeside ? box.x0 < point.x : below < 0);
        }
    }
    // With text on both sides the point is among the lines. Below all of them everything is
    // behind, and the result is the end of the text.
    if (!hasText || isAnyAhead == isAnyBehind) return {};
    return isAnyAhead ? 0 : all().end;
}

int32_t PdfTextPage::boundaryNear(VxPoint point, TextSpace space) const {
    if (space == TextSpace::page)
        if (const std::optional<int32_t> end = boundaryBeyondText(point)) return *end;
    const int32_t index = characterNear(point, space);
    if (index == kNone) return 0;
    const PdfTextChar& c = *charAt(index);
    const VxPoint centre = boxAt(index, space)->centre();
    const CanvasPoint forward = space == TextSpace::page ? c.run->binding().forward() : CanvasPoint{1, 0};
    const bool isBeyond =
        (double(point.x) - centre.x) * forward.x + (double(point.y) - centre.y) * forward.y > 0;
    // Right-to-left text turns the choice round: to the left of the centre of character 5, where
    // forward is to the right, the caret is at 6.
    return isBeyond != IsRightToLeft(c.unicode()) ? index + 1 : index;
}

PdfTextRange PdfTextPage::rangeFromPoints(VxPoint from, VxPoint to, TextSpace space) const {
    const auto [start, end] = std::minmax({boundaryNear(from, space), boundaryNear(to, space)});
    return trimmed({start, end});
}

PdfTextRange PdfTextPage::trimmed(PdfTextRange range) const {
    // The clamp comes first because charAt does not check its index.
    range = {std::max(range.start, 0), std::min(range.end, all().end)};
    while (!range.isEmpty() && !charAt(range.start)) ++range.start;
    while (!range.isEmpty() && !charAt(range.end - 1)) --range.end;
    return range.isEmpty() ? PdfTextRange{} : range;
}

PdfTextRange PdfTextPage::wordAt(VxPoint point, TextSpace space) const {
    const int32_t index = characterNear(point, space);
    if (index == kNone) return {};
    // The nearest character is kept even if it is not of a word: at the comma of "cat, dog" the
    // range grows back to "cat,".
    PdfTextRange range{index, index + 1};
    const auto isOfWord = [&](int32_t at) { return IsWordCharacter(m_text[at]) || isJoint(at, space); };
    while (range.start > 0 && isOfWord(range.start - 1)) --range.start;
    while (range.end < all().end && isOfWord(range.end)) ++range.end;
    return range;
}

PdfTextRange PdfTextPage::rangeInRect(const Box& rect) const {
    PdfTextRange range;
    for (int32_t index = 0; index < all().end; ++index) {
        // Once something is found, another line ends the search, so the result is from the first
        // matching line in reading order.
        if (!range.isEmpty() && m_places[index].line != m_places[range.start].line) break;
        if (!charAt(index) || !rect.contains(charAt(index)->box.centre())) continue;
        range = {range.isEmpty() ? index : range.start, index + 1};
    }
    return range;
}

template <typename IsSelected>
std::vector<LineRect> PdfTextPage::rectsOf(PdfTextRange range, TextSpace space, IsSelected isSelected) const {
    std::vector<LineRect> rects;
    int32_t last = kNone;
    for (int32_t index = std::max(range.start, 0); index < std::min(range.end, all().end); ++index) {
        const Box* box = boxAt(index, space);
        // A space has no box and leaves `last` alone, so the words of a line share one rectangle.
        // A character that is not selected ends it.
        if (!box) continue;
        if (!isSelected(*charAt(index))) {
            last = kNone;
            continue;
        }
        const auto isOnLastLine = [&] {
            // On the page the line record decides. A reflow breaks lines anew, so there the centre
            // must be within the height of the rectangle, and the gap at most about four character
            // heights.
            if (space == TextSpace::page) return m_places[index].line == m_places[last].line;
            const Box& line = rects.back().box;
            return box->centre().y > line.y0 && box->centre().y < line.y1 &&
                   line.inflated(4 * box->height()).overlapsAcross(*box);
        };
        // The test for kNone comes first, as isOnLastLine reads the last place and the last
        // rectangle.
        if (last == kNone || !isOnLastLine())
            rects.push_back({*box, space == TextSpace::page && m_places[index].line->isVertical, {index}});
        rects.back().box.unite(*box);
        rects.back().places.end = index + 1;
        last = index;
    }
    return rects;
}

std::vector<LineRect> PdfTextPage::rectsForRange(PdfTextRange range, TextSpace space) const {
    return rectsOf(range, space, [](const PdfTextChar&) { return true; });
}

// The rectangles are compared with the boxes on the page even for reflow, so an area marked on the
// page can be shown in the reflowed text.
std::vector<LineRect> PdfTextPage::selectRects(std::span<const Box> rects, TextSpace space) const {
    return rectsOf(all(), space, [&](const PdfTextChar& c) {
        return std::ranges::any_of(rects, [&](const Box& rect) { return rect.contains(c.box.centre()); });
    });
}

bool PdfTextPage::hitTest(VxPoint point, TextSpace space) const {
    // A box scores 0 or infinity, so a point in a gap between characters finds nothing.
    return nearest(all(), space, [&](const Box& box) { return box.contains(point) ? 0 : INFINITY; }) != kNone;
}

PdfTextRange PdfTextPage::positionBelow(VxPoint point) const {
    const int32_t index = nearest(all(), TextSpace::page, [&](const Box& box) {
        constexpr double kBeside = 1.0 / 8;  // an indented line comes before the next one
        const bool counts = box.centre().y > point.y && box.x1 >= point.x;
        // From the point (0, 0), an indented character that ends at x 50, y 12 scores 6.25 + 12 =
        // 18.25, and one on the next line that ends at x 10, y 26 scores 27.25. With x at full
        // weight the next line would win, by 36 to 62.
        return counts ? kBeside * (double(box.x1) - point.x) + box.y1 - point.y : INFINITY;
    });
    return index == kNone ? PdfTextRange{} : PdfTextRange{index, index + 1};
}

const PdfTextBlock* PdfTextPage::imageBlockAt(VxPoint point, TextSpace space) const {
    const auto found = std::ranges::find_if(blocks(), [&](const PdfTextBlock& block) {
        return block.image &&
               (space == TextSpace::page ? block.box : block.reflowBox).inflated(-1).contains(point);
    });
    return found == blocks().end() ? nullptr : &*found;
}

const PdfTextBlock* PdfTextPage::imageInRect(const Box& rect) const {
    const PdfTextBlock* found = nullptr;
    // Starting from 0 with a strict comparison, a picture that shares no area is not found, and
    // the first of equals is kept.
    int64_t most = 0;
    for (const PdfTextBlock& block : blocks()) {
        if (!block.image || !block.box.overlaps(rect)) continue;
        const int64_t shared = Box::from(Intersection(block.box.toRect(), rect.toRect())).area();
        if (shared > most) {
            most = shared;
            found = &block;
        }
    }
    return found;
}

}  // namespace kx::pdf
