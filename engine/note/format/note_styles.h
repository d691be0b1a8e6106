// The font part and the styles part. The text refers to fonts, and to paragraph and character attributes, by
// their positions there.
#pragma once

#include <vector>

#include "engine/common/first_use_order.h"
#include "engine/note/format/element.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {
class CFontTable;
class CWpDocument;
}  // namespace kx

namespace kx::note {

// Reads both parts into a document, and maps the file's numbers to the document's.
class StyleTables {
public:
    explicit StyleTables(CWpDocument& document) : m_document(document) {}

    void buildFontTable(Element fonts);
    void buildAttributePools(Element styles);

    // Unknown numbers are mapped to the document's defaults. A character's attribute also tells its kind, so
    // it is a cell without a code.
    CTextChar charAttr(int32_t number) const;
    int32_t paraAttr(int32_t number) const;
    CCharAttr withDocumentFonts(CCharAttr attr) const;

private:
    void readNamedStyle(Element element);

    CWpDocument& m_document;
    std::vector<int32_t> m_fonts;
    std::vector<CTextChar> m_charAttrs;
    std::vector<int32_t> m_paraAttrs;
};

// The attributes that a saved text uses: of characters as cells without a code, of paragraphs their indexes.
// Those used only by the undo history are not saved.
struct UsedStyles {
    struct HashCell {
        size_t operator()(const CTextChar& cell) const {
            return MixHash({static_cast<uint64_t>(cell.attrIndex), static_cast<uint64_t>(cell.getKind()),
                            cell.getSubKind()});
        }
    };
    FirstUseOrder<CTextChar, HashCell> charAttrs;
    FirstUseOrder<int32_t> paraAttrs;
};

void writeFontPart(XmlElementNode& root, const CFontTable& fonts);
void writeStylesPart(XmlElementNode& root, const CWpDocument& document, const UsedStyles& used);

}  // namespace kx::note
