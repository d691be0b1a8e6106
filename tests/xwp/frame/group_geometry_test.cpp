// Groups as files have them, and mirrored ones, held against plain matrices.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <random>

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/group_geometry.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// x' = a x + c y + e, y' = b x + d y + f
struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

    // The right factor is applied first: Move * Scale scales and then moves. The products below
    // are therefore read from their end.
    Matrix operator*(const Matrix& m) const {
        return {a * m.a + c * m.b, b * m.a + d * m.b,     a * m.c + c * m.d,
                b * m.c + d * m.d, a * m.e + c * m.f + e, b * m.e + d * m.f + f};
    }
};
Matrix Move(double x, double y) { return {1, 0, 0, 1, x, y}; }
Matrix Scale(double x, double y) { return {x, 0, 0, y, 0, 0}; }
// As y points down, a positive angle is clockwise: Turn(90) takes (1, 0) to (0, 1).
Matrix Turn(double degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
}

// The pose and the box from before it was turned.
struct Box {
    double x, y, width, height;
    int32_t degrees;
    bool flipH, flipV;

    // From the square of -1 to 1.
    Matrix matrix() const {
        // The square is 2 units wide, hence half the width and height. Flips come after the turn
        // and so act along the axes of the page: at 200 by 100, turned by 90 and flipped in x, the
        // corner (1, 1) goes to (100, 50), then (-50, 100), then (50, 100).
        return Move(x, y) * Scale(flipH ? -1 : 1, flipV ? -1 : 1) * Turn(degrees) *
               Scale(width / 2, height / 2);
    }
    // True from 45 to 134 and from 225 to 314 degrees. The angle must not be negative, since %
    // keeps the sign; randomBox gives 0 to 359.
    bool isSideways() const { return degrees % 180 >= 45 && degrees % 180 < 135; }
};

Box BoxOf(const CFrame& frame) {
    const VxRect& rect = frame.m_rcFrame;
    const CDrawObject& object = *frame.getDrawObject();
    // Only an upright box holds the sides from before the turn, and the width and height below
    // rely on that.
    EXPECT_TRUE(object.m_bUprightBox);
    return {(rect.left + rect.right) / 2.0,
            (rect.top + rect.bottom) / 2.0,
            1.0 * rect.right - rect.left,
            1.0 * rect.bottom - rect.top,
            object.m_nRotation,
            object.m_bFlipH,
            object.m_bFlipV};
}

double FarthestCorner(const Matrix& a, const Matrix& b) {
    double farthest = 0;
    for (double x : {-1, 1}) {
        for (double y : {-1, 1}) {
            // The offset of a * Move(x, y) is where `a` takes the point (x, y). Comparing points
            // and not fields lets two spellings of one pose agree, such as both flips and half a
            // turn.
            const Matrix p = a * Move(x, y), q = b * Move(x, y);
            farthest = std::max(farthest, std::hypot(p.e - q.e, p.f - q.f));
        }
    }
    return farthest;
}

// Builds a random tree of groups and, for each frame, the matrix it should have once
// placeGroupChildren has run. Members start in the coordinates of their parent, and each group
// then wraps all that lies below it. The tree is made in the body of the constructor because
// makeGroup needs `expected` and m_random, which are declared after `top`.
class GroupFile {
public:
    // Any angle, in groups that keep their proportions, or quarter turns in groups that don't.
    GroupFile(int seed, bool anyAngle) : m_random(seed), m_anyAngle(anyAngle) { top = makeGroup(3).frame; }

    std::unique_ptr<CFrame> top;
    // The keys stay right while frames are handed from one owner to the next, since moving a
    // unique_ptr leaves the frame where it is.
    std::map<const CFrame*, Matrix> expected;

private:
    int below(int n) { return static_cast<int>(m_random() % n); }

    Box randomBox() {
        // Uneven scaling would shear a tilted box, which no angle can describe, so groups that
        // stretch get quarter turns only. The sizes below are even to keep their halves whole.
        const int32_t degrees = m_anyAngle ? below(360) : 90 * below(4);
        return {1.0 * below(9000) - 2000,
                1.0 * below(9000) - 2000,
                200.0 + 2 * below(1500),
                200.0 + 2 * below(1500),
                degrees,
                below(2) == 0,
                below(2) == 0};
    }

    // As a file stores it.
    static void store(CFrame& frame, const Box& box, bool isUpright) {
        // Without the upright flag a sideways box has its sides exchanged: 200 by 100 at 90
        // degrees is stored 100 wide and 200 high, about the same centre.
        const bool isSwapped = !isUpright && box.isSideways();
        const double width = isSwapped ? box.height : box.width, height = isSwapped ? box.width : box.height;
        frame.m_rcFrame = {static_cast<int32_t>(box.x - width / 2), static_cast<int32_t>(box.y - height / 2),
                           static_cast<int32_t>(box.x + width / 2), static_cast<int32_t>(box.y + height / 2)};
        CDrawObject& object = *frame.getDrawObject();
        object.m_nRotation = box.degrees;
        object.m_bFlipH = box.flipH;
        object.m_bFlipV = box.flipV;
        object.m_bUprightBox = isUpright;
    }

    struct Member {
        std::unique_ptr<CFrame> frame;
        Box box;
    };
    Member makeShape() {
        auto frame = std::make_unique<CFrame>(FrameType::textBox);
        frame->m_pShapeAttr = std::make_unique<CPresetShape>();
        const Box box = randomBox();
        store(*frame, box, below(2) == 0);
        expected[frame.get()] = box.matrix();
        return {std::move(frame), box};
    }

    Member makeGroup(int depth) {
        auto group = std::make_unique<CFrame>(FrameType::group);
        group->createContent();
        double left = 1e9, top = 1e9, right = -1e9, bottom = -1e9;
        // Two to four members. At depth 0 they are all shapes, so a start at 3 gives at most four
        // levels of groups.
        for (int n = 2 + below(3); n > 0; --n) {
            Member member = depth > 0 && below(2) ? makeGroup(depth - 1) : makeShape();
            const Box& box = member.box;
            const double width = box.isSideways() ? box.height : box.width;
            const double height = box.isSideways() ? box.width : box.height;
            left = std::min(left, box.x - width / 2), right = std::max(right, box.x + width / 2);
            top = std::min(top, box.y - height / 2), bottom = std::max(bottom, box.y + height / 2);
            group->getChildren()->append(std::move(member.frame));
        }
        const double width = right - left, height = bottom - top;
        // Only the angle and the flips of this box are kept; its place and size are replaced to
        // fit the members.
        Box box = randomBox();
        // The box that is stored holds the members.
        const bool isUpright = m_anyAngle || below(2) == 0;
        // Say the members span 400 by 100. A sideways group that is not upright gets a box of 100
        // by 400, which store turns back into a rectangle of 400 by 100, and its members are
        // scaled by 0.25 and 4.
        const bool isSwapped = !isUpright && box.isSideways();
        box.x = (left + right) / 2, box.y = (top + bottom) / 2;
        box.width = isSwapped ? height : width, box.height = isSwapped ? width : height;
        store(*group, box, isUpright);
        // From the right: the centre of the members goes to the origin, they are stretched to the
        // box, turned, flipped and taken back to the centre.
        const Matrix inside = Move(box.x, box.y) * Scale(box.flipH ? -1 : 1, box.flipV ? -1 : 1) *
                              Turn(box.degrees) * Scale(box.width / width, box.height / height) *
                              Move(-(left + right) / 2, -(top + bottom) / 2);
        // The group's own entry is set after this loop, as its inner scaling does not apply to
        // itself. The groups around it wrap it later.
        for (const CFrame& member : *group->getChildren()) wrap(member, inside);
        expected[group.get()] = box.matrix();
        return {std::move(group), box};
    }

    void wrap(const CFrame& frame, const Matrix& group) {
        // The outer group stands on the left because it acts after all that the inner groups did.
        expected[&frame] = group * expected[&frame];
        if (!frame.getChildren()) return;
        for (const CFrame& member : *frame.getChildren()) wrap(member, group);
    }

    std::mt19937 m_random;
    bool m_anyAngle;
};

TEST(GroupGeometry, PutsNestedShapesWhereTheirMatricesDo) {
    constexpr double kRounding = 3;  // each of the four levels rounds both coordinates
    for (int seed = 0; seed < 2000; ++seed) {
        // Odd seeds take any angle, even ones quarter turns. The single call on the top group has
        // to reach all levels.
        GroupFile file(seed, seed % 2);
        placeGroupChildren(*file.top);
        for (const auto& [frame, matrix] : file.expected) {
            const double distance = FarthestCorner(BoxOf(*frame).matrix(), matrix);
            ASSERT_LT(distance, kRounding)
                << "seed " << seed << ", type " << static_cast<int>(frame->m_nType);
        }
    }
}

TEST(GroupGeometry, MirrorsTurnedGroupsAsAWhole) {
    for (int seed = 0; seed < 200; ++seed) {
        GroupFile file(seed, true);
        placeGroupChildren(*file.top);
        std::map<const CFrame*, Matrix> before;
        // The start is the placed poses, not the expected matrices, so rounding while placing does
        // not count against the flip.
        for (const auto& entry : file.expected) before[entry.first] = BoxOf(*entry.first).matrix();

        const VxPoint centre = file.top->m_rcFrame.center();
        const bool isVertical = seed % 2;
        EXPECT_TRUE(isVertical ? file.top->flipVertical() : file.top->flipHorizontal());
        // The mirror stands at the centre read before the flip: with the centre at x = 1000, a
        // point at 900 goes to 1100.
        const Matrix mirror = Move(centre.x, centre.y) * Scale(isVertical ? 1 : -1, isVertical ? -1 : 1) *
                              Move(-centre.x, -centre.y);
        for (const auto& [frame, matrix] : before)
            ASSERT_LT(FarthestCorner(BoxOf(*frame).matrix(), mirror * matrix), 2) << "seed " << seed;
    }
}

}  // namespace
}  // namespace kx
