#include "engine/xwp/compose/plain_characters.h"

#include <algorithm>

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/model/document_filter.h"

namespace kx {

std::u16string PlainCharacters::read(const CPage* page, const CTextChar& cell) {
    if (meaningOf(m_document, cell) == MarkedText::deletion)
        m_nDeletions = std::max(m_nDeletions + (cell.getSubKind() & kBookmarkStart ? 1 : -1), 0);
    if (m_nDeletions > 0 || !IsPlainTextCharacter(cell)) return {};
    if (IsFieldResultChar(cell)) return getGeneratedText(m_document, page, cell);
    return std::u16string(1, m_seen.read(cell));
}

}  // namespace kx
