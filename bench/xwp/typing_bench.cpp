// Keystrokes in the middle of a document of 300 pages, from the app's request to the finished picture,
// against those in a document of 3.

#include <filesystem>
#include <fstream>

#include "bench/ratio.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/common/platform.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"

namespace kx {
namespace {

constexpr int kKeys = 200;

int pictures;
void Listen(const ResultRecord& result) { pictures += result.code == ResultCode::drawn; }
void Send(EventCode code, AnyRecord record = {}) { VxSetGUIEvent({code, std::move(record)}, Listen); }

// Sends 50 timer events after the request, to let the engine work off what it queued; whether a
// picture came is not looked at here.
void SendAndWait(EventCode code, AnyRecord record) {
    constexpr int kTicks = 50;
    Send(code, std::move(record));
    for (int tick = 0; tick < kTicks; ++tick) Send(EventCode::timer);
}

void OpenWithCaretInTheMiddle(const std::string& path, int32_t pages) {
    Send(EventCode::close);
    SendAndWait(EventCode::open, OpenEvent{.path = path});
    SendAndWait(EventCode::printLayout, ViewModeEvent{});
    CWpDocument& document = *GetOpenTextDocument();
    // Loading has to be complete before the pages are counted below.
    finishLoading(document);
    // The text goes in ten paragraphs at a time and the pages are counted in between, so the
    // document may end up with more than were asked for.
    std::u16string text;
    for (int i = 0; i < 10; ++i)
        text +=
            u"A paragraph has words of many lengths, which run on over more than one line of the page, "
            u"as those of a report do, and those of a letter as well.\n";
    while (document.m_Pages.getCount() < pages) insertText(document, text);
    // The middle is page (300 + 1) / 2 = 150 or (3 + 1) / 2 = 2. The space typed next is not
    // timed, so the first key after the caret's move is left out of the measurement.
    editTextAt(document, {document.m_Pages.getPage((pages + 1) / 2)->getFirstLine(), 0});
    SendAndWait(EventCode::insertCharacter, KeyEvent{.key = ' '});
}

// Leaves the text as it was.
void TypeAndDelete(benchmark::State& state) {
    constexpr uint16_t kBackspace = 8;
    // Drops the pictures counted while the document was prepared.
    pictures = 0;
    for (int key = 0; key < kKeys; key += 2) {
        Send(EventCode::insertCharacter, KeyEvent{.key = 'x'});
        Send(EventCode::deleteCharacter, KeyEvent{.key = kBackspace});
    }
    // Exactly one picture is due for each of the 200 keys, and it has to come within Send itself,
    // as no timer events follow; fewer or more fails the run.
    if (pictures != kKeys) state.SkipWithError("a key brought no picture");
}

void Keystroke(benchmark::State& state) {
    const std::string path = std::filesystem::temp_directory_path() / "kx_typing_bench.txt";
    // The temporary stream closes at the end of the statement, so the text is written before
    // anything opens the file.
    std::ofstream(path) << "The end.";
    impNativeSetHeapSize(512);
    Send(EventCode::initialise, InitialiseEvent{.screenWidth = 1080, .screenHeight = 1920});
    const auto type = [&] { TypeAndDelete(state); };
    CompareTimes(state, type, type, [&](bool isLarge) { OpenWithCaretInTheMiddle(path, isLarge ? 300 : 3); });
    Send(EventCode::finalise, FinaliseEvent{true});
    std::filesystem::remove(path);
}
BENCHMARK(Keystroke)->UseManualTime()->Iterations(5);

}  // namespace
}  // namespace kx
