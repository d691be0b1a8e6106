/*
 * Lays out a whole diagram by repeated passes over one node tree, each pass overwriting the boxes
 * of the last. In a pass, boxes are handed down from the root, each algorithm arranging the
 * children of its node and then fitting them into its box. Custom scales and moves come next, then
 * the texts that go with them, the connectors and the fitting of texts, since each step reads
 * boxes written before it. Measuring and placing share one constraint solver, and wantedSize and
 * contentSize call each other down the tree until constraints or text give a size.
 */
#include "engine/ooxml/diagram/place.h"

#include <algorithm>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/diagram/text_fit.h"

namespace kx::dml {

namespace {

using Algorithm = DiagramNode::Algorithm;
using Type = DiagramConstraintType;

// The share of the spare room that goes before the content: with 40 to spare, "ctr" puts 20 before
// it and "r" all 40. Names for both directions share the table, so either kind is found for either
// parameter.
constexpr Named<double> kAlignments[] = {{"l", 0}, {"t", 0}, {"ctr", 0.5}, {"mid", 0.5}, {"r", 1}, {"b", 1}};

bool HasLengthsThatFollowFont(DiagramNode& root) {
    bool found = false;
    root.forEach([&](const DiagramNode& node) {
        found |= std::ranges::any_of(node.constraints, [](const DiagramConstraint* constraint) {
            return IsFontSize(constraint->refType) &&
                   (constraint->type == Type::h || constraint->type == Type::w);
        });
    });
    return found;
}

// All three conditions are needed: without a height that follows the font, or without the
// unbounded rule, the constrained height stands however long the text is.
bool MayGrowWithText(const DiagramNode& node) {
    const std::optional<DiagramValue> height = node.findValue(Type::h);
    return node.is(Algorithm::tx) && height && height->followsFont &&
           std::ranges::any_of(node.rules,
                               [](auto* rule) { return rule->type == Type::h && rule->isUnbounded; });
}

// What a moved shape counts its distance by, besides its own size: in a row or column, the gap behind or
// before it.
DiagramSize NeighborSizeOf(const DiagramNode& node) {
    // The node's own size is the fallback, and only the side along the list is replaced. In a
    // column of shapes of 100 x 40 with gaps 10 high, the result is 100 x 10.
    DiagramSize size = node.box.size();
    if (!node.parent || !node.parent->is(Algorithm::lin)) return size;
    const auto& all = node.parent->children;
    // The node must be among its parent's children, or own + 1 would lie beyond the end.
    const auto own = std::ranges::find(all, &node, &std::unique_ptr<DiagramNode>::get);
    const auto isGap = [&](auto place) { return place != all.end() && (*place)->isGap(); };
    // The gap behind is preferred; the one before serves the last shape. With neither, the node's
    // own size is used.
    const auto gap = isGap(own + 1) ? own + 1 : own != all.begin() ? own - 1 : all.end();
    if (!isGap(gap)) return size;
    // Gaps may have negative sizes. They count as 0 below, so that a move never changes its
    // direction.
    const std::string_view direction = node.parent->alg.param("linDir");
    if (direction == "fromT" || direction == "fromB")
        size.height = std::max((*gap)->box.height, 0.0);
    else
        size.width = std::max((*gap)->box.width, 0.0);
    return size;
}

// Nothing can be moved out of a diagram.
void KeepMovedShapesInside(DiagramNode& root) {
    // The upper limit is kept from going below 0, as std::clamp needs ordered limits. In a room of
    // 100, a shape 30 wide at 90 goes back to 70, and one 120 wide starts at 0.
    const auto inside = [](double start, double size, double room) {
        return std::clamp(start, 0.0, std::max(room - size, 0.0));
    };
    const DiagramSize frame = root.box.size();
    root.forEach([&](DiagramNode& node) {
        const DiagramPrSet* custom = node.presPoint ? &node.presPoint->prSet : nullptr;
        if (!node.children.empty() || !custom || !custom->isMoved()) return;
        node.box.left = inside(node.box.left, node.box.width, frame.width);
        node.box.top = inside(node.box.top, node.box.height, frame.height);
    });
}

bool IsMovedOrScaled(const DiagramNode& node) {
    if (!node.presPoint) return false;
    const DiagramPrSet& custom = node.presPoint->prSet;
    return custom.custScaleX != 1 || custom.custScaleY != 1 || custom.isMoved();
}

// The invisible boxes for the texts of shapes that the author has moved or scaled: they go along.
class TextsOfMovedShapes {
public:
    explicit TextsOfMovedShapes(DiagramNode& root) {
        root.forEach([&](const DiagramNode& node) {
            // A text is recognised only directly behind its shape, so the search begins with the
            // second child.
            for (size_t i = 1; i < node.children.size(); ++i) {
                const DiagramNode& shape = *node.children[i - 1];
                DiagramNode& text = *node.children[i];
                // Without the check for emptiness, two nodes that both have no data would count as
                // belonging together.
                const bool belongsToIt = shape.isVisible() && !text.isVisible() && text.is(Algorithm::tx) &&
                                         !text.dataPoints.empty() && text.dataPoints == shape.dataPoints;
                // A text with its own scale or offset keeps it and does not follow. The least size
                // matters because follow() divides by the old width and height.
                if (belongsToIt && IsMovedOrScaled(shape) && !IsMovedOrScaled(text) &&
                    std::min(shape.box.width, shape.box.height) > kDiagramTolerance)
                    m_texts.push_back({text, shape, shape.box});
            }
        });
    }

    void follow() const {
        // If a shape at 0 grows from 100 to 150 around its centre, it begins at -25; a text at 10
        // with width 80 then goes to -25 + 10 * 1.5 = -10 and gets width 120.
        for (const auto& [text, shape, old] : m_texts) {
            const double scaleX = shape.box.width / old.width, scaleY = shape.box.height / old.height;
            text.box = {shape.box.left + (text.box.left - old.left) * scaleX,
                        shape.box.top + (text.box.top - old.top) * scaleY, text.box.width * scaleX,
                        text.box.height * scaleY};
        }
    }

private:
    // The shape is a reference and the box a copy, so their difference is what has changed since
    // the constructor ran. The tree must keep its nodes meanwhile.
    struct Text {
        DiagramNode& node;
        const DiagramNode& shape;
        DiagramBox oldBox;
    };
    std::vector<Text> m_texts;
};

// Returns false when smaller text would give a better result.
bool TryLayout(DiagramNode& root, DiagramSize frame, const DmlTheme& theme, WorkBudget& budget, int font) {
    // A new placer for each try, so that needsSmallerText starts as false.
    DiagramPlacer placer(theme, budget, font);
    placer.solver.reset(root);
    placer.place(root, {0, 0, frame.width, frame.height});
    // Must be created after placing and before scaling, because it records the boxes as they were
    // without the author's changes.
    const TextsOfMovedShapes texts(root);
    ApplyCustomScales(root);
    KeepMovedShapesInside(root);
    texts.follow();
    PlaceConnectors(placer, root);
    // FitTexts comes first in the condition because it must run even if the placer already asks
    // for smaller text.
    return FitTexts(root, theme, budget) && !placer.needsSmallerText;
}

}  // namespace

// Stops at tree nodes with all that is below them; scaling those shapes here would scale them
// twice. Elsewhere only nodes without children change.
void ApplyCustomScales(DiagramNode& node) {
    if (node.is(Algorithm::hierRoot) || node.is(Algorithm::hierChild)) return;
    for (const auto& child : node.children) ApplyCustomScales(*child);
    if (!node.presPoint || !node.children.empty()) return;
    const DiagramPrSet& custom = node.presPoint->prSet;
    const auto [width, height] = node.box.size();
    const DiagramSize neighbor = NeighborSizeOf(node);
    DiagramPosition centre = node.box.centre();
    // Offsets are shares of the size before scaling: with width 200 and a factor of 0.1 the centre
    // moves by 20, whatever custScaleX is.
    centre.x += width * custom.custLinFactX + neighbor.width * custom.custLinFactNeighborX;
    centre.y += height * custom.custLinFactY + neighbor.height * custom.custLinFactNeighborY;
    node.box = DiagramBox::Around(centre, {width * custom.custScaleX, height * custom.custScaleY});
}

// The last pass is needed because the search need not end with the size that it returns. Its
// result is ignored: if even the smallest text does not fit, that layout stands.
void layoutDiagram(DiagramNode& root, DiagramSize frame, const DmlTheme& theme, WorkBudget& budget) {
    int font = kLargestDiagramFont;
    if (HasLengthsThatFollowFont(root))
        font =
            LargestFittingSize(font, [&](int size) { return TryLayout(root, frame, theme, budget, size); });
    TryLayout(root, frame, theme, budget, font);
}

void DiagramPlacer::place(DiagramNode& node, const DiagramBox& box) {
    node.box = box;
    // An earlier try may have left a rotation. PlaceCycle sets its own only after this call
    // returns.
    node.rotation = 0;
    solver.apply(node, box.size());
    if (node.children.empty()) return;
    // clang-format off
    switch (node.alg.type) {
        case Algorithm::lin: return PlaceLinear(*this, node);
        case Algorithm::snake: return PlaceSnake(*this, node);
        case Algorithm::cycle: return PlaceCycle(*this, node);
        case Algorithm::pyra: return PlacePyramid(*this, node);
        case Algorithm::hierChild:
        case Algorithm::hierRoot: return PlaceHierarchy(*this, node);
        default: return PlaceComposite(*this, node);
    }
    // clang-format on
}

// A row or column is measured by adding up, a text by its height at the full width of the room,
// and anything else by the bounds of its constrained children. No box is changed.
DiagramSize DiagramPlacer::contentSize(DiagramNode& node, DiagramSize room) {
    solver.apply(node, room);
    if (node.is(Algorithm::lin)) return MeasureLinear(*this, node, room);
    if (node.is(Algorithm::tx)) return {room.width, NeededTextHeight(node, room.width, m_theme)};
    DiagramBox covered;
    for (const auto& child : node.children)
        covered = covered.united(ConstrainedBox(*child, wantedSize(*child, room)));
    return covered.size();
}

DiagramSize DiagramPlacer::wantedSize(DiagramNode& node, DiagramSize fallback) {
    DiagramSize size{node.valueOf(Type::w, fallback.width), node.valueOf(Type::h, fallback.height)};
    const bool isAnyWidth = node.findValue(Type::w).value_or(DiagramValue()).isUnbounded;
    const bool isAnyHeight = node.findValue(Type::h).value_or(DiagramValue()).isUnbounded;
    if (!isAnyWidth && !isAnyHeight && !MayGrowWithText(node)) return size;

    const DiagramSize content = contentSize(node, size);
    if (isAnyWidth) size.width = content.width;
    // An unbounded height is replaced by that of the content, while others can only grow: with 40
    // given, content of 55 results in 55, but content of 30 leaves 40.
    size.height = isAnyHeight ? content.height : std::max(size.height, content.height);
    return size;
}

DiagramSize DiagramPlacer::customRoom(DiagramNode& node, DiagramSize size) {
    bool isCustom = false;
    node.forEach([&](const DiagramNode& inner) {
        const DiagramPrSet* custom = inner.presPoint ? &inner.presPoint->prSet : nullptr;
        isCustom |= custom && inner.children.empty() && (custom->custScaleX != 1 || custom->custScaleY != 1);
    });
    if (!isCustom) return size;
    // Here presPoint cannot be null: a node without children is the only one that can have set
    // isCustom.
    if (node.children.empty())
        return {size.width * node.presPoint->prSet.custScaleX,
                size.height * node.presPoint->prSet.custScaleY};
    if (!node.is(Algorithm::lin)) return size;
    solver.apply(node, size);
    // The same list is measured twice, and only the ratio is used: if 200 becomes 250 with custom
    // sizes, a side of 100 becomes 125.
    const DiagramSize preferred = MeasureLinear(*this, node, size),
                      custom = MeasureLinear(*this, node, size, MeasuredSizes::custom);
    const auto grown = [](double side, double from, double to) {
        return from > kDiagramTolerance ? side * to / from : side;
    };
    return {grown(size.width, preferred.width, custom.width),
            grown(size.height, preferred.height, custom.height)};
}

void DiagramPlacer::FitChildren(DiagramNode& node, const DiagramBox& covered, Scaling scaling,
                                Alignment alignment) {
    constexpr double kLeastExtent = 0.001;
    // One scale for both directions keeps the proportions. Children covering 400 x 100 in a box of
    // 200 x 100 get 0.5, and the 50 left over in height are shared out by `alignment.down`.
    double scale = std::min(node.box.width / std::max(covered.width, kLeastExtent),
                            node.box.height / std::max(covered.height, kLeastExtent));
    if (scaling == Scaling::none || (scaling == Scaling::shrink && scale > 1)) scale = 1;
    const double left = node.box.left + (node.box.width - covered.width * scale) * alignment.across;
    const double top = node.box.top + (node.box.height - covered.height * scale) * alignment.down;
    for (const auto& child : node.children)
        child->forEach([&](DiagramNode& inner) {
            inner.box = {left + (inner.box.left - covered.left) * scale,
                         top + (inner.box.top - covered.top) * scale, inner.box.width * scale,
                         inner.box.height * scale};
            // Lengths that were read from constraints must match the scaled boxes. Those that
            // follow the font stay, as the font is not scaled here.
            for (auto& [type, value] : inner.constraintValues)
                if (!value.followsFont) value.number *= scale;
        });
}

// Connectors get their final boxes later and must not influence the scale. With nothing to count,
// the node's own box is returned.
DiagramBox DiagramPlacer::CoveredByChildren(const DiagramNode& node) {
    std::optional<DiagramBox> covered;
    for (const auto& child : node.children)
        if (!child->is(Algorithm::conn)) covered = covered ? covered->united(child->box) : child->box;
    return covered.value_or(node.box);
}

double DiagramPlacer::AlignmentOf(const DiagramNode& node, std::string_view parameter, double fallback) {
    return ValueOfName(kAlignments, node.alg.param(parameter)).value_or(fallback);
}

}  // namespace kx::dml
