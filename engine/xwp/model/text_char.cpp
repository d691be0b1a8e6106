/*
 * Classifies single cells and edits runs of them. What a cell's code means depends on its kind and
 * subkind, so the predicates test these together with the code: in an anchor it is a frame's id,
 * in plain text a character. Insertions and appends reserve space through makeRoom before they
 * touch the cells, and splitOff combines copyRange with removeRange.
 */
#include "engine/xwp/model/text_char.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"

namespace kx {

// ---- One cell

bool CTextChar::isWordBreak(Separators separators) const {
    // Cells other than plain text break words in both modes, as do the space and codes 9 to 11.
    // The codes in the last line count only when separators is not whitespace, and 128 only with
    // subkind 2.
    if (!IsPlainTextCharacter(*this) || code == ' ' || (code >= 9 && code <= 11)) return true;
    if (separators == Separators::whitespace) return false;
    return code == 12 || (code >= 129 && code <= 131) || (code == 128 && getSubKind() == 2);
}

CFrame* CTextChar::getAnchoredFrame(const CWpDocument* document) const {
    return document && m_Kind == CharKind::anchor ? document->m_Frames.findById(code) : nullptr;
}

CFrame* CTextChar::attachFrame(CWpDocument& document, std::unique_ptr<CFrame> frame) {
    if (!frame) return nullptr;
    // The id is read before the frame is moved into the document's list, which then owns it; the
    // cell keeps just the id.
    code = frame->getId();
    return document.m_Frames.insertByZOrder(std::move(frame), CFrameList::kTop);
}

// ---- What a cell is

bool IsPlainTextCharacter(const CTextChar& cell) {
    return cell.getKind() == CharKind::text || (GetFieldSubKind(cell) & kFieldText);
}

bool IsLineBreakChar(const CTextChar& cell) {
    return cell.code == kParagraphMark && IsPlainTextCharacter(cell);
}

bool IsLineEndChar(const CTextChar& cell) {
    return (cell.code == kParagraphMark || cell.code == kLineBreak) && IsPlainTextCharacter(cell);
}

// The subkind's other bits are ignored, but a cell with both break bits matches neither kind.
// Unlike in IsLineBreakChar, a field cell does not count.
static bool IsBreakChar(const CTextChar& cell, uint8_t subKind) {
    constexpr uint8_t kBreaks = kPageBreak | kColumnBreak;
    return cell.code == kParagraphMark && cell.getKind() == CharKind::text &&
           (cell.getSubKind() & kBreaks) == subKind;
}

bool IsPageBreakChar(const CTextChar& cell) { return IsBreakChar(cell, kPageBreak); }
bool IsColumnBreakChar(const CTextChar& cell) { return IsBreakChar(cell, kColumnBreak); }

bool IsListLabelChar(const CTextChar& cell) {
    return cell.getKind() == CharKind::text && (cell.getSubKind() & kListLabel);
}

// Gives 0 for other kinds, so that a caller's bit test cannot match a subkind bit of a cell that
// is no field.
uint8_t GetFieldSubKind(const CTextChar& cell) {
    return cell.getKind() == CharKind::field ? cell.getSubKind() : 0;
}

bool IsMemoMark(const CTextChar& cell) { return GetFieldSubKind(cell) & kMemoField; }

// ---- A run of cells

CTextCharArray::CTextCharArray(const char16_t* units, int32_t count, const CTextChar& model) {
    m_Cells.reserve(count + 1);  // mostly a paragraph's mark follows
    for (int32_t i = 0; i < count; ++i) m_Cells.push_back(model.withCode(units[i]));
}

// Grows by a quarter instead of doubling: a document has millions of cells, and most lines never grow again.
void CTextCharArray::makeRoom(int32_t more) {
    // With 100 cells in a full array, one more reserves 133 (125 + 8), while 50 more reserve just
    // the 150 needed.
    size_t needed = m_Cells.size() + more;
    if (needed > m_Cells.capacity()) m_Cells.reserve(std::max(needed, m_Cells.size() * 5 / 4 + 8));
}

CTextChar& CTextCharArray::add(const CTextChar& cell) {
    // The argument may be a cell of this array, and makeRoom can move the storage away from under
    // the reference.
    CTextChar copy = cell;
    makeRoom(1);
    return m_Cells.emplace_back(copy);
}

bool CTextCharArray::insertAt(int32_t index, const CTextChar& cell) {
    // An index equal to the count is valid and appends.
    if (index < 0 || index > getCount()) return false;
    CTextChar copy = cell;
    makeRoom(1);
    m_Cells.insert(m_Cells.begin() + index, copy);
    return true;
}

bool CTextCharArray::insertAllAt(int32_t index, const CTextCharArray& cells) {
    if (index < 0 || index > getCount()) return false;
    // A vector cannot insert a range of itself, so the cells are copied first. The copy is another
    // object, so this recurses only once.
    if (&cells == this) return insertAllAt(index, CTextCharArray(cells));
    makeRoom(cells.getCount());
    m_Cells.insert(m_Cells.begin() + index, cells.begin(), cells.end());
    return true;
}

void CTextCharArray::removeRange(int32_t index, int32_t count) {
    if (index < 0 || index >= getCount() || count <= 0) return;
    auto first = m_Cells.begin() + index;
    // A count that is too large is cut to the cells that are left; splitOff relies on this.
    m_Cells.erase(first, first + std::min(count, getCount() - index));
    // Composing divides a paragraph line by line, and one of these must not keep the memory for all of it.
    if (m_Cells.size() < m_Cells.capacity() / 2) m_Cells.shrink_to_fit();
}

// An empty range leaves this array as it was instead of clearing it. The cells are gathered in a
// temporary first, so source may be this array.
void CTextCharArray::copyRange(const CTextCharArray& source, int32_t from, int32_t to) {
    CTextCharArray copies;
    copies.appendRange(source, from, to);
    if (!copies.isEmpty()) *this = std::move(copies);
}

void CTextCharArray::appendRange(const CTextCharArray& source, int32_t from, int32_t to) {
    from = std::max(from, 0);
    // The end is fixed before anything is added, so an array appended to itself stops after its
    // original cells.
    to = std::min(to, source.getCount());
    if (from >= to) return;
    makeRoom(to - from);
    for (int32_t i = from; i < to; ++i) m_Cells.push_back(source.m_Cells[i]);  // it may be this array
}

// Ten cells split at 4 leave 0 to 3 here and return 4 to 9. Splitting at the count returns an
// empty array. The index must not be negative: copyRange raises it to 0, but removeRange refuses
// it.
CTextCharArray CTextCharArray::splitOff(int32_t index) {
    CTextCharArray rest;
    rest.copyRange(*this, index, getCount());
    removeRange(index, getCount());
    return rest;
}

// The subkind must be equal as a whole, not just share a bit. A range that reaches beyond the
// cells is refused, not shortened.
int32_t CTextCharArray::findKind(int32_t from, int32_t to, CharKind kind, uint8_t subKind) const {
    if (from < 0 || to > getCount()) return -1;
    for (int32_t i = from; i < to; ++i) {
        if (m_Cells[i].getKind() == kind && m_Cells[i].getSubKind() == subKind) return i;
    }
    return -1;
}

// For footnote references with codes 3, 4 and 5 this returns 3 and sets first to 3 and last to 5.
// Without any, first and last stay untouched, so check the result before using them.
int32_t CTextCharArray::countNoteRefs(int32_t& first, int32_t& last) const {
    int32_t count = 0;
    for (const CTextChar& cell : m_Cells) {
        if (cell.getKind() != CharKind::note || cell.getSubKind() != kFootnoteRef) continue;
        if (count++ == 0) first = cell.code;
        last = cell.code;
    }
    return count;
}

int32_t CTextCharArray::textCode(int32_t index) const {
    const CTextChar* cell = getAt(index);
    return cell && IsPlainTextCharacter(*cell) ? cell->code : 0;
}

static bool IsOrdinary(const CTextChar& cell) {
    return cell.getKind() == CharKind::text && cell.getSubKind() == 0;
}

// Looks at the two neighbours only; that the cell at index is a space is for the caller to know.
// The first and last cells never qualify.
bool CTextCharArray::isSpaceBetweenLatin(int32_t index) const {
    auto isLatin = [](const CTextChar& cell) {
        return IsOrdinary(cell) && cell.code >= 33 && cell.code <= 143;
    };
    return index >= 1 && index < getCount() - 1 && isLatin(m_Cells[index - 1]) && isLatin(m_Cells[index + 1]);
}

bool CTextCharArray::isSpaceNextToHangulOrHan(int32_t index) const {
    auto isHangulOrHan = [](const CTextChar& cell) {
        return IsOrdinary(cell) && (IsHangul(cell.code) || IsIdeograph(cell.code));
    };
    // One such neighbour is enough, but both must exist: a space that ends the array gives false
    // even after Hangul.
    return index >= 1 && index < getCount() - 1 &&
           (isHangulOrHan(m_Cells[index - 1]) || isHangulOrHan(m_Cells[index + 1]));
}

}  // namespace kx
