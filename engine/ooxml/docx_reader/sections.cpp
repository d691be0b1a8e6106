#include "engine/ooxml/docx_reader/sections.h"

#include <algorithm>

#include "engine/ooxml/docx_reader/drawing/page_art.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

namespace {

constexpr int32_t kBlankMaster = 1;  // the one that every document has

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

// Margins that leave nothing of the page shrink alike.
void LeaveRoom(int32_t extent, int32_t& first, int32_t& second) {
    const int32_t both = first + second, most = extent - extent / 10;
    if (both <= most) return;
    first = MulDivRound(first, most, both);
    second = most - first;
}

void ConvertMargins(const DocxSectionProps& props, bool gutterAtTop, CSectionBreak& page) {
    page.marginLeft = std::abs(props.marginLeft);
    page.marginTop = std::abs(props.marginTop);
    page.marginRight = std::abs(props.marginRight);
    page.marginBottom = std::abs(props.marginBottom);
    page.headerDistance = std::abs(props.headerDistance);
    page.footerDistance = std::abs(props.footerDistance);
    page.gutter = std::abs(props.gutter);
    if (page.pageSize.landscape)
        (gutterAtTop ? page.marginLeft : page.marginBottom) += page.gutter;
    else
        (gutterAtTop ? page.marginTop : page.marginLeft) += page.gutter;
    LeaveRoom(page.pageSize.width, page.marginLeft, page.marginRight);
    LeaveRoom(page.pageSize.height, page.marginTop, page.marginBottom);
}

void ConvertColumns(const DocxSectionProps& props, CSectionBreak& page) {
    const int32_t count = page.columnCount = props.columnCount;
    const int32_t room = page.pageSize.width - page.marginLeft - page.marginRight;
    page.columnGap = std::min(props.columnSpace, room / count);
    page.equalWidth = props.equalWidth || count == 1 || std::ssize(props.columns) < count;
    const DocxColumn equal{(room - page.columnGap * (count - 1)) / count, page.columnGap};
    for (size_t i = 0; i < static_cast<size_t>(count); ++i) {
        page.columnWidths.push_back((page.equalWidth ? equal : props.columns[i]).width);
        page.columnGaps.push_back((page.equalWidth ? equal : props.columns[i]).space);
    }
}

CSectionBreak ConvertSection(const DocxSectionProps& props, const DocxSettings& settings) {
    CSectionBreak page;
    page.pageSize = {props.pageWidth, props.pageHeight, PaperCodeOf(props.paperCode),
                     props.pageWidth > props.pageHeight};
    ConvertMargins(props, settings.gutterAtTop, page);
    ConvertColumns(props, page);
    page.kind = props.sectionType;
    page.gridType = static_cast<int32_t>(props.docGridType);
    page.linePitch = props.linePitch;
    page.firstPageNumber = props.pageNumberStart;
    page.pageNumberFormat = props.pageNumberFormat;
    return page;
}

}  // namespace

std::shared_ptr<CSectionBreak> DocxSections::startNext() {
    DocxSectionProps next = m_model.reader.sections.next().value_or(m_current);
    next.headerRefs.inherit(m_current.headerRefs);
    next.footerRefs.inherit(m_current.footerRefs);
    m_current = std::move(next);
    m_page = ConvertSection(m_current, m_model.reader.settings);

    auto section = std::make_shared<CSectionBreak>(m_page);
    section->masterPage = createMasterPage();
    section->furniture = {buildHeaderFooterFrames(m_current.headerRefs, FrameType::header),
                          buildHeaderFooterFrames(m_current.footerRefs, FrameType::footer),
                          m_current.titlePage, m_model.reader.settings.evenAndOddHeaders};
    return section;
}

VxRect DocxSections::textArea() const {
    return {m_page.marginLeft, m_page.marginTop, m_page.pageSize.width - m_page.marginRight,
            m_page.pageSize.height - m_page.marginBottom};
}

int32_t DocxSections::columnWidth() const { return m_page.columnWidths.front(); }

HeaderFooterSet DocxSections::buildHeaderFooterFrames(const DocxHeaderFooterRefs& refs, FrameType type) {
    return {headerOrFooter(refs.normal, type),
            m_current.titlePage ? headerOrFooter(refs.first, type) : nullptr,
            m_model.reader.settings.evenAndOddHeaders ? headerOrFooter(refs.even, type) : nullptr};
}

std::shared_ptr<CFrame> DocxSections::headerOrFooter(const std::string& id, FrameType type) {
    OpcPackage& package = m_model.reader.package;
    const std::string part =
        id.empty() ? "" : package.findPart({{type == FrameType::header ? "header" : "footer", id}});
    if (!package.hasItem(part)) return nullptr;
    const VxRect area = textArea();
    std::shared_ptr<CFrame>& frame = m_frames[{id, area.left, area.right, m_current.pageNumberFormat}];
    if (frame && frame->m_nType == type) return frame;

    Story text(m_model, {.width = area.right - area.left, .inHeaderFooter = true});
    package.parseItem(part, {&text});
    frame = createBareFrame(m_model.document, type, {area.left, 0, area.right, 0});
    frame->setLineList(text.finish());
    return frame;
}

int32_t DocxSections::createMasterPage() {
    std::vector<std::unique_ptr<CFrame>> frames = CreatePageArt(m_model);
    if (frames.empty()) return kBlankMaster;
    CPageList& masters = m_model.document.m_MasterPages;
    CPage& master = *masters.append(std::make_unique<CPage>(&masters));
    master.m_Size = m_page.pageSize;
    master.m_Setup.setMargins(master.m_Size, m_page.marginLeft, m_page.marginTop, m_page.marginRight,
                              m_page.marginBottom);
    for (std::unique_ptr<CFrame>& frame : frames) {
        frame->setPage(&master, kAllParts);
        m_model.document.m_MasterFrames.append(std::move(frame));
    }
    return masters.getCount();
}

}  // namespace kx::docx
