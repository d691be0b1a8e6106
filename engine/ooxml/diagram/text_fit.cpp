/*
 * Chooses the font sizes of a diagram's texts and builds the formatted text from them. FitTexts
 * measures each text with a TextMeter against the room in its shape, stores the result in the
 * node's fontSize and then evens out the sizes of related nodes. TextOfNode must come after it,
 * since it reads that size and gives nothing while it is 0. NeededTextHeight works without a
 * stored size and answers how high a text becomes at a given width. Measuring and output share the
 * functions for margins, spacing, bullets and secondary sizes, so a change there affects both
 * alike.
 */
#include "engine/ooxml/diagram/text_fit.h"

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/font/text_measure.h"
#include "engine/ooxml/diagram/constraints.h"
#include "engine/ooxml/diagram/draw.h"
#include "engine/shape/geometry/shape_geometry.h"

namespace kx::dml {

namespace {

using Type = DiagramConstraintType;

constexpr double kTwipsOfPoint = 20;
// Shares of the font size.
constexpr double kUsualMargin = 0.56, kUsualSecondaryFont = 0.78, kLineHeight = 1.2;

constexpr Named<TextAlignment> kAlignments[] = {
    {"l", TextAlignment::left}, {"ctr", TextAlignment::center}, {"r", TextAlignment::right}};
constexpr Named<TextAnchor> kAnchors[] = {
    {"t", TextAnchor::top}, {"mid", TextAnchor::center}, {"b", TextAnchor::bottom}};

double WantedFontSize(const DiagramNode& node) {
    // The secondary size stands in for a missing primary one, and without both the search starts
    // at the largest size.
    const double size = node.valueOf(Type::primFontSz, node.valueOf(Type::secFontSz, kLargestDiagramFont));
    return std::clamp<double>(size, 1, kLargestDiagramFont);
}

// Otherwise the sizes in the text are left over from an earlier layout.
bool HasSizesOfAuthor(const DiagramNode& node, const DiagramPoint& point) {
    return point.prSet.custT || (node.presPoint && node.presPoint->prSet.custT);
}

// In points, the largest of a text whose author has chosen all sizes. It is not fitted to its shape.
std::optional<double> SizeOfAuthor(const DiagramNode& node) {
    // One point without sizes of the author is enough for the whole text to be fitted. Sizes are
    // in hundredths of a point, so 1800 gives 18. If no run has a size there is nothing to keep,
    // and the text is fitted too.
    int32_t largest = 0;
    for (const DiagramPoint* point : node.dataPoints) {
        if (!HasSizesOfAuthor(node, *point)) return {};
        for (const TextParagraph& paragraph : point->text.paragraphs)
            for (const TextRun& run : paragraph.runs)
                largest = std::max(largest, run.rPr ? run.rPr->size.value_or(0) : 0);
    }
    return largest > 0 ? std::optional(largest / 100.0) : std::nullopt;
}

// In twips. A margin that depends on the font size is scaled with it.
int32_t MarginOf(const DiagramNode& node, Type side, double fontSize) {
    // A margin of 36 points that follows a wanted font size of 60 becomes 12 points, or 240 twips,
    // at size 20. A margin that does not follow the font stays the same at each size.
    const std::optional<DiagramValue> margin = node.findValue(side);
    const double points = !margin               ? fontSize * kUsualMargin
                          : margin->followsFont ? margin->number * fontSize / WantedFontSize(node)
                                                : margin->number;
    return ToInt(std::clamp(points, 0.0, 1e4) * kTwipsOfPoint);
}

// 0 for text without a bullet.
int32_t BulletLevelOf(const DiagramNode& node, const DiagramPoint& point) {
    // Levels count from the depth of the first point, which has level 1. With the default of 2
    // that point has no bullet, its children have bullet level 1 and their children 2. A value of
    // 0 turns bullets off. The node must have at least one data point.
    const int32_t firstWithBullet = std::clamp(ToInt(node.alg.number("stBulletLvl", 2)), 0, 9);
    const int32_t level = point.depth - node.dataPoints.front()->depth + 1;
    return firstWithBullet == 0 ? 0 : std::clamp(level - firstWithBullet + 1, 0, 8);
}

bool HasBullets(const DiagramNode& node) {
    return std::ranges::any_of(node.dataPoints, [&](auto* point) { return BulletLevelOf(node, *point) > 0; });
}

// Percent of a line (ECMA-376 21.4.7.35, lnSpPar to lnSpAfChP).
struct Spacing {
    double line, after;
};
Spacing SpacingOf(const DiagramNode& node, const DiagramPoint& point) {
    if (BulletLevelOf(node, point) == 0)
        return {node.alg.number("lnSpPar", 90), node.alg.number("lnSpAfParP", 35)};
    return {node.alg.number("lnSpCh", 90), node.alg.number("lnSpAfChP", 15)};
}

double FontSizeOf(const DiagramNode& node, const DiagramPoint& point, double primary) {
    if (BulletLevelOf(node, point) == 0) return primary;
    const double wanted = WantedFontSize(node);
    // The secondary size is kept as a ratio, so it shrinks with the primary one: constraints of 40
    // and 20 give 15 when the primary size is 30. It is never larger than the primary size.
    return primary *
           std::clamp(node.valueOf(Type::secFontSz, wanted * kUsualSecondaryFont) / wanted, 0.1, 1.0);
}

// Twips, for each level.
int32_t BulletIndentOf(double fontSize) { return ToInt(fontSize * kTwipsOfPoint * 0.8); }

bool ShowsText(const DiagramNode& node) {
    // A visible node with a text partner does not show the text itself. Text of spaces and line
    // breaks alone counts as none. A node that passes has a data point, which BulletLevelOf relies
    // on.
    const bool isInOtherBox = node.isVisible() && node.textPartner;
    return node.is(DiagramNode::Algorithm::tx) && !isInOtherBox &&
           std::ranges::any_of(node.dataPoints, [](const DiagramPoint* point) {
               return point->text.plainText().find_first_not_of(u"\n ") != std::u16string::npos;
           });
}

// Words are not broken: if one is too wide, the text does not fit.
class TextMeter {
public:
    // Measures each word once at a large size. extent() then only scales the widths, so trying
    // many font sizes needs no further font access. The meter keeps references to the node and its
    // points, which must outlive it.
    TextMeter(const DiagramNode& node, const DmlTheme& theme) : m_node(node) {
        CTextMeasure measure;
        measure.setDeviceMetrics(MappingMode::twips, 100, 96, 96);
        measure.setFaceName(theme.minorFont ? theme.minorFont->latin : u"Arial");
        measure.setSize(kMeasuredSize);
        m_space = measure.getCharWidth(u' ');
        for (const DiagramPoint* point : node.dataPoints) addLines(*point, measure);
    }

    size_t length() const { return m_length; }

    // Twips, with the margins.
    DiagramSize extent(double fontSize, double width) const {
        // The side margins are part of the start position of a row, so x can be compared with the
        // full width.
        const double sides =
            MarginOf(m_node, Type::lMarg, fontSize) + MarginOf(m_node, Type::rMarg, fontSize);
        DiagramSize extent{
            sides, 1.0 * MarginOf(m_node, Type::tMarg, fontSize) + MarginOf(m_node, Type::bMarg, fontSize)};
        for (const Line& line : m_lines) {
            const double size = FontSizeOf(m_node, *line.point, fontSize),
                         scale = size * kTwipsOfPoint / kMeasuredSize;
            // Wrapped rows start here too, level with the text after the bullet.
            const double start = sides + BulletLevelOf(m_node, *line.point) * BulletIndentOf(size);
            double x = start, rows = 1;
            for (int32_t word : line.words) {
                // The first word of a row is not wrapped, even if it is too wide. It then makes
                // the extent wider than the given width, which tells the caller that the text does
                // not fit.
                if (x > start && x + word * scale > width) {
                    x = start;
                    ++rows;
                }
                extent.width = std::max(extent.width, x + word * scale);
                // The space moves only the next word. It does not count for the width, so a row
                // may end with one.
                x += (word + m_space) * scale;
            }
            const Spacing spacing = SpacingOf(m_node, *line.point);
            const double after = &line == &m_lines.back() ? 0 : spacing.after;
            // Two rows at size 10 with 90 percent line spacing and 35 percent after them are (180
            // + 35) / 100 * 10 * 1.2 * 20 = 516 twips high.
            extent.height += (rows * spacing.line + after) / 100 * size * kLineHeight * kTwipsOfPoint;
        }
        return extent;
    }

private:
    static constexpr int32_t kMeasuredSize = 2000;
    static constexpr char32_t kFirstIdeograph = 0x2E80;

    // The part of a point between two line breaks, with word widths at kMeasuredSize. There is at
    // least one word, if only of width 0, so that words.back() is valid.
    struct Line {
        const DiagramPoint* point;
        std::vector<int32_t> words;
    };

    void addLines(const DiagramPoint& point, const CTextMeasure& measure) {
        m_lines.push_back({&point, {0}});
        const std::u16string text = point.text.plainText();
        for (std::u16string_view rest = text; !rest.empty();) {
            const char32_t unit = TakeCharacter(rest);
            std::vector<int32_t>& words = m_lines.back().words;
            // Line breaks and spaces count as well; the total is the measure of work for the
            // budget.
            ++m_length;
            if (unit == u'\n')
                m_lines.push_back({&point, {0}});
            else if (unit == u' ')
                words.push_back(0);
            else if (unit >= kFirstIdeograph)
                words.push_back(measure.getCharWidth(unit) - m_space);
            else
                words.back() = ToInt(1.0 * words.back() + measure.getCharWidth(unit));
        }
    }

    const DiagramNode& m_node;
    std::vector<Line> m_lines;
    int32_t m_space = 0;
    size_t m_length = 0;
};

// Twips.
DiagramSize TextRoomOf(const DiagramNode& node) {
    // The room is the text rectangle of the shape's geometry, which can be smaller than the node's
    // box. Its sides are exchanged for a rotation that is not a multiple of 180.
    const ShapePropertiesHandler form = GeometryOfNode(node);
    ShapeGeometry geometry(form.presetType());
    form.applyGeometry(geometry);
    geometry.setSize(ToInt(node.box.width * kTwipsOfMillimetre), ToInt(node.box.height * kTwipsOfMillimetre));
    const auto& room = geometry.outline().text;
    const DiagramSize size{1.0 * room.right - room.left, 1.0 * room.bottom - room.top};
    return (node.shape.rot % 180 != 0) ? DiagramSize{size.height, size.width} : size;
}

// Nodes with a font size from the same constraint keep equal sizes.
void EqualiseFonts(DiagramNode& root, WorkBudget& budget) {
    auto equalise = [&](DiagramNode& scope, const DiagramNodeFilter& filter) {
        double smallest = kLargestDiagramFont;
        std::vector<DiagramNode*> peers;
        scope.forEach([&](DiagramNode& node) {
            budget.spend(1);
            // Nodes without text have size 0 and would pull all peers down to it. Sizes of the
            // author neither change nor limit the others.
            if (node.fontSize == 0 || !node.matches(filter) || SizeOfAuthor(node)) return;
            peers.push_back(&node);
            smallest = std::min(smallest, node.fontSize);
        });
        // Sizes of 24, 18 and 30 all become 18. This waits until the whole scope has been visited,
        // as the smallest may come last.
        for (DiagramNode* peer : peers) peer->fontSize = smallest;
    };
    root.forEach([&](DiagramNode& node) {
        // A constraint on the node itself has no peers. Where scopes overlap, a later constraint
        // starts from sizes that an earlier one has already lowered.
        for (const DiagramConstraint* constraint : node.constraints)
            if (IsFontSize(constraint->type) &&
                constraint->target.relation != DiagramNodeFilter::Relation::self)
                equalise(node, constraint->target);
    });
}

std::shared_ptr<DmlParagraphProperties> FormatFor(const DiagramNode& node, const DiagramPoint& point,
                                                  const DmlParagraphProperties* own,
                                                  std::optional<TextAlignment> alignment) {
    // Works on a copy, so the paragraph properties in the data model stay as they are. Alignment
    // and spacing of the paragraph itself take precedence over those of the layout.
    auto format = std::make_shared<DmlParagraphProperties>(own ? *own : DmlParagraphProperties());
    if (!format->alignment) format->alignment = alignment;
    const Spacing spacing = SpacingOf(node, point);
    for (const auto& [kind, percent] :
         {std::pair(TextSpacing::Kind::line, spacing.line), {TextSpacing::Kind::after, spacing.after}}) {
        if (!format->spacingOf(kind)) format->setSpacing(kind, {true, ToInt(percent)});
    }
    if (const int32_t level = BulletLevelOf(node, point); level > 0) {
        const int32_t indent = BulletIndentOf(FontSizeOf(node, point, node.fontSize));
        // Unlike alignment, the indents replace the paragraph's own, since the text was measured
        // with them. At level 2 and size 20 the text starts at 640 twips and the bullet 320 before
        // it.
        format->leftMargin = level * indent;
        format->indent = -indent;
        format->bullet.emplace().character = u'•';
    }
    return format;
}

void SetFontSize(const DiagramNode& node, const DiagramPoint& point, TextParagraph& paragraph) {
    const bool hasOwnSizes = !node.presPoint || HasSizesOfAuthor(node, point);
    // Cut to whole points first, then turned into hundredths.
    const int32_t size = ToInt(FontSizeOf(node, point, node.fontSize)) * 100;
    auto setSize = [&](std::shared_ptr<DmlRunProperties>& format) {
        format = std::make_shared<DmlRunProperties>(format ? *format : DmlRunProperties());
        // A size left over from an earlier layout is overwritten; one of the author is kept, and
        // only runs without a size get the computed one.
        if (!format->size || !hasOwnSizes) format->size = size;
    };
    for (TextRun& run : paragraph.runs) setSize(run.rPr);
    setSize(paragraph.endParaRPr);
}

}  // namespace

std::optional<TextBodyHandler> TextOfNode(const DiagramNode& node) {
    if (node.fontSize == 0) return std::nullopt;
    const bool hasBullets = HasBullets(node);
    TextBodyHandler body;
    BodyProperties& box = body.bodyPr.emplace();
    box.lIns = MarginOf(node, Type::lMarg, node.fontSize);
    box.tIns = MarginOf(node, Type::tMarg, node.fontSize);
    box.rIns = MarginOf(node, Type::rMarg, node.fontSize);
    box.bIns = MarginOf(node, Type::bMarg, node.fontSize);
    // One point with a bullet decides for the whole node: the text then goes to the top by
    // default, and its alignment is always left.
    box.anchor = ValueOfName(
        kAnchors, hasBullets ? node.alg.param("txAnchorVertCh", "t") : node.alg.param("txAnchorVert", "mid"));
    const auto alignment =
        ValueOfName(kAlignments, hasBullets ? "l" : node.alg.param("parTxLTRAlign", "ctr"));
    for (const DiagramPoint* point : node.dataPoints) {
        for (TextParagraph paragraph : point->text.paragraphs) {
            paragraph.pPr = FormatFor(node, *point, paragraph.pPr.get(), alignment);
            SetFontSize(node, *point, paragraph);
            body.paragraphs.push_back(std::move(paragraph));
        }
    }
    return body;
}

double NeededTextHeight(const DiagramNode& node, double width, const DmlTheme& theme) {
    if (!ShowsText(node)) return 0;
    // Uses the size that is wanted, not the one a fit would give, so the result can serve to
    // choose the height of a shape.
    const double size = SizeOfAuthor(node).value_or(WantedFontSize(node));
    return TextMeter(node, theme).extent(size, width * kTwipsOfMillimetre).height / kTwipsOfMillimetre;
}

bool FitTexts(DiagramNode& root, const DmlTheme& theme, WorkBudget& budget) {
    constexpr double kSlack = 2;  // twips
    // A shape may be slightly too low even for one line at the smallest size.
    constexpr double kNearly = 0.85;
    bool allFit = true;
    root.forEach([&](DiagramNode& node) {
        if (!ShowsText(node)) return;
        // Not fitted, so a text that is too large here does not make the result false.
        if (const std::optional<double> size = SizeOfAuthor(node)) {
            node.fontSize = *size;
            return;
        }
        const TextMeter meter(node, theme);
        // Each tried size walks through the text again. The search makes at most 7 tries: the
        // wanted size, then up to 6 halvings of the range from 5 to 64.
        budget.spend(meter.length() * 8);
        const DiagramSize room = TextRoomOf(node);
        const int wanted = ToInt(WantedFontSize(node));
        node.fontSize = LargestFittingSize(wanted, [&](int size) {
            const DiagramSize extent = meter.extent(size, room.width);
            return extent.width <= room.width + kSlack && extent.height <= room.height + kSlack;
        });
        // Only a node whose height follows the font can report a failure. With a wanted size of
        // 20, a result of 18 is accepted and 16 is not.
        allFit &= node.fontSize >= wanted * kNearly || !node.followsFont(Type::h);
    });
    // Needs the sizes of all nodes, so it cannot be part of the loop above. Sizes lowered here no
    // longer influence the returned value.
    EqualiseFonts(root, budget);
    return allFit;
}

}  // namespace kx::dml
