/*
 * Collects the parts of a package in one temporary file and then packs them into a zip archive.
 * Each part remembers which ranges of that shared file are its own. Packing reads the parts back
 * in the order in which they were opened, so their contents must be complete by then.
 */
#include "engine/common/zip/package_writer.h"

#include <algorithm>
#include <ctime>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/task/progress.h"
#include "engine/common/text/wide_text.h"
#include "engine/common/zip/zip_writer.h"

namespace kx {

// A part in the common store. Parts may be written in turns, so each one is a list of pieces. Reading begins
// at the part's start, after it has been written.
class PackageWriter::WrittenPart : public CStream {
public:
    explicit WrittenPart(CFile& store) : m_store(store) {}

    void write(const void* data, size_t count) override {
        m_store.seekToEnd();
        size_t start = m_store.tell();
        m_store.write(data, count);
        // A new piece begins when another part has written since. If A writes 10 bytes, B 5 and A
        // 3, A has the pieces {0, 10} and {15, 3}.
        if (m_pieces.empty() || m_pieces.back().start + m_pieces.back().size != start)
            m_pieces.push_back({start, 0});
        m_pieces.back().size += count;
        m_size += count;
    }

    // Returns at most the rest of one piece, and 0 at the end. With the pieces {0, 10} and {15,
    // 3}, position 12 skips the first and reads from 17 in the store.
    size_t read(void* buffer, size_t count) override {
        size_t before = m_position;
        for (const Piece& piece : m_pieces) {
            if (before >= piece.size) {
                before -= piece.size;
                continue;
            }
            m_store.seek(piece.start + before);
            count = m_store.read(buffer, std::min(count, piece.size - before));
            m_position += count;
            return count;
        }
        return 0;
    }

    void seek(size_t position) override {
        if (position > m_size) throw DamagedData("offset beyond the part");
        m_position = position;
    }
    size_t tell() const override { return m_position; }
    size_t getSize() override { return m_size; }

private:
    struct Piece {
        size_t start;
        size_t size;
    };

    CFile& m_store;
    std::vector<Piece> m_pieces;
    size_t m_size = 0;
    size_t m_position = 0;  // of reading
};

// Defined here because the unique_ptr in Part needs the complete WrittenPart to delete it.
PackageWriter::PackageWriter() = default;
PackageWriter::~PackageWriter() = default;

CStream& PackageWriter::openPart(const std::string& name) {
    if (!m_store.isOpen()) m_store = CFile::temporary();
    // The pointer keeps the returned stream in place when m_parts grows.
    m_parts.push_back({name, std::make_unique<WrittenPart>(m_store)});
    return *m_parts.back().written;
}

bool PackageWriter::hasPart(std::string_view name) const {
    return std::ranges::any_of(m_parts, [&](const Part& part) { return StrCaseCmp(part.name, name) == 0; });
}

void PackageWriter::commit(const Utf8Text& target, const std::string& password) {
    FileReplacement package(target);
    // If this throws, the replacement is not committed.
    write(package.file(), password);
    package.commit();
}

void PackageWriter::write(CStream& output, const std::string& password) {
    constexpr int32_t kProgressSteps = 20;  // of a save, for packing
    ZipWriter archive(output, password);
    for (const Part& part : m_parts) {
        // The loop runs only when there are parts, so the divisor is not zero.
        AdvanceProgress(kProgressSteps / static_cast<int32_t>(m_parts.size()));
        archive.add(part.name, *part.written, std::time(nullptr));
    }
    archive.finish();
}

}  // namespace kx
