/*
 * Looks up an object of a note, through TargetObject for the selection or the caret and through
 * FindObject for an id, then reads or changes it. Named values are records in the frame's
 * m_aNoteData: FindEntry finds one, ValueOf turns it into the app's form and SetValue replaces its
 * content. Changes to types and values end in NoteChange, which shares them and marks the
 * document. Lookups hand on null for what is missing, and the public functions turn that into an
 * empty result, false or a number such as -1.
 */
#include "engine/viewer/queries/note_objects.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/text/range.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

using Text = std::optional<std::string>;

CFrame* TargetObject(CWpDocument& document) {
    if (CFrame* selected = document.m_ObjectSelection.getFirstFrame()) return selected;
    CFrame* edited = document.observer().caretFrame();
    // The layout makes these anew, without what the app would keep with them.
    const bool isLasting = edited && edited->m_nType != FrameType::header &&
                           edited->m_nType != FrameType::footer && edited->m_nType != FrameType::noteArea;
    return isLasting ? edited : nullptr;
}

// Continues loading the note if necessary.
CFrame* FindObject(CWpDocument& document, int32_t id) {
    while (!document.m_Frames.findById(id) && !document.m_bFullyRead) stepLayout(document);
    // An id that does not exist gets here only after the whole note has been read.
    return findLastingFrame(document, id);
}

// The page number is compared only with the page count, and only once the note is fully read: page
// 7 of a complete note of five pages gives null. The object is looked up first because that may
// load more pages.
CFrame* FindObject(CWpDocument& document, int32_t page, int32_t id) {
    CFrame* frame = FindObject(document, id);
    return page <= document.m_Pages.getCount() || !document.m_bFullyRead ? frame : nullptr;
}

// The text without the last paragraph mark.
Text TextOf(const CFrame* frame, bool withListLabels) {
    // A missing object and one without lines both mean no text, so callers can pass on a lookup
    // without a test.
    if (!frame || !frame->getFirstLine()) return {};
    const std::u16string text = getFlowAt({frame->getFirstLine(), 0}).getText(0, withListLabels);
    // An empty string is returned as no value, so that callers have one case for an object without
    // text.
    return text.empty() ? Text() : Utf16ToUtf8(std::u16string_view(text));
}

// ---- Named values

NoteDataRecord* FindEntry(CFrame* frame, const std::string& name) {
    // Null is accepted so that the result of an object lookup can be passed straight in.
    if (!frame) return nullptr;
    const auto found = std::ranges::find(frame->m_aNoteData, Utf8ToRefString(name), &NoteDataRecord::name);
    return found == frame->m_aNoteData.end() ? nullptr : &*found;
}

// Has to follow each change to a type or a named value. It runs after the change, so that the new
// state is what gets shared.
void NoteChange(CWpDocument& document, const CFrame& frame) {
    shareNoteValues(document, frame);
    SetDocModified(document);
}

// The reference points into the frame's vector, so it is valid only until an entry is added or
// removed.
NoteDataRecord& FindOrAddEntry(CWpDocument& document, CFrame& frame, const std::string& name) {
    if (NoteDataRecord* entry = FindEntry(&frame, name)) return *entry;
    NoteDataRecord& added = frame.m_aNoteData.emplace_back(NoteDataRecord{Utf8ToRefString(name)});
    // Adding a name is a change in itself, even if no value follows.
    NoteChange(document, frame);
    return added;
}

// No record gives no value at all. A record with an empty text gives a value without text, but
// still with its number and rectangle.
std::optional<VxObjectValue> ValueOf(const NoteDataRecord* entry) {
    if (!entry) return {};
    return VxObjectValue{entry->value.isEmpty() ? Text() : Utf16ToUtf8(entry->value), entry->number,
                         entry->rect};
}

void SetValue(CWpDocument& document, const CFrame& frame, NoteDataRecord& entry, const VxObjectValue& value) {
    // Replaces everything but the name. A missing text is stored as an empty one, so the two read
    // back alike. The new record is complete before it is assigned, so its own name can be used in
    // it.
    entry = {entry.name, Utf8ToRefString(value.text.value_or("")), value.number, value.rectangle};
    NoteChange(document, frame);
}

}  // namespace

// ---- Objects

VxObjectAtPoint GetObjectTypeAtPoint(CWpDocument& document, VxPoint point) {
    CFrame* frame = objectFrameAtScreenPoint(document, point);
    return frame ? VxObjectAtPoint{GetObjectType(*frame), getLastingId(*frame)} : VxObjectAtPoint();
}

int32_t GetTavloObjID(CWpDocument& document) {
    const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    return frame ? getLastingId(*frame) : -1;
}

std::optional<VxPoint> GetObjectSizeOfId(CWpDocument& document, int32_t id) {
    const CFrame* frame = FindObject(document, id);
    if (!frame) return {};
    // The frame's size is in layout units, so the result changes with the zoom.
    return document.m_CmdEngine->lengthToScreen({frame->getWidth(), frame->getHeight()});
}

int32_t GetTavloObjType(CWpDocument& document) {
    const CFrame* frame = TargetObject(document);
    return frame ? frame->m_nNoteObjType : 0;
}

bool SetObjectType(CWpDocument& document, int32_t id, int32_t type) {
    CFrame* frame = FindObject(document, id);
    if (!frame) return false;
    // The number is stored as it comes, without a check against the known types.
    frame->m_nNoteObjType = type;
    NoteChange(document, *frame);
    return true;
}

// Whether the object is a signature box that contains a signature.
bool IsSignature(CWpDocument& document, int32_t id) {
    CPictureFrame* frame = AsPictureFrame(FindObject(document, id));
    return frame && IsTextFrame(frame->m_nType) && frame->m_nNoteObjType == kSignatureObject &&
           frame->getPictureData();
}

Text GetSelectedObjectText(CWpDocument& document) {
    // List labels are included here, while GetObjectTextOfId leaves that to its caller.
    return TextOf(document.m_ObjectSelection.getFirstFrame(), true);
}

Text GetObjectTextOfId(CWpDocument& document, int32_t id, bool withListLabels) {
    return TextOf(FindObject(document, id), withListLabels);
}

VxObjectImage GetImageOfObjectId(CWpDocument& document, int32_t id) {
    CPictureFrame* frame = AsPictureFrame(FindObject(document, id));
    ImageInfo info;
    // Info is filled by the call in this condition, so its fields are read only after the call has
    // succeeded.
    if (!frame || !frame->getImageInfo(info)) return {};
    // Held in a local so that the bytes stay alive while they are copied into the result.
    const SharedBytes file = frame->getEncodedData();
    return {{file.span().begin(), file.span().end()}, info.width, info.height, info.bitCount};
}

Text GetClipArtFileName(CWpDocument& document) {
    const CPictureFrame* frame = AsPictureFrame(TargetObject(document));
    if (!frame || frame->m_nNoteObjType != kClipArtObject) return {};
    const std::string path = Utf16ToUtf8(frame->m_strPicturePath);
    // From "clips\cat.png" this takes "cat.png". Without a backslash rfind gives npos, and adding
    // 1 wraps it to 0, so the whole path is kept.
    return path.substr(path.rfind('\\') + 1);
}

void DisableTavloObjectRotate(CWpDocument& document, int32_t type) {
    document.m_CmdEngine->setRotateDisabled(type);
    UpdateEditorStatus(document);
}
void DisableTavloObjectResize(CWpDocument& document, int32_t type) {
    document.m_CmdEngine->setResizeDisabled(type);
    UpdateEditorStatus(document);
}

// ---- Named values

int32_t GetSelectedDataCount(CWpDocument& document) {
    const CFrame* frame = TargetObject(document);
    return frame ? static_cast<int32_t>(frame->m_aNoteData.size()) : 0;
}

Text GetObjectNameString(CWpDocument& document, int32_t index) {
    const CFrame* frame = TargetObject(document);
    if (!frame) return std::string();
    if (index < 0 || index >= std::ssize(frame->m_aNoteData)) return {};
    return Utf16ToUtf8(frame->m_aNoteData[index].name);
}

int32_t SetObjectNameString(CWpDocument& document, const std::string& name) {
    CFrame* frame = TargetObject(document);
    if (!frame) return -1;
    const NoteDataRecord& entry = FindOrAddEntry(document, *frame, name);
    // The entries lie next to each other in the vector, so the distance from the first one is the
    // index: 2 for the third. This needs the reference to be still valid, so nothing may be added
    // in between.
    return static_cast<int32_t>(&entry - frame->m_aNoteData.data());
}

void DeleteObjectName(CWpDocument& document, const std::string& name) {
    CFrame* frame = TargetObject(document);
    if (!frame) return;
    const RefString unwanted = Utf8ToRefString(name);
    // Removes every entry of this name and moves later ones up, so indexes that the app got
    // earlier may no longer fit.
    std::erase_if(frame->m_aNoteData, [&](const NoteDataRecord& entry) { return entry.name == unwanted; });
    NoteChange(document, *frame);
}

std::optional<VxObjectValue> GetObjectValueData(CWpDocument& document, const std::string& name) {
    return ValueOf(FindEntry(TargetObject(document), name));
}

bool SetObjectValueData(CWpDocument& document, const std::string& name, const VxObjectValue& value) {
    CFrame* frame = TargetObject(document);
    // A null frame gives a null entry, so an entry that was found proves that the frame can be
    // used below.
    NoteDataRecord* entry = FindEntry(frame, name);
    if (entry) SetValue(document, *frame, *entry, value);
    return entry;
}

std::optional<VxObjectValue> GetObjectDataOfId(CWpDocument& document, int32_t page, int32_t id,
                                               const std::string& name) {
    // A missing object, a page past the end and an unknown name all end as no value, since each
    // step passes null on.
    return ValueOf(FindEntry(FindObject(document, page, id), name));
}

bool SetObjectDataOfId(CWpDocument& document, int32_t page, int32_t id, const std::string& name,
                       const VxObjectValue& value) {
    CFrame* frame = FindObject(document, page, id);
    // A new name passes NoteChange twice, once when it is added and once when its value is set.
    if (frame) SetValue(document, *frame, FindOrAddEntry(document, *frame, name), value);
    return frame;
}

}  // namespace kx
