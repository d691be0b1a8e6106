/*
 * Answers the layout's questions about a node, such as which filter selects it and which variable
 * or constraint value applies, and moves it together with its subtree.
 */
#include "engine/ooxml/diagram/node.h"

#include <algorithm>

namespace kx::dml {

DiagramBox DiagramBox::united(const DiagramBox& other) const {
    const double x = std::min(left, other.left), y = std::min(top, other.top);
    return {x, y, std::max(right(), other.right()) - x, std::max(bottom(), other.bottom()) - y};
}

bool DiagramNode::matches(const DiagramNodeFilter& filter) const {
    return (filter.name.empty() || filter.name == definition.name) && point.matches(filter.ptType);
}

std::string_view DiagramNode::variable(std::string_view name) const {
    // Nearness comes first: a value in the definition of this node beats one that the author set
    // on an ancestor. The default applies only after the root.
    for (const DiagramNode* node = this; node; node = node->parent)
        for (const DiagramLayoutVars* set :
             {node->presPoint ? &node->presPoint->prSet.vars : nullptr, node->vars})
            if (const auto value = set ? set->find(name) : std::nullopt) return *value;
    return DiagramLayoutVars::DefaultOf(name);
}

std::optional<DiagramValue> DiagramNode::findValue(DiagramConstraintType type) const {
    auto found = constraintValues.find(type);
    return found == constraintValues.end() ? std::nullopt : std::optional(found->second);
}

double DiagramNode::valueOf(DiagramConstraintType type, double fallback) const {
    const std::optional<DiagramValue> value = findValue(type);
    // An unbounded value has no usable number, so it gives the fallback, as a missing one does.
    return value && !value->isUnbounded ? value->number : fallback;
}

void DiagramNode::moveBy(double dx, double dy) {
    // Boxes are measured from the diagram's corner, not from the parent, so every descendant needs
    // the same shift.
    forEach([&](DiagramNode& node) {
        node.box.left += dx;
        node.box.top += dy;
    });
}

}  // namespace kx::dml
