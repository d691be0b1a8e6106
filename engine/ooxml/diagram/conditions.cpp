/*
 * Evaluates the conditions of a diagram layout on its data points. SelectPoints() follows the
 * steps of an iterator, each from the points that the previous one found: AlongAxis() lists
 * candidates, a filter removes those of other types, and AddRange() takes a slice. Holds() turns
 * such a selection into a number, or looks up a variable of the node, and compares it with the
 * condition's value. Calls that share a WorkBudget share one limit.
 */
#include "engine/ooxml/diagram/conditions.h"

#include <algorithm>
#include <compare>

#include "engine/common/errors.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/diagram/node.h"

namespace kx::dml {

namespace {

using Function = DiagramIf::Function;

constexpr size_t kMostSteps = 30'000'000;

// A point comes before its own children, in document order. SideOf() relies on that to tell what
// follows a point.
void AddDescendants(const DiagramPoint& point, DiagramPoints& found) {
    for (const DiagramPoint* child : point.children) {
        found.push_back(child);
        AddDescendants(*child, found);
    }
}

const DiagramPoint& RootOf(const DiagramPoint& point) { return point.parent ? RootOf(*point.parent) : point; }

DiagramPoints SideOf(const DiagramPoints& points, const DiagramPoint& point, bool following) {
    const auto own = std::ranges::find(points, &point);
    // The root is not among its own descendants, so everything follows it and nothing precedes it.
    if (own == points.end()) return following ? points : DiagramPoints();
    return following ? DiagramPoints(own + 1, points.end()) : DiagramPoints(points.begin(), own);
}

DiagramPoints AlongAxis(DiagramAxis axis, const DiagramPoint& from) {
    using enum DiagramAxis;
    DiagramPoints found;
    if (axis == self || axis == ancstOrSelf || axis == desOrSelf) found.push_back(&from);
    if (axis == ch) return from.children;
    if (axis == root) return {&RootOf(from)};
    if (axis == des || axis == desOrSelf) AddDescendants(from, found);
    if (axis == follow || axis == preced) {
        AddDescendants(RootOf(from), found);
        return SideOf(found, from, axis == follow);
    }
    if (!from.parent) return found;
    if (axis == par) return {from.parent};
    if (axis == followSib || axis == precedSib) return SideOf(from.parent->children, from, axis == followSib);
    // Nearest first, so for ancst an st of 1 is the parent and -1 the root.
    if (axis == ancst || axis == ancstOrSelf)
        for (const DiagramPoint* above = from.parent; above; above = above->parent) found.push_back(above);
    return found;
}

// The transition after the last sibling is used only in circular layouts.
bool IsLastTransition(const DiagramPoint& point) {
    return point.type == DiagramPointType::sibTrans && point.parent->children.back() == &point;
}

// st counts from 1, or from the end if negative, and a cnt of 0 means no limit. Of 5 points, st 2
// with step 2 takes the 2nd and 4th; st -1 with step -1 and cnt 2 takes the 5th and 4th. A start
// outside the list takes nothing.
void AddRange(const DiagramPoints& points, const DiagramIterator::Step& step, DiagramPoints& found) {
    const int64_t size = std::ssize(points), stride = step.step == 0 ? 1 : step.step;
    int64_t index = step.st < 0 ? size + step.st : std::max(step.st - 1, 0);
    for (int32_t taken = 0; index >= 0 && index < size && (step.cnt == 0 || taken < step.cnt);
         index += stride) {
        found.push_back(points[static_cast<size_t>(index)]);
        ++taken;
    }
}

// Its position among the siblings of its type, from 1, and their number.
std::pair<int64_t, int64_t> PositionOf(const DiagramPoint& point) {
    // A child and its two transitions are three neighbours in the list and share a position: place
    // 7 of 12 points gives 7 / 3 + 1 = 3, of 4.
    constexpr int64_t kPointsOfChild = 3;
    if (!point.parent) return {1, 1};
    return {static_cast<int64_t>(point.place) / kPointsOfChild + 1,
            std::ssize(point.parent->children) / kPointsOfChild};
}

int64_t ValueOf(const DiagramIf& condition, const DiagramPoint& point, WorkBudget& budget) {
    const DiagramPoints points = condition.points.steps.empty()
                                     ? DiagramPoints{&point}
                                     : SelectPoints(condition.points, point, budget);
    if (condition.func == Function::cnt) return std::ssize(points);
    if (points.empty()) return 0;
    if (condition.func == Function::depth) return points.front()->depth;
    if (condition.func == Function::maxDepth) {
        // The number of levels that the points span: depths from 2 to 4 give 3.
        const auto [highest, lowest] = std::ranges::minmax(points, {}, &DiagramPoint::depth);
        return lowest->depth - highest->depth + 1;
    }
    const auto [position, count] = PositionOf(*points.front());
    if (condition.func == Function::revPos) return count - position + 1;
    if (condition.func == Function::pos) return position;
    // Gives 1 or 0, which NumberOf() also makes of a val of true or false.
    return (position % 2 == 1) == (condition.func == Function::posOdd);
}

int64_t NumberOf(std::string_view text) {
    return ParseBounded(text).value_or(ParseBoolean(text).value_or(false));
}

bool compare(std::strong_ordering order, DiagramIf::Operator op) {
    using enum DiagramIf::Operator;
    if (order == 0) return op == equ || op == gte || op == lte;
    return op == neq || (order < 0 ? op == lt || op == lte : op == gt || op == gte);
}

}  // namespace

void WorkBudget::spend(size_t steps) {
    m_spent += steps;
    if (m_spent > kMostSteps) throw DamagedData("the diagram's layout does not come to an end");
}

DiagramPoints SelectPoints(const DiagramIterator& iterator, const DiagramPoint& from, WorkBudget& budget) {
    if (iterator.steps.empty()) return {};
    DiagramPoints current = {&from};
    for (const DiagramIterator::Step& step : iterator.steps) {
        DiagramPoints found;
        for (const DiagramPoint* point : current) {
            DiagramPoints reached = AlongAxis(step.axis, *point);
            // Charged before the filter, and with 8 even for an empty result, so that fruitless
            // steps count too: 10 points cost 88.
            budget.spend(reached.size() * 8 + 8);
            std::erase_if(reached, [&](const DiagramPoint* candidate) {
                return !candidate->matches(step.ptType) ||
                       (step.hideLastTrans && step.axis != DiagramAxis::self && IsLastTransition(*candidate));
            });
            // The slice counts matching points only, and is taken anew for each starting point. A
            // point reached twice stays in twice, such as the parent of two siblings.
            AddRange(reached, step, found);
        }
        current = std::move(found);
    }
    return current;
}

bool Holds(const DiagramIf& condition, const DiagramPoint& point, const DiagramNode& node,
           WorkBudget& budget) {
    if (condition.func == Function::none) return true;
    if (condition.func != Function::var)
        return compare(ValueOf(condition, point, budget) <=> NumberOf(condition.val), condition.op);
    const std::string_view value = node.variable(condition.arg);
    // The variable's own value decides how to compare: 5 is below 12 as a number but above it as
    // text. In a comparison of numbers, a val that is neither number nor boolean counts as 0.
    const bool isNumber = ParseBounded(value) || ParseBoolean(value);
    return compare(isNumber ? NumberOf(value) <=> NumberOf(condition.val) : value <=> condition.val,
                   condition.op);
}

}  // namespace kx::dml
