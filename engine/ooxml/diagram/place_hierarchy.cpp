// A tree: a hierRoot node has a head and its branches, and a hierChild node arranges the subtrees of a
// branch.
#include <algorithm>
#include <cmath>

#include "engine/ooxml/diagram/place.h"

namespace kx::dml {

namespace {

using Algorithm = DiagramNode::Algorithm;
using Type = DiagramConstraintType;

// Each subtree is arranged around the origin, and then moved by its parent.
class TreeArranger {
public:
    TreeArranger(DiagramPlacer& placer, DiagramSize room) : m_placer(placer), m_room(room) {}

    // Returns the point with which the parent's head is aligned.
    DiagramPosition arrange(DiagramNode& node) {
        // Any other node is a unit of the tree. Its custom sizes are applied at once, so that its
        // neighbours are arranged around the final shapes, and its box grows to hold them. The
        // origin remains its anchor even if a shape was moved away from it.
        if (!node.is(Algorithm::hierRoot) && !node.is(Algorithm::hierChild)) {
            m_placer.place(node, DiagramBox::Around({}, m_placer.wantedSize(node, m_room)));
            ApplyCustomScales(node);
            node.forEach([&](const DiagramNode& shape) { node.box = node.box.united(shape.box); });
            return {};
        }
        // Every level gets the room of the whole tree, as only the proportions matter before the
        // final scaling.
        m_placer.solver.apply(node, m_room);
        node.box = {};
        return node.is(Algorithm::hierRoot) ? arrangeRoot(node) : arrangeBranch(node);
    }

private:
    // Leaves out branches without children, so that a member of type hierChild always has a last
    // child, which arrangeRoot reads.
    static std::vector<DiagramNode*> MembersOf(DiagramNode& node) {
        std::vector<DiagramNode*> members;
        for (const auto& child : node.children)
            if (!child->isGap() && !(child->is(Algorithm::hierChild) && child->children.empty()))
                members.push_back(child.get());
        return members;
    }

    // Needs at least one member; the callers return early when there is none.
    static void Cover(DiagramNode& node, const std::vector<DiagramNode*>& members) {
        node.box = members.front()->box;
        for (const DiagramNode* member : members) node.box = node.box.united(member->box);
    }

    // Collects only the shapes themselves, as the box of a subtree also covers empty areas that
    // others may use.
    static void AddShapesOf(DiagramNode& tree, std::vector<DiagramBox>& shapes) {
        tree.forEach([&](const DiagramNode& node) {
            if (node.children.empty() && !node.isGap()) shapes.push_back(node.box);
        });
    }

    // The distance to the right at which a subtree is beside others. Only shapes at the same height need the
    // gap, so a single shape may stand above the children of its neighbour.
    double wayBeside(const std::vector<DiagramBox>& others, DiagramNode& tree, double gap) {
        std::vector<DiagramBox> shapes;
        AddShapesOf(tree, shapes);
        // Each shape is compared with each one placed before, so the cost is the product of both
        // counts.
        m_placer.budget.spend(others.size() * shapes.size());
        std::optional<double> way;
        for (const DiagramBox& shape : shapes) {
            for (const DiagramBox& other : others) {
                // Only pairs that overlap in height count, and the largest way wins: with another
                // shape ending at 100, a gap of 10 and this one starting at -50, the way is 160.
                if (other.top + kDiagramTolerance < shape.bottom() &&
                    shape.top + kDiagramTolerance < other.bottom())
                    way = std::max(way.value_or(-HUGE_VAL), other.right() + gap - shape.left);
            }
        }
        // Nothing is at the same height, as for the first member: the subtree then starts at 0.
        return way.value_or(-tree.box.left);
    }

    DiagramPosition arrangeBranch(DiagramNode& node) {
        std::vector<DiagramNode*> members = MembersOf(node);
        if (members.empty()) return {};
        const std::string_view direction = node.alg.param("linDir", "fromL");
        if (!node.alg.param("secLinDir").empty() && node.alg.param("secLinDir") != "none")
            return arrangeInPairs(node, members, direction == "fromR");
        // Members are always placed from left to right or from top to bottom, so the opposite
        // directions only reverse their order.
        if (direction == "fromR" || direction == "fromB") std::ranges::reverse(members);

        const bool isVertical = direction == "fromT" || direction == "fromB";
        const double alignment = DiagramPlacer::AlignmentOf(node, "chAlign", 0);
        const double gap = node.valueOf(Type::sibSp);
        std::vector<DiagramPosition> anchors;
        std::vector<DiagramBox> placed;
        double bottom = 0;
        for (DiagramNode* member : members) {
            const DiagramPosition anchor = arrange(*member);
            const DiagramBox box = member->box;
            // In a column, each member starts below the last. In a row, all are aligned at height
            // 0, with their tops for an alignment of 0 and their bottoms for 1.
            const double dy = isVertical ? bottom - box.top : -box.top - box.height * alignment;
            // The height must be final before wayBeside compares the shapes by height.
            member->moveBy(0, dy);
            const double dx =
                isVertical ? -box.left - box.width * alignment : wayBeside(placed, *member, gap);
            member->moveBy(dx, 0);
            // An anchor must move along with its subtree, or the head would be centred above the
            // old position.
            anchors.push_back({anchor.x + dx, anchor.y + dy});
            bottom += box.height + gap;
            AddShapesOf(*member, placed);
        }
        Cover(node, members);
        // The middle between the first and last anchors, not the average: 0, 100 and 300 give 150.
        return {(anchors.front().x + anchors.back().x) / 2, (anchors.front().y + anchors.back().y) / 2};
    }

    // For assistants, and for members on both sides of the line from their head.
    DiagramPosition arrangeInPairs(DiagramNode& node, const std::vector<DiagramNode*>& members,
                                   bool rightFirst) {
        const double gap = node.valueOf(Type::sibSp);
        double top = 0, bottom = 0;
        for (size_t i = 0; i < members.size(); ++i) {
            DiagramNode& member = *members[i];
            arrange(member);
            // Every third, fifth and further odd member begins a new row, below the lower end of
            // all before it.
            if (i > 0 && i % 2 == 0) top = bottom + node.valueOf(Type::secSibSp, gap);
            const bool isLeft = (i % 2 == 0) != rightFirst;
            // Each side keeps half the gap from x = 0: with 20, the left member ends at -10 and
            // the right one starts at 10. The line from the head runs between them, so the origin
            // is the anchor.
            member.moveBy(isLeft ? -gap / 2 - member.box.right() : gap / 2 - member.box.left,
                          top - member.box.top);
            bottom = std::max(bottom, member.box.bottom());
        }
        Cover(node, members);
        return {};
    }

    DiagramPosition arrangeRoot(DiagramNode& node) {
        std::vector<DiagramNode*> members = MembersOf(node);
        if (members.empty()) return {};
        // The head comes first, then branches whose last child is an assistant, then the others.
        // The sort is stable, so equal ones keep their order.
        std::ranges::stable_sort(members, {}, [](const DiagramNode* member) {
            if (!member->is(Algorithm::hierChild)) return 0;
            return member->children.back()->point.type == DiagramPointType::asst ? 1 : 2;
        });
        arrange(*members.front());
        // The head's box is copied, while the node's box grows with each branch. So a later branch
        // goes beyond the earlier ones, yet is still aligned with the head.
        const DiagramBox head = node.box = members.front()->box;
        for (size_t i = 1; i < members.size(); ++i) {
            attach(node, head, *members[i]);
            node.box = node.box.united(members[i]->box);
        }
        return head.centre();
    }

    // "hierAlign" begins with the side of the head; with "tL" the branch is below the left end of the head.
    void attach(const DiagramNode& root, const DiagramBox& head, DiagramNode& branch) {
        const DiagramPosition anchor = arrange(branch);
        const std::string_view alignment = root.alg.param("hierAlign", "tCtrCh");
        const double gap = root.valueOf(Type::sp), indent = root.valueOf(Type::alignOff) * head.width;
        const DiagramBox box = branch.box;
        // Both directions start out centred on the head; the first letter of the alignment then
        // replaces the one that leads away from it.
        double dx = head.centre().x - anchor.x, dy = head.centre().y - anchor.y;
        if (alignment.starts_with('l'))
            dx = root.box.right() + gap - box.left;
        else if (alignment.starts_with('r'))
            dx = root.box.left - gap - box.right();
        else
            dy = alignment.starts_with('b') ? root.box.top - gap - box.bottom()
                                            : root.box.bottom() + gap - box.top;

        // A branch arranged in pairs stays centred, because its line from the head runs through
        // its middle. Any other can be aligned with an end of the head: with "tL", an indent of 10
        // and a head starting at 40, it starts at 50.
        const bool hangs = branch.alg.param("secLinDir", "none") == "none";
        if (hangs && alignment.ends_with('L')) dx = head.left + indent - box.left;
        if (hangs && alignment.ends_with('R')) dx = head.right() - indent - box.right();
        if (hangs && alignment.ends_with('T')) dy = head.top - box.top;
        if (hangs && alignment.ends_with('B')) dy = head.bottom() - box.bottom();
        branch.moveBy(dx, dy);
    }

    DiagramPlacer& m_placer;
    DiagramSize m_room;
};

}  // namespace

void PlaceHierarchy(DiagramPlacer& placer, DiagramNode& node) {
    const DiagramBox box = node.box;
    TreeArranger(placer, box.size()).arrange(node);
    // The arrangement has overwritten the node's box with its own bounds. They are taken out and
    // the real box is put back before FitChildren reads it as the target.
    const DiagramBox covered = std::exchange(node.box, box);
    DiagramPlacer::FitChildren(node, covered, DiagramPlacer::Scaling::fill, {});
}

}  // namespace kx::dml
