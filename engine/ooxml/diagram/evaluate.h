// Runs a diagram's layout definition over its data.
#pragma once

#include <memory>

#include "engine/ooxml/diagram/node.h"

namespace kx::dml {

// The tree of nodes, not yet placed. Null when the definition or the data have no root. Throws DamagedData
// for a definition that does not come to an end.
std::unique_ptr<DiagramNode> EvaluateLayout(const DiagramLayoutDef& layout, const DiagramDataModel& data,
                                            WorkBudget& budget);

}  // namespace kx::dml
