/*
 * Answers questions about a line and its neighbours, and carries changes through a whole paragraph
 * or a dirty run. Walks by getNextLine and getPrevLine cross from frame to frame, while those by
 * getNextInList and getPrevInList stay in one text body. Paragraph walks trust the start and end
 * flags and stop where the text ends if a flag is missing. A link that is broken over lines is put
 * together from the ranges that each line keeps for itself.
 */
#include "engine/xwp/model/line.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line_pointer.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/model/tracked_place.h"

namespace kx {

CLine::CLine() = default;
CLine::CLine(CTextCharArray chars) : m_Chars(std::move(chars)) {}

// Each set(nullptr) takes the first pointer out of the list and moves m_pPointers on to the next
// one, so the loop ends when no LinePointer is left at this line.
CLine::~CLine() {
    while (m_pPointers) m_pPointers->set(nullptr);
    TrackedPlace::forget(*this);
}

CLine::CLine(const CLine& other) : ListElement(other), m_Chars(other.m_Chars) {
    copyHeaderFrom(other);
    // copyHeaderFrom leaves this flag out, so a line that gets only the header of another does not
    // restart the numbering.
    m_bRestartsNumbering = other.m_bRestartsNumbering;
    // Computed results are worth copying only while they match the characters. Otherwise the copy
    // stays without positions, drawing and links.
    if (other.m_bNeedsLayout || !other.m_bPositionsValid) return;
    m_Positions = other.m_Positions;
    m_bPositionsValid = true;
    if (other.m_pDrawing) m_pDrawing = std::make_unique<LineDrawing>(*other.m_pDrawing);
    if (other.m_pLinks) m_pLinks = std::make_unique<CAutoLinkRanges>(*other.m_pLinks);
}

void CLine::copyHeaderFrom(const CLine& other) {
    m_nParaAttr = other.m_nParaAttr;
    m_nStyleId = other.m_nStyleId;
    m_nBulletId = other.m_nBulletId;
    m_nOutlineOrder = other.m_nOutlineOrder;
    m_nNoteId = other.m_nNoteId;
    m_nLevel = other.m_nLevel;
    m_bParaStart = other.m_bParaStart;
    m_bParaEnd = other.m_bParaEnd;
    m_bNeedsLayout = other.m_bNeedsLayout;
    // This line may hold other characters than the one it copies from, so its positions no longer
    // count. The copy constructor sets the flag again once it has copied them too.
    m_bPositionsValid = false;
    m_Holds = other.m_Holds;
    m_nBaseline = other.m_nBaseline;
    m_nAscent = other.m_nAscent;
    m_nDescent = other.m_nDescent;
}

// ---- Characters

const CTextChar* CLine::getFirstTextChar() const {
    // The number of a list is made of characters in the line as well, so it has to be skipped
    // here.
    for (const CTextChar& cell : m_Chars) {
        if (IsPlainTextCharacter(cell) && !IsListLabelChar(cell)) return &cell;
    }
    return getFirstChar();
}

static bool AppendCodes(const CLine& line, int32_t from, int32_t to, std::u16string& text) {
    // A range that leaves the line adds nothing at all, not even the part that exists. After this
    // test getChar cannot give null in the loop.
    if (from < 0 || to > line.getCharCount()) return false;
    for (int32_t i = from; i < to; ++i) text += static_cast<char16_t>(line.getChar(i)->code);
    return true;
}

bool CLine::getText(int32_t before, int32_t from, int32_t to, std::u16string& text) const {
    text.clear();
    const CLine* previous = before > 0 ? getPrevLine() : nullptr;
    int32_t count = previous ? previous->getCharCount() : 0;
    // With 10 characters in the line before, a `before` of 3 takes its codes 7 to 9, and one of 12
    // would start at -2 and fails. Where there is no line before, `before` is ignored.
    bool complete = !previous || AppendCodes(*previous, count - before, count, text);
    if (complete && AppendCodes(*this, from, to, text)) return true;
    text.clear();
    return false;
}

bool CLine::isBlank() const {
    // True for a line without characters too, as all_of is for an empty range. The same goes for
    // isSingleToken.
    return std::all_of(m_Chars.begin(), m_Chars.end(), [](const CTextChar& cell) {
        const bool isSpace = cell.code == '\t' || cell.code == kParagraphMark || cell.code == ' ';
        return isSpace && IsPlainTextCharacter(cell);
    });
}

bool CLine::isSingleToken() const {
    return std::all_of(m_Chars.begin(), m_Chars.end(), [](const CTextChar& cell) {
        return cell.code <= 143 && cell.code != ' ' && cell.code != '\t' && cell.code != '\f' &&
               IsPlainTextCharacter(cell);
    });
}

// An empty line has no last character, so this test and the three below are false for it.
bool CLine::endsWithCode11() const { return getLastChar() && getLastChar()->code == kLineBreak; }
bool CLine::endsWithSoftBreak() const { return endsWithCode11() && IsPlainTextCharacter(*getLastChar()); }
bool CLine::endsWithColumnBreak() const { return getLastChar() && IsColumnBreakChar(*getLastChar()); }
bool CLine::endsWithPageBreak() const { return getLastChar() && IsPageBreakChar(*getLastChar()); }

bool CLine::flowEndsWithPageBreak() const {
    const CLineList* text = getOwnerList();
    // A line that is in no list stands for the whole text.
    const CLine* last = text ? text->getLast() : this;
    if (last->endsWithPageBreak()) return true;
    const CPage* page = getPage();
    // With one row and one column, the page has no further column to go on in, so a column break
    // ends the page as well.
    return last->endsWithColumnBreak() && page && page->m_Setup.getRowCount() == 1 &&
           page->m_Setup.getColumnCount(0) == 1;
}

int32_t CLine::getHeight(const CWpDocument& document) const {
    // With anchors in the line, the height is the largest size among its character attributes
    // instead of the box around the baseline, and 0 if there are no characters.
    if (!m_Holds.anchors) return WrapAdd(m_nAscent, m_nDescent);
    int32_t height = 0;
    for (const CTextChar& cell : m_Chars) height = std::max<int32_t>(height, document.getCharAttr(cell).size);
    return height;
}

// ---- Where it belongs

CFrame* CLine::getFrame() const { return getOwnerList() ? getOwnerList()->m_pFrame : nullptr; }
CPage* CLine::getPage() const { return getFrame() ? getFrame()->m_pPage : nullptr; }
CWpDocument* CLine::getDocument() const { return getPage() ? getPage()->getDocument() : nullptr; }
CLine* CLine::getLastInList() { return getOwnerList() ? getOwnerList()->getLast() : this; }

// ---- The paragraph

CLine* CLine::getParaFirstLine() {
    CLine* line = this;
    while (!line->m_bParaStart) {
        CLine* previous = line->getPrevLine();
        if (!previous) break;
        line = previous;
    }
    return line;
}

CLine* CLine::getParaLastLine() {
    CLine* line = this;
    while (!line->m_bParaEnd) {
        CLine* next = line->getNextLine();
        if (!next) break;
        line = next;
    }
    return line;
}

// The end flag is read before the visit, so a visitor may change it without making the walk run on
// or stop early. The next line is looked up after the visit, so a visitor must not take the line
// out of its list.
template <typename Visit>
void CLine::forEachLineOfPara(Visit visit) {
    CLine* line = getParaFirstLine();
    while (line) {
        bool last = line->m_bParaEnd;
        visit(*line);
        line = last ? nullptr : line->getNextLine();
    }
}

int32_t CLine::getParaCharCount() {
    int32_t count = 0;
    forEachLineOfPara([&](const CLine& line) { count += line.getCharCount(); });
    return count;
}

void CLine::setParaLevel(int level) {
    // The field has 4 bits, so only the low ones are kept: a level of 17 becomes 1.
    forEachLineOfPara([&](CLine& line) { line.m_nLevel = static_cast<uint8_t>(level) & 15; });
}

bool CLine::lastLineStartsWithMark() {
    const CTextChar* first = getParaLastLine()->getFirstChar();
    return first && IsListLabelChar(*first);
}

int32_t CLine::countLeadingMarks() {
    const CLine* first = getParaFirstLine();
    int32_t count = 0;
    if (first->m_nBulletId == 0) return count;
    // An anchor between the labels neither counts nor ends the run: label, anchor, label, letter
    // gives 2.
    for (const CTextChar& cell : first->m_Chars) {
        if (IsListLabelChar(cell)) {
            ++count;
        } else if (cell.getKind() != CharKind::anchor) {
            break;
        }
    }
    return count;
}

void CLine::setParaMarkAttr(CWpDocument& document, CCharAttr attr) {
    CTextChar* mark = getParaLastLine()->m_Chars.getLast();
    // A paragraph whose last line is empty or ends with something other than a break is left
    // alone.
    if (!mark || !IsLineBreakChar(*mark)) return;
    const CCharAttr& old = document.getCharAttr(*mark);
    // The fonts are taken over before findOrAdd, which may add to the pool that `old` refers to.
    attr.fontIdFar = old.fontIdFar;
    attr.fontIdLatin = old.fontIdLatin;
    mark->attrIndex = document.m_CharAttrPool.findOrAdd(attr);
}

// Call this on the first line of a paragraph. Both flags and the line before are taken from this
// very line, whereas the line after is looked up from the paragraph's end.
void CLine::dropSpacingNextToLists(CWpDocument& document) {
    auto isInList = [](CLine* neighbour) {
        return neighbour && neighbour->getParaFirstLine()->m_nBulletId != 0;
    };
    if (!m_bNoSpaceBeforeList && !m_bNoSpaceAfterList) return;
    const CParaAttr& old = document.m_ParaAttrPool.get(m_nParaAttr);
    // Other paragraphs may use the same pool entry, so the change is made to a copy and never to
    // the entry itself.
    CParaAttr attr = old;
    if (m_bNoSpaceBeforeList && isInList(getPrevLine())) attr.spaceBefore = 0;
    if (m_bNoSpaceAfterList && isInList(getParaLastLine()->getNextLine())) attr.spaceAfter = 0;

    int32_t index = attr == old ? m_nParaAttr : document.m_ParaAttrPool.findOrAdd(attr);
    // The whole paragraph gets one index. With both flags cleared, a later call returns early.
    forEachLineOfPara([&](CLine& line) {
        line.m_nParaAttr = index;
        line.m_bNoSpaceBeforeList = line.m_bNoSpaceAfterList = false;
    });
}

// ---- Dirty runs

CLine* CLine::getFirstDirtyLine() {
    CLine* line = this;
    while (line->m_bNeedsLayout) {
        CLine* previous = line->getPrevLine();
        // The run may reach back into earlier frames. It ends at a clean line or at the start of
        // the text.
        if (!previous || !previous->m_bNeedsLayout) break;
        line = previous;
    }
    return line;
}

CLine* CLine::getLastDirtyLine() {
    CLine* line = this;
    while (line->m_bNeedsLayout) {
        CLine* next = line->getNextLine();
        if (!next || !next->m_bNeedsLayout) break;
        line = next;
    }
    return line;
}

CLine* CLine::getDirtyRunStartBefore() {
    CLine* previous = getPrevLine();
    return previous && previous->m_bNeedsLayout ? previous->getFirstDirtyLine() : this;
}

CLine* CLine::getLineBeforeNextDirty() {
    if (m_bNeedsLayout) return getPrevLine();
    for (CLine *line = this, *next; (next = line->getNextLine()); line = next) {
        if (next->m_bNeedsLayout) return line;
    }
    return nullptr;
}

CLine* CLine::getLayoutStartLine() {
    CLine* line = this;
    while (!line->m_bParaStart) {
        CLine* previous = line->getPrevInList();
        if (!previous) break;
        // Composing sets the flags of a paragraph: before a dirty line they may be old.
        if (line->m_bNeedsLayout && (previous->m_bParaEnd || previous->getPrevInList())) break;
        line = previous;
    }
    return line;
}

void CLine::markFollowingDirty() {
    for (CLine* line = getNextLine(); line; line = line->getNextLine()) line->m_bNeedsLayout = true;
}

void CLine::setUnplaced() {
    m_nBaseline = kUnplaced;
    m_bNeedsLayout = true;
}

// ---- Automatic links

bool CAutoLinkRanges::contains(int32_t index) const {
    return std::any_of(ranges.begin(), ranges.end(),
                       [&](const Range& range) { return range.start <= index && index < range.end; });
}

static const CAutoLinkRanges::Range* LinkAround(const CLine& line, int32_t index) {
    if (!line.m_pLinks) return nullptr;
    for (const auto& range : line.m_pLinks->ranges) {
        // Both ends are excluded, unlike in contains. For a range from 5 to 9, index 5 is still in
        // front of the link, and 6, 7 and 8 are inside it.
        if (range.start < index && index < range.end) return &range;
    }
    return nullptr;
}

// The link that runs up to the line's end.
static const CAutoLinkRanges::Range* TrailingLink(const CLine& line) {
    if (!line.m_pLinks || line.m_pLinks->ranges.empty()) return nullptr;
    // The ranges are in the order of the text, so no other one can reach the end.
    const auto& last = line.m_pLinks->ranges.back();
    return last.end == line.getCharCount() ? &last : nullptr;
}

static const CAutoLinkRanges::Range* LeadingLink(const CLine& line) {
    if (!line.m_pLinks || line.m_pLinks->ranges.empty()) return nullptr;
    const auto& first = line.m_pLinks->ranges.front();
    return first.start == 0 ? &first : nullptr;
}

bool CLine::isInLink(int32_t index) const { return LinkAround(*this, index); }

bool CLine::lineEndsInLink(int32_t& length) const {
    const auto* link = TrailingLink(*this);
    length = link ? link->end - link->start : 0;
    return link;
}

void CLine::dropTrailingLink() {
    if (!TrailingLink(*this)) return;
    m_pLinks->ranges.pop_back();
    // Once the last range is gone the object goes too, which leaves the line like one that never
    // had a link.
    if (m_pLinks->ranges.empty()) m_pLinks.reset();
}

bool CLine::getLinkText(int32_t index, std::u16string& link) const {
    link.clear();
    const auto* range = LinkAround(*this, index);
    if (!range) return false;
    AppendCodes(*this, range->start, range->end, link);

    // Goes back while the part begins its line and the line before ends in a link. If that line
    // has a range 4..10 of 10 characters and this one 0..6, the result has 6 + 6 codes, and the
    // walk stops because 4 is not 0.
    const CLine* line = this;
    for (const auto* part = range; part && part->start == 0;) {
        line = line->getPrevLine();
        part = line ? TrailingLink(*line) : nullptr;
        std::u16string before;
        if (part) AppendCodes(*line, part->start, part->end, before);
        link.insert(0, before);
    }
    // The way forward starts again from this line and its own range, since the loop above has
    // moved `line` away.
    line = this;
    for (const auto* part = range; part && part->end == line->getCharCount();) {
        line = line->getNextLine();
        part = line ? LeadingLink(*line) : nullptr;
        if (part) AppendCodes(*line, part->start, part->end, link);
    }
    return true;
}

// ---- The text body

std::unique_ptr<CLineList> CLineList::copyAll() const {
    // The new body belongs to no frame until the caller sets m_pFrame, so getFrame gives null for
    // its lines.
    auto copy = std::make_unique<CLineList>();
    for (const CLine& line : *this) {
        CLine* added = copy->append(std::make_unique<CLine>(line));
        // What is drawn in place of its characters is not copied.
        if (line.m_Holds.rightToLeft) added->m_bNeedsLayout = true;
    }
    return copy;
}

CLine* CLineList::getLastComposed() const {
    const auto isPending = [](const CLine& line) { return line.m_bNeedsLayout || !line.isPlaced(); };
    CLine* line = m_pLastComposed ? m_pLastComposed : getLast();
    while (line && isPending(*line)) line = line->getPrevInList();
    while (line && line->getNextInList() && !isPending(*line->getNextInList())) line = line->getNextInList();
    return line;
}

CLine* CLineList::getNth(int32_t n) const {
    if (n > getCount()) return nullptr;
    CLine* line = getFirst();
    // Line n is n - 1 steps from the first. An empty body gives null.
    for (; line && n > 1; --n) line = line->getNextInList();
    return line;
}

int32_t CLineList::indexOf(const CLine& line) const {
    if (line.getOwnerList() != this) return 0;
    int32_t index = 1;
    // Counts back to the start of the body, so the cost grows with the line's place in it.
    for (const CLine* before = line.getPrevInList(); before; before = before->getPrevInList()) ++index;
    return index;
}

}  // namespace kx
