// Evaluates a diagram's layout definition with its data.
#pragma once

#include <memory>

#include "engine/ooxml/diagram/node.h"

namespace kx::dml {

// Returns the tree of nodes, not placed yet. Null when the definition or the data has no root. Throws
// DamagedData for a definition that does not terminate.
std::unique_ptr<DiagramNode> EvaluateLayout(const DiagramLayoutDef& layout, const DiagramDataModel& data,
                                            WorkBudget& budget);

}  // namespace kx::dml
