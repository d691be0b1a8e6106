/*
 * Checks the outlines of preset shapes over their types, proportions and two units of adjust
 * values. loadPreset() makes paths and a text box from a type, a size and adjusts.
 * FindBinaryAdjusts() translates adjusts in drawing units into those of binary documents, or gives
 * nothing if there is no match, and looksLike() then compares both outlines within a tolerance.
 * The last tests follow single points and the table of names.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/shape/preset/preset_dispatch.h"
#include "engine/shape/preset/preset_names.h"

namespace kx {
namespace {

std::vector<int32_t> TypesOfThePresets() {
    std::vector<int32_t> types;
    for (int32_t type = 1; type <= 401; ++type)
        if (HasPresetOutline(type)) types.push_back(type);
    return types;
}

// A filled figure that doesn't end where it began would be filled across the gap.
void ExpectClosedFigures(const OutlinePath& path, int32_t type) {
    ShapePoint start;
    size_t next = 0;
    // next is the index behind the last point that was read, so the figure ends at next - 1.
    // Before the first point there is nothing to compare.
    auto expectEnd = [&] {
        if (next == 0) return;
        const ShapePoint end = path.points[next - 1];
        EXPECT_LT(std::hypot(end.x - start.x, end.y - start.y), 1) << type;
    };
    for (size_t i = 0; i < path.commands.size(); ++i) {
        switch (path.commands[i]) {
            case PathCommand::moveTo:
                // A figure that was ended by close joins its start by itself. One that is merely
                // followed by a new moveTo has to return there with its own last point, to within
                // one unit.
                if (i > 0 && path.commands[i - 1] != PathCommand::close) expectEnd();
                start = path.points[next++];
                break;
            case PathCommand::lineTo:
                ++next;
                break;
            case PathCommand::curveTo:
                next += 3;
                break;
            case PathCommand::close:
                break;
        }
    }
    // Commands and points are stored apart: a move or a line takes one point, a curve three and
    // close none. If the sum is off, the positions compared above were the wrong ones.
    ASSERT_EQ(next, path.points.size()) << type;
    if (path.commands.back() != PathCommand::close) expectEnd();
}

TEST(PresetShapes, AllHaveAnOutlineInBothUnitsAndAnyProportion) {
    const std::vector<int32_t> types = TypesOfThePresets();
    EXPECT_EQ(types.size(), 206u);
    for (int32_t type : types)
        for (bool inDrawingUnits : {false, true})
            for (auto [width, height] : {std::pair{3000, 3000}, {4000, 1000}, {1000, 4000}, {0, 1000}}) {
                ShapeAdjusts adjusts;
                adjusts.inDrawingUnits = inDrawingUnits;
                const ShapeOutline outline = loadPreset(type, width, height, adjusts);
                ASSERT_FALSE(outline.paths.empty()) << type;
                for (const OutlinePath& path : outline.paths) {
                    for (ShapePoint point : path.points) {
                        ASSERT_LT(std::fabs(point.x), 2.5 * 4000) << type;
                        ASSERT_LT(std::fabs(point.y), 2.5 * 4000) << type;
                    }
                    // Type 20 is the line, which has two ends and nothing to fill. With a width of
                    // 0 figures collapse, so neither their closing nor the text box is checked;
                    // the points must still stay within the limit.
                    if (path.fill != PathFill::none && width > 0 && type != 20)
                        ExpectClosedFigures(path, type);
                }
                if (width == 0) continue;
                EXPECT_LT(outline.text.left, outline.text.right) << type;
                EXPECT_LT(outline.text.top, outline.text.bottom) << type;
            }
}

// Those of newer documents are flat, and stay so in a binary one.
TEST(PresetShapes, ButtonsOfBinaryDocumentsAreRaised) {
    constexpr int32_t kWidth = 4000, kHeight = 2160;
    const int32_t types[] = {189, 193, 200};
    for (const int32_t type : types) {
        const ShapeOutline raised = loadPreset(type, kWidth, kHeight);
        const ShapeOutline flat = loadPreset(type, kWidth, kHeight, {.inDrawingUnits = true});
        // The rim is measured along the shorter side in both directions: 1350 * 2160 / 21600 =
        // 135, where the width would give 250.
        EXPECT_EQ(raised.text.left, 135) << type;  // 1350 of 21600
        EXPECT_EQ(raised.text.bottom, kHeight - 135) << type;
        EXPECT_EQ(flat.text.left, 0) << type;
        const auto binary = FindBinaryAdjusts(type, kWidth, kHeight, {.inDrawingUnits = true});
        ASSERT_TRUE(binary) << type;
        EXPECT_TRUE(loadPreset(type, kWidth, kHeight, *binary).looksLike(flat, 1)) << type;
        EXPECT_TRUE(FindNamedPreset(type, kWidth, kHeight, {})) << type;
    }
}

TEST(PresetShapes, BinaryDocumentsGetNoAdjustValueBeyondItsLimits) {
    const auto adjusts = FindBinaryAdjusts(64, 3000, 3000, {{38000}, true});  // a wave as high as 20000
    ASSERT_TRUE(adjusts);
    // 38000 is first limited to 20000 of 100000, then brought to 21600ths: 20000 * 21600 / 100000
    // = 4320.
    EXPECT_EQ(adjusts->values[0], 4320);
    // The mouth is measured from the top, not from where it is straight.
    const auto sad = FindBinaryAdjusts(96, 3000, 3000, {{-4653}, true});
    ASSERT_TRUE(sad);
    EXPECT_NEAR(*sad->values[0], 15510, 20);
    // An arrow that was made narrower keeps a head of its old length.
    const auto arrow = FindBinaryAdjusts(15, 4000, 3000, {{250000}, true});
    ASSERT_TRUE(arrow);
    // The head would be 2.5 times the shorter side, 7500 on a shape 4000 wide. It is cut to the
    // full width, so it begins at the left edge, which is 0 in binary values.
    EXPECT_EQ(arrow->values[0], 0);
}

TEST(PresetShapes, TheFivePointedStarOfBinaryDocumentsHasOneForm) {
    constexpr int32_t kStar = 12;
    const ShapeOutline usual = loadPreset(kStar, 3000, 2000, {.inDrawingUnits = true});
    // Three sets of stored values, among them none at all, have to come out as the same star. Any
    // deviation in drawing units, as the 30000 below, has no binary counterpart, so nothing is
    // returned.
    for (const ShapeAdjusts& stored : {ShapeAdjusts(), {{4125, 22712, 23880}}, {{19098, 105146, 110557}}})
        EXPECT_TRUE(loadPreset(kStar, 3000, 2000, stored).looksLike(usual, 5));
    EXPECT_FALSE(FindBinaryAdjusts(kStar, 3000, 2000, {{30000}, true})) << "it becomes a freeform";
}

// They measure along both sides of a shape, newer ones along the shorter.
TEST(PresetShapes, StayWhatTheyAreInBinaryDocuments) {
    const std::pair<const char*, std::vector<int32_t>> cases[] = {
        {"rightArrow", {}},
        {"rightArrow", {30000, 20000}},
        {"upDownArrow", {40000, 30000}},
        {"chevron", {}},
        {"homePlate", {20000}},
        {"wedgeRectCallout", {}},
        {"wedgeRectCallout", {70000}},
        {"wedgeEllipseCallout", {-60000, 20000}},
        {"rightArrowCallout", {}},
        {"hexagon", {}},
        {"parallelogram", {40000}},
        {"can", {}},
        {"curvedRightArrow", {}},
        {"ribbon", {}},
        {"borderCallout1", {}},
    };
    // Each shape is translated on a wide, a high and a square frame, since the two ways of
    // measuring agree on a square and drift apart elsewhere. Values that a case doesn't give stay
    // unset and stand for the defaults of the preset. The comparison allows 40 units.
    for (const auto& [name, values] : cases)
        for (const auto& [width, height] : {std::pair{4000, 1500}, {1500, 4000}, {3000, 3000}}) {
            ShapeAdjusts adjusts{.inDrawingUnits = true};
            std::ranges::copy(values, adjusts.values.begin());
            const int32_t type = presetTypeFromName(name);
            const auto binary = FindBinaryAdjusts(type, width, height, adjusts);
            EXPECT_TRUE(binary && !binary->inDrawingUnits) << name << ' ' << width;
            if (!binary) continue;
            EXPECT_TRUE(loadPreset(type, width, height, *binary)
                            .looksLike(loadPreset(type, width, height, adjusts), 40))
                << name << ' ' << width;
        }
}

TEST(PresetShapes, AdjustValuesMoveTheirPoint) {
    struct Case {
        const char* name;
        bool inDrawingUnits;
        std::vector<int32_t> adjusts;
        size_t point;  // of the first path
        ShapePoint expected;
    };
    // On shapes twice as wide as high, in 21,600ths of their sides.
    for (const Case& c : std::initializer_list<Case>{
             {"rightArrow", true, {30000, 30000}, 1, {18360, 7560}},
             {"rightArrow", false, {16200, 5400}, 1, {16200, 5400}},
             {"rightArrow", false, {}, 1, {16200, 5400}},
             {"chevron", true, {30000}, 5, {3240, 10800}},
             {"roundRect", true, {80000}, 0, {0, 10800}},
             {"leftArrow", false, {7000, 3000}, 2, {7000, 3000}},
             {"trapezoid", true, {25000}, 1, {2700, 0}},
             {"trapezoid", false, {5000}, 3, {5000, 21600}},
             {"bevel", false, {}, 0, {1350, 2700}},
             {"rightBracket", true, {0}, 3, {21600, 0}},
             {"wedgeRectCallout", false, {-3000, 9000}, 14, {-3000, 9000}},
             {"wedgeRectCallout", false, {1000, 2000}, 6, {21600, 10800}},
         }) {
        ShapeAdjusts adjusts;
        adjusts.inDrawingUnits = c.inDrawingUnits;
        for (size_t i = 0; i < c.adjusts.size(); ++i) adjusts.values[i] = c.adjusts[i];
        // The height of 21600 is the shorter side. For the first arrow, 30000 of 100000 is 6480:
        // the head starts at 43200 - 6480 = 36720, halved to 18360, and the shaft begins at (21600
        // - 6480) / 2 = 7560. A rounding of 80000 is limited to half the side, 10800.
        const ShapeOutline outline = loadPreset(presetTypeFromName(c.name), 43200, 21600, adjusts);
        const ShapePoint point = outline.paths[0].points[c.point];
        EXPECT_NEAR(point.x / 2, c.expected.x, 1) << c.name;
        EXPECT_NEAR(point.y, c.expected.y, 1) << c.name;
    }
}

TEST(PresetNames, NamesAndTypes) {
    EXPECT_EQ(presetTypeFromName("chartX"), 344);
    EXPECT_EQ(presetNameFromType(1), "rect");
    EXPECT_EQ(presetNameFromType(20), "line");
    EXPECT_EQ(presetTypeFromName("nonIsoscelesTrapezoid"), 337);
    // An unknown name falls back to the rectangle, type 1, while a type without a name gives an
    // empty text.
    EXPECT_EQ(presetTypeFromName("no such shape"), 1);
    EXPECT_EQ(presetNameFromType(178), "");
}

}  // namespace
}  // namespace kx
