// The pre-load channel: a document that the app loads, searches, prints or saves without showing it.

#include "engine/api/loop/life_cycle.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/platform.h"
#include "engine/jni/events/channel_requests.h"

namespace kx {
namespace {

constexpr Dispatcher kChannel = BEventProcessExtended;

// The channel initialises the engine itself, without the system's fonts. That is refused while the app uses
// it.
void StartAndOpen(OpenEvent open, int32_t locale, const std::string& tempFolder) {
    const InitialiseEvent start{.screenWidth = open.screenWidth, .screenHeight = open.screenHeight};
    if (PostRequest({EventCode::initialise, start}, kChannel) != kRequestTaken) return;
    impNativeSetLocale(locale);
    impNativeSetTempPath(tempFolder);
    impNativeUseSystemFont(false);
    open.viewSettings[0] = 1;
    Post(EventCode::open, std::move(open), kChannel);
}

void IPreOpen(const std::string& path, int32_t screenWidth, int32_t screenHeight, int32_t locale,
              int32_t landscape, const std::string& tempFolder) {
    StartAndOpen(
        {.path = path, .screenWidth = screenWidth, .screenHeight = screenHeight, .landscape = landscape},
        locale, tempFolder);
}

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

// The document of an engine that the app has started for itself may have unsaved work, and stays open.
bool MayEndDocument() { return !Globals().initialised || IsEngineOf(kChannel); }

void IPreClose() { MayEndDocument() ? Finalise<kChannel>() : SendFinalizeResult(kChannel); }

void IPreOpenEx(const std::string& path, const std::string& password) {
    if (MayEndDocument()) OpenWithPassword<kChannel>(path, password);
}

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

    natives.add<IPreOpen>("IPreOpen");
    natives.add<IPreNew>("IPreNew");
    natives.add<IPreOpenEx>("IPreOpenEx");
    natives.add<IPreClose>("IPreClose");
    natives.add<PostPlain<EventCode::timer, kChannel>>("IPreTimer");
    natives.add<Suspend<kChannel>>("IPreThreadSuspend");
    natives.add<MovePage<kChannel>>("IPreOpenMovePage");
    natives.add<GetPageThumbnail<kChannel, ThumbnailKind::none>>("IPreGetThumbnail");
    natives.add<GetPageThumbnail<kChannel, ThumbnailKind::fromPage>>("IPreGetThumbnailIdle");
    natives.add<StartSearch<kChannel, kPreloadSearch>>("IPreSearchStart");
    natives.add<PostPlain<EventCode::stopSearch, kChannel>>("IPreSearchStop");
    natives.add<SearchObjects<kChannel>>("IPreSearchObject");
    natives.add<IPreSetPrintEx>("IPreSetPrintEx");
    natives.add("IPreSave",
                [](const std::string& path) { Post(EventCode::save, SaveEvent{.path = path}, kChannel); });
    natives.add<ExportPages<kChannel>>("IPreExportPDF");
    natives.add<IPreSetMasterImage>("IPreSetMasterImage");
    natives.add("IShowGrid", [](int32_t show, int32_t size) {
        Post(EventCode::showGrid, ShowGridEvent{.show = show, .size = size}, kChannel);
    });
}

}  // namespace kx
