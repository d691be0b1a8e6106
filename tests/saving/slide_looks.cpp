/*
 * Describes slides and shapes as text, so that their looks can be compared before and after a
 * save. LookOfSlide writes the slide's own state and hands its background frame to LookOfShape,
 * which adds place, form, fill, line, shadow, picture and text in a fixed order. What is absent or
 * usual is mostly left out. Numbers that formats may round are written through Rounded, whose
 * tilde lets the comparison allow for small differences. Detail decides how much is said of a
 * picture.
 */
#include "tests/saving/slide_looks.h"

#include <ostream>
#include <sstream>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

namespace {

// The cast cuts off towards zero, so half is added away from zero first: 2.5 gives ~3, -2.5 gives
// ~-3 and -0.3 gives ~0.
struct Rounded {
    double value;
    friend std::ostream& operator<<(std::ostream& out, const Rounded& number) {
        return out << '~' << static_cast<int64_t>(number.value + (number.value < 0 ? -0.5 : 0.5));
    }
};

// Opacity is written as a percentage, and only if the colour is not fully opaque: 128 gives "at
// ~50".
struct Colour {
    uint32_t value;
    uint8_t opacity = 255;
    friend std::ostream& operator<<(std::ostream& out, const Colour& colour) {
        // std::hex stays in force on a stream. Without std::dec, the numbers written after a
        // colour would be hexadecimal too.
        out << '#' << std::hex << colour.value << std::dec;
        return colour.opacity == 255 ? out : out << " at " << Rounded{colour.opacity / 255.0 * 100};
    }
};

// A preset that the format lacks is written as its outline.
const char* FormOf(const CFrame& frame) {
    const CDrawObject* drawing = frame.getDrawObject();
    const auto* preset = dynamic_cast<const CPresetShape*>(drawing);
    // A line can be a frame type of its own or a preset shape; both give the same word, so
    // changing from one to the other is no loss.
    if (frame.m_nType == FrameType::line || (preset && preset->isLine())) return " line";
    if (preset) {
        const bool isBox =
            preset->m_nKind <= CPresetShape::kRectangle || preset->m_nKind == CPresetShape::kTextBox;
        // A plain box goes without a word, but only while its geometry holds the first alternative
        // of the variant.
        return isBox && preset->m_Geometry.index() == 0 ? "" : " shape";
    }
    const auto* box = dynamic_cast<const CRectObject*>(drawing);
    return IsDrawingFrame(frame.m_nType) && !frame.m_bPictureFrame && !(box && box->m_nRounding == 0)
               ? " shape"
               : "";
}

// A chart becomes a picture in a PPT file.
void AddPicture(CPictureFrame& frame, Detail detail, std::ostream& out) {
    // With sharedLooks neither the chart nor the size of the data is mentioned, so a chart that
    // has become a picture still matches.
    if (detail == Detail::sharedLooks && !frame.m_bPictureMissing)
        out << " picture";
    else if (dynamic_cast<const OpcChartSource*>(frame.getPictureSource()))
        out << " chart";
    else
        out << " picture of " << frame.getEncodedData().size() << " bytes";
    if (frame.m_bPictureMissing) out << " missing";
    const ImageAttributes& look = frame.getPictureAttr();
    // The fill of a shape is cropped for good in a PPT file.
    if (look.crop && (detail == Detail::looks || FormOf(frame) == std::string_view()))
        out << " cropped " << Rounded{look.crop.left * 100} << ' ' << Rounded{look.crop.top * 100} << ' '
            << Rounded{look.crop.right * 100} << ' ' << Rounded{look.crop.bottom * 100};
    // The factor 1.0 turns whole numbers into doubles, which the braces demand: they accept no
    // narrowing from an integer variable.
    if (look.brightness || look.contrast)
        out << " light " << Rounded{1.0 * look.brightness} << ' ' << Rounded{1.0 * look.contrast};
    if (look.greyscale) out << " grey";
    if (look.blackAndWhite) out << " black and white";
    // A PPT file has the picture as it looks with it.
    if (look.transparency && detail == Detail::looks) out << " clear " << Rounded{1.0 * look.transparency};
    if (frame.m_Tiles) out << " tiled";
}

void AddFill(const CFillAttr& fill, std::ostream& out) {
    switch (fill.kind) {
        case FillKind::none:
            return;
        case FillKind::solid:
            out << " fill " << Colour{fill.color, fill.opacity};
            return;
        case FillKind::pattern:
            out << " pattern " << fill.pattern << Colour{fill.color} << Colour{fill.backColor};
            return;
        case FillKind::gradient:
            // Every other one runs the other way.
            if (fill.stops.empty() && fill.gradientStyle % 2 == 1) {
                // Style 5 from red to blue is written as style 4 from blue to red, so the two
                // spellings of one gradient compare as equal. Gradients with stops of their own
                // are written as they are.
                out << " gradient " << fill.gradientStyle - 1 << Colour{fill.backColor} << Colour{fill.color};
                return;
            }
            out << " gradient " << fill.gradientStyle;
            // A gradient with stops is described by them alone; its two plain colours are written
            // only when there are none.
            for (const ColorStop& stop : fill.stops)
                out << ' ' << Rounded{stop.position * 100} << Colour{stop.color, stop.opacity};
            if (fill.stops.empty()) out << Colour{fill.color} << Colour{fill.backColor};
            return;
        // Adds nothing here: the picture of a picture frame is described by AddPicture.
        case FillKind::picture:
            return;
    }
}

void AddLine(const CStrokeAttr& line, std::ostream& out) {
    // The width and colour of a line that is not seen do not count as part of the look.
    if (!line.isVisible()) return;
    out << " line " << Rounded{1.0 * line.width} << Colour{line.color, line.opacity};
    if (line.style != kPenSolid) out << " dash " << int(line.style);
    if (line.kind != 1) out << " kind " << int(line.kind);
    for (const auto& [name, arrow] : {std::pair(" from ", line.start), {" to ", line.end}})
        if (arrow) out << name << int(arrow.type) << '/' << int(arrow.size);
}

void AddText(const CFrame& frame, std::ostream& out) {
    out << " text " << int(frame.m_nTextAnchor) << (frame.m_Fit.rule == Autofit::growFrame ? " growing" : "");
    const FrameInsets& insets = frame.m_rcTextInset;
    out << " in " << Rounded{1.0 * insets.left} << ' ' << Rounded{1.0 * insets.top} << ' '
        << Rounded{1.0 * insets.right} << ' ' << Rounded{1.0 * insets.bottom};
    if (frame.m_nTextDirection) out << " direction " << int(frame.m_nTextDirection);
    if (frame.m_Fit.noWrap) out << " on one line";
    // Not every frame has shape attributes; those without are described by the frame's own
    // settings only.
    if (const CPresetShape* shape = frame.m_pShapeAttr.get()) {
        if (shape->m_nTextRotation) out << " turned " << shape->m_nTextRotation;
        if (shape->m_nTextColumns > 1) out << " columns " << shape->m_nTextColumns;
    }
}

std::string LinkOf(const CFrame& frame) {
    const CFieldList& fields = *frame.getOwnerDocument()->m_FieldList;
    // The flag is asked first, so the fields are searched only for frames that have a link. If
    // none is found, the null passes through the cast and the result is empty.
    const CField* field = frame.m_bHasHyperlink ? fields.findFrameHyperlink(frame.getId()) : nullptr;
    const auto* link = dynamic_cast<const CHyperlink*>(field);
    return link ? " link " + Utf16ToUtf8(link->m_strTarget) : "";
}

}  // namespace

// Looks for one character beyond the space. Blanks, list labels and special characters do not
// count, so a frame with nothing but a bullet has no shown text.
bool HasShownText(const CFrame& frame) {
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextLine())
        for (const CTextChar& cell : line->m_Chars)
            if (IsPlainTextCharacter(cell) && !IsListLabelChar(cell) && cell.code > ' ') return true;
    return false;
}

std::string LookOfSlide(const CPage& slide, Detail detail) {
    std::ostringstream out;
    if (slide.m_Slide.isHidden) out << " hidden";
    if (!slide.m_bShowsMasterFrames) out << " bare";
    using Kind = SlideTransition::Kind;
    // A slide without a transition is treated as one with the default, and kinds up to cut are not
    // written. A save that turns one of these into another loses nothing to the eye.
    if (const SlideTransition way = slide.m_Transition.value_or(SlideTransition()); way.kind > Kind::cut)
        out << " comes by " << int(way.kind) << ' ' << int(way.direction) << ' ' << int(way.speed);
    // Written only if it departs from plain advancing by click, that is, if the click is off or a
    // time is set.
    if (slide.m_Transition && (!slide.m_Transition->advancesOnClick || slide.m_Transition->advanceTime))
        out << " goes " << slide.m_Transition->advancesOnClick << ' ' << slide.m_Transition->advanceTime;
    if (CFrame* background = ppt::FindBackground(&slide)) out << " on" << LookOfShape(*background, detail);
    return out.str();
}

std::string LookOfShape(CFrame& frame, Detail detail) {
    std::ostringstream out;
    // The place is given for single shapes only. A group's own rectangle is left out.
    if (!frame.getChildren()) {
        const VxRect& box = frame.m_rcFrame;
        out << ' ' << Rounded{1.0 * box.left} << ' ' << Rounded{1.0 * box.top} << ' '
            << Rounded{1.0 * frame.getWidth()} << ' ' << Rounded{1.0 * frame.getHeight()};
    }
    if (!frame.m_bVisible) out << " unseen";
    // A negative type is raised to 0 before the cast, so it stays a value that can be compared
    // with the placeholder types.
    const auto place = static_cast<PlaceholderType>(std::max(frame.m_nPlaceholderType, 0));
    // A frame kept in another list than the document's own counts as a member, and a member is not
    // called a title.
    const bool isMember = &frame.getOwnerDocument()->m_Frames != frame.getOwnerList();
    if ((place == PlaceholderType::title || place == PlaceholderType::centredTitle) && !isMember)
        out << " title";
    // For a group the description ends here, with its visibility, title and link. Its children are
    // not visited, so a caller has to ask for each of them.
    if (frame.getChildren()) return out.str() + LinkOf(frame);
    if (const int32_t angle = getSeenAngle(frame)) out << " at " << Rounded{1.0 * angle};
    if (frame.isFlippedHorizontal()) out << " mirrored";
    if (frame.isFlippedVertical()) out << " upside down";
    const CDrawObject* drawing = frame.getDrawObject();
    out << FormOf(frame);
    if (const auto* preset = dynamic_cast<const CPresetShape*>(drawing); preset && preset->m_TextPath)
        out << " '" << Utf16ToUtf8(preset->m_TextPath->text) << "'";
    if (drawing) {
        // A line encloses nothing, so a fill it may carry is not mentioned.
        if (FormOf(frame) != std::string_view(" line")) AddFill(drawing->m_Fill, out);
        AddLine(drawing->m_Stroke, out);
        if (drawing->hasShadow())
            out << " shadow " << Colour{drawing->m_Shadow->color, drawing->m_Shadow->opacity} << ' '
                << Rounded{1.0 * drawing->m_Shadow->offset.x} << ' '
                << Rounded{1.0 * drawing->m_Shadow->offset.y} << " soft "
                << Rounded{1.0 * drawing->m_Shadow->blur};
    }
    if (CPictureFrame* picture = AsPictureFrame(&frame)) AddPicture(*picture, detail, out);
    // Anchor, insets and direction matter only where there is text to see; for an empty frame they
    // may change unnoticed.
    if (frame.getLineList() && HasShownText(frame)) AddText(frame, out);
    return out.str() + LinkOf(frame);
}

}  // namespace kx
