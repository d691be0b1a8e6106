// Lets libFuzzer change what lies in a container, a zip archive or a compound file: random bytes in the file
// itself would mostly break the container. A target includes this for its mutator, and gets whole files.
//
// XML is changed by attributes and elements as well, so that most of it gets past the parser.
#pragma once

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "engine/common/errors.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/common/zip/zip_writer.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"

// Supplied by libFuzzer: changes the bytes in place and returns their new size, which is at most
// maxSize.
extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t maxSize);

namespace kx::mutation {

using Random = std::minstd_rand;

inline std::shared_ptr<CMemStream> StreamOf(std::string_view bytes) {
    auto stream = std::make_shared<CMemStream>();
    stream->write(bytes.data(), bytes.size());
    stream->seek(0);
    return stream;
}

inline std::string TextOf(CStream& stream) {
    const HeapBlock bytes = stream.readRest();
    return {bytes.data(), bytes.data() + bytes.size()};
}

// The part is first made 64 bytes longer to give the mutation room to grow, then cut to the size
// it returns. A part of 100 bytes can end with up to 164.
inline void ChangeBytes(std::string& part) {
    constexpr size_t kGrowth = 64;
    const size_t size = part.size();
    part.resize(size + kGrowth);
    part.resize(LLVMFuzzerMutate(reinterpret_cast<uint8_t*>(part.data()), size, part.size()));
}

// ---- XML

inline size_t PlaceOf(const std::string& xml, const char* mark, Random& random) {
    // The search starts at a random place and, if nothing follows there, again from the beginning;
    // npos means that the mark is nowhere. The text must not be empty because of the modulo.
    const size_t found = xml.find(mark, random() % xml.size());
    return found == xml.npos ? xml.find(mark) : found;
}

inline void ChangeAttribute(std::string& xml, Random& random) {
    static const char* const kValues[] = {
        "", "0", "1", "-1", "9", "255", "@1", "65536", "2147483647", "-2147483648", "1e30pt", "99999999999"};
    // Without a closing quote the length runs past the end of the text, and replace and substr
    // then stop at the end.
    const auto valueAt = [&](size_t start) { return std::pair(start, xml.find('"', start) - start); };
    const size_t target = PlaceOf(xml, "=\"", random);
    if (target == xml.npos) return ChangeBytes(xml);
    const auto [start, length] = valueAt(target + 2);
    std::string value = kValues[random() % std::size(kValues)];
    if (random() % 2) {
        const auto [other, size] = valueAt(PlaceOf(xml, "=\"", random) + 2);
        value = xml.substr(other, size);
    }
    xml.replace(start, length, value);
}

// The element that begins here, with all that it holds; nothing for an end tag.
inline std::string_view ElementAt(std::string_view xml, size_t start) {
    if (start + 1 >= xml.size() || xml[start + 1] == '/' || xml[start + 1] == '?') return {};
    int depth = 0;
    // Counts open elements until the first one is closed. In <a><b/></a> the depth goes to 1,
    // stays there at <b/> and falls to 0 at </a>, so all 11 characters are returned. An element
    // that is never closed gives nothing.
    for (size_t at = start; at != xml.npos; at = xml.find('<', at + 1)) {
        const size_t end = xml.find('>', at);
        if (end == xml.npos) break;
        if (xml[at + 1] == '/')
            --depth;
        else if (xml[end - 1] != '/')
            ++depth;
        if (depth <= 0) return xml.substr(start, end + 1 - start);
    }
    return {};
}

// Takes an element away, doubles it, or puts it elsewhere.
inline void MoveElement(std::string& xml, Random& random) {
    const size_t start = PlaceOf(xml, "<", random);
    // A copy, because the view that ElementAt returns points into the text that is changed below.
    const std::string element(start == xml.npos ? "" : ElementAt(xml, start));
    if (element.empty()) return ChangeBytes(xml);
    // One case in three erases the element. Otherwise the original stays and a copy goes in, right
    // before it or before a tag found at random.
    if (random() % 3 == 0)
        xml.erase(start, element.size());
    else
        xml.insert(random() % 2 ? start : PlaceOf(xml, "<", random), element);
}

inline void ChangePart(std::string& part, Random& random) {
    if (part.starts_with('<') || part.starts_with("\xEF\xBB\xBF<")) {
        // One to three changes, ending early if the part becomes empty, since PlaceOf cannot
        // search an empty text.
        for (size_t changes = 1 + random() % 3; changes-- > 0 && !part.empty();) {
            const size_t kind = random() % 8;
            kind < 4   ? ChangeAttribute(part, random)
            : kind < 7 ? MoveElement(part, random)
                       : ChangeBytes(part);
        }
    } else {
        ChangeBytes(part);
    }
}

// ---- Containers

inline void ChangePackage(std::span<const uint8_t> file, CStream& output, Random& random) {
    const ZipReader archive(std::make_shared<CMemStream>(file));
    if (archive.items().empty()) throw DamagedData("an empty archive");
    size_t left = random() % archive.items().size();
    ZipWriter writer(output);
    for (const ZipItem& item : archive.items()) {
        std::string part = TextOf(*archive.open(item));
        // Counts down to the chosen item: starting from 2, the third is changed. After that the
        // unsigned counter wraps round to a huge value and does not come back to 0.
        if (left-- == 0) ChangePart(part, random);
        writer.add(item.name, *StreamOf(part));
    }
    writer.finish();
}

inline void ChangeCompound(std::span<const uint8_t> file, CStream& output, Random& random) {
    const CompoundFile source(std::make_shared<CMemStream>(file));
    // For each entry of the source, its number in the new file. Numbers can differ because lost
    // entries are left out.
    std::vector<size_t> streams, places(source.entries().size());
    for (size_t i = 0; i < source.entries().size(); ++i)
        if (source.entries()[i].kind == CompoundDirEntry::Kind::stream) streams.push_back(i);
    if (streams.empty()) throw DamagedData("an empty compound file");
    const size_t changed = streams[random() % streams.size()];
    CompoundFileWriter writer;
    for (size_t i = 0; i < places.size(); ++i) {
        CompoundDirEntry entry = source.entries()[i];
        if (entry.storage == CompoundDirEntry::kLost) continue;
        // The storage that holds the entry is named by number and must be translated. This relies
        // on a storage standing before its contents; entry 0 is the root and has none.
        if (i > 0) entry.storage = places[entry.storage];
        std::shared_ptr<CStream> data;
        if (entry.kind == CompoundDirEntry::Kind::stream) {
            std::string bytes = TextOf(*source.open(entry));
            if (i == changed) ChangeBytes(bytes);
            data = StreamOf(bytes);
        }
        places[i] = writer.addEntry(entry, std::move(data));
    }
    writer.write(output);
}

}  // namespace kx::mutation

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t maxSize, unsigned seed) {
    using namespace kx;
    const std::span file(data, size);
    mutation::Random random(seed);
    CMemStream changed;
    try {
        if (size > 2 && data[0] == 'P' && data[1] == 'K')
            mutation::ChangePackage(file, changed, random);
        else if (IsCompoundSignature(file.first(std::min<size_t>(size, 8))) && size > 8)
            mutation::ChangeCompound(file, changed, random);
    } catch (const EngineError&) {
        // Drops what was written before the error, so that the size of 0 leads to the plain
        // mutation below.
        changed = CMemStream();
    }
    // Also taken by input that is no container, such as parts given as text. A result above
    // maxSize would not fit into the buffer of the caller.
    if (changed.getSize() == 0 || changed.getSize() > maxSize) return LLVMFuzzerMutate(data, size, maxSize);
    std::ranges::copy(changed.getBuffer(), data);
    return changed.getSize();
}
