// Gives the nodes of a diagram the sizes, gaps and font sizes that the constraints of its layout ask for
// (ECMA-376 21.4.2.8).
#pragma once

#include "engine/ooxml/diagram/node.h"

namespace kx::dml {

class ConstraintSolver {
public:
    // No text becomes larger than `largestFont` points.
    ConstraintSolver(WorkBudget& budget, double largestFont) : m_budget(budget), m_largestFont(largestFont) {}

    // Forgets all values of the tree but those that are constant.
    void reset(DiagramNode& root);
    // Applies the constraints of a node that has this size, and those that its children have for their own.
    void apply(DiagramNode& node, DiagramSize size);

private:
    std::vector<DiagramNode*> select(DiagramNode& node, const DiagramNodeFilter& filter);
    void apply(DiagramNode& node, const DiagramConstraint& constraint);
    void store(DiagramNode& target, const DiagramConstraint& constraint, DiagramValue value) const;

    WorkBudget& m_budget;
    double m_largestFont;
};

constexpr bool IsFontSize(DiagramConstraintType type) {
    return type == DiagramConstraintType::primFontSz || type == DiagramConstraintType::secFontSz;
}

// The box within its parent that a node's edges, centre and size give. Sizes that nothing gives are
// `fallback`.
DiagramBox ConstrainedBox(const DiagramNode& node, DiagramSize fallback);

}  // namespace kx::dml
