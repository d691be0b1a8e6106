// Copied content, with copies of all attributes, fonts and styles that it uses. It does not depend on its
// document, and can be pasted into any document any number of times. Pasted into its own document, it keeps
// what only the file of that has: fields and formulas that the model does not support, embedded objects.
// Formulas stay formulas in other files of the same format, too (carried_marks.h).
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/format/slide_levels.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/table/row_look.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/list_counter.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"

namespace kx {

class CarriedMark;
class CRange;
class CWpDocument;
class PictureSource;
enum class Band : uint8_t;

// What the pages are like from a paragraph of the clip on.
struct ClipSection {
    size_t paragraph = 0;
    BreakKind kind = BreakKind::page;
    // Null where a section goes on behind the clip: the text there takes part in the one that it comes into.
    std::shared_ptr<CSectionBreak> format;
};

class CClipContent {
public:
    enum class Kind : uint8_t { frames = 1, text = 2, plainText = 3, cells = 5 };

    // Of plain text, from a document that is no word-processor's.
    explicit CClipContent(std::u16string text) : m_kind(Kind::plainText), m_plainText(std::move(text)) {}
    // Of text, with the label of each list item that it has something of. A divided table in it must be
    // joined (joinTablesIn). One that is a part of another clip shares its attributes. Objects with the ids
    // `left` are anchored there, but do not belong to the text.
    CClipContent(CWpDocument& source, const CRange& range, const CClipContent* whole = nullptr,
                 std::span<const int32_t> left = {});
    // For frames, which need not be in the document. The clip has an anchor for each.
    CClipContent(CWpDocument& source, std::span<const CFrame* const> frames, Kind kind = Kind::frames);
    ~CClipContent();

    Kind getKind() const { return m_kind; }
    // On which the text was read; nothing for slides, where it may lie on any shape.
    std::optional<uint32_t> colorBehind() const { return m_colorBehind; }
    bool isFromSlides() const { return m_isFromSlides; }
    // Of text that had no colour of its own there.
    uint32_t usualTextColor() const { return m_usualTextColor; }
    bool isFrom(const CWpDocument& document) const;
    bool hasTable() const;
    // For other apps (plain_clip.h).
    const std::u16string& toPlainText() const { return m_plainText; }
    // The same for a place in a list, where each item gets a label of its own.
    const std::u16string& toTextForList() const { return m_textForList ? *m_textForList : m_plainText; }
    // The same for the cells of a sheet (ClipTabs::ofColumns).
    const std::u16string& toTextForSheet() const { return m_textForSheet ? *m_textForSheet : m_plainText; }

    // Of cells: each by itself, row by row, for pasting into other cells.
    struct Cell {
        std::unique_ptr<CClipContent> text;  // null for none
        // What only completes the rectangle is pasted into new cells alone, such as the part of a title above
        // a copied column.
        bool isCopied = true;
        int32_t column = 0;  // counted in its row, together with the cells that reach into that from above
        int32_t offset = 0;  // twips from where the rows begin
    };
    std::vector<std::vector<Cell>> cells;
    // The lasting id of the table that they were copied from. Only there they replace texts that nobody has
    // selected. 0 for one that no document has.
    int32_t tableId = 0;
    std::vector<RowLook> rowLooks;  // that the rows had from the style of their table
    // Of the whole text of a note: the objects beside it, page by page.
    std::vector<std::unique_ptr<CClipContent>> objectsBeside;
    // Of text: whether it is all of its text, whose last paragraph mark nobody can select.
    bool isWholeText = false;
    // Of cells: whether they are rows of their table, from its left to its right, or columns from its top to
    // its bottom.
    std::optional<Band> wholeBand;

    struct Imported {
        ParagraphHead firstHead;  // of an object in a line: only the format of its paragraph
        TextFragment text;
        // Those that lie wholly in the clip, and what follows them. The heads have none.
        std::vector<ClipSection> sections;
        // Of text from slides: what it would look like without formats of its own, by level.
        std::vector<LevelFormat> levels;
    };
    // A copy for the target document, with indexes in the target's pools and tables, and new ids. Bookmarks
    // with a name that exists in the target are left out. Only the pools and tables of the target are
    // changed.
    Imported importInto(CWpDocument& target) const;

private:
    class Importer;  // import_clip.cpp
    struct Tables {
        CCharAttrPool charAttrs;
        CParaAttrPool paraAttrs;
        CFontTable fonts;
        CStyleList styles;
        CNumberingTable numbering;
    };

    void takeSections(const CRange& range);
    void noteListStarts(CWpDocument& source, const CRange& range);
    void copyHeaders(CWpDocument& source);
    void snapshotTables(const CWpDocument& source);
    void copyMarks(const CWpDocument& source, const TextFragment& text);

    Kind m_kind = Kind::text;
    std::optional<uint32_t> m_colorBehind;
    bool m_isFromSlides = false;
    uint32_t m_usualTextColor = 0;
    bool m_addsSpaces = false;    // as its document
    ParagraphGap m_spacesAround;  // of the paragraphs before and behind the text
    ParagraphHead m_firstHead;
    TextFragment m_text;
    std::vector<ClipSection> m_sections;
    // Their headers and footers: each is the first frame, with what is anchored in it behind.
    std::vector<TextFragment> m_headers;
    std::vector<std::weak_ptr<const CSectionBreak>>
        m_sourceSections;  // of its file, with headers and footers
    std::vector<LevelFormat> m_levels;
    // Of each list (CLine::m_nBulletId) that begins in the clip below items that were not copied.
    struct ListStart {
        int32_t level;
        ListNumbers numbers;
    };
    std::map<int32_t, ListStart> m_listStarts;
    std::u16string m_plainText;
    std::optional<std::u16string> m_textForList;                   // of text with labels
    std::optional<std::u16string> m_textForSheet;                  // of tables
    std::weak_ptr<const char> m_sourceLife;                        // EditorState::m_DocumentLife
    std::unordered_map<int32_t, PictureSource*> m_sourcePictures;  // of its file, by the ids of their frames
    std::unordered_map<int32_t, std::shared_ptr<const CarriedMark>> m_marks;  // of its file, for others
    std::shared_ptr<const Tables> m_tables;
};

}  // namespace kx
