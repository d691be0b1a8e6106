/*
 * Computes the size of an arrowhead from the pen and finds where a line has to stop so that it
 * doesn't show beyond the arrowhead. CutLineEnds takes the metrics of both ends and walks along
 * the line by distance, once from each cut. Both walks start at the first point, so the far end is
 * found at the total length less its cut.
 */
#include "engine/paint/line_end.h"

#include <algorithm>
#include <cmath>

namespace kx {

namespace {

struct Place {
    size_t segment;  // lies between this point and the next
    PointD point;
};

double Distance(PointD a, PointD b) { return std::hypot(b.x - a.x, b.y - a.y); }

// The last point where the line is shorter.
Place walkFlattened(std::span<const PointD> line, double distance) {
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        PointD from = line[i], to = line[i + 1];
        double length = Distance(from, to);
        // Repeated points have no length and are passed over, which also avoids a division by
        // zero. On (0, 0), (10, 0), (10, 10), a distance of 14 leaves 4 for the second segment and
        // gives (10, 4).
        if (length >= distance && length > 0) {
            double share = distance / length;
            return {i, {from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share}};
        }
        distance -= length;
    }
    // The distance is longer than the line, so its last point is taken.
    return {line.size() - 1, line.back()};
}

}  // namespace

double LineEnd::baseSize(const PenAttributes& pen, ArrowheadType type) {
    const double least = type == ArrowheadType::open ? 2.4 : 3.0;
    return std::max<double>(pen.effectiveWidth, pen.zoomPercent / 100.0 * least);
}

LineEnd LineEnd::metrics(const PenAttributes& pen, Arrowhead arrowhead) {
    if (!arrowhead || arrowhead.type > ArrowheadType::oval || arrowhead.size > 9) return {};
    constexpr double kFactors[] = {1, 1.5, 7.0 / 3};
    // Sizes 1 to 9 form a table of three lengths by three widths: size 6 has length class 2 and
    // width class 1, so the factors are 7/3 and 1.5.
    int lengthClass = (arrowhead.size - 1) % 3;
    int widthClass = (arrowhead.size - 1) / 3;
    double base = baseSize(pen, arrowhead.type);
    bool isRound = arrowhead.type == ArrowheadType::diamond || arrowhead.type == ArrowheadType::oval;

    LineEnd end;
    end.length = base * kFactors[lengthClass] * (isRound ? 1 : 2);
    end.halfWidth = base * kFactors[widthClass];
    switch (arrowhead.type) {
        case ArrowheadType::triangle:
            end.notch = end.length;
            // One pixel less than the notch, so that the line reaches under the arrowhead without
            // a gap.
            end.cut = end.notch - 1;
            break;
        case ArrowheadType::open:
            end.notch = base;
            end.cut = base;
            break;
        case ArrowheadType::stealth:
            end.notch = base * (lengthClass + 1);
            end.cut = end.notch - 1;
            break;
        default:
            // The cut stays 0: the line runs on to the tip beneath a diamond or an oval.
            end.notch = end.length;
            break;
    }
    return end;
}

CutLine CutLineEnds(std::span<const PointD> line, const LineEnd& start, const LineEnd& end) {
    double length = 0;
    for (size_t i = 0; i + 1 < line.size(); ++i) length += Distance(line[i], line[i + 1]);

    CutLine result;
    // An arrowhead that cuts nothing points along the line below it.
    result.behindStart = walkFlattened(line, start.cut > 0 ? start.cut : start.length).point;
    result.behindEnd =
        walkFlattened(line, std::max(0.0, length - (end.cut > 0 ? end.cut : end.length))).point;
    const Place first = walkFlattened(line, start.cut);
    const Place last = walkFlattened(line, std::max(0.0, length - end.cut));
    result.start = first.point;
    result.end = last.point;
    if (start.cut <= 0 && end.cut <= 0) {
        result.points.assign(line.begin(), line.end());
    } else if (start.cut + end.cut < length) {
        result.points.push_back(first.point);
        for (size_t i = first.segment + 1; i <= last.segment; ++i) result.points.push_back(line[i]);
        result.points.push_back(last.point);
    }
    return result;
}

}  // namespace kx
