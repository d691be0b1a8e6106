// The bytes of a picture's file, for documents that may have more pictures than memory. Small ones stay in
// memory. Large ones are kept in a file of the engine's own, or read again where they came from.
#pragma once

#include <functional>
#include <memory>

#include "engine/image/bitmap/image_source.h"

namespace kx {

class StoredBytes {
public:
    using Reader = std::function<SharedBytes()>;

    StoredBytes() = default;
    StoredBytes(SharedBytes bytes);  // NOLINT(google-explicit-constructor)
    // Reads them now, and whenever they are asked for. What the reader reads from must live as long as it.
    explicit StoredBytes(Reader reader);

    explicit operator bool() const { return m_kept != nullptr; }
    // Throws EngineError when there is no room.
    SharedBytes read() const;
    // The same bytes, not equal ones.
    friend bool operator==(const StoredBytes&, const StoredBytes&) = default;

private:
    struct Kept;
    std::shared_ptr<Kept> m_kept;
};

// A picture that is read from them whenever it is decoded.
std::shared_ptr<PictureSource> PictureOf(StoredBytes bytes);

}  // namespace kx
