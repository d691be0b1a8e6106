// A large document with everything that text can hold, against a plain list of the same characters.

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <unordered_map>

#include "engine/xwp/edit/find.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/style_list.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

constexpr int kPages = 60;
constexpr int kParagraphs = 6000;
// The short "nee" gives false starts to a search, and the word beyond U+FFFF takes two units,
// which a line end or an edit may part.
constexpr std::u16string_view kWords[] = {
    u"needle", u"word", u"\uD55C\uAE00", u"\u0645\u0631\u062D", u"\u0928\u092E", u"\U0001F600", u" ", u"nee"};

// One entry of the model. Formats are left out, so restyling does not change it.
struct Cell {
    CharKind kind;  // of marks; all that reads as text is text
    int32_t code;

    bool endsParagraph() const { return kind == CharKind::text && code == '\n'; }
    bool isReplaceable() const { return kind == CharKind::text && code != '\n'; }
    friend bool operator==(const Cell&, const Cell&) = default;
};
using Cells = std::vector<Cell>;

Cell CellOf(const CTextChar& cell) {
    return {IsPlainTextCharacter(cell) ? CharKind::text : cell.getKind(), cell.code};
}

// Holds the same content twice: in the document, and in a flat list of cells that is read from it
// once, after the setup. From then on each edit changes both by separate code, so that a later
// reading of the document can be compared with the list. An offset into the list is the common
// address, which locate() turns into a line and an index.
class WholeDocument : public testing::Test {
protected:
    WholeDocument() {
        std::vector<CFrame*> columns;
        for (int i = 0; i < kPages; ++i) {
            columns.push_back(&document.addPage());
            columns.push_back(&document.addColumn(*document.m_Pages.getPage(i + 1)));
        }
        for (int i = 0; i < kParagraphs; ++i) {
            // Spreads the paragraphs evenly in order: with 120 columns, paragraphs 0 to 49 go to
            // the first, 50 to 99 to the second.
            CFrame& column = *columns[i * columns.size() / kParagraphs];
            std::u16string text;
            // Between 0 and 11 words, so some paragraphs consist of their end alone.
            for (int words = below(12); words > 0; --words) text += randomWord();
            text += u'\n';
            // Lines are cut at a fixed number of units, without regard to words, so many words run
            // on from one line to the next.
            const size_t width = 1 + below(30);
            for (size_t at = 0; at < text.size(); at += width) {
                addMarks(TextDocument::addLine(column, std::u16string_view(text).substr(at, width)), i);
            }
        }
        model = read();
    }

    // Runs for each line of a paragraph, with the paragraph's number. The divisors differ so that
    // marks meet in many combinations; the lines of paragraph 0 get every sort.
    void addMarks(CLine& line, int i) {
        const CLocation start(&line, 0);
        if (i % 9 == 0) pictures.push_back(&document.addAnchored(line, 0));
        if (i % 40 == 0) addGroup(line);
        if (i % 300 == 0) {
            CFrame& box = document.addAnchored(line, 0, FrameType::textBox);
            box.createContent();
            TextDocument::addLine(box, u"boxed\n");
        }
        if (i % 11 == 0) {
            auto link = std::make_unique<CHyperlink>(LinkType::web, "link", "example.org");
            addFieldAtLocation(document, std::move(link), start);
        }
        if (i % 25 == 0) {
            const int32_t id = document.m_BookmarkList->create("Mark").m_nId;
            // The second marker goes before the line's last cell, which keeps it inside the
            // paragraph. The count is taken here, after the other marks have lengthened the line.
            insertMarkers(document, id, {start, {&line, line.getCharCount() - 1}});
        }
        const char* styles[] = {"Heading2", "Numbering", "Bullet"};
        if (i % 13 < 3) restyle(CRange(start), styles[i % 13]);
    }

    void addGroup(CLine& line) {
        CFrame& group = document.addAnchored(line, 0, FrameType::group);
        group.createContent();
        for (int member = 0; member < 2; ++member) {
            auto frame = std::make_unique<CFrame>(FrameType::rectangle);
            frame->setId(document.newFrameId());
            // The frame keeps its address when its ownership passes to the group, so the pointer
            // noted here stays good for comparing with a search by id.
            members[frame->getId()] = frame.get();
            group.getChildren()->append(std::move(frame));
        }
        pictures.push_back(&group);
    }

    void restyle(const CRange& range, const char* style) {
        applyStyleToRange(document, range, document.m_StyleList->findByName(style)->id);
    }

    // Takes the remainder of the generator's output, which the standard fixes, whereas its
    // distributions may differ between libraries. The bound must not be 0.
    int below(size_t n) { return static_cast<int>(random() % n); }
    std::u16string_view randomWord() { return kWords[below(std::size(kWords))]; }

    Cells read() const {
        Cells cells;
        for (const CLine* line = document.firstLine(); line; line = line->getNextLine()) {
            for (const CTextChar& cell : line->m_Chars) cells.push_back(CellOf(cell));
        }
        return cells;
    }

    // Needs an offset below the total number of cells. An offset at the end of a line becomes
    // index 0 of the next: with lines of 5 and 4 cells, offset 5 is the first cell of the second.
    // The place found thus always has a cell after it.
    CLocation locate(size_t offset) const {
        CLine* line = document.firstLine();
        while (offset >= static_cast<size_t>(line->getCharCount())) {
            offset -= line->getCharCount();
            line = line->getNextLine();
        }
        return {line, static_cast<int32_t>(offset)};
    }

    // ---- Edits, of the document and of the model

    void insertWord(size_t at) {
        const std::u16string_view word = randomWord();
        ASSERT_TRUE(locate(at).insertText(word.data(), static_cast<int32_t>(word.size()), Undo::unrecorded));
        Cells cells;
        for (char16_t unit : word) cells.push_back({CharKind::text, unit});
        model.insert(model.begin() + at, cells.begin(), cells.end());
    }

    void deleteMarkOrCharacter(size_t at) {
        CLocation place = locate(at);
        // Spares the last cell of a line and the ends of paragraphs, so that no line is emptied
        // and no paragraphs are joined.
        if (place.line->getCharCount() < 2 || model[at].endsParagraph()) return;
        ASSERT_TRUE(place.deleteChar(Undo::unrecorded));
        model.erase(model.begin() + at);
    }

    // Replacing text passes over marks and paragraph ends. The new units go into the other cells
    // of the range one by one; cells left over are deleted, and units left over follow the last
    // cell written.
    void writeOver(size_t at) {
        // Stays before the last cell of the document, so that locate(end) has a cell to point to.
        const size_t end = std::min(at + below(60), model.size() - 1);
        const std::u16string_view word = randomWord();
        std::vector<size_t> places;
        for (size_t i = at; i < end; ++i) {
            if (model[i].isReplaceable()) places.push_back(i);
        }
        if (places.empty()) return;
        CRange range(locate(at), locate(end));
        ASSERT_TRUE(range.replaceText(word, Undo::unrecorded));
        const size_t common = std::min(places.size(), word.size());
        for (size_t i = 0; i < common; ++i) model[places[i]].code = word[i];
        // From the back, so that the places still to be erased keep their offsets. With five
        // places and "nee", the fifth goes first and then the fourth.
        for (size_t i = places.size(); i-- > common;) model.erase(model.begin() + places[i]);
        // With three places and "needle", the first three units have been written over and the
        // other three go in right behind the third place.
        for (size_t i = common; i < word.size(); ++i) {
            model.insert(model.begin() + places.back() + 1 + i - common, {CharKind::text, word[i]});
        }
    }

    void moveFrame(size_t at) {
        CFrame& frame = *pictures[below(pictures.size())];
        const Cell anchor{CharKind::anchor, frame.getId()};
        auto old = std::find(model.begin(), model.end(), anchor);
        // The anchor may be gone, since deleteMarkOrCharacter can take it; the frame is then
        // simply attached anew.
        if (old != model.end()) {
            detachAnchor(document, frame);
            // Removing an anchor before the target moves the target back by one: with the anchor
            // at 10, offset 20 becomes 19. This must be settled before the erasure makes the
            // iterator invalid.
            at -= at > static_cast<size_t>(old - model.begin());
            model.erase(old);
        }
        const CLocation place = locate(at);
        ASSERT_TRUE(attachAnchorAt(frame, place.line, place.index));
        model.insert(model.begin() + at, anchor);
    }

    // Goes back to the start of a paragraph first, because whole lines are inserted and may not
    // split one.
    void insertParagraphs(size_t at) {
        while (at > 0 && !model[at - 1].endsParagraph()) --at;
        const CLocation place = locate(at);
        CLineList lines;
        for (int i = 0; i < 3; ++i) {
            auto line = std::make_unique<CLine>(CTextCharArray(u"new\n", 4, 0));
            // Each line is a paragraph by itself, so it carries both flags.
            line->m_bParaStart = line->m_bParaEnd = true;
            lines.append(std::move(line));
            for (char16_t unit : std::u16string_view(u"new\n")) {
                model.insert(model.begin() + at++, {CharKind::text, unit});
            }
        }
        CLineList& text = *place.line->getOwnerList();
        place.index == 0 ? text.insertAllBefore(place.line, lines) : text.insertAllAfter(place.line, lines);
    }

    void editAtRandom() {
        const auto at = static_cast<size_t>(below(model.size()));
        switch (below(7)) {
            case 0:
            case 1:
                return insertWord(at);
            case 2:
                return deleteMarkOrCharacter(at);
            case 3:
                return writeOver(at);
            case 4:
                return moveFrame(at);
            case 5:
                return insertParagraphs(at);
            case 6:
                // Changes no cells, so the model stays as it is.
                return restyle(CRange(locate(at)), "Heading5");
        }
    }

    // ---- What must hold

    void expectAnchorsPointAtTheirFrames() const {
        // Counts the anchors met for each frame. The walk checks that each anchor's frame points
        // back to it; the loop below checks the reverse, that a frame with an anchor line was met
        // exactly once and one without was not met.
        std::unordered_map<const CFrame*, int> hanging;
        for (const CLine* line = document.firstLine(); line; line = line->getNextLine()) {
            for (int32_t i = 0; i < line->getCharCount(); ++i) {
                if (line->getChar(i)->getKind() != CharKind::anchor) continue;
                const CFrame* frame = line->getChar(i)->getAnchoredFrame(&document);
                ASSERT_TRUE(frame);
                ASSERT_EQ(frame->m_pAnchorLine, line);
                ASSERT_EQ(frame->m_nAnchorIndex, i);
                ++hanging[frame];
            }
        }
        for (const CFrame& frame : document.m_Frames) {
            const bool hangs = frame.m_pAnchorLine;
            ASSERT_EQ(hanging.count(&frame) ? hanging[&frame] : 0, hangs ? 1 : 0);
        }
        // Members of groups have no anchors of their own and must still be found by id.
        for (auto [id, member] : members) ASSERT_EQ(document.findFrameById(id), member);
    }

    // By single steps, as the caret goes.
    void expectSameWalk() const {
        size_t offset = 0;
        CLocation at(document.firstLine(), 0);
        // Compares before stepping, so the first cell is included, and the final count shows that
        // the walk did not stop early.
        do {
            ASSERT_EQ(CellOf(*at.getCharAround(Side::after)), model[offset]) << offset;
            ++offset;
        } while (at.moveForward() != Moved::no);
        ASSERT_EQ(offset, model.size());
    }

    // Marks inside a word must not hide it from the search, so they are left out of the text. An
    // anchor does part a word, and stands as one U+FFFC.
    void expectSameHits() {
        std::u16string text;
        for (const Cell& cell : model) {
            if (cell.kind == CharKind::text) text += static_cast<char16_t>(cell.code);
            if (cell.kind == CharKind::anchor) text += u'\uFFFC';
        }
        int expected = 0;
        for (size_t at = 0; (at = text.find(u"needle", at)) != text.npos; ++at) ++expected;
        CFindEngine engine;
        engine.setFindText("needle", {.matchCase = true});
        int found = 0;
        while (engine.OnFind(document) == FindResult::found) ++found;
        EXPECT_EQ(found, expected);
    }

    void expectSameBookmarks() {
        for (const auto& bookmark : *document.m_BookmarkList) {
            const Cell mark{CharKind::bookmark, bookmark->m_nId};
            auto start = std::find(model.begin(), model.end(), mark);
            // Both markers of a bookmark look alike, so the second is sought behind the first.
            // Edits may have deleted either one, and findMarkers must then answer false.
            auto end = start == model.end() ? start : std::find(start + 1, model.end(), mark);
            CRange text;
            ASSERT_EQ(findMarkers(document, bookmark->m_nId, text), end != model.end());
            if (end == model.end()) continue;
            // Neither marker is counted: with markers at 10 and 15 there are 4 cells between them.
            ASSERT_EQ(text.countCells(), end - start - 1);
        }
    }

    // The fixed seed gives the same document and the same edits in each run, so a failure can be
    // repeated.
    std::mt19937 random{7};
    TextDocument document;
    Cells model;
    std::vector<CFrame*> pictures;  // and groups
    std::unordered_map<int32_t, CFrame*> members;
};

TEST_F(WholeDocument, EqualsItsPlainTextAfterAnyEdits) {
    for (int round = 0; round < 6; ++round) {
        // The full comparison reads the whole document, so it follows every 500 edits and not each
        // one.
        for (int i = 0; i < 500; ++i) {
            editAtRandom();
            // A failed ASSERT leaves only the method it stands in, so the test has to ask before
            // it goes on.
            if (HasFatalFailure()) return;
        }
        ASSERT_TRUE(read() == model) << round;
        expectAnchorsPointAtTheirFrames();
        if (HasFatalFailure()) return;
    }
    expectSameWalk();
    expectSameHits();
    expectSameBookmarks();
}

}  // namespace
}  // namespace kx
