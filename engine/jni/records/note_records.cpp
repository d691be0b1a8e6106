#include "engine/jni/records/note_records.h"

namespace kx {

RecordTable TableOf(VxNoteProperties& r) {
    return {"TAVLO_PROPERTY",
            {
                Boolean("bLock", r.isLocked),
                Boolean("bTag", r.hasTags),
                Boolean("bFavorite", r.hasFavorites),
                Int("nCoverIndex", r.coverIndex),
                Int("nTemplateInfo", r.templateId),
                Boolean("bRecord", r.hasRecordings),
                Int("nTotalPages", r.pageCount),
            }};
}

RecordTable TableOf(VxPageRange& r) {
    return {"TAVLO_TAGGUIPAGELINKRANGE", {Int("nPageStart", r.first), Int("nPageEnd", r.last)}};
}

RecordTable TableOf(ViewPositionEvent& r) {
    return {"TAVLO_SET_ZOOM_EVENT",
            {Int("nZoom", r.zoom), Int("nXOrgPos", r.point.x), Int("nYOrgPos", r.point.y)}};
}

RecordTable TableOf(VxObjectAtPoint& r) {
    return {"TAVLO_OBJECT_TYPE_ID", {Int("Objtype", r.type), Int("ObjID", r.id)}};
}

RecordTable TableOf(VxObjectImage& r) {
    return {"TAVLO_RAW_IMAGE_INFO",
            {
                Output("nRawImageSize", static_cast<int32_t>(r.file.size())),
                Int("nWidth", r.width),
                Int("nHeight", r.height),
                Int("nBits", r.bitsPerPixel),
            }};
}

RecordTable TableOf(VxObjectValue& r) {
    return {"TAVLO_VALUEDATA",
            {
                Output("stringValue", r.text.value_or("")),
                Int("intValue", r.number),
                Int("rcLeft", r.rectangle.left),
                Int("rcTop", r.rectangle.top),
                Int("rcRight", r.rectangle.right),
                Int("rcBottom", r.rectangle.bottom),
            }};
}

// Despite its name, the number is only 0 or 1.
RecordTable TableOf(ObjectName& r) {
    return {"TAVLO_NAMEDATA",
            {Output("nObjectID", Flag(r.name.has_value())), Output("strName", r.name.value_or(""))}};
}

}  // namespace kx
