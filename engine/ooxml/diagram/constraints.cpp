/*
 * Evaluates layout constraints on a tree of diagram nodes. Each constraint selects its target
 * nodes, gets a number from its own value or from a reference node, and leaves it in the
 * `constraintValues` of the targets. `reset` clears the whole tree and stores what needs no
 * reference, so it comes before `apply` with a size, which resolves the remaining constraints
 * around one node whose size is known. `ConstrainedBox` finally turns the stored edges, centres
 * and sizes into a box.
 */
#include "engine/ooxml/diagram/constraints.h"

#include <algorithm>

namespace kx::dml {

namespace {

using Type = DiagramConstraintType;
using Operator = DiagramConstraint::Operator;
using Relation = DiagramNodeFilter::Relation;

constexpr double kLargestValue = 1e7;

// Names the constraint types of one direction, each with the offset type that is added to it, so
// that the same arithmetic serves both directions.
struct Axis {
    Type start, end, centre, size;
    Type startOffset, endOffset, centreOffset, sizeOffset;
};
constexpr Axis kAcross{Type::l,    Type::r,    Type::ctrX,    Type::w,
                       Type::lOff, Type::rOff, Type::ctrXOff, Type::wOff};
constexpr Axis kDown{Type::t,    Type::b,    Type::ctrY,    Type::h,
                     Type::tOff, Type::bOff, Type::ctrYOff, Type::hOff};

struct Extent {
    double start;
    double size;
};

// The start is taken from the start edge, else from the end, else from the centre, else 0. With
// only ctrX = 25 and r = 40, the size is 2 * (40 - 25) = 30 and the start is 40 - 30 = 10.
Extent ExtentOf(const DiagramNode& node, const Axis& axis, double fallback) {
    auto given = [&](Type type, Type offset) -> std::optional<double> {
        const std::optional<DiagramValue> value = node.findValue(type);
        // An unbounded value has no usable number, so it counts as missing here.
        if (!value || value->isUnbounded) return std::nullopt;
        return value->number + node.valueOf(offset);
    };
    const auto start = given(axis.start, axis.startOffset), end = given(axis.end, axis.endOffset),
               centre = given(axis.centre, axis.centreOffset);
    const double between = start && end      ? *end - *start
                           : start && centre ? 2 * (*centre - *start)
                           : end && centre   ? 2 * (*end - *centre)
                                             : fallback;
    // A given size wins over the distance between edges: l = 10, r = 40 and w = 20 give an extent
    // from 10 to 30. Edges in the wrong order give 0 instead of a negative size.
    const double size = std::max(given(axis.size, axis.sizeOffset).value_or(between), 0.0);
    return {start ? *start : end ? *end - size : centre ? *centre - size / 2 : 0, size};
}

// Derives edges and centres from each other. For the node itself, they are relative to its own box.
std::optional<DiagramValue> ReferredValue(const DiagramNode& node, Type type, bool isOwn) {
    const std::optional<DiagramValue> value = node.findValue(type);
    for (const Axis& axis : {kAcross, kDown}) {
        // A size that is stored skips both axes and is returned as it is, with its unbounded flag.
        // Only a missing size is derived from the edges.
        if (type != axis.start && type != axis.end && type != axis.centre && (type != axis.size || value))
            continue;
        // The node's own box starts at 0, so with a width of 80 its l, ctrX and r are 0, 40 and
        // 80. Any other node is measured in its parent's box.
        const Extent extent = isOwn ? Extent{0, node.valueOf(axis.size)} : ExtentOf(node, axis, 0);
        const double share = type == axis.start ? 0 : type == axis.centre ? 0.5 : 1;
        return DiagramValue{type == axis.size ? extent.size : extent.start + share * extent.size};
    }
    return value;
}

// Such constraints are applied while the parent is being processed, because a node's size is
// already fixed when its own turn comes.
bool SetsOwnSize(const DiagramConstraint& constraint) {
    return constraint.target.relation == Relation::self &&
           (constraint.type == Type::w || constraint.type == Type::h);
}

// A constraint without a value or reference sets 0, unless it only declares a value that is shared or
// inherited.
bool OnlyDeclares(const DiagramConstraint& constraint) {
    // The comparison with `userA` depends on the order of the enumerators.
    return !constraint.val && !constraint.isUnbounded && constraint.refType == Type::none &&
           (constraint.op != Operator::none || constraint.type >= Type::userA ||
            constraint.type == Type::connDist || IsFontSize(constraint.type));
}

}  // namespace

// For `self` the rest of the filter is not consulted. For other relations the search starts at the
// children, so the node itself is no candidate.
std::vector<DiagramNode*> ConstraintSolver::select(DiagramNode& node, const DiagramNodeFilter& filter) {
    if (filter.relation == Relation::self) return {&node};
    std::vector<DiagramNode*> found;
    auto test = [&](DiagramNode& candidate) {
        // A candidate costs budget whether it matches or not, since the work grows with the nodes
        // visited.
        m_budget.spend(1);
        if (candidate.matches(filter)) found.push_back(&candidate);
    };
    for (const auto& child : node.children) {
        if (filter.relation == Relation::ch)
            test(*child);
        else
            child->forEach(test);
    }
    return found;
}

void ConstraintSolver::store(DiagramNode& target, const DiagramConstraint& constraint,
                             DiagramValue value) const {
    value.number = std::clamp(value.number, -kLargestValue, kLargestValue);
    if (IsFontSize(constraint.type)) value = {std::min(value.number, m_largestFont), true};
    const std::optional<DiagramValue> old = target.findValue(constraint.type);
    // With 30 stored, gte 20 changes nothing and gte 40 stores 40, while lte 20 stores 20. Without
    // a stored value, gte sets one but lte does not.
    if (constraint.op == Operator::gte && old && (old->isUnbounded || old->number >= value.number)) return;
    if (constraint.op == Operator::lte && (!old || old->isUnbounded || old->number <= value.number)) return;
    target.constraintValues[constraint.type] = value;
}

void ConstraintSolver::apply(DiagramNode& node, const DiagramConstraint& constraint) {
    m_budget.spend(1);
    if (constraint.type == Type::none || OnlyDeclares(constraint)) return;
    const std::vector<DiagramNode*> targets = select(node, constraint.target);
    if (constraint.refType == Type::none) {
        // For the node itself this is only a default: what an ancestor sets counts.
        const bool isLimit = constraint.op == Operator::gte || constraint.op == Operator::lte;
        // Limits pass this check because `store` has to compare them with the value that is there.
        if (constraint.target.relation == Relation::self && !isLimit && node.findValue(constraint.type))
            return;
        for (DiagramNode* target : targets)
            store(*target, constraint, {constraint.val.value_or(0), false, constraint.isUnbounded});
        return;
    }
    const std::vector<DiagramNode*> references = select(node, constraint.reference);
    // A reference that selects nothing leaves the targets as they are, rather than setting them to
    // 0.
    if (references.empty()) return;
    for (DiagramNode* target : targets) {
        // A target that matches the named reference refers to its own value. If h refers to w of
        // the same name with a factor of 0.5, each such node gets half of its own width, not half
        // of the first one's.
        const bool refersToItself = constraint.reference.relation != Relation::self &&
                                    !constraint.reference.name.empty() &&
                                    target->matches(constraint.reference);
        const DiagramNode& source = refersToItself ? *target : *references.front();
        if (std::optional<DiagramValue> value = ReferredValue(source, constraint.refType, &source == &node)) {
            value->number *= constraint.fact;
            store(*target, constraint, *value);
        }
    }
}

void ConstraintSolver::reset(DiagramNode& root) {
    // Clearing is a pass of its own, since a node visited after its ancestor would otherwise erase
    // what the ancestor had just stored in it.
    root.forEach([](DiagramNode& node) { node.constraintValues.clear(); });
    root.forEach([&](DiagramNode& node) {
        for (const DiagramConstraint* constraint : node.constraints)
            if (constraint->refType == Type::none) apply(node, *constraint);
    });
}

void ConstraintSolver::apply(DiagramNode& node, DiagramSize size) {
    node.constraintValues[Type::w].number = size.width;
    node.constraintValues[Type::h].number = size.height;
    // While the constraints run, the size counts as bounded, so that nodes referring to it copy
    // the number without the flag. The flags are put back at the end, but the numbers stay.
    const bool wasUnbounded[] = {std::exchange(node.constraintValues[Type::w].isUnbounded, false),
                                 std::exchange(node.constraintValues[Type::h].isUnbounded, false)};
    // In two passes, for constraints that refer to a value set by a later one.
    for (int pass = 0; pass < 2; ++pass) {
        for (const DiagramConstraint* constraint : node.constraints)
            if (!SetsOwnSize(*constraint)) apply(node, *constraint);
        // This follows the node's own constraints, so that a child can derive, for example, its
        // height from the width it has just been given.
        for (const auto& child : node.children)
            for (const DiagramConstraint* constraint : child->constraints)
                if (SetsOwnSize(*constraint)) apply(*child, *constraint);
    }
    node.constraintValues[Type::w].isUnbounded = wasUnbounded[0];
    node.constraintValues[Type::h].isUnbounded = wasUnbounded[1];
}

// The fallback is used only where neither a size nor two of the edges and centre are known. With
// only ctrX = 50 and a fallback width of 20, the left edge is 40.
DiagramBox ConstrainedBox(const DiagramNode& node, DiagramSize fallback) {
    const Extent across = ExtentOf(node, kAcross, fallback.width),
                 down = ExtentOf(node, kDown, fallback.height);
    return {across.start, down.start, across.size, down.size};
}

}  // namespace kx::dml
