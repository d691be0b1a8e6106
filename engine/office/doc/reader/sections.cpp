/*
 * Turns the file's section records into page formats with headers and footers. Each call of
 * startNext moves the current section on, takes over the header texts that the section has of its
 * own, and builds the page format. The header and footer frames come last, since their width is
 * taken from that format. Header texts, frames and link numbers outlive the call, so later
 * sections can inherit or share them.
 */
#include "engine/office/doc/reader/sections.h"

#include "engine/common/scoped_value.h"
#include "engine/office/doc/reader/converter.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/word/section_pages.h"
#include "engine/xwp/frame/create_frames.h"

namespace kx::doc {

namespace {

CSectionBreak makeSectionRecord(const Sep& sep, const Dop& dop) {
    // Each side is checked by itself: a page 100 wide and 15840 high gets the standard width but
    // keeps its height.
    constexpr int32_t kSmallestSide = 144;
    const Sep standard;
    CSectionBreak page{
        word::PageSizeOf(sep.xaPage < kSmallestSide ? standard.xaPage : sep.xaPage,
                         sep.yaPage < kSmallestSide ? standard.yaPage : sep.yaPage, sep.dmPaperReq),
        sep.dxaLeft,
        sep.dyaTop,
        sep.dxaRight,
        sep.dyaBottom,
        sep.dyaHdrTop,
        sep.dyaHdrBottom,
        sep.dzaGutter};
    word::SettleMargins(page, ValueOfCode(kOrientations, sep.dmOrientPage), dop.isGutterAtTop);
    page.mirrorsMargins = dop.fMirrorMargins;

    std::vector<word::Column> columns;
    // With evenly spaced columns the list stays empty, and only the count and the common spacing
    // below describe them.
    for (const Sep::Column& column : sep.columns)
        if (!sep.fEvenlySpaced && column.width > 0)
            columns.push_back({column.width, std::max(column.spacing, 0)});
    // The file stores the count less one: 0 gives one column, 2 gives three.
    word::SetColumns(page, std::clamp(sep.ccolM1 + 1, 1, CPageSetup::kMaxColumns),
                     std::max(sep.dxaColumns, 0), columns);

    page.kind = ValueOfCode(kBreakKinds, sep.bkc);
    page.linePitch = std::max(sep.dyaLinePitch, 0);
    page.gridType = ValueOfCode(kGridTypes, sep.clm);
    if (sep.fPgnRestart) page.firstPageNumber = std::max(sep.pgnStart, 0);
    page.hasColumnLines = sep.fLBetween != 0;
    page.pageNumberFormat = NumberFormatOf(sep.nfcPgn);
    page.textAnchor = ValueOfCode(kPageAlignments, sep.vjc);
    page.isVertical = sep.textFlow == Sep::msotxflTtoBA || sep.textFlow == Sep::msotxflTtoBN ||
                      sep.textFlow == Sep::msotxflVertN;
    page.isRightToLeft = sep.fBiDi != 0;
    return page;
}

}  // namespace

DocSections::DocSections(DocToXwpConverter& converter)
    : m_converter(converter),
      m_headerTexts(converter.file.bytesWithin(Structure::PlcfHdd), 0),
      m_currentSection(&converter.file.sections.front()) {}

std::shared_ptr<CSectionBreak> DocSections::startNext() {
    const DocFile& file = m_converter.file;
    // Some programs write an empty section in front of a text that begins in columns.
    const Cp start = m_started > 0 ? end() : 0;
    // Sections that end no further than the last one are passed over: with ends at 500, 500 and
    // 900, the second call goes on to the third section. The header texts of the skipped one are
    // still recorded, for the third to inherit. The last section is taken even if it is empty.
    do {
        recordHeaderStories(m_started);
        m_currentSection = &file.sections.at(m_started++);
    } while (end() <= start && m_started < file.sections.size());
    m_page = makeSectionRecord(current(), file.dop);

    auto section = std::make_shared<CSectionBreak>(m_page);
    SectionFurniture& furniture = section->furniture.emplace();
    furniture.titlePage = current().fTitlePage != 0;
    furniture.evenAndOdd = file.dop.fFacingPages;
    furniture.headers.normal = buildHeaderFooterFrame(kOddHeader, FrameType::header);
    furniture.footers.normal = buildHeaderFooterFrame(kOddFooter, FrameType::footer);
    furniture.headers.first = buildHeaderFooterFrame(kFirstHeader, FrameType::header);
    furniture.footers.first = buildHeaderFooterFrame(kFirstFooter, FrameType::footer);
    furniture.headers.even = buildHeaderFooterFrame(kEvenHeader, FrameType::header);
    furniture.footers.even = buildHeaderFooterFrame(kEvenFooter, FrameType::footer);
    const int32_t pgbProp = current().pgbProp;
    word::CreateMasterPages(
        m_converter.document, *section, m_converter.drawings.createBackground(m_page.pageSize),
        {MapSides(current().pageBorders), ValueOfCode(kBorderedPages, pgbProp & Sep::pgbApplyToBits),
         (pgbProp & Sep::pgbOffsetFromBits) == 0, file.dop.fIncludeHeader, file.dop.fIncludeFooter});
    return section;
}

void DocSections::recordHeaderStories(size_t section) {
    const CpRange part = m_converter.file.rangeOf(TextPart::headers);
    for (size_t story = 0; story < kHeaderStoryCount; ++story) {
        // The separators of notes come first, then one group for each section. With six in each
        // group, story 1 of section 2 is entry 6 + 2 * 6 + 1 = 19.
        const CpRange own =
            m_headerTexts.rangeIn(part, kSeparatorStoryCount + section * kHeaderStoryCount + story);
        if (!own.isEmpty()) m_stories[story] = own;
    }
}

std::shared_ptr<CFrame> DocSections::buildHeaderFooterFrame(HeaderStory story, FrameType type) {
    const CpRange text = m_stories[story];
    if (text.isEmpty()) return nullptr;
    const VxRect area = word::TextAreaOf(m_page);
    // The reference stays valid while the text is converted, as a std::map does not move its
    // entries.
    std::shared_ptr<CFrame>& frame = m_frames[{text, area.left, area.right}];
    if (frame && frame->m_nType == type) return frame;
    frame = createBareFrame(m_converter.document, type, {area.left, 0, area.right, 0});
    // The first frame with a text gives its id to all later ones with that text. If frame 12 came
    // first, a wider frame 15 for a landscape page also gets link 12.
    frame->m_nLinkId = m_links.try_emplace(text, frame->getId()).first->second;
    // Lists in a header start afresh and leave the counters of the text around it as they were.
    const ScopedValue ownLists(m_converter.attributes.listCounters(), {});
    frame->setLineList(
        m_converter.convertGuardedStory(text, {.width = area.right - area.left, .inHeaderFooter = true}));
    return frame;
}

}  // namespace kx::doc
