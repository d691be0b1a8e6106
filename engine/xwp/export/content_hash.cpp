/*
 * Walks frames, paragraphs and tables and folds what it finds into running hashes. A frame leads
 * to its paragraphs, a paragraph to the frames anchored in it, and a table to the paragraphs of
 * its cells, so nested content counts in the hash of whatever holds it. Tables are split into
 * separate hashes for place, columns, rows and cells, so that a caller can tell which aspect has
 * changed. Picture addresses and std::hash results go in, so the numbers can be compared only
 * within one run of the program.
 */
#include "engine/xwp/export/content_hash.h"

#include <functional>
#include <initializer_list>
#include <optional>

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/field_list.h"

namespace kx {
namespace {

// Collects one piece: the add functions feed it, get() reads the result. The order of the calls is
// part of the result, so a new piece needs a new object.
class ContentHash {
public:
    explicit ContentHash(const CWpDocument& document, const FormerNotes* notes = nullptr)
        : m_document(document), m_notes(notes) {}

    void add(CFrame& frame) {
        if (frame.getTable()) {
            const TableHash table = HashTable(m_document, frame, m_notes);
            // The characters and heights of the rows are left out here, because their text and
            // form already cover them. The casts are needed since braces refuse to narrow size_t
            // to int64_t.
            mix({static_cast<int64_t>(table.frame), table.style, static_cast<int64_t>(table.columns)});
            for (const TableHash::Row& row : table.rows)
                mix({static_cast<int64_t>(row.form), static_cast<int64_t>(row.text)});
            return;
        }
        addPlace(frame);
        mix({frame.m_bVerticalText, frame.m_nTextDirection, static_cast<int64_t>(frame.m_nTextAnchor)});
        mix({frame.m_nEditFlags & ~(kTextEdited | kTextRestructured)});  // an edit of the text may be undone
        addLinkAndPicture(frame);
        addText(frame.getFirstLine());
        if (const CFrameList* members = frame.getChildren())
            for (CFrame& member : *members) add(member);
    }

    void addLinkAndPicture(CFrame& frame) {
        if (frame.m_bHasHyperlink) addLink(m_document.m_FieldList->findFrameHyperlink(frame.getId()));
        // The source counts by its address, not by its pixels: the same picture loaded anew gives
        // another hash.
        if (const CPictureFrame* picture = AsPictureFrame(&frame))
            mix({reinterpret_cast<intptr_t>(picture->getPictureSource()), picture->getImageId()});
        if (const CFrameList* members = frame.getChildren())
            for (CFrame& member : *members) addLinkAndPicture(member);
    }

    void addPlace(const CFrame& frame) {
        mix({frame.m_nPosX, frame.m_nPosY, frame.m_nInlineMode, static_cast<int64_t>(frame.m_nWrapMode),
             frame.m_bBehindText});
    }

    void add(const Paragraph& paragraph, bool endsSection) {
        const CLine& line = *paragraph.firstLine;
        mix({line.m_nParaAttr, line.m_nStyleId, line.m_nBulletId, line.m_nLevel});
        std::vector<CTextChar> cells = paragraph.getChars(m_document);
        // Works on a copy of the cells. The break becomes a paragraph mark with the same
        // attribute, so the paragraph hashes alike whether or not the layout has put a page break
        // there.
        if (endsSection && !cells.empty() && IsLineBreakChar(cells.back()))
            cells.back() = CTextChar(cells.back().attrIndex, kParagraphMark);
        for (const CTextChar& cell : cells) {
            if (cell.getKind() == CharKind::text) {
                if (IsListLabelChar(cell)) continue;
                mix({cell.code, cell.attrIndex, cell.getSubKind()});
                // Codes alone, so a change of format alters m_hash but leaves this one as it was.
                m_characters = CombinedHash(m_characters, static_cast<size_t>(cell.code));
                continue;
            }
            mix({codeOf(cell), cell.attrIndex, static_cast<int64_t>(cell.getKind()), cell.getSubKind()});
            // For fields, the code of the cell is the id. Only the start mark adds the link, so
            // that it counts once.
            if (GetFieldSubKind(cell) & kFieldStart) addLink(m_document.m_FieldList->findById(cell.code));
            if (CFrame* held = cell.getAnchoredFrame(&m_document)) add(*held);
        }
    }

    // The number before the text of a note is always its own. A new note has had none.
    int32_t codeOf(const CTextChar& cell) const {
        if (const CFrame* held = cell.getAnchoredFrame(&m_document)) return getLastingId(*held);
        if (cell.getKind() != CharKind::note) return cell.code;
        if (cell.getSubKind() & (kFootnoteNumber | kEndnoteNumber)) return 0;
        if (!m_notes) return cell.code;
        const auto& numbers = cell.getSubKind() & kFootnoteRef ? m_notes->footnotes : m_notes->endnotes;
        // If footnote 2 has become 3, the map holds 3 -> 2 and the reference still hashes as 2. A
        // new note 2 isn't in the map and gives -2, which keeps it apart from the former one.
        const auto former = numbers.find(cell.code);
        return former == numbers.end() ? -cell.code : former->second;
    }

    // A link that gets another address keeps its id, and so its marks.
    void addLink(const CField* field) {
        // Null and fields other than links add nothing, as the cast gives null for both.
        const auto* link = dynamic_cast<const CHyperlink*>(field);
        if (!link) return;
        const size_t target = std::hash<std::u16string_view>()(link->m_strTarget.view());
        mix({static_cast<int64_t>(link->m_nLinkType), static_cast<int64_t>(target)});
    }

    void addText(CLine* first) {
        for (const Paragraph& paragraph : CollectParagraphs(first)) add(paragraph, false);
    }

    void addForm(const CTableCell& cell) {
        const CFrame& frame = *cell.getFrame();
        const FrameInsets& inset = frame.m_rcTextInset;
        mix({frame.m_bVerticalText, frame.m_nTextDirection, static_cast<int64_t>(frame.m_nTextAnchor),
             inset.left, inset.top, inset.right, inset.bottom});
        const CCellBorders& borders = cell.getBorders();
        for (const std::optional<CBorderLine>& line :
             {std::optional(borders.left), std::optional(borders.top), std::optional(borders.right),
              std::optional(borders.bottom), cell.m_Diagonals.down, cell.m_Diagonals.up}) {
            // Mixed for absent lines too, so that a line that moves from the left to the top
            // border changes the hash.
            mix({line.has_value()});
            if (line) mix({line->color, line->dashStyle, line->compoundKind, line->width});
        }
        if (const CDrawObject* background = frame.getDrawObject())
            mix({static_cast<int64_t>(background->m_Fill.kind), background->m_Fill.color,
                 background->m_Fill.backColor, background->m_Fill.pattern});
    }

    // Order counts: starting from 0, with P as the prime, 1 and 2 give (P ^ 2) * P, but 2 and 1
    // give (2P ^ 1) * P.
    void mix(std::initializer_list<int64_t> values) {
        for (const int64_t value : values) m_hash = CombinedHash(m_hash, static_cast<size_t>(value));
    }
    size_t get() const { return m_hash; }
    size_t getCharacters() const { return m_characters; }

private:
    const CWpDocument& m_document;
    // May be null; then references count with their present numbers. It is borrowed, like the
    // document, and must outlive this object.
    const FormerNotes* m_notes;
    size_t m_hash = 0;
    size_t m_characters = 0;
};

}  // namespace

size_t HashContent(const CWpDocument& document, CFrame& frame) {
    ContentHash hash(document);
    hash.add(frame);
    return hash.get();
}

size_t HashLinkAndPicture(const CWpDocument& document, CFrame& frame) {
    ContentHash hash(document);
    hash.addLinkAndPicture(frame);
    return hash.get();
}

size_t HashContent(const CWpDocument& document, const Paragraph& paragraph, bool endsSection,
                   const FormerNotes* notes) {
    ContentHash hash(document, notes);
    hash.add(paragraph, endsSection);
    return hash.get();
}

// Goes through the grid row by row. Each place yields a cell entry, and the entries are then
// folded into the hashes of the row. Only the hashers that read text get `notes`.
TableHash HashTable(const CWpDocument& document, CFrame& frame, const FormerNotes* notes) {
    CTable& table = *frame.getTable();
    const TableCellGrid grid = BuildTableCellGrid(table);
    ContentHash whole(document), columns(document);
    // The position of an inline table doesn't count; its direction and fixed heights do.
    if (!frame.isInline()) whole.addPlace(frame);
    whole.mix({table.m_bRightToLeft, table.m_bFixedHeights});
    for (const int32_t bound : grid.columnBounds) columns.mix({bound});
    TableHash hash{whole.get(), table.m_nStyleId, columns.get(), {}};
    for (const TableGridRow& row : grid.rows) {
        ContentHash form(document), text(document, notes), characters(document), height(document);
        // The rows finished so far give the index of this one: with two header rows, it is true at
        // sizes 0 and 1.
        const bool isHeading = std::ssize(hash.rows) < table.m_nHeaderRows;
        form.mix({isHeading});
        // Stays 0 for a row without a cell of its own.
        if (const CTableCell* own = row.findOwnCell())
            height.mix({isHeading, own->m_nMinHeight, own->m_bExactHeight, own->m_bKeepWhole});
        std::vector<TableHash::Cell> cells;
        for (const TableGridCell& place : row.cells) {
            form.mix(
                {place.column, place.columnSpan, place.rowSpan, place.isContinuation, place.cell != nullptr});
            ContentHash ofForm(document), ofText(document, notes);
            // The column is left out here but is part of the row's form above. A cell pushed aside
            // by a new column thus keeps its form, while that of its row changes.
            ofForm.mix({place.columnSpan, place.rowSpan, place.isContinuation});
            const bool isOwn = place.cell && !place.isContinuation;
            // The file has the look of a merged cell in each of its rows.
            if (place.cell) ofForm.addForm(*place.cell);
            if (isOwn) ofText.addText(getCellFirstLine(*place.cell));
            // This reference is good only until the next emplace_back, which may move the cells.
            const TableHash::Cell& cell =
                cells.emplace_back(ofForm.get(), ofText.get(), ofText.getCharacters());
            form.mix({static_cast<int64_t>(cell.form)});
            // Continuations and gaps have their entry by now, so that the cells match the places
            // of the grid, but they add no text or height to the row.
            if (!isOwn) continue;
            form.mix({place.cell->m_nMinHeight, place.cell->m_bExactHeight, place.cell->m_bKeepWhole});
            text.mix({static_cast<int64_t>(cell.text)});
            characters.mix({static_cast<int64_t>(cell.characters)});
        }
        hash.rows.push_back({form.get(), text.get(), characters.get(), height.get(), std::move(cells)});
    }
    return hash;
}

}  // namespace kx
