/*
 * Builds one SlideTransition in two stages. The constructor takes the speed and the conditions for
 * advancing from the attributes of the transition element itself; startElement then takes the
 * effect and its options from a child element, whose name selects a row of the effects table. An
 * attribute that is not given leaves a default in place.
 */
#include "engine/ooxml/pptx_reader/transition.h"

#include "engine/common/xml/xml_values.h"

namespace kx::pptx {

namespace {

using Kind = SlideTransition::Kind;
using Direction = SlideTransition::Direction;
using Speed = SlideTransition::Speed;

// With the default of the standard for a missing attribute "dir".
struct Effect {
    Kind kind;
    Direction direction = Direction::none;
};

// clang-format off
constexpr Named<Effect> kEffects[] = {
    {"cut", {Kind::cut}}, {"random", {Kind::random}}, {"blinds", {Kind::blinds, Direction::horizontal}},
    {"checker", {Kind::checker, Direction::horizontal}}, {"cover", {Kind::cover, Direction::left}},
    {"dissolve", {Kind::dissolve}}, {"fade", {Kind::fade}}, {"pull", {Kind::pull, Direction::left}},
    {"randomBar", {Kind::randomBar, Direction::horizontal}}, {"strips", {Kind::strips, Direction::leftUp}},
    {"wipe", {Kind::wipe, Direction::left}}, {"zoom", {Kind::zoom, Direction::out}},
    {"split", {Kind::split, Direction::out}}, {"diamond", {Kind::diamond}}, {"plus", {Kind::plus}},
    {"wedge", {Kind::wedge}}, {"push", {Kind::push, Direction::left}},
    {"comb", {Kind::comb, Direction::horizontal}}, {"newsflash", {Kind::newsflash}}, {"wheel", {Kind::wheel}},
    {"circle", {Kind::circle}}};
// Shared by "dir" and "orient", so it holds sides, corners and axes together with in and out.
constexpr Named<Direction> kDirections[] = {
    {"in", Direction::in}, {"out", Direction::out}, {"d", Direction::down}, {"l", Direction::left},
    {"r", Direction::right}, {"u", Direction::up}, {"ld", Direction::leftDown}, {"lu", Direction::leftUp},
    {"rd", Direction::rightDown}, {"ru", Direction::rightUp}, {"horz", Direction::horizontal},
    {"vert", Direction::vertical}};
// clang-format on
constexpr Named<Speed> kSpeeds[] = {{"slow", Speed::slow}, {"med", Speed::medium}};

constexpr int32_t kUsualSpokes = 4;

}  // namespace

TransitionHandler::TransitionHandler(const ElementEvent& event) {
    const AttributeReader attributes(event);
    attributes.update("spd", kSpeeds, transition.speed);
    SetIfGiven(transition.advancesOnClick, attributes.flag("advClick"));
    SetIfGiven(transition.advanceTime, attributes.number("advTm", 0));
}

void TransitionHandler::startElement(ElementEvent& event) {
    // Set before the lookup, so that an element which is no known effect is skipped with its
    // content too, and leaves the transition as it was.
    event.skip = true;
    const std::optional<Effect> effect = ValueOfName(kEffects, XmlLocalName(event.name));
    if (!effect) return;
    const AttributeReader attributes(event);
    transition.kind = effect->kind;
    // A "pull" without "dir" goes left, from its row in kEffects; with dir="rd" it goes right and
    // down.
    transition.direction = attributes.choice("dir", kDirections).value_or(effect->direction);
    SetIfGiven(transition.throughBlack, attributes.flag("thruBlk"));
    // A split needs two values: "dir" tells in or out, "orient" the axis.
    if (effect->kind == Kind::split)
        transition.orientation = attributes.choice("orient", kDirections).value_or(Direction::horizontal);
    // The lower bound of 1 keeps a wheel from having no spokes.
    if (effect->kind == Kind::wheel)
        transition.spokes = attributes.number("spokes", 1).value_or(kUsualSpokes);
}

}  // namespace kx::pptx
