// Worker functions for copy, cut and paste. They also provide the clip to the app's clipboard, as text, HTML
// and picture.

#include <cstdio>
#include <string>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/clipboard_folders.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/html/clipboard.h"
#include "engine/image/codec/image_detect.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/viewer/edit_xwp/sheet_objects.h"
#include "engine/viewer/edit_xwp/sheet_table.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/xwp/cells/pasted_cells.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/model/observer.h"

namespace kx {

namespace {

std::string Numbered(const char* pattern, int32_t number) {
    char name[32];
    std::snprintf(name, sizeof name, pattern, number);
    return name;
}

// What is copied from a locked note or a protected document stays in the memory: no other app can read it
// there, and it is gone when the app has ended.
bool IsProtected(const CWpDocument& document) {
    const ppt::SlideFilter* slides = ppt::GetSlideFilter(document);
    return document.m_bLocked || !document.m_LockPassword.isEmpty() ||
           (slides && !slides->loader().password().empty());
}

// Saves the picture of the first selected frame in the clipboard folder. Returns its path, or an empty string
// if there is none.
std::string saveClipboardImages(CWpDocument& document) {
    CPictureFrame* frame = AsPictureFrame(document.m_ObjectSelection.getFirstFrame());
    if (!frame) return {};
    const CCmdEngine& view = *document.m_CmdEngine;
    const EngineBitmap* bitmap =
        frame->renderDisplayBitmap({MulDivRound(frame->getWidth(), view.m_nResX, 1440),
                                    MulDivRound(frame->getHeight(), view.m_nResY, 1440)});
    if (!bitmap) return {};
    constexpr int32_t kMostWithPalette = 8;
    ImageInfo info;
    const bool hasPalette =
        frame->getImageInfo(info) && info.type != kFormatJpeg && info.bitCount <= kMostWithPalette;
    const bool isLossless = bitmap->mask() || hasPalette;
    const std::string path = NextClipboardDirectory() +
                             Numbered(isLossless ? "/clipimg%02d.png" : "/clipimg%02d.jpg", frame->getId());
    const HeapBlock picture = bitmap->encodeToBuffer(isLossless ? kFormatPng : kFormatJpeg);
    if (!picture) return {};
    WriteClipboardFile(path, picture.data(), picture.size());
    return path;
}

// The path of a file for other apps. Empty of a protected document, and if it cannot be written, or the
// memory has no room for that: the engine's own clip does not need it.
template <typename Save>
std::string FileForOthers(const CWpDocument& document, Save save) {
    if (IsProtected(document)) return {};
    const SpareEngine spare;
    try {
        return save();
    } catch (const std::exception&) {
        NoteCaughtError("a copy for other apps");
        return {};
    }
}

// Gives back the former clip if a copy fails.
class FormerClip {
public:
    ~FormerClip() {
        if (m_clip) Globals().clip = m_clip;
    }
    void forget() { m_clip.reset(); }

private:
    std::shared_ptr<const CClipContent> m_clip = Globals().clip;
};

ClipboardResult DescribeCopy(CWpDocument& document) {
    constexpr uint32_t kShapeNumbers = 1000;
    ClipboardResult result{.documentKind = static_cast<int32_t>(document.m_nDocKind), .kind = kTextClip};
    result.text = Utf16ToUtf8(Globals().clip->toPlainText());
    nameOfCopiedObjects().clear();
    if (!result.text.empty()) {
        result.file = FileForOthers(
            document, [] { return html::ExportClipboardHtml(*Globals().clip, NextClipboardDirectory()); });
    } else {
        result.text = FileForOthers(document, [&] { return saveClipboardImages(document); });
        if (!result.text.empty()) result.kind = kPictureClip;
        // The system clipboard needs some text, and a different one for each copy.
        if (result.text.empty())
            result.text = Numbered("Shape %03d", static_cast<int32_t>(BGetTickCount() % kShapeNumbers));
        nameOfCopiedObjects() = result.text;
    }
    if (result.file.empty()) result.file = result.text;
    return result;
}

bool PasteSheetCells(CWpDocument& document, const sheet::SheetClipboard& copied) {
    std::u16string text = Utf8ToUtf16(copied.lastCopiedText());
    while (text.ends_with('\n') || text.ends_with('\r')) text.pop_back();
    if (pasteFields(document, text)) return true;
    const std::string markup = MarkupOfKeptCells(document);
    return markup.empty() ? pastePlainText(document, text) : html::pasteMarkupText(document, markup);
}

bool Paste(CWpDocument& document, const ClipboardEvent& event) {
    const bool isOwn = event.text.empty() || event.format > kOwnText || event.text == nameOfCopiedObjects();
    if (const sheet::SheetClipboard* copied = sheet::KeptClipboard();
        copied && (isOwn || copied->isOwn(event.text)))
        return copied->hasObjects() ? PasteSheetObjects(document, *copied)
                                    : PasteSheetCells(document, *copied);
    if (isOwn) return PasteClipboard(document);
    if (event.format == kHtml) {
        Globals().clip.reset();
        return html::pasteMarkupText(document, event.text);
    }
    const std::u16string text = Utf8ToUtf16(event.text);
    if (const auto clip = Globals().clip; clip && clip->toPlainText() == text)
        return pasteClipAsText(document, *clip);
    Globals().clip.reset();
    return pastePlainText(document, text);
}

}  // namespace

int32_t XwpClipboardCommand(EngineContext& context, const EngineMessage& request) {
    CWpDocument& document = TextView(context).document;
    const auto code = static_cast<EventCode>(request.code);
    if (code == EventCode::copy || code == EventCode::cut) {
        if (code == EventCode::cut && !IsEditable(document)) return 0;
        FormerClip former;
        if (code == EventCode::cut ? !copyForCut(document) : !copySelection(document)) return 0;
        ClipboardResult copied = DescribeCopy(document);
        former.forget();
        sheet::ForgetKeptClipboard();
        SendResult(request, code == EventCode::cut ? ResultCode::cut : ResultCode::copied, 0,
                   std::move(copied));
        return code == EventCode::copy || deleteCut(document);
    }
    const auto& event = request.record.as<ClipboardEvent>();
    if (!Paste(document, event)) return 0;
    SendResult(request, ResultCode::pasted, 0,
               ClipboardResult{.documentKind = static_cast<int32_t>(document.m_nDocKind),
                               .kind = event.format,
                               .text = event.text});
    return 1;
}

}  // namespace kx
