/*
 * Turns the type of a shape into an outline, and translates adjustments between binary documents
 * and DrawingML. A type leads to a preset name, the name to a notation in the tables, and the
 * notation to a parsed definition that is kept for later calls. Where a binary preset exists, its
 * formulas convert binary values into those of the newer definition, or its own paths are drawn
 * instead. The searches for adjustments go the other way by trial: they draw candidates and
 * compare the outlines, so loadPreset decides what counts as equal.
 */
#include "engine/shape/preset/preset_dispatch.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <string_view>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/shape/geometry/shape_definition.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/preset/preset_names.h"
#include "engine/shape/preset/preset_tables.h"
#include "engine/shape/preset/preset_types.h"

namespace kx {

namespace {

// Callouts whose line hangs straight down unless an adjustment says otherwise.
constexpr int32_t kFirstUprightCallout = msosptCallout90;
// The comparisons with these two ends need the four upright types to be numbered in one run, with
// no other type between them.
constexpr int32_t kLastUprightCallout = msosptAccentBorderCallout90;

// InBinarySquare and RaisedButton convert between this measure and kBinarySquare; half of a length
// is 50000 here.
constexpr int32_t kDrawingUnits = 100000;  // of a length, in newer documents

// The name of the preset that draws the type. Some types of binary documents have none in DrawingML, but look
// like another one.
std::string_view NameOf(int32_t type) {
    // Several types may share one name, so the name alone can't tell them apart. An upright
    // callout gets the name of the ordinary one, and whatever depends on its being upright has to
    // look at the type again, as loadPreset does.
    switch (type) {
        case msosptBalloon:
            return "wedgeRoundRectCallout";
        case msosptSeal:
            return "star16";
        case msosptCallout90:
            return "callout1";
        case msosptAccentCallout90:
            return "accentCallout1";
        case msosptBorderCallout90:
            return "borderCallout1";
        case msosptAccentBorderCallout90:
            return "accentBorderCallout1";
        case msosptTextSimple:
        case msosptTextOctagon:
        case msosptTextHexagon:
        case msosptTextCurve:
        case msosptTextWave:
        case msosptTextRing:
        case msosptTextOnCurve:
        case msosptTextOnRing:
        case msosptPictureFrame:
        case msosptHostControl:
        case msosptTextBox:
        case kPictureType:
        case kBackgroundType:
            return "rect";
        default:
            // An empty name means that the type has no preset; HasPresetOutline tests for it
            // before looking for a definition.
            return presetNameFromType(type);
    }
}

std::string_view NotationOf(std::string_view name) {
    // The families are searched in this order and the first equal name wins, so a name that
    // occurred twice would hide the later drawing. The list copies the spans, not the tables
    // behind them.
    for (auto family : {kBasicPresets, kArrowPresets, kCalloutPresets, kStarPresets, kFlowchartPresets,
                        kButtonPresets, kMathPresets})
        for (const PresetShape& shape : family)
            if (shape.name == name) return shape.notation;
    // DefinitionOf takes the empty notation as the sign of an unknown name.
    return {};
}

// The notation is read when a shape is drawn for the first time.
const ShapeDefinition* DefinitionOf(std::string_view name) {
    // Callers hold pointers into this map while further shapes are added: RaisedButton looks up
    // the bevel while it still uses the face. That works because a std::map never moves its
    // elements on insertion; a container that does would leave these pointers dangling. The keys
    // are views, so the text of a name has to outlive the map, as string literals do.
    static std::map<std::string_view, ShapeDefinition> known;
    if (auto found = known.find(name); found != known.end()) return &found->second;
    const std::string_view notation = NotationOf(name);
    // A name without a notation is not entered, so the map holds parsed definitions only and the
    // caller gets null.
    return notation.empty() ? nullptr : &(known[name] = ShapeDefinition::parse(notation));
}

// Takes the names from the line "adjust adj1 = 50000, adj2 = 50000".
std::vector<std::string_view> AdjustNames(std::string_view notation, size_t count) {
    // The names are views into the notation and live as long as it does. The count ends the walk,
    // so it must not exceed the number of values on the adjust line; a larger one would run on
    // into the formulas.
    std::vector<std::string_view> names;
    for (size_t end = notation.find("adjust"); names.size() < count;) {
        // Each name is found from its end: the search goes forward to the next " =" and then back
        // to the space before the name. In the line above, " =" is found at 11 and the space at 6,
        // which gives the four characters from 7, "adj1"; the next pair is 25 and 20 and gives
        // "adj2". Starting at end + 1 keeps the search from finding the same sign again.
        end = notation.find(" =", end + 1);
        const size_t start = notation.rfind(' ', end - 1) + 1;
        names.push_back(notation.substr(start, end - start));
    }
    return names;
}

// Bullets are chosen by kind instead of by name and are parsed on each call, outside the map of
// DefinitionOf. An unknown kind gets the first entry, the disc, so there is always something to
// draw. No bullet has an adjust line, hence the empty list of values.
ShapeOutline BulletOutline(uint8_t kind, double width, double height) {
    auto shape = std::ranges::find(kBulletShapes, kind, &BulletShape::kind);
    if (shape == kBulletShapes.end()) shape = kBulletShapes.begin();
    return ShapeDefinition::parse(shape->notation).outline(width, height, {});
}

// Values that only the newer shape has keep their defaults.
std::vector<int32_t> NewerAdjusts(const BinaryPreset& binary, const ShapeDefinition& definition, double width,
                                  double height, const ShapeAdjusts& adjusts) {
    // Results replace the defaults from the front, by position: with one result and three
    // defaults, the first is replaced and the other two stay. If the binary preset has no results,
    // the defaults come back unchanged.
    std::vector<int32_t> converted = definition.adjusts;
    const std::vector<int32_t> results =
        binary.definition.evaluateResults(width, height, adjusts.withDefaults(binary.definition.adjusts));
    // The smaller of both sizes keeps the copy inside the two lists, whichever is longer.
    std::copy_n(results.begin(), std::min(results.size(), converted.size()), converted.begin());
    return converted;
}

// Draws binary values in one of two ways. A binary preset with paths of its own is drawn from
// them, with its own defaults; one without them only supplies formulas, whose results go into the
// newer definition.
ShapeOutline BinaryOutline(const BinaryPreset& binary, const ShapeDefinition& definition, double width,
                           double height, const ShapeAdjusts& adjusts) {
    // The values must not be converted on this branch, because these paths are written for the
    // binary ones.
    if (!binary.definition.paths.empty())
        return binary.definition.outline(width, height, adjusts.withDefaults(binary.definition.adjusts));
    return definition.outline(width, height, NewerAdjusts(binary, definition, width, height, adjusts));
}

// Relies on the button types being numbered in one run from the blank one to the movie, both
// included.
bool IsButton(int32_t type) { return msosptActionButtonBlank <= type && type <= msosptActionButtonMovie; }

// In binary documents a button is raised: around what newer ones draw it has slanted edges.
ShapeOutline RaisedButton(const ShapeDefinition& face, double width, double height, int32_t edge) {
    // Without an edge there is no bevel, and the button looks just like the newer one.
    // FindBinaryAdjusts makes use of that with its flat candidate.
    if (edge <= 0) return face.outline(width, height, {});
    // The edge is a part of kBinarySquare and the bevel wants 100000ths: an eighth of the square
    // becomes 12500.
    const int32_t adjust = MulDivRound(edge, kDrawingUnits, kBinarySquare);
    // The tables have to contain "bevel", since the result is used without a test for null. The
    // value is passed as a span over the local variable, which lasts for the call.
    ShapeOutline button = DefinitionOf("bevel")->outline(width, height, {&adjust, 1});
    // The text area of the bevel begins where its slanted edge ends, so its left side tells how
    // far the face has to move in. The same distance serves for all four sides.
    const double inset = button.text.left;
    // The face is drawn anew for the smaller size instead of being scaled down. At 100 by 60 with
    // an inset of 5 it is drawn at 90 by 50, and its corner (90, 50) then moves to (95, 55). Its
    // paths follow those of the bevel and so lie on top. They belong to a temporary outline, so
    // they can be moved out.
    for (OutlinePath& path : face.outline(width - 2 * inset, height - 2 * inset, {}).paths) {
        for (ShapePoint& point : path.points) point = {point.x + inset, point.y + inset};
        button.paths.push_back(std::move(path));
    }
    // These handles came from the bevel and would change its value in drawing units, whereas the
    // edge of this button is given in the binary measure.
    button.handles.clear();
    return button;
}

// A binary shape measures along both its sides, a newer one mostly along the shorter. So some values differ
// by the ratio of the sides; these are among the first ones.
constexpr size_t kMostStretched = 4;
// A shape of 200 by 100 gives 2, and so does one of 100 by 200. The shorter side counts as at
// least 1, so that a flat shape doesn't cause a division by zero.
double RatioOfSides(double width, double height) {
    return std::max(width, height) / std::max(std::min(width, height), 1.0);
}

// Finds the values that have to grow by that ratio; false when the outline looks otherwise whichever do.
bool FitAdjusts(const ShapeDefinition& definition, const ShapeOutline& wanted, double width, double height,
                std::vector<int32_t>& values) {
    // Tries each subset of the first four values, with bit i of the counter telling whether value
    // i grows. Zero comes first, so values that already fit stay as they are; 5, binary 101,
    // multiplies the first and the third. Four or more values mean at most 16 drawings.
    const double longer = std::max(width, height), ratio = RatioOfSides(width, height);
    for (size_t grown = 0; grown < size_t{1} << std::min(values.size(), kMostStretched); ++grown) {
        // Each attempt starts from the original values, otherwise the factors of earlier attempts
        // would pile up.
        std::vector<int32_t> tried = values;
        for (size_t i = 0; i < tried.size(); ++i)
            if (grown >> i & 1) tried[i] = ToInt(tried[i] * ratio);
        // The tolerance is a hundredth of the longer side, 2 for a shape 200 wide. The comma
        // stores the fitting values before true is returned.
        if (definition.outline(width, height, tried).looksLike(wanted, longer / 100))
            return values = tried, true;
    }
    // The caller's values are untouched here, which NearestDrawingAdjusts relies on when nothing
    // fits.
    return false;
}

// The opposite of NewerAdjusts: the values with which a binary shape comes closest to these. The results are
// linear, as far as any value should go.
ShapeAdjusts OlderAdjusts(const BinaryPreset& binary, std::span<const int32_t> wanted) {
    // Solves for the values by least squares. The effect of each value is measured once, then the
    // values are corrected in turn, over and over, to reduce what is still missing from the wanted
    // results.
    constexpr int kRounds = 100;
    const auto evaluate = [&](std::span<const int32_t> values) {
        return binary.definition.evaluateResults(kBinarySquare, kBinarySquare, values);
    };
    // The defaults are the starting point: effects and missing amounts are both measured from
    // there.
    std::vector<int32_t> values = binary.definition.adjusts;
    const std::vector<int32_t> results = evaluate(values);
    // Only results that have a wanted counterpart take part; the rest can't influence the values.
    const size_t count = std::min(results.size(), wanted.size());
    std::vector<std::vector<double>> effects;  // of each value on the results
    // One value at a time is raised by a whole kBinarySquare and put back afterwards, so that each
    // effect is measured alone. The large step keeps the rounding of integer results small in
    // proportion.
    for (int32_t& value : values) {
        value += kBinarySquare;
        const std::vector<int32_t> changed = evaluate(values);
        value -= kBinarySquare;
        std::vector<double>& effect = effects.emplace_back(count);
        // The factor 1.0 makes the difference a double, so it can't overflow as an integer and the
        // quotient keeps its fraction.
        for (size_t i = 0; i < count; ++i) effect[i] = (1.0 * changed[i] - results[i]) / kBinarySquare;
    }
    std::vector<double> missing(count), steps(values.size());
    for (size_t i = 0; i < count; ++i) missing[i] = wanted[i] - results[i];
    // One round is not enough when values share a result. If the first result is a + b, the second
    // is b, and 10 and 4 are missing, the first round gives a = 10 and b = 2, the second a = 8 and
    // b = 3, and further ones approach 6 and 4.
    for (int round = 0; round < kRounds; ++round)
        for (size_t i = 0; i < steps.size(); ++i) {
            const std::vector<double>& effect = effects[i];
            // This is the step that leaves the smallest sum of squares if only this value changes:
            // with an effect of 2 on a single result and 100 missing, 200 / 4 = 50. A value that
            // affects none of the compared results has a divisor of zero, hence DivOrZero.
            const double step =
                DivOrZero(std::inner_product(effect.begin(), effect.end(), missing.begin(), 0.0),
                          std::inner_product(effect.begin(), effect.end(), effect.begin(), 0.0));
            steps[i] += step;
            // What the step achieved has to be subtracted at once, because the next value must
            // only make up for the remainder.
            for (size_t k = 0; k < count; ++k) missing[k] -= step * effect[k];
        }
    // The steps were counted from the defaults, so these are added again, and rounding happens
    // only now. Values beyond the fixed number of places in ShapeAdjusts are dropped.
    ShapeAdjusts older;
    for (size_t i = 0; i < std::min(steps.size(), older.values.size()); ++i)
        older.values[i] = ToInt(RoundHalfAwayD(values[i] + steps[i]));
    return older;
}

// What a newer shape ignores of a value that is too large, a binary one would not.
ShapeAdjusts WithinLimits(ShapeAdjusts adjusts, std::span<const AdjustHandle> handles) {
    // Works on its own copy, so the caller's values stay as they were.
    for (const AdjustHandle& handle : handles)
        for (const AdjustHandle::Range& range : handle.ranges) {
            // The handle names the value it changes by its index, so the order of handles doesn't
            // have to match that of the values.
            std::optional<int32_t>& value = adjusts.values[range.adjust];
            // A value that isn't given stays that way and keeps meaning the default. A range whose
            // minimum exceeds its maximum is passed over, since std::clamp is undefined for it.
            // With a range from 0 to 25000, 30000 becomes 25000.
            if (value && range.minimum <= range.maximum)
                value = ToInt(std::clamp<double>(*value, range.minimum, range.maximum));
        }
    return adjusts;
}

// The limits depend on the sides of a shape, and those of a binary one are equal.
std::vector<int32_t> WithinSquare(const ShapeDefinition& definition, std::span<const int32_t> values) {
    // The limits come from the handles of an outline drawn in the square. For leftArrowCallout,
    // adj3 may reach 100000*w/ss, which is 200000 at 200 by 100 but 100000 in a square. Values
    // that don't fit into ShapeAdjusts are taken from the given list at the end, so the result is
    // as long as that.
    ShapeAdjusts adjusts{.inDrawingUnits = true};
    std::copy_n(values.begin(), std::min(values.size(), adjusts.values.size()), adjusts.values.begin());
    return WithinLimits(adjusts, definition.outline(kBinarySquare, kBinarySquare, values).handles)
        .withDefaults(values);
}

// Converts the measure only, with no formulas: 50000 becomes half of kBinarySquare. Missing values
// stay missing, and inDrawingUnits is not carried over, so loadPreset reads the result as binary.
ShapeAdjusts InBinarySquare(const ShapeAdjusts& adjusts) {
    ShapeAdjusts scaled;
    std::ranges::transform(adjusts.values, scaled.values.begin(), [](std::optional<int32_t> value) {
        return value ? std::optional(MulDivRound(*value, kBinarySquare, kDrawingUnits)) : std::nullopt;
    });
    return scaled;
}

}  // namespace

// Bullets are tested first because they are drawn by kind and need no name. For other types the
// question already parses the notation, which then is ready for drawing.
bool HasPresetOutline(int32_t type) {
    return type == kBulletType || (!NameOf(type).empty() && DefinitionOf(NameOf(type)));
}

ShapeOutline loadPreset(int32_t type, double width, double height, const ShapeAdjusts& adjusts,
                        uint8_t bulletKind) {
    // This has to precede the lookup by name, which bullets don't take part in.
    if (type == kBulletType) return BulletOutline(bulletKind, width, height);
    const std::string_view name = NameOf(type);
    const ShapeDefinition* definition = DefinitionOf(name);
    // An unknown type yields an empty outline instead of an error; HasPresetOutline tells the two
    // apart beforehand.
    if (!definition) return {};
    constexpr int32_t kEdgeOfButton = 1350;
    // Only binary values raise a button. Its single value is the width of the edge, with a default
    // when none is given; an explicit 0 is kept and gives a flat button.
    if (IsButton(type) && !adjusts.inDrawingUnits)
        return RaisedButton(*definition, width, height, adjusts.values[0].value_or(kEdgeOfButton));
    // Values in drawing units already suit the newer definition, so the binary preset is not even
    // looked for.
    const BinaryPreset* binary = adjusts.inDrawingUnits ? nullptr : FindBinaryPreset(name);
    if (!binary) return definition->outline(width, height, adjusts.withDefaults(definition->adjusts));
    // A preset that isn't stretched is computed with the real sides, so its formulas can take
    // their ratio into account.
    if (!binary->isStretched) return BinaryOutline(*binary, *definition, width, height, adjusts);
    ShapeAdjusts given = adjusts;
    // The type has to be asked here, since the definition is that of the ordinary callout. Only a
    // missing value is replaced; one that the document gives stays.
    if (type >= kFirstUprightCallout && type <= kLastUprightCallout && !given.values[0])
        given.values[0] = -1800;
    // A stretched shape is drawn in a square first and then pulled to its size, each direction by
    // its own factor. At 200 by 100 the centre of the square lands on (100, 50), and a circle
    // becomes an ellipse. Drawing at the final size would instead let the formulas use the shorter
    // side.
    ShapeOutline outline = BinaryOutline(*binary, *definition, kBinarySquare, kBinarySquare, given);
    outline.scale(width / kBinarySquare, height / kBinarySquare);
    return outline;
}

// Gives values in drawing units that come close to a binary shape, without promising a match;
// FindNamedPreset is the strict counterpart.
std::optional<ShapeAdjusts> NearestDrawingAdjusts(int32_t type, double width, double height,
                                                  const ShapeAdjusts& adjusts) {
    const ShapeDefinition* definition = DefinitionOf(NameOf(type));
    const BinaryPreset* binary = FindBinaryPreset(NameOf(type));
    ShapeAdjusts nearest{.inDrawingUnits = true};
    // The default that makes a callout hang is added by loadPreset for binary values only, so it
    // would be lost in drawing units.
    if (!definition || (type >= kFirstUprightCallout && type <= kLastUprightCallout)) return std::nullopt;
    // With no binary preset, the answer is the newer defaults, whatever values were given. A
    // binary preset with its own paths has no formulas to rely on here, so the defaults are
    // returned only if the document gave no values either.
    if (!binary || !binary->definition.paths.empty())
        return !binary || adjusts.values == nearest.values ? std::optional(nearest) : std::nullopt;
    std::vector<int32_t> values = NewerAdjusts(*binary, *definition, width, height, adjusts);
    // The result is ignored on purpose: if no combination fits, the values converted by the
    // formulas remain and are the nearest known.
    FitAdjusts(*definition, loadPreset(type, width, height, adjusts), width, height, values);
    std::copy_n(values.begin(), std::min(values.size(), nearest.values.size()), nearest.values.begin());
    return nearest;
}

// Looks for binary values that draw the same as values in drawing units. The candidates go from
// the likeliest to the crudest, and each is drawn at the real size before it is accepted, so a
// wrong guess costs time but not correctness. Values that are already binary come back as they
// are.
std::optional<ShapeAdjusts> FindBinaryAdjusts(int32_t type, double width, double height,
                                              const ShapeAdjusts& adjusts) {
    if (!adjusts.inDrawingUnits) return adjusts;
    const ShapeOutline wanted = loadPreset(type, width, height, adjusts);
    const auto looksRight = [&](const ShapeAdjusts& tried) {
        return loadPreset(type, width, height, tried).looksLike(wanted, std::max(width, height) / 100);
    };
    // The first stands for no values at all, the second for an edge of 0, with which RaisedButton
    // draws just the face.
    const ShapeAdjusts usual, flat{.values = {0}};  // for a button
    // Untouched defaults are best left out of the binary document altogether, provided both
    // defaults look the same.
    if (adjusts.values == usual.values && looksRight(usual)) return usual;

    const BinaryPreset* binary = FindBinaryPreset(NameOf(type));
    const ShapeDefinition* definition = DefinitionOf(NameOf(type));
    // The values stay empty if there are no binary formulas to invert. Otherwise excess is cut off
    // first: a newer shape ignores it, but OlderAdjusts would try to reproduce it.
    const std::vector<int32_t> values =
        binary && !binary->definition.results.empty()
            ? WithinLimits(adjusts, wanted.handles).withDefaults(definition->adjusts)
            : std::vector<int32_t>();
    // The reverse of FitAdjusts: the chosen values are divided by the ratio, so 50000 becomes
    // 25000 at 200 by 100. The test for empty values is needed because even none would allow one
    // pass, in which the binary preset might be null.
    for (size_t shrunk = 0; !values.empty() && shrunk < size_t{1} << std::min(values.size(), kMostStretched);
         ++shrunk) {
        std::vector<int32_t> stretched = values;
        for (size_t i = 0; i < stretched.size(); ++i)
            if (shrunk >> i & 1) stretched[i] = ToInt(stretched[i] / RatioOfSides(width, height));
        // A stretched preset is evaluated in a square, where the limits may be tighter than those
        // of the real sides, so they are applied again after the division.
        if (binary->isStretched) stretched = WithinSquare(*definition, stretched);
        if (const ShapeAdjusts tried = OlderAdjusts(*binary, stretched); looksRight(tried)) return tried;
    }
    // Without usable formulas, a plain change of measure may still do. The limited values go
    // first, then the values as given, then the defaults, and the flat button last.
    for (const ShapeAdjusts& tried :
         {InBinarySquare(WithinLimits(adjusts, wanted.handles)), InBinarySquare(adjusts), usual, flat})
        if (looksRight(tried)) return tried;
    // No candidate came close enough, so the caller learns that these values can't be expressed.
    return std::nullopt;
}

// Describes a shape by its DrawingML name and a complete list of named values, defaults included.
// Types that borrow a name in NameOf are reported under the borrowed one.
std::optional<NamedPreset> FindNamedPreset(int32_t type, double width, double height,
                                           const ShapeAdjusts& adjusts) {
    NamedPreset preset{NameOf(type)};
    const ShapeDefinition* definition = DefinitionOf(preset.name);
    if (!definition) return std::nullopt;
    const BinaryPreset* binary = adjusts.inDrawingUnits ? nullptr : FindBinaryPreset(preset.name);
    // Both branches yield one value for each adjustment of the definition, which the pairing with
    // names below depends on.
    std::vector<int32_t> values = binary ? NewerAdjusts(*binary, *definition, width, height, adjusts)
                                         : adjusts.withDefaults(definition->adjusts);
    // Unlike in NearestDrawingAdjusts, a failed fit ends the search, because the name and values
    // would then describe a shape that looks different. Values in drawing units need no such
    // check.
    if (binary && !FitAdjusts(*definition, loadPreset(type, width, height, adjusts), width, height, values))
        return std::nullopt;
    // The number of pairs so far is the index of the next value: it is read before the new pair is
    // added, so the first name gets value 0, the second value 1.
    for (std::string_view name : AdjustNames(NotationOf(preset.name), values.size()))
        preset.adjusts.emplace_back(name, values[preset.adjusts.size()]);
    return preset;
}

}  // namespace kx
