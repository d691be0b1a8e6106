// Files that are not open: the lock, properties and images of notes, previews, and the import of a PDF.

#include "engine/api/exports/note_files.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/jni/natives.h"
#include "engine/jni/records/note_records.h"
#include "engine/jni/result_dispatch.h"

namespace kx {
namespace {

// ---- Lock and properties

// Disables system fonts during calls that draw no text, so that the engine starts faster.
struct WithoutSystemFonts {
    WithoutSystemFonts() { impNativeUseSystemFont(false); }
    ~WithoutSystemFonts() { impNativeUseSystemFont(true); }
};

int32_t ICheckTVKLock(const std::string& path, const std::string& password) {
    WithoutSystemFonts scope;
    return VxCheckTVKLock(path, password);
}

int32_t ISetTVKLock(const std::string& path, const std::string& password, const std::string& newPassword) {
    WithoutSystemFonts scope;
    return VxSetTVKLock(path, password, newPassword, BTVKImageEventProcess);
}

int32_t IGetTVKProperty(const std::string& path, Record<VxNoteProperties> record) {
    WithoutSystemFonts scope;
    VxNoteProperties properties;
    const int32_t status = VxGetTVKProperty(path, properties);
    if (status == 1 || status == kErrorPasswordNeeded) record.fill(properties);
    return status;
}

// ---- Images and previews

int32_t IGetTVKImageEx(uint16_t images, const std::string& path) {
    impNativeUseSystemFont(false);
    return VxGetTVKImageEx(images, path, BTVKImageEventProcess);
}

int32_t ISetTVKImageEx(uint16_t image, const std::string& path, const std::string& picturePath,
                       uint16_t number) {
    impNativeUseSystemFont(false);
    return VxSetTVKImageEx(image, path, picturePath, number, BTVKImageEventProcess);
}

void ISetPreview(int32_t width, int32_t height, int32_t /*unused*/, const std::string& path, int32_t page,
                 int32_t /*unused*/) {
    VxSetPreviewEvent({.width = width, .height = height, .path = path, .page = page}, BPreviewEventProcess);
}

void ITavloImportPDF(int32_t width, int32_t height, const std::string& path, const std::string& notePath,
                     const std::string& coverPath, int32_t coverIndex, int32_t templateId,
                     const std::string& tempFolder) {
    impNativeSetTempPath(tempFolder);
    VxSetPreviewEvent({.width = width,
                       .height = height,
                       .path = path,
                       .page = coverIndex,
                       .importsPdf = true,
                       .notePath = notePath,
                       .coverPath = coverPath,
                       .templateId = templateId},
                      BPreviewEventProcess);
}

}  // namespace

void AddNoteFileQueries(NativeTable& natives) {
    natives.add<ICheckTVKLock>("ICheckTVKLock");
    natives.add<ISetTVKLock>("ISetTVKLock");
    natives.add("ISetTVKUnlock", [](const std::string& path, const std::string& password) {
        return ISetTVKLock(path, password, "");
    });
    natives.add<IGetTVKProperty>("IGetTVKProperty");

    natives.add<IGetTVKImageEx>("IGetTVKImageEx");
    natives.add<ISetTVKImageEx>("ISetTVKImageEx");
    natives.add("ISetTVKImageTimerCB", [] { VxPreviewTimerCB(BTVKImageEventProcess); });

    natives.add<ISetPreview>("ISetPreview");
    natives.add<ITavloImportPDF>("ITavloImportPDF");
    natives.add("ISetPreviewTimerCB", [] { VxPreviewTimerCB(BPreviewEventProcess); });
    natives.add<VxExitPreview>("IExitPreview");
}

}  // namespace kx
