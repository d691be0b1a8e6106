/*
 * Turns the model's sections into the properties of a section and into the header and footer
 * stories of all sections. writeHeaderStories first goes over all sections for the settings that
 * hold for the whole document, because the choice of frames depends on them. It then adds a start
 * position for each story of a section, whether text follows or not, so that the index of a story
 * tells its section and kind. StoryWriter writes the paragraphs themselves.
 */
#include "engine/office/doc/writer/sections.h"

#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/doc/writer/encode_props.h"
#include "engine/office/doc/writer/stories.h"
#include "engine/office/word/section_pages.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/export/frame_compare.h"
#include "engine/xwp/model/document.h"

namespace kx::doc {

namespace {

using HeaderFrames = std::array<CFrame*, kHeaderStoryCount>;

// The paper codes of printers, by the model's codes from 1 on.
int32_t PrinterPaperOf(uint8_t paperCode) {
    constexpr int32_t kPapers[] = {1, 13, 12, 9, 8, 5, 70, 11};
    // Codes outside the table give 0; code 4 gives 9.
    return paperCode >= 1 && paperCode <= std::size(kPapers) ? kPapers[paperCode - 1] : 0;
}

void SetColumns(const CSectionBreak& format, Sep& sep) {
    const auto count = static_cast<size_t>(std::max(format.columnCount, 1));
    // The file stores one less than the number of columns: 3 give 2, and a count of 0 is taken as
    // 1 and gives 0.
    sep.ccolM1 = static_cast<int32_t>(count - 1);
    sep.dxaColumns = ShortLength(format.columnGap);
    sep.fLBetween = format.hasColumnLines;
    // Separate widths are used when there is a width and a gap for all columns. Shorter lists
    // leave the columns as evenly spaced, and nothing is read past their ends.
    if (format.equalWidth || format.columnWidths.size() < count || format.columnGaps.size() < count) return;
    sep.fEvenlySpaced = false;
    for (size_t index = 0; index < count; ++index)
        sep.columns.push_back(
            {ShortLength(format.columnWidths[index]), ShortLength(format.columnGaps[index])});
}

void SetPageBorders(CWpDocument& document, const CSectionBreak& format, Sep& sep) {
    const word::PageBorders borders = word::FindPageBorders(document, format);
    for (const auto& [side, border] : {std::pair(kTopSide, &borders.top),
                                       {kLeftSide, &borders.left},
                                       {kBottomSide, &borders.bottom},
                                       {kRightSide, &borders.right}}) {
        if (!*border) continue;
        sep.pageBorders[side] = EncodeBorder(word::ConvertBorder(**border));
        // The model's distance is divided into points: 480 becomes 24.
        sep.pageBorders[side].spacing = static_cast<uint8_t>((*border)->space / 20);
        sep.pgbProp =
            CodeOfValue(kBorderedPages, borders.pages) | (borders.areAroundText ? 0 : Sep::pgbFromEdge);
    }
}

// In a file, either all sections have separate headers for even pages, or none has.
HeaderFrames FramesOf(const SectionFurniture& furniture, bool fFacingPages) {
    const auto even = [&](const HeaderFooterSet& set) {
        // If another section has made fFacingPages true, a section without separate even pages
        // gives its normal frame for them too. Otherwise its even pages would lose their header.
        return fFacingPages && !furniture.evenAndOdd ? set.normal.get() : set.even.get();
    };
    const HeaderFooterSet &headers = furniture.headers, &footers = furniture.footers;
    // The order is that of the stories in the file, with both stories of the first page last;
    // writeHeaderStories uses the same index for `before` and kFirstHeader.
    return {even(headers),        headers.normal.get(), even(footers),
            footers.normal.get(), headers.first.get(),  footers.first.get()};
}

}  // namespace

Sep buildSectionSep(CWpDocument& document, const CSectionBreak& format) {
    constexpr int32_t kUsualPitch = 360;
    // A page that is as wide as it is high counts as portrait. Negative header and footer
    // distances become 0, and without a first page number pgnStart is 1 while fPgnRestart stays
    // false.
    Sep sep{.bkc = CodeOfValue(kBreakKinds, format.kind),
            .xaPage = ShortLength(format.pageSize.width),
            .yaPage = ShortLength(format.pageSize.height),
            .dmPaperReq = PrinterPaperOf(format.pageSize.paperCode),
            .dmOrientPage = CodeOfValue(kOrientations, format.pageSize.width > format.pageSize.height
                                                           ? word::Orientation::landscape
                                                           : word::Orientation::portrait),
            .dxaLeft = ShortLength(format.marginLeft),
            .dxaRight = ShortLength(format.marginRight),
            .dyaTop = ShortLength(format.marginTop),
            .dyaBottom = ShortLength(format.marginBottom),
            .dyaHdrTop = ShortLength(std::max(format.headerDistance, 0)),
            .dyaHdrBottom = ShortLength(std::max(format.footerDistance, 0)),
            .fTitlePage = format.furniture->titlePage,
            .vjc = CodeOfValue(kPageAlignments, format.textAnchor),
            .fBiDi = format.isRightToLeft.value_or(document.m_bRightToLeft),
            .textFlow = format.isVertical ? Sep::msotxflTtoBA : 0,
            .clm = CodeOfValue(kGridTypes, format.gridType),
            .dyaLinePitch = format.linePitch > 0 ? ShortLength(format.linePitch) : kUsualPitch,
            .nfcPgn = NfcOf(format.pageNumberFormat),
            .fPgnRestart = format.firstPageNumber.has_value(),
            .pgnStart = ShortLength(format.firstPageNumber.value_or(1)),
            .rncFtn = document.m_FootnoteSettings.restart ? rncRstPage : rncCont};
    SetColumns(format, sep);
    SetPageBorders(document, format, sep);
    return sep;
}

// An empty story means that of the section before, so a header without text is written as an empty paragraph.
// Some programs have forgotten that story after a section that began within a page. A new file has equal
// texts once; one that is edited keeps its own.
void writeHeaderStories(DocWriterState& state) {
    const std::vector<ExportSection>& sections = state.text.sections;
    // One section with separate even pages is enough to set this for all, and FramesOf below needs
    // the final value.
    state.dop.fFacingPages = std::ranges::any_of(
        sections, [](const auto& section) { return section.format.furniture->evenAndOdd; });
    for (const ExportSection& section : sections) {
        const word::PageBorders borders = word::FindPageBorders(state.document, section.format);
        state.dop.fIncludeHeader |= borders.surroundHeader;
        state.dop.fIncludeFooter |= borders.surroundFooter;
    }
    PartText& text = state[TextPart::headers];
    // The separator stories come before those of the first section. They all start at 0 and are
    // empty.
    for (size_t separator = 0; separator < kSeparatorStoryCount; ++separator) state.headerTexts.add(0);

    // For each kind of story, the frame of the last section that needed it.
    HeaderFrames before{};
    bool beganWithinPage = false;
    for (const ExportSection& section : sections) {
        // After the exchange, beganWithinPage tells of this section and the returned value of the
        // one before. So this is true for the first section that starts a new page after a
        // continuous one, in a new file.
        const bool isForgotten =
            std::exchange(beganWithinPage, section.format.kind == BreakKind::continuous) &&
            !beganWithinPage && !state.numbers;
        const HeaderFrames frames = FramesOf(*section.format.furniture, state.dop.fFacingPages);
        for (size_t story = 0; story < kHeaderStoryCount; ++story) {
            // Added before the story can be skipped: the next one then starts at the same
            // position, and the empty range stands for inheritance.
            state.headerTexts.add(text.end());
            CFrame* frame = frames[story];
            const bool isNeeded = story < kFirstHeader || section.format.furniture->titlePage || frame;
            // A first-page story that is not needed leaves `before` as it was, so a later section
            // is compared with the last frame in use.
            CFrame* const inherited = isNeeded ? std::exchange(before[story], frame) : nullptr;
            const bool isSame = inherited == frame ||
                                (!state.numbers && FramesHaveSameText(state.document, inherited, frame));
            // A repeated story is still written where it would be forgotten, but without a frame
            // there is nothing to repeat.
            if (!isNeeded || (isSame && !(isForgotten && frame))) continue;
            // The story counts its lists from the beginning, and the counters of the other text
            // are not advanced by it.
            const ScopedValue ownLists(state.fileLists.counters(), {});
            state.lists.startHeader();
            StoryWriter(state, TextPart::headers)
                .write(CollectParagraphs(frame ? frame->getFirstLine() : nullptr));
            text.appendGuard();
        }
    }
}

}  // namespace kx::doc
