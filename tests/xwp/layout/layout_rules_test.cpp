// What users see on the pages of any document: no text is lost below a page or behind a picture, and
// paragraphs are divided as their formats allow it.
#include <gtest/gtest.h>

#include "engine/common/text/utf8.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/compose/wrap_segments.h"
#include "tests/xwp/layout/random_document.h"

namespace kx {
namespace {

using enum RandomDocument::Feature;

// The constructor walks through the lines of each column and collects what is wrong in text, so an
// empty text means that the rules are kept. It refers to the document, which must be laid out
// before and outlive it.
class BrokenRules {
public:
    explicit BrokenRules(const RandomDocument& document) : m_document(document) {
        for (const auto& page : document.m_Pages) {
            for (const CFrame& column : *page->m_pColumns) {
                for (const CLine* line = column.getFirstLine(); line; line = line->getNextInList()) {
                    checkPlace(column, *line);
                    if (hidesText(column, *line)) report(*line, "behind a frame");
                }
                if (column.getLastLine()) checkBreakAfter(*column.getLastLine());
            }
        }
    }
    std::string text;

private:
    const CParaAttr& attrOf(const CLine& line) const {
        return m_document.m_ParaAttrPool.get(line.m_nParaAttr);
    }
    void report(const CLine& line, const char* what) {
        text += std::string(what) + " on page " + std::to_string(line.getPage()->m_nPageNumber) + ": " +
                Utf16ToUtf8(FlowDocument::TextOf(line)) + "\n";
    }

    // The first line of a column has to be somewhere, whether there is room or not.
    void checkPlace(const CFrame& column, const CLine& line) {
        // The positions of a line that was not laid out mean nothing, so its place is not judged
        // any further.
        if (!line.isPlaced() || line.m_bNeedsLayout) return report(line, "not laid out");
        const CLine* before = line.getPrevInList();
        if (!before) return;
        if (line.getTop() < before->getTop()) report(line, "above the line before it");
        // Lines that may reach below the column are left out: those that hold a table, those of an
        // exact height, and blank ones that merely carry a page break.
        const bool needsRoom = !line.m_Holds.table && attrOf(line).lineRule != LineRule::exact &&
                               !(line.isBlank() && line.endsWithPageBreak());
        if (needsRoom && line.m_nBaseline > computeBottomLimit(column)) report(line, "below its column");
    }

    bool hidesText(const CFrame& column, const CLine& line) const {
        if (!line.getPrevInList() || attrOf(line).lineRule == LineRule::exact) return false;
        const FrameAxes axes(column);
        return std::ranges::any_of(m_document.m_Frames, [&](const CFrame& frame) {
            if (frame.m_pPage != column.m_pPage || !IsWrapObstacle(frame)) return false;
            CWrapRect obstacle = GetWrapObstacle(frame);
            // The obstacle is turned into the direction of the column's lines, so that the
            // comparison also holds for vertical text.
            obstacle.rect = axes.toLines(obstacle.rect);
            for (int32_t i = 0; i < line.getCharCount(); ++i) {
                // Each character is tested by a strip one twip wide, just inside its leading edge.
                // A letter that only touches an obstacle is therefore not reported, nor is a space
                // behind it.
                const int32_t x = line.m_Positions[i] + 1;
                const bool isVisible = IsPlainTextCharacter(*line.getChar(i)) && line.getChar(i)->code > ' ';
                if (isVisible && Obstructs(obstacle, {x, line.getTop(), x + 1, line.m_nBaseline}))
                    return true;
            }
            return false;
        });
    }

    // The line is the last of its column.
    void checkBreakAfter(const CLine& line) {
        const CLine* next = line.getNextLine();
        if (!next || line.endsWithBreak() || line.m_Holds.table || next->m_Holds.table) return;
        const CParaAttr& attr = attrOf(line);
        // Goes back to the start of the paragraph, or to the top of the column if the paragraph
        // began in an earlier one.
        const CLine* start = &line;
        while (!start->m_bParaStart && start->getPrevInList()) start = start->getPrevInList();
        // Moving the whole paragraph helps only if something stays above it; at the top of a
        // column the keep rules have to give way.
        const bool mayMove = start->m_bParaStart && start->getPrevInList();
        if (line.m_bParaEnd) {
            // A paragraph that follows another one kept with its next is not judged, since such a
            // chain may be too long for a column.
            const bool isHeading =
                mayMove && attr.keepWithNext && !attrOf(*start->getPrevInList()).keepWithNext;
            if (isHeading && !attrOf(*next).pageBreakBefore) report(line, "not kept with the next");
            return;
        }
        if (mayMove && attr.keepLinesTogether) report(line, "lines not kept together");
        if (!attr.widowControl || !line.getPrevInList()) return;
        // The paragraph goes on in the next column, so its first line is left alone here.
        // Likewise, if the line after this one ends the paragraph, it stands alone there.
        if (line.m_bParaStart) report(line, "an orphan");
        if (next->m_bParaEnd && !next->isBlank()) report(*next, "a widow");
    }

    const RandomDocument& m_document;
};

TEST(PagesOfAnyDocument, ShowAllTextAsItsFormatsAllow) {
    // Ten seeds with four sets of features make forty documents. The first set has no features, so
    // plain text is covered too.
    constexpr uint32_t kCases[] = {0, kKeepRules, kObjects, kKeepRules | kSections | kFootnotes};
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        for (const uint32_t features : kCases) {
            RandomDocument document(seed, features, false);
            document.layOut();
            EXPECT_EQ(BrokenRules(document).text, "") << "seed " << seed << ", features " << features;
        }
    }
}

}  // namespace
}  // namespace kx
