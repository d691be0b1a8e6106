// Saving a note with 20 photos against zipping the same files, and the first page of a note of 200 pages
// against that of one of 2. Both ratios should stay below 1.5.

#include <filesystem>

#include "bench/ratio.h"
#include "engine/common/platform.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/object/insert_objects.h"
#include "tests/note/note_document.h"

namespace kx {
namespace {

std::string PathOf(const std::string& name) { return GetTempDirectory() + name; }

// Builds the body of a note with 30 lines on each page. The first 29 end their paragraph and the
// last ends in a break instead. Each line carries its own number and that of its page, so no two
// are the same.
std::string Pages(int count) {
    std::string body;
    for (int page = 0; page < count; ++page) {
        body += "<tv:page/>";
        for (int line = 0; line < 30; ++line) {
            body += "<tv:l><tv:r><tv:t>Line " + std::to_string(line) + " of page " + std::to_string(page) +
                    ": what somebody wrote down on that day, and did not want to lose.</tv:t>" +
                    (line == 29 ? "<tv:br/>" : "<tv:paraend/>") + "</tv:r></tv:l>";
        }
    }
    return body;
}

std::unique_ptr<CWpDocument> NoteOfPages(int count, const std::string& path) {
    BuildNote(path, {{"body", Pages(count)}});
    return OpenWhole(path);
}

// Grainy, as from a camera.
SharedBytes Photo(uint32_t seed) {
    EngineBitmap photo;
    photo.create(1600, 1200);
    for (int32_t y = 0; y < photo.height(); ++y) {
        for (int32_t x = 0; x < photo.width(); ++x) {
            seed = seed * 1664525 + 1013904223;
            // Tiles of 64 by 32 pixels: x / 64 reaches 24 and y / 32 reaches 37, which fit the
            // five bits of red and the six of green. The mask lets the noise flip only the two
            // lowest bits of red and blue and the three lowest of green.
            photo.pixels()->row16(y)[x] =
                static_cast<uint16_t>((x / 64 << 11 | y / 32 << 5) ^ (seed >> 16 & 0x18E3));
        }
    }
    return SharedBytes(photo.encodeToBuffer(kFormatJpeg));
}

void SaveTwentyPhotos(benchmark::State& state) {
    const std::string path = PathOf("photos.tvk");
    const auto note = NoteOfPages(10, path);
    for (int32_t i = 0; i < 20; ++i) {
        auto frame = XwpCreatePictureFrame(*note, note->m_ImagePool->addImage(Photo(i)));
        // Two photos go on each page, the second 6000 lower. For i = 7 that is page 4 and the
        // lower place, and i = 19 reaches page 10, the last one asked for.
        frame->setRect(VxRect(2000, 2000, 8000, 6500).offsetBy(0, i % 2 * 6000));
        insertFrame(*note, *note->m_Pages.getPage(1 + i / 2), std::move(frame));
    }
    // Saved once before the timing, so that the other side can be given exactly the files that
    // this note consists of.
    SaveAnew(*note, path);
    const auto files = ItemsOf(path);
    state.counters["MB"] = static_cast<double>(std::filesystem::file_size(path)) / 1e6;
    CompareTimes(
        state, [&] { SaveAnew(*note, path); },
        [&] {
            FileReplacement archive(PathOf("plain.zip"));
            ZipWriter zip(archive.file());
            for (const auto& [name, bytes] : files) {
                CMemStream file(std::span(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()));
                // The added ending hides the extension by which a photo would be known, so it is
                // deflated like the rest.
                zip.add(state.range(0) ? name + ".deflated" : name, file);
            }
            // The archive has to be complete before commit puts it in its place.
            zip.finish();
            archive.commit();
        });
}
// 1: the plain archive deflates every file, as zip programs do. 0: it only stores the photos, as we do.
BENCHMARK(SaveTwentyPhotos)->Arg(1)->Arg(0)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

// Each call of firstPageOf writes its note and returns the part to be timed. Both notes are
// therefore ready before CompareTimes starts, and a run only opens the file, loads up to the first
// page and draws it.
void FirstPageOfALongNote(benchmark::State& state) {
    const auto firstPageOf = [](int pages) {
        const std::string path = PathOf(std::to_string(pages) + ".tvk");
        SaveAnew(*NoteOfPages(pages, path), path);
        // The path is captured by value, because the local one is gone by the time the returned
        // function runs.
        return [path] {
            const auto note = DocumentOpenByType(path, DocumentType::note, "");
            loadMorePages(*note, 1);
            EngineBitmap bitmap;
            renderToBitmap(*note->m_Pages.getPage(1), 96, 100, bitmap);
        };
    };
    CompareTimes(state, firstPageOf(200), firstPageOf(2));
}
BENCHMARK(FirstPageOfALongNote)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(15);

}  // namespace
}  // namespace kx
