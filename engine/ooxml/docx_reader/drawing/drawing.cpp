/*
 * Gathers the size, position, description and object of one drawing while its elements arrive, and
 * makes a frame of them at the end. The first object found takes the content, and m_anchor tells a
 * floating drawing from one in the line. finishDrawing must come after the last element: it fits
 * the object to the drawing's size, builds it or a placeholder, and then places the frame.
 */
#include "engine/ooxml/docx_reader/drawing/drawing.h"

#include <algorithm>

#include "engine/ooxml/docx_reader/drawing/drawing_build.h"
#include "engine/ooxml/docx_reader/drawing/text_box_shape.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/frames/frame_maker.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/vml/style.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/group_geometry.h"

namespace kx::docx {

namespace {

// In twips, for sides that the anchor leaves out: an eighth of an inch on the left and right,
// nothing above and below.
constexpr FrameInsets kTextDistances{180, 0, 180, 0};
constexpr Named<int32_t FrameInsets::*> kDistances[] = {{"distL", &FrameInsets::left},
                                                        {"distT", &FrameInsets::top},
                                                        {"distR", &FrameInsets::right},
                                                        {"distB", &FrameInsets::bottom}};
constexpr Named<int32_t FrameInsets::*> kReaches[] = {{"l", &FrameInsets::left},
                                                      {"t", &FrameInsets::top},
                                                      {"r", &FrameInsets::right},
                                                      {"b", &FrameInsets::bottom}};
// Tight and through wrapping become square. A name that is not listed leaves the wrap as it is.
constexpr Named<WrapMode> kWraps[] = {{"wrapSquare", WrapMode::square},
                                      {"wrapTight", WrapMode::square},
                                      {"wrapThrough", WrapMode::square},
                                      {"wrapTopAndBottom", WrapMode::topAndBottom}};

}  // namespace

// The order of the cases matters. The drawing's own elements come first, then the search for an
// object, then fallback content. Only what is left over in a floating drawing is read as position
// or wrapping.
void DocxDrawing::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "extent")
        m_extent = {dml::ReadEmu(attributes, "cx").value_or(0), dml::ReadEmu(attributes, "cy").value_or(0)};
    else if (name == "anchor")
        readAnchor(attributes);
    else if (name == "effectExtent" && !m_anchor)
        for (const auto& [side, reach] : kReaches)
            SetIfGiven(m_effects.*reach,
                       attributes.length(side, LengthUnit::emu, LengthUnit::twip, 0, kLongestLength));
    else if (name == "docPr")
        readIdentity(attributes);
    else if (name == "hlinkClick")
        m_hyperlink = dml::createDmlHyperlink(event);
    else if (!readObject(name, event) && !FollowFallback(event) && m_anchor)
        readPlacement(name, attributes);
}

void DocxDrawing::readIdentity(const AttributeReader& attributes) {
    m_altText = attributes.wideText("descr");
    m_isHidden = attributes.flag("hidden") == true;
}

void DocxDrawing::readAnchor(const AttributeReader& attributes) {
    // The axis points into the placement inside m_anchor, which is replaced here, so it must not
    // outlive the old one.
    m_axis = nullptr;
    m_anchor = {.placement = {{.base = word::AxisPlacement::Base::margin},
                              {.base = word::AxisPlacement::Base::margin}},
                .distances = kTextDistances,
                .isBehindText = attributes.flag("behindDoc").value_or(false),
                .mayOverlap = attributes.flag("allowOverlap").value_or(true),
                .isLaidOutInCell = attributes.flag("layoutInCell").value_or(true),
                .zOrder = attributes.number("relativeHeight", 0).value_or(0)};
    // Moves the drawing below those in front of the text while keeping the order among those
    // behind it: heights 5 and 9 both drop by the same amount, and 9 stays above 5.
    if (m_anchor->isBehindText) m_anchor->zOrder -= vml::Style::kBehindText;
    for (const auto& [name, side] : kDistances)
        SetIfGiven(m_anchor->distances.*side,
                   attributes.length(name, LengthUnit::emu, LengthUnit::twip, 0, kLongestLength));
}

void DocxDrawing::readPlacement(std::string_view name, const AttributeReader& attributes) {
    SetIfGiven(m_anchor->wrap, ValueOfName(kWraps, name));
    SetIfGiven(m_wrapSide, attributes.choice("wrapText", word::kWrapSides));
    if (name != "positionH" && name != "positionV") return;
    // Stays set after this element, because the offset or alignment comes as the text of a child,
    // which endElement stores through this pointer.
    m_axis = name == "positionH" ? &m_anchor->placement.horizontal : &m_anchor->placement.vertical;
    SetPlacementBase(*m_axis, attributes.text("relativeFrom"));
}

bool DocxDrawing::readObject(std::string_view name, ElementEvent& event) {
    // One drawing has one object. Once it is there, later elements go on to the other cases of
    // startElement.
    if (m_object) return false;
    if (name == "chart" || name == "relIds") {
        // The handler is made only now, so it is handed the element that led to it; otherwise it
        // would miss the reference to the chart or diagram.
        m_object = std::make_unique<dml::GraphicFrameHandler>();
        m_object->startElement(event);
    } else {
        m_object = CreateDrawingObject(m_model, m_context, event);
    }
    return m_object != nullptr;
}

void DocxDrawing::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // Offsets are in EMU: 914400, an inch, becomes 1440 twips. Text that is no number counts as 0.
    if (m_axis && name == "posOffset") m_axis->offset = EmuToTwips(ParseBounded(event.text).value_or(0));
    if (m_axis && name == "align") SetPlacementAlignment(*m_axis, event.text);
}

// The line has room for its effects, which begin at the middle of its outline. Those of a turned object are
// its corners, for which the layout makes room.
void DocxDrawing::placeInText(CFrame& frame) const {
    frame.m_nInlineMode = CFrame::kInline;
    if (getAngleInText(frame) != 0) return;
    // The difference in width covers the line on both sides, so half of it is one side. If the
    // line adds 40 twips, the outline is 20: a shadow that reaches 50 needs a distance of 30, and
    // one that reaches 10 needs none.
    const int32_t outline =
        (frame.getWidth(FrameExtent::withDistancesAndLine) - frame.getWidth(FrameExtent::withDistances)) / 2;
    for (const auto& [side, reach] : kReaches)
        frame.m_rcWrapDist.*reach = std::max(m_effects.*reach - outline, 0);
}

std::unique_ptr<CFrame> DocxDrawing::finishDrawing() {
    // The object's own size is used only if the drawing gives none.
    if (const auto own = m_object ? m_object->getTransform().extent : std::nullopt; own && !m_extent)
        m_extent = own->point();
    if (!m_extent || m_isHidden) return nullptr;
    const VxRect box = word::BoxOfSize(EmuToTwips(m_extent->x), EmuToTwips(m_extent->y));
    std::unique_ptr<CFrame> frame;
    if (m_object) {
        constexpr auto kEmuPerTwip = static_cast<int32_t>(LengthUnit::twip);
        // The drawing's size wins over the object's own. It goes back from whole twips to EMU, so
        // the object agrees with the box that a placeholder would get. This has to come before the
        // build, which takes its rectangles from the transform.
        m_object->spPr.transform.offset = VxPoint();
        m_object->spPr.transform.extent = VxPoint(box.right * kEmuPerTwip, box.bottom * kEmuPerTwip);
        m_object->place(dml::TurnedGroupBox::unturned);
        frame = BuildDrawingObject(m_model, *m_object);
    }
    // Covers both a drawing without a known object and an object that could not be built. From
    // here on there is a frame.
    if (!frame) frame = m_model.frames.createPlaceholderFrame(box);
    if (frame->getChildren()) placeGroupChildren(*frame);
    frame->m_nWrapSide = m_wrapSide;
    // Replaces the description that BuildDrawingObject took from the object, but an empty one does
    // not erase it.
    if (!m_altText.empty()) frame->m_strTag = RefString(m_altText);

    if (m_anchor)
        m_model.place(m_context, *m_anchor, *frame);
    else
        placeInText(*frame);
    if (m_hyperlink)
        ConvertHyperlink(m_model.document, m_hyperlink->target(m_model.reader.package), frame.get());
    return frame;
}

}  // namespace kx::docx
