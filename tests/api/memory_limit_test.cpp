// Small files that make the engine's containers grow without end cost that file only.

#include <gmock/gmock.h>

#include <filesystem>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform.h"
#include "engine/viewer/open/pdf_to_note.h"
#include "tests/api/engine_fixture.h"
#include "tests/ooxml/package_builder.h"
#include "tests/support/independent.h"
#include "tests/support/pdf_builder.h"

namespace kx {
namespace {

// Each "#" becomes the number of the repetition.
std::string Repeated(const std::string& element, int count) {
    // Only the first # of an element is replaced, and an element without one is repeated as it
    // stands: name# repeated twice gives name0 and name1 inside the root.
    const size_t place = element.find('#');
    std::string xml = "<Root>";
    for (int i = 0; i < count; ++i) {
        xml += place == element.npos ? element : std::string(element).replace(place, 1, std::to_string(i));
    }
    return xml + "</Root>";
}

class MemoryLimitTest : public EngineTest {
protected:
    MemoryLimitTest() {
        // The size is set before the engine starts. The PDF test below finalises the engine before
        // it sets another.
        impNativeSetHeapSize(8);
        start();
        listener = [this](const ResultRecord& result) {
            if (result.code == ResultCode::terminated) outcome = "terminated";
            if (result.code == ResultCode::loadComplete) outcome = "opened";
            if (result.code == ResultCode::loadFailed)
                outcome = std::to_string(result.data.as<LoadResult>().error);
        };
    }

    // The package is built from inside the opening, so that running out of memory there becomes
    // the answer for this file. The hook holds the archive by reference, hence the opening is run
    // to its end before the return. The old outcome is cleared first, so an opening without an
    // answer gives an empty string and not the previous result.
    std::string openPackage(const Parts& parts) {
        const std::string archive = BuildPackage(parts);
        document.whileOpening = [&] { OpcPackage(std::make_shared<CMemStream>(BytesOf(archive))); };
        outcome.clear();
        open();
        tickUntilIdle();
        return outcome;
    }

    std::string outcome;
};

TEST_F(MemoryLimitTest, TheFileFailsAndTheNextOneOpens) {
    // 12000 repetitions of these 2000 characters make 24 million characters of content types. The
    // other two cases grow by the number of their elements instead.
    const std::string kTypes = "[Content_Types].xml", kLinks = "_rels/.rels", kLong(2000, 'x');
    const struct {
        const char* grows;
        Parts parts;
    } cases[] = {
        {"a list and a map", {{kTypes, "<Types/>"}, {kLinks, Repeated("<Relationship/>", 300000)}}},
        {"strings",
         {{kTypes, Repeated("<Override ContentType='" + kLong + "'/>", 12000)}, {kLinks, Links("")}}},
        {"the parser's names", {{kTypes, Repeated("<name#/>", 400000)}, {kLinks, Links("")}}},
    };
    // A thirtieth of the first case's elements. It opens only if the failed file before it has
    // given its memory back.
    const Parts modest = {{kTypes, "<Types/>"}, {kLinks, Repeated("<Relationship/>", 10000)}};
    for (const auto& c : cases) {
        EXPECT_THAT(openPackage(c.parts), testing::AnyOf("-1", "terminated")) << c.grows;
        EXPECT_EQ(openPackage(modest), "opened") << "after " << c.grows;
    }
}

TEST_F(MemoryLimitTest, APdfPageThatIsTooLargeForItsFullResolutionStillGetsIntoTheNote) {
    SetDocumentDriver(nullptr);
    // The constructor has already started the engine with the small heap, so that one has to end
    // before the larger size is set.
    send(EventCode::finalise, FinaliseEvent{true});
    impNativeSetHeapSize(64);
    start();
    const TestFolder folder;
    pdf::PdfBuilder plan;
    plan.addPage({"0 0 1 rg 0 0 3000 3000 re f", "", "", 3000, 3000});
    WriteTestFile(folder / "plan.pdf", plan.bytes());
    open((folder / "plan.pdf").c_str());
    tickUntilIdle();
    ASSERT_EQ(outcome, "opened");
    Globals().document.secondPath = folder / "plan.tvk";
    EXPECT_TRUE(MakePdfPagePreviews(record));
    EXPECT_TRUE(std::filesystem::exists(folder / "plan.tvk"));
}

TEST_F(MemoryLimitTest, ObjectsMakeCachesGiveWayButAreNotCrowdedOutByThem) {
    const std::string archive = BuildPackage(
        {{"[Content_Types].xml", "<Types/>"}, {"_rels/.rels", Repeated("<Relationship/>", 10000)}});
    const auto openArchive = [&] {
        return std::make_unique<OpcPackage>(std::make_shared<CMemStream>(BytesOf(archive)));
    };

    const size_t freeBefore = EngineHeapFreeBytes();
    auto package = openArchive();
    EXPECT_LT(EngineHeapFreeBytes(), freeBefore - (1 << 20));
    package.reset();
    EXPECT_NEAR(EngineHeapFreeBytes(), freeBefore, 4096);

    // The package took more than 1 MiB above, so the 256 KiB left here cannot hold it. The block
    // has to stay alive while the package is opened again.
    const HeapBlock cache = HeapBlock::uninitialised(EngineHeapFreeBytes() - (256 << 10));
    ASSERT_TRUE(cache);
    package = openArchive();
    EXPECT_EQ(EngineHeapFreeBytes(), 0u);
    // With nothing free, a large block is refused while a small one is still granted.
    EXPECT_FALSE(HeapBlock::uninitialised(kLargeRequest));
    EXPECT_TRUE(HeapBlock::uninitialised(100));
}

}  // namespace
}  // namespace kx
