// Lays a diagram out: each node's algorithm (ECMA-376 21.4.7.1) places the node's children in its box.
//
// Most constraints only define proportions. So an algorithm first arranges the children at their preferred
// sizes, and then scales the arrangement into the box.
#pragma once

#include "engine/ooxml/diagram/constraints.h"

namespace kx::dml {

class DmlTheme;

// Sets the boxes of all nodes, the paths of connectors and the font sizes. Throws DamagedData when the budget
// is used up.
void layoutDiagram(DiagramNode& root, DiagramSize frame, const DmlTheme& theme, WorkBudget& budget);

// One layout pass, with the functions shared by the algorithms.
class DiagramPlacer {
public:
    enum class Scaling : uint8_t { none, shrink, fill };
    // The position of an arrangement in the remaining space: 0 at the start, 1 at the end.
    struct Alignment {
        double across = 0.5;
        double down = 0.5;
    };

    DiagramPlacer(const DmlTheme& theme, WorkBudget& budget, double largestFont)
        : budget(budget), solver(budget, largestFont), m_theme(theme) {}

    WorkBudget& budget;
    ConstraintSolver solver;
    // Whether something was reduced that would have fitted with smaller text.
    bool needsSmallerText = false;

    void place(DiagramNode& node, const DiagramBox& box);
    // The size given by its constraints, or needed by its content, or else `fallback`.
    DiagramSize wantedSize(DiagramNode& node, DiagramSize fallback);
    DiagramSize contentSize(DiagramNode& node, DiagramSize room);
    // The room that a node of this size takes once its shapes have the sizes set by the author.
    DiagramSize customRoom(DiagramNode& node, DiagramSize size);

    // Scales and moves the placed children, which cover `covered`, into the node's box.
    static void FitChildren(DiagramNode& node, const DiagramBox& covered, Scaling scaling,
                            Alignment alignment);
    // The bounds of all children except connectors.
    static DiagramBox CoveredByChildren(const DiagramNode& node);
    // From a parameter such as "horzAlign" or "nodeVertAlign".
    static double AlignmentOf(const DiagramNode& node, std::string_view parameter, double fallback = 0.5);

private:
    const DmlTheme& m_theme;
};

// ---- The algorithms. The node must have its box, and its constraints must have been applied.
void PlaceComposite(DiagramPlacer& placer, DiagramNode& node);
void PlaceLinear(DiagramPlacer& placer, DiagramNode& node);
void PlaceSnake(DiagramPlacer& placer, DiagramNode& node);
void PlaceCycle(DiagramPlacer& placer, DiagramNode& node);
void PlaceHierarchy(DiagramPlacer& placer, DiagramNode& node);
void PlacePyramid(DiagramPlacer& placer, DiagramNode& node);
// Gives the shapes in this node the sizes set by the author. Those of a tree have them since PlaceHierarchy,
// which makes room for them.
void ApplyCustomScales(DiagramNode& node);
// To be called after all other nodes have been placed.
void PlaceConnectors(DiagramPlacer& placer, DiagramNode& root);

// The total size of a linear node's children at their preferred sizes, or with those set by the author.
enum class MeasuredSizes : uint8_t { preferred, custom };
DiagramSize MeasureLinear(DiagramPlacer& placer, DiagramNode& node, DiagramSize room,
                          MeasuredSizes measured = MeasuredSizes::preferred);

}  // namespace kx::dml
