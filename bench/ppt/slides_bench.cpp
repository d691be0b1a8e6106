// A long presentation costs no more to begin than a short one, and no more memory than the slides that are
// kept.
#include <filesystem>

#include "bench/ratio.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/common/memory/heap.h"
#include "engine/common/stream/file.h"
#include "engine/xwp/model/slide_source.h"
#include "tests/ppt/ppt_deck.h"
#include "tests/ppt/presenter.h"
#include "tests/pptx/pptx_deck.h"

namespace kx::ppt {
namespace {

// A presentation on disk for as long as the object lives: the constructor writes it and the
// destructor deletes it. The name contains the number of slides and the ending, so decks of 200
// and of 10 can exist side by side.
class DeckFile {
public:
    DeckFile(int slides, const std::string& ending)
        : path(std::filesystem::temp_directory_path() /
               ("kx_slides_bench_" + std::to_string(slides) + ending)) {
        if (ending == ".ppt") {
            deck::NumberedDeck(slides).streams().writer().commit(path);
            return;
        }
        using namespace pptx;
        DeckParts parts = {{"theme1", Theme("FF0000")},
                           {"slideMaster1", Tree(Sp("type='title'", Xfrm(700, 400, 13000, 1800), ""))},
                           {"slideLayout1", Tree(Sp("type='title'", "", ""))}};
        // Slides are numbered from 1 and each has its own number as its title.
        for (int slide = 1; slide <= slides; ++slide)
            parts["slide" + std::to_string(slide)] =
                Tree(Sp("type='title'", "", Para(std::to_string(slide))));
        const std::shared_ptr<CStream> archive = BuildDeck(parts);
        // The copy has to begin at the first byte, wherever building the archive left the
        // position.
        archive->seek(0);
        CFile file(path, FileMode::create);
        file.copyFrom(*archive, archive->getSize());
        // Closed here so that the file is complete before it is opened as a presentation.
        file.close();
    }
    ~DeckFile() { std::filesystem::remove(path); }

    const std::string path;
};

void ShowFirstSlide(const DeckFile& file) {
    bool isShown = false;
    // Set before the open event, so that a slide drawn during the opening is noticed as well.
    // Later results cannot clear the flag.
    Presenter::listener = [&](const ResultRecord& result) { isShown |= result.code == ResultCode::drawn; };
    Presenter::post(EventCode::open, OpenEvent{.path = file.path});
    while (!isShown) Presenter::post(EventCode::timer);
    // The listener refers to the local isShown and must not outlive this call.
    Presenter::listener = nullptr;
}

void FirstSlideOf200AgainstFirstOf10(benchmark::State& state, const char* ending) {
    const Presenter app;
    const DeckFile longDeck(200, ending), shortDeck(10, ending);
    CompareTimes(
        state, [&] { ShowFirstSlide(longDeck); }, [&] { ShowFirstSlide(shortDeck); });
}
BENCHMARK_CAPTURE(FirstSlideOf200AgainstFirstOf10, ppt, ".ppt")->UseManualTime();
BENCHMARK_CAPTURE(FirstSlideOf200AgainstFirstOf10, pptx, ".pptx")->UseManualTime();

// What the slides have added to the memory at the last one, as a multiple of that when the window was first
// full.
void MemoryThrough200Slides(benchmark::State& state, const char* ending) {
    const Presenter app;
    const DeckFile file(200, ending);
    for (auto _ : state) {
        ShowFirstSlide(file);
        const auto freeBytes = [] { return static_cast<double>(EngineHeapFreeBytes()); };
        // Taken with the first slide already shown, so the cost of opening the file is left out.
        const double atFirst = freeBytes();
        double withWindow = 0;
        for (int32_t slide = 1; slide <= 200; ++slide) {
            Presenter::send(EventCode::goToPage, NumberEvent{slide});
            // SlideWindow::kReadSlides has to lie between 1 and 200, or this is never taken and
            // withWindow stays 0.
            if (slide == SlideWindow::kReadSlides) withWindow = freeBytes();
        }
        // Memory in use is the drop in free bytes. If 100 MB are free at first, 90 with the window
        // full and 88 at the end, the ratio is 12 / 10 = 1.2. A value near 1 means that slides
        // passed by leave little behind.
        state.counters["ratio"] = (atFirst - freeBytes()) / (atFirst - withWindow);
    }
}
BENCHMARK_CAPTURE(MemoryThrough200Slides, ppt, ".ppt")->Iterations(1);
BENCHMARK_CAPTURE(MemoryThrough200Slides, pptx, ".pptx")->Iterations(1);

}  // namespace
}  // namespace kx::ppt
