/*
 * Divides the text of a document into sections, notes and loose frames for writers. TextCollector
 * goes through the paragraphs once, opens a section where a line has one or where the format of a
 * page changes, and remembers a first paragraph for each page. Frames without an anchor are given
 * a paragraph from that map, so they must wait until it is complete. The result points to lines of
 * the document without owning them, and these must outlive it.
 */
#include "engine/xwp/export/sections.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <tuple>

#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/frame_compare.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"

namespace kx {
namespace {

SectionFurniture FurnitureOf(const CPage& page) {
    // An aliasing pointer made from an empty one has no owner: it never deletes the frame, and the
    // frame must outlive it.
    auto borrow = [](CFrame* frame) { return std::shared_ptr<CFrame>(std::shared_ptr<CFrame>(), frame); };
    return {.headers = {borrow(page.getHeaderFrame())}, .footers = {borrow(page.getFooterFrame())}};
}

CSectionBreak FormatOf(const CPage& page) {
    const CPageSetup& setup = page.m_Setup;
    CSectionBreak format{.pageSize = page.m_Size,
                         .marginLeft = setup.marginLeft,
                         .marginTop = setup.marginTop,
                         .marginRight = setup.marginRight,
                         .marginBottom = setup.marginBottom,
                         .headerDistance = page.m_HeaderSettings.m_nDistance,
                         .footerDistance = page.m_FooterSettings.m_nDistance,
                         .masterPage = page.m_nMasterPage,
                         .furniture = FurnitureOf(page)};
    // The spacing of the lines is still measured by the section that the page has left.
    if (const CSectionBreak* left = page.m_pSection.get()) {
        format.gridType = left->gridType;
        format.linePitch = left->linePitch;
    }
    if (setup.getColumnCount(0) < 2) return format;
    format.columnCount = setup.getColumnCount(0);
    format.equalWidth = false;
    for (const PageColumn& column : setup.rows.front().columns) {
        format.columnWidths.push_back(column.width);
        format.columnGaps.push_back(column.spacing);
    }
    format.columnGap = format.columnGaps.front();
    return format;
}

bool HaveSameFormat(const CWpDocument& document, const CSectionBreak& a, const CSectionBreak& b) {
    auto measures = [](const CSectionBreak& format) {
        return std::tie(format.pageSize.width, format.pageSize.height, format.marginLeft, format.marginTop,
                        format.marginRight, format.marginBottom, format.columnCount);
    };
    auto areSame = [&](const HeaderFooterSet& x, const HeaderFooterSet& y) {
        // The pointers come first because FramesHaveSameText is false for two null frames, while
        // two sections without a header must count as the same.
        return x.normal == y.normal || FramesHaveSameText(document, x.normal.get(), y.normal.get());
    };
    // The distances of header and footer, the line grid and the widths of single columns do not
    // count here. Both sections must already have their furniture, which is dereferenced
    // unchecked.
    return measures(a) == measures(b) && areSame(a.furniture->headers, b.furniture->headers) &&
           areSame(a.furniture->footers, b.furniture->footers);
}

int32_t TextWidthOf(const CSectionBreak& format) {
    // A negative margin counts by its size: a page of 12240 with margins of 1800 and -1800 leaves
    // 8640.
    return format.pageSize.width - std::abs(format.marginLeft) - std::abs(format.marginRight);
}

// A file has a header or footer once for all sections that share it. Tables and objects that were fitted to a
// wide page would lie off the others, so those of the narrowest pages stand for all.
void ShareFurnitureOfNarrowest(std::vector<ExportSection>& sections) {
    struct Shared {
        int32_t width;
        std::shared_ptr<CFrame> frame;
    };
    std::map<int32_t, Shared> narrowest;  // by link
    const auto forEachFrame = [&](const auto& visit) {
        for (auto& [format, paragraphs] : sections)
            for (HeaderFooterSet* set : {&format.furniture->headers, &format.furniture->footers})
                for (std::shared_ptr<CFrame>* frame : {&set->normal, &set->first, &set->even})
                    if (*frame && (*frame)->m_nLinkId != 0) visit(*frame, TextWidthOf(format));
    };
    // This pass must see all sections before the next one replaces a frame. With widths of 9360,
    // 12960 and 8640 for one link, the frame of the third goes into all three; of equal widths the
    // earliest stays.
    forEachFrame([&](const std::shared_ptr<CFrame>& frame, int32_t width) {
        Shared& shared = narrowest.try_emplace(frame->m_nLinkId, width, frame).first->second;
        if (width < shared.width) shared = {width, frame};
    });
    forEachFrame(
        [&](std::shared_ptr<CFrame>& frame, int32_t) { frame = narrowest.at(frame->m_nLinkId).frame; });
}

class TextCollector {
public:
    explicit TextCollector(CWpDocument& document) : m_document(document) {}

    DocumentText collect() {
        for (const Paragraph& paragraph : CollectParagraphs(getFirstLine(m_document))) {
            // Endnotes come in the same chain of lines as the body, and the note id of their first
            // line tells them apart.
            if (const int32_t note = paragraph.firstLine->m_nNoteId)
                m_text.endnotes[note].push_back(paragraph);
            else
                add(paragraph);
        }
        // A text without paragraphs still gets one section, which carries the paper size and
        // margins.
        if (m_text.sections.empty()) m_text.sections.push_back({FormatOf(firstPage())});
        for (const Paragraph& paragraph : CollectParagraphs(findNoteLine(m_document, NoteKind::footnote, 1)))
            m_text.footnotes[paragraph.firstLine->m_nNoteId].push_back(paragraph);
        ShareFurnitureOfNarrowest(m_text.sections);
        const auto backgroundOf = [&](const CPage& page) {
            const CPage* master = page.m_pBackground ? nullptr : page.getMasterPage(&m_document);
            return (master ? *master : page).m_pBackground.get();
        };
        // These three calls need the map that add has filled. They enter the backgrounds first,
        // then the document's own frames, then the overlays.
        collectPageLayers(backgroundOf, true);
        collectLooseFrames();
        collectPageLayers([](const CPage& page) { return page.m_pOverlay.get(); }, false);
        // Leaves the collector without its text, so collect can be called only once.
        return std::move(m_text);
    }

private:
    const CPage& firstPage() const {
        const CPage* page = m_document.m_Pages.getPage(1);
        return page ? *page : m_blankPage;
    }

    // The endless page has no paper format.
    const CPage& pageOf(const CLine& line) const {
        return m_document.m_bContinuousView || !line.getPage() ? firstPage() : *line.getPage();
    }

    bool holdsTable(const CLine& line) const {
        return std::ranges::any_of(line.m_Chars, [&](const CTextChar& cell) {
            const CFrame* frame = cell.getAnchoredFrame(&m_document);
            return frame && frame->isInline() && frame->getTable();
        });
    }

    bool endsWithPageBreak() const {
        if (m_text.sections.empty()) return false;
        const std::vector<Paragraph>& paragraphs = m_text.sections.back().paragraphs;
        return !paragraphs.empty() && paragraphs.back().lastLine->endsWithPageBreak();
    }

    void add(const Paragraph& paragraph) {
        const CLine& line = *paragraph.firstLine;
        const CPage& page = pageOf(line);
        // Read before m_nextPage is raised, so a paragraph that ends with a page break belongs to
        // the page before the break. In the endless view, paragraphs A, B with a break, and C have
        // the numbers 1, 1 and 2.
        const int32_t number = m_document.m_bContinuousView ? m_nextPage : page.m_nPageNumber;
        const auto [first, startsPage] = m_firstLines.try_emplace(number, &line);
        if (paragraph.lastLine->endsWithPageBreak()) ++m_nextPage;
        // The first paragraph without a table replaces one that holds a table; later ones change
        // nothing, as the entry then holds no table.
        if (!startsPage && holdsTable(*first->second) && !holdsTable(line)) first->second = &line;
        if (line.m_pSection) {
            // Must be asked before emplace_back: after it the last section is the new one, which
            // has no paragraphs, and the answer would be false each time.
            const bool followsPageBreak = endsWithPageBreak();
            CSectionBreak& format = m_text.sections.emplace_back(*line.m_pSection).format;
            if (!format.furniture) format.furniture = FurnitureOf(page);
            // The first section of a document may be of any kind, until a page is inserted before it.
            if (followsPageBreak &&
                (format.kind == BreakKind::continuous || format.kind == BreakKind::column))
                format.kind = BreakKind::page;
        } else if (m_text.sections.empty()) {
            m_text.sections.push_back({FormatOf(page)});
        } else if (startsPage && !page.m_Flow.section && !page.m_pSection) {
            // A page without a section of its own begins one only when its format differs from
            // that of the last section. A landscape page between portrait ones begins a section,
            // and the portrait page after it another.
            CSectionBreak format = FormatOf(page);
            if (!HaveSameFormat(m_document, format, m_text.sections.back().format))
                m_text.sections.push_back({std::move(format)});
        }
        ExportSection& section = m_text.sections.back();
        // The page of the section's first paragraph can add lines between the columns, but does
        // not take away those that the section already has.
        if (section.paragraphs.empty())
            section.format.hasColumnLines |=
                page.m_Setup.hasSeparator && page.m_Setup.separatorColor != CPageSetup::kNoColor;
        section.paragraphs.push_back(paragraph);
    }

    void addLooseFrame(const CPage& page, CFrame& frame) {
        // Without a paragraph there is nothing to anchor to, and the frame is not entered.
        if (m_firstLines.empty()) return;
        const int32_t number = page.m_nPageNumber;
        const auto first = m_firstLines.find(number);
        const bool isFilledByTable = first == m_firstLines.end() ||
                                     (holdsTable(*first->second) && !hasPlaceBeforeTable(*first->second));
        // The paragraph found in a cell replaces the entry of the page, so the page's later frames
        // start from it.
        if (isFilledByTable && !m_document.m_bContinuousView)
            if (const CLine* line = findParagraphInTable(page)) m_firstLines.insert_or_assign(number, line);
        // Takes the last page up to this one that has an entry, or else the first one after it:
        // with entries for pages 2 and 5, a frame on page 4 goes to 2, and so does one on page 1.
        auto after = m_firstLines.upper_bound(number);
        m_text.looseFrames.emplace((after == m_firstLines.begin() ? after : --after)->second, &frame);
    }

    // On a page that a table fills: the middle one of those that begin there, which other programs, whose
    // rows have other heights, will not put on another page.
    const CLine* findParagraphInTable(const CPage& page) const {
        std::vector<const CLine*> found;
        const CLine* line = page.getFirstLine();
        for (const CTextChar& anchor : line ? line->m_Chars : CTextCharArray()) {
            const CFrame* frame = anchor.getAnchoredFrame(&m_document);
            if (!frame || !frame->isInline() || !frame->getTable()) continue;
            for (const CFrame* cell : frame->getTable()->getCellFrames())
                for (const CLine* inCell = cell->getFirstLine(); inCell; inCell = inCell->getNextInList())
                    if (inCell->m_bParaStart) found.push_back(inCell);
        }
        // Of five paragraphs this is the one with index 2, of four also index 2.
        return found.empty() ? nullptr : found[found.size() / 2];
    }

    void collectLooseFrames() {
        for (CFrame& frame : m_document.m_Frames) {
            if (!frame.m_pAnchorLine && !frame.isInline() && frame.m_pPage)
                addLooseFrame(*frame.m_pPage, frame);
        }
    }

    void collectPageLayers(const std::function<CFrame*(const CPage&)>& layerOf, bool isBehindText) {
        if (m_document.m_bSlides) return;
        for (const auto& page : m_document.m_Pages) {
            CFrame* frame = layerOf(*page);
            CPictureFrame* picture = AsPictureFrame(frame);
            if (!frame || (picture && !picture->getPictureData())) continue;
            // The copy is changed in place of the original, and a master's background gives a copy
            // for each page that uses it. pageLayers holds the copy, while looseFrames only points
            // to it.
            CFrame& copy = *m_text.pageLayers.emplace_back(frame->clone());
            copy.m_pPage = page.get();
            copy.m_nInlineMode = CFrame::kFloating;
            copy.m_nWrapMode = WrapMode::none;
            copy.m_bBehindText = isBehindText;
            addLooseFrame(*page, copy);
        }
    }

    CWpDocument& m_document;
    CPage m_blankPage;
    int32_t m_nextPage = 1;  // by the breaks in the text, which are all that the endless page has of pages
    DocumentText m_text;
    // The first paragraph that begins on each page, by the page's number. A table gives way to a text behind
    // it: a file may have no paragraph there in which frames could be anchored.
    std::map<int32_t, const CLine*> m_firstLines;
};

}  // namespace

CSectionBreak getSectionLike(const CPage& page) {
    CSectionBreak section = FormatOf(page);
    // The furniture from FormatOf only borrows the frames of the page, so the section handed out
    // does not keep it.
    section.furniture.reset();
    return section;
}

DocumentText CollectDocumentText(CWpDocument& document) { return TextCollector(document).collect(); }

}  // namespace kx
