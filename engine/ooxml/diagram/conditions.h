// Selects points along the axes of a diagram's data, and evaluates conditions on them (ECMA-376 21.4.2.15 and
// 21.4.7.6).
#pragma once

#include <vector>

#include "engine/ooxml/diagram/layout_definition.h"

namespace kx::dml {

struct DiagramNode;

using DiagramPoints = std::vector<const DiagramPoint*>;

// Limits the work for one diagram: with loops and constraints, a small file could take practically forever.
class WorkBudget {
public:
    // Throws DamagedData when it is used up.
    void spend(size_t steps);

private:
    size_t m_spent = 0;
};

// Returns no points for an iterator without steps.
DiagramPoints SelectPoints(const DiagramIterator& iterator, const DiagramPoint& from, WorkBudget& budget);

// Variables are looked up in `node`.
bool Holds(const DiagramIf& condition, const DiagramPoint& point, const DiagramNode& node,
           WorkBudget& budget);

}  // namespace kx::dml
