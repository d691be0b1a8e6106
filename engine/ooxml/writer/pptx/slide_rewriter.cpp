#include "engine/ooxml/writer/pptx/slide_rewriter.h"

#include <algorithm>
#include <deque>

#include "engine/common/errors.h"
#include "engine/common/xml_values.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/pptx/xml_source.h"
#include "engine/ppt/edit/frames.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"

namespace kx::pptx {

namespace {

constexpr int kDeepestTiming = 100;

uint32_t NumberOf(std::optional<std::string_view> text) {
    return static_cast<uint32_t>(ParseBounded(text.value_or("")).value_or(0));
}

// Of an element and the shapes in it, its own first.
std::vector<uint32_t> ShapeIdsIn(std::string_view xml) {
    std::vector<uint32_t> ids;
    for (size_t at = xml.find("cNvPr "); at != xml.npos; at = xml.find("cNvPr ", at + 1))
        ids.push_back(NumberOf(XmlSource{xml.substr(xml.rfind('<', at))}.attribute("id")));
    return ids;
}

// One element in three states: as it was read, as it is now, and that again with its real links.
struct Change {
    XmlSource before, after, written;

    Change child(std::string_view name) const {
        return {before.child(name), after.child(name), written.child(name)};
    }
    bool isNone() const { return before.text == after.text; }
};

// A shape that was only moved keeps what its looks refer to.
std::string MergeProperties(XmlSource source, const Change& change) {
    auto looksOf = [](XmlSource properties) {
        const XmlSource transform = properties.child("xfrm");
        return transform.text.empty() ? std::string(properties.text)
                                      : Replaced(properties.text, transform.text, "");
    };
    if (looksOf(change.before) != looksOf(change.after)) return WithNamespaces(change.written.text);
    std::string content = WithNamespaces(change.written.child("xfrm").text);
    for (const XmlSource& each : source.children())
        if (each.name() != "xfrm") content += each.text;
    return source.withContent(content);
}

std::string MergeShape(XmlSource source, const Change& change) {
    // An embedded object is shown as a picture, which can only have been moved.
    if (source.name() == "graphicFrame" && change.after.name() == "pic" &&
        !source.child("xfrm").text.empty()) {
        std::string content;
        for (const XmlSource& each : change.written.child("spPr").child("xfrm").children())
            content += WithNamespaces(each.text);
        return Replaced(source.text, source.child("xfrm").text, source.child("xfrm").withContent(content));
    }
    if (source.name() != change.after.name() || source.name() == "grpSp")
        return std::string(change.written.text);

    std::string content;
    for (const XmlSource& each : source.children()) {
        const Change part = change.child(each.name());
        if (each.name() == "extLst") continue;
        content += part.isNone()           ? std::string(each.text)
                   : each.name() == "spPr" ? MergeProperties(each, part)
                                           : WithNamespaces(part.written.text);
    }
    if (const Change text = change.child("txBody"); !text.isNone() && source.child("txBody").text.empty())
        content += WithNamespaces(text.written.text);
    return source.withContent(content.append(source.child("extLst").text));
}

// Empty when nothing is left of it: a list goes with its last entry, all else with any of its children.
std::string WithoutTargets(XmlSource element, const std::set<uint32_t>& gone, int depth = 0) {
    if (element.text.find("spid=") == element.text.npos || depth > kDeepestTiming)
        return std::string(element.text);
    if (const auto id = element.attribute("spid"); id && gone.contains(NumberOf(id))) return {};
    const std::string_view name = element.name();
    const bool isList = name.ends_with("TnLst") || name == "tnLst" || name == "bldLst";
    const std::vector<XmlSource> children = element.children();
    if (children.empty()) return std::string(element.text);
    std::string content;
    for (const XmlSource& child : children) {
        const std::string kept = WithoutTargets(child, gone, depth + 1);
        if (kept.empty() && !isList && child.name() != "bldLst") return {};
        content += kept;
    }
    return content.empty() ? content : element.withContent(content);
}

std::string WithoutAnimationsOfDeleted(std::string_view before, std::string after) {
    const std::vector<uint32_t> old = ShapeIdsIn(before);
    std::set<uint32_t> gone(old.begin(), old.end());
    for (uint32_t id : ShapeIdsIn(after)) gone.erase(id);
    const XmlSource timing = XmlSource::RootOf(after).child("timing");
    return gone.empty() || timing.text.empty() ? after
                                               : Replaced(after, timing.text, WithoutTargets(timing, gone));
}

}  // namespace

SlideRewriter::SlideRewriter(SlidePackage& package, CPage& page) : m_package(package), m_page(page) {
    CWpDocument& document = package.document;
    ppt::SlideFilter& filter = *ppt::GetSlideFilter(document);
    const ppt::SlideRecord slide = filter.loadSlide(page.m_Slide.sourceSlide);
    const ppt::SlideFilter::Master* master = filter.findMaster(document, slide.masterKey);
    const ppt::ShapeFillFormat background =
        slide.background.value_or(master ? master->background : ppt::PlainBackground());
    ppt::FrameConverter converter(document, page, background);
    for (const ppt::SlideShape& shape : slide.shapes) converter.ConvertShapeToFrame(shape, m_asRead);
    if (slide.notes && slide.notes->hasText())
        m_notesAsRead = converter.ConvertNotesPlaceholders(*slide.notes);
    m_fieldIds = std::move(converter.text.fieldIds);
    for (const auto& frame : m_asRead)
        if (!frame->getLineList()) layoutFrameContent(document, *frame);
}

SlideRewriter::~SlideRewriter() {
    for (const int32_t field : m_fieldIds) m_package.document.m_FieldList->removeById(field);
}

std::string SlideRewriter::describe(CFrame& frame) {
    return ElementText(
        [&](XmlElementNode& parent) { SlideShapeWriter(m_package, "").writeFrame(parent, frame); });
}

bool SlideRewriter::hasOtherShapes() {
    return !std::ranges::equal(
        m_asRead, FramesToWrite(m_package.document, m_page),
        [&](const auto& before, CFrame* after) { return describe(*before) == describe(*after); });
}

bool SlideRewriter::hasOtherNotes() {
    auto textOf = [&](const CFrame* notes) {
        return ElementText([&](XmlElementNode& parent) {
            if (notes)
                drawingml::WriteTextBody(parent, "p:txBody", SlideShapeWriter(m_package, "").textOf(*notes));
        });
    };
    return textOf(m_notesAsRead.get()) != textOf(m_page.getPlaceholderFrame());
}

std::string SlideRewriter::rewrite(std::string_view source, const std::string& part) {
    const XmlSource tree = XmlSource::RootOf(source).child("cSld").child("spTree");
    if (tree.text.empty()) throw DamagedData("a slide without shapes");
    const std::vector<XmlSource> elements = tree.children();

    // Files repeat ids: the shapes of one id are paired in their order.
    std::map<uint32_t, std::deque<CFrame*>> framesById;
    for (const auto& frame : m_asRead) framesById[frame->m_nShapeId].push_back(frame.get());
    std::map<uint32_t, std::deque<size_t>> elementsById;
    std::vector<CFrame*> frameOfElement(elements.size());
    SlideShapeWriter writer(m_package, part);
    for (size_t i = 0; i < elements.size(); ++i) {
        const std::vector<uint32_t> ids = ShapeIdsIn(elements[i].text);
        writer.takenIds.insert(ids.begin(), ids.end());
        if (ids.empty() || elements[i].name() == "nvGrpSpPr" || framesById[ids[0]].empty()) continue;
        frameOfElement[i] = framesById[ids[0]].front();
        framesById[ids[0]].pop_front();
        elementsById[ids[0]].push_back(i);
    }

    std::string content;
    size_t passed = 0;
    // What never was a frame stays, about where it was.
    auto keepUpTo = [&](size_t end) {
        for (; passed < end; ++passed)
            if (!frameOfElement[passed] && elements[passed].name() != "extLst")
                content += elements[passed].text;
    };
    auto write = [&](CFrame& frame) {
        return ElementText([&](XmlElementNode& parent) { writer.writeFrame(parent, frame); });
    };
    for (CFrame* frame : FramesToWrite(m_package.document, m_page)) {
        std::deque<size_t>& candidates = elementsById[frame->m_nShapeId];
        if (candidates.empty()) {
            keepUpTo(elements.size());
            content += write(*frame);
            continue;
        }
        const size_t index = candidates.front();
        candidates.pop_front();
        keepUpTo(index);
        const std::string before = describe(*frameOfElement[index]), after = describe(*frame);
        if (before == after) {
            content += elements[index].text;
            continue;
        }
        for (uint32_t id : ShapeIdsIn(elements[index].text))
            if (id > 1) writer.takenIds.erase(id);
        const std::string written = write(*frame);
        content += MergeShape(elements[index], {{before}, {after}, {written}});
    }
    keepUpTo(elements.size());
    return WithoutAnimationsOfDeleted(
        source, Replaced(source, tree.text, tree.withContent(content.append(tree.child("extLst").text))));
}

}  // namespace kx::pptx
