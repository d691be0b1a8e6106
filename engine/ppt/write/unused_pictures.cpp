/*
 * Works out which byte ranges of the picture stream belong only to unused entries, and wraps the
 * stream in one that overwrites those ranges with zeros in the caller's buffer after each read.
 * The source itself is not modified. Position and size are those of the source, so moving one
 * moves the other.
 */
#include "engine/ppt/write/unused_pictures.h"

#include <algorithm>
#include <map>

#include "engine/common/stream/stream.h"

namespace kx::ppt {

namespace {

// Reads as zeros where something was taken out.
class BlankedStream final : public CStream {
public:
    BlankedStream(std::shared_ptr<CStream> source, std::map<size_t, size_t> blanks)
        : m_source(std::move(source)), m_blanks(std::move(blanks)) {}

    size_t read(void* buffer, size_t count) override {
        // The position must be taken before the read, which moves it. Ranges exclude their ends:
        // if 100 to 200 is blanked and 50 bytes are read at 80, bytes 20 to 49 of the buffer
        // become zero. Using `done` rather than `count` leaves the buffer alone behind the end of
        // the stream.
        const size_t start = tell(), done = m_source->read(buffer, count);
        for (const auto& [from, to] : m_blanks) {
            const size_t first = std::max(from, start), last = std::min(to, start + done);
            if (first < last)
                std::fill_n(static_cast<uint8_t*>(buffer) + (first - start), last - first, uint8_t{0});
        }
        return done;
    }
    void seek(size_t position) override { m_source->seek(position); }
    size_t tell() const override { return m_source->tell(); }
    size_t getSize() override { return m_source->getSize(); }

private:
    std::shared_ptr<CStream> m_source;
    std::map<size_t, size_t> m_blanks;  // ends by their starts
};

}  // namespace

std::shared_ptr<CStream> withoutUnusedPictures(std::shared_ptr<CStream> pictures,
                                               std::span<const art::CBlipEntry> entries,
                                               const std::set<uint32_t>& used) {
    std::map<size_t, size_t> blanks, kept;
    // Numbers in `used` start at 1, hence the shift for the entry.
    for (uint32_t index = 1; index <= entries.size(); ++index) {
        const art::CBlipEntry& entry = entries[index - 1];
        // Embedded pictures are not looked up in this stream, and an entry no longer than its
        // header has nothing to blank.
        if (!entry.embedded.empty() || entry.size <= art::RecordHeader::kSize) continue;
        // Its header stays, for readers that go from one to the next.
        const size_t start = entry.foDelay, end = start + entry.size;
        // A used picture is protected with its header. Where several used entries start at the
        // same place, the longest one counts.
        if (used.contains(index))
            kept[start] = std::max(kept[start], end);
        else
            blanks[start + art::RecordHeader::kSize] = end;
    }
    // A blank that touches a kept range is dropped whole and not trimmed. Ranges that merely
    // adjoin do not overlap: 100 to 200 may be blanked beside a picture that starts at 200.
    std::erase_if(blanks, [&](const auto& blank) {
        return std::ranges::any_of(kept, [&](const auto& other) {
            return other.first < blank.second && blank.first < other.second;
        });
    });
    if (!pictures || blanks.empty()) return pictures;
    return std::make_shared<BlankedStream>(std::move(pictures), std::move(blanks));
}

}  // namespace kx::ppt
