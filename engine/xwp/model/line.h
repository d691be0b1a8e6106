// Lines of text, and the text body of a frame as a list of them.
//
// A line owns its characters and has the paragraph attribute and style that they belong to. A paragraph is a
// run of lines from one with m_bParaStart to one with m_bParaEnd, whose last character is the paragraph mark.
// Readers and editors may put any number of characters into a line: composing the text breaks and joins lines
// until each fits its frame. Until then a line is dirty (m_bNeedsLayout) or has no place at all.
//
// A text may run on from frame to frame: through the columns of all pages, the cells of a divided table, the
// note areas. getNextLine and getPrevLine follow it, so that its lines read as one sequence;
// getNextInList and getPrevInList stay in the frame.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/xwp/model/line_positions.h"
#include "engine/xwp/model/owning_list.h"
#include "engine/xwp/model/text_char.h"

namespace kx {

class CFrame;
class CLineList;
class CPage;
class CWpDocument;
class LinePointer;
struct CCharAttr;
struct CSectionBreak;

// What a line has besides plain text, so that searches can skip lines without it. Set when the line is
// composed.
struct LineContent {
    bool anchors : 1 = false;
    bool bookmarks : 1 = false;
    bool footnoteRefs : 1 = false;
    bool footnoteNumbers : 1 = false;
    bool endnoteRefs : 1 = false;
    bool endnoteNumbers : 1 = false;
    bool fields : 1 = false;
    bool charStyles : 1 = false;
    bool rightToLeft : 1 = false;
    bool table : 1 = false;               // in the text
    bool continuesTable : 1 = false;      // ... that began in the line before
    bool tableContinuesNext : 1 = false;  // ... that goes on in the next line
};

// The stretches of a line that look like a web or mail address. One that is broken over two lines has a range
// in each.
struct CAutoLinkRanges {
    struct Range {
        int32_t start = 0;
        int32_t end = 0;  // behind the last character
    };
    std::vector<Range> ranges;  // in the order of the text

    bool contains(int32_t index) const;
};

// What is needed to draw a line whose characters are not simply side by side.
struct LineDrawing {
    std::vector<int32_t> segments;  // of each character, when frames in the way divide the line
    std::u16string displayCodes;    // drawn for each character, when shaping replaced any
};

class CLine : public ListElement<CLine, CLineList> {
public:
    static constexpr int32_t kUnplaced = -9999;

    CLine();
    explicit CLine(CTextCharArray chars);
    // Copies the characters and, if valid, their positions. The copy is in no list and starts no section.
    CLine(const CLine& other);
    ~CLine();
    CLine& operator=(const CLine&) = delete;
    // Everything but the characters and what was computed from them.
    void copyHeaderFrom(const CLine& other);

    CTextCharArray m_Chars;

    // ---- The paragraph
    int32_t m_nParaAttr = 0;  // index in the document's paragraph attributes, -1 for none
    int32_t m_nStyleId = 1;
    int32_t m_nBulletId = 0;  // number of the numbering definition, 0 for none
    int32_t m_nOutlineOrder = 0;
    int32_t m_nNoteId = 0;     // the note whose text this is, 0 in ordinary text
    uint8_t m_nLevel : 4 = 0;  // of the numbering
    bool m_bParaStart : 1 = false;
    bool m_bParaEnd : 1 = false;
    bool m_bRestartsNumbering : 1 = false;
    // Asked for by a reader: no space beside a neighbouring list (see dropSpacingNextToLists).
    bool m_bNoSpaceBeforeList : 1 = false;
    bool m_bNoSpaceAfterList : 1 = false;

    // ---- Layout
    bool m_bNeedsLayout : 1 = true;
    bool m_bPositionsValid : 1 = false;  // m_Positions matches the characters
    bool m_bSectionApplied : 1 = false;
    LineContent m_Holds;
    int32_t m_nBaseline = 0;  // twips below the top of the frame, or kUnplaced
    int32_t m_nAscent = 0;    // the line's box above the baseline, and below it
    int32_t m_nDescent = 0;
    // The length of the frame that it was composed for, in which it may move without being composed again. 0
    // when its place matters too: it has page numbers or anchors, or a frame was in its way.
    int32_t m_nComposedFor = 0;
    LinePositions m_Positions;
    std::unique_ptr<LineDrawing> m_pDrawing;  // null for most lines
    std::unique_ptr<CAutoLinkRanges> m_pLinks;

    std::shared_ptr<CSectionBreak> m_pSection;  // that starts here, if any; shared with its pages

    // ---- Characters. Indexes out of range give null.
    int32_t getCharCount() const { return m_Chars.getCount(); }
    CTextChar* getChar(int32_t index) { return m_Chars.getAt(index); }
    const CTextChar* getChar(int32_t index) const { return m_Chars.getAt(index); }
    const CTextChar* getFirstChar() const { return m_Chars.getAt(0); }
    const CTextChar* getLastChar() const { return m_Chars.getLast(); }
    // The first character of the text itself, without the number of a list; the first of any kind if there is
    // none.
    const CTextChar* getFirstTextChar() const;
    // The codes from..to-1 behind those of the last `before` characters of the line before. False, and no
    // text, when a character is missing.
    bool getText(int32_t before, int32_t from, int32_t to, std::u16string& text) const;

    bool isBlank() const;        // nothing but tabs, spaces and the paragraph mark
    bool isSingleToken() const;  // nothing but Latin letters, digits and signs
    bool endsWithCode11() const;
    bool endsWithSoftBreak() const;
    bool endsWithColumnBreak() const;
    bool endsWithPageBreak() const;
    bool endsWithBreak() const { return endsWithColumnBreak() || endsWithPageBreak(); }
    // The text of the line's frame ends its page.
    bool flowEndsWithPageBreak() const;

    bool isPlaced() const { return m_nBaseline != kUnplaced; }
    int32_t getHeight(const CWpDocument& document) const;
    int32_t getTop() const { return WrapSub(m_nBaseline, m_nAscent); }  // below the top of the frame

    // ---- Where it belongs; null at any missing link
    CFrame* getFrame() const;
    CPage* getPage() const;
    CWpDocument* getDocument() const;

    // ---- Along the text, from frame to frame
    CLine* getNextLine() const;
    CLine* getPrevLine() const;
    CLine* getFirstLineOfFlow();
    CLine* getLastLineOfFlow();
    CLine* getLastInList();
    // The paragraph's ends; those of the text when the flags are missing.
    CLine* getParaFirstLine();
    CLine* getParaLastLine();
    int32_t getParaCharCount();

    // ---- Dirty runs: lines that follow each other and all need layout
    CLine* getFirstDirtyLine();  // itself when it is clean
    CLine* getLastDirtyLine();
    CLine* getDirtyRunStartBefore();  // of the run that ends just before it; else itself
    CLine* getLineBeforeNextDirty();  // null when no dirty line follows
    CLine* getLayoutStartLine();      // where composing has to start for this line to come out right
    void markFollowingDirty();
    // Clears the position, so that the line is composed again.
    void setUnplaced();

    // ---- Lists
    bool lastLineStartsWithMark();
    int32_t countLeadingMarks();
    void setParaLevel(int level);
    // Changes the attributes of the paragraph mark. It keeps its kind and fonts.
    void setParaMarkAttr(CWpDocument& document, CCharAttr attr);
    void dropSpacingNextToLists(CWpDocument& document);

    // ---- Automatic links
    bool isInLink(int32_t index) const;
    // Whether the last link runs up to the line's end, and how long it is here.
    bool lineEndsInLink(int32_t& length) const;
    void dropTrailingLink();
    // The whole link at an index, with its parts in the neighbouring lines.
    bool getLinkText(int32_t index, std::u16string& link) const;

private:
    friend class LinePointer;

    template <typename Visit>
    void forEachLineOfPara(Visit visit);

    LinePointer* m_pPointers = nullptr;  // the first of those that point here
};

// The text body of a frame.
class CLineList : public OwningList<CLine, CLineList> {
public:
    explicit CLineList(CFrame* frame = nullptr) : m_pFrame(frame) {}
    ~CLineList() { removeAll(); }
    // A copy of every line, for another frame.
    std::unique_ptr<CLineList> copyAll() const;

    CFrame* m_pFrame;  // the frame with this text

    // How far it is laid out, when that is a part of it: a long text has too many lines to look for the
    // place. Null when none is.
    CLine* getLastComposed() const;
    void noteLastComposed(CLine* line) { m_pLastComposed = line; }

    // 1-based; null beyond the end. An n below 1 gives the first line.
    CLine* getNth(int32_t n) const;
    int32_t indexOf(const CLine& line) const;  // 1-based, 0 for a line of another list

private:
    friend class OwningList<CLine, CLineList>;
    void onUnlinked(CLine& line) {
        if (m_pLastComposed == &line) m_pLastComposed = nullptr;
    }

    CLine* m_pLastComposed = nullptr;
};

}  // namespace kx
