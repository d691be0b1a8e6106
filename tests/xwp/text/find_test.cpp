// Find and replace over one document that has all that a hit may meet on its way.

#include "engine/xwp/edit/find.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/flow_document.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

class FindTest : public testing::Test {
protected:
    FindTest() {
        CFrame& first = document.addPage();
        CFrame& second = document.addPage();
        lines = {
            &TextDocument::addLine(first, u"The fox jumps over the la"),
            &TextDocument::addLine(first, u"zy dog, aaaa.\n"),
            &TextDocument::addLine(first, u"A foxglove, a Fox\u2026\n"),
            &TextDocument::addLine(first, u"Cafe\u0301 or caf\u00E9: lk\n"),
            &TextDocument::addLine(first, u"Runs ac"),
            &TextDocument::addLine(second, u"ross pages\n"),
        };
        // "link", with a link in it that shows "in".
        addFieldAtLocation(document, std::make_unique<CHyperlink>(LinkType::web, "in", "example.org"),
                           {lines[3], 16});

        // A text box between the letters of "jumps", which are none of its text.
        CFrame& box = document.addAnchored(*lines[0], 10, FrameType::textBox);
        box.createContent();
        lines.push_back(&TextDocument::addLine(box, u"a boxed fox\n"));
    }

    // Every hit as line:index, in the order of the text.
    std::string findAll(const RefString& text, FindOptions options) {
        // A new engine for each call, so that no search goes on from an earlier one.
        CFindEngine engine;
        engine.setFindText(text, options);
        std::string hits;
        FindResult result{};
        while ((result = engine.OnFind(document)) == FindResult::found) {
            const CLocation& start = engine.getRange().start;
            // A line not in the list would come out as the size of the list, which no expected hit
            // names.
            const auto line = std::find(lines.begin(), lines.end(), start.line) - lines.begin();
            const std::string hit = std::to_string(line) + ":" + std::to_string(start.index) + " ";
            // Hits of a backward search are put in front, so that both directions give the same
            // string.
            hits = options.backward ? hit + hits : hits + hit;
        }
        // After the last hit the search says that it came round, and only a search without any hit
        // says notFound.
        EXPECT_EQ(result, hits.empty() ? FindResult::notFound : FindResult::cameRound);
        return hits;
    }

    TextDocument document;
    std::vector<CLine*> lines;  // the last is that of the text box
};

TEST_F(FindTest, MeetsEveryHitOnceInBothDirections) {
    struct Case {
        std::u16string_view text;
        FindOptions options;
        std::string hits;
    };
    Case cases[] = {
        {u"fox", {}, "0:4 6:8 2:2 2:14 "},
        {u"fox", {.matchCase = true}, "0:4 6:8 2:2 "},
        {u"fox", {.wholeWord = true}, "0:4 6:8 2:14 "},
        {u"aa", {}, "1:8 1:9 1:10 "},
        {u"lazy", {.wholeWord = true}, "0:24 "},
        {u"across pages", {}, "4:5 "},
        {u"caf\u00E9", {}, "3:0 3:9 "},
        {u"cafe\u0301", {.matchCase = true}, "3:9 "},
        {u"link", {}, "3:15 "},
        {u"jumps", {}, ""},
        {u"fox\nA", {}, ""},
        {u"boxed fox", {}, "6:2 "},
        {u"nowhere", {}, ""},
        {u"", {}, ""},
    };
    for (Case& c : cases) {
        SCOPED_TRACE(RefString(c.text).toCString());
        EXPECT_EQ(findAll(c.text, c.options), c.hits);
        // The same hits are expected, since findAll has already turned their order round.
        c.options.backward = true;
        EXPECT_EQ(findAll(c.text, c.options), c.hits);
    }
}

TEST(FindNotes, MeetsEachFootnoteOnceBehindTheText) {
    constexpr int kNotes = 90;
    FlowDocument document;
    // Each paragraph has one hit of its own and one in its note, so 180 are expected.
    for (int i = 0; i < kNotes; ++i) document.addFootnote(document.add(u"fox"), 1, u"a fox below");
    document.layOut();
    // The notes must be spread over several pages, or the order checked below would prove nothing.
    ASSERT_GT(document.m_Pages.getCount(), 2);
    for (const bool backward : {false, true}) {
        CFindEngine engine;
        engine.setFindText("fox", {.backward = backward});
        std::vector<FrameType> hits;
        while (engine.OnFind(document) == FindResult::found)
            hits.push_back(engine.getRange().start.line->getFrame()->m_nType);
        if (backward) std::ranges::reverse(hits);
        // All 90 hits in the body come before the first in a note, rather than page by page. The
        // resize fills only the 90 new places with noteArea.
        std::vector<FrameType> expected(kNotes, FrameType::body);
        expected.resize(2 * kNotes, FrameType::noteArea);
        EXPECT_EQ(hits, expected) << backward;
    }
}

TEST(FindLetters, MeetsThoseInPartsAndWhole) {
    TextDocument document;
    TextDocument::addLine(document.addPage(), u"\u1112\u1161\u11AB\u1100\u1173\u11AF, か\u3099; 한글, が\n");
    // The same words are stored in two ways. The Hangul in parts takes indices 0 to 5 and the
    // whole letters begin at 12; the kana with its mark is at 8 and 9, the single one at 16.
    // Either spelling must meet both.
    const std::pair<std::u16string_view, std::vector<int32_t>> hits[] = {
        {u"한글", {0, 12}}, {u"\u1112\u1161\u11AB\u1100\u1173\u11AF", {0, 12}}, {u"が", {8, 16}}};
    for (const auto& [text, places] : hits) {
        CFindEngine engine;
        engine.setFindText(text, {});
        for (const int32_t place : places) {
            ASSERT_EQ(engine.OnFind(document), FindResult::found);
            EXPECT_EQ(engine.getRange().start.index, place);
        }
        EXPECT_EQ(engine.OnFind(document), FindResult::cameRound);
    }
}

// Of these letters, the first "m" is shown as a Greek mu.
TEST(FindSigns, MeetsAndReplacesWhatIsSeen) {
    TextDocument document;
    CLine& line = TextDocument::addLine(document.addPage(), u"15 mg, 2 mg\n");
    // Starts from the default letters, so that only the font differs.
    CCharAttr symbol = document.m_CharAttrPool.m_Default;
    symbol.fontIdLatin = document.m_FontTable->addFontByName("Symbol");
    line.getChar(3)->attrIndex = document.m_CharAttrPool.findOrAdd(symbol);

    // "mg" skips the place at 3, which looks different, and is met at 9. The last text starts
    // behind the changed letter at 4 and ends with the plain "m".
    const std::pair<std::u16string_view, int32_t> hits[] = {{u"\u03BCg", 3}, {u"mg", 9}, {u"g, 2 m", 4}};
    for (const auto& [text, index] : hits) {
        for (const bool backward : {false, true}) {
            CFindEngine engine;
            engine.setFindText(text, {.backward = backward});
            ASSERT_EQ(engine.OnFind(document), FindResult::found);
            EXPECT_EQ(engine.getRange().start.index, index);
            // The text of a range gives the sign that is seen and not the code that is stored.
            EXPECT_EQ(engine.getRange().getText(), text);
            EXPECT_EQ(engine.OnFind(document), FindResult::cameRound);
        }
    }
    CFindEngine engine;
    engine.setFindText(std::u16string_view(u"\u03BC"));
    engine.setReplaceText("micro");
    EXPECT_EQ(engine.replaceAllCommand(document), 1);
    // As getText gives what is seen, this also shows that the new letters have not kept the Symbol
    // font; they would read as Greek otherwise.
    EXPECT_EQ(CRange({&line, 0}, {&line, 9}).getText(), u"15 microg");
}

TEST(FindSigns, MeetsThoseThatAreTypedAlike) {
    EditedDocument document("|Über Land. “It’s 10\u00A0km”");
    const auto find = [&](std::u16string_view text, FindOptions options = {}) {
        // The caret goes back to the start, so that no search depends on where the last one ended.
        document.place(0);
        CFindEngine engine;
        engine.setFindText(text, options);
        return engine.OnFind(document);
    };
    // Case is ignored beyond ASCII too, straight quotes meet curly ones, and a plain space meets a
    // no-break space.
    for (const std::u16string_view text : {u"über", u"ÜBER", u"it's 10 km", u"\"it"})
        EXPECT_EQ(find(text), FindResult::found) << Utf16ToUtf8(text);
    EXPECT_EQ(find(u"über", {.matchCase = true}), FindResult::notFound);

    document.place(0);
    CFindEngine engine;
    engine.setFindText(std::u16string_view(u"über"));
    engine.setReplaceText("durch");
    // The first call only finds. The second replaces that hit and, as there is no other, reports
    // that it came round.
    EXPECT_EQ(engine.replaceCommand(document), FindResult::found);
    EXPECT_EQ(engine.replaceCommand(document), FindResult::cameRound);
    EXPECT_TRUE(document.shown().starts_with("durch")) << document.shown();
    ASSERT_TRUE(document.m_Undo->undo(document));
    EXPECT_NE(document.shown().find("Über"), std::string::npos) << document.shown();
}

TEST_F(FindTest, MeetsABoxThatHangsAtTheEndOfALine) {
    CFrame& box = document.addAnchored(*lines[4], lines[4]->getCharCount(), FrameType::textBox);
    box.createContent();
    lines.push_back(&TextDocument::addLine(box, u"another box\n"));
    for (const bool backward : {false, true})
        EXPECT_EQ(findAll(RefString(u"another box"), {.backward = backward}), "7:0 ");
}

TEST(FindAll, HitsComeAsOneReadsThem) {
    EditedDocument document("fox 1\n|\nfox 4");
    CTable& table = AddTable(document, 1, 2);
    // The cells are filled last one first, so that hits in the order of typing would give the
    // wrong string.
    for (const auto& [cell, text] :
         {std::pair{table.getLastCell(), u"fox 3"}, {table.getFirstCell(), u"fox 2"}}) {
        editTextAt(document, {cell->getFrame()->getFirstLine(), 0});
        document.type(text);
    }
    CFindEngine engine;
    engine.setFindText("fox");
    std::string order;
    // Index 4 is the digit behind "fox ".
    for (const CRange& hit : engine.findAll(document, 1, 1))
        order += static_cast<char>(hit.start.line->getChar(4)->code);
    EXPECT_EQ(order, "1234");
}

// As a user does who presses "find next" again and again, and changes his mind once.
TEST_F(FindTest, GoesOnFromTheLastHitToWhatIsAskedForNext) {
    CFindEngine engine;
    engine.setFindText("a", {.wholeWord = true});
    ASSERT_EQ(engine.OnFind(document), FindResult::found);
    engine.setFindText("fox");
    ASSERT_EQ(engine.OnFind(document), FindResult::found);
    EXPECT_EQ(engine.getRange().start.line, lines.back());
    engine.setFindText("fox", {.backward = true});
    ASSERT_EQ(engine.OnFind(document), FindResult::found);
    EXPECT_EQ(engine.getRange().start.line, lines[0]);
    EXPECT_EQ(engine.OnFind(document), FindResult::cameRound);
}

TEST_F(FindTest, ReplacesOneHitAfterTheOther) {
    CFindEngine engine;
    engine.setFindText("fox", {.matchCase = true});
    engine.setReplaceText("wolf");
    // The first call has no hit to replace yet and only finds one. Each later call replaces the
    // current hit and goes on to the next; the third replacement finds none left and comes round,
    // and after that there is nothing to find.
    EXPECT_EQ(engine.replaceCommand(document), FindResult::found);
    EXPECT_EQ(engine.replaceCommand(document), FindResult::replaced);
    EXPECT_EQ(engine.replaceCommand(document), FindResult::replaced);
    EXPECT_EQ(engine.replaceCommand(document), FindResult::cameRound);
    EXPECT_EQ(engine.replaceCommand(document), FindResult::notFound);
    EXPECT_EQ(findAll("fox", {.matchCase = true}), "");
    // The places are those of the old hits, as each was the first in its line and nothing before
    // it changed.
    EXPECT_EQ(findAll("wolf", {}), "0:4 6:8 2:2 ");
}

TEST_F(FindTest, ReplacesCapitalsAmongSmallCapitalsBySmallerOnes) {
    CCharAttr capital;
    capital.smallCaps = true;
    // Both sizes are the same, which marks a full capital among small ones.
    capital.size = capital.size2 = 200;
    lines[0]->getChar(4)->attrIndex = document.m_CharAttrPool.findOrAdd(capital);
    CFindEngine engine;
    engine.setFindText("f");
    engine.setReplaceText("Ff");
    ASSERT_GT(engine.replaceAllCommand(document), 0);
    EXPECT_EQ(document.getCharAttr(*lines[0]->getChar(4)).size2, 200);
    // The "F" takes over the full 200, while the "f" behind it becomes a small capital of four
    // fifths: 160.
    EXPECT_EQ(document.getCharAttr(*lines[0]->getChar(5)).size2, 160);
}

TEST_F(FindTest, FindsAndChangesTheLooksOfText) {
    CCharAttr bold;
    bold.effects = kBold | kItalic;
    for (int32_t i = 4; i < 7; ++i) lines[0]->getChar(i)->attrIndex = document.m_CharAttrPool.findOrAdd(bold);
    CFindEngine engine;
    // Only bold is asked for, so letters that are also italic are met, and the three in a row come
    // as one hit.
    engine.setFindFormat(kMaskBold);
    engine.setReplaceFormat(kMaskUnderline);
    ASSERT_EQ(engine.OnFind(document, SearchBy::format), FindResult::found);
    EXPECT_EQ(engine.getRange().getText(), u"fox");
    // OnFind has already set the current hit, so this one call replaces it.
    engine.replaceCommand(document, SearchBy::format);
    // The effects are underline alone: the new format takes the place of bold and also of italic,
    // which was not searched for.
    EXPECT_EQ(document.getCharAttr(*lines[0]->getChar(4)).effects, kUnderline);
    EXPECT_EQ(document.getCharAttr(*lines[0]->getChar(6)).effects, kUnderline);
    EXPECT_EQ(engine.OnFind(document, SearchBy::format), FindResult::notFound);
}

// The model for the engine: hits are taken from left to right, and the search goes on behind the
// text put in. "aaaa" with "aa" to "a" becomes "aa", not "a". The text searched for must not be
// empty, since it would be found at every place.
std::u16string ReplacedIn(std::u16string text, std::u16string_view from, std::u16string_view to) {
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) {
        text.replace(at, from.size(), to);
    }
    return text;
}

TEST(ReplaceAll, GoesOnBehindTheEndsOfParagraphsWhichStay) {
    TextDocument document;
    CFrame& column = document.addPage();
    for (int i = 0; i < 3; ++i) TextDocument::addLine(column, u"ab\n");
    CFindEngine engine;
    engine.setReplaceText("x");
    engine.setFindText("\n");
    // All three ends count as hits but stay, and the "x" goes in before each: "abx" three times.
    EXPECT_EQ(engine.replaceAllCommand(document), 3);
    // The ends that stayed are not met again, or this would add an "x" on every call.
    EXPECT_EQ(engine.replaceAllCommand(document), 0);
    // Each hit runs over the end of a paragraph, which is kept while the letters on both sides go.
    // The first turns "abx" and "abx" into "ax" and "bx", and the second does the same with what
    // is then "bx" and "abx".
    engine.setFindText("bx\na");
    EXPECT_EQ(engine.replaceAllCommand(document), 2);
    EXPECT_EQ(document.text(), u"ax\nx\nbx\n");
}

// What was put in is not searched, though the old word and ends of paragraphs are in it.
TEST(ReplaceAll, EndsWhereTheNewTextHasTheOldWord) {
    for (const std::u16string_view to : {u"cat\ncat", u"\ncat", u"cat\n", u"a\tcat"}) {
        EditedDocument document("a cat, cat\ncat|");
        const std::string before = ModelDump(document);
        CFindEngine& engine = *document.m_Editor->m_pFindEngine;
        engine.setFindText("cat");
        engine.setReplaceText(RefString(to));
        EXPECT_EQ(engine.replaceAllCommand(document), 3);
        EXPECT_EQ(engine.replaceAllCommand(document), 0);
        std::string shown = document.shown();
        // The caret is shown as "|", which the plain string does not have.
        std::erase(shown, '|');
        EXPECT_EQ(shown, Utf16ToUtf8(ReplacedIn(u"a cat, cat\ncat", u"cat", to)));
        // One undo must bring back all three hits, with the paragraphs that the new text added
        // taken out again.
        undo(document, true);
        EXPECT_EQ(ModelDump(document), before);
    }
}

// The text must be that of a string treated alike, and its paragraphs still end where they say.
TEST(ReplaceAll, LeavesTheTextOfAStringTreatedAlike) {
    const std::pair<const char*, const char*> cases[] = {{"a", "aa"}, {"aa", "a"},   {"abra", ""},
                                                         {"ra", "x"}, {"a", "abra"}, {"nothing", "a"}};
    for (const auto& [from, to] : cases) {
        // Lines of 3 cut many hits in two, and with 1000 each paragraph is a single line.
        for (int width : {3, 7, 1000}) {
            SCOPED_TRACE(std::string(from) + " to " + to + ", lines of " + std::to_string(width));
            TextDocument document;
            std::u16string all;
            for (int page = 0; page < 5; ++page) {
                CFrame& column = document.addPage();
                for (int i = 0; i < 20; ++i) {
                    std::u16string text = u"abracadabra";
                    // Gives paragraphs of different lengths and beginnings: for i = 7 it is "abra"
                    // and "ab". At least three letters are left, so none is empty.
                    text = text.substr(i % 9) + text.substr(0, i % 5) + u'\n';
                    all += text;
                    for (size_t at = 0; at < text.size(); at += width) {
                        TextDocument::addLine(column, std::u16string_view(text).substr(at, width));
                    }
                }
            }
            CFindEngine engine;
            engine.setFindText(from);
            engine.setReplaceText(to);
            // The calls are repeated until one replaces nothing. The limit ends the test if new
            // text is found again without end, as "a" to "aa" would allow.
            int calls = 0;
            while (engine.replaceAllCommand(document) > 0) ASSERT_LT(++calls, 100);

            EXPECT_TRUE(document.text() == ReplacedIn(all, RefString(from).view(), RefString(to).view()));
            for (const CLine* line = document.firstLine(); line; line = line->getNextLine()) {
                // A line without characters has no last one and so must not claim to end a
                // paragraph.
                ASSERT_EQ(line->m_bParaEnd, line->getLastChar() && IsLineBreakChar(*line->getLastChar()));
                const CLine* previous = line->getPrevLine();
                // A paragraph begins only at the top of the text or behind a line that ends one.
                ASSERT_EQ(line->m_bParaStart, !previous || previous->m_bParaEnd);
            }
        }
    }
}

// Undo and redo lay out each page only once for all hits.
TEST(ReplaceAll, IsUndoneAndRedoneInAllTexts) {
    std::u16string words;
    // One "cat" in each of the 60 pieces, sometimes as a word and sometimes within "cats".
    for (int i = 0; i < 60; ++i) words += i % 3 ? u"cats are " : u"a cat is ";
    EditedDocument document("|");
    // Each round puts the word into the body, a text box and a note, so that hits lie in all kinds
    // of text.
    for (int part = 0; part < 3; ++part) {
        document.type(words + u"\n");
        AddTextBox(document, words);
        AddNote(document, kFootnoteRef, words.substr(0, 60));
        AddTable(document, 2, 2);
        document.type(words + u"\n");
    }
    const auto isLaidOut = [&] {
        for (const CLine* line = getFirstLine(document); line; line = line->getNextLine())
            if (line->m_bNeedsLayout) return false;
        return true;
    };
    const std::string before = ModelDump(document);
    const auto pages = document.m_Pages.getCount();
    // One replacement shortens the text and the other lengthens it, so lines and pages move in
    // both directions.
    for (const char* to : {"", "elephant"}) {
        SCOPED_TRACE(to);
        CFindEngine& engine = *document.m_Editor->m_pFindEngine;
        engine.setFindText("cat");
        engine.setReplaceText(to);
        {
            // Gathers all calls into a single step, so that one undo takes back every hit. It has
            // to close before the undo below, hence the inner block.
            const CUndoNestedList step(document, UndoType::replaced);
            int32_t count = 0;
            while (const int32_t more = engine.replaceAllCommand(document)) count += more;
            // The two paragraphs and the box of each round have 180 hits, 540 in three rounds, and
            // the notes add a few.
            EXPECT_GT(count, 500);
        }
        const std::string after = ModelDump(document);
        EXPECT_TRUE(isLaidOut());
        for (int turn = 0; turn < 2; ++turn) {
            ASSERT_TRUE(document.m_Undo->undo(document));
            EXPECT_EQ(ModelDump(document), before);
            EXPECT_EQ(document.m_Pages.getCount(), pages);
            EXPECT_TRUE(isLaidOut());
            // The second turn ends with the undo, so the next word starts from the same document
            // as the first.
            if (turn == 1) break;
            ASSERT_TRUE(document.m_Undo->redo(document));
            EXPECT_EQ(ModelDump(document), after);
            EXPECT_TRUE(isLaidOut());
        }
    }
}

}  // namespace
}  // namespace kx
