/*
 * Translates a custom DrawingML geometry into a ShapeDefinition of adjust values, formulas, a text
 * rectangle and paths. startElement sends each element to the method for its place in the tree,
 * which is carried in the event's data2. Names are resolved through m_guides into operands that
 * hold a number or refer to an adjust value or formula by index, so a guide should be defined
 * before it is used. Path commands gather their operands in m_operands and are added once they
 * have enough.
 */
#include "engine/ooxml/drawing/custom_geometry.h"

#include <algorithm>

#include "engine/ooxml/drawing/measures.h"

namespace kx::dml {

namespace {

using Kind = ShapeOperand::Kind;
using Op = ShapeOperation;

// Stored in data2 of an element so that its children know where they are.
enum Place : intptr_t { kInGeometry, kInAdjustValues, kInGuides, kInPath };

// Guides are computed in EMU, while the shape's size and the finished coordinates are in twips.
constexpr auto kEmuPerTwip = static_cast<int32_t>(LengthUnit::twip);
constexpr int32_t kFullTurn = 360 * 60000;

// The command is complete once it has this many operands; a point supplies two.
struct Command {
    char letter;
    size_t operands;
};

// clang-format off
constexpr Named<Op> kOperators[] = {
    {"*/", Op::product}, {"+-", Op::sum}, {"+/", Op::sumQuotient}, {"?:", Op::choice}, {"abs", Op::absolute},
    {"at2", Op::fineAngle}, {"cat2", Op::cosineOfPoint}, {"cos", Op::fineCosine}, {"max", Op::maximum},
    {"min", Op::minimum}, {"mod", Op::length}, {"pin", Op::pin}, {"sat2", Op::sineOfPoint},
    {"sin", Op::fineSine}, {"sqrt", Op::squareRoot}, {"tan", Op::fineTangent}, {"val", Op::sum}};

constexpr Named<PathFill> kFills[] = {
    {"none", PathFill::none}, {"darken", PathFill::darken}, {"darkenLess", PathFill::darkenLess},
    {"lighten", PathFill::lighten}, {"lightenLess", PathFill::lightenLess}};

constexpr Named<Command> kCommands[] = {
    {"moveTo", {'M', 2}}, {"lnTo", {'L', 2}}, {"cubicBezTo", {'C', 6}}, {"quadBezTo", {'Q', 4}},
    {"arcTo", {'A', 4}}, {"close", {'Z', 0}}};

constexpr Named<int32_t> kConstantGuides[] = {
    {"l", 0}, {"t", 0}, {"cd2", kFullTurn / 2}, {"cd4", kFullTurn / 4}, {"cd8", kFullTurn / 8},
    {"3cd4", kFullTurn / 4 * 3}, {"3cd8", kFullTurn / 8 * 3}, {"5cd8", kFullTurn / 8 * 5},
    {"7cd8", kFullTurn / 8 * 7}};

// Left and top are 0, so the right edge equals the width and the horizontal centre is half of it.
constexpr Named<std::string_view> kGuideSynonyms[] = {{"r", "w"}, {"b", "h"}, {"hc", "wd2"}, {"vc", "hd2"}};
// clang-format on

}  // namespace

PathListHandler::PathListHandler() : m_definition(std::make_shared<ShapeDefinition>()) {
    // The text fills the whole shape unless a rect element replaces this.
    m_definition->text = {0, 0, Kind::width, Kind::height};
}

std::optional<int32_t> PathListHandler::adjustValue(const std::string& name) const {
    const auto guide = m_guides.find(name);
    // A formula guide that reuses the name of an adjust value takes over its entry, after which
    // this returns nothing.
    if (guide == m_guides.end() || guide->second.kind != Kind::adjust) return std::nullopt;
    return m_definition->adjusts[static_cast<size_t>(guide->second.value)];
}

void PathListHandler::addPolyline(std::span<const VxPoint> points) {
    ShapeDefinition::Path& path = m_definition->paths.emplace_back();
    path.fill = PathFill::none;
    for (VxPoint point : points) {
        // The first point starts the line and the others extend it. Without points the path is
        // added but stays empty.
        path.commands.push_back(path.commands.empty() ? 'M' : 'L');
        path.operands.insert(path.operands.end(), {point.x, point.y});
    }
}

void PathListHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // Must come first, since within a path the names are commands and points, not parts of the
    // geometry.
    if (event.data2 == kInPath) {
        readPathCommand(name, attributes);
    } else if (name == "avLst" || name == "gdLst") {
        event.data2 = name == "avLst" ? kInAdjustValues : kInGuides;
    } else if (name == "gd") {
        // The same element holds a plain value in avLst and a formula elsewhere.
        if (event.data2 == kInAdjustValues)
            addAdjustValue(attributes);
        else
            addGuide(attributes);
    } else if (name == "rect") {
        m_definition->text = {twips(attributes.text("l")), twips(attributes.text("t")),
                              twips(attributes.text("r")), twips(attributes.text("b"))};
    } else if (name == "path") {
        startPath(attributes);
        event.data2 = kInPath;
    } else if (name != "pathLst") {
        // pathLst has nothing to store but must not be skipped, or its paths would be lost.
        event.skip = true;
    }
}

void PathListHandler::addAdjustValue(const AttributeReader& attributes) {
    std::string_view formula = attributes.text("fmla");
    // Drops the operator, so that "val 50000" leaves 50000 to be parsed.
    TakeWord(formula);
    // The index is taken before the value is appended. An unreadable value is still stored, as 0,
    // which keeps the indexes in step.
    m_guides[std::string(attributes.text("name"))] = {Kind::adjust,
                                                      static_cast<int32_t>(m_definition->adjusts.size())};
    m_definition->adjusts.push_back(ParseBounded(formula).value_or(0));
}

void PathListHandler::addGuide(const AttributeReader& attributes) {
    std::string_view words = attributes.text("fmla");
    ShapeFormula formula{ValueOfName(kOperators, TakeWord(words)).value_or(Op::sum)};
    for (ShapeOperand* argument : {&formula.a, &formula.b, &formula.c}) *argument = operand(TakeWord(words));
    m_guides[std::string(attributes.text("name"))] = compute(formula);
}

void PathListHandler::startPath(const AttributeReader& attributes) {
    ShapeDefinition::Path& path = m_definition->paths.emplace_back();
    SetIfGiven(path.width, attributes.number("w", 0));
    SetIfGiven(path.height, attributes.number("h", 0));
    SetIfGiven(path.stroked, attributes.flag("stroke"));
    attributes.update("fill", kFills, path.fill);
    // Drops a command the previous path left unfinished, whose missing points would otherwise be
    // taken from this path.
    m_command = 0;
}

void PathListHandler::readPathCommand(std::string_view name, const AttributeReader& attributes) {
    // There is a path here, as kInPath is set only after startPath has added one.
    const ShapeDefinition::Path& path = m_definition->paths.back();
    if (std::optional<Command> command = ValueOfName(kCommands, name)) {
        m_command = command->letter;
        m_operandsWanted = command->operands;
        m_operands.clear();
        // An arc has its operands in attributes and is complete at once. Its radii are lengths and
        // follow the path's scale; its angles do not.
        if (name == "arcTo")
            m_operands = {pathLength(attributes.text("wR"), path.width),
                          pathLength(attributes.text("hR"), path.height), operand(attributes.text("stAng")),
                          operand(attributes.text("swAng"))};
    } else if (name == "pt" && m_command) {
        m_operands.push_back(pathLength(attributes.text("x"), path.width));
        m_operands.push_back(pathLength(attributes.text("y"), path.height));
    }
    // close wants no operands and is added immediately, while cubicBezTo waits for three points.
    if (m_command && m_operands.size() == m_operandsWanted) addCommand();
}

void PathListHandler::addCommand() {
    ShapeDefinition::Path& path = m_definition->paths.back();
    // Clearing the command makes readPathCommand ignore surplus points.
    path.commands.push_back(std::exchange(m_command, 0));
    path.operands.insert(path.operands.end(), m_operands.begin(), m_operands.end());
}

ShapeOperand PathListHandler::operand(std::string_view text) {
    // Names such as "3cd4" begin with a digit, so the whole text is tested and not just its start.
    if (text.find_first_not_of("+-.0123456789") == std::string_view::npos)
        return ParseBounded(text).value_or(0);
    const std::string name(text);
    // The file's own guides come before the built-in ones of the same name.
    if (auto guide = m_guides.find(name); guide != m_guides.end()) return guide->second;
    const ShapeOperand builtIn = builtInGuide(name);
    // Remembered so that repeated use of "w" shares one formula. An unknown name is remembered as
    // 0.
    return m_guides[name] = builtIn;
}

// ECMA-376 20.1.10.56.
ShapeOperand PathListHandler::builtInGuide(std::string_view name) {
    if (std::optional<int32_t> constant = ValueOfName(kConstantGuides, name)) return *constant;
    if (std::optional<std::string_view> synonym = ValueOfName(kGuideSynonyms, name)) return operand(*synonym);
    if (name == "w" || name == "h")
        return compute({Op::product, name == "w" ? Kind::width : Kind::height, kEmuPerTwip, 1});
    if (name == "ss" || name == "ls")
        return compute({name == "ss" ? Op::minimum : Op::maximum, operand("w"), operand("h"), 0});
    // "wd4" is a fourth of the width.
    for (std::string_view part : {"wd", "hd", "ssd"}) {
        const int32_t divisor =
            name.starts_with(part) ? ParseBounded(name.substr(part.size())).value_or(0) : 0;
        // The base name is the prefix without its "d", so "ssd8" becomes ss * 1 / 8. A missing or
        // zero divisor is refused, which avoids a division by zero.
        if (divisor > 0) return compute({Op::product, operand(part.substr(0, part.size() - 1)), 1, divisor});
    }
    return 0;
}

ShapeOperand PathListHandler::compute(const ShapeFormula& formula) {
    // Arguments exist before the formula that uses them, so formulas refer only to earlier ones
    // and the list can be evaluated from front to back.
    m_definition->formulas.push_back(formula);
    return {Kind::formula, static_cast<int32_t>(m_definition->formulas.size() - 1)};
}

ShapeOperand PathListHandler::twips(std::string_view text) {
    // Multiplies by 1 and divides by the EMU in a twip: 12700 EMU, one point, become 20.
    return compute({Op::product, operand(text), 1, kEmuPerTwip});
}

// A path with an explicit size is scaled to the shape; one without is in EMU.
ShapeOperand PathListHandler::pathLength(std::string_view text, int32_t pathExtent) {
    // Decided for each axis by its own extent. With a width of 21600 an x of 10800 stays as it is,
    // half way across.
    return pathExtent > 0 ? operand(text) : twips(text);
}

}  // namespace kx::dml
