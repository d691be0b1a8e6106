/*
 * Keeps the bytes of a picture either in memory or behind a Reader that fetches them again for
 * each read(). Data above kSmall goes to a shared temporary file, or is read again by the caller's
 * own reader. StoredPicture asks for the bytes when it decodes and does not hold on to what it
 * read.
 */
#include "engine/image/bitmap/stored_bytes.h"

#include <utility>

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/picture_source.h"

namespace kx {

namespace {

constexpr size_t kSmall = 1 << 16;

// All share one file, as a process may not have many open. It goes with the last of them.
std::shared_ptr<CFile> OpenOwnFile() {
    static std::weak_ptr<CFile> shared;
    std::shared_ptr<CFile> file = shared.lock();
    if (!file) shared = file = std::make_shared<CFile>(CFile::temporary());
    return file;
}

// Null when there is no room.
StoredBytes::Reader WriteToOwnFile(const SharedBytes& bytes) {
    try {
        const std::shared_ptr<CFile> file = OpenOwnFile();
        // Data is appended, so the places of earlier pictures stay valid.
        file->seekToEnd();
        const size_t start = file->tell();
        file->write(bytes.data(), bytes.size());
        return [file, start, size = bytes.size()] {
            // The readers share one file position, so each must seek before it reads.
            file->seek(start);
            return SharedBytes(file->readBlock(size));
        };
    } catch (const EngineError&) {
        NoteCaughtError("a picture stays in memory");
        return nullptr;
    }
}

class StoredPicture : public PictureSource {
public:
    explicit StoredPicture(StoredBytes bytes) : m_bytes(std::move(bytes)) {}

    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) override {
        return loadThroughCache(target, useCache, [&] {
            EngineBitmap encoded;
            return encoded.setSourceBuffer(getData()) && encoded.decodeSource(options, &target);
        });
    }
    SharedBytes getData() override { return m_bytes.read(); }

private:
    const StoredBytes m_bytes;
};

}  // namespace

// Copies of a StoredBytes share one of these, which is what makes them equal.
struct StoredBytes::Kept {
    SharedBytes inMemory;
    Reader reader;  // used without these
};

StoredBytes::StoredBytes(SharedBytes bytes) {
    if (!bytes) return;
    Reader reader = bytes.size() > kSmall ? WriteToOwnFile(bytes) : nullptr;
    // Without a reader, as after a failed write, the bytes stay in memory.
    if (reader) bytes = {};
    m_kept = std::make_shared<Kept>(Kept{std::move(bytes), std::move(reader)});
}

StoredBytes::StoredBytes(Reader reader) {
    SharedBytes bytes = reader();
    if (!bytes) return;
    // The first reading shows the size. Small data drops the reader and with it whatever the
    // reader holds.
    if (bytes.size() > kSmall)
        bytes = {};
    else
        reader = nullptr;
    m_kept = std::make_shared<Kept>(Kept{std::move(bytes), std::move(reader)});
}

SharedBytes StoredBytes::read() const {
    if (!m_kept) return {};
    return m_kept->reader ? m_kept->reader() : m_kept->inMemory;
}

std::shared_ptr<PictureSource> PictureOf(StoredBytes bytes) {
    return bytes ? std::make_shared<StoredPicture>(std::move(bytes)) : nullptr;
}

}  // namespace kx
