// Children are positioned by their constraints.
#include <algorithm>

#include "engine/ooxml/diagram/place.h"

namespace kx::dml {

// A child that grows with its text moves the children whose positions depend on its height.
static void GrowWithText(DiagramPlacer& placer, DiagramNode& node) {
    bool followsFont = false;
    for (const auto& child : node.children) {
        if (!child->followsFont(DiagramConstraintType::h)) continue;
        const double height = placer.wantedSize(*child, node.box.size()).height;
        child->constraintValues[DiagramConstraintType::h].number = height;
        followsFont = true;
    }
    // Applied again so that positions derived from these heights use the new numbers.
    if (followsFont) placer.solver.apply(node, node.box.size());
}

void PlaceComposite(DiagramPlacer& placer, DiagramNode& node) {
    // The largest box with this ratio, around the same centre: 300 x 100 with a ratio of 2 becomes
    // 200 x 100. The constraints were applied to the old size, so they are applied again.
    if (const double ratio = node.alg.number("ar", 0); ratio > 0) {
        const double width = std::min(node.box.width, node.box.height * ratio);
        node.box = DiagramBox::Around(node.box.centre(), {width, width / ratio});
        placer.solver.apply(node, node.box.size());
    }
    GrowWithText(placer, node);
    bool followsFont = false;
    for (const auto& child : node.children) {
        const DiagramSize wanted = placer.wantedSize(*child, node.box.size());
        followsFont |= child->followsFont(DiagramConstraintType::h);
        DiagramBox box = ConstrainedBox(*child, wanted);
        // Constrained boxes are relative to this node, whereas placed ones share their coordinates
        // with it.
        box.left += node.box.left;
        box.top += node.box.top;
        placer.place(*child, box);
    }
    const DiagramBox covered = DiagramPlacer::CoveredByChildren(node);
    // Too much height counts only if some child's height follows the font; otherwise smaller text
    // would change nothing.
    placer.needsSmallerText |= followsFont && covered.height > node.box.height + kDiagramTolerance;
    // Within another node, empty space around the children is intended.
    if (!node.parent || followsFont)
        DiagramPlacer::FitChildren(
            node, covered, DiagramPlacer::Scaling::shrink,
            {DiagramPlacer::AlignmentOf(node, "horzAlign"), DiagramPlacer::AlignmentOf(node, "vertAlign")});
}

}  // namespace kx::dml
