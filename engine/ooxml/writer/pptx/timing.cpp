/*
 * Writes the XML of a slide's transition and of its click animations, and adapts existing
 * animations after shapes or paragraphs were removed. The two writing functions fill an element
 * tree inside ElementText and return the one element made there. A TimeLine numbers the time nodes
 * while they are created, so their ids follow the order of the calls. The rewriter works on the
 * XML text instead: it descends to the elements with a shape id, and an element emptied there
 * takes its ancestors with it until a list still has something to play.
 */
#include "engine/ooxml/writer/pptx/timing.h"

#include <algorithm>

#include "engine/common/xml/xml_writer.h"

namespace kx::pptx {

namespace {

// A kind without a name in the table leaves a bare "p:transition", which keeps speed and advance
// settings but names no effect.
void AddTransition(XmlElementNode& slide, const SlideTransition& transition) {
    using Kind = SlideTransition::Kind;
    // Indexed by SlideTransition::Kind, each with its supported directions.
    // clang-format off
    constexpr std::pair<const char*, std::string_view> kEffects[] = {
        {"cut", ""}, {"random", ""}, {"blinds", " horz vert "}, {"checker", " horz vert "},
        {"cover", " l r u d lu ru ld rd "}, {"dissolve", ""}, {"fade", ""}, {"pull", " l r u d lu ru ld rd "},
        {"randomBar", " horz vert "}, {"strips", " lu ru ld rd "}, {"wipe", " l r u d "}, {"zoom", " in out "}, {},
        {"split", " in out "}, {}, {}, {}, {"diamond", ""}, {"plus", ""}, {"wedge", ""}, {"push", " l r u d "},
        {"comb", " horz vert "}, {"newsflash", ""}, {}, {}, {}, {"wheel", ""}, {"circle", ""}};
    // Indexed by the direction of the transition. The first entry is empty and is found in none of
    // the effects' lists, so no "dir" is written for it.
    constexpr const char* kDirections[] = {"", "in", "out", "d", "l", "r", "u", "ld", "lu", "rd", "ru", "horz", "vert"};
    // clang-format on
    constexpr const char* kSpeeds[] = {"slow", "med", "fast"};
    XmlElementNode& element = slide.addChildElement("p:transition");
    element.addAttribute("spd", kSpeeds[std::min<size_t>(static_cast<size_t>(transition.speed), 2)]);
    if (!transition.advancesOnClick) element.addAttribute("advClick", "0");
    if (transition.advanceTime > 0) element.addIntAttribute("advTm", transition.advanceTime);
    const auto kind = static_cast<size_t>(transition.kind);
    if (kind >= std::size(kEffects) || !kEffects[kind].first) return;

    XmlElementNode& effect = element.addChildElement("p:" + std::string(kEffects[kind].first));
    const std::string direction = kDirections[static_cast<size_t>(transition.direction)];
    // The spaces on both sides make this a match of whole words: without them "l" would be found
    // in " lu ru ld rd " and be written for an effect that has corner directions only.
    if (kEffects[kind].second.find(' ' + direction + ' ') != std::string_view::npos)
        effect.addAttribute("dir", direction);
    if (transition.kind == Kind::split && transition.orientation == SlideTransition::Direction::vertical)
        effect.addAttribute("orient", "vert");
    if (transition.kind == Kind::wheel && transition.spokes > 0)
        effect.addIntAttribute("spokes", transition.spokes);
    if (transition.throughBlack && (transition.kind == Kind::cut || transition.kind == Kind::fade))
        effect.addAttribute("thruBlk", "1");
}

// Creates the time nodes with their ids.
class TimeLine {
public:
    // Returns its "p:cTn".
    XmlElementNode& addNode(XmlElementNode& parent, std::string_view kind) {
        // Ids start at 1 and count upwards. The root gets 1, the main sequence 2, and the four
        // nodes of the first click get 3 to 6, so one TimeLine has to serve the whole slide.
        return parent.addChildElement(kind).addChildElement("p:cTn").addIntAttribute("id", ++m_lastId);
    }

    // Three nested "p:par" make one click: the outer one has an indefinite delay and so waits for
    // the click, the middle one starts at once within it, and the inner one describes the effect.
    // The effect itself is a "p:set" of the shape's visibility.
    void addClick(XmlElementNode& sequence, const BuildStep& step) {
        const bool appears = step.effect == BuildStep::Effect::appear;
        XmlElementNode& click = AddChildren(addNode(sequence, "p:par"), "indefinite");
        XmlElementNode& effect = addNode(AddChildren(addNode(click, "p:par"), "0"), "p:par");
        effect.addAttribute("presetID", "1").addAttribute("presetClass", appears ? "entr" : "exit");
        effect.addAttribute("presetSubtype", "0").addAttribute("nodeType", "clickEffect");

        XmlElementNode& set = AddChildren(effect, "0").addChildElement("p:set");
        AddStart(addNode(set, "p:cBhvr").addAttribute("dur", "1"), "0");
        // addNode has returned the inner "p:cTn", but the target and the attribute names belong
        // beside it, so "p:cBhvr" is fetched again as the first child.
        XmlElementNode& behaviour = *set.children().front();
        XmlElementNode& target = behaviour.addChildElement("p:tgtEl").addChildElement("p:spTgt");
        target.addIntAttribute("spid", step.objectId);
        // A step without paragraphs targets the whole shape. Otherwise the lowest and highest
        // number form the range, whatever their order in the step: 3 and 2 give st 2 and end 3.
        if (!step.paragraphs.empty())
            target.addChildElement("p:txEl")
                .addChildElement("p:pRg")
                .addIntAttribute("st", std::ranges::min(step.paragraphs))
                .addIntAttribute("end", std::ranges::max(step.paragraphs));
        behaviour.addChildElement("p:attrNameLst").addChildElement("p:attrName").addText("style.visibility");
        set.addChildElement("p:to")
            .addChildElement("p:strVal")
            .addAttribute("val", appears ? "visible" : "hidden");
    }

private:
    // "hold" keeps the state after the node has ended. Without it the visibility set for a single
    // millisecond would not last.
    static XmlElementNode& AddStart(XmlElementNode& node, const char* delay) {
        node.addChildElement("p:stCondLst").addChildElement("p:cond").addAttribute("delay", delay);
        return node.addAttribute("fill", "hold");
    }
    // The start condition is added before the list of children, as the schema fixes this order
    // within "p:cTn".
    static XmlElementNode& AddChildren(XmlElementNode& node, const char* delay) {
        return AddStart(node, delay).addChildElement("p:childTnLst");
    }

    int32_t m_lastId = 0;
};

void AddTiming(XmlElementNode& slide, std::span<const BuildStep> steps) {
    TimeLine line;
    XmlElementNode& root =
        line.addNode(slide.addChildElement("p:timing").addChildElement("p:tnLst"), "p:par");
    root.addAttribute("dur", "indefinite")
        .addAttribute("restart", "never")
        .addAttribute("nodeType", "tmRoot");
    XmlElementNode& sequences = root.addChildElement("p:childTnLst");
    XmlElementNode& main = line.addNode(sequences, "p:seq");
    XmlElementNode& clicks = main.addAttribute("dur", "indefinite")
                                 .addAttribute("nodeType", "mainSeq")
                                 .addChildElement("p:childTnLst");
    for (const BuildStep& step : steps) line.addClick(clicks, step);

    // As in addClick, the node returned was the "p:cTn". The conditions for going back and forward
    // are its siblings and must come after it, so they are added to "p:seq" itself.
    XmlElementNode& sequence = *sequences.children().front();
    sequence.addAttribute("concurrent", "1").addAttribute("nextAc", "seek");
    for (auto [list, event] : {std::pair("p:prevCondLst", "onPrev"), {"p:nextCondLst", "onNext"}}) {
        XmlElementNode& condition = sequence.addChildElement(list).addChildElement("p:cond");
        condition.addAttribute("evt", event).addAttribute("delay", "0");
        condition.addChildElement("p:tgtEl").addChildElement("p:sldTgt");
    }
}

// Updates the paragraph numbers of a target. Empty when all its paragraphs have been deleted.
std::string WithParagraphs(XmlSource target, const ParagraphMap& map) {
    // A target without a paragraph range means the whole shape and stays as it is, and so does a
    // range that is reversed or reaches beyond the map.
    const XmlSource range = target.child("txEl").child("pRg");
    const int64_t first = range.number("st"), last = range.number("end");
    if (!range || first < 0 || first > last || last >= std::ssize(map)) return std::string(target.text);
    // The new range runs from the first to the last paragraph that is left. With the map 0, none,
    // 1, 2 and the range 1 to 3, the numbers 1 and 2 remain and become st and end.
    ParagraphMap left(map.begin() + first, map.begin() + last + 1);
    std::erase(left, std::nullopt);
    if (left.empty()) return {};
    const std::string started = range.withNumber("st", static_cast<int64_t>(*left.front()));
    return Replaced(target.text, range.text,
                    XmlSource{started}.withNumber("end", static_cast<int64_t>(*left.back())));
}

}  // namespace

std::string TransitionText(const SlideTransition& transition) {
    return ElementText([&](XmlElementNode& slide) { AddTransition(slide, transition); });
}

std::string TimingText(std::span<const BuildStep> steps) {
    return steps.empty() ? "" : ElementText([&](XmlElementNode& slide) { AddTiming(slide, steps); });
}

// A list is removed when it becomes empty, any other element when one of its children is removed.
std::string TimingRewriter::rewrite(XmlSource element, int depth) const {
    constexpr int kDeepest = 100;
    // Text that mentions no shape id is copied without being parsed further. Elements nested too
    // deeply are also copied unchanged, which bounds the recursion.
    if (element.text.find("spid=") == element.text.npos || depth > kDeepest) return std::string(element.text);
    if (element.attribute("spid")) {
        // Deletion is tested before the paragraph map, so a deleted shape loses its target even if
        // it also has a map. An empty result tells the caller one level up that this child is
        // gone.
        const auto id = static_cast<uint32_t>(element.number("spid"));
        if (deletedShapes.contains(id)) return {};
        const auto map = paragraphs.find(id);
        return map != paragraphs.end() ? WithParagraphs(element, map->second) : std::string(element.text);
    }
    const std::string_view name = element.name();
    // The root list "tnLst" begins with a small letter, so the test of the ending misses it and it
    // is named separately.
    const bool isList = name.ends_with("TnLst") || name == "tnLst" || name == "bldLst";
    bool hasLost = false, hasKept = false;
    const std::string text = element.withChildren([&](XmlSource child) {
        std::string kept = rewrite(child, depth + 1);
        // Losing one of these does not cost the parent its place. When the build list becomes
        // empty, "p:timing" stays as long as its time nodes do.
        const bool isOptional =
            child.name() == "bldLst" || child.name() == "subTnLst" || child.name() == "extLst";
        (kept.empty() && !isOptional ? hasLost : hasKept) = true;
        return kept;
    });
    // A deleted target thus removes "p:tgtEl", "p:cBhvr", "p:set", the list around it and the
    // enclosing "p:par" nodes, up to the list of clicks, which survives if another click is left.
    // After the last click the loss goes on up to "p:timing", and the result is empty.
    return hasLost && !(isList && hasKept) ? "" : text;
}

}  // namespace kx::pptx
