#include "engine/viewer/text_document/contents_of.h"

#include <algorithm>
#include <functional>

#include "engine/ooxml/package/package_pictures.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

namespace {

Contents ContentsOfPicture(const CPictureFrame& picture) {
    const PictureSource* source = picture.getPictureSource();
    if (dynamic_cast<const OpcChartSource*>(source)) return kPictures | kChartNumbers;
    const auto* preview = dynamic_cast<const OpcImageSource*>(source);
    return preview && preview->object() ? kPictures | kObjects : kPictures;
}

bool HasText(const CFrame* frame) {
    const CLineList* text = frame ? frame->getLineList() : nullptr;
    return text && !std::all_of(text->begin(), text->end(), std::mem_fn(&CLine::isBlank));
}

// Of a plain box with words, these are all there is to it.
bool IsDrawing(const CFrame& frame) {
    const CPresetShape* shape = frame.m_nType == FrameType::textBox ? frame.m_pShapeAttr.get() : nullptr;
    if (!shape || frame.m_nPlaceholderType >= 0) return IsDrawingFrame(frame.m_nType);
    if (shape->m_nKind == msosptRectangle) return !HasText(&frame);
    return shape->m_nKind != msosptNotPrimitive && shape->m_nKind != msosptTextBox;
}

Contents ContentsOfFrame(CFrame& frame) {
    if (const CPictureFrame* picture = AsPictureFrame(&frame)) return ContentsOfPicture(*picture);
    if (frame.getTable()) return kTables;
    Contents found = IsDrawing(frame) ? kPictures : 0;
    if (CFrameList* members = frame.getChildren())
        for (CFrame& member : *members) found |= ContentsOfFrame(member);
    return found;
}

Contents ContentsOfPage(const CPage& page) {
    Contents found = 0;
    if (HasText(page.getHeaderFrame()) || HasText(page.getFooterFrame()) || HasText(page.getNoteAreaFrame()))
        found |= kSideText;
    if (HasText(page.getPlaceholderFrame())) found |= kSpeakerNotes;
    if (page.m_pOverlay) found |= kPictures;
    if (!page.m_VoiceRecords.empty() || std::ranges::any_of(page.m_VideoList, &VideoEntry::present))
        found |= kRecordings;
    return found;
}

bool IsComment(const std::unique_ptr<CField>& field) {
    const auto* link = dynamic_cast<const CHyperlink*>(field.get());
    return link && link->m_nLinkType == LinkType::memo;
}

}  // namespace

Contents ContentsOf(const CWpDocument& document) {
    Contents found = std::ranges::any_of(*document.m_FieldList, IsComment) ? kSideText : 0;
    for (CFrame& frame : document.m_Frames) found |= ContentsOfFrame(frame);
    for (const auto& page : document.m_Pages) found |= ContentsOfPage(*page);
    return found;
}

}  // namespace kx
