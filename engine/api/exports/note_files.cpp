#include "engine/api/exports/note_files.h"

#include "engine/api/exports/admission.h"
#include "engine/api/loop/container_work.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/protocol/gui_event_record.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/note/note_images.h"
#include "engine/viewer/open/classify.h"

namespace kx {
namespace {

bool IsWorking() { return Globals().containerOperation; }
bool IsAppsEngine() { return Globals().initialised && !IsWorking(); }

// Cancels any running work on a closed file before starting the new one.
template <typename Work>
int32_t AskNoteFile(const std::string& path, Work work) {
    if (path.empty()) return 0;
    if (IsAppsEngine()) return kRequestNotInitialised;
    return Answer(0, [&]() -> int32_t {
        const std::string extension = GetExtensionLower(path);
        if (extension != ".tvk" && extension != ".docx") return kErrorUnknownFileKind;
        return work(NormalizePathSeparators(path));
    });
}

int32_t StartImageWork(NoteImageRequest request, Dispatcher dispatcher) {
    if (request.note.empty() || Globals().initialised) return 0;
    request.note = NormalizePathSeparators(request.note);
    request.picture = NormalizePathSeparators(request.picture);
    return StartNoteImageWork(request, dispatcher) ? 1 : -1;
}

void RefusePreview(Dispatcher dispatcher) {
    const int32_t error = IsAppsEngine() ? int32_t{kRequestNotInitialised} : int32_t{kErrorCannotOpen};
    SendResult({.event = Number(EventCode::open), .dispatcher = dispatcher}, ResultCode::loadFailed, 0,
               LoadResult{error});
    SendFinalizeResult(dispatcher);
}

}  // namespace

int32_t VxCheckTVKLock(const std::string& path, const std::string& password) noexcept {
    return AskNoteFile(path, [&](const std::string& note) { return CheckNoteLock(note, password); });
}

int32_t VxSetTVKLock(const std::string& path, const std::string& password, const std::string& newPassword,
                     Dispatcher dispatcher) noexcept {
    return AskNoteFile(
        path, [&](const std::string& note) { return SetNoteLock(note, password, newPassword, dispatcher); });
}

int32_t VxGetTVKProperty(const std::string& path, VxNoteProperties& properties) noexcept {
    return AskNoteFile(path, [&](const std::string& note) { return ReadNoteProperties(note, properties); });
}

int32_t VxGetTVKImageEx(uint16_t images, const std::string& path, Dispatcher dispatcher) noexcept {
    return Answer(-1, [&] { return StartImageWork({.note = path, .images = images}, dispatcher); });
}

int32_t VxSetTVKImageEx(uint16_t image, const std::string& path, const std::string& picturePath,
                        uint16_t number, Dispatcher dispatcher) noexcept {
    return Answer(-1, [&] {
        return StartImageWork(
            {.note = path, .images = image, .replace = true, .picture = picturePath, .number = number},
            dispatcher);
    });
}

void VxSetPreviewEvent(const VxPreviewRequest& request, Dispatcher dispatcher) noexcept {
    AnswerIf(!IsWorking(), [&] {
        if (IsAppsEngine() || request.path.empty()) return RefusePreview(dispatcher);
        VxPreviewRequest preview = request;
        preview.path = NormalizePathSeparators(request.path);
        StartPreview(preview, dispatcher);
    });
}

void VxPreviewTimerCB(Dispatcher dispatcher) noexcept {
    AnswerIf(!IsAppAnswering(), [&] {
        TakeHeldRequests();
        if (IsWorking()) return StepContainerWork(dispatcher);
        // Does not stop the timer of the app's own engine, which may be running.
        SendResult({.event = Number(EventCode::timer), .dispatcher = dispatcher}, ResultCode::stopTimer);
    });
}

void VxExitPreview() noexcept { AnswerIf(IsWorking(), EndContainerWork); }

}  // namespace kx
