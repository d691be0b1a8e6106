// Children are in a row or a column. Gaps are also children, and may have a negative size.
#include <algorithm>
#include <ranges>
#include <utility>

#include "engine/ooxml/diagram/place.h"

namespace kx::dml {

namespace {

// Access to width and height, or x and y, as the directions along and across the row or column.
struct Run {
    explicit Run(const DiagramNode& node) {
        const std::string_view direction = node.alg.param("linDir", "fromL");
        isVertical = direction == "fromT" || direction == "fromB";
        isBackward = direction == "fromR" || direction == "fromB";
    }

    double along(DiagramSize size) const { return isVertical ? size.height : size.width; }
    double across(DiagramSize size) const { return isVertical ? size.width : size.height; }
    DiagramSize size(double length, double breadth) const {
        return isVertical ? DiagramSize{breadth, length} : DiagramSize{length, breadth};
    }

    bool isVertical;
    bool isBackward;
};

std::vector<DiagramSize> WantedSizes(DiagramPlacer& placer, DiagramNode& node, DiagramSize room) {
    std::vector<DiagramSize> sizes;
    for (const auto& child : node.children)
        sizes.push_back(placer.wantedSize(*child, child->isGap() ? DiagramSize() : room));
    return sizes;
}

std::vector<DiagramSize> CustomRooms(DiagramPlacer& placer, DiagramNode& node,
                                     std::vector<DiagramSize> sizes) {
    for (size_t i = 0; i < sizes.size(); ++i) sizes[i] = placer.customRoom(*node.children[i], sizes[i]);
    return sizes;
}

// A gap that is a share of something around the list does not follow the room by itself, as its neighbours
// do.
void ReduceFixedGaps(const DiagramNode& node, const Run& run, const std::vector<DiagramSize>& before,
                     std::vector<DiagramSize>& sizes, double scale) {
    const auto isFixed = [&](size_t i) { return run.along(sizes[i]) == run.along(before[i]); };
    const auto isFixedNeighbor = [&](size_t i) { return !node.children[i]->isGap() && isFixed(i); };
    const auto all = std::views::iota(size_t{0}, sizes.size());
    if (std::ranges::any_of(all, isFixedNeighbor)) return;
    for (size_t i : all)
        if (node.children[i]->isGap() && isFixed(i))
            sizes[i] = run.size(run.along(sizes[i]) * scale, run.across(sizes[i]));
}

DiagramSize TotalOf(const std::vector<DiagramSize>& sizes, const Run& run) {
    double length = 0, breadth = 0;
    for (const DiagramSize& size : sizes) {
        length += run.along(size);
        breadth = std::max(breadth, run.across(size));
    }
    return run.size(length, breadth);
}

bool FollowsFont(DiagramNode& node, const Run& run) {
    bool follows = false;
    for (const auto& child : node.children)
        child->forEach([&](const DiagramNode& inner) {
            follows |=
                inner.followsFont(run.isVertical ? DiagramConstraintType::h : DiagramConstraintType::w);
        });
    return follows;
}

// Parts of the children whose heights depend on their text, but must be equal, get that of the highest.
void EqualiseHeights(DiagramPlacer& placer, DiagramNode& node, const std::vector<DiagramSize>& sizes) {
    constexpr auto kHeight = DiagramConstraintType::h;
    for (const DiagramConstraint* constraint : node.constraints) {
        if (constraint->type != kHeight || constraint->op != DiagramConstraint::Operator::equ ||
            constraint->target.relation != DiagramNodeFilter::Relation::des)
            continue;
        std::vector<DiagramNode*> peers;
        double highest = 0;
        for (size_t i = 0; i < sizes.size(); ++i) {
            placer.solver.apply(*node.children[i], sizes[i]);
            for (const auto& part : node.children[i]->children) {
                if (!part->matches(constraint->target) || !part->followsFont(kHeight)) continue;
                peers.push_back(part.get());
                highest = std::max(highest, placer.wantedSize(*part, sizes[i]).height);
            }
        }
        for (DiagramNode* peer : peers) peer->constraintValues[kHeight].number = highest;
    }
}

}  // namespace

DiagramSize MeasureLinear(DiagramPlacer& placer, DiagramNode& node, DiagramSize room,
                          MeasuredSizes measured) {
    std::vector<DiagramSize> sizes = WantedSizes(placer, node, room);
    if (measured == MeasuredSizes::custom) sizes = CustomRooms(placer, node, std::move(sizes));
    return TotalOf(sizes, Run(node));
}

void PlaceLinear(DiagramPlacer& placer, DiagramNode& node) {
    const Run run(node);
    DiagramSize room = node.box.size();
    std::vector<DiagramSize> sizes = WantedSizes(placer, node, room);
    std::vector<DiagramSize> rooms = CustomRooms(placer, node, sizes);
    // If the children are too long in total, their lengths are reduced; their breadths only if they depend on
    // the length.
    if (const double length = run.along(TotalOf(rooms, run)); length > run.along(room) + kDiagramTolerance) {
        placer.needsSmallerText |= FollowsFont(node, run);
        room = run.size(run.along(room) * run.along(room) / length, run.across(room));
        placer.solver.apply(node, room);
        const std::vector<DiagramSize> before = std::exchange(sizes, WantedSizes(placer, node, room));
        ReduceFixedGaps(node, run, before, sizes, run.along(room) / run.along(node.box.size()));
        rooms = CustomRooms(placer, node, sizes);
    }

    EqualiseHeights(placer, node, sizes);
    // A shape that its author has made broader reaches out of the list, and makes no other one smaller.
    double breadth = 0;
    for (size_t i = 0; i < sizes.size(); ++i)
        breadth = std::max(breadth, run.across(node.children[i]->children.empty() ? sizes[i] : rooms[i]));
    const DiagramSize total = run.size(run.along(TotalOf(rooms, run)), breadth);
    const double alignment =
        DiagramPlacer::AlignmentOf(node, run.isVertical ? "nodeHorzAlign" : "nodeVertAlign");
    double done = 0;
    for (size_t i = 0; i < sizes.size(); ++i) {
        const double length = run.along(rooms[i]);
        const DiagramSize corner = run.size(run.isBackward ? run.along(total) - done - length : done,
                                            (run.across(total) - run.across(rooms[i])) * alignment);
        // The shapes grow from their centres later.
        placer.place(*node.children[i], {corner.width + (rooms[i].width - sizes[i].width) / 2,
                                         corner.height + (rooms[i].height - sizes[i].height) / 2,
                                         std::max(sizes[i].width, 0.0), std::max(sizes[i].height, 0.0)});
        done += length;
    }
    DiagramPlacer::FitChildren(
        node, {0, 0, total.width, total.height}, DiagramPlacer::Scaling::shrink,
        {DiagramPlacer::AlignmentOf(node, "horzAlign"), DiagramPlacer::AlignmentOf(node, "vertAlign")});
}

}  // namespace kx::dml
