// Finding points along the axes of a diagram's data, and the conditions that ask about them
// (ECMA-376 21.4.2.15 and 21.4.7.6).
#pragma once

#include <vector>

#include "engine/ooxml/diagram/layout_definition.h"

namespace kx::dml {

struct DiagramNode;

using DiagramPoints = std::vector<const DiagramPoint*>;

// Loops and constraints can multiply a small file into endless work.
class WorkBudget {
public:
    // Throws DamagedData when it is used up.
    void spend(size_t steps);

private:
    size_t m_spent = 0;
};

// None for an iterator without steps.
DiagramPoints SelectPoints(const DiagramIterator& iterator, const DiagramPoint& from, WorkBudget& budget);

// Variables are those of `node`.
bool Holds(const DiagramIf& condition, const DiagramPoint& point, const DiagramNode& node,
           WorkBudget& budget);

}  // namespace kx::dml
