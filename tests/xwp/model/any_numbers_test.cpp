// Files bring any numbers: none may upset the sums that are made of them.

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/line_metrics.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// No result is looked at: the test passes if all rounds end without a crash or a hang. A sanitizer
// build would also report signed overflow, such as 1 added to the largest int32_t.
TEST(TextModel, SurvivesAnyNumbers) {
    TextDocument document;
    // With a fixed seed mt19937 gives the same numbers in each run, so a failing round can be
    // repeated.
    std::mt19937 random(1);
    auto any = [&]() -> int32_t {
        constexpr int32_t kLimits[] = {std::numeric_limits<int32_t>::min(), -1, 0, 1, 1000,
                                       std::numeric_limits<int32_t>::max()};
        // Three draws in four take one of the six listed numbers, whose extremes make sums
        // overflow soonest; the fourth takes any 32 bits, read as signed.
        return random() % 4 ? kLimits[random() % std::size(kLimits)] : static_cast<int32_t>(random());
    };
    CFrame& column = document.addPage();
    CPage& page = *column.m_pPage;
    CLine& line = TextDocument::addLine(column, u"text\n");
    CLine& next = TextDocument::addLine(column, u"more\n");
    CFrame& floating = document.addAnchored(next, 1);
    floating.m_nInlineMode = 0;
    document.m_bContinuousView = true;
    for (FrameType type : {FrameType::header, FrameType::footer, FrameType::noteArea}) {
        page.m_pPageFrames->append(std::make_unique<CFrame>(type));
    }
    for (int i = 0; i < 20000; ++i) {
        page.m_Size = {any(), any()};
        // A reference, so the setup carries its state over: each round starts from what mergeRows
        // and the calls before it left behind.
        CPageSetup& setup = page.m_Setup;
        setup.setMargins(page.m_Size, any(), any(), any(), any());
        // The remainder keeps the column count within -15 to 15, so zero and negative counts come
        // up but not millions of columns.
        for (int row = 0; row < 3; ++row) setup.setColumns(page.m_Size, row, any() % 16, any());
        setup.resize(page.m_Size, any(), any());
        setup.getRowSeparator(1, any());
        setup.getColumnSeparator(0, 1);
        setup.frameInColumn(&column);
        setup.mergeRows();
        page.m_HeaderSettings.setFromMargin(any());
        page.m_HeaderSettings.m_nTextGap = page.m_FooterSettings.m_nTextGap = any();
        document.m_FootnoteSettings.gapAbove = any();
        for (CFrame& frame : *page.m_pPageFrames) frame.m_rcFrame = {any(), any(), any(), any()};
        page.getBodyRect();
        page.getTextArea(column, true);

        CParaAttr attr;
        attr.lineRule = static_cast<LineRule>(random() % 4);
        // The double reaches about 2.1e12, far past int32_t, so code that turns the line value
        // into a whole number must cope with one that doesn't fit.
        attr.lineValue = any() * 1e3;
        attr.spaceAfter = any();
        attr.borderSides = kBorderBottom;
        attr.borderWidth = any(), attr.borderSpaceBottom = any();
        attr.leftIndent = any(), attr.firstIndent = any();
        attr.defaultTab = any();
        attr.rightIndent = any();
        attr.tabs = {{any(), 0, TabKind::right}};
        TabKind kind;
        attr.nextTabStop(document, any(), any(), kind, any());
        // Both lines take the same index, so next follows a paragraph with the same border and
        // spacing.
        line.m_nParaAttr = next.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
        line.m_nBaseline = any(), line.m_nAscent = any(), line.m_nDescent = any();
        column.m_rcFrame = {any(), any(), any(), any()};
        column.m_rcTextInset = {any(), any(), any(), any()};
        column.isTextOverflowing();
        line.getTop();
        getLineBottom(column, line);

        next.m_nBaseline = any(), next.m_nAscent = any();
        // One position more than there are characters, so 6 for the five of "more\n", and all of
        // them the same number. The flag after it is set by hand because no layout runs here.
        next.m_Positions = std::vector<int32_t>(next.getCharCount() + 1, any());
        next.m_bPositionsValid = true;
        column.m_nTextAnchor = static_cast<TextAnchor>(random() % 3);
        document.m_bCompatLayout = random() % 2;
        floating.m_rcFrame = {any(), any(), any(), any()};
        floating.m_nHorzRelative = static_cast<HorzRelative>(random() % 5);
        floating.m_nVertRelative = static_cast<VertRelative>(random() % 5);
        updateAnchorOffsets(floating);
    }
}

}  // namespace
}  // namespace kx
