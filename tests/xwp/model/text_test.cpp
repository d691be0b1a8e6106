// The text of a document as a whole: walked, searched and changed, across lines, frames and pages.

#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/counted_paragraph.h"
#include "engine/xwp/model/doc_position.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// Twenty paragraphs of uneven length, broken into lines of at most `width` characters, over three pages.
void FillThreePages(TextDocument& document, int width) {
    // A braced list is evaluated from left to right, so frames[0], [1] and [2] are the columns of
    // pages 1, 2 and 3.
    std::vector<CFrame*> frames{&document.addPage(), &document.addPage(), &document.addPage()};
    for (int i = 0; i < 20; ++i) {
        // The lengths before the mark run 0, 7, 14, 21, 28, 4, 11 and so on, at most 29. The first
        // paragraph is empty but for its mark, and each has a letter of its own, so a misplaced
        // character shows.
        std::u16string text(i * 7 % 31, static_cast<char16_t>(u'a' + i));
        text += u'\n';
        for (size_t at = 0; at < text.size(); at += width) {
            // Paragraphs 0 to 6 go to the first page, 7 to 13 to the second and 14 to 19 to the
            // third. With width 3 the eight characters of paragraph 1 become lines of 3, 3 and 2;
            // with width 100 each paragraph is one line.
            TextDocument::addLine(*frames[i / 7], std::u16string_view(text).substr(at, width));
        }
    }
}

// Adds the lengths of the lines before the location to its index. The end of a line and the start
// of the next one give the same offset. The location's line must be in the chain from firstLine,
// because the loop has no test for its end.
int32_t OffsetOf(const TextDocument& document, const CLocation& location) {
    int32_t offset = location.index;
    for (const CLine* line = document.firstLine(); line != location.line; line = line->getNextLine()) {
        offset += line->getCharCount();
    }
    return offset;
}

TEST(TextWalk, EveryPlaceIsMetForwardAndBack) {
    for (int width : {3, 10, 100}) {
        TextDocument document;
        FillThreePages(document, width);
        // The last place that a walk reaches is the final paragraph mark itself, not the place
        // behind it.
        int32_t last = static_cast<int32_t>(document.text().size()) - 1;

        CLocation at(document.firstLine(), 0);
        for (int32_t offset = 0; offset < last; ++offset) {
            ASSERT_EQ(OffsetOf(document, at), offset) << width;
            ASSERT_NE(at.moveForward(), Moved::no);
        }
        // The refused move must also leave the location where it was: the loop back begins by
        // comparing it with `last`.
        EXPECT_EQ(at.moveForward(), Moved::no);
        for (int32_t offset = last; offset > 0; --offset) {
            ASSERT_EQ(OffsetOf(document, at), offset) << width;
            ASSERT_NE(at.moveBack(), Moved::no);
        }
        EXPECT_EQ(at.moveBack(), Moved::no);
    }
}

TEST(TextWalk, ThousandsOfParagraphsReadTheSameByLocations) {
    TextDocument document;
    std::u16string text;
    for (int page = 0; page < 100; ++page) {
        CFrame& column = document.addPage();
        for (int i = 0; i < 100; ++i) {
            // Lines have 1 to 13 equal characters before a mark. Their codes lie between 0x4E00
            // and 0x9DFF, so none is a paragraph mark or half of a surrogate pair, and the code
            // changes with the length of the text so far.
            std::u16string line(1 + (page + i) % 13, static_cast<char16_t>(0x4E00 + text.size() % 0x5000));
            // The lines at i = 2, 5, 8 and so on have no mark and run on into the next one. The
            // last line of a page, i = 99, has one, so no paragraph crosses a page here.
            if ((i + 1) % 3) line += u'\n';
            TextDocument::addLine(column, line);
            text += line;
        }
    }
    std::u16string forward, back;
    CLocation at(document.firstLine(), 0);
    // The character is read before the step, so the last one is included although the move after
    // it fails. The second loop then starts on that same character.
    do {
        forward += static_cast<char16_t>(at.getCharAround(Side::after)->code);
    } while (at.moveForward() != Moved::no);
    EXPECT_TRUE(forward == text);
    do {
        back += static_cast<char16_t>(at.getCharAround(Side::after)->code);
    } while (at.moveBack() != Moved::no);
    // The text was collected from its end, so it is compared in reverse.
    EXPECT_TRUE(std::equal(back.rbegin(), back.rend(), text.begin(), text.end()));
}

TEST(TextWalk, ParagraphsRunOnFromFrameToFrame) {
    TextDocument document;
    CFrame& first = document.addPage();
    document.addPage();  // without text: passed over
    CFrame& third = document.addPage();
    CLine& start = TextDocument::addLine(first, u"one ");
    CLine& middle = TextDocument::addLine(third, u"two ");
    CLine& end = TextDocument::addLine(third, u"three\n");
    CLine& next = TextDocument::addLine(third, u"four\n");

    EXPECT_EQ(start.getNextLine(), &middle);
    EXPECT_EQ(middle.getPrevLine(), &start);
    EXPECT_EQ(end.getParaFirstLine(), &start);
    EXPECT_EQ(start.getParaLastLine(), &end);
    // Asked of the middle line, the count still covers the whole paragraph: 4 + 4 + 6 characters,
    // the mark included.
    EXPECT_EQ(middle.getParaCharCount(), 14);
    EXPECT_EQ(next.getNextLine(), nullptr);
    // The place after the last character of one line is the place before the first of the next,
    // even with a page between them.
    EXPECT_TRUE(CLocation(&start, 4).isSamePosition(CLocation(&middle, 0)));

    CLocation at(&middle, 1);
    // The end of a paragraph is the place before its mark, so getChar gives the mark and not the
    // first letter of "four".
    ASSERT_TRUE(at.moveToParaEnd());
    EXPECT_EQ(at.getChar()->code, kParagraphMark);
    ASSERT_TRUE(at.moveToParaStart());
    EXPECT_EQ(at.line, &start);
}

TEST(TextWalk, LeadsThroughWhatHangsInTheText) {
    TextDocument document;
    CLine& line = TextDocument::addLine(document.addPage(), u"abcd\n");
    // Both boxes are hung at index 2, so the second one pushes the anchor of the first to index 3.
    // Reading forward meets "yes" before "no".
    for (std::u16string_view text : {u"no\n", u"yes\n"}) {
        CFrame& box = document.addAnchored(line, 2, FrameType::textBox);
        box.createContent();
        TextDocument::addLine(box, text);
    }
    // The code of an anchor is the id of its frame, so a star stands for it in the expected
    // strings.
    auto codeAt = [](const CLocation& at) {
        const CTextChar& cell = *at.getChar();
        return cell.getKind() == CharKind::anchor ? '*' : static_cast<char>(cell.code);
    };
    CLocation at(&line, 0);
    std::string forward(1, codeAt(at)), back;
    // Twelve moves are just enough for the 13 characters expected. The limit ends a walk that
    // never arrives at the d.
    for (int i = 0; i < 12 && at.getChar()->code != 'd'; ++i) {
        ASSERT_NE(at.moveForward(Through::objects), Moved::no) << forward;
        forward += codeAt(at);
    }
    EXPECT_EQ(forward, "ab*yes\n*no\ncd");
    for (int i = 0; i < 14 && (at.line != &line || at.index > 0); ++i) {
        ASSERT_NE(at.moveBack(Through::objects), Moved::no) << back;
        back += codeAt(at);
    }
    // On the way back a box is entered at its end, so its text comes out reversed and its anchor
    // follows it.
    EXPECT_EQ(back, "c\non*\nsey*ba");
}

// ---- Random edits, against a plain array of what the text should be

struct Unit {
    CharKind kind;
    // For an anchor this is the id of the frame, so comparing units also tells whether the right
    // frame hangs there.
    int32_t code;
    friend bool operator==(const Unit&, const Unit&) = default;
};

// Holds a document and, in `plain`, the units that its text should have. Each edit picks a random
// place and changes both in its own way; moveLines and layOut must leave the text alone and so do
// not touch `plain`. The test compares units() with `plain` after the edits.
class EditedText {
public:
    // Each of the four pages gets a quarter of the paragraphs, ten units each: 8 paragraphs make
    // 80 units and 8000 make 80000.
    EditedText(int seed, int paragraphCount) : m_random(seed) {
        for (int i = 0; i < 4; ++i) {
            document.addPage();
            for (int32_t n = paragraphCount / 4; n > 0; --n) {
                TextDocument::addLine(*frame(i), u"some text\n");
                insertPlain(static_cast<int32_t>(plain.size()), u"some text\n");
            }
        }
    }

    // A number from 0 to n - 1. n must not be zero, because it is a divisor.
    int32_t below(size_t n) { return static_cast<int32_t>(m_random() % n); }
    CFrame* frame(int i) { return document.m_Pages.getPage(i + 1)->m_pColumns->getFirst(); }

    std::vector<Unit> units() const {
        std::vector<Unit> all;
        // The chain of lines does not enter the frames that hang in the text, so such a frame
        // counts as its one anchor.
        for (const CLine* line = document.firstLine(); line; line = line->getNextLine()) {
            for (const CTextChar& cell : line->m_Chars) all.push_back({cell.getKind(), cell.code});
        }
        return all;
    }
    // A place and its offset in the plain text. Of the two names that a seam has, either may come out.
    CLocation pick(int32_t& offset) {
        // The place behind the last unit is never picked, and the text must not be empty.
        offset = below(plain.size());
        int32_t left = offset;
        CLine* line = document.firstLine();
        // An offset beyond the line always goes on to the next; one just at its end does so by
        // chance. With lines of ten units, offset 10 comes out as {first, 10} or {second, 0}.
        while (left > line->getCharCount() ||
               (left == line->getCharCount() && line->getNextLine() && below(2))) {
            left -= line->getCharCount();
            line = line->getNextLine();
        }
        return {line, left};
    }
    std::u16string randomText(int longest) {
        std::u16string text;
        // The units run from 32 to 0xFFFE, so no paragraph mark is typed, but single surrogates
        // are. The length is 1 to `longest`.
        for (int32_t n = 1 + below(longest); n > 0; --n) text += static_cast<char16_t>(32 + below(0xFFDF));
        return text;
    }
    void insertPlain(int32_t offset, std::u16string_view text) {
        std::vector<Unit> added;
        for (char16_t unit : text) added.push_back({CharKind::text, unit});
        plain.insert(plain.begin() + offset, added.begin(), added.end());
    }

    void type() {
        int32_t offset;
        CLocation at = pick(offset);
        std::u16string text = randomText(12);
        // A failed assertion leaves only this method, before `plain` is changed; the loop of the
        // test goes on to its own comparison.
        ASSERT_TRUE(at.insertText(text.data(), static_cast<int32_t>(text.size()), Undo::recorded));
        insertPlain(offset, text);
    }
    void erase() {
        int32_t offset;
        CLocation at = pick(offset);
        // Zero to seven characters, and no more than the line still has, because deleteChars is
        // given a single line.
        int32_t count = std::min(below(8), at.line->getCharCount() - at.index);
        // Short texts are not cut. Together with the limits in dropLine this keeps at least 60
        // units, so pick always has something to choose from.
        if (plain.size() < 100 || count == 0) return;
        ASSERT_TRUE(deleteChars(document, *at.line, at.index, count, Undo::recorded));
        plain.erase(plain.begin() + offset, plain.begin() + offset + count);
    }
    void paste() {
        int32_t offset;
        CLocation at = pick(offset);
        const std::u16string text = randomText(80);
        const CTextCharArray cells(text.data(), static_cast<int32_t>(text.size()), 0);
        ASSERT_TRUE(insertCharsAt(document, *at.line, at.index, cells, Undo::unrecorded));
        insertPlain(offset, text);
    }
    void hangFrame() {
        int32_t offset;
        CLocation at = pick(offset);
        const CFrame& added = document.addAnchored(*at.line, at.index);
        // The id is known only once the frame has been added, so the plain text follows the
        // document here.
        plain.insert(plain.begin() + offset, Unit{CharKind::anchor, added.getId()});
    }
    // The end of one frame's text becomes the start of the next one's, or the other way round.
    void moveLines() {
        int i = below(3);
        CLineList& upper = *frame(i)->getLineList();
        CLineList& lower = *frame(i + 1)->getLineList();
        if (below(2)) {
            // Taking from the end and putting in front keeps the order: of A B C D, first D and
            // then C go over, and the lower frame begins with C D. A frame with one line gives
            // none.
            for (int32_t n = upper.getCount() / 2; n > 0; --n) lower.prepend(upper.unlink(*upper.getLast()));
        } else {
            upper.appendAll(lower);
        }
    }

    void dropLine() {
        int32_t offset;
        CLocation at = pick(offset);
        if (plain.size() < 100 || at.line->getCharCount() > 40) return;
        // Going back by the index finds the start of the line under either name of a seam. The
        // units go first, because their number is read from the line that is then removed.
        auto first = plain.begin() + (offset - at.index);
        plain.erase(first, first + at.line->getCharCount());
        at.line->getOwnerList()->remove(*at.line);
    }

    // As if the text had been laid out: lines say what they hold and are clean.
    void layOut() {
        for (CLine* line = document.firstLine(); line; line = line->getNextLine()) {
            // The flag is worked out from the cells, so it also becomes false for a line that has
            // lost its last anchor.
            line->m_Holds.anchors =
                std::any_of(line->m_Chars.begin(), line->m_Chars.end(),
                            [](const auto& cell) { return cell.getKind() == CharKind::anchor; });
            line->m_bNeedsLayout = false;
        }
    }

    void checkAnchors() const {
        std::vector<int32_t> hanging;
        for (const Unit& unit : plain) {
            if (unit.kind == CharKind::anchor) hanging.push_back(unit.code);
        }
        for (const CFrame& frame : document.m_Frames) {
            bool hangs = std::find(hanging.begin(), hanging.end(), frame.getId()) != hanging.end();
            // Checked both ways: a frame whose anchor was deleted has no line, and for the others
            // line and index must still lead to their anchor after all that was inserted, cut or
            // moved before it.
            ASSERT_EQ(frame.m_pAnchorLine != nullptr, hangs) << frame.getId();
            if (!hangs) continue;
            const CTextChar* anchor = frame.m_pAnchorLine->getChar(frame.m_nAnchorIndex);
            ASSERT_TRUE(anchor && anchor->getAnchoredFrame(&document) == &frame) << frame.getId();
        }
    }

    TextDocument document;
    std::vector<Unit> plain;

private:
    // The standard fixes the numbers of this generator for a seed, so a seed and step that fail
    // will fail again.
    std::mt19937 m_random;
};

TEST(RandomEdits, LeaveWhatAPlainTextWouldHold) {
    using Edit = void (EditedText::*)();
    const Edit edits[] = {&EditedText::type,     &EditedText::type,      &EditedText::erase,
                          &EditedText::paste,    &EditedText::hangFrame, &EditedText::moveLines,
                          &EditedText::dropLine, &EditedText::layOut};
    for (int seed = 1; seed <= 6; ++seed) {
        // The last seed runs on 80000 units, where comparing after every step would be slow. It is
        // compared at each fiftieth step, 30 times instead of 1500.
        bool isLong = seed == 6;
        EditedText text(seed, isLong ? 8000 : 8);
        for (int step = 0; step < 1500; ++step) {
            int which = text.below(std::size(edits));
            (text.*edits[which])();
            if (isLong && step % 50) continue;
            ASSERT_TRUE(text.units() == text.plain)
                << "seed " << seed << ", step " << step << ", edit " << which;
        }
        text.checkAnchors();
    }
}

// ---- Size

// Lines, frames and looks beyond every 16-bit number, and a text of every UTF-16 unit.
TEST(TextSize, NoNumberWraps) {
    constexpr int32_t kMany = 70000;
    TextDocument document;
    CFrame& column = document.addPage();
    CCharAttr attr;
    for (int32_t i = 0; i < kMany; ++i) {
        CLine& line = TextDocument::addLine(column, std::u16string{static_cast<char16_t>(i), u'\n'});
        attr.textColor = i;
        // Each colour is a new look, so the indexes in the pool also go beyond 65535.
        line.getChar(0)->attrIndex = document.m_CharAttrPool.findOrAdd(attr);
    }
    // Raises the id that the picture will get beyond 16 bits. Its anchor must hold that id
    // undivided to find the frame again.
    document.m_nLastFrameId += kMany;
    CLine* last = column.getLastLine();
    const CFrame& picture = document.addAnchored(*last, 0);

    EXPECT_EQ(column.getLineList()->getCount(), kMany);
    EXPECT_EQ(last->getChar(0)->getAnchoredFrame(&document), &picture);
    int32_t i = 0;
    for (const CLine& line : *column.getLineList()) {
        // The picture was hung at the start of the last line and has pushed its letter to index 1.
        const CTextChar& cell = *line.getChar(&line == last ? 1 : 0);
        ASSERT_EQ(cell.code, static_cast<char16_t>(i));
        ASSERT_EQ(document.getCharAttr(cell).textColor, static_cast<uint32_t>(i));
        ++i;
    }
    // Two units for each line and one for the anchor: 140001.
    EXPECT_EQ(document.m_Pages.getPage(1)->getPlainText().size(), size_t{2 * kMany + 1});
}

// ---- Search

TEST(TextSearch, FindsMarksAndTextByKindAndCode) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& line = TextDocument::addLine(column, u"abc\n");
    CLine& second = TextDocument::addLine(document.addPage(), u"cd\n");
    // The b is now a bookmark, so a search for the code of a b must not find it.
    line.getChar(1)->setKindAndSubKind(CharKind::bookmark, kBookmarkStart);
    second.getChar(1)->setKindAndSubKind(CharKind::field, kFieldStart | kDeletableMark);

    struct Case {
        const char* what;
        CharPattern pattern;
        const CLine* foundIn;
        int32_t index;
    };
    const Case cases[] = {
        {"any character", {}, &line, 0},
        {"a kind", {CharKind::bookmark}, &line, 1},
        {"a flag among others", {CharKind::field, kFieldStart}, &second, 1},
        {"text alone has a code", {{}, {}, 'b'}, nullptr, 0},
        {"across pages", {{}, {}, 'c'}, &line, 2},
        {"no ordinary text", {CharKind::text, {}, {}, true}, &line, 1},
    };
    for (const Case& c : cases) {
        // The search starts with the character at the location itself: "any character" is found at
        // index 0. The field is on the second page, so that case must go on beyond the first line.
        CLocation at(&line, 0);
        EXPECT_EQ(at.findForward(c.pattern), c.foundIn != nullptr) << c.what;
        if (!c.foundIn) continue;
        EXPECT_EQ(at.line, c.foundIn) << c.what;
        EXPECT_EQ(at.index, c.index) << c.what;
    }
}

TEST(TextSearch, SkipsFieldsWithThoseInThem) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& line = TextDocument::addLine(column, u"x[a[b");
    CLine& rest = TextDocument::addLine(column, u"]c]y\n");
    for (CLine* each : {&line, &rest}) {
        // The cells now read x, start, a, start, b on one line and end, c, end, y on the next: one
        // field inside another, and both across the seam.
        for (CTextChar& cell : each->m_Chars) {
            if (cell.code == '[') cell = CTextChar::make(7, 0, CharKind::field, kFieldStart);
            if (cell.code == ']') cell = CTextChar::make(7, 0, CharKind::field, kFieldEnd);
        }
    }
    CLocation at(&line, 1);
    EXPECT_EQ(at.getFieldNeighbourCode(Side::after), 7);
    EXPECT_EQ(at.getFieldNeighbourCode(Side::before), -1);
    // The first end mark closes only the inner field. The skip must go on to the second one and
    // stops behind it, on the y.
    ASSERT_TRUE(at.skipFieldForward(true));
    EXPECT_EQ(at.getChar()->code, 'y');
    ASSERT_TRUE(at.skipFieldBackward(true));
    EXPECT_TRUE(at.isSamePosition({&line, 1}));
    EXPECT_FALSE(CLocation(&line, 0).skipFieldForward(false));
}

// ---- Order and remembered places

TEST(TextPlaces, AreOrderedAcrossLinesAndPages) {
    TextDocument document;
    CFrame& first = document.addPage();
    CFrame& second = document.addColumn(*first.m_pPage);
    CFrame& third = document.addPage();
    std::vector<CLocation> inOrder;
    for (CFrame* frame : {&first, &second, &third}) {
        for (int i = 0; i < 3; ++i) {
            CLine& line = TextDocument::addLine(*frame, u"ab\n");
            // The third line of each frame has no place yet. It must still count as later than the
            // two above it, so the baseline alone cannot decide.
            line.m_nBaseline = i < 2 ? 300 * i : CLine::kUnplaced;
            inOrder.push_back({&line, 0});
            inOrder.push_back({&line, 2});
        }
    }
    for (size_t i = 0; i < inOrder.size(); ++i) {
        for (size_t j = 0; j < inOrder.size(); ++j) {
            // A place counts as before itself, hence i <= j. OrderPositions says whether it had to
            // swap the two, so for equal places it says no.
            EXPECT_EQ(IsPositionBefore(inOrder[i], inOrder[j]), i <= j) << i << " and " << j;
            CLocation a = inOrder[i], b = inOrder[j];
            EXPECT_EQ(OrderPositions(a, b), i > j);
            EXPECT_EQ(a.line, inOrder[std::min(i, j)].line);
        }
    }
}

TEST(TextPlaces, AreFoundAgainAfterANewLayout) {
    TextDocument document;
    CFrame& column = document.addPage();
    TextDocument::addLine(column, u"first\n");
    CLine& line = TextDocument::addLine(column, u"The quick brown fox ");
    CLine& next = TextDocument::addLine(column, u"jumps over\n");
    CDocPosition place;
    ASSERT_TRUE(place.set(&document, &column, &next, 5));
    EXPECT_EQ(place.paraOrdinal, 1);
    // The line before has 20 characters, and the place is 5 into its own. The ordinal counts
    // paragraphs from 0.
    EXPECT_EQ(place.charOffset, 25);

    // Moves "ju" up, as if the line were now broken later. Offset 25 is then behind 22 characters,
    // at index 3 of the second line.
    line.m_Chars.appendRange(next.m_Chars, 0, 2);
    next.m_Chars.removeRange(0, 2);
    CLocation found;
    ASSERT_TRUE(place.locate(document, found));
    EXPECT_EQ(found.line, &next);
    EXPECT_EQ(found.index, 3);

    column.getLineList()->remove(next);
    // Only 22 characters are left, so the offset is beyond the paragraph. Such a place, like one
    // in a paragraph that does not exist, is found only when the last argument allows the nearest
    // one.
    EXPECT_FALSE(place.locate(document, found));
    ASSERT_TRUE(place.locate(document, found, true));
    EXPECT_EQ(found.line, &line);
    place.paraOrdinal = 9;
    EXPECT_FALSE(place.locate(document, found));
    EXPECT_TRUE(place.locate(document, found, true));
}

TEST(TextPlaces, AreTheSameWhenCountedFromTheLastOne) {
    TextDocument document;
    std::vector<CLine*> lines;
    for (int page = 0; page < 3; ++page) {
        CFrame& column = document.addPage();
        for (int i = 0; i < 100; ++i) {
            lines.push_back(&TextDocument::addLine(column, u"begins "));
            lines.push_back(&TextDocument::addLine(column, u"and ends\n"));
        }
    }
    // Nothing calls it by name: it only has to live while the places below are set and found.
    CountedParagraph counted(document);
    const auto expectPlace = [&](int32_t at, int32_t ordinal) {
        CDocPosition place;
        ASSERT_TRUE(place.set(&document, lines[at]->getFrame(), lines[at], 3));
        EXPECT_EQ(place.paraOrdinal, ordinal) << at;
        // Each paragraph is two lines, so line `at` is in paragraph at / 2, and in a second line
        // the 7 characters of "begins " are added to the 3.
        EXPECT_EQ(place.charOffset, at % 2 == 0 ? 3 : 10) << at;
        CLocation found;
        ASSERT_TRUE(place.locate(document, found));
        EXPECT_EQ(found.line, lines[at]) << at;
        // The ordinals end at 299. A search that fails must not spoil the count for the next place
        // either.
        place.paraOrdinal = 300;
        EXPECT_FALSE(place.locate(document, found));
    };
    for (const int32_t at : {400, 401, 403, 398, 399, 1, 0, 599, 201, 199, 598, 500}) expectPlace(at, at / 2);

    // The paragraph that was counted last joins the one before it.
    lines[499]->m_bParaEnd = lines[500]->m_bParaStart = false;
    CDocPosition place;
    ASSERT_TRUE(place.set(&document, lines[502]->getFrame(), lines[502], 0));
    EXPECT_EQ(place.paraOrdinal, 250);
}

TEST(TextPlaces, TellHowOneEditContinuesAnother) {
    CDocPosition first{FrameType::body, 1, 5, 0, 2, 10};
    using Relation = CDocPosition::Relation;
    // The first edit is at offset 10 and 3 long. So 13 is just behind it, 11 is within it, and 7
    // is before it, where an edit of the same length ends at 10. 8 and 14 touch neither end.
    const std::pair<int32_t, Relation> cases[] = {{10, Relation::same},   {13, Relation::behind},
                                                  {11, Relation::within}, {7, Relation::before},
                                                  {14, Relation::none},   {8, Relation::none}};
    for (auto [offset, relation] : cases) {
        CDocPosition second = first;
        second.charOffset = offset;
        EXPECT_EQ(second.relationTo(first, 3), relation) << offset;
        // With such a length nothing is joined, not even at the same offset; nor is anything in
        // another paragraph.
        EXPECT_EQ(second.relationTo(first, 30000), Relation::none);
        second.paraOrdinal = 3;
        EXPECT_EQ(second.relationTo(first, 3), Relation::none);
    }
}

}  // namespace
}  // namespace kx
