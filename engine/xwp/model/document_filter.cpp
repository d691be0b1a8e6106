#include "engine/xwp/model/document_filter.h"

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/text_char.h"

namespace kx {

MarkedText meaningOf(const CWpDocument& document, const CTextChar& cell) {
    const DocumentFilter* file = document.m_pDocFilter.get();
    const bool isFileMark = cell.code < 0 && cell.getKind() == CharKind::bookmark;
    return file && isFileMark ? file->meaningOf(cell.code) : MarkedText::other;
}

}  // namespace kx
