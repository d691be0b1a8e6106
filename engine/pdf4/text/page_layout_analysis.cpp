/*
 * Groups the lines, rules and images of a page into blocks and puts these into reading order.
 * Lines are first chained into paragraphs; grids of rules then claim the lines inside them, and
 * each remaining chain becomes a text block. Backgrounds and underlines are worked out on those
 * blocks before pictures join them and everything is sorted. Blocks point into the vectors of the
 * page content, so these must not be reallocated afterwards.
 */
#include "engine/pdf4/text/page_layout_analysis.h"

#include "engine/common/task/task.h"
#include "engine/pdf4/text/line_ends.h"
#include "engine/pdf4/text/paragraphs.h"
#include "engine/pdf4/text/table_rows.h"

namespace kx::pdf {

namespace {

using Blocks = std::vector<PdfTextBlock>;
using Kind = PdfTextBlock::Kind;
using Shape = PdfRule::Shape;

// ---- Tables

constexpr int32_t kTableSlack = 10;

// Removes the rules that are connected with the last one from `loose`. Returns their box if they form a grid.
std::optional<Box> TakeGrid(std::vector<const PdfRule*>& loose) {
    Box box = loose.back()->box;
    int32_t horizontal = 0, vertical = 0;
    const auto take = [&](const PdfRule* rule) {
        // Touching edges do not count as overlap, so the extra unit lets rules up to kTableSlack
        // apart connect. The starting rule is still in the list and meets its own box, so each
        // call removes at least one rule.
        if (!rule->box.overlaps(box.inflated(kTableSlack + 1))) return false;
        box.unite(rule->box);
        ++(rule->shape == Shape::horizontal ? horizontal : vertical);
        return true;
    };
    while (std::erase_if(loose, take) != 0) YieldToNextTask();
    // Two by two cells have 3 + 3 rules and pass, as does a single row of three cells with 2 + 4.
    // A plain frame with 2 + 2 does not.
    if (horizontal < 2 || vertical < 2 || horizontal + vertical < 6) return {};
    return box;
}

PdfTextBlock MakeTable(PageContent& content, const Box& box) {
    PdfTextBlock table{.kind = Kind::table, .box = box};
    for (PdfRule& rule : content.rules) {
        // The flag keeps a rule out of a second table, and later keeps it from being taken for an
        // underline.
        if (rule.isInTable || !box.contains(rule.box)) continue;
        rule.isInTable = true;
        table.rules.push_back(&rule);
    }
    if (!table.rules.empty()) table.sequence = table.rules.front()->sequence;
    for (PdfTextLine& line : content.lines) {
        const Box place = line.box();
        // Horizontal text is placed by its baseline, turned text by the centre of its box.
        const int32_t y = line.direction == 0 ? line.baseline : place.centre().y;
        if (line.isInTable || place.x0 < box.x0 - kTableSlack || place.x1 > box.x1 + kTableSlack ||
            y < box.y0 || y > box.y1 + kTableSlack)
            continue;
        // MakeTextBlocks follows the chains without checking isInTable, so a line left in its
        // paragraph would appear in two blocks.
        Unchain(line);
        line.isInTable = true;
        table.lines.push_back(&line);
    }
    return table;
}

void FindTables(PageContent& content) {
    constexpr size_t kMostRules = 5000;  // more are a drawing

    std::vector<const PdfRule*> loose;
    for (const PdfRule& rule : content.rules)
        if (rule.shape != Shape::area) loose.push_back(&rule);
    if (loose.size() > kMostRules) return;
    // With the vertical rules at the end, each search starts from one of them. Once only
    // horizontal ones are left, no grid is possible and the loop can stop.
    std::ranges::stable_partition(loose,
                                  [](const PdfRule* rule) { return rule->shape == Shape::horizontal; });
    while (!loose.empty() && loose.back()->shape == Shape::vertical)
        if (const std::optional<Box> grid = TakeGrid(loose))
            content.blocks.push_back(MakeTable(content, *grid));
}

// ---- Text and pictures

void MakeTextBlocks(PageContent& content) {
    for (PdfTextLine& first : content.lines) {
        // Only the head of a chain starts a block, which then collects the lines behind it.
        if (first.isInTable || first.before) continue;
        PdfTextBlock block{.box = first.box(), .sequence = first.sequence};
        for (PdfTextLine* line = &first; line; line = line->after) {
            block.box.unite(line->box());
            block.lines.push_back(line);
        }
        content.blocks.push_back(std::move(block));
    }
}

void MakeImageBlocks(PageContent& content) {
    constexpr int32_t kLeastSide = 151;
    for (const PdfImageRef& image : content.images) {
        if (image.box.width() >= kLeastSide && image.box.height() >= kLeastSide)
            content.blocks.push_back(
                {.kind = Kind::image, .box = image.box, .sequence = image.sequence, .image = &image});
    }
}

bool IsPale(uint32_t colour) {
    constexpr uint32_t kDarkest = 224;
    const uint32_t red = colour >> 16 & 0xFF, green = colour >> 8 & 0xFF, blue = colour & 0xFF;
    // A weighted brightness from 0 to 255: full yellow gives 229 and is pale, full green gives 153
    // and is not.
    return (3 * red + 6 * green + blue) / 10 >= kDarkest;
}

uint32_t PaintedOver(uint32_t colour, uint32_t below) {
    const uint32_t opacity = colour >> 24;
    uint32_t mixed = kOpaque;
    for (const int shift : {0, 8, 16}) {
        const uint32_t over = colour >> shift & 0xFF, under = below >> shift & 0xFF;
        // Adding 127 rounds to the nearest value: black with opacity 128 over white gives (255 *
        // 127 + 127) / 255 = 127. The opacity of the lower colour is ignored.
        mixed |= (over * opacity + under * (255 - opacity) + 127) / 255 << shift;
    }
    return mixed;
}

// White text on a picture or gradient gets a black background, otherwise it would be invisible when the page
// is reflowed.
void FindBackground(PdfTextBlock& block, const PageContent& content) {
    constexpr int64_t kLeastHeight = 30;

    bool isOverPicture = false, isUnderPicture = false;
    for (const PdfGround& ground : content.grounds) {
        // The ground must be larger than a strip of the block's width and kLeastHeight: for a
        // block 400 wide, more than 12000.
        if (!ground.box.contains(block.box.centre()) || ground.box.area() <= kLeastHeight * block.box.width())
            continue;
        if (ground.colour)
            block.background = PaintedOver(*ground.colour, block.background.value_or(kWhite));
        else
            (ground.sequence <= block.sequence ? isOverPicture : isUnderPicture) = true;
    }
    // The first character of the block stands for the colour of its whole text, and a missing
    // background counts as white.
    const bool isUnreadable = block.kind == Kind::text &&
                              IsPale(block.lines.front()->firstChar().run->colour) &&
                              IsPale(block.background.value_or(kWhite));
    if (isUnreadable && isOverPicture) block.background = kBlack;
    block.isUnderPicture = isUnreadable && isUnderPicture && !isOverPicture;
}

void MarkUnderline(const Box& rule, PdfTextLine& line) {
    constexpr int32_t kSlack = 6;
    const Box& extent = line.extent;
    if (line.direction != 0 || rule.x0 + kSlack < extent.x0 || rule.x1 - kSlack > extent.x1 ||
        rule.y0 < line.baseline - kSlack || rule.y1 > extent.y1 + kSlack)
        return;
    PdfTextChar* last = nullptr;
    for (PdfTextWord& word : line.words) {
        for (PdfTextChar& c : word.chars) {
            if (c.extent.centre().x < rule.x0 || c.extent.centre().x > rule.x1) continue;
            // The exchange returns null only for the first character met, so one start is set, and
            // the last one met gets the end after the loop. Characters between them stay unmarked.
            if (!std::exchange(last, &c)) c.startsUnderline = true;
        }
    }
    if (last) last->endsUnderline = true;
}

void MarkUnderlines(PageContent& content) {
    for (const PdfRule& rule : content.rules) {
        if (rule.shape != Shape::horizontal || rule.isInTable) continue;
        for (PdfTextBlock& block : content.blocks) {
            if (block.kind != Kind::text || !block.box.contains(rule.box.centre())) continue;
            for (PdfTextLine* line : block.lines) MarkUnderline(rule.box, *line);
        }
    }
}

// ---- Reading order

constexpr int32_t kBinWidth = 30;

// The two x positions with the most line ends beside them; 0 for none.
std::array<int32_t, 2> FindGutters(const Blocks& blocks, int32_t pageWidth) {
    constexpr int32_t kReach = 150, kLeastLines = 10, kLeastBinsApart = 15, kMostBins = 4096;

    // At least one bin, as the search for the highest one dereferences its result.
    std::vector<int32_t> bins(std::clamp(pageWidth / kBinWidth + 1, 1, kMostBins));
    const auto range = [&](int32_t first, int32_t end) {
        const auto count = static_cast<int32_t>(bins.size());
        // Clamped because blocks may reach beyond the page, even to negative x.
        return std::span(bins.begin() + std::clamp(first, 0, count),
                         bins.begin() + std::clamp(end, 0, count));
    };
    for (const PdfTextBlock& block : blocks) {
        if (block.kind != Kind::text) continue;
        // Each block adds its line count to the bins left of its start and right of its end.
        // Columns of 20 lines ending at 570 and starting at 630 fill bins 19 to 23 and 16 to 20;
        // bin 19 is the first with 40, so the gutter is 570.
        for (const int32_t x : {block.box.x0 - kReach, block.box.x1})
            for (int32_t& bin : range(x / kBinWidth, (x + kReach) / kBinWidth))
                bin += static_cast<int32_t>(block.lines.size());
    }
    std::array<int32_t, 2> gutters{};
    for (int32_t& gutter : gutters) {
        const auto highest = std::ranges::max_element(bins);
        if (*highest <= kLeastLines) break;
        const auto bin = static_cast<int32_t>(highest - bins.begin());
        gutter = bin * kBinWidth;
        // Clears the neighbourhood, otherwise the second gutter would be found right beside the
        // first.
        std::ranges::fill(range(bin - kLeastBinsApart, bin + kLeastBinsApart + 1), 0);
    }
    return gutters;
}

// Moves each block before the first one that it must precede, until the order is stable.
template <typename Precedes>
void MoveForward(Blocks& blocks, Precedes precedes) {
    // The relation may contain cycles, for which the order would never become stable.
    constexpr int kMostPasses = 50;
    bool hasMoved = true;
    for (int pass = 0; pass < kMostPasses && std::exchange(hasMoved, false); ++pass) {
        for (auto block = blocks.begin(); block != blocks.end(); ++block) {
            const auto place = std::find_if(blocks.begin(), block, [&](const PdfTextBlock& other) {
                return precedes(block->box, other.box);
            });
            hasMoved |= place != block;
            // Puts the block at the found place and shifts those between back by one, keeping
            // their order.
            std::rotate(place, block, block + 1);
        }
    }
}

void SortIntoReadingOrder(Blocks& blocks, int32_t pageWidth) {
    constexpr size_t kMostBlocks = 100;

    // Where the geometry does not determine the order, the drawing order is the best guess.
    std::ranges::stable_sort(blocks, {}, &PdfTextBlock::sequence);
    const auto isTurned = [](const PdfTextBlock& block) {
        return block.kind == Kind::text && block.lines.front()->direction != 0;
    };
    if (blocks.size() > kMostBlocks ||
        2 * static_cast<size_t>(std::ranges::count_if(blocks, isTurned)) > blocks.size())
        return;
    const std::array<int32_t, 2> gutters = FindGutters(blocks, pageWidth);
    MoveForward(blocks, [&](const Box& a, const Box& b) {
        // A gutter is the left edge of its bin, so the left block may extend past it by up to one
        // bin width.
        return std::ranges::any_of(
            gutters, [&](int32_t x) { return x != 0 && a.x1 - kBinWidth <= x && x <= b.x0 && a.x0 < b.x0; });
    });
    // Runs last, so that where the two rules disagree, the higher of two blocks sharing a
    // horizontal range goes first.
    MoveForward(blocks, [](const Box& a, const Box& b) { return a.y0 < b.y0 && a.overlapsAcross(b); });
}

}  // namespace

void AnalyseLayout(PageContent& content) {
    ChainParagraphs(content.lines);
    FindTables(content);
    ChainRowsOfCells(content.lines);
    MakeTextBlocks(content);
    FindLineEnds(content.blocks);
    for (PdfTextBlock& block : content.blocks) FindBackground(block, content);
    YieldToNextTask();
    MarkUnderlines(content);
    // Added after the steps above, so pictures are given no background of their own.
    MakeImageBlocks(content);
    SortIntoReadingOrder(content.blocks, content.width);
}

}  // namespace kx::pdf
