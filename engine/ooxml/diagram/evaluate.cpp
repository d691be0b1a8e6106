/*
 * Runs the statement tree of a layout definition as a program over the data points and builds the
 * node tree from it. Control alternates between a whole body and its single statements: a layout
 * node opens a new node and runs its body for that one, while loops and branches run theirs for
 * the node already open, so their results land there. Loops are collected by name before the run,
 * because a loop may repeat another one, even one that encloses it. Node count, call depth and the
 * work budget span the entire run and stop runaway recursion.
 */
#include "engine/ooxml/diagram/evaluate.h"

#include "engine/common/errors.h"

namespace kx::dml {

namespace {

constexpr size_t kMostNodes = 10000;
// Counts nested calls of runBody: a layout node, a loop pass and a chosen branch each take one
// level, "choose" itself none.
constexpr int kDeepestCall = 160;

// A shape and the invisible box after it may be for the same text, which is shown once.
void JoinTextPartners(const std::vector<std::unique_ptr<DiagramNode>>& siblings) {
    // Only direct neighbours can pair up. A node is either visible or not, so it fits just one
    // side of one pair and no link is overwritten.
    for (size_t i = 1; i < siblings.size(); ++i) {
        DiagramNode &shape = *siblings[i - 1], &box = *siblings[i];
        if (!shape.is(DiagramNode::Algorithm::tx) || !box.is(DiagramNode::Algorithm::tx) ||
            !shape.isVisible() || box.isVisible() || shape.dataPoints != box.dataPoints)
            continue;
        shape.textPartner = &box;
        box.textPartner = &shape;
    }
}

class Evaluation {
public:
    Evaluation(const DiagramLayoutDef& layout, const DiagramDataModel& data, WorkBudget& budget)
        : m_data(data), m_budget(budget) {
        collectLoops(layout);
    }

    std::unique_ptr<DiagramNode> makeNode(const DiagramStatement& statement, const DiagramPoint& point,
                                          DiagramNode* parent) {
        if (++m_nodeCount > kMostNodes) throw DamagedData("the diagram has too many shapes");
        const auto& definition = std::get<DiagramLayoutNode>(statement.what);
        auto node = std::make_unique<DiagramNode>(
            DiagramNode{definition, point, m_data.findPresPoint(point, definition.name), parent});
        runBody(statement, point, *node);
        // The first definitions leave it to the data whose text it is.
        if (node->is(DiagramNode::Algorithm::tx) && node->dataPoints.empty() && node->presPoint)
            node->dataPoints = m_data.pointsShownBy(*node->presPoint);
        m_budget.spend(node->dataPoints.size());
        // The children are complete by now, including the data points from the fallback above,
        // which the pairing compares.
        JoinTextPartners(node->children);
        return node;
    }

private:
    void collectLoops(const DiagramStatement& statement) {
        // A loop with a ref is left out, so a reference leads straight to a loop with its own
        // points. Of equal names the first stays.
        if (const auto* loop = std::get_if<DiagramForEach>(&statement.what); loop && loop->ref.empty())
            m_loops.emplace(loop->name, &statement);
        for (const DiagramStatement& inner : statement.body) collectLoops(inner);
    }

    void runBody(const DiagramStatement& statement, const DiagramPoint& point, DiagramNode& node) {
        if (++m_depth > kDeepestCall) throw DamagedData("the diagram's layout nests too deeply");
        // The added 1 makes an empty body cost something too; three statements cost 25.
        m_budget.spend(statement.body.size() * 8 + 1);
        for (const DiagramStatement& inner : statement.body) run(inner, point, node);
        --m_depth;
    }

    void run(const DiagramStatement& statement, const DiagramPoint& point, DiagramNode& node) {
        const auto& what = statement.what;
        // The child gets its parent before its body runs, so lookups through the ancestors already
        // work then. It joins the children only when its own subtree is complete.
        if (std::holds_alternative<DiagramLayoutNode>(what))
            node.children.push_back(makeNode(statement, point, &node));
        else if (std::holds_alternative<DiagramForEach>(what))
            runLoop(statement, point, node);
        else if (std::holds_alternative<DiagramChoose>(what))
            runChoice(statement, point, node);
        else if (const auto* presOf = std::get_if<DiagramPresOf>(&what))
            node.dataPoints = SelectPoints(presOf->points, point, m_budget);
        else if (const auto* algorithm = std::get_if<DiagramAlgorithm>(&what))
            node.alg = *algorithm;
        else if (const auto* shape = std::get_if<DiagramShapeSpec>(&what))
            node.shape = *shape;
        else if (const auto* constraint = std::get_if<DiagramConstraint>(&what))
            node.constraints.push_back(constraint);
        else if (const auto* rule = std::get_if<DiagramRule>(&what))
            node.rules.push_back(rule);
        else if (const auto* vars = std::get_if<DiagramLayoutVars>(&what))
            node.vars = vars;
    }

    void runLoop(const DiagramStatement& statement, const DiagramPoint& point, DiagramNode& node) {
        const std::string& ref = std::get<DiagramForEach>(statement.what).ref;
        const auto named = m_loops.find(ref);
        // A referenced loop brings its own axis and body but starts from the current point. With A
        // above B above C and the axis "ch", a loop that refers to itself runs for B, then inside
        // that for C, and ends where no child is found. An unknown ref falls back to this
        // statement.
        const DiagramStatement& loop = ref.empty() || named == m_loops.end() ? statement : *named->second;
        for (const DiagramPoint* each :
             SelectPoints(std::get<DiagramForEach>(loop.what).points, point, m_budget))
            runBody(loop, *each, node);
    }

    void runChoice(const DiagramStatement& choice, const DiagramPoint& point, DiagramNode& node) {
        for (const DiagramStatement& branch : choice.body) {
            const auto* condition = std::get_if<DiagramIf>(&branch.what);
            m_budget.spend(1);
            // The first branch that holds ends the choice; if none does, the node stays as it is.
            if (condition && Holds(*condition, point, node, m_budget)) return runBody(branch, point, node);
        }
    }

    const DiagramDataModel& m_data;
    WorkBudget& m_budget;
    std::map<std::string, const DiagramStatement*> m_loops;  // by their names
    size_t m_nodeCount = 0;
    int m_depth = 0;
};

}  // namespace

std::unique_ptr<DiagramNode> EvaluateLayout(const DiagramLayoutDef& layout, const DiagramDataModel& data,
                                            WorkBudget& budget) {
    // The first layout node at the top level becomes the root. The returned nodes refer to the
    // layout and the data, so both must outlive them.
    for (const DiagramStatement& statement : layout.body)
        if (data.document() && std::holds_alternative<DiagramLayoutNode>(statement.what))
            return Evaluation(layout, data, budget).makeNode(statement, *data.document(), nullptr);
    return nullptr;
}

}  // namespace kx::dml
