// What was copied from a document, with copies of all that it refers to by number. It needs its document no
// more, and can be pasted into any, any number of times.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"

namespace kx {

class CRange;
class CWpDocument;

class CClipContent {
public:
    enum class Kind : uint8_t { frames = 1, text = 2, cells = 5 };

    // Of text, with the label of each list item that it has something of. A divided table in it must be
    // joined (joinTablesIn).
    CClipContent(CWpDocument& source, const CRange& range);
    // Of frames, which need not be the document's own: the clip has an anchor for each.
    CClipContent(CWpDocument& source, std::span<const CFrame* const> frames, Kind kind = Kind::frames);
    ~CClipContent();

    Kind getKind() const { return m_kind; }
    // Paragraphs end with CR LF, the cells of a row are divided by tabs, and any other object is a blank.
    const std::u16string& toPlainText() const { return m_plainText; }
    int32_t getSourcePage() const { return m_sourcePage; }  // 0 for none

    // Of cells: the text of each by itself, row by row, for pasting into other cells.
    std::vector<std::vector<std::unique_ptr<CClipContent>>> cellTexts;

    struct Imported {
        ParagraphHead firstHead;
        TextFragment text;
    };
    // A copy in terms of the target: with its attributes, fonts, styles, lists and pictures, and with new
    // ids. A bookmark comes along unless the target has one of its name. Only the target's tables change.
    Imported importInto(CWpDocument& target) const;

private:
    class Importer;
    void snapshotTables(const CWpDocument& source);

    Kind m_kind = Kind::text;
    ParagraphHead m_firstHead;
    TextFragment m_text;
    std::u16string m_plainText;
    int32_t m_sourcePage = 0;

    CCharAttrPool m_charAttrs;
    CParaAttrPool m_paraAttrs;
    CFontTable m_fonts;
    CStyleList m_styles;
    CNumberingTable m_numbering;
};

}  // namespace kx
