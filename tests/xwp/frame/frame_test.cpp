/*
 * Checks the frames of text documents: copying, bounds, moving, hit testing, rotation and the
 * offsets that tie a floating frame to its anchor line. MakeBox supplies boxes with a preset shape
 * where no text is needed, while tests with text start from a TextDocument and a column added as
 * its page. Tables of cases keep inputs next to the expected numbers, and the loop after a table
 * sets up the frame and compares. Coordinates grow to the right and down, so a clockwise quarter
 * turn takes a point on the right to the bottom.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "engine/image/bitmap/image_attributes.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/frame/page_frames.h"
#include "engine/xwp/frame/rotation.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// The shape goes in before setRect, so the rectangle is applied to a box that already has its
// kind. The caller becomes the owner.
std::unique_ptr<CFrame> MakeBox(const VxRect& rect, CPresetShape::Kind kind = CPresetShape::kRectangle) {
    auto box = std::make_unique<CFrame>(FrameType::textBox);
    box->m_pShapeAttr = std::make_unique<CPresetShape>(kind);
    box->setRect(rect);
    return box;
}

// ---- Copies

TEST(Frame, CopiesOwnWhatTheyHold) {
    TextDocument document;
    CFrame& column = document.addPage();
    CFrame group(FrameType::group);
    group.createContent();
    // append takes the frame over and returns a plain pointer, which is good only as long as the
    // group keeps the box.
    CFrame* box = group.getChildren()->append(createTextFrame(document, *column.m_pPage, {0, 0, 500, 500}));
    // getShapeAttr() and m_Shadow lead to the same object, which is why this offset is read
    // through m_Shadow further down.
    box->m_pShapeAttr->getShapeAttr().offset = {10, 20};
    box->m_aNoteData.push_back({"place", "Seoul", 7});

    std::unique_ptr<CFrame> copy = group.clone();
    CFrame& boxCopy = *copy->getChildren()->getFirst();
    // The copy keeps the id, so an id alone does not tell a box from its copy.
    EXPECT_EQ(boxCopy.getId(), box->getId());
    // Shape, shadow, notes and text are each changed in the copy. If clone shared one of them, the
    // checks on the first box would see it.
    boxCopy.m_pShapeAttr->m_Stroke.color = 0xFF;
    boxCopy.m_pShapeAttr->m_Shadow->offset = {};
    boxCopy.m_aNoteData[0].value = "Busan";
    insertCharAt(document, *boxCopy.getFirstLine(), 0, {0, 'x'}, Undo::unrecorded);
    EXPECT_EQ(box->m_pShapeAttr->m_Stroke.color, 0u);
    EXPECT_EQ(box->m_pShapeAttr->m_Shadow->offset, VxPoint(10, 20));
    EXPECT_EQ(box->m_aNoteData[0].value, u"Seoul");
    EXPECT_EQ(box->getPlainText(), u"\r\n");

    // This destroys the first box, so `box` must not be used from here on. The copy has to keep
    // its text, and its line must point back at the copy and not at the frame that is gone.
    group.getChildren()->removeAll();
    EXPECT_EQ(boxCopy.getPlainText(), u"x\r\n");
    EXPECT_EQ(boxCopy.getFirstLine()->getFrame(), &boxCopy);
}

TEST(Frame, PicturesAreShownAsAsked) {
    CFrame frame(FrameType::rectangle);
    ImageAttributes attr;
    attr.brightness = 40;
    attr.contrast = 150;
    attr.greyscale = true;
    frame.setPictureAttr(attr);
    EXPECT_EQ(frame.getPictureAttr(), ImageAttributes()) << "it has no picture";

    frame.m_bPictureFrame = true;
    frame.setPictureAttr(attr);
    // The contrast of 150 comes back as 0: it is dropped, not cut down to a nearer limit.
    // Brightness 40 and greyscale are kept.
    attr.contrast = 0;
    EXPECT_EQ(frame.getPictureAttr(), attr);
    std::unique_ptr<CFrame> copy = frame.clone();
    frame.setPictureAttr({});
    EXPECT_EQ(copy->getPictureAttr(), attr);
}

// ---- Size and place

TEST(Frame, BoundsReachAsFarAsWhatIsDrawn) {
    const VxRect rect(10000, 10000, 11000, 10500);
    struct Case {
        const char* what;
        void (*change)(CFrame&);
        BoundsMode mode;
        int32_t left, top, right, bottom;  // beyond the frame
    };
    // Right and bottom reach one unit further than left and top. A line counts with half its width
    // but at least 20, so 10 gives 20 and 100 gives 50; a width of 0 adds nothing, which lets
    // later cases show one effect alone. A shadow widens only the sides it falls to: (-30, 40)
    // gives 30 on the left and 40 + 1 at the bottom.
    const Case cases[] = {
        {"no shape", [](CFrame& box) { box.m_pShapeAttr.reset(); }, BoundsMode::redraw, 2000, 2000, 2001,
         2001},
        {"thin line", [](CFrame& box) { box.m_pShapeAttr->m_Stroke.width = 10; }, BoundsMode::drawn, 20, 20,
         21, 21},
        {"wide line", [](CFrame& box) { box.m_pShapeAttr->m_Stroke.width = 100; }, BoundsMode::drawn, 50, 50,
         51, 51},
        {"arrows",
         [](CFrame& box) {
             box.m_pShapeAttr->m_Stroke.width = 0;
             box.m_pShapeAttr->m_Stroke.start = {ArrowheadType::open, 3};
             box.m_pShapeAttr->m_Stroke.end = {ArrowheadType::open, 7};
         },
         BoundsMode::drawn, 1050, 1050, 1051, 1051},
        {"shadow",
         [](CFrame& box) {
             box.m_pShapeAttr->m_Stroke.width = 0;
             box.m_pShapeAttr->getShapeAttr().offset = {-30, 40};
         },
         BoundsMode::drawn, 30, 0, 1, 41},
        {"callout", [](CFrame& box) { box.m_pShapeAttr->m_nKind = 61, box.m_pShapeAttr->m_Stroke.width = 0; },
         BoundsMode::drawn, 1440, 1440, 1441, 1441},
        {"distances",
         [](CFrame& box) {
             // Redrawing without a shape takes 2000 on each side, and the distances come on top:
             // 2000 + 1 on the left, 2000 + 3 + 1 on the right.
             box.m_pShapeAttr.reset(), box.m_rcWrapDist = {1, 2, 3, 4};
         },
         BoundsMode::redraw, 2001, 2002, 2004, 2005},
    };
    for (const Case& test : cases) {
        // A new box for each case, or the changes would add up.
        auto box = MakeBox(rect);
        test.change(*box);
        VxRect bounds;
        box->getBoundingRect(bounds, test.mode);
        EXPECT_EQ(bounds, VxRect(rect.left - test.left, rect.top - test.top, rect.right + test.right,
                                 rect.bottom + test.bottom))
            << test.what;
    }
}

TEST(Frame, ShapesLeaveRoomForTheirText) {
    auto box = MakeBox({0, 0, 2000, 1000}, CPresetShape::kPlainBox);
    box->m_pShapeAttr->m_nKind = 4;
    // The text rectangle is in thousandths of the shape: at 4000 by 1000, 250 to 750 leaves 1000
    // free on the left and right but 250 at the top and bottom.
    box->m_pShapeAttr->m_rcText = {250, 250, 750, 750};
    box->setRect({0, 0, 4000, 1000}, true);
    EXPECT_EQ(box->m_rcTextInset, (FrameInsets{1000, 250, 1000, 250}));

    auto textBox = MakeBox({0, 0, 2000, 1000}, CPresetShape::kTextBox);
    // Insets of a text box are not derived from its shape, so the same resize must leave them
    // alone.
    textBox->m_rcTextInset = {144, 72, 144, 72};
    textBox->setRect({0, 0, 4000, 1000}, true);
    EXPECT_EQ(textBox->m_rcTextInset, (FrameInsets{144, 72, 144, 72}));
}

// Files bring any numbers.
TEST(Frame, SurvivesAnyCoordinates) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& line = TextDocument::addLine(column, u"text\n");
    std::mt19937 random(1);
    // Three of four draws pick a limit or a small number, the fourth takes any 32 bits. Rectangles
    // can therefore be inverted, or wider than int32_t can count.
    auto any = [&]() -> int32_t {
        constexpr int32_t kLimits[] = {std::numeric_limits<int32_t>::min(), -32767, -1, 0, 1, 1000,
                                       std::numeric_limits<int32_t>::max()};
        return random() % 4 ? kLimits[random() % std::size(kLimits)] : static_cast<int32_t>(random());
    };
    auto anyRect = [&] { return VxRect(any(), any(), any(), any()); };
    // Nothing is compared here. The test fails by a crash or, in a build with sanitizers, by a
    // reported overflow.
    for (int i = 0; i < 20000; ++i) {
        CFrame group(FrameType::group);
        group.createContent();
        group.m_rcFrame = anyRect();
        CFrame& box = *group.getChildren()->append(MakeBox(anyRect()));
        box.m_pShapeAttr->m_nRotation = any();
        box.m_pShapeAttr->m_Stroke.width = any();
        box.m_pShapeAttr->getShapeAttr().offset = {any(), any()};
        box.m_rcWrapDist = {any(), any(), any(), any()};
        box.m_nHorzRelative = static_cast<HorzRelative>(random() % 5);
        box.m_nVertRelative = static_cast<VertRelative>(random() % 5);
        column.m_rcFrame = anyRect();
        column.m_rcTextInset = {any(), any(), any(), any()};
        // The anchor gives updateAnchorOffsets a line and its column to measure from. Both live
        // outside the loop; only the numbers of the column change.
        box.m_pAnchorLine = &line;
        updateAnchorOffsets(box);
        box.hitHandle({any(), any()}, 100, 300);
        box.hitTest(any(), any(), 100);
        box.getAspectRatio();
        VxRect bounds;
        group.getBoundsWithText(bounds, BoundsMode::redraw);
        group.getWidth(FrameExtent::withDistancesAndLine);
        // From here on the calls change rectangles, and each starts from what the one before left
        // behind.
        growGroupParents(box, anyRect());
        placeGroupChildren(group);
        group.flipVertical();
        group.moveTo(anyRect());
    }
}

TEST(Frame, OnlyALineThatIsDrawnTakesRoomAroundAPicture) {
    CFrame picture(FrameType::rectangle);
    picture.createContent();
    picture.m_bPictureFrame = true;
    picture.m_rcFrame = {0, 0, 400, 400};
    CStrokeAttr& line = picture.getDrawObject()->m_Stroke;
    line.width = 10;
    // The width of 10 stays in both rounds and only the colour changes. Colour 0 is a real colour,
    // so the line takes room on both sides: 400 + 2 * 10 = 420.
    for (const bool isDrawn : {true, false}) {
        line.color = isDrawn ? 0 : kNoColor;
        EXPECT_EQ(picture.getWidth(FrameExtent::withDistancesAndLine), isDrawn ? 420 : 400);
    }
}

TEST(Frame, BoxesThatLieOnTheirSideAreTurnedUpright) {
    auto box = MakeBox({0, 0, 2000, 1000});
    box->m_pShapeAttr->m_nRotation = 90;
    // The box turns about its centre (1000, 500), so 2000 by 1000 becomes 1000 by 2000. The second
    // round must find nothing left to do: exchanging the sides again would bring back 0 to 2000.
    for (int i = 0; i < 2; ++i) {
        box->normalizeRotatedBox();
        EXPECT_EQ(box->m_rcFrame, VxRect(500, -500, 1500, 1500));
        EXPECT_EQ(box->m_nPosX, 500);
    }
}

TEST(Frame, MovesWithAllThatHangsInIt) {
    TextDocument document;
    CFrame& column = document.addPage();
    CFrame& group = *document.m_Frames.append(std::make_unique<CFrame>(FrameType::group));
    group.createContent();
    CFrame& box =
        *group.getChildren()->append(createTextFrame(document, *column.m_pPage, {100, 100, 1100, 1100}));
    // The picture hangs at a line of the box and is not in the group's list of children, so the
    // move has to follow anchors as well.
    CFrame& picture = document.addAnchored(*box.getFirstLine(), 0);
    picture.m_rcFrame = {200, 200, 300, 300};
    group.m_rcFrame = {0, 0, 2000, 2000};
    group.setPage(document, column.m_pPage, kAllParts);
    // The size stays the same and the place shifts by 10 and -20, so what is inside is shifted and
    // not scaled.
    group.moveTo({10, -20, 2010, 1980});
    EXPECT_EQ(box.m_rcFrame, VxRect(110, 80, 1110, 1080));
    EXPECT_EQ(picture.m_rcFrame, VxRect(210, 180, 310, 280));
}

TEST(Frame, NotesFollowTheColumnsThatEndHigher) {
    TextDocument document;
    CFrame& column = document.addPage();
    CPage& page = *column.m_pPage;
    column.m_rcFrame = {0, 0, 5000, 900};
    CFrame& notes = *page.m_pPageFrames->append(createNoteAreaFrame(document, column, {0, 500, 5000, 700}));
    EXPECT_EQ(page.findNoteAreaById(column.m_nLinkId), &notes);
    // The area keeps its height of 200, and its bottom goes to the column's end or the given
    // limit, whichever is higher. With 1000 the column's 900 decides; with 800 the limit does, and
    // the area moves up once more.
    placeNoteAreasAbove(page, 1000);
    EXPECT_EQ(notes.m_rcFrame, VxRect(0, 700, 5000, 900));
    placeNoteAreasAbove(page, 800);
    EXPECT_EQ(notes.m_rcFrame, VxRect(0, 600, 5000, 800));
}

// ---- Touch

TEST(Frame, HandlesAreHitWhereTheyAreSeen) {
    struct Case {
        const char* what;
        int32_t rotation;
        bool isLine, isMirrored;
        VxPoint point;
        FrameHandle handle;
    };
    // The box is 2000 by 1000 around (2000, 1500), and the rotation handle stands 400 above its
    // top, at y = 600. Turned by 90 degrees, the middle of the top comes to lie 500 to the right
    // of the centre, at (2500, 1500), and still answers as top. A line has handles only at its two
    // ends, and mirroring moves the upper one from left to right.
    const Case cases[] = {
        {"corner", 0, false, false, {1010, 990}, FrameHandle::topLeft},
        {"side", 0, false, false, {3000, 1500}, FrameHandle::right},
        {"middle", 0, false, false, {2000, 1500}, FrameHandle::none},
        {"rotation", 0, false, false, {2000, 600}, FrameHandle::rotation},
        {"nothing", 0, false, false, {1300, 1250}, FrameHandle::none},
        {"turned: its top is on the right", 90, false, false, {2500, 1500}, FrameHandle::top},
        {"turned corner", 90, false, false, {2500, 500}, FrameHandle::topLeft},
        {"line", 0, true, false, {1000, 1000}, FrameHandle::topLeft},
        {"line without that end", 0, true, false, {3000, 1000}, FrameHandle::none},
        {"line that rises", 0, true, true, {3000, 1000}, FrameHandle::topRight},
        {"a line does not turn", 0, true, false, {2000, 600}, FrameHandle::none},
    };
    for (const Case& test : cases) {
        auto box = MakeBox({1000, 1000, 3000, 2000});
        box->m_pShapeAttr->m_nRotation = test.rotation;
        box->m_pShapeAttr->m_bFlipH = test.isMirrored;
        if (test.isLine) box->m_pShapeAttr->m_nKind = 20;
        EXPECT_EQ(box->hitHandle(test.point, 50, 400), test.handle) << test.what;
    }
}

TEST(Frame, GroupsTurnOnlyAsAWhole) {
    CFrame group(FrameType::group);
    group.createContent();
    EXPECT_TRUE(group.canRotate());
    for (bool isFixed : {false, true}) {
        // The free child is still in the group when the fixed one is put before it, so one fixed
        // child is enough to forbid turning.
        group.getChildren()->prepend(MakeBox({0, 0, 100, 100}))->m_bFixedAngle = isFixed;
        EXPECT_EQ(group.canRotate(), !isFixed);
    }
}

TEST(Rotation, TurnsClockwise) {
    EXPECT_EQ(RotatePoint(90, {0, 0}, {100, 0}), VxPoint(0, 100));
    // Turning there and back has to give the exact point, although the point between, near (1121,
    // 72), is in whole units.
    EXPECT_EQ(RotatePoint(-30, {5, 5}, RotatePoint(30, {5, 5}, {1005, -495})), VxPoint(1005, -495));
    EXPECT_EQ(GetRotatedBounds({0, 0, 200, 100}, 90), VxRect(50, -50, 150, 150));
    EXPECT_EQ(GetRotatedExtentX({0, 0}, {0, 100}, 90), 100);
    EXPECT_EQ(GetRotatedExtentY({0, 0}, {0, 100}, 90), 0);
    // The turned rectangle reaches to x = 150 and y = 150, and its edge counts as inside. Without
    // the angle both answers would be the opposite.
    EXPECT_TRUE(IsPointInRotatedRect({100, 150}, {0, 0, 200, 100}, 90, {100, 50}));
    EXPECT_FALSE(IsPointInRotatedRect({151, 50}, {0, 0, 200, 100}, 90, {100, 50}));
    // The angle is 0 when the second point lies straight below the first and grows clockwise, so
    // it is 90 when that point lies to the left.
    EXPECT_EQ(GetHandleAngle({0, 0}, {0, 10}), 0);
    EXPECT_NEAR(GetHandleAngle({0, 0}, {-10, 0}), 90, 1e-9);
    // The line goes on beyond its two points: y = 1000 is far past the end at 50, yet the distance
    // is 10 - 4 = 6.
    EXPECT_FLOAT_EQ(DistanceToLine({10, 0}, {10, 50}, {4, 1000}), 6);
    EXPECT_FLOAT_EQ(DistanceToLine({0, 0}, {30, 40}, {50, 0}), 40);
}

// ---- What a floating frame's place is measured from

TEST(AnchorOffsets, AreThoseThatPutTheFrameWhereItIs) {
    TextDocument document;
    CFrame& column = document.addPage();
    column.m_rcFrame = {1500, 1000, 9000, 15000};
    CLine& before = TextDocument::addLine(column, u"before\n");
    CLine& line = TextDocument::addLine(column, u"text\n");
    before.m_nBaseline = 300, before.m_nAscent = 200;
    line.m_nBaseline = 600, line.m_nAscent = 200;
    CParaAttr attr;
    attr.lineRule = LineRule::add;
    attr.lineValue = 0;
    attr.spaceAfter = 50;
    before.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    CPage& page = *column.m_pPage;
    page.m_Setup.marginLeft = 1440;
    page.m_Setup.marginTop = 900;
    CFrame& frame = document.addAnchored(line, 2);
    frame.m_nInlineMode = 0;
    frame.m_rcFrame = {2000, 2000, 3000, 3000};
    // Positions count from the column's left edge, and the anchor at index 2 stands at 250. They
    // are written by hand after the anchor is in the line, and the flag declares them valid.
    std::vector positions{0, 100, 250, 400, 500, 600};
    line.m_Positions = positions;
    line.m_bPositionsValid = true;

    struct Case {
        HorzRelative horz;
        int32_t x;
        VertRelative vert;
        int32_t y;
    };
    // Each offset is what remains of 2000 after the origin. Margins leave 2000 - 1440 = 560 and
    // 2000 - 900 = 1100. The column's corner (1500, 1000) leaves 500 for `character` and 1000 for
    // `column`. `text` counts from the anchor: 2000 - 1500 - 250 = 250. `line` counts from 350
    // below the column's top, which equals the baseline 300 of the line before plus the 50 after
    // it: 2000 - 1000 - 350 = 650.
    const Case cases[] = {{HorzRelative::page, 2000, VertRelative::page, 2000},
                          {HorzRelative::margin, 560, VertRelative::margin, 1100},
                          {HorzRelative::character, 500, VertRelative::column, 1000},
                          {HorzRelative::text, 250, VertRelative::line, 650}};
    for (const Case& test : cases) {
        frame.m_nHorzRelative = test.horz;
        frame.m_nVertRelative = test.vert;
        updateAnchorOffsets(frame);
        EXPECT_EQ(frame.m_nPosX, test.x) << static_cast<int>(test.horz);
        EXPECT_EQ(frame.m_nPosY, test.y) << static_cast<int>(test.vert);
    }

    document.m_bCompatLayout = true;
    frame.m_nHorzRelative = HorzRelative::column;
    updateAnchorOffsets(frame);
    EXPECT_EQ(frame.m_nPosX, 500);
    // As in the cells of a table.
    column.m_rcTextInset.left = 108;
    // Text and inset move together by 108, so the column can still serve as origin. The line holds
    // its own copy of the positions, so each change must be assigned again.
    for (int32_t& x : positions) x += 108;
    line.m_Positions = positions;
    updateAnchorOffsets(frame);
    EXPECT_EQ(frame.m_nHorzRelative, HorzRelative::column);
    EXPECT_EQ(frame.m_nPosX, 500 - 108);
    // The text now begins at 178 while the inset is still 108. updateAnchorOffsets then changes
    // the frame's own m_nHorzRelative along with the offset, so the two still describe the same
    // place.
    positions[0] += 70;
    line.m_Positions = positions;
    updateAnchorOffsets(frame);
    EXPECT_EQ(frame.m_nHorzRelative, HorzRelative::page) << "the text stands aside";
    EXPECT_EQ(frame.m_nPosX, 2000);
}

}  // namespace
}  // namespace kx
