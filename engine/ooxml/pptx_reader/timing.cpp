/*
 * Reads the timing tree of a slide from XML events and lists the shapes that its main effects
 * animate. Control passes down with the elements: TimingRoot hands the time node list to a
 * TimeNodeList, which creates a TimeNode for a known element, and the CommonTimeNode in it
 * collects child nodes in a further TimeNodeList. Conditions and targets fill small objects inside
 * the nodes, and elements without a use here are skipped. Once reading is done, animatedShapes()
 * walks the finished tree and returns entries that point into it, so the tree must stay alive and
 * unchanged while they are in use.
 */
#include "engine/ooxml/pptx_reader/timing.h"

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::pptx {

namespace {

// Bounds the depth of the tree, and with it the recursion of FirstShapeOf: nodes at levels 1 to 16
// are kept, a node at level 17 is skipped.
constexpr intptr_t kDeepestNode = 16;

// Each list follows the order of its enum, from 1.
// clang-format off
constexpr std::string_view kNodeKinds[] = {
    "par", "seq", "set", "anim", "animClr", "animEffect", "animMotion", "animRot", "animScale"};
constexpr std::string_view kTargets[] = {"spTgt", "inkTgt", "sldTgt", "sndTgt"};
constexpr std::string_view kEvents[] = {
    "begin", "end", "onBegin", "onClick", "onDblClick", "onEnd", "onMouseOut", "onMouseOver", "onNext",
    "onPrev", "onStopAudio"};
constexpr std::string_view kRuntimeNodes[] = {"all", "first", "last"};
constexpr std::string_view kFills[] = {"freeze", "hold", "remove", "transition"};
constexpr std::string_view kMasterRelations[] = {"lastClick", "nextClick", "sameClick"};
constexpr std::string_view kNodeTypes[] = {
    "afterEffect", "afterGroup", "clickEffect", "clickPar", "interactiveSeq", "mainSeq", "tmRoot",
    "withEffect", "withGroup"};
constexpr std::string_view kPresetClasses[] = {"emph", "entr", "exit", "mediacall", "path", "verb"};
constexpr std::string_view kRestarts[] = {"always", "never", "whenNotActive"};
constexpr std::string_view kSyncs[] = {"canSlip", "locked"};
constexpr std::string_view kAdditives[] = {"base", "mult", "repl", "sum"};
constexpr std::string_view kTransforms[] = {"pt", "img"};
constexpr std::string_view kCalculationModes[] = {"discrete", "fmla", "lin"};
constexpr std::string_view kValueTypes[] = {"clr", "num", "str"};
constexpr std::string_view kTransitions[] = {"in", "out"};
constexpr std::string_view kOrigins[] = {"layout", "parent"};
constexpr std::string_view kPathEditModes[] = {"fixed", "relative"};

// These fields are optional and are assigned even when the attribute is missing, which leaves them
// empty. The flags below keep their default in that case.
constexpr Named<std::optional<int32_t> CommonTimeNode::*> kNumbers[] = {
    {"id", &CommonTimeNode::id}, {"grpId", &CommonTimeNode::groupId}, {"presetID", &CommonTimeNode::presetId},
    {"bldLvl", &CommonTimeNode::buildLevel}, {"dur", &CommonTimeNode::duration},
    {"repeatCount", &CommonTimeNode::repeatCount}, {"repeatDur", &CommonTimeNode::repeatDuration}};
constexpr Named<bool CommonTimeNode::*> kFlags[] = {
    {"autoRev", &CommonTimeNode::autoReverse}, {"afterEffect", &CommonTimeNode::isAfterEffect},
    {"display", &CommonTimeNode::isDisplayed}, {"nodePh", &CommonTimeNode::isPlaceholder}};
// clang-format on

template <typename Enum, size_t N>
void SetByName(Enum& field, const std::string_view (&names)[N], std::string_view name) {
    // A missing or unknown name has no number, so the field keeps the default it was declared
    // with.
    SetIfGiven(field, dml::NumberOfName<Enum>(names, name));
}

// Searches depth first and in document order, the node's own target before its children. The
// effect node is often a plain container whose behaviors name the shape, so the first behavior
// with a shape decides. Returns null if none has one, as with an effect that only plays a sound.
const TargetElement* FirstShapeOf(const TimeNode& node) {
    if (node.target.kind == TargetElement::Kind::shape) return &node.target;
    for (const TimeNode& child : node.common.children.nodes)
        if (const TargetElement* shape = FirstShapeOf(child)) return shape;
    return nullptr;
}

// A sequence has a node for each click, which contains one for each group of effects that start together,
// which contains the effects.
void AddSequence(const TimeNode& sequence, std::vector<AnimatedShape>& shapes) {
    // Step 0 is for effects that run before any click.
    int32_t step = 0;
    for (const TimeNode& click : sequence.common.children.nodes) {
        // A numeric start delay means that the node starts without waiting for a click, so it
        // shares the step before it. Nodes with no delay, delay 0 and no delay get the steps 1, 1
        // and 2; if the first has a delay of 0, it gets step 0.
        const bool startsByItself = click.common.start.delay.has_value();
        if (!startsByItself) ++step;
        for (const TimeNode& group : click.common.children.nodes)
            for (const TimeNode& effect : group.common.children.nodes)
                if (const TargetElement* shape = FirstShapeOf(effect))
                    shapes.push_back({shape, step, &effect.common});
    }
}

}  // namespace

// Elements inside a shape target arrive here too and refine the same object: they add a part, a
// chart level or a text range, and leave the kind and the shape's id as they are.
void TargetElement::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (const std::optional<Kind> given = dml::NumberOfName<Kind>(kTargets, name)) {
        kind = *given;
        shapeId = static_cast<int32_t>(dml::ReadShapeId(attributes, "spid"));
        soundRelId = attributes.text("r:embed");
    } else if (name == "bg") {
        isBackground = true;
    } else if (name == "subSp") {
        subShapeId = attributes.number("spid");
    } else if (name == "oleChartEl") {
        chartLevel = attributes.number("lvl");
    } else if (name == "charRg" || name == "pRg") {
        (name == "pRg" ? paragraphs : characters) =
            Range{attributes.number("st").value_or(0), attributes.number("end").value_or(0)};
    } else if (name != "txEl") {
        // The txEl element sets nothing itself but must not be skipped, because the character and
        // paragraph ranges are inside it.
        event.skip = true;
    }
}

// One object takes all conditions of a list. A later cond replaces the delay, even with an empty
// one, while an event stays until another known event is given.
void TimeCondition::startElement(ElementEvent& element) {
    const std::string_view name = XmlLocalName(element.name);
    const AttributeReader attributes(element);
    if (name == "cond") {
        delay = attributes.number("delay");
        SetByName(event, kEvents, attributes.text("evt"));
    } else if (name == "tn") {
        timeNodeId = attributes.number("val");
    } else if (name == "rtn") {
        SetByName(runtimeNode, kRuntimeNodes, attributes.text("val"));
    } else if (name == "tgtEl") {
        HandChildrenTo(target, element);
    } else {
        element.skip = true;
    }
}

// The first state word counts the nesting, here and in the nodes.
void TimeNodeList::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // An excl element is stored as a par node, so later code can't tell the two apart.
    const auto kind = dml::NumberOfName<TimeNode::Kind>(kNodeKinds, name == "excl" ? "par" : name);
    // The order matters: an unknown element is rejected before the count is raised, so only time
    // nodes add to the depth.
    event.skip = !kind || ++event.data1 > kDeepestNode;
    // The new node receives the content of its element. A sibling is appended only after that
    // element has ended, so the address holds for as long as it is needed.
    if (!event.skip) event.target = &nodes.emplace_back(*kind, event);
}

// Takes the attributes of cTn, then makes this object the target, so that the child list and the
// conditions inside cTn reach startElement below.
void CommonTimeNode::read(ElementEvent& event) {
    const AttributeReader attributes(event);
    for (const auto& [name, field] : kNumbers) this->*field = attributes.number(name);
    for (const auto& [name, field] : kFlags) SetIfGiven(this->*field, attributes.flag(name));
    SetIfGiven(acceleration, attributes.percentage("accel"));
    SetIfGiven(deceleration, attributes.percentage("decel"));
    SetByName(fill, kFills, attributes.text("fill"));
    SetByName(masterRelation, kMasterRelations, attributes.text("masterRel"));
    SetByName(nodeType, kNodeTypes, attributes.text("nodeType"));
    SetByName(presetClass, kPresetClasses, attributes.text("presetClass"));
    SetByName(restart, kRestarts, attributes.text("restart"));
    SetByName(sync, kSyncs, attributes.text("syncBehavior"));
    event.target = this;
}

void CommonTimeNode::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "childTnLst")
        event.target = &children;
    else if (name == "stCondLst" || name == "endCondLst")
        HandChildrenTo(name == "stCondLst" ? start : end, event);
    else
        event.skip = true;
}

// Serves every kind of node: attributes that a kind doesn't have are simply absent and leave the
// defaults. They must be read here, as the node's later events are for the elements inside it.
TimeNode::TimeNode(Kind nodeKind, const ElementEvent& event) : kind(nodeKind) {
    const AttributeReader attributes(event);
    SetIfGiven(isConcurrent, attributes.flag("concurrent"));
    skipsOnPrevious = attributes.text("prevAc") == "skipTimed";
    seeksOnNext = attributes.text("nextAc") == "seek";
    SetByName(calculationMode, kCalculationModes, attributes.text("calcmode"));
    SetByName(valueType, kValueTypes, attributes.text("valueType"));
    SetByName(transition, kTransitions, attributes.text("transition"));
    filter = attributes.text("filter");
    SetByName(origin, kOrigins, attributes.text("origin"));
    SetByName(pathEditMode, kPathEditModes, attributes.text("pathEditMode"));
    path = attributes.text("path");
    pointTypes = attributes.text("ptsTypes");
    SetIfGiven(relativeAngle, attributes.number("rAng"));
}

// Doesn't change the event's target, so the cTn, tgtEl and attribute names inside cBhvr come back
// to TimeNode::startElement. The common part is therefore filled alike for containers, which have
// cTn directly, and for behaviors, which have it one level down.
void TimeNode::readCommonBehavior(const ElementEvent& event) {
    const AttributeReader attributes(event);
    accumulates = attributes.text("accumulate") != "none";
    overridesChildStyle = attributes.text("override") == "childStyle";
    SetByName(additive, kAdditives, attributes.text("additive"));
    SetByName(transform, kTransforms, attributes.text("xfrmType"));
}

// A tav, or the to of a set node, opens an entry in the values, and the strVal inside it fills the
// last entry. The to of other kinds is skipped, and so are values of other types, whose entry
// keeps an empty text. The wrapper elements named in the last condition do nothing but have to
// pass, since the useful elements are inside them.
void TimeNode::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "cTn")
        common.read(event);
    else if (name == "prevCondLst" || name == "nextCondLst")
        HandChildrenTo(name == "prevCondLst" ? previous : next, event);
    else if (name == "cBhvr")
        readCommonBehavior(event);
    else if (name == "tgtEl")
        HandChildrenTo(target, event);
    else if (name == "tav" || (name == "to" && kind == Kind::set))
        values.push_back({AttributeReader(event).percentage("tm").value_or(0), {}});
    else if (name == "strVal" && !values.empty())
        values.back().value = AttributeReader(event).text("val");
    else if (name != "attrNameLst" && name != "attrName" && name != "tavLst" && name != "val")
        event.skip = true;
}

// The name is the text of the element, which is complete only at its end. A node with several
// names keeps them in document order.
void TimeNode::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "attrName") attributeNames.emplace_back(event.text);
}

// Looks at sequences directly below a root node. Interactive ones are left out, since their
// effects start from a trigger and have no place in the count of clicks. Steps start again from 0
// in each sequence, and a shape with several effects is listed once for each.
std::vector<AnimatedShape> TimingRoot::animatedShapes() const {
    std::vector<AnimatedShape> shapes;
    for (const TimeNode& root : timeNodes.nodes)
        for (const TimeNode& node : root.common.children.nodes)
            if (node.kind == TimeNode::Kind::sequence &&
                node.common.nodeType != CommonTimeNode::NodeType::interactiveSeq)
                AddSequence(node, shapes);
    return shapes;
}

// Only the tree of nodes is kept; other children of the timing element, such as the build list,
// are skipped.
void TimingRoot::startElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "tnLst")
        HandChildrenTo(timeNodes, event);
    else
        event.skip = true;
}

}  // namespace kx::pptx
