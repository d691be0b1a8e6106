// A document with random text, formats and objects, and random edits of its text.
#pragma once

#include <random>

#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/table/table_parts.h"
#include "tests/xwp/flow_document.h"

namespace kx {

// The same seed gives the same document and the same edits, whether or not it is laid out between them.
class RandomDocument : public FlowDocument {
public:
    // Bits to be combined with OR in the constructor's features. Many tests put has() before the
    // random draw, so a feature that is off often draws nothing. The same seed with another set of
    // features therefore gives a different document, not the same one with something added.
    enum Feature : uint32_t {
        kKeepRules = 1,
        kSections = 2,
        kObjects = 4,
        kFootnotes = 8,
        kTables = 16,
        kContinuous = 32,
        kVertical = 64,
        kFormats = 128,     // of paragraphs: borders, directions, breaks, tabs; page numbers in the text
        kPlaces = 256,      // floating objects of every kind, some of them turned
        kParagraphs = 512,  // the edits divide and join them
        kLooks = 1024,      // of characters, in all kinds of scripts and directions; list labels
        kMixtures = 2048    // tables that float, and objects in headers
    };

    // The first block is added with isFirst set, so it is a paragraph rather than a table, and
    // with kSections it also begins a section.
    RandomDocument(uint32_t seed, uint32_t features, bool isCramped)
        : FlowDocument(isCramped ? 0 : 30, isCramped ? 1 : 14), m_random(seed), m_features(features) {
        m_bEastAsianBreaks = m_bHangingPunctuation = seed % 2 == 0;
        for (int32_t i = 0; i < (isCramped ? 8 : 30); ++i) addBlock(nullptr, i == 0, 0);
        if (has(kContinuous)) moveToEndlessPage();
    }

    // What was changed: lines, or a frame.
    struct Edited {
        // An inclusive range of lines, possibly over several lines. Both stay null when an object
        // was changed.
        CLine* first = nullptr;
        CLine* last = nullptr;
        // Set by changeObject alone.
        CFrame* frame = nullptr;
    };
    // Makes one random edit. The choices are tried in turn, so each gets a share of what the
    // earlier ones left. With all three features on and objects present, about 1/4 of the edits
    // change an object, 1/4 a format (3/4 * 1/3), 1/8 divide or join paragraphs (1/2 * 1/4), and
    // the remaining 3/8 change characters.
    Edited edit() {
        if (has(kPlaces) && oneIn(4) && !m_objects.empty()) return changeObject();
        const CLocation at = pickPlace();
        if (has(kFormats) && oneIn(3)) return changeFormat(*at.line);
        if (has(kParagraphs) && oneIn(4)) return oneIn(2) ? dividePara(at) : joinParas(*at.line);
        CLine *first = at.line, *last = at.line;
        // Of ten kinds, 0 inserts up to 20 fragments, 1 to 4 insert one, 5 to 7 delete up to 6
        // characters, 8 deletes up to 200, and 9 replaces a single one.
        if (const int32_t kind = below(10); kind < 5) {
            insertCharsAt(*this, *first, at.index, cellsOf(kind == 0 ? words(20) : words(1)),
                          Undo::unrecorded);
        } else if (kind < 9) {
            // A deletion can run on into later lines, so the range ends at the line it reached.
            last = deleteText(at, kind == 8 ? 200 : 6);
        } else {
            // The size is 100 to 400 and stays in look after the edit, even if the character below
            // is left alone because it is not plain text.
            look.size = look.size2 = static_cast<uint16_t>(100 + 100 * below(4));
            if (IsPlainTextCharacter(*at.getChar()) && !IsLineBreakChar(*at.getChar()))
                *at.getChar() = *cellsOf(u"X").getAt(0);
        }
        return {first, last};
    }

    // Of all its texts, whatever lines and pieces they are in.
    std::u16string allText() {
        std::u16string text;
        for (int32_t i = 0; i < getTextCount(); ++i) {
            // Nothing is put between lines or texts, so that a different division into lines does
            // not show in the result.
            for (const CLocation& place : placesIn(i)) text += static_cast<char16_t>(place.getChar()->code);
        }
        return text;
    }
    // Half of the picks go straight to the body and the rest to any text, the body included. With
    // five texts the body gets 1/2 + 1/10 of them. The chosen text must have at least one place,
    // since below(0) would divide by zero.
    CLocation pickPlace() {
        const std::vector<CLocation> places = placesIn(below(2) ? 0 : below(getTextCount()));
        return places[below(static_cast<int32_t>(places.size()))];
    }

private:
    bool has(Feature feature) const { return m_features & feature; }
    // Gives 0 to limit - 1; limit must be positive. The plain remainder is the same on every
    // platform, as the standard fixes the output of mt19937 but not that of its distributions.
    int32_t below(int32_t limit) { return static_cast<int32_t>(m_random() % static_cast<uint32_t>(limit)); }
    bool oneIn(int32_t count) { return below(count) == 0; }

    // Joins 1 to most fragments, not necessarily whole words: "x" has no space after it, so "x"
    // and "the " give "xthe ".
    std::u16string words(int32_t most) {
        constexpr std::u16string_view kWords[] = {u"a ",
                                                  u"the ",
                                                  u"layout ",
                                                  u"well-known ",
                                                  u"(so), ",
                                                  u"\t",
                                                  u"한글 ",
                                                  u"שלום ",
                                                  u"12.5 ",
                                                  u"\v",
                                                  u"  ",
                                                  u"x",
                                                  u"incomprehensibilities. "};
        // Cases that are hard to break or shape: right-to-left and joined letters, Thai without
        // spaces, a surrogate pair, a soft hyphen, a zero-width space, full-width punctuation, a
        // combining accent and a no-break space.
        constexpr std::u16string_view kForeign[] = {
            u"العربية ", u"لا ",        u"ภาษาไทยเป็น", u"\xD83D\xDE00", u"co\u00ADoperate ",
            u"a\u200Bb", u"中文字符，", u"e\u0301a ",  u"\u00A0",       u"「日本語」"};
        std::u16string text;
        for (int32_t count = 1 + below(most); count > 0; --count)
            text += has(kLooks) && oneIn(3) ? kForeign[below(std::size(kForeign))]
                                            : kWords[below(std::size(kWords))];
        return text;
    }

    // Adds one paragraph or table to the cell, or to the body if cell is null. The depth counts
    // the tables around it. The settings in para and look are shared by the whole document, so
    // they are drawn anew here before any text is added.
    void addBlock(CFrame* cell, bool isFirst, int32_t depth) {
        para.align = static_cast<ParaAlign>(below(4));
        para.firstIndent = 120 * (below(3) - 1);
        para.spaceBefore = 60 * below(3);
        para.spaceAfter = 60 * below(3);
        // Gives exact in 1/5 of the cases, atLeast in 4/25 and percent in 16/25. The value below
        // depends on it: 100, 115 or 130 for percent, otherwise 100 to 400.
        para.lineRule = oneIn(5) ? LineRule::exact : oneIn(5) ? LineRule::atLeast : LineRule::percent;
        para.lineValue = para.lineRule == LineRule::percent ? 100 + 15 * below(3) : 100 * (1 + below(4));
        para.widowControl = has(kKeepRules) && !oneIn(3);
        para.keepWithNext = has(kKeepRules) && oneIn(4);
        para.keepLinesTogether = has(kKeepRules) && oneIn(5);
        // Offsets run from -80 to 80. Negative ones wrap in the cast, so -80 is stored as 65456.
        look.verticalOffset = static_cast<uint16_t>(oneIn(4) ? 40 * (below(5) - 2) : 0);
        if (has(kFormats)) decorate();
        // The depth limit ends the recursion through addRandomTable: a cell of a body table may
        // hold another table, but the cells of that one get paragraphs only.
        if (has(kTables) && !isFirst && depth < 2 && oneIn(6)) return addRandomTable(cell, depth);

        CLine& line = add(words(cell && !oneIn(8) ? 4 : 25), cell);
        if (has(kLooks)) varyLooks(line);
        if (has(kFormats) && oneIn(6)) {
            // The last character is spared, because it ends the paragraph.
            CTextChar& number = *line.getChar(below(line.getCharCount() - 1));
            number = *cellsOf(u"#").getAt(0);
            number.setSubKind(kPageNumberText);
        }
        // Sections begin in the body only. The kind is page in 1/3 of the cases, oddPage in 1/9
        // and continuous in 5/9.
        if (has(kSections) && !cell && (isFirst || oneIn(6))) {
            const BreakKind kind = oneIn(3)   ? BreakKind::page
                                   : oneIn(6) ? BreakKind::oddPage
                                              : BreakKind::continuous;
            SectionFurniture& furniture = beginSection(line, kind, 1 + below(2)).furniture.emplace();
            furniture.headers.normal = makeFurniture(FrameType::header, words(12));
            furniture.footers.even = makeFurniture(FrameType::footer, u"page #");
            if (has(kMixtures)) decorateHeader(*furniture.headers.normal);
            furniture.titlePage = furniture.evenAndOdd = oneIn(2);
            line.m_pSection->isVertical = has(kVertical) && !oneIn(3);
            line.m_pSection->textAnchor = static_cast<TextAnchor>(below(3));
        } else if (has(kSections) && !cell && oneIn(12)) {
            // The break is carried by the character that ends the paragraph, and only where no new
            // section begins.
            line.m_Chars.getLast()->setSubKind(oneIn(2) ? kPageBreak : kColumnBreak);
        }
        if (has(kObjects) && oneIn(4)) addObject(line);
        if (has(kFootnotes) && oneIn(cell ? 12 : 3))
            addFootnote(line, below(line.getCharCount()), words(oneIn(5) ? 60 : 8));
    }

    // As editors do it, so that both halves are lines of their own at once.
    Edited dividePara(const CLocation& at) {
        // The new paragraph end stays with the first half, hence the split at index + 1: dividing
        // "abcdef" at 3 gives "abc\n" and "def".
        insertCharsAt(*this, *at.line, at.index, cellsOf(u"\n"), Undo::unrecorded);
        CLine* second = splitLine(*this, *at.line, at.index + 1);
        return {at.line, second ? second : at.line};
    }

    // Joins the paragraph of this line to the one after it. Where that is not possible, nothing
    // changes and the last line is returned as the edited one.
    Edited joinParas(CLine& line) {
        CLine* last = line.getParaLastLine();
        CLine* next = last->getNextLine();
        // Takes the last line of a paragraph and walks back to its start, looking for a character
        // that anchors a table.
        const auto holdsTable = [&](const CLine& lastOfPara) {
            for (const CLine* at = &lastOfPara;; at = at->getPrevLine()) {
                const bool holds = std::ranges::any_of(at->m_Chars, [&](const CTextChar& cell) {
                    const CFrame* frame = cell.getAnchoredFrame(this);
                    return frame && frame->getTable();
                });
                if (holds || at->m_bParaStart) return holds;
            }
        };
        // The test for next comes first, as the others read it. The paragraphs must belong to the
        // same note, or both to none, and the second must not begin a section.
        const bool mayJoin = next && !next->m_pSection && next->m_nNoteId == last->m_nNoteId &&
                             !holdsTable(*last) && !holdsTable(*next->getParaLastLine());
        if (!mayJoin) return {last, last};
        // The character that ends the paragraph goes first, then the flags on both sides of the
        // seam. The lines stay separate but now belong to one paragraph.
        deleteChars(*this, *last, last->getCharCount() - 1, 1, Undo::unrecorded);
        last->m_bParaEnd = next->m_bParaStart = false;
        CLine* const end = next->getParaLastLine();
        // Every line carries its own format and style, so all lines of the second half must take
        // over those of the first.
        for (CLine* at = next; at != end->getNextLine(); at = at->getNextLine()) {
            at->m_nParaAttr = last->m_nParaAttr;
            at->m_nStyleId = last->m_nStyleId;
        }
        return {last, end};
    }

    Edited changeObject() {
        CFrame& frame = *m_objects[below(static_cast<int32_t>(m_objects.size()))];
        // Inline objects are only resized; a position of their own is changed for floating ones
        // alone.
        if (frame.isInline() || oneIn(2)) {
            frame.m_rcFrame.right = frame.m_rcFrame.left + 200 + below(1200);
            frame.m_rcFrame.bottom = frame.m_rcFrame.top + 100 + below(900);
        } else {
            // Moves by -300 to 299 in each direction, starting from the present position.
            frame.m_nPosX += below(600) - 300;
            frame.m_nPosY += below(600) - 300;
        }
        return {.frame = &frame};
    }

    Edited changeFormat(CLine& line) {
        CLine *first = line.getParaFirstLine(), *last = line.getParaLastLine();
        // Starting from the present format keeps what decorate does not set, such as alignment and
        // line spacing.
        para = m_ParaAttrPool.get(line.m_nParaAttr);
        decorate();
        // The pool is indexed by value, so the changed format gets an index of its own and other
        // paragraphs with the old index keep theirs.
        const int32_t attr = m_ParaAttrPool.findOrAdd(para);
        const int32_t style = 1 + below(2);  // on which the spaces of its neighbours may depend
        for (CLine* at = first; at != last->getNextLine(); at = at->getNextLine()) {
            at->m_nParaAttr = attr;
            at->m_nStyleId = style;
        }
        return {first, last};
    }

    // Sets each of its fields in para on every call, so that nothing is left over from the block
    // before.
    void decorate() {
        para.borderSides = static_cast<uint8_t>(oneIn(3) ? below(32) : 0);
        para.borderSpaceTop = 40 * below(3);
        para.borderSpaceBottom = 30 * below(2);
        para.pageBreakBefore = oneIn(15);
        para.dropsSpaceBetween = oneIn(2);
        para.rightToLeft = oneIn(5);
        para.leftIndent = 120 * below(4);
        para.rightIndent = 120 * below(3);
        para.tabs = {};
        if (oneIn(3)) para.tabs = {{600 + 600 * below(4), '.', static_cast<TabKind>(below(4))}};
    }

    // Gives runs of 1 to 12 characters a look of their own. The last character, which ends the
    // paragraph, keeps its look.
    void varyLooks(CLine& line) {
        const CCharAttr plain = look;
        int32_t rest = 0;
        for (int32_t i = 0; i + 1 < line.getCharCount(); ++i, --rest) {
            if (rest <= 0) {
                rest = 1 + below(12);
                // Each run starts from the plain look, or the changes would pile up from run to
                // run.
                look = plain;
                if (oneIn(3)) look.size = look.size2 = static_cast<uint16_t>(100 + 60 * below(5));
                look.letterSpacing = static_cast<int16_t>(oneIn(4) ? 20 * (below(5) - 2) : 0);
                look.spacingInTwips = oneIn(2);
                look.widthScale = static_cast<uint16_t>(oneIn(5) ? 50 + 50 * below(4) : 0);
                look.effects = oneIn(5) ? kSuperscript : oneIn(5) ? kBold : 0;
                look.hidden = oneIn(10);
                look.allCaps = oneIn(8);
            }
            line.getChar(i)->attrIndex = m_CharAttrPool.findOrAdd(look);
        }
        // Later text must not inherit the look of the last run.
        look = plain;
        if (oneIn(4)) {
            // The label goes in after the runs are done. The loop below must cover exactly its
            // four characters, the tab included.
            line.m_Chars.insertAllAt(0, cellsOf(u"12.\t"));
            for (int32_t i = 0; i < 4; ++i) line.getChar(i)->setSubKind(kListLabel);
        }
    }

    // Anchors an object at a random character of the line. A wrap of 0 to 2 is a WrapMode for a
    // floating object, while 3 stands for an inline one.
    void addObject(CLine& line) {
        const int32_t index = below(line.getCharCount()), width = 200 + below(1200),
                      height = 100 + below(900);
        const FrameType type = oneIn(3) ? FrameType::textBox : FrameType::rectangle;
        const int32_t x = below(2000), y = below(400), wrap = below(4);
        const bool isPicture = has(kPlaces) && wrap != 3 && type == FrameType::rectangle && oneIn(3);
        CFrame& frame = wrap == 3 ? addInline(line, index, width, height, type)
                                  : addFloating(line, index, {x, y, x + width, y + height},
                                                static_cast<WrapMode>(wrap), type, isPicture);
        m_objects.push_back(&frame);
        // For floating objects kPlaces replaces this choice just below.
        if (oneIn(3) && line.getFrame()->m_nType == FrameType::body)
            frame.m_nVertRelative = VertRelative::margin;
        if (has(kPlaces) && wrap != 3) {
            frame.m_nHorzRelative = static_cast<HorzRelative>(below(5));
            frame.m_nVertRelative = static_cast<VertRelative>(below(5));
            frame.m_nWrapSide = oneIn(4) ? static_cast<WrapSide>(1 + below(3)) : WrapSide::both;
            frame.m_rcWrapDist = {50 * below(3), 50 * below(3), 50 * below(3), 50 * below(3)};
            if (oneIn(4)) frame.setRotation(30 * below(12));
        }
        if (type != FrameType::textBox) return;
        frame.m_Fit.rule = Autofit::growFrame;
        if (has(kLooks)) {
            frame.m_Fit.autoWidth = oneIn(3);
            frame.m_Fit.noWrap = oneIn(4);
            frame.m_bVerticalText = oneIn(4);
            // Directions 2 to 6 go with vertical text, and 0 with horizontal text.
            frame.m_nTextDirection = static_cast<uint8_t>(frame.m_bVerticalText ? 2 + below(5) : 0);
        }
        add(words(4), &frame);
        // Makes the text of the box open to edits and part of allText.
        m_texts.push_back(&frame);
    }

    // The object may start up to 500 above its reference. It is not entered in m_objects, so
    // changeObject leaves it alone.
    void decorateHeader(CFrame& header) {
        const int32_t x = below(3000), y = below(1500) - 500;
        addFloating(*header.getFirstLine(), 0, {x, y, x + 200 + below(900), y + 100 + below(900)},
                    static_cast<WrapMode>(below(3)));
    }

    void addRandomTable(CFrame* holder, int32_t depth) {
        // The number of cells is drawn once and the row copied, so all rows have the same 1 to 3
        // cells.
        std::vector<Texts> rows(1 + below(depth == 0 ? 14 : 3), Texts(1 + below(3)));
        // The mark is left out of the first row and of rows with a single cell.
        for (size_t r = 1; r < rows.size(); ++r) rows[r][0] = rows[r].size() > 1 && oneIn(3) ? u"^" : u"";
        CTable& table = addTable(rows, depth == 0 ? 1100 : 500, holder);
        table.m_nHeaderRows = below(2);
        // Only short tables of the body float. They join m_objects, so that edits can move and
        // resize them too.
        if (has(kMixtures) && !holder && rows.size() < 5 && oneIn(2)) {
            CFrame& frame = table.getFrame();
            frame.m_nInlineMode = 0;
            frame.m_nWrapMode = static_cast<WrapMode>(below(3));
            frame.m_nHorzRelative = HorzRelative::column;
            frame.m_nVertRelative = oneIn(3) ? VertRelative::page : VertRelative::paragraph;
            frame.m_nPosX = below(2000);
            frame.m_nPosY = below(800) - 200;
            m_objects.push_back(&frame);
        }
        for (CTableCell* cell : table.getCells()) {
            cell->m_nMinHeight = oneIn(6) ? below(1000) : 0;
            cell->m_bKeepWhole = oneIn(8);
            cell->getFrame()->m_nTextAnchor = static_cast<TextAnchor>(below(3));
            if (has(kLooks) && depth == 1 && oneIn(4)) {
                cell->getFrame()->m_bVerticalText = true;
                cell->getFrame()->m_nTextDirection = static_cast<uint8_t>(2 + below(5));
            }
            // The cell must be emptied before addBlock fills it. It is entered in m_texts first,
            // so an outer cell comes before the cells nested in it.
            cell->getFrame()->getLineList()->removeAll();
            m_texts.push_back(cell->getFrame());
            addBlock(cell->getFrame(), false, depth + 1);
        }
    }

    // The notes are not counted with kContinuous, which keeps them out of both edits and allText.
    int32_t getTextCount() const {
        return 1 + static_cast<int32_t>(m_texts.size()) +
               (has(kContinuous) ? 0 : m_FootnoteSettings.noteCount);
    }

    // Text 0 is the body; cells and boxes follow, then the notes. Anchors that the layout made are left out.
    std::vector<CLocation> placesIn(int32_t text) {
        // Notes are numbered from 1 after the frames. With three frames, texts 1 to 3 give note 0
        // and use m_texts[0] to m_texts[2], while text 4 is note 1.
        const int32_t note = std::max(text - static_cast<int32_t>(m_texts.size()), 0);
        const CFrame* frame = text > 0 && note == 0 ? m_texts[text - 1] : nullptr;
        CLine* line = note > 0         ? findNoteLine(*this, NoteKind::footnote, note)
                      : !frame         ? getFirstLine(*this)
                      : frame->m_pCell ? getCellFirstLine(*frame->m_pCell)
                                       : frame->getFirstLine();
        std::vector<CLocation> places;
        // A change of note number ends the text, so a walk through one note does not run into the
        // next.
        for (; line && line->m_nNoteId == note; line = line->getNextLine()) {
            for (int32_t i = 0; i < line->getCharCount(); ++i) {
                const CFrame* anchored = line->getChar(i)->getAnchoredFrame(this);
                // A table divided by the layout has an anchor for each part; only that of the
                // first part counts.
                if (!anchored || !anchored->getTable() || !GetPrevTablePart(*anchored->getTable()))
                    places.emplace_back(line, i);
            }
        }
        return places;
    }

    // Letters only, within the paragraph.
    CLine* deleteText(CLocation at, int32_t most) {
        // The index stays put while characters close up behind it, and moves to the next line when
        // this one runs out. The character that ends the paragraph is never deleted, so the search
        // for a next character stops there at the latest.
        for (int32_t count = 1 + below(most); count > 0; --count) {
            while (!at.getChar()) at.set(at.line->getNextLine(), 0);
            if (!IsPlainTextCharacter(*at.getChar()) || IsLineBreakChar(*at.getChar())) break;
            deleteChars(*this, *at.line, at.index, 1, Undo::unrecorded);
        }
        return at.line;
    }

    // Every random choice advances this one generator, so one more or one fewer draw anywhere
    // changes all that follows.
    std::mt19937 m_random;
    uint32_t m_features;
    // Cells and text boxes in the order they were added, which fixes their text numbers.
    std::vector<const CFrame*> m_texts;
    // What changeObject may pick: inline and floating objects and floating tables.
    std::vector<CFrame*> m_objects;
};

}  // namespace kx
