/*
 * Keeps the bytes of a picture in memory, or in a temporary file when there are more than 65536,
 * and reads them back from wherever they are.
 */
#include "engine/sheet/model/blip.h"

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"

namespace kx::sheet {

struct BlipBytes::Kept {
    SharedBytes inMemory;
    CFile file;
};

BlipBytes::BlipBytes(SharedBytes bytes) {
    constexpr size_t kSmall = 1 << 16;
    if (!bytes) return;
    m_kept = std::make_shared<Kept>();
    if (bytes.size() > kSmall) {
        try {
            m_kept->file = CFile::temporary();
            m_kept->file.write(bytes.data(), bytes.size());
            return;
        } catch (const EngineError&) {
            NoteCaughtError("a picture stays in memory");
            // The bytes have not been moved yet, so they can still be kept below.
            m_kept->file = CFile();
        }
    }
    m_kept->inMemory = std::move(bytes);
}

SharedBytes BlipBytes::read() const {
    if (!m_kept || m_kept->inMemory) return m_kept ? m_kept->inMemory : SharedBytes();
    // Writing, or the last read, left the position at the end.
    m_kept->file.seek(0);
    return SharedBytes(m_kept->file.readRest());
}

}  // namespace kx::sheet
