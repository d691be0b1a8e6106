// Thousands of random edits of a document with lists, fields, notes, tables and frames.
#include <cstdlib>
#include <fstream>
#include <map>
#include <random>

#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

// The parameter is the seed of every choice, so a failing run can be repeated by its number. Each
// call of pick() moves the sequence on: one more call, or another number of kinds, gives all seeds
// different edits from there on.
class RandomEdits : public EngineTest, public testing::WithParamInterface<int> {
protected:
    RandomEdits() : random(GetParam()) {
        SetDocumentDriver(nullptr);
        start();
    }

    // Both requests are worked off by ticks, so the print layout is asked for only once the
    // opening is through.
    void openFile(const std::string& path) {
        open(path.c_str());
        tickUntilIdle();
        send(EventCode::printLayout, ViewModeEvent{});
        tickUntilIdle();
    }
    void openSample() {
        std::string text;
        for (int i = 0; i < 14; ++i)
            text +=
                "Paragraph " + std::to_string(i) + " has words enough for several lines of a small page.\n";
        WriteTestFile(folder / "a.txt", text);
        openFile(folder / "a.txt");
        // Less the margins, 4000 by 4200 remain for text, small enough for the sample to run over
        // several pages.
        setPageSetup(doc(), {.paper = CPageSize{4400, 4600}, .margins = VxRect(200, 200, 200, 200)});
        divideIntoSections(GetParam() % 2 == 0 ? 1 : 3);
        // The six rounds give two tables of 3 and 15 rows with 0 and 1 header rows, footnotes in
        // rounds 0 and 2, an endnote in round 4 and boxes in rounds 0 and 3. Round 0 leaves the
        // caret in the first cell of its table, so the first footnote and the first box are added
        // from there.
        for (int i = 0; i < 6; ++i) {
            editTextAt(doc(), anyPlace(*getFirstLine(doc())->getFrame()));
            if (i < 2) {
                typeChar(doc(), '\n');
                CTable& table = AddTable(doc(), 3 + 12 * i, 2);
                // A table that is divided between pages consists of several parts, and each of
                // them gets the same number of header rows before the table is laid out again.
                for (CTable* part = &table; part; part = GetNextTablePart(*part)) part->m_nHeaderRows = i;
                relayoutTable(doc(), table);
                editTextAt(doc(), {table.getFirstCell()->getFrame()->getFirstLine(), 0});
            }
            if (i % 2 == 0) AddNote(doc(), i < 4 ? kFootnoteRef : kEndnoteRef, u"a note");
            if (i % 3 == 0) AddTextBox(doc(), u"a box");
        }
    }

    // Each with a header of its own, the second in two columns below the first, the third on a new page.
    void divideIntoSections(int count) {
        CLine* line = getFirstLine(doc());
        for (int i = 0; i < count; ++i) {
            std::shared_ptr<CFrame> header = createBareFrame(doc(), FrameType::header, {});
            initFrameText(doc(), *header);
            // The break is put straight into the model and not made by a command, so everything
            // that it needs is filled in by hand and the document is laid out at the end.
            CSectionBreak& section = *(line->m_pSection = std::make_shared<CSectionBreak>());
            section.pageSize = doc().m_Pages.getPage(1)->m_Size;
            section.marginLeft = section.marginTop = section.marginRight = section.marginBottom = 400;
            section.headerDistance = 100;
            section.kind = i == 1 ? BreakKind::continuous : BreakKind::page;
            section.columnCount = i == 1 ? 2 : 1;
            section.furniture.emplace().headers.normal = header;
            for (const auto& page : doc().m_Pages)
                page->m_pSection = line->m_pSection;  // as if it had made them
            // Five paragraphs further on the next section begins, so three sections start at the
            // paragraphs 0, 5 and 10. The line is used before each move, which means that the text
            // may end only with the very last one.
            for (int paragraphs = 0; paragraphs < 5; ++paragraphs)
                line = line->getParaLastLine()->getNextLine();
        }
        layoutDocument(doc());
    }

    // KX_EDITED_FILE names a document to edit in place of the sample.
    void openDocument() {
        const char* file = std::getenv("KX_EDITED_FILE");
        file ? openFile(file) : openSample();
    }

    CWpDocument& doc() { return *GetTextDocument(*GetEngineContext()); }
    CCaret& caret() { return *doc().m_Caret; }
    // Gives 0 to count - 1; the count must not be 0. The generator's sequence is fixed by the
    // standard while that of the library's distributions is not, so the plain remainder keeps a
    // seed's numbers the same everywhere.
    int pick(int count) { return static_cast<int>(random() % count); }

    CLocation anyPlace(const CFrame& frame) {
        // Lines are counted from 1 and characters from 0. The place is in front of an existing
        // character and not behind the last one of the line.
        CLine* line = frame.getLineList()->getNth(1 + pick(frame.getLineList()->getCount()));
        return {line, pick(line->getCharCount())};
    }
    // Nowhere, if there is no text.
    CLocation anyPlace(bool inBody) {
        std::vector<CFrame*> frames = getAllTextFrames(doc());
        // Frames without a line offer no place. In slides the text is not in body frames, so there
        // the restriction to the body is ignored.
        std::erase_if(frames, [&](const CFrame* frame) {
            return !frame->getFirstLine() ||
                   (inBody && !doc().m_bSlides && frame->m_nType != FrameType::body);
        });
        return frames.empty() ? CLocation() : anyPlace(*frames[pick(static_cast<int>(frames.size()))]);
    }
    void moveAnywhere() {
        // Two times in three the place is in the body, otherwise in any text, such as a header,
        // note or box. One time in three up to four keys then extend a selection from it.
        if (const CLocation place = anyPlace(pick(3) > 0); place.line) editTextAt(doc(), place);
        for (int n = pick(3) == 0 ? pick(5) : 0; n > 0; --n)
            dispatchKey(doc(), static_cast<Key>(35 + pick(6)), {.extend = true});
    }

    // The characters of the caret's text before, in and behind the selection.
    std::array<std::u16string, 3> plainModel() {
        // The three strings put together are the whole text of the flow that the caret is in,
        // which makes them a model that needs no knowledge of lines or pages.
        const CRange range = caret().getRange();
        CRange flow = getFlowAt(caret().getLocation());
        flow.start.index = 0;  // a blank typed behind a note's bare number would count as the number's own
        return {CRange(flow.start, range.start).getText(), range.getText(),
                CRange(range.end, flow.end).getText()};
    }
    bool isBesideTable() {
        const CRange range = caret().getRange();
        const CTextChar* const neighbours[] = {range.start.getCharAround(Side::before),
                                               range.end.getCharAround(Side::after)};
        // Looks for an inline table anchored at the character before or after the selection. At
        // the edge of the text there may be no such character.
        return std::ranges::any_of(neighbours, [&](const CTextChar* cell) {
            const CFrame* frame = cell ? cell->getAnchoredFrame(&doc()) : nullptr;
            return frame && frame->isInline() && frame->getTable();
        });
    }
    // The text should replace the selection and leave the caret behind it: from "ab", "cd", "ef"
    // typing x gives "abx", "" and "ef". The neighbouring table and the old strings have to be
    // read before the edit. An empty text stands for deleting the selection.
    void typeAndCompare(std::u16string_view text) {
        ensureCaret(doc());
        if (!caret().isInText()) return;
        const bool getsOwnParagraph = isBesideTable();
        const auto [before, selected, behind] = plainModel();
        ASSERT_TRUE(text.empty() ? deleteSelection(doc()) : insertText(doc(), text));
        std::array<std::u16string, 3> expected{before + std::u16string(text), u"", behind},
            found = plainModel();
        for (auto* parts : {&expected, &found})
            for (std::u16string& part : *parts)
                if (getsOwnParagraph) std::erase(part, u'\n');
        // Text typed beside a table gets a paragraph of its own. Line breaks are therefore left
        // out on both sides there, and the rest still has to agree.
        ASSERT_EQ(found, expected);
    }

    // The kinds run from 0 to 40: edit() handles those up to 18, command() those up to 33 and
    // pageCommand() the rest. A new kind needs the count raised, or it is not picked. Undo and
    // redo have names because the test of single edits leaves them out.
    static constexpr int kKinds = 41, kUndo = 18, kRedo = 25;

    void edit(int kind) {
        // The texts include breaks within and at the end, two scripts of which one runs from right
        // to left, and the empty text that deletes.
        constexpr const char16_t* kTexts[] = {u"x",          u" ",         u"\n", u"some more words ",
                                              u"one\ntwo\n", u"한글 שלום", u""};
        switch (kind) {
            case 0:
            case 1:
            case 2:
                return typeAndCompare(kTexts[pick(std::size(kTexts))]);
            case 3:
                typeChar(doc(), u"a \n\t"[pick(4)]);
                return;
            case 4:
            case 5:
                deleteChar(doc(), pick(2) ? Side::before : Side::after);
                return;
            case 6:
                setFontSize(doc(), static_cast<uint16_t>(160 + 60 * pick(4)));
                return;
            case 7:
                setAlignment(doc(), static_cast<ParaAlign>(pick(4)));
                return;
            case 8:
                pick(2) ? setNumbering(doc(), pick(3) - 1, pick(4) == 0) : setBullets(doc(), pick(3) - 1);
                return;
            case 9:
                pick(2) ? increaseListLevel(doc()) : decreaseListLevel(doc());
                return;
            case 10:
                insertHyperlink(doc(), "http://example.org", "link");
                return;
            case 11:
                pick(2) ? addBookmark(doc(), RefString::number(pick(4)))
                        : deleteBookmark(doc(), RefString::number(pick(4)));
                return;
            case 12:
                // Pastes only if there was nothing to copy, so a paste usually brings what an
                // earlier edit copied.
                copySelection(doc()) || PasteClipboard(doc());
                return;
            case 13:
                applyStyleByIndex(doc(), pick(4));
                return;
            case 14:
                composeText(doc(), u"ㅎ", 0, false) && composeText(doc(), u"한", 0, pick(2));
                return;
            case 15:
                moveSelectionTo(doc(), anyPlace(true));
                return;
            case 16:
                // The merge is tried only after rows or columns went in, which needs the caret in
                // a table.
                if (insertRowsOrColumns(doc(), static_cast<InsertSide>(pick(4)))) mergeCells(doc());
                return;
            case 17:
                if (insertObject(doc(), {.kind = ObjectKind::rectangle, .size = {600, 450}}))
                    pick(2) ? rotateFrame(doc(), 90) : deleteSelectedFrames(doc());
                return;
            case kUndo:
                // Three times in four an undo, else a page break. Since both share this kind, the
                // test of single edits leaves out the page break as well.
                pick(4) ? undo(doc()) : insertPageBreak(doc());
                return;
            default:
                return command(kind);
        }
    }

    // ---- Tables, objects and pages

    bool selectAnyFrame() {
        std::vector<CFrame*> frames;
        for (CFrame& frame : doc().m_Frames) {
            // Frames of pages outside the active list, and those that have no place yet, cannot be
            // selected. When none remains, the false makes the callers skip their command.
            const bool isSeen = frame.m_pPage && frame.m_pPage->m_pOwnerList == &doc().getActivePages();
            if (isSeen && isFramePlaced(frame)) frames.push_back(&frame);
        }
        if (frames.empty()) return false;
        selectFrame(doc(), *frames[pick(static_cast<int>(frames.size()))]);
        return true;
    }

    void command(int kind) {
        switch (kind) {
            case 19:
                deleteRowsOrColumns(doc(), static_cast<Band>(pick(2)));
                return;
            case 20:
                pick(2) ? splitCells(doc(), 1 + pick(2), 2) : clearCellTexts(doc());
                return;
            case 21:
                insertTable(doc(), 1 + pick(3), 1 + pick(3), 0);
                return;
            case 22:
                pick(2) ? removeNumbering(doc()) : removeHyperlink(doc());
                return;
            case 23:
                // The format is taken at the present caret and applied at another place, hence the
                // move in between.
                captureFormCopy(doc());
                moveAnywhere();
                pasteFormat(doc());
                return;
            case 24: {
                CFindEngine& find = *doc().m_Editor->m_pFindEngine;
                find.reset();
                // In three of the four combinations the replacement contains the text sought, as
                // with "e" and "ee". The search has to go on behind what it has inserted, or it
                // would not come to an end.
                find.setFindText(pick(2) ? "e" : "some");
                find.setReplaceText(pick(2) ? "ee" : "some other");
                find.replaceAllCommand(doc());
                return;
            }
            case kRedo:
                redo(doc());
                return;
            case 26:
                if (selectAnyFrame()) setFrameWrapMode(doc(), static_cast<TextWrap>(pick(5)));
                return;
            case 27:
                if (selectAnyFrame()) pick(2) ? sendToBack(doc()) : bringForward(doc());
                return;
            case 28:
                if (selectAnyFrame())
                    moveSelectedFrames(doc(), *doc().m_ObjectSelection.getFirstFrame()->m_pPage,
                                       {pick(2000) - 1000, pick(2000) - 1000});
                return;
            case 29:
                if (selectAnyFrame()) setSelectedFrameSize(doc(), 300 + pick(3000), 300 + pick(2000));
                return;
            case 30:
                if (selectAnyFrame()) pick(2) ? deleteSelectedFrames(doc()) : ungroupSelection(doc());
                return;
            case 31:
                // The paste depends on the copy here, unlike in kind 12, so what arrives is the
                // frame just selected.
                if (selectAnyFrame()) copySelection(doc()) && PasteClipboard(doc());
                return;
            case 32:
                setPageSetup(doc(), {.landscape = pick(2) == 0, .columns = 1 + pick(2)});
                return;
            case 33:
                switchLayout(!doc().m_bContinuousView);
                return;
            default:
                pageCommand(kind);
        }
    }

    // ---- What changes where pages end

    void pageCommand(int kind) {
        switch (kind) {
            case 34: {
                if (const CLocation place = anyPlace(true); place.line)
                    editTextAt(doc(), place);  // no header could hold it
                std::u16string text;
                // Fifteen paragraphs at once push the text behind them over page ends.
                for (int i = 0; i < 15; ++i) text += u"A long text has many words and many paragraphs.\n";
                return typeAndCompare(text);
            }
            case 35:
                setPageSetup(doc(), {.paper = CPageSize{3600 + pick(2000), 3600 + pick(2000)}});
                return;
            case 36: {
                const int margin = 200 + pick(400);
                setPageSetup(doc(), {.margins = VxRect(margin, 200, 200, margin)});
                return;
            }
            case 37:
                // Pages are counted from 1. The offset reaches up to 1500 sideways and 2500 up or
                // down, so the frame may also be sent beyond the page's edges.
                if (selectAnyFrame())
                    moveSelectedFrames(doc(), *doc().m_Pages.getPage(1 + pick(doc().m_Pages.getCount())),
                                       {pick(3000) - 1500, pick(5000) - 2500});
                return;
            case 38: {
                // The mask names the fields to be changed, and it has to match those that are set
                // below.
                CParaFormat change{{}, kMaskSpaceBefore | kMaskSpaceAfter | kMaskLeftIndent};
                change.attr.spaceBefore = 100 * pick(4);
                change.attr.spaceAfter = 100 * pick(4);
                change.attr.leftIndent = 200 * pick(3);
                applyParagraphChange(doc(), change);
                return;
            }
            case 39:
                copyNote();
                return;
            default:
                // Reached by kind 40, the last one.
                deletePagesOfText();
        }
    }

    // Together with its reference, to another place.
    void copyNote() {
        for (CLine* line = getFirstLine(doc()); line; line = line->getNextLine()) {
            for (int32_t i = 0; i < line->getCharCount(); ++i) {
                // Each reference is passed over half of the time, so the note is not always the
                // first one, and it may happen that none is copied. The loop ends with the paste,
                // since the edit may change the lines that it walks along.
                if (!IsNoteReference(*line->getChar(i)) || pick(2)) continue;
                caret().select({{line, i}, {line, i + 1}});
                copySelection(doc());
                editTextAt(doc(), anyPlace(true));
                PasteClipboard(doc());
                return;
            }
        }
    }

    void deletePagesOfText() {
        const int32_t page = 1 + pick(doc().m_Pages.getCount());
        CLine* first = doc().m_Pages.getPage(page)->getFirstLine();
        // Nothing is deleted when the page has no line, when it starts with the document's first
        // line, as that would empty the whole text, or when its first line belongs to a note.
        if (!first || first == getFirstLine(doc()) || first->m_nNoteId != 0) return;
        CLine* last = first->getLastInList();
        // The last character of the last line stays out of the selection.
        caret().select({{first, 0}, {last, last->getCharCount() - 1}});
        deleteSelection(doc());
    }

    // To the web layout or back.
    void switchLayout(bool toLongPage) {
        // Nothing is sent when the layout is the wanted one already, or for a document of a web
        // type, which keeps its layout.
        if (toLongPage == doc().m_bContinuousView || IsWebType(doc().m_nTypeCode)) return;
        send(toLongPage ? EventCode::webLayout : EventCode::printLayout, ViewModeEvent{});
        tickUntilIdle();
    }

    std::vector<uint16_t> repaint() {
        RepaintXwpView(*GetEngineContext());
        const PixelBlock& pixels = *GetEngineContext()->buffers.page.pixels();
        // Copies from the start of the first row to the end of the last in one piece. This relies
        // on rows that follow each other without gaps, as does the reckoning with i and the width
        // in differenceOf().
        return {pixels.row16(0), pixels.row16(pixels.height - 1) + pixels.width};
    }

    // Up to one step of each colour, which nobody sees. Where a repaint begins, outlines are cut, and the
    // rounding there may tip an antialiased pixel over.
    static bool isSameColor(uint16_t a, uint16_t b) {
        // The pixels have 5 bits of red, 6 of green and 5 of blue. Shifting by 6 instead of 5
        // drops the lowest bit of green, so all three are compared as numbers from 0 to 31. Greens
        // of 10 and 13 become 5 and 6 and count as the same.
        const auto isNear = [&](int shift) { return std::abs((a >> shift & 31) - (b >> shift & 31)) <= 1; };
        return isNear(0) && isNear(6) && isNear(11);
    }

    // What of the screen two pictures show differently.
    static VxRect differenceOf(const std::vector<uint16_t>& a, const std::vector<uint16_t>& b) {
        // The result is the smallest rectangle around all differing pixels, empty if there are
        // none. Both pictures must have the same size, because the index runs over the first and
        // is used for both.
        const int32_t width = GetEngineContext()->buffers.page.pixels()->width;
        VxRect different;
        for (int32_t i = 0; i < std::ssize(a); ++i) {
            const VxRect pixel(i % width, i / width, i % width + 1, i / width + 1);
            if (!isSameColor(a[i], b[i]))
                different.isEmpty() ? void(different = pixel) : different.unite(pixel);
        }
        return different;
    }

    // For a look at a difference: KX_PICTURES names a folder, which also gets the dumps that differ.
    static void keepPicture(const char* name, const std::vector<uint16_t>& picture) {
        const char* pictures = std::getenv("KX_PICTURES");
        if (!pictures) return;
        const PixelBlock& size = *GetEngineContext()->buffers.page.pixels();
        std::ofstream file(std::string(pictures) + "/" + name + ".ppm", std::ios::binary);
        file << "P6 " << size.width << ' ' << size.height << " 255\n";
        // Moves each colour to the top of its byte, and the conversion to char cuts off the bits
        // of its neighbours. White, 0xFFFF, comes out as 248, 252, 248.
        for (const uint16_t pixel : picture)
            file << char(pixel >> 11 << 3) << char(pixel >> 5 << 2) << char(pixel << 3);
    }

    // The screen as the edit left it shows the same as one that is painted afresh.
    void comparePainting() {
        // The first repaint may keep what was painted before the edit. Dropping the record of what
        // is painted makes the second one start from nothing, so the order of the two matters.
        const std::vector<uint16_t> screen = repaint();
        GetDocumentHost(*GetEngineContext())->view.painted.reset();
        const std::vector<uint16_t> fresh = repaint();
        const VxRect difference = differenceOf(screen, fresh);
        EXPECT_EQ(difference, VxRect());
        if (difference.isEmpty()) return;
        keepPicture("screen", screen);
        keepPicture("fresh", fresh);
    }

    // Where everything is after the edits is where it would be if the document was laid out afresh.
    void compareLayout() {
        // Layout that is still pending is finished first; otherwise the dump would show pages that
        // are merely not done yet. Afterwards the document stays in its fresh layout.
        if (doc().m_nRelayoutPage > 0) layoutPendingUpTo(doc(), doc().m_Pages.getCount());
        const std::string edited = DumpOf(doc());
        layoutDocument(doc());
        ASSERT_EQ(departureOf(DumpOf(doc()), edited), "");
    }

    // A section's header is the same on all its pages.
    void compareHeaders() {
        std::map<int32_t, std::u16string> texts;
        for (const auto& page : doc().m_Pages) {
            for (CFrame* copy : {page->getHeaderFrame(), page->getFooterFrame()}) {
                if (!copy || copy->m_nLinkId == 0) continue;
                const std::u16string text = getFlowAt({copy->getFirstLine(), 0}).getText();
                // The first copy with a link number stores its text and is compared with itself,
                // later ones with the stored text. Frames with the number 0 are not copies of
                // anything and are skipped.
                ASSERT_EQ(texts.try_emplace(copy->m_nLinkId, text).first->second, text);
            }
        }
    }

    // Without a caret, for which a turned box would stand upright.
    std::string dump() {
        // The dump is taken in the print layout whatever the view was, so that two dumps can be
        // compared although the view was switched in between. The view is put back, but the caret
        // is not: whoever goes on editing has to place it again.
        const bool wasLongPage = doc().m_bContinuousView;
        finishEdit(doc());
        switchLayout(false);
        std::string dumped = ModelDump(doc());
        switchLayout(wasLongPage);
        return dumped;
    }

    std::string departureFrom(const std::string& expected) { return departureOf(dump(), expected); }

    // Where a dump departs from the one that it should be; empty when it does not.
    static std::string departureOf(const std::string& found, const std::string& expected) {
        constexpr ptrdiff_t kBefore = 200, kBehind = 400;
        if (found == expected) return "";
        if (const char* folder = std::getenv("KX_PICTURES")) {
            std::ofstream(std::string(folder) + "/found.txt") << found;
            std::ofstream(std::string(folder) + "/expected.txt") << expected;
        }
        // The comparison stops at the end of the shorter dump, so the position is valid in both.
        // The excerpts begin 200 characters before it and are 600 long: a departure at 1000 shows
        // 800 to 1399, and one at 50 starts at 0.
        const ptrdiff_t at = std::ranges::mismatch(found, expected).in1 - found.begin();
        const size_t from = static_cast<size_t>(std::max(at - kBefore, ptrdiff_t{0}));
        return "found\n" + found.substr(from, kBefore + kBehind) + "\nin place of\n" +
               expected.substr(from, kBefore + kBehind);
    }

    // The history is emptied first, so undoing all of it takes back just this edit. The caret is
    // placed after the first dump because the dump ends the editing. An edit that had nothing to
    // do passes too, as both dumps are then the same.
    void playAlone(int kind) {
        const std::string before = dump();
        doc().m_Undo->clear(CUndoManager::Notice::none);
        moveAnywhere();
        ASSERT_NO_FATAL_FAILURE(edit(kind));
        const std::string after = dump();
        undo(doc(), true);
        ASSERT_EQ(departureFrom(before), "");
        redo(doc(), true);
        ASSERT_EQ(departureFrom(after), "");
    }

    // As many edits as the history holds, then back to the start and on to the end again.
    void playRound() {
        // Starting from a fresh layout keeps a fault of the round before from being blamed on this
        // one.
        ASSERT_NO_FATAL_FAILURE(compareLayout());
        doc().m_Undo->clear(CUndoManager::Notice::none);
        const std::string first = dump();
        for (int i = 0; i < 25; ++i) {
            // A dump or an edit may leave no caret in a text, and then it has to be placed.
            // Otherwise one edit in three goes on where the last one ended.
            if (!caret().isInText() || pick(3) > 0) moveAnywhere();
            // Brings the screen up to date before the edit, so that comparePainting() judges what
            // this one edit caused to be repainted.
            repaint();
            const int kind = pick(kKinds);
            SCOPED_TRACE("edit " + std::to_string(i) + " of the kind " + std::to_string(kind));
            ASSERT_NO_FATAL_FAILURE(edit(kind));
            ASSERT_NO_FATAL_FAILURE(compareHeaders());
            comparePainting();
            // Layout is compared after the edits 0, 5, 10, 15 and 20 only. As the comparison lays
            // everything out afresh, doing it each time would hide faults that build up over
            // several edits.
            if (i % 5 == 0) {
                ASSERT_NO_FATAL_FAILURE(compareLayout());
            }
        }
        // Undo is among the edits, so some steps may still be taken back at this point. Redoing
        // them first makes the dump the true end of the history.
        redo(doc(), true);
        const std::string last = dump();
        undo(doc(), true);
        ASSERT_EQ(departureFrom(first), "");
        redo(doc(), true);
        ASSERT_EQ(departureFrom(last), "");
        // Else the tables and notes would soon be deleted for good.
        if (pick(2)) undo(doc(), true);
    }

    TestFolder folder;
    std::mt19937 random;
};

TEST_P(RandomEdits, AgreeWithAPlainModelAFreshPaintingAndTheHistory) {
    openDocument();
    ASSERT_TRUE(GetEngineContext());
    if (!IsEditable(doc())) GTEST_SKIP() << "a protected document";
    // The rounds go on with the same document, so a seed makes 250 edits that build on each other.
    for (int round = 0; round < 10; ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        ASSERT_NO_FATAL_FAILURE(playRound());
    }
}

TEST_P(RandomEdits, AreUndoneAndDoneAgainOneByOne) {
    openDocument();
    ASSERT_TRUE(GetEngineContext());
    if (!IsEditable(doc())) GTEST_SKIP() << "a protected document";
    for (int i = 0; i < 60; ++i) {
        const int kind = pick(kKinds);
        // With a history of a single edit these two would have nothing of their own to test. They
        // still count towards the 60.
        if (kind == kUndo || kind == kRedo) continue;
        SCOPED_TRACE("edit " + std::to_string(i) + " of the kind " + std::to_string(kind));
        ASSERT_NO_FATAL_FAILURE(playAlone(kind));
    }
}

// KX_SEEDS: how many.
int SeedCount() {
    const char* seeds = std::getenv("KX_SEEDS");
    // A value of 20 runs the seeds 0 to 19. Text that is not a number counts as 0 and leaves no
    // seeds to run.
    return seeds ? std::atoi(seeds) : 8;
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomEdits, testing::Range(0, SeedCount()));

}  // namespace
}  // namespace kx
