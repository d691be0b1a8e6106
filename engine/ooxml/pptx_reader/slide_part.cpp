/*
 * Reads the XML of a slide, layout, master or notes page into handler fields, choosing by the
 * local name of each element. Root attributes are read on the spot, pure wrappers are let through
 * so that their children come back to the same method, and containers with content pass it to a
 * handler of their own. Optional fields are filled when their element occurs, so that code which
 * applies inheritance can tell a missing element from a default. The lookup of placeholders works
 * on the shape tree once it has been read.
 */
#include "engine/ooxml/pptx_reader/slide_part.h"

#include <algorithm>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::pptx {

namespace {

using enum SlideLayoutType;

// clang-format off
constexpr Named<SlideLayoutType> kLayoutTypes[] = {
    {"title", titleSlide}, {"obj", titleBody}, {"chart", titleBody}, {"dgm", titleBody}, {"tbl", titleBody},
    {"tx", titleBody}, {"vertTx", verticalText}, {"titleOnly", titleOnly}, {"twoColTx", twoColumns},
    {"twoObj", twoColumns}, {"chartAndTx", twoColumns}, {"clipArtAndTx", twoColumns},
    {"clipArtAndVertTx", twoColumns}, {"mediaAndTx", twoColumns}, {"objAndTx", twoColumns},
    {"txAndChart", twoColumns}, {"txAndClipArt", twoColumns}, {"txAndMedia", twoColumns},
    {"txAndObj", twoColumns}, {"txOverObj", twoRows}, {"objOverTx", twoRows}, {"objAndTwoObj", columnTwoRows},
    {"txAndTwoObj", columnTwoRows}, {"twoObjAndTx", twoRowsColumn}, {"twoObjAndObj", twoRowsColumn},
    {"twoObjOverTx", twoColumnsRow}, {"fourObj", fourObjects}, {"objOnly", bigObject},
    {"vertTitleAndTx", verticalTitleBody}, {"vertTitleAndTxOverChart", verticalTwoRows},
    {"objTx", objectWithCaption}, {"picTx", pictureWithCaption}, {"secHead", sectionHeader},
    {"twoTxTwoObj", comparison}};
// clang-format on

constexpr Named<dml::DmlTextListStyle MasterTextStyles::*> kTextStyles[] = {
    {"titleStyle", &MasterTextStyles::titleStyle},
    {"bodyStyle", &MasterTextStyles::bodyStyle},
    {"otherStyle", &MasterTextStyles::otherStyle}};

}  // namespace

void BackgroundHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "bgPr")
        HandChildrenTo(bgPr, event);
    else if (name == "bgRef")
        dml::ReadStyleReference(event, bgRef);
    else
        event.skip = true;
}

void MasterTextStyles::startElement(ElementEvent& event) {
    if (const auto style = ValueOfName(kTextStyles, XmlLocalName(event.name)))
        HandChildrenTo(this->**style, event);
    else
        event.skip = true;
}

// The first of several equally likely shapes wins, as max_element returns the earliest maximum.
// Shapes without a placeholder score 0, yet one of them is still the maximum when nothing fits, so
// the winner has to pass matchesPlaceholder as well. The result points into shapeTree and lives as
// long as that.
const dml::ShapeTreeElementHandler* SlidePartHandler::findPlaceholder(const dml::PlaceholderProps& wanted,
                                                                      dml::PlaceholderMatch match) const {
    const auto best = std::ranges::max_element(shapeTree.children, {}, [&](const auto& shape) {
        return shape->hasPlaceholder() ? shape->nonVisual.placeholder->likeness(wanted, match) : 0;
    });
    return best != shapeTree.children.end() && (*best)->matchesPlaceholder(wanted, match) ? best->get()
                                                                                          : nullptr;
}

// A layout type is taken only if the attribute exists and the layout is not marked as drawn by the
// user; otherwise the type remains custom. A name that the table lacks, such as "blank" itself,
// gives blank.
void SlidePartHandler::readRoot(const ElementEvent& event) {
    const AttributeReader attributes(event);
    SetIfGiven(isShown, attributes.flag("show"));
    SetIfGiven(showMasterSp, attributes.flag("showMasterSp"));
    if (attributes.find("type") && attributes.flag("userDrawn") != true)
        layoutType = attributes.choice("type", kLayoutTypes).value_or(blank);
}

// The wrappers cSld and clrMapOvr are neither handled nor skipped, which is how spTree and
// overrideClrMapping get here. FollowFallback is asked last, so that it sees just the names that
// no other branch knows; what it declines is skipped with its content.
void SlidePartHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "sld" || name == "sldLayout" || name == "sldMaster" || name == "notes" ||
        name == "notesMaster")
        readRoot(event);
    else if (name == "bg")
        HandChildrenTo(background.emplace(), event);
    else if (name == "spTree" || name == "controls")  // these lie in front
        HandChildrenTo(shapeTree, event);
    else if (name == "clrMap" || name == "overrideClrMapping")
        dml::fillColorMap(colorMap.emplace(), event.attributes);
    else if (name == "txStyles")
        HandChildrenTo(textStyles, event);
    else if (name == "notesStyle")
        HandChildrenTo(textStyles.bodyStyle, event);
    else if (name == "transition")
        HandChildrenTo(transition.emplace(event), event);
    else if (name == "timing")
        HandChildrenTo(timing, event);
    else if (name != "cSld" && name != "clrMapOvr" && !FollowFallback(event))
        event.skip = true;
}

}  // namespace kx::pptx
