#include "engine/office/word/section_pages.h"

#include <algorithm>

#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/model/document.h"

namespace kx::word {

namespace {

constexpr int32_t kBlankMaster = 1;    // exists in every document
constexpr int32_t kBorderInset = 500;  // from the edges of the page

// The model's paper codes, by those of printers from 1 on.
constexpr uint8_t kOtherPaper = 11;
constexpr uint8_t kFirstPapers[] = {1, 1, 11, 11, 6, 11, 11, 5, 4, 4, 8, 3, 2};
constexpr int32_t kFirstExtraPaper = 50;
constexpr uint8_t kExtraPapers[] = {1, 6, 11, 4, 6, 4, 1, 4, 5, 1, 4, 8, 2, 5, 8, 2, 11, 5, 5};

uint8_t PaperCodeOf(int32_t code) {
    if (code >= 1 && code <= std::ssize(kFirstPapers)) return kFirstPapers[code - 1];
    const int64_t extra = int64_t{code} - kFirstExtraPaper;
    return extra >= 0 && extra < std::ssize(kExtraPapers) ? kExtraPapers[extra] : kOtherPaper;
}

// Reduces both margins by the same factor if they leave no room for text.
void LeaveRoom(int32_t extent, int32_t& first, int32_t& second) {
    const int32_t both = first + second, most = extent - extent / 10;
    if (both <= most) return;
    first = MulDivRound(first, most, both);
    second = most - first;
}

void SetFormat(CPage& page, const CSectionBreak& format) {
    page.m_Size = format.pageSize;
    page.m_Setup.setMargins(page.m_Size, format.marginLeft, format.marginTop, format.marginRight,
                            format.marginBottom);
}

// Extended by half its width at each end, so that the corners are closed.
std::unique_ptr<CFrame> CreateBorderFrame(CWpDocument& document, const Border& border, VxRect side) {
    const bool isUpright = side.left == side.right;
    side.inflate(isUpright ? 0 : border.width / 2, isUpright ? border.width / 2 : 0);
    std::unique_ptr<CFrame> frame = createBareFrame(document, FrameType::line, side);
    auto line = std::make_unique<CLineObject>();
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

void AddPageBorders(CWpDocument& document, const CPageSize& size, const Borders& borders,
                    std::vector<std::unique_ptr<CFrame>>& frames) {
    const int32_t start = kBorderInset, right = size.width - kBorderInset,
                  bottom = size.height - kBorderInset;
    const std::pair<const std::optional<Border>&, VxRect> sides[] = {
        {borders.left, {start, start, start, bottom}},
        {borders.right, {right, start, right, bottom}},
        {borders.top, {start, start, right, start}},
        {borders.bottom, {start, bottom, right, bottom}}};
    for (const auto& [border, side] : sides)
        if (border && border->isVisible) frames.push_back(CreateBorderFrame(document, *border, side));
}

CPageSize PageSizeOf(int32_t width, int32_t height, int32_t printerCode) {
    return {width, height, PaperCodeOf(printerCode), width > height};
}

void SettleMargins(CSectionBreak& page, bool gutterAtTop) {
    for (int32_t* length : {&page.marginLeft, &page.marginTop, &page.marginRight, &page.marginBottom,
                            &page.headerDistance, &page.footerDistance, &page.gutter})
        *length = std::abs(*length);
    if (page.pageSize.landscape)
        (gutterAtTop ? page.marginLeft : page.marginBottom) += page.gutter;
    else
        (gutterAtTop ? page.marginTop : page.marginLeft) += page.gutter;
    LeaveRoom(page.pageSize.width, page.marginLeft, page.marginRight);
    LeaveRoom(page.pageSize.height, page.marginTop, page.marginBottom);
}

void SetColumns(CSectionBreak& page, int32_t count, int32_t gap, std::span<const Column> own) {
    const int32_t room = page.pageSize.width - page.marginLeft - page.marginRight;
    page.columnCount = count;
    page.columnGap = std::min(gap, room / count);
    page.equalWidth = count == 1 || std::ssize(own) < count;
    const Column equal{(room - page.columnGap * (count - 1)) / count, page.columnGap};
    for (size_t i = 0; i < static_cast<size_t>(count); ++i) {
        page.columnWidths.push_back((page.equalWidth ? equal : own[i]).width);
        page.columnGaps.push_back((page.equalWidth ? equal : own[i]).space);
    }
}

VxRect TextAreaOf(const CSectionBreak& page) {
    return {page.marginLeft, page.marginTop, page.pageSize.width - page.marginRight,
            page.pageSize.height - page.marginBottom};
}

int64_t HeightOfPagesUpTo(const CWpDocument& document, const CSectionBreak& page, int32_t pageLimit) {
    const VxRect area = TextAreaOf(page);
    const int64_t pages = std::max<int64_t>(int64_t{pageLimit} - document.m_Pages.getCount() + 1, 1);
    return pages * (area.bottom - area.top) * page.columnCount;
}

void CreateFirstPage(CWpDocument& document, const CSectionBreak& format) {
    CPage& page = *document.m_Pages.getPage(1);
    page.m_bShowsMasterFrames = true;
    SetFormat(page, format);
    if (page.m_pColumns->isEmpty()) makeColumnFrames(page);
}

int32_t CreateMasterPage(CWpDocument& document, const CSectionBreak& format,
                         std::unique_ptr<CFrame> background, const Borders& borders) {
    std::vector<std::unique_ptr<CFrame>> frames;
    if (background) frames.push_back(std::move(background));
    AddPageBorders(document, format.pageSize, borders, frames);
    if (frames.empty()) return kBlankMaster;

    CPageList& masters = document.m_MasterPages;
    CPage& master = *masters.append(std::make_unique<CPage>(&masters));
    SetFormat(master, format);
    for (std::unique_ptr<CFrame>& frame : frames) {
        frame->setPage(&master, kAllParts);
        document.m_MasterFrames.append(std::move(frame));
    }
    return masters.getCount();
}

}  // namespace kx::word
