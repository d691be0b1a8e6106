// Composing one line: which characters it holds, where each is, and how high the line is.
//
//   measured_text   the widths and the drawn forms of the characters
//   fill_line       how many fit into each free segment, tabs, and where the line breaks
//   align_line      alignment, and the order of mixed directions
//   line_composer   the search for room beside and below frames in the way, and writing the line
//
// Whether the line fits into its frame, and the frames anchored in it, are handled by the layout
// (layout/frame_filler.h).
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/compose/measured_text.h"
#include "engine/xwp/compose/wrap_segments.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {

// The height of the free band for an inline table. The table's own height is only known after it was placed.
constexpr int32_t kTableBandHeight = 240;

// Gives the line the paragraph attributes of the line before it, unless that ends its paragraph. True when
// this changed anything.
bool joinParagraph(CLine& line);

// The buffers are reused from line to line. Text in an inline frame needs another composer.
class CLineComposer {
public:
    CLineComposer(CWpDocument& document, CharMetrics& metrics, InlineFrameSizer sizer = {})
        : m_document(document), m_metrics(metrics), m_text(document, metrics, std::move(sizer)) {}

    // The line must have characters and be in a frame. It is placed at `top`, or further down when obstacles,
    // which are in the frame's axes, leave no room there. Characters that do not fit are moved to the next
    // line, and characters that fit are taken from it. The next line is then dirty, or removed if it became
    // empty.
    void compose(CLine& line, int32_t top, std::span<const CWrapRect> obstacles);

private:
    // Characters that are in one segment.
    struct Run {
        int32_t from = 0;
        int32_t to = 0;
        WrapSegment segment;
    };
    enum class Fit : uint8_t { wholeWords, atLeastOneChar };

    // ---- line_composer.cpp
    void prepareLine(CLine& line);
    void placeVertically(std::span<const CWrapRect> obstacles);
    bool fillBand(std::span<const CWrapRect> obstacles, int32_t& bandHeight);
    void recomputeHeights();
    int32_t getRoomForFonts();
    void includeSpacing();
    void takeCharacters();
    void finishLine();
    void scanLineContent();
    void storeDrawing();

    // ---- fill_line.cpp. Indexes count from the start of the line.
    void fillLine(Fit fit);
    int32_t fillSegment(int32_t from, const WrapSegment& segment, Fit fit);
    int32_t placeTable(int32_t index, int32_t x);
    void measureTabsIn(const WrapSegment& segment);
    int32_t getRoomToPageEdge() const;
    int32_t placeTab(int32_t index, int32_t x, int32_t& limit);
    int32_t getLabelTabStop(int32_t x, int32_t limit, int32_t hangingStop) const;
    int32_t fitAfterTab(int32_t index, TabKind kind, int32_t room);
    int32_t alignNumber(int32_t x, int32_t limit);
    bool mayOverhang(int32_t index, int32_t excess);
    int32_t chooseBreak(int32_t from, int32_t index, Fit fit);
    int32_t keepOnLine(int32_t index);
    bool isHanging(int32_t index);
    bool canHangPunctuation(int32_t index);
    int32_t applyLineBreakRules(int32_t from, int32_t index);
    int32_t findWordBreak(int32_t from, int32_t index);
    bool mayBreakBefore(int32_t from, int32_t index);
    bool mayBreakThai(int32_t before, int32_t index);
    bool breaksAnywhere(const MeasuredChar& at) const;
    int32_t breakBeforeMarks(int32_t from, int32_t index);

    // ---- align_line.cpp
    void alignLine();
    void alignRun(const Run& run, bool isLast);
    int32_t getAlignmentShift(const Run& run, ParaAlign align, int32_t slack);
    bool isPictureAlone(const Run& run);
    void justify(const Run& run, int32_t contentEnd, int32_t slack, bool atSpaces);
    void resolveLevels();
    void placeRun(const Run& run, int32_t x);

    CWpDocument& m_document;
    CharMetrics& m_metrics;
    MeasuredText m_text;
    CLine* m_line = nullptr;
    const CFrame* m_frame = nullptr;
    const CParaAttr* m_para = nullptr;
    LineExtent m_extent;
    int32_t m_frameLength = 0;
    struct TabMeasures {
        int32_t origin = 0;     // from which the stops are measured
        int32_t farthest = 0;   // that a line may reach for a stop
        int32_t textStart = 0;  // behind the indents, from the origin
    };
    TabMeasures m_tabs;

    std::vector<WrapSegment> m_segments;
    std::vector<Run> m_runs;
    std::vector<int32_t> m_order;  // of a run from the left
    int32_t m_count = 0;           // characters on the line
    bool m_hasEnded = false;       // by a line break or a table: no further segment is filled
    bool m_isObstructed = false;
    bool m_hasStopBeyond = false;  // a tab stop beyond the frame: what is beside that matters, too
    bool m_hasTable = false;
    bool m_isRightToLeft = false;  // any of it
    int32_t m_top = 0;
    int32_t m_ascent = 0;
    int32_t m_descent = 0;
};

}  // namespace kx
