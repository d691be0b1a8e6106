/*
 * Checks that a resize of the screen either succeeds or leaves the view as it was, in two layout
 * modes. A limit on the engine's heap makes the first resize fail; size, zoom, rotation and
 * picture are then compared with those from before.
 */
#include "engine/viewer/view/view_buffers.h"

#include <gtest/gtest.h>

#include "engine/api/view/actions_view.h"
#include "engine/common/memory/heap.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "tests/viewer/fake_document.h"

namespace kx {
namespace {

TEST(ViewBuffers, AScreenForWhichMemoryIsShortChangesNothing) {
    for (const int32_t mode : {0, 1}) {
        FakeDocument document(12);
        EngineContext& context = document.context();
        context.zoom = 60;
        if (mode == 1) document.layout().setMode(1);
        document.settle();
        const auto before = document.picture();
        // At two bytes a pixel a screen of 4000 x 4000 needs 32 million bytes, nearly four times
        // this limit.
        SetEngineHeapLimit(8 << 20);
        EXPECT_FALSE(ResizeScreenAction(4000, 4000, 90));
        SetEngineHeapLimit(SIZE_MAX);
        EXPECT_EQ((std::array{GetScreenWidth(), GetScreenHeight()}), (std::array{120, 200}));
        EXPECT_EQ((std::array{context.zoom, context.rotation}), (std::array{60, 0}));
        EXPECT_EQ(document.picture(), before);
        EXPECT_TRUE(ResizeScreenAction(200, 120, 90));
        EXPECT_EQ(context.rotation, 90);
    }
}

}  // namespace
}  // namespace kx
