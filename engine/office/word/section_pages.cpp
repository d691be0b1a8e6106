/*
 * Translates the page setup of sections between a file and the model. For reading, the size comes
 * first, then the margins are settled, then the columns, since each step uses the results of the
 * one before. Borders and background become frames on master pages, one for the section and
 * another for its first page if that differs. For writing, the borders are recognized again among
 * the lines of those master pages, and their distances are calculated back.
 */
#include "engine/office/word/section_pages.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/model/document.h"

namespace kx::word {

namespace {

constexpr int32_t kBlankMaster = 1;  // exists in every document

// The model's paper codes, by those of printers from 1 on.
constexpr uint8_t kOtherPaper = 11;
constexpr uint8_t kFirstPapers[] = {1, 1, 11, 11, 6, 11, 11, 5, 4, 4, 8, 3, 2};
constexpr int32_t kFirstExtraPaper = 50;
constexpr uint8_t kExtraPapers[] = {1, 6, 11, 4, 6, 4, 1, 4, 5, 1, 4, 8, 2, 5, 8, 2, 11, 5, 5};

// The first table starts at code 1 and the second at 50. Codes in neither range, including 0 and
// negative ones, give kOtherPaper.
uint8_t PaperCodeOf(int32_t code) {
    if (code >= 1 && code <= std::ssize(kFirstPapers)) return kFirstPapers[code - 1];
    // Subtracted in 64 bits, as the lowest codes would overflow in 32.
    const int64_t extra = int64_t{code} - kFirstExtraPaper;
    return extra >= 0 && extra < std::ssize(kExtraPapers) ? kExtraPapers[extra] : kOtherPaper;
}

// Reduces both margins by the same factor if they leave no room for text.
void LeaveRoom(int32_t extent, int32_t& first, int32_t& second) {
    // At least a tenth of the extent stays for text. On 10000 with two margins of 6000, 9000 may
    // be used, so each becomes 4500.
    const int32_t both = first + second, most = extent - extent / 10;
    if (both <= most) return;
    first = MulDivRound(first, most, both);
    // Taken as the difference, so that rounding cannot make the sum exceed the limit.
    second = most - first;
}

void SetFormat(CPage& page, const CSectionBreak& format) {
    // The size must be set before the margins, which are given together with it.
    page.m_Size = format.pageSize;
    page.m_Setup.setMargins(page.m_Size, format.marginLeft, format.marginTop, format.marginRight,
                            format.marginBottom);
}

// Extended by half its width at each end, so that the corners are closed.
std::unique_ptr<CFrame> CreateBorderFrame(CWpDocument& document, const Border& border, VxRect side) {
    // The side has no thickness: equal left and right mean an upright line, otherwise it is level.
    // The direction is decided before the box is inflated, which happens only along the line.
    const bool isUpright = side.left == side.right;
    side.inflate(isUpright ? 0 : border.width / 2, isUpright ? border.width / 2 : 0);
    std::unique_ptr<CFrame> frame = createBareFrame(document, FrameType::line, side);
    auto line = std::make_unique<CLineObject>();
    // Relative to the frame's corner, so one of the two coordinates is 0.
    line->m_ptEnd = {side.right - side.left, side.bottom - side.top};
    line->m_bUprightBox = true;
    line->m_Stroke.style = border.dashStyle;
    line->m_Stroke.kind = border.compoundKind;
    line->m_Stroke.color = border.color;
    line->m_Stroke.width = border.width;
    frame->setDrawObject(std::move(line));
    return frame;
}

}  // namespace

void AddPageBorders(CWpDocument& document, const VxRect& box, const Borders& borders,
                    std::vector<std::unique_ptr<CFrame>>& frames) {
    // Each side is a box collapsed to a line, the form that CreateBorderFrame and BorderFramesOf
    // rely on.
    const std::pair<const std::optional<Border>&, VxRect> sides[] = {
        {borders.left, {box.left, box.top, box.left, box.bottom}},
        {borders.right, {box.right, box.top, box.right, box.bottom}},
        {borders.top, {box.left, box.top, box.right, box.top}},
        {borders.bottom, {box.left, box.bottom, box.right, box.bottom}}};
    for (const auto& [border, side] : sides)
        if (border && border->isVisible) frames.push_back(CreateBorderFrame(document, *border, side));
}

// Through the middles of the lines.
static VxRect BoxOf(const PageBorders& borders, const CSectionBreak& page) {
    const auto exists = [](const HeaderFooterSet& set) { return set.normal || set.first || set.even; };
    const auto distance = [&](const std::optional<Border>& border) {
        // To the middle of the line: a space of 480 and a width of 20 give 490. From the page's
        // edge this leads inwards, from the text outwards, hence the sign. With a left margin of
        // 1440, a border around the text is at 950.
        const int32_t inwards = border && border->isVisible ? border->space + border->width / 2 : 0;
        return borders.areAroundText ? -inwards : inwards;
    };
    VxRect around =
        borders.areAroundText ? TextAreaOf(page) : VxRect(0, 0, page.pageSize.width, page.pageSize.height);
    // The box only grows towards the header, and only if the section has one for some kind of
    // page.
    if (borders.areAroundText && borders.surroundHeader && exists(page.furniture->headers))
        around.top = std::min(around.top, page.headerDistance);
    if (borders.areAroundText && borders.surroundFooter && exists(page.furniture->footers))
        around.bottom = std::max(around.bottom, page.pageSize.height - page.footerDistance);
    return {around.left + distance(borders.left), around.top + distance(borders.top),
            around.right - distance(borders.right), around.bottom - distance(borders.bottom)};
}

// Of the lines that are page borders.
static std::vector<const CFrame*> BorderFramesOf(CWpDocument& document, int32_t masterPage) {
    std::vector<const CFrame*> lines;
    for (const CFrame* frame : MasterFramesOf(document, masterPage)) {
        const VxRect& box = frame->m_rcFrame;
        // A border is recognized by its shape alone: exactly upright or level. Slanted lines and
        // backgrounds are left out.
        if (frame->m_nType == FrameType::line && (box.left == box.right || box.top == box.bottom))
            lines.push_back(frame);
    }
    return lines;
}

// The reverse of BoxOf and AddPageBorders. Positions are collected first, and the spaces are
// calculated in a second pass, because one border far from the edge changes the reference for all
// of them.
PageBorders FindPageBorders(CWpDocument& document, const CSectionBreak& section) {
    // The largest space a border gets here, 620 twips. A border farther from the page's edge must
    // be measured from the text.
    constexpr int32_t kFarthest = 31 * 20;
    const CPageSize& size = section.pageSize;
    PageBorders found;
    std::vector<const CFrame*> frames = BorderFramesOf(document, section.masterPage);
    // 0 means that the first page has no master page of its own.
    if (section.firstMasterPage != 0) {
        std::vector<const CFrame*> onFirst = BorderFramesOf(document, section.firstMasterPage);
        // The pages are limited only if exactly one of the two master pages has borders. If both
        // have some, those of the section's general master page are used.
        if (onFirst.empty() != frames.empty())
            found.pages = frames.empty() ? BorderedPages::first : BorderedPages::allButFirst;
        if (frames.empty()) frames = std::move(onFirst);
    }
    struct Side {
        // Refers into the result, so assigning through it fills in the border on that side.
        std::optional<Border>& border;
        int32_t position;  // from the edge
        int32_t margin;
    };
    const auto sideAcross = [&](int32_t x) -> Side {
        const int32_t fromRight = WrapSub(size.width, x);
        // The nearer edge decides, and in the exact middle the left one. On a width of 12240, a
        // line at 11750 is 490 from the right and becomes the right border.
        return x <= fromRight ? Side{found.left, x, section.marginLeft}
                              : Side{found.right, fromRight, section.marginRight};
    };
    // Borders that are outside of the header or footer, too, are measured from there.
    const auto sideDown = [&](int32_t y) -> Side {
        const int32_t fromBottom = WrapSub(size.height, y);
        const bool isTop = y <= fromBottom;
        const int32_t position = isTop ? y : fromBottom,
                      margin = isTop ? section.marginTop : section.marginBottom,
                      distance = isTop ? section.headerDistance : section.footerDistance;
        // Also records for the result whether the line encloses the header or footer; the flag is
        // dropped below if borders count from the page's edge.
        const bool isOutside = position <= distance;
        (isTop ? found.surroundHeader : found.surroundFooter) = isOutside;
        return {isTop ? found.top : found.bottom, position, isOutside ? std::min(margin, distance) : margin};
    };
    std::vector<Side> sides;
    for (const CFrame* frame : frames) {
        const VxRect& box = frame->m_rcFrame;
        const Side side = box.left == box.right ? sideAcross(box.left) : sideDown(box.top);
        const CStrokeAttr& line = frame->getDrawObject()->m_Stroke;
        side.border = Border{true, line.style, line.kind, line.color, line.width};
        sides.push_back(side);
        found.areAroundText |= side.position - line.width / 2 > kFarthest;
    }
    found.surroundHeader &= found.areAroundText;
    found.surroundFooter &= found.areAroundText;
    // A line at 950 with a width of 20 and a margin of 1440 is around the text, as 940 exceeds
    // 620. Its space is 1440 - 950 - 10 = 480, the value from which BoxOf gets 950. A line inside
    // the text area gets 0.
    for (const auto& [border, position, margin] : sides)
        border->space = std::clamp((found.areAroundText ? margin - position : position) - border->width / 2,
                                   0, kFarthest);
    return found;
}

CPageSize PageSizeOf(int32_t width, int32_t height, int32_t printerCode) {
    // The orientation follows from the size alone, and a square page does not count as wide.
    return {width, height, PaperCodeOf(printerCode), width > height};
}

// The page size must be set already. Call it once per section: the gutter is added to a margin but
// keeps its own value, so a second call would add it again.
void SettleMargins(CSectionBreak& page, Orientation orientation, bool gutterAtTop) {
    for (int32_t* length : {&page.marginLeft, &page.marginTop, &page.marginRight, &page.marginBottom,
                            &page.headerDistance, &page.footerDistance, &page.gutter})
        *length = std::abs(*length);
    // On a landscape page the gutter moves to another side: from the top to the left, or from the
    // left to the bottom.
    if (orientation == Orientation::landscape)
        (gutterAtTop ? page.marginLeft : page.marginBottom) += page.gutter;
    else
        (gutterAtTop ? page.marginTop : page.marginLeft) += page.gutter;
    // After the gutter was added, so that it is reduced with the margin when the page is too
    // small.
    LeaveRoom(page.pageSize.width, page.marginLeft, page.marginRight);
    LeaveRoom(page.pageSize.height, page.marginTop, page.marginBottom);
}

// The margins must be settled before, and the count must be at least 1, as the room is divided by
// it. Widths and gaps are appended, so the lists are expected to be empty.
void SetColumns(CSectionBreak& page, int32_t count, int32_t gap, std::span<const Column> own) {
    const int32_t room = page.pageSize.width - page.marginLeft - page.marginRight;
    page.columnCount = count;
    // Keeps equal columns from vanishing: with a room of 9000 and three columns, a gap of 5000
    // becomes 3000 and leaves each column 1000.
    page.columnGap = std::min(gap, room / count);
    // With fewer widths than columns the given ones are ignored altogether, since own[i] would not
    // exist for the last columns.
    page.equalWidth = count == 1 || std::ssize(own) < count;
    const Column equal{(room - page.columnGap * (count - 1)) / count, page.columnGap};
    for (size_t i = 0; i < static_cast<size_t>(count); ++i) {
        page.columnWidths.push_back((page.equalWidth ? equal : own[i]).width);
        page.columnGaps.push_back((page.equalWidth ? equal : own[i]).space);
    }
}

// The gutter needs no attention here, because SettleMargins has made it part of a margin.
VxRect TextAreaOf(const CSectionBreak& page) {
    return {page.marginLeft, page.marginTop, page.pageSize.width - page.marginRight,
            page.pageSize.height - page.marginBottom};
}

int64_t HeightOfPagesUpTo(const CWpDocument& document, const CSectionBreak& page, int32_t pageLimit) {
    const VxRect area = TextAreaOf(page);
    // The current last page still counts: with 3 pages and a limit of 10, there are 8. Beyond the
    // limit it stays 1, so the height does not drop to zero or below.
    const int64_t pages = std::max<int64_t>(int64_t{pageLimit} - document.m_Pages.getCount() + 1, 1);
    return pages * (area.bottom - area.top) * page.columnCount;
}

void CreateFirstPage(CWpDocument& document, const CSectionBreak& format) {
    CPage& page = *document.m_Pages.getPage(1);
    page.m_bShowsMasterFrames = true;
    SetFormat(page, format);
    // Columns are made from the page, so its format comes first. Columns that exist already are
    // kept.
    if (page.m_pColumns->isEmpty()) makeColumnFrames(page);
}

// Returns its number, or that of the blank master page if there is nothing to show.
static int32_t CreateMasterPage(CWpDocument& document, const CSectionBreak& section,
                                std::unique_ptr<CFrame> background, const PageBorders* borders) {
    std::vector<std::unique_ptr<CFrame>> frames;
    if (background) frames.push_back(std::move(background));
    if (borders) AddPageBorders(document, BoxOf(*borders, section), *borders, frames);
    // Returns before a page is added, so that sections without background and borders share the
    // blank one.
    if (frames.empty()) return kBlankMaster;

    CPageList& masters = document.m_MasterPages;
    CPage& master = *masters.append(std::make_unique<CPage>(&masters));
    SetFormat(master, section);
    for (std::unique_ptr<CFrame>& frame : frames) {
        frame->setPage(document, &master, kAllParts);
        document.m_MasterFrames.append(std::move(frame));
    }
    // The new page was appended at the end and pages count from 1, so the count is its number.
    return masters.getCount();
}

void CreateMasterPages(CWpDocument& document, CSectionBreak& section, std::unique_ptr<CFrame> background,
                       const PageBorders& borders) {
    // If all pages have the same borders, firstMasterPage is left as it is.
    if (borders.pages != BorderedPages::all)
        section.firstMasterPage =
            CreateMasterPage(document, section, background ? copyFrame(document, *background) : nullptr,
                             borders.pages == BorderedPages::first ? &borders : nullptr);
    // With borders on all but the first page and no background, the first page gets the blank
    // master page 1, not 0, so that FindPageBorders can tell the two apart.
    section.masterPage = CreateMasterPage(document, section, std::move(background),
                                          borders.pages == BorderedPages::first ? nullptr : &borders);
}

}  // namespace kx::word
