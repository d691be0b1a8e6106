// Start and end of the engine, and its document: open, create, save, close.

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/jni/events/channel_requests.h"

namespace kx {
namespace {

// The unnamed eighth parameter is ignored, but it holds its place in the list: without it,
// frameBufferSwap and dpi would each take the argument before their own.
void IInitialize(int32_t screenWidth, int32_t screenHeight, int32_t value1, int32_t value2,
                 int32_t scrollType, int32_t bookmarkType, int32_t useBookmark, int32_t /*unused*/,
                 int32_t frameBufferSwap, int32_t dpi) {
    // Two conversions happen on the way into the event. Any nonzero useBookmark counts as true,
    // and scrollType keeps only its low 16 bits, so 65537 would arrive as 1. The two loose values
    // travel together as a pair, in the order given.
    Post(EventCode::initialise, InitialiseEvent{
                                    .screenWidth = screenWidth,
                                    .screenHeight = screenHeight,
                                    .screenValues = {value1, value2},
                                    .useBookmark = useBookmark != 0,
                                    .bookmarkType = bookmarkType,
                                    .scrollType = static_cast<uint16_t>(scrollType),
                                    .frameBufferSwap = frameBufferSwap,
                                    .dpi = dpi,
                                });
}

// The app passes its settings with each document.
void TakeSettings(int32_t locale, const std::string& tempFolder, const std::string& bookmarkFolder) {
    // These settings are made by direct calls and not by an event. Both callers run this function
    // before they post, so the settings are already in place when the open or new event goes out.
    // Posting first would let the engine start on a document with the settings of the one before.
    impNativeSetLocale(locale);
    impNativeSetTempPath(tempFolder);
    impNativeSetBookMarkPath(bookmarkFolder);
    // Documents shown by the app use the system's fonts, while the pre-load channel passes false
    // here for its own documents.
    impNativeUseSystemFont(true);
}

// The long parameter list is split in two: locale and the two folders go to TakeSettings, and
// everything else goes into one OpenEvent.
void IOpen(const std::string& path, int32_t screenWidth, int32_t screenHeight, int32_t flags,
           int32_t backgroundColor, int32_t textColor, int32_t view1, int32_t view2, int32_t view3,
           int32_t view4, int32_t view5, int32_t locale, int32_t landscape, const std::string& tempFolder,
           const std::string& bookmarkFolder, int32_t modifyOnOpen, int32_t documentValue,
           int32_t coverImageIndex, const std::string& coverImagePath, const std::string& secondPath,
           const std::string& startPageName) {
    TakeSettings(locale, tempFolder, bookmarkFolder);
    // Both colours pass through changeBGRColor before they enter the event, so the receiver must
    // not convert them again. Only the low 16 bits of flags are kept. The five view values fill
    // viewSettings by position, so view1 is element 0, the element that the pre-load channel sets
    // by itself.
    Post(EventCode::open, OpenEvent{
                              .path = path,
                              .flags = static_cast<uint16_t>(flags),
                              .backgroundColor = changeBGRColor(backgroundColor),
                              .textColor = changeBGRColor(textColor),
                              .viewSettings = {view1, view2, view3, view4, view5},
                              .screenWidth = screenWidth,
                              .screenHeight = screenHeight,
                              .landscape = landscape,
                              .modifyOnOpen = modifyOnOpen != 0,
                              .documentValue = documentValue,
                              .coverImageIndex = coverImageIndex,
                              .coverImagePath = coverImagePath,
                              .secondPath = secondPath,
                              .startPageName = startPageName,
                          });
}

// Takes the same settings as IOpen, but posts a smaller event: it has no colours, view values or
// cover image, and slideOption takes their place.
void INewDocument(const std::string& path, int32_t screenWidth, int32_t screenHeight, int32_t flags,
                  int32_t slideOption, int32_t locale, int32_t landscape, const std::string& tempFolder,
                  const std::string& bookmarkFolder) {
    TakeSettings(locale, tempFolder, bookmarkFolder);
    // The fields are named in the order in which the struct declares them, as C++ demands, and not
    // in the order of the parameters.
    Post(EventCode::newDocument, NewDocumentEvent{
                                     .path = path,
                                     .flags = static_cast<uint16_t>(flags),
                                     .slideOption = slideOption,
                                     .screenWidth = screenWidth,
                                     .screenHeight = screenHeight,
                                     .landscape = landscape,
                                 });
}

void ISaveDocument(const std::string& path) {
    // isTemporary is not named here and so keeps its default, which is all that separates this
    // save from the temporary one below.
    Post(EventCode::save, SaveEvent{.path = path, .keepFiles = true});
}
void ISaveDocumentTemp(const std::string& path) {
    Post(EventCode::save, SaveEvent{.path = path, .keepFiles = true, .isTemporary = true});
}

// These channels use their own engine only while they work on a file. Otherwise the running engine is that of
// the app, which they must not suspend.
template <Dispatcher channel>
void SuspendNoteFileWork(int32_t suspend) {
    // When no container operation is running the call is dropped and nothing is remembered, so a
    // request that comes too early has no effect on work that starts later.
    if (Globals().containerOperation) Suspend<channel>(suspend);
}

}  // namespace

// Ties each name that the app calls to the function behind it. Requests without data need no
// function of their own and use PostPlain with their event code.
void AddLifeCycleNatives(NativeTable& natives) {
    natives.add<IInitialize>("IInitialize");
    natives.add<Finalise<BEventProcess>>("IFinalize");
    natives.add<IOpen>("IOpen");
    natives.add<OpenWithPassword<BEventProcess>>("IOpenEx");
    natives.add<INewDocument>("INewDocument");
    natives.add<ISaveDocument>("ISaveDocument");
    natives.add<ISaveDocumentTemp>("ISaveDocumentTemp");
    natives.add<PostPlain<EventCode::close>>("IClose");
    natives.add<PostPlain<EventCode::cancel>>("ICancel");
    natives.add<PostPlain<EventCode::redraw>>("IReDraw");
    natives.add<PostPlain<EventCode::timer>>("ITimer");
    natives.add<Suspend<BEventProcess>>("IThreadSuspend");
    // Both note file channels go through the guarded version, whereas IThreadSuspend above reaches
    // the main channel without that condition.
    natives.add<SuspendNoteFileWork<BPreviewEventProcess>>("IPreviewThreadSuspend");
    natives.add<SuspendNoteFileWork<BTVKImageEventProcess>>("ITVKThreadSuspend");
}

}  // namespace kx
