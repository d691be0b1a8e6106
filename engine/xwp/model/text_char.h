// The character cells of which all text consists.
//
// A cell is an ordinary character or one of the marks that are in the same stream: the ends of a bookmark, a
// note's number, the anchor of a frame, the marks around a field. A cell knows its kind and sub-kind itself;
// how it looks is an attribute (char_attr.h), which its document's pool has at its index.
//
// A document has millions of cells, so one takes 8 bytes.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace kx {

class CFrame;
class CWpDocument;

enum class CharKind : uint8_t {
    text = 0,
    bookmark = 1,  // code: the bookmark's id
    note = 2,      // code: the note's number
    anchor = 3,    // code: the id of the frame that is anchored here
    field = 4,     // code: the field's id; that of a character for field text
};

// Sub-kinds are flags, with a meaning of their own for each kind.
enum TextSubKind : uint8_t {
    kColumnBreak = 1,  // with kParagraphMark
    kPageBreak = 2,    // with kParagraphMark
    kListLabel = 8,    // number or bullet before a list paragraph
    kPageNumberText = 16,
    kDateText = 32,
};
enum BookmarkSubKind : uint8_t { kBookmarkStart = 1, kBookmarkEnd = 2 };
enum NoteSubKind : uint8_t {
    kFootnoteRef = 1,     // in the text
    kFootnoteNumber = 2,  // before the note's own text
    kEndnoteRef = 4,
    kEndnoteNumber = 8,
};
enum FieldSubKind : uint8_t {
    kFieldStart = 1,
    kFieldEnd = 2,
    kFieldText = 4,       // what the field shows: reads as text
    kValueFieldText = 8,  // with kFieldText and kValueField
    kValueField = 16,     // of a CField58
    kMemoField = 32,
    kFieldMark = 64,       // of every field since it has a list
    kDeletableMark = 128,  // the mark may be deleted by itself: of hyperlinks
};

enum CharCode : int32_t {
    kParagraphMark = 10,  // also ends a page or column, see TextSubKind
    kLineBreak = 11,      // within a paragraph
};

// What ends a word: white space, or any separator.
enum class Separators : uint8_t { whitespace, all };

struct CTextChar {
    constexpr CTextChar() = default;
    // An ordinary character.
    constexpr CTextChar(int32_t attrIndex, int32_t code) : attrIndex(attrIndex), code(code) {}
    static constexpr CTextChar make(int32_t code, int32_t attrIndex, CharKind kind, uint8_t subKind) {
        CTextChar cell(attrIndex, code);
        cell.setKindAndSubKind(kind, subKind);
        return cell;
    }

    // Another one that looks the same and is of the same kind.
    constexpr CTextChar withCode(int32_t other) const { return make(other, attrIndex, m_Kind, m_SubKind); }
    bool isLike(const CTextChar& other) const { return *this == other.withCode(code); }

    CharKind getKind() const { return m_Kind; }
    uint8_t getSubKind() const { return m_SubKind; }
    void setKind(CharKind kind) { m_Kind = kind; }
    void setSubKind(uint8_t subKind) { m_SubKind = subKind; }
    constexpr void setKindAndSubKind(CharKind kind, uint8_t subKind) {
        m_Kind = kind;
        m_SubKind = subKind;
    }

    // Marks always break words.
    bool isWordBreak(Separators separators = Separators::all) const;

    // The frame that is anchored here; null for another kind, and when the document no longer has it.
    CFrame* getAnchoredFrame(const CWpDocument* document) const;
    // Puts a frame among the document's and makes this cell point at it.
    CFrame* attachFrame(CWpDocument& document, std::unique_ptr<CFrame> frame);

    friend bool operator==(const CTextChar&, const CTextChar&) = default;

    int32_t attrIndex : 21 = 0;  // in the document's pool: CWpDocument::getCharAttr

private:
    CharKind m_Kind : 3 = CharKind::text;
    uint8_t m_SubKind = 0;

public:
    int32_t code = 0;  // a UTF-16 unit of text, or the number that a mark carries
};
static_assert(sizeof(CTextChar) == 8);

// Text, as opposed to marks: ordinary characters and what a field shows.
bool IsPlainTextCharacter(const CTextChar& cell);
bool IsLineBreakChar(const CTextChar& cell);    // a paragraph's end, in text
bool IsLineEndChar(const CTextChar& cell);      // that, or a line break
bool IsPageBreakChar(const CTextChar& cell);    // a paragraph's end that also ends the page
bool IsColumnBreakChar(const CTextChar& cell);  // ... the column
bool IsListLabelChar(const CTextChar& cell);
bool IsMemoMark(const CTextChar& cell);
// The sub-kind of a field's cell, 0 for every other.
uint8_t GetFieldSubKind(const CTextChar& cell);

// The cells of a line, or a run of cells on its own. Indexes out of range never fault.
class CTextCharArray {
public:
    CTextCharArray() = default;
    explicit CTextCharArray(int32_t count) : m_Cells(count) {}
    // Text of which each cell looks like the model and is of its kind.
    CTextCharArray(const char16_t* units, int32_t count, const CTextChar& model);
    CTextCharArray(const char16_t* units, int32_t count, int32_t attrIndex)
        : CTextCharArray(units, count, CTextChar(attrIndex, 0)) {}

    int32_t getCount() const { return static_cast<int32_t>(m_Cells.size()); }
    bool isEmpty() const { return m_Cells.empty(); }
    CTextChar* getAt(int32_t index) { return contains(index) ? &m_Cells[index] : nullptr; }
    const CTextChar* getAt(int32_t index) const { return contains(index) ? &m_Cells[index] : nullptr; }
    CTextChar* getLast() { return getAt(getCount() - 1); }
    const CTextChar* getLast() const { return getAt(getCount() - 1); }

    auto begin() { return m_Cells.begin(); }
    auto end() { return m_Cells.end(); }
    auto begin() const { return m_Cells.begin(); }
    auto end() const { return m_Cells.end(); }

    // Insertions at an index beyond the end do nothing and return false.
    CTextChar& add(const CTextChar& cell);
    bool insertAt(int32_t index, const CTextChar& cell);
    bool insertAllAt(int32_t index, const CTextCharArray& cells);
    void append(const CTextCharArray& cells) { insertAllAt(getCount(), cells); }
    void removeAt(int32_t index) { removeRange(index, 1); }
    void removeRange(int32_t index, int32_t count);  // up to the end at most
    void removeAll() { m_Cells.clear(); }
    // Copy the cells from..to-1 of another array, in place of the own ones or behind them. Without any,
    // nothing changes.
    void copyRange(const CTextCharArray& source, int32_t from, int32_t to);
    void appendRange(const CTextCharArray& source, int32_t from, int32_t to);
    // Removes the cells from an index on, and returns them.
    CTextCharArray splitOff(int32_t index);

    // The first cell in from..to-1 of exactly this kind, -1 for none.
    int32_t findKind(int32_t from, int32_t to, CharKind kind, uint8_t subKind) const;
    // How many footnotes are referred to, with the first and the last number (untouched when there are none).
    int32_t countNoteRefs(int32_t& first, int32_t& last) const;
    // The neighbour's code when that is text, else 0.
    int32_t getCodeAfter(int32_t index) const { return textCode(index + 1); }
    int32_t getCodeBefore(int32_t index) const { return textCode(index - 1); }
    // They decide whose font's width a space has.
    bool isSpaceBetweenLatin(int32_t index) const;
    bool isSpaceNextToHangulOrHan(int32_t index) const;

    friend bool operator==(const CTextCharArray&, const CTextCharArray&) = default;

private:
    bool contains(int32_t index) const { return index >= 0 && index < getCount(); }
    int32_t textCode(int32_t index) const;
    void makeRoom(int32_t more);

    std::vector<CTextChar> m_Cells;
};

// Beyond the end everything is plain text.
inline CharKind CharKindAt(const CTextCharArray& cells, int32_t index) {
    return cells.getAt(index) ? cells.getAt(index)->getKind() : CharKind::text;
}
inline uint8_t CharSubKindAt(const CTextCharArray& cells, int32_t index) {
    return cells.getAt(index) ? cells.getAt(index)->getSubKind() : 0;
}

}  // namespace kx
