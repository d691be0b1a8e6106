#include "engine/api/loop/container_work.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/note/note_container.h"
#include "engine/note/note_images.h"
#include "engine/viewer/open/classify.h"

namespace kx {

namespace {

// The result for the app at the end of the work on a note's images; 0 on failure.
int32_t exitValue;

void StartOwnEngine(int32_t pageWidth = 0, int32_t pageHeight = 0) {
    if (Globals().initialised) TerminateEngine();
    InitEngineForContainer(pageWidth < 1 || pageHeight < 1, pageWidth, pageHeight);
    Globals().containerOperation = true;
    exitValue = 0;
}

// On an error, returns the result of `onError` for its code.
template <typename Work, typename OnError>
int32_t WithOwnEngine(Work work, OnError onError) {
    struct End {
        ~End() { EndContainerWork(); }
    } end;
    StartOwnEngine();
    try {
        return work();
    } catch (const EngineError& error) {
        NoteCaughtError("closed note");
        return onError(error.code());
    }
}

bool StartPump(EngineMessage message) {
    const Dispatcher dispatcher = message.dispatcher;
    if (!EngineMessagePost(std::move(message))) return false;
    StartMessagePump();
    NotifyThreadSuspend(AppTimer::running, dispatcher);
    return true;
}

}  // namespace

void EndContainerWork() {
    TerminateEngine();
    Globals().timerRunning = false;
}

// ---- Synchronous work

int32_t CheckNoteLock(const std::string& path, const std::string& password) {
    const auto check = [&]() -> int32_t {
        const note::LockCheck lock = note::CheckLock(path, password);
        if (lock == note::LockCheck::wrongPassword) return kErrorWrongPassword;
        return lock == note::LockCheck::rightPassword;
    };
    // An encrypted note that cannot be opened with this password counts as locked.
    return WithOwnEngine(
        check, [](int32_t error) { return error == kErrorPasswordNeeded ? kErrorWrongPassword : 0; });
}

int32_t SetNoteLock(const std::string& path, const std::string& password, const std::string& newPassword,
                    Dispatcher dispatcher) {
    const EngineMessage request{.event = Number(EventCode::timer), .dispatcher = dispatcher};
    const auto change = [&]() -> int32_t {
        SendResult(request, ResultCode::initialised, 0, InitResult{1});
        const bool changed = note::ChangeLock(path, password, newPassword);
        SendResult(request, ResultCode::progress, 0, ProgressResult{.percent = 100});
        return changed;
    };
    return WithOwnEngine(change, [](int32_t error) -> int32_t {
        if (error == kErrorOutOfMemory) return error;
        return error == kErrorPasswordNeeded || error == kErrorWrongPassword ? kErrorWrongPassword : 0;
    });
}

int32_t ReadNoteProperties(const std::string& path, VxNoteProperties& properties) {
    return WithOwnEngine([&] { return note::ReadProperties(path, properties), 1; },
                         [&](int32_t) { return properties.isLocked = true, kErrorPasswordNeeded; });
}

// ---- Asynchronous work

bool StartNoteImageWork(const NoteImageRequest& request, Dispatcher dispatcher) {
    StartOwnEngine();
    SendInitResult(1, dispatcher);
    return StartPump({MessageCode::noteImages, Number(EventCode::open), dispatcher, request});
}

void DoNoteImageWork(const NoteImageRequest& request, Dispatcher dispatcher) {
    const std::string extension = GetExtensionLower(request.note);
    if (extension == ".tvk" || extension == ".docx") exitValue = TvkNoteImageWorker(request, dispatcher);
}

void StartPreview(const VxPreviewRequest& request, Dispatcher dispatcher) {
    StartOwnEngine(request.width, request.height);
    SendInitResult(1, dispatcher);
    OpenEvent open{.path = request.path};
    if (request.importsPdf) {
        open.documentValue = request.templateId;
        open.coverImageIndex = request.page;
        open.coverImagePath = request.coverPath;
        open.secondPath = request.notePath;
    } else {
        open.startPage = request.page;
    }
    if (!StartPump({MessageCode::open, Number(EventCode::open), dispatcher, std::move(open)})) {
        StepContainerWork(dispatcher);
    }
}

void StepContainerWork(Dispatcher dispatcher) {
    constexpr int kSlice = 20;  // milliseconds

    if (AreTasksReady() && !Globals().fatalError && !Globals().failedLoad) return void(RunTasksFor(kSlice));
    const EngineMessage request{.event = Number(EventCode::finalise), .dispatcher = dispatcher};
    NotifyThreadSuspend(AppTimer::stopped, dispatcher);
    TerminateEngine();
    SendResult(request, ResultCode::finalised, std::exchange(exitValue, 0));
}

}  // namespace kx
