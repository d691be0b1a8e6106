// A long presentation costs no more to begin than a short one, and no more memory than the slides that are
// kept.
#include <filesystem>

#include "bench/ratio.h"
#include "engine/api/protocol/events_view.h"
#include "engine/common/heap.h"
#include "engine/xwp/model/slide_source.h"
#include "tests/ppt/ppt_deck.h"
#include "tests/ppt/presenter.h"

namespace kx::ppt {
namespace {

class DeckFile {
public:
    explicit DeckFile(int slides)
        : path(std::filesystem::temp_directory_path() /
               ("kx_slides_bench_" + std::to_string(slides) + ".ppt")) {
        deck::NumberedDeck(slides).streams().writer().commit(path);
    }
    ~DeckFile() { std::filesystem::remove(path); }

    const std::string path;
};

void ShowFirstSlide(const DeckFile& file) {
    bool isShown = false;
    Presenter::listener = [&](const ResultRecord& result) { isShown |= result.code == ResultCode::drawn; };
    Presenter::post(EventCode::open, OpenEvent{.path = file.path});
    while (!isShown) Presenter::post(EventCode::timer);
    Presenter::listener = nullptr;
}

void FirstSlideOf200AgainstFirstOf10(benchmark::State& state) {
    const Presenter app;
    const DeckFile longDeck(200), shortDeck(10);
    CompareTimes(
        state, [&] { ShowFirstSlide(longDeck); }, [&] { ShowFirstSlide(shortDeck); });
}
BENCHMARK(FirstSlideOf200AgainstFirstOf10)->UseManualTime();

// What the slides have added to the memory at the last one, as a multiple of that when the window was first
// full.
void MemoryThrough200Slides(benchmark::State& state) {
    const Presenter app;
    const DeckFile file(200);
    for (auto _ : state) {
        ShowFirstSlide(file);
        const auto freeBytes = [] { return static_cast<double>(EngineHeapFreeBytes()); };
        const double atFirst = freeBytes();
        double withWindow = 0;
        for (int32_t slide = 1; slide <= 200; ++slide) {
            Presenter::send(EventCode::goToPage, NumberEvent{slide});
            if (slide == SlideWindow::kReadSlides) withWindow = freeBytes();
        }
        state.counters["ratio"] = (atFirst - freeBytes()) / (atFirst - withWindow);
    }
}
BENCHMARK(MemoryThrough200Slides)->Iterations(1);

}  // namespace
}  // namespace kx::ppt
