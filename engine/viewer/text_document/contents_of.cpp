/*
 * Gathers, as bits of one mask, what a document holds apart from its words. ContentsOf drives the
 * search through fields, frames, pages and master pages, and the helpers turn single objects into
 * bits that it joins. Searches that go through all the characters, for hidden text, link addresses
 * and file marks, run only when their bits are asked for. The mask is cut down to the asked bits
 * at the very end, so a helper may report more than the caller wanted.
 */
#include "engine/viewer/text_document/contents_of.h"

#include <algorithm>
#include <functional>

#include "engine/office/word/file_marks.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

// A chart counts as a picture with numbers behind it, and the preview of an embedded object as a
// picture with an object. A picture without a source fails both casts and is just a picture.
Contents ContentsOfPicture(const CPictureFrame& picture) {
    const PictureSource* source = picture.getPictureSource();
    if (dynamic_cast<const OpcChartSource*>(source)) return kPictures | kChartNumbers;
    const auto* preview = dynamic_cast<const OpcImageSource*>(source);
    return preview && preview->object() ? kPictures | kObjects : kPictures;
}

// False for a missing frame, for one without a line list, and for an empty list, since all_of
// holds for no lines.
bool HasText(const CFrame* frame) {
    const CLineList* text = frame ? frame->getLineList() : nullptr;
    return text && !std::all_of(text->begin(), text->end(), std::mem_fn(&CLine::isBlank));
}

// Of a plain box with words, these are all there is to it.
bool IsDrawing(const CFrame& frame) {
    // The shape decides only for a text box that has one and is no placeholder (a negative type);
    // all other frames are judged by their type.
    const CPresetShape* shape = frame.m_nType == FrameType::textBox ? frame.m_pShapeAttr.get() : nullptr;
    if (!shape || frame.m_nPlaceholderType >= 0) return IsDrawingFrame(frame.m_nType);
    // A rectangle with words in it passes for a text box, while an empty one is a drawing. Other
    // shapes, such as an ellipse, are drawings even with words in them.
    if (shape->m_nKind == msosptRectangle) return !HasText(&frame);
    return shape->m_nKind != msosptNotPrimitive && shape->m_nKind != msosptTextBox;
}

// Pictures and tables are settled at once. Any other frame adds the bits of its members to its
// own, however deeply groups are nested.
Contents ContentsOfFrame(CFrame& frame) {
    if (const CPictureFrame* picture = AsPictureFrame(&frame)) return ContentsOfPicture(*picture);
    if (frame.getTable()) return kTables;
    Contents found = IsDrawing(frame) ? kPictures : 0;
    if (CFrameList* members = frame.getChildren())
        for (CFrame& member : *members) found |= ContentsOfFrame(member);
    return found;
}

// A photo behind or above all that is on the page.
bool HasPictureLayer(const CPage& page) {
    return AsPictureFrame(page.m_pBackground.get()) || AsPictureFrame(page.m_pOverlay.get());
}

Contents ContentsOfPage(const CPage& page) {
    Contents found = HasPictureLayer(page) ? kPictures : 0;
    if (HasText(page.getHeaderFrame()) || HasText(page.getFooterFrame()) || HasText(page.getNoteAreaFrame()))
        found |= kSideText;
    if (HasText(page.getPlaceholderFrame())) found |= kSpeakerNotes;
    if (!page.m_Name.isEmpty() || !page.m_Tags.empty()) found |= kPageLabels;
    // A voice record counts by being in the list, a video entry only if it is marked as present.
    if (!page.m_VoiceRecords.empty() || std::ranges::any_of(page.m_VideoList, &VideoEntry::present))
        found |= kRecordings;
    return found;
}

// Comments are kept among the fields as hyperlinks of the memo type. An empty pointer passes the
// cast as null and is no comment.
bool IsComment(const std::unique_ptr<CField>& field) {
    const auto* link = dynamic_cast<const CHyperlink*>(field.get());
    return link && link->m_nLinkType == LinkType::memo;
}

// Without what people leave out when they write it.
std::u16string_view CoreOf(std::u16string_view address) {
    for (const std::u16string_view scheme : {u"http://", u"https://", u"mailto:"})
        if (address.starts_with(scheme)) address.remove_prefix(scheme.size());
    if (address.ends_with(u'/')) address.remove_suffix(1);
    return address;
}

// Visits the characters of all text frames in order. The visitor cannot end the walk early, so
// callers collect their result in a captured variable.
void ForEachCell(CWpDocument& document, const std::function<void(const CTextChar&)>& visit) {
    for (const CFrame* frame : getAllTextFrames(document))
        for (const CLine& line : *frame->getTextBody()) std::ranges::for_each(line.m_Chars, visit);
}

bool HidesLinkAddress(CWpDocument& document) {
    // All plain characters are joined before the search, so an address that wraps from one line to
    // the next is still found.
    std::u16string text;
    ForEachCell(document, [&](const CTextChar& cell) {
        if (IsPlainTextCharacter(cell)) text += static_cast<char16_t>(cell.code);
    });
    // One web or mail link whose address is nowhere in the text is enough.
    return std::ranges::any_of(*document.m_FieldList, [&](const auto& field) {
        const auto* link = dynamic_cast<const CHyperlink*>(field.get());
        return link && (link->m_nLinkType == LinkType::web || link->m_nLinkType == LinkType::mail) &&
               text.find(CoreOf(link->m_strTarget.view())) == text.npos;
    });
}

// The three bits are independent, so one mark can report several kinds. A form field without
// entries offers no choice and adds nothing.
Contents ContentsOfMark(const word::FileMark& mark) {
    const bool hasList =
        mark.content.starts_with("<w:sdt") && mark.content.find("<w:listItem") != std::string::npos;
    return (mark.change ? kTrackedChanges : 0) | (hasList ? kControlChoices : 0) |
           (mark.form && !mark.form->entries.empty() ? kFormChoices : 0);
}

// What the file tells of its text, shown or not.
Contents ContentsOfMarks(CWpDocument& document) {
    const word::FileMarks* marks = word::FileMarks::of(document);
    Contents found = 0;
    if (!marks) return found;
    ForEachCell(document, [&](const CTextChar& cell) {
        // For a bookmark character the code is the key of its mark, not a letter.
        const word::FileMark* mark = cell.getKind() == CharKind::bookmark ? marks->find(cell.code) : nullptr;
        if (mark) found |= ContentsOfMark(*mark);
    });
    return found;
}

bool HasHiddenText(CWpDocument& document) {
    bool found = false;
    ForEachCell(document, [&](const CTextChar& cell) { found |= IsHiddenText(document, cell); });
    return found;
}

}  // namespace

Contents ContentsOf(CWpDocument& document, Contents asked) {
    // Comments are looked for without asking, as this costs no walk through the text; the final
    // mask drops the bit if it was not wanted.
    Contents found = std::ranges::any_of(*document.m_FieldList, IsComment) ? kSideText : 0;
    if ((asked & kSideText) && HasHiddenText(document)) found |= kSideText;
    if ((asked & kLinkAddresses) && HidesLinkAddress(document)) found |= kLinkAddresses;
    if (asked & (kTrackedChanges | kFormChoices | kControlChoices)) found |= ContentsOfMarks(document);
    for (CFrame& frame : document.m_Frames) found |= ContentsOfFrame(frame);
    for (const auto& page : document.m_Pages) found |= ContentsOfPage(*page);
    // Of master pages only the picture layers count, and those of slides are passed over.
    for (const auto& master : document.m_MasterPages)
        if (!document.m_bSlides && HasPictureLayer(*master)) found |= kPictures;
    return found & asked;
}

}  // namespace kx
