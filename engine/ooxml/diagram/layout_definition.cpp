/*
 * Reads the XML of a layout definition into a tree of statements. A start event either adds a
 * parameter to the current statement or appends a child statement and makes it the target of what
 * follows, so statements nest as their elements do. Names turn into enum values through tables,
 * and an unknown name gives the zero value. Real numbers pass through one function that drops what
 * is not finite and limits the rest.
 */
#include "engine/ooxml/diagram/layout_definition.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

using Type = DiagramConstraintType;
using Statement = decltype(DiagramStatement::what);

constexpr intptr_t kDeepestStatement = 64;
constexpr double kLargestNumber = 1e6;

// Each list follows the order of its enum, from 1.
// clang-format off
constexpr std::string_view kAxes[] = {
    "ancst", "ancstOrSelf", "ch", "des", "desOrSelf", "follow", "followSib", "par", "preced", "precedSib",
    "root", "self"};
// The user types are missing here because ConstraintTypeOf computes them. The assertion below
// compares only the length with the enum, so a new name must go to the same place in both.
constexpr std::string_view kConstraintTypes[] = {
    "alignOff", "b", "begMarg", "begPad", "bendDist", "bMarg", "bOff", "connDist", "ctrX", "ctrXOff", "ctrY",
    "ctrYOff", "diam", "endMarg", "endPad", "h", "hArH", "hOff", "l", "lMarg", "lOff", "primFontSz",
    "pyraAcctRatio", "r", "rMarg", "rOff", "secFontSz", "secSibSp", "sibSp", "sp", "stemThick", "t", "tMarg",
    "tOff", "w", "wArH", "wOff"};
// "self" is not listed: it is the zero value, which a missing or unknown word gives anyway.
constexpr std::string_view kRelations[] = {"ch", "des"};
constexpr std::string_view kLimits[] = {"equ", "gte", "lte"};
constexpr std::string_view kAlgorithms[] = {
    "composite", "conn", "cycle", "hierChild", "hierRoot", "lin", "pyra", "snake", "sp", "tx"};
constexpr std::string_view kFunctions[] = {
    "cnt", "depth", "maxDepth", "pos", "posEven", "posOdd", "revPos", "var"};
constexpr std::string_view kComparisons[] = {"equ", "gt", "gte", "lt", "lte", "neq"};
// clang-format on
static_assert(std::size(kConstraintTypes) == static_cast<size_t>(Type::wOff));

template <typename Enum, size_t N>
Enum EnumOf(const std::string_view (&names)[N], std::string_view name) {
    // Positions count from 1, so "ancst" gives DiagramAxis::ancst and 0 remains for names not
    // found.
    return NumberOfName<Enum>(names, name).value_or(Enum{});
}

std::optional<double> BoundedReal(std::string_view text) {
    const std::optional<double> number = ParseReal(text);
    // Infinity counts as no number, whereas a finite 2e7 is cut to 1e6.
    if (!number || !std::isfinite(*number)) return std::nullopt;
    return std::clamp(*number, -kLargestNumber, kLargestNumber);
}

Type ConstraintTypeOf(std::string_view name) {
    // "userC" becomes userA + 2. Longer names or a small last letter go to the table and end as
    // none.
    if (name.size() == 5 && name.starts_with("user") && name[4] >= 'A' && name[4] <= 'Z')
        return static_cast<Type>(static_cast<int>(Type::userA) + name[4] - 'A');
    return EnumOf<Type>(kConstraintTypes, name);
}

// Each attribute is a list with a word for each step.
DiagramIterator ReadIterator(const AttributeReader& attributes) {
    std::string_view axes = attributes.text("axis"), types = attributes.text("ptType"),
                     starts = attributes.text("st"), counts = attributes.text("cnt"),
                     strides = attributes.text("step"), hides = attributes.text("hideLastTrans");
    DiagramIterator iterator;
    // The axis list alone decides the number of steps; the other lists advance with it. For axis
    // "ch des" and cnt "1", the first step takes one point and the second keeps its default of 0,
    // thus all. Surplus words in the other lists are not read.
    for (std::string_view axis = TakeWord(axes); !axis.empty(); axis = TakeWord(axes)) {
        DiagramIterator::Step& step = iterator.steps.emplace_back();
        step.axis = EnumOf<DiagramAxis>(kAxes, axis);
        SetIfGiven(step.ptType, DiagramPointTypeFromName(TakeWord(types)));
        SetIfGiven(step.st, ParseBounded(TakeWord(starts)));
        SetIfGiven(step.cnt, ParseBounded(TakeWord(counts), 0));
        SetIfGiven(step.step, ParseBounded(TakeWord(strides)));
        SetIfGiven(step.hideLastTrans, ParseBoolean(TakeWord(hides)));
    }
    return iterator;
}

DiagramConstraint ReadConstraint(const AttributeReader& attributes) {
    // One reader for both ends of a constraint, which differ only in the names of their
    // attributes.
    auto filter = [&](std::string_view relation, std::string_view name, std::string_view type) {
        return DiagramNodeFilter{
            EnumOf<DiagramNodeFilter::Relation>(kRelations, attributes.text(relation)),
            std::string(attributes.text(name)),
            DiagramPointTypeFromName(attributes.text(type)).value_or(DiagramPointType::all)};
    };
    // Also used for rules. A missing factor becomes 1, which leaves the reference value unchanged,
    // while val stays empty when absent so that it differs from a given 0. "INF" leaves val empty
    // as well and only sets the flag.
    return {.target = filter("for", "forName", "ptType"),
            .type = ConstraintTypeOf(attributes.text("type")),
            .reference = filter("refFor", "refForName", "refPtType"),
            .refType = ConstraintTypeOf(attributes.text("refType")),
            .op = EnumOf<DiagramConstraint::Operator>(kLimits, attributes.text("op")),
            .fact = BoundedReal(attributes.text("fact")).value_or(1),
            .val = BoundedReal(attributes.text("val")),
            .isUnbounded = attributes.text("val") == "INF"};
}

DiagramShapeSpec ReadShape(const AttributeReader& attributes) {
    // "none" and a missing type both become empty, which DiagramNode::isVisible takes as not
    // drawn.
    const std::string_view type = attributes.text("type");
    return {.type = std::string(type == "none" ? "" : type),
            .rot = attributes.number("rot", -360, 360).value_or(0),
            .zOrderOff = attributes.number("zOrderOff").value_or(0),
            .hideGeom = attributes.flag("hideGeom").value_or(false)};
}

std::optional<Statement> ReadStatement(std::string_view name, const AttributeReader& attributes) {
    auto text = [&](std::string_view attribute) { return std::string(attributes.text(attribute)); };
    if (name == "layoutNode")
        return DiagramLayoutNode{text("name"), text("styleLbl"), text("chOrder") == "t"};
    if (name == "forEach") return DiagramForEach{text("name"), text("ref"), ReadIterator(attributes)};
    if (name == "choose") return DiagramChoose{};
    // An "else" passes through the same reader: without a func attribute its function becomes
    // none.
    if (name == "if" || name == "else")
        return DiagramIf{ReadIterator(attributes), EnumOf<DiagramIf::Function>(kFunctions, text("func")),
                         text("arg"), EnumOf<DiagramIf::Operator>(kComparisons, text("op")), text("val")};
    if (name == "alg") return DiagramAlgorithm{EnumOf<DiagramAlgorithm::Type>(kAlgorithms, text("type"))};
    if (name == "shape") return ReadShape(attributes);
    if (name == "presOf") return DiagramPresOf{ReadIterator(attributes)};
    if (name == "constr") return ReadConstraint(attributes);
    if (name == "rule") return DiagramRule{ReadConstraint(attributes)};
    if (name == "varLst") return DiagramLayoutVars();
    return std::nullopt;
}

}  // namespace

std::string_view DiagramAlgorithm::param(std::string_view name, std::string_view fallback) const {
    // A parameter that is present but empty gives the empty text, not the fallback. The view
    // points into the map or at the caller's fallback and lives only as long as they do.
    auto found = params.find(name);
    return found == params.end() ? fallback : found->second;
}

double DiagramAlgorithm::number(std::string_view name, double fallback) const {
    return BoundedReal(param(name)).value_or(fallback);
}

// The first state word counts the nesting.
void DiagramStatement::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (auto* vars = std::get_if<DiagramLayoutVars>(&what)) return vars->startElement(event);
    // These wrappers keep the current target, so a "constr" inside "constrLst" lands directly in
    // the body of the layout node. They do not count as nesting either.
    if (name == "layoutDef" || name == "constrLst" || name == "ruleLst" || name == "adjLst") return;

    // "param" and "adj" are stored here and then continue on purpose: ReadStatement does not know
    // them, so they are skipped below without becoming statements.
    if (auto* algorithm = std::get_if<DiagramAlgorithm>(&what); algorithm && name == "param")
        algorithm->params[std::string(attributes.text("type"))] = attributes.text("val");
    if (auto* shape = std::get_if<DiagramShapeSpec>(&what); shape && name == "adj")
        shape->adj[attributes.number("idx", 1).value_or(1)] = BoundedReal(attributes.text("val")).value_or(0);

    std::optional<Statement> statement = ReadStatement(name, attributes);
    // The count rises only for known elements; the 64th level is still read, the 65th is skipped.
    event.skip = !statement || ++event.data1 > kDeepestStatement;
    if (event.skip) return;
    body.emplace_back().what = std::move(*statement);
    // The pointer holds because this body grows again only when the next sibling starts, and by
    // then the child is finished. Appending earlier could move the child while it is still being
    // filled.
    event.target = &body.back();
}

}  // namespace kx::dml
