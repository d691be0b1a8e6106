// The outline of a PDF, bookclips, and the labels of stored view positions.

#include "engine/jni/events/post.h"
#include "engine/jni/records/view_records.h"

namespace kx {
namespace {

// Java stores the handle of an item in the low half of a long.
int32_t HandleOf(int64_t item) { return static_cast<int32_t>(item); }

void IGetPDFBookmarkList(int64_t parent, int32_t index, Record<VxOutlineItem> item) {
    const std::vector<VxOutlineItem> children = VxGetPDFTOCList(HandleOf(parent));
    if (index >= 0 && index < std::ssize(children)) item.fill(children[index]);
}

void IGetBookClipName(int32_t index, Record<BookclipEvent> record) {
    BookclipEvent clip = record.read();
    clip.name = VxGetBookClipName(index, clip.path).value_or(clip.name);
    record.fill(clip);
}

}  // namespace

void AddReadingMarkQueries(NativeTable& natives) {
    natives.add("IGetPDFBookmarkCount", [](int64_t parent) { return VxGetPDFTOCCount(HandleOf(parent)); });
    natives.add<IGetPDFBookmarkList>("IGetPDFBookmarkList");

    natives.add("ISetBookClip",
                [](Record<BookclipEvent> clip) { return clip ? VxSetBookClip(clip.read()) : 0; });
    natives.add("IGetBookClipCount",
                [](Record<BookclipEvent> clip) { return clip ? VxGetBookClipCount(clip.read().path) : 0; });
    natives.add<IGetBookClipName>("IGetBookClipName");
    natives.add("IDeleteBookClip", [](Record<BookclipEvent> clip) {
        if (clip) VxDeleteBookClip(clip.read());
    });
    natives.add("IApplyBookClip", [](Record<BookclipEvent> clip) {
        if (clip) Post(EventCode::applyBookclip, clip.read());
    });

    natives.add("ISetBookmarkLabel", [](Record<VxBookmarkLabel> label, ByteFlag storesPlace) {
        if (label) VxSetBookmarkLabel(label.read(), storesPlace);
    });
    natives.add("IGetBookmarkLabel",
                [](int32_t index, Record<VxBookmarkLabel> label) { label.fill(VxGetBookmarkLabel(index)); });
}

}  // namespace kx
