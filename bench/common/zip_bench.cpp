/*
 * Times the engine's ZIP writer and reader against plain zlib calls on the same 8,000,000 bytes in
 * memory. The writing benchmark packs anew in each run, while the reading one prepares both packed
 * forms first and times only the unpacking.
 */
#include <zlib.h>

#include <random>

#include "bench/ratio.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/common/zip/zip_writer.h"

namespace kx {
namespace {

// Half like the XML of a document, half like a picture.
std::vector<uint8_t> SampleData() {
    // The fixed seed gives both benchmarks the same data.
    std::mt19937 random(1);
    std::string text;
    while (text.size() < 4000000)
        text += "<w:r><w:t>word " + std::to_string(random() % 1000) + "</w:t></w:r>";
    std::vector<uint8_t> data(text.begin(), text.end());
    while (data.size() < 8000000) data.push_back(static_cast<uint8_t>(random()));
    return data;
}

// At most 1.2, both.
void ZipAgainstZlib(benchmark::State& state) {
    // Random bytes do not shrink and deflate adds a little to them, so the target is larger than
    // the source.
    std::vector<uint8_t> data = SampleData(), packed(data.size() + 100000);
    CompareTimes(
        state,
        [&] {
            CMemStream archive, source(data);
            ZipWriter writer(archive);
            writer.add("a", source);
            writer.finish();
        },
        [&] {
            // zlib takes the room in the buffer through size and returns the packed length in it,
            // so it is set again for each run.
            uLongf size = packed.size();
            compress2(packed.data(), &size, data.data(), data.size(), 8);
        });
}
BENCHMARK(ZipAgainstZlib)->UseManualTime();

void UnzipAgainstZlib(benchmark::State& state) {
    std::vector<uint8_t> data = SampleData(), packed(data.size() + 100000), unpacked(data.size());
    uLongf packedSize = packed.size();
    compress2(packed.data(), &packedSize, data.data(), data.size(), 8);
    CMemStream archive, source(data);
    ZipWriter writer(archive);
    writer.add("a", source);
    // A ZIP archive ends with its directory, which the reader needs to list the items.
    writer.finish();
    CompareTimes(
        state,
        [&] {
            ZipReader reader(Borrowed(archive));
            // Each run also pays for opening the archive and finding its only item.
            reader.open(reader.items()[0])->readExactly(unpacked.data(), unpacked.size());
        },
        [&] {
            uLongf size = unpacked.size();
            uncompress(unpacked.data(), &size, packed.data(), packedSize);
        });
}
BENCHMARK(UnzipAgainstZlib)->UseManualTime();

}  // namespace
}  // namespace kx
