// The pre-load channel: a document that the app loads, searches, prints or saves without showing it.

#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/senders.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/jni/events/channel_requests.h"
#include "engine/jni/preload_channel.h"

namespace kx {
namespace {

// A compile-time constant, because it serves both as a template argument in the table below and as
// an ordinary argument of Post.
constexpr Dispatcher kChannel = BEventProcessExtended;

// The channel initialises the engine itself, without the system's fonts. That is refused while the app uses
// it, and the app hears that nothing was opened.
void StartAndOpen(OpenEvent open, int32_t locale, const std::string& tempFolder) {
    // The screen size is read from the open request, which must therefore still be whole here. It
    // is moved away only at the end.
    const InitialiseEvent start{
        .screenWidth = open.screenWidth, .screenHeight = open.screenHeight, .hasScreen = false};
    // PostRequest is used because its answer matters. On a refusal the function leaves before it
    // touches locale, folder or fonts, so the engine that the app is using keeps its settings. The
    // failure is sent as the result of an open event, since that is what the app waits for.
    if (PostRequest({EventCode::initialise, start}, kChannel) != kRequestTaken) {
        return kChannel({.event = static_cast<uint16_t>(EventCode::open),
                         .code = ResultCode::loadFailed,
                         .data = LoadResult{kErrorCannotOpen}});
    }
    // The settings come after the start was accepted and before the open event, so that the
    // document is loaded with them.
    impNativeSetLocale(locale);
    impNativeSetTempPath(tempFolder);
    impNativeUseSystemFont(false);
    // Overrides the first view value for every document of this channel. Neither caller sets it,
    // and a value set by a caller would be lost here.
    open.viewSettings[0] = 1;
    Post(EventCode::open, std::move(open), kChannel);
}

// Fills only what a plain opening needs and leaves the rest of OpenEvent at its defaults.
void IPreOpen(const std::string& path, int32_t screenWidth, int32_t screenHeight, int32_t locale,
              int32_t landscape, const std::string& tempFolder) {
    StartAndOpen(
        {.path = path, .screenWidth = screenWidth, .screenHeight = screenHeight, .landscape = landscape},
        locale, tempFolder);
}

// A new document is also made through the open event, but with modifyOnOpen set. The place to save
// it travels as secondPath.
void IPreNew(const std::string& path, int32_t screenWidth, int32_t screenHeight, int32_t locale,
             int32_t landscape, const std::string& tempFolder, int32_t documentValue, int32_t coverImageIndex,
             const std::string& coverImagePath, const std::string& savePath) {
    StartAndOpen({.path = path,
                  .screenWidth = screenWidth,
                  .screenHeight = screenHeight,
                  .landscape = landscape,
                  .modifyOnOpen = true,
                  .documentValue = documentValue,
                  .coverImageIndex = coverImageIndex,
                  .coverImagePath = coverImagePath,
                  .secondPath = savePath},
                 locale, tempFolder);
}

// Without an engine of this channel there is nothing to shut down, so the result is sent at once.
// The app gets its answer to the close request in either case.
void IPreClose() { HasPreloadEngine() ? Finalise<kChannel>() : SendFinalizeResult(kChannel); }

// Leaves keepFiles at its default, whereas ISaveDocument sets it.
void IPreSave(const std::string& path) { Post(EventCode::save, SaveEvent{.path = path}, kChannel); }

// Prints one page per call, with the same number as first and last page.
void IPreSetPrintEx(int32_t page, uint32_t options, const std::string& outputFolder, int32_t width,
                    int32_t height) {
    Post(EventCode::print,
         PrintEvent{.firstPage = page,
                    .lastPage = page,
                    .outputFolder = outputFolder,
                    .options = options,
                    .width = width,
                    .height = height},
         kChannel);
}

// The picture becomes a page background and not an object on the page, and masterPage makes the
// number refer to a master page.
void IPreSetMasterImage(const std::string& path, int32_t page) {
    Post(EventCode::insertImage,
         ImageEvent{.path = path,
                    .target = ImageEvent::Target::pageBackground,
                    .page = page,
                    .masterPage = true,
                    .backgroundIndex = -1},
         kChannel);
}

}  // namespace

void AddPreloadNatives(NativeTable& natives) {
    constexpr uint32_t kPreloadSearch = 4;  // in SearchEvent::flags

    // The calls that open and close are added directly, as they have to work while this channel
    // has no engine: the first two start it, and IPreClose checks for it itself. Most others go
    // through AddPreload.
    natives.add<IPreOpen>("IPreOpen");
    natives.add<IPreNew>("IPreNew");
    AddPreload<OpenWithPassword<kChannel>>(natives, "IPreOpenEx");
    natives.add<IPreClose>("IPreClose");
    AddPreload<PostPlain<EventCode::timer, kChannel>>(natives, "IPreTimer");
    AddPreload<Suspend<kChannel>>(natives, "IPreThreadSuspend");
    AddPreload<MovePage<kChannel>>(natives, "IPreOpenMovePage");
    // The two thumbnail requests share one function and differ only in the kind given as template
    // argument.
    AddPreload<GetPageThumbnail<kChannel, ThumbnailKind::none>>(natives, "IPreGetThumbnail");
    AddPreload<GetPageThumbnail<kChannel, ThumbnailKind::fromPage>>(natives, "IPreGetThumbnailIdle");
    AddPreload<StartSearch<kChannel, kPreloadSearch>>(natives, "IPreSearchStart");
    AddPreload<PostPlain<EventCode::stopSearch, kChannel>>(natives, "IPreSearchStop");
    AddPreload<SearchObjects<kChannel>>(natives, "IPreSearchObject");
    AddPreload<IPreSetPrintEx>(natives, "IPreSetPrintEx");
    AddPreload<IPreSave>(natives, "IPreSave");
    AddPreload<ExportPages<kChannel>>(natives, "IPreExportPDF");
    AddPreload<IPreSetMasterImage>(natives, "IPreSetMasterImage");
    // Despite its name without the prefix of the others, this request also goes to the pre-load
    // channel.
    natives.add("IShowGrid", [](int32_t show, int32_t size) {
        Post(EventCode::showGrid, ShowGridEvent{.show = show, .size = size}, kChannel);
    });
}

}  // namespace kx
