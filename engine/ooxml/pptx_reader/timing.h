// The animations of a slide (ECMA-376 19.5): a tree of time nodes, whose leaves are behaviours that each
// change one target. Times are milliseconds, and "indefinite" reads as not given.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/element_handler.h"

namespace kx::pptx {

// The target of a behaviour or condition.
class TargetElement : public ElementHandler {
public:
    enum class Kind : uint8_t { none, shape, ink, slide, sound };
    struct Range {
        int32_t start = 0;
        int32_t end = 0;
    };

    Kind kind = Kind::none;
    int32_t shapeId = 0;
    std::string soundRelId;
    // The targeted part of the shape.
    bool isBackground = false;
    std::optional<int32_t> subShapeId;
    std::optional<int32_t> chartLevel;
    std::optional<Range> characters;
    std::optional<Range> paragraphs;

    void startElement(ElementEvent& event) override;
};

// Only the last condition of a list is stored.
class TimeCondition : public ElementHandler {
public:
    // clang-format off
    enum class Event : uint8_t {
        none, begin, end, onBegin, onClick, onDblClick, onEnd, onMouseOut, onMouseOver, onNext, onPrev,
        onStopAudio
    };
    // clang-format on
    enum class RuntimeNode : uint8_t { none, all, first, last };

    Event event = Event::none;
    std::optional<int32_t> delay;
    std::optional<int32_t> timeNodeId;
    RuntimeNode runtimeNode = RuntimeNode::none;
    TargetElement target;

    void startElement(ElementEvent& event) override;
};

class TimeNode;

// The handler of tnLst and childTnLst.
class TimeNodeList : public ElementHandler {
public:
    std::vector<TimeNode> nodes;

    void startElement(ElementEvent& event) override;
};

class CommonTimeNode : public ElementHandler {
public:
    enum class Fill : uint8_t { none, freeze, hold, remove, transition };
    enum class MasterRelation : uint8_t { none, lastClick, nextClick, sameClick };
    // clang-format off
    enum class NodeType : uint8_t {
        none, afterEffect, afterGroup, clickEffect, clickPar, interactiveSeq, mainSeq, tmRoot, withEffect,
        withGroup
    };
    // clang-format on
    enum class PresetClass : uint8_t { none, emphasis, entrance, exit, mediaCall, path, verb };
    enum class Restart : uint8_t { unspecified, always, never, whenNotActive };
    enum class Sync : uint8_t { unspecified, canSlip, locked };

    std::optional<int32_t> id;
    std::optional<int32_t> groupId;
    std::optional<int32_t> presetId;
    std::optional<int32_t> buildLevel;
    std::optional<int32_t> duration;
    std::optional<int32_t> repeatCount;
    std::optional<int32_t> repeatDuration;
    int32_t acceleration = 0;  // thousandths of a percent
    int32_t deceleration = 0;
    bool autoReverse = false;
    bool isAfterEffect = false;
    bool isDisplayed = false;
    bool isPlaceholder = false;
    Fill fill = Fill::none;
    MasterRelation masterRelation = MasterRelation::none;
    NodeType nodeType = NodeType::none;
    PresetClass presetClass = PresetClass::none;
    Restart restart = Restart::unspecified;
    Sync sync = Sync::unspecified;
    TimeCondition start;
    TimeCondition end;
    TimeNodeList children;

    // From the attributes of cTn; it gets the children.
    void read(ElementEvent& event);
    void startElement(ElementEvent& event) override;
};

struct TimeAnimateValue {
    int32_t time = 0;  // thousandths of a percent of the duration
    std::string value;
};

// All kinds share one record; fields of other kinds keep their defaults.
class TimeNode : public ElementHandler {
public:
    enum class Kind : uint8_t {
        parallel = 1,
        sequence,
        set,
        animate,
        color,
        effect,
        motion,
        rotation,
        scale
    };
    enum class Additive : uint8_t { unspecified, base, multiply, replace, sum };
    enum class Transform : uint8_t { unspecified, points, image };
    enum class CalculationMode : uint8_t { unspecified, discrete, formula, linear };
    enum class ValueType : uint8_t { unspecified, color, number, text };
    enum class Transition : uint8_t { none, in, out };
    enum class Origin : uint8_t { unspecified, layout, parent };
    enum class PathEditMode : uint8_t { unspecified, fixed, relative };

    TimeNode(Kind kind, const ElementEvent& event);

    Kind kind;
    CommonTimeNode common;

    // ---- Sequences
    bool isConcurrent = false;
    bool skipsOnPrevious = false;
    bool seeksOnNext = false;
    TimeCondition previous;
    TimeCondition next;

    // ---- All behaviours
    TargetElement target;
    std::vector<std::string> attributeNames;
    bool accumulates = false;
    bool overridesChildStyle = false;
    Additive additive = Additive::unspecified;
    Transform transform = Transform::unspecified;

    // ---- set, which has one value, and anim
    std::vector<TimeAnimateValue> values;
    CalculationMode calculationMode = CalculationMode::unspecified;
    ValueType valueType = ValueType::unspecified;

    // ---- animEffect
    Transition transition = Transition::none;
    std::string filter;

    // ---- animMotion
    Origin origin = Origin::unspecified;
    PathEditMode pathEditMode = PathEditMode::unspecified;
    std::string path;
    std::string pointTypes;
    int32_t relativeAngle = 0;  // 60,000ths of a degree

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void readCommonBehavior(const ElementEvent& event);
};

// One effect of the main sequence.
struct AnimatedShape {
    const TargetElement* target = nullptr;  // a shape, or a part of one
    int32_t step = 0;  // the click that starts it, from 1; 0 if it starts with the slide
    const CommonTimeNode* effect = nullptr;
};

// The handler of a slide's timing.
class TimingRoot : public ElementHandler {
public:
    TimeNodeList timeNodes;

    // In playing order, without effects that are started by a click on a shape.
    std::vector<AnimatedShape> animatedShapes() const;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::pptx
