// Applies the constraints of a layout to the sizes, gaps and font sizes of a diagram's nodes (ECMA-376
// 21.4.2.8).
#pragma once

#include "engine/ooxml/diagram/node.h"

namespace kx::dml {

class ConstraintSolver {
public:
    // Font sizes are limited to `largestFont` points.
    ConstraintSolver(WorkBudget& budget, double largestFont) : m_budget(budget), m_largestFont(largestFont) {}

    // Resets all values of the tree except constant ones.
    void reset(DiagramNode& root);
    // Applies the constraints of a node with this size, and those of its children for themselves.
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

// The box within its parent that results from a node's edges, centre and size. Undefined sizes are taken from
// `fallback`.
DiagramBox ConstrainedBox(const DiagramNode& node, DiagramSize fallback);

}  // namespace kx::dml
