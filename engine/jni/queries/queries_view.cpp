// The viewer's configuration and properties, the screen, and the fonts.

#include <bit>

#include "engine/api/exports/editor_queries.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/screen_change.h"
#include "engine/common/screen.h"
#include "engine/jni/events/post.h"
#include "engine/jni/records/view_records.h"
#include "engine/viewer/view/page_rects.h"

namespace kx {
namespace {

VxConfigRecord Config() {
    VxConfigRecord config;
    VxGetConfig(&config);
    return config;
}

// All properties are 0 before the engine is initialised, and those without a Java field always.
ViewerProperties NoProperties() {
    return std::bit_cast<ViewerProperties>(std::array<std::byte, sizeof(ViewerProperties)>{});
}

ViewerProperties Properties() {
    ViewerProperties properties = NoProperties();
    VxGetViewerProperties(&properties);
    return properties;
}

void ISetProperties(Record<ViewerProperties> record) {
    if (!record) return;
    const ViewerProperties properties = record.read(NoProperties());
    VxSetViewerProperties(&properties);
}

void ISetViewMode(int32_t mode) {
    using enum EventCode;
    // If the page is rotated by a quarter turn, fitting the screen's width means fitting the height of the
    // page.
    const EventCode fitScreenWidth = mode == 1 && IsOnItsSide(Config().rotation) ? fitHeight : fitWidth;
    const auto code = Select(mode, {toggleTextFit, fitScreenWidth, fitHeight, actualSize, fitPage,
                                    togglePageBitmap, toggleTextFit, pageAnimation});
    Post(code.value_or(toggleTextFit));
}

void IPivotScreen(int32_t landscape, int32_t width, int32_t height) {
    if (!IsScreenSize(width, height)) return;
    PictureResult view = VxPivotScreen(landscape, width, height, BEventProcess);
    // The app expects the calls for its bitmap even if there is nothing to draw.
    if (!view.pixels) view = {.width = width, .height = height};
    BEventProcess({.event = kNoEvent, .code = ResultCode::drawn, .data = view});
}

template <auto names>
int32_t CountOf() {
    return static_cast<int32_t>(names().size());
}

}  // namespace

void AddViewQueries(NativeTable& natives) {
    natives.add<Fill<Config>>("IGetConfig");
    natives.add("IPreGetTotalPageCount", [] { return Config().pageCount; });
    natives.add<Fill<Properties>>("IGetProperties");
    natives.add<ISetProperties>("ISetProperties");
    natives.add<Fill<VxGetScreenPos>>("IGetScreenPos");
    natives.add<Fill<VxGetInvalidRect_Editor>>("IGetInvalidRect");
    natives.add<ISetViewMode>("ISetViewMode");
    natives.add<IPivotScreen>("IPivotScreen");
    natives.add<VxIsImportFuntionMemory>("ITavloCheckMemory");

    natives.add<CountOf<VxGetSystemFontName_Editor>>("IGetSystemFontCount");
    natives.add<VxGetSystemFontName_Editor>("IGetSystemFontNames");
    natives.add<CountOf<VxGetUseFontName_Editor>>("IGetUseFontCount");
    natives.add<VxGetUseFontName_Editor>("IGetUseFontNames");
}

}  // namespace kx
