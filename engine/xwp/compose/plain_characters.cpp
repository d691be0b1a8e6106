/*
 * Skips cells that are not read as text, writes field results out in full, and passes other
 * characters through one shared `SeenCharacters`.
 */
#include "engine/xwp/compose/plain_characters.h"

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

std::u16string PlainCharacters::read(const CPage* page, const CTextChar& cell) {
    if (!IsReadText(m_document, cell)) return {};
    if (IsFieldResultChar(cell)) return getGeneratedText(m_document, page, cell);
    return std::u16string(1, m_seen.read(cell));
}

}  // namespace kx
