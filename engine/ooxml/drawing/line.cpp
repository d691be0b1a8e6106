/*
 * Builds the outline of a shape from XML events. createDmlLineProperties takes the attributes of
 * the line element, DmlLineProperties::startElement then takes fill, dash, join and ends from its
 * children, and inheritFrom fills the gaps from a base line. The order matters: if a base were
 * merged before the children are read, its noFill or preset dash would stay beside the line's own
 * fill or pattern and win over it later. DmlLineStyleList runs the first two steps for each "ln"
 * it meets and keeps the lines in document order.
 */
#include "engine/ooxml/drawing/line.h"

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

using Cap = DmlLineProperties::Cap;

// clang-format off
constexpr Named<PresetDash> kDashes[] = {
    {"dashDot", PresetDash::dashDot}, {"dot", PresetDash::dot}, {"lgDash", PresetDash::lgDash},
    {"lgDashDot", PresetDash::lgDashDot}, {"lgDashDotDot", PresetDash::lgDashDotDot},
    {"solid", PresetDash::solid}, {"sysDash", PresetDash::sysDash}, {"sysDashDot", PresetDash::sysDashDot},
    {"sysDashDotDot", PresetDash::sysDashDotDot}, {"sysDot", PresetDash::sysDot}};

constexpr Named<CompoundLine> kCompounds[] = {
    {"sng", CompoundLine::single}, {"dbl", CompoundLine::doubled}, {"thickThin", CompoundLine::thickThin},
    {"thinThick", CompoundLine::thinThick}, {"tri", CompoundLine::triple}};

constexpr Named<Cap> kCaps[] = {{"flat", Cap::flat}, {"rnd", Cap::round}, {"sq", Cap::square}};

constexpr Named<DmlLineEnd::Type> kEndTypes[] = {
    {"arrow", DmlLineEnd::Type::arrow}, {"diamond", DmlLineEnd::Type::diamond}, {"oval", DmlLineEnd::Type::oval},
    {"stealth", DmlLineEnd::Type::stealth}, {"triangle", DmlLineEnd::Type::triangle}};

constexpr Named<DmlLineEnd::Size> kEndSizes[] = {
    {"lg", DmlLineEnd::Size::large}, {"med", DmlLineEnd::Size::medium}, {"sm", DmlLineEnd::Size::small}};
// clang-format on

DmlLineEnd ReadLineEnd(const AttributeReader& attributes) {
    DmlLineEnd end;
    attributes.update("type", kEndTypes, end.type);
    attributes.update("len", kEndSizes, end.length);
    attributes.update("w", kEndSizes, end.width);
    return end;
}

}  // namespace

DmlLineProperties createDmlLineProperties(const ElementEvent& event) {
    const AttributeReader attributes(event);
    DmlLineProperties line;
    line.width = ReadEmu(attributes, "w");
    line.compound = attributes.choice("cmpd", kCompounds);
    line.isInset = attributes.text("algn") == "in";
    attributes.update("cap", kCaps, line.cap);
    return line;
}

void DmlLineProperties::inheritFrom(const DmlLineProperties& base) {
    // The two fields move as a pair: an own noFill keeps out the base's fill, and a noFill of the
    // base comes over where the line says nothing. The fill object is then shared with the base,
    // not copied.
    if (!fill && !noFill) {
        fill = base.fill;
        noFill = base.noFill;
    }
    // Either kind of own dash keeps out both of the base's. ResolveLine prefers a preset, so an
    // inherited one would hide the line's own custom pattern.
    if (!presetDash && customDash.empty()) {
        presetDash = base.presetDash;
        customDash = base.customDash;
    }
    if (cap == Cap::flat) cap = base.cap;
    if (!join) join = base.join;
    // Presence counts, not the value: an own width of 0 stays 0 over a base of 12700, and below,
    // an own end of type none keeps out the base's arrowhead.
    if (!width) width = base.width;
    if (!compound) compound = base.compound;
    if (!headEnd) headEnd = base.headEnd;
    if (!tailEnd) tailEnd = base.tailEnd;
}

// The name "dash" is not in kDashes and gets its value from the fallback, as a missing "val" does.
// A custDash empties the pattern before its ds children append to it in order.
void DmlLineProperties::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (std::shared_ptr<DmlFill> given = createDmlFill(event))
        fill = std::move(given);
    else if (name == "noFill")
        noFill = true;
    else if (name == "prstDash")
        presetDash = attributes.choice("val", kDashes).value_or(PresetDash::dash);
    else if (name == "custDash")
        customDash.clear();
    else if (name == "ds")
        customDash.push_back(
            {attributes.percentage("d").value_or(0), attributes.percentage("sp").value_or(0)});
    else if (name == "headEnd")
        headEnd = ReadLineEnd(attributes);
    else if (name == "tailEnd")
        tailEnd = ReadLineEnd(attributes);
    else if (name == "miter")
        join = Join::miter;
    else if (name == "bevel")
        join = Join::bevel;
    else if (name == "round")
        join = Join::round;
    else
        event.skip = true;
}

// The children go to the element stored in the vector, not to a copy. Adding another may move the
// elements, so one line must be complete before the next begins.
void DmlLineStyleList::startElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "ln")
        HandChildrenTo(lines.emplace_back(createDmlLineProperties(event)), event);
    else
        event.skip = true;
}

}  // namespace kx::dml
