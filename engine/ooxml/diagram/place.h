// Lays a diagram out: each node's algorithm (ECMA-376 21.4.7.1) places the node's children in its box.
//
// Constraints mostly give proportions only. So an algorithm arranges the children at the sizes that they ask
// for, and then scales the arrangement into the box.
#pragma once

#include "engine/ooxml/diagram/constraints.h"

namespace kx::dml {

class DmlTheme;

// Gives every node its box, every connector its course and every text its size. Throws DamagedData when the
// budget is used up.
void layoutDiagram(DiagramNode& root, DiagramSize frame, const DmlTheme& theme, WorkBudget& budget);

// One attempt at it, with what the algorithms share.
class DiagramPlacer {
public:
    enum class Scaling : uint8_t { none, shrink, fill };
    // Where an arrangement lies in the room that is left: 0 at the start, 1 at the end.
    struct Alignment {
        double across = 0.5;
        double down = 0.5;
    };

    DiagramPlacer(const DmlTheme& theme, WorkBudget& budget, double largestFont)
        : solver(budget, largestFont), m_theme(theme) {}

    ConstraintSolver solver;
    // Whether something had to shrink that would not with smaller text.
    bool needsSmallerText = false;

    void place(DiagramNode& node, const DiagramBox& box);
    // What the constraints give it, or its content needs. `fallback` is for what neither says.
    DiagramSize wantedSize(DiagramNode& node, DiagramSize fallback);

    // Scales and moves the placed children, which cover `covered`, into the node's box.
    static void FitChildren(DiagramNode& node, const DiagramBox& covered, Scaling scaling,
                            Alignment alignment);
    // Of the children that are no connectors.
    static DiagramBox CoveredByChildren(const DiagramNode& node);
    // From a parameter such as "horzAlign" or "nodeVertAlign".
    static double AlignmentOf(const DiagramNode& node, std::string_view parameter, double fallback = 0.5);

private:
    DiagramSize contentSize(DiagramNode& node, DiagramSize room);

    const DmlTheme& m_theme;
};

// ---- The algorithms. The node has its box, and its constraints are applied.
void PlaceComposite(DiagramPlacer& placer, DiagramNode& node);
void PlaceLinear(DiagramPlacer& placer, DiagramNode& node);
void PlaceSnake(DiagramPlacer& placer, DiagramNode& node);
void PlaceCycle(DiagramPlacer& placer, DiagramNode& node);
void PlaceHierarchy(DiagramPlacer& placer, DiagramNode& node);
void PlacePyramid(DiagramPlacer& placer, DiagramNode& node);
// Once all else is placed.
void PlaceConnectors(DiagramPlacer& placer, DiagramNode& root);

// The room that the children of a linear node take at the sizes that they ask for.
DiagramSize MeasureLinear(DiagramPlacer& placer, DiagramNode& node, DiagramSize room);

}  // namespace kx::dml
