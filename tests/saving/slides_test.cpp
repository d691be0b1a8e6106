// Whatever a user does to a presentation, a save keeps it, in either format.
#include <gtest/gtest.h>

#include "engine/api/protocol/events_text.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/edit/slide_notes.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/frame_codes.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/page/page_make.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/undo/undo_record.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/ppt/slide_edits.h"
#include "tests/pptx/pptx_deck.h"
#include "tests/saving/document_run.h"
#include "tests/saving/save_loss.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// A simulated user whose commands act on slides instead of pages of flowing text. commands() gives
// the named edits and texts() the places to type in. Both draw a slide through showSlide(), which
// also notes the place in m_where. The wrappers onSlide() and onFrame() make the draw when a
// command runs, not when the list is built. The commands hold this object's pointer and must not
// outlive it.
class SlideUser : public DocumentUser {
public:
    SlideUser(CWpDocument& document, uint32_t seed) : DocumentUser(document, seed) {
        // framesOfSlide() looks through m_Frames, so slides have to be loaded before the first
        // command or their objects would not be found there.
        LoadAllSlides(document);
    }

private:
    // Takes the commands of the base class, drops those that do not suit slides, then appends the
    // slide versions. The functions run after this call has ended, so what they keep by reference
    // must live as long as the document. d may be captured by reference because it names
    // m_document, not a local object.
    std::vector<Command> commands() override {
        CWpDocument& d = m_document;
        // Gives the drawing one of the styles 1 to 18. A group has children and is passed over,
        // and so is a frame without a drawing, though setEdited() marks the frame in those cases
        // too.
        const auto style = [this](CFrame& frame) {
            if (CDrawObject* drawing = frame.getChildren() ? nullptr : frame.getDrawObject())
                applyQuickStyle(*drawing, 1 + below(18));
            frame.setEdited(kShapeEdited);
        };
        // Changes the stroke directly, so the frame has to be marked as edited here. Groups and
        // frames without a drawing return before that and stay unmarked.
        const auto line = [this](CFrame& frame) {
            CDrawObject* drawing = frame.getChildren() ? nullptr : frame.getDrawObject();
            if (!drawing) return;
            // The line code runs from 0 to 11 and is turned into a pen style by the same function
            // that the line commands use for their codes.
            drawing->m_Stroke.style = PenStyleOfLineCode(below(12));
            drawing->m_Stroke.kind = 1;
            // Widths are 20, 40, 60, 80 or 100. No line gets a width of zero.
            drawing->m_Stroke.width = 20 * (1 + below(5));
            // Colours keep red in the lowest byte, so this is red F0, green 60 and blue 30.
            drawing->m_Stroke.color = 0x3060F0;
            frame.setEdited(kShapeEdited);
        };
        // Moves by -2000 to 1999 across and by -1500 to 1499 down. The commands that use it, as
        // those that use style and line, capture it by copy, because these local functions are
        // gone when commands() returns.
        const auto offset = [this] { return VxPoint(below(4000) - 2000, below(3000) - 1500); };
        std::vector<Command> all = DocumentUser::commands();
        // Five of these names come back below with a version for slides: spacing, style, table,
        // textbox and deleteframe. A bookmark and a page break have no counterpart here.
        constexpr std::string_view kOthers[] = {"spacing",   "style",   "bookmark",   "table",
                                                "pagebreak", "textbox", "deleteframe"};
        // This has to come before the new commands are appended, since it goes by name and would
        // take out the new spacing, style, table, textbox and deleteframe as well.
        std::erase_if(all, [&](const Command& each) { return std::ranges::count(kOthers, each.name) > 0; });
        const std::initializer_list<Command> more = {
            // ---- Slides
            {"addslide", onSlide([this](int32_t slide) { return addSlide(slide); })},
            {"copyslide", onSlide([&](int32_t slide) {
                 // The copy goes directly behind its original: a copy of slide 2 becomes slide 3.
                 // Making it inside the callback lets insertPageRecorded() record the insertion
                 // for undo.
                 return insertPageRecorded(
                     d, slide + 1, [&, slide](int32_t) -> CPage& { return *duplicatePage(d, slide); });
             })},
            {"deleteslide", onSlide([&](int32_t slide) { return deletePagesRecorded(d, slide, slide); })},
            {"moveslide", onSlide([&](int32_t slide) {
                 // The target is drawn from 1 to the number of slides, so it can be the place
                 // where the slide already is.
                 return movePages(d, slide, slide, 1 + below(d.m_Pages.getCount()));
             })},
            {"notes", onSlide([this](int32_t slide) {
                 // The note text is replaced, not added to. The command reports success whatever
                 // the word is.
                 ppt::SetSlideNoteText(m_document, *m_document.m_Pages.getPage(slide), word());
                 return true;
             })},
            {"spacing",
             over(30, [&] { return setLineSpacingRule(d, below(2) ? LineRule::exact : LineRule::percent); })},
            // ---- New objects
            {"textbox", onSlide([&](int32_t) {
                 // insertObject() leaves the caret in the new box, so the word goes there. If no
                 // box could be made, nothing is typed into whatever had the caret before.
                 return insertObject(d, {ObjectKind::textBox}) && insertText(d, word());
             })},
            {"shape", onSlide([this](int32_t) {
                 // The code is made of a hundred from 200 to 600 and a number from 1 to 28, so it
                 // lies between 201 and 628. Not every such code needs to have a shape: without a
                 // preset the command returns false and inserts nothing.
                 const std::optional<int32_t> preset =
                     PresetOfShapeCode(100 * (2 + below(5)) + 1 + below(28));
                 return preset &&
                        insertObject(m_document, {.preset = *preset, .look = *m_document.m_DrawDefaults});
             })},
            {"drawing", onSlide([this](int32_t) {
                 // Casts 4 to 7 to an ObjectKind, so this depends on the order of the enumerators.
                 // Whoever inserts a new one before them has to adjust the numbers.
                 const auto kind = static_cast<ObjectKind>(4 + below(4));
                 return insertObject(m_document, {.kind = kind, .look = *m_document.m_DrawDefaults});
             })},
            {"table", onSlide([&](int32_t) { return insertTable(d, 1 + below(3), 1 + below(3), 1); })},
            {"picture", onSlide([&](int32_t) {
                 return insertPicture(d, LoadPictureFile(KX_TEST_DATA "/image/rgb8.png"), {}) != nullptr;
             })},
            {"chart", onSlide([&](int32_t) {
                 // The same size serves for the chart, its source and the inserted picture, so the
                 // chart is not stretched when it is placed.
                 constexpr VxPoint kSize{7200, 4800};
                 const auto chart = DocumentChart::createFromChartRecord(
                     {.seriesNames = {"s"}, .itemNames = {"i"}, .values = {"1"}, .title = "new"}, kSize);
                 return insertPictureSource(d, chart->toSource(kSize), {kSize}) != nullptr;
             })},
            // ---- Objects
            {"deleteframe", onFrame([&](CFrame&) { return deleteSelectedFrames(d); })},
            {"moveframe",
             onFrame([=, &d](CFrame& frame) { return moveSelectedFrames(d, *frame.m_pPage, offset()); })},
            // A placeholder that has become too small for its text would shrink that.
            {"resize", onFrame([&](CFrame& frame) {
                 // Adds 0 to 2999 to the width and 0 to 1999 to the height. As nothing is ever
                 // taken away, a box cannot become too small for its text here.
                 return setSelectedFrameSize(d, frame.getWidth() + below(3000),
                                             frame.getHeight() + below(2000));
             })},
            {"turn", onFrame([&](CFrame&) { return rotateFrame(d, 15 * below(24)); })},
            {"mirror", onFrame([&](CFrame&) {
                 // Sets the flip and does not toggle it, so a second mirroring of the same object
                 // changes nothing.
                 return changeSelectedFrames(d, UndoType::frameProperties,
                                             [](CFrame& frame) { frame.setFlipHorizontal(true); });
             })},
            {"order", onFrame([&](CFrame&) {
                 // Plain function pointers are enough, as the four commands take the document
                 // alone and find their object through the selection that onFrame() has made.
                 constexpr bool (*kOrders[])(CWpDocument&) = {bringForward, sendBackward, bringToFront,
                                                              sendToBack};
                 return kOrders[below(std::size(kOrders))](d);
             })},
            {"group", onFrame([this](CFrame& frame) {
                 // The drawn frame is already selected, and every other frame of the slide joins
                 // it with a chance of one in three. The selection can therefore hold a single
                 // object when groupSelection() gets it.
                 for (CFrame* other : framesOfSlide(*frame.m_pPage))
                     if (other != &frame && below(3) == 0) m_document.m_ObjectSelection.append(other);
                 return groupSelection(m_document);
             })},
            {"ungroup", onFrame([&](CFrame&) { return ungroupSelection(d); })},
            {"copyframe", onFrame([this](CFrame&) {
                 // Nothing is pasted after a failed copy, since the clipboard could still hold the
                 // objects of an earlier command.
                 if (!copySelection(m_document)) return false;
                 // Draws a slide anew, so the copy may land on another slide or on the same one.
                 // This also overwrites m_where, which then names the slide of the copy and no
                 // longer the original object.
                 showSlide();
                 return PasteClipboard(m_document);
             })},
            {"style",
             onFrame([=, &d](CFrame&) { return changeSelectedFrames(d, UndoType::framesChanged, style); })},
            {"line",
             onFrame([=, &d](CFrame&) { return changeSelectedFrames(d, UndoType::framesChanged, line); })},
            {"anchor", onFrame([&](CFrame&) {
                 return setFrameVerticalAlignment(d, static_cast<TextAnchor>(below(3)));
             })},
            {"linkframe", onFrame([&](CFrame&) { return insertHyperlink(d, "http://new.example/", ""); })},
        };
        // The initializer list still owns its commands, so they are copied into the vector.
        all.insert(all.end(), more);
        return all;
    }

    // Gives the first line of each text on one drawn slide, cell by cell for a table, in random
    // order. The result is empty if the slide has no text. The lines are taken after showSlide()
    // has laid out the frames, because a layout may replace them.
    std::vector<CLine*> texts() override {
        std::vector<CLine*> texts;
        for (const CFrame* frame : framesOfSlide(*m_document.m_Pages.getPage(showSlide()))) {
            // A table has its text in the frames of its cells, so these are collected instead of
            // the table's own frame.
            if (const CTable* table = frame->getTable())
                for (const CFrame* cell : table->getCellFrames()) texts.push_back(cell->getFirstLine());
            else if (IsTextFrame(frame->m_nType))
                texts.push_back(frame->getFirstLine());
        }
        std::ranges::shuffle(texts, m_random);
        return texts;
    }

    // The frames come in the order of m_Frames. They are gathered into a vector of their own, but
    // the pointers hold only until a command deletes one of the frames.
    std::vector<CFrame*> framesOfSlide(const CPage& slide) {
        std::vector<CFrame*> frames;
        for (CFrame& frame : m_document.m_Frames)
            if (frame.m_pPage == &slide) frames.push_back(&frame);
        return frames;
    }

    // Draws a slide, numbered from 1, and goes there. The frames are then laid out as they would
    // be on the screen, so commands find current lines and sizes.
    int32_t showSlide() {
        const int32_t slide = 1 + below(m_document.m_Pages.getCount());
        m_document.m_CmdEngine->gotoPage(slide);
        for (CFrame* frame : framesOfSlide(*m_document.m_Pages.getPage(slide)))
            layoutFrameContent(m_document, *frame);
        // This replaces the old text, so whatever is added about an object must follow the call.
        // onFrame() relies on that and gets, for example, " on 2 object 3".
        m_where = " on " + std::to_string(slide);
        return slide;
    }

    // Inserts a slide behind the given one, with a layout from 1 to 8. The callback refers to
    // local variables of this method, so insertPageRecorded() has to call it before it returns.
    bool addSlide(int32_t after) {
        const CPage& before = *m_document.m_Pages.getPage(after);
        const ppt::NewLayout layout{1 + below(8)};
        return insertPageRecorded(m_document, after + 1, [&](int32_t) -> CPage& {
            return ppt::InsertSlideAfter(m_document, before, layout);
        });
    }

    // Wraps a command so that it starts from a known state: typing in progress is ended and no
    // object is selected. The slide is drawn after that and its number handed to the command,
    // whose result is passed on.
    std::function<bool()> onSlide(std::function<bool(int32_t)> command) {
        return [this, command] {
            finishEdit(m_document);
            m_document.m_ObjectSelection.clear();
            return command(showSlide());
        };
    }

    // Builds on onSlide(): picks one frame of the slide and selects it before the command runs, so
    // commands may work on the selection, on the frame they are given or on both.
    std::function<bool()> onFrame(std::function<bool(CFrame&)> command) {
        return onSlide([this, command](int32_t slide) {
            const std::vector<CFrame*> frames = framesOfSlide(*m_document.m_Pages.getPage(slide));
            // A slide may have lost its last object through earlier commands. There is then
            // nothing to pick an index from, and the command counts as not done.
            if (frames.empty()) return false;
            const size_t index = below(frames.size());
            m_where += " object " + std::to_string(index + 1);
            selectFrame(m_document, *frames[index]);
            return command(*frames[index]);
        });
    }
};

// ---- Presentations

std::string Identity(const char* kind, int id, const std::string& more = "") {
    // Objects of different kinds differ just in the letters after nv: Sp, Pic, GrpSp, CxnSp or
    // GraphicFrame. The last argument goes into the inner properties, where a placeholder is
    // declared.
    return "<nv" + std::string(kind) + "Pr><cNvPr id='" + std::to_string(id) + "' name='n'/><nvPr>" + more +
           "</nvPr></nv" + kind + "Pr>";
}

// An empty ph makes an ordinary shape. An empty look gives a placeholder no place of its own, so
// it takes that of the layout or the master. The text may begin with the properties of the body,
// which must stand before the paragraphs.
std::string Shape(int id, const std::string& ph, const std::string& look, const std::string& text) {
    return "<sp>" + Identity("Sp", id, ph) + "<spPr>" + look + "</spPr><txBody>" + text + "</txBody></sp>";
}

std::string Form(const std::string& preset) { return "<prstGeom prst='" + preset + "'/>"; }

constexpr const char* kTitle = "<ph type='title'/>";
// Without a type, the index alone ties this to the placeholder of the layout. That one has no box
// either, so the place and the list levels come from the master.
constexpr const char* kBody = "<ph idx='1'/>";

// With a picture for its slides, and items of two levels.
pptx::DeckParts DeckOf(const std::string& shapes) {
    using namespace pptx;
    // Places are in the units of m_rcFrame, twentieths of a point. The title reaches from 400 to
    // 1800 down the slide, and the body from 2200 to 7200.
    const std::string titleBox = Xfrm(700, 400, 13000, 1400), bodyBox = Xfrm(700, 2200, 6000, 5000);
    // The text of the layout begins with an attribute and closes the start tag itself, since the
    // tag is opened by whoever builds the deck. The title style has 4000 hundredths of a point, or
    // 40 points, the two item levels 28 and 24. The first level hangs by 342900 EMU, which is 27
    // points.
    return {{"theme1", Theme("FF8000")},
            {"slideMaster1",
             Tree(Shape(2, kTitle, titleBox, "<bodyPr anchor='ctr'/>" + Para("title")) +
                  Shape(3, "<ph type='body' idx='1'/>", bodyBox, "<bodyPr/>" + Para("body"))) +
                 "<clrMap bg1='lt1' tx1='dk1'/><txStyles><titleStyle><lvl1pPr algn='ctr'><defRPr sz='4000'/>"
                 "</lvl1pPr></titleStyle><bodyStyle><lvl1pPr marL='342900' indent='-342900'><spcBef>"
                 "<spcPts val='600'/></spcBef><buChar char='&#8226;'/><defRPr sz='2800'/></lvl1pPr>"
                 "<lvl2pPr marL='742950' indent='-285750'><buChar char='-'/><defRPr sz='2400'/></lvl2pPr>"
                 "</bodyStyle></txStyles>"},
            {"slideLayout1", " type='obj'>" + Tree(Shape(2, kTitle, "", "") + Shape(3, kBody, "", ""))},
            {"slide1", Tree(shapes)},
            {"image1", ReadTestFile(KX_TEST_DATA "/image/rgb8.png")}};
}

// In both formats.
std::array<std::filesystem::path, 2> WriteDeck(const TestFolder& folder, const pptx::DeckParts& parts) {
    // The names are fixed, so a second call with the same folder overwrites both files. The paths
    // returned belong to the latest deck.
    const std::string package = folder / "deck.pptx", binary = folder / "deck.ppt";
    {
        // The inner block lets go of the archive before the package is opened again.
        const auto archive = std::static_pointer_cast<CMemStream>(pptx::BuildDeck(parts));
        const std::span<const uint8_t> bytes = archive->getBuffer();
        WriteTestFile(package, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
    // The binary deck is not built by hand: it is the package, opened and saved as PPT. A mistake
    // in that conversion can therefore show in tests that start from the binary file.
    SaveAsDispatch(*OpenForEditing(package), binary);
    // Callers count on this order: index 0 is the PPTX file and index 1 the PPT file.
    return {package, binary};
}

// ---- Edits by hand

struct SlideEdit {
    // Printed with a failure, so it should say what the edit does.
    const char* name;
    // The XML of the only object on the slide, so that run gets this object as the first frame.
    std::string shape;
    // Makes the edit and returns whether it was done. A false result fails the test, so an edit
    // that silently does nothing is noticed.
    std::function<bool(CWpDocument&, CFrame&)> run;
};

// Runs each edit four times, from either format into either format, with a freshly opened
// document. After the edit, LossOf() saves it and tells what the saved file shows differently. To
// cover another edit, it is enough to add an entry to the table.
TEST(SavingSlides, KeepsWhatAnEditShows) {
    using namespace pptx;
    // Levels count from 0 in the file, so the middle paragraph is an item of the second level.
    const std::string items = Para("first") + Para("below", "<pPr lvl='1'/>") + Para("second");
    // The cells in clear state that they have no fill, which must win over the fill that the table
    // style would give them.
    const std::string cell = "<tc><txBody>" + Para("cell") + "</txBody><tcPr/></tc>",
                      clear = "<tc><txBody>" + Para("clear") + "</txBody><tcPr><noFill/></tcPr></tc>",
                      mixed = "<tr h='571500'>" + clear + clear + cell + "</tr>",
                      row = "<tr h='571500'>" + cell + cell + cell + "</tr>";
    // By default the first row is a heading and the others take turns in shade. Three columns of
    // 1905000 EMU make 5715000, which are the 9000 units of the frame at 635 EMU each. Four rows
    // of 571500 EMU likewise fill its height of 3600.
    const auto table = [](const std::string& rows, const std::string& look = "firstRow='1' bandRow='1'") {
        constexpr const char* kColumn = "<gridCol w='1905000'/>";
        return "<graphicFrame><nvGraphicFramePr><cNvPr id='3'/></nvGraphicFramePr>" +
               Xfrm(900, 900, 9000, 3600) + "<graphic><graphicData><tbl><tblPr " + look +
               "><tableStyleId>{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}</tableStyleId></tblPr><tblGrid>" +
               kColumn + kColumn + kColumn + "</tblGrid>" + rows +
               "</tbl></graphicData></graphic></graphicFrame>";
    };
    // These differ in what the style goes by: bands below a heading, a heading above a row with
    // two unfilled cells, and looks that belong to columns.
    const std::string banded = table(row + row + row + row), headed = table(row + mixed),
                      upright = table(row + row, "firstCol='1' bandCol='1'");
    // The fill lies behind the picture and runs from red to blue. Angles are in 60000ths of a
    // degree, so 5400000 is 90 degrees, from top to bottom.
    const std::string picture =
        "<pic><nvPicPr><cNvPr id='3'/></nvPicPr><blipFill><blip r:embed='image1'/></blipFill><spPr>" +
        Xfrm(900, 900, 4000, 2000) + Form("rect") +
        "<gradFill><gsLst><gs pos='0'><srgbClr val='FF0000'/></gs><gs pos='100000'><srgbClr "
        "val='0000FF'/></gs>"
        "</gsLst><lin ang='5400000'/></gradFill></spPr></pic>";
    constexpr const char* kNumber =
        "<pPr marL='342900' indent='-342900'><buAutoNum type='arabicPeriod'/></pPr>";
    // For cases where the look itself is under test: typing into the first paragraph counts as an
    // edit, and everything else about the shape has to come through the save. The comma makes the
    // result that of insertText().
    const auto type = [](CWpDocument& d, CFrame& frame) {
        return ppt::SelectText(frame, 0, 2, 2), insertText(d, u"new");
    };
    const SlideEdit edits[] = {
        {"an item goes deeper", Shape(3, kBody, "", items),
         [](CWpDocument& d, CFrame& frame) { return ppt::SelectText(frame, 2, 2, 4), increaseListLevel(d); }},
        {"an item turns round", Shape(3, kBody, "", items),
         [](CWpDocument& d, CFrame& frame) {
             // The mask says which attribute the change applies. Without its bit, the value set in
             // the next line would be ignored; the other attributes stay as they are.
             CParaFormat change{{}, kMaskRightToLeft};
             change.attr.rightToLeft = true;
             return ppt::SelectText(frame, 1, 2, 4), applyParagraphChange(d, change);
         }},
        {"an Arabic paragraph is set in",
         Shape(3, "", Xfrm(900, 900, 8000, 2000), Para("&#1587;", "<pPr rtl='1'/>")),
         [](CWpDocument& d, CFrame& frame) {
             CParaFormat change{{}, kMaskLeftIndent};
             change.attr.leftIndent = 500;
             return ppt::SelectText(frame, 0, 1, 1), applyParagraphChange(d, change);
         }},
        {"an item leaves its list", Shape(3, kBody, "", items),
         [](CWpDocument& d, CFrame& frame) { return ppt::SelectText(frame, 1, 2, 4), removeNumbering(d); }},
        {"a numbered list is interrupted",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a", kNumber) + Para("b", kNumber) + Para("c", kNumber)),
         [](CWpDocument& d, CFrame& frame) { return ppt::SelectText(frame, 1, 2, 2), removeNumbering(d); }},
        {"a numbered list in a cell is interrupted by two empty lines",
         table("<tr h='571500'><tc><txBody>" + Para("a", kNumber) + Para("b", kNumber) + Para("c", kNumber) +
               "</txBody><tcPr/></tc>" + cell + cell + "</tr>"),
         [](CWpDocument& d, CFrame& frame) {
             // A cell has a frame of its own with its own paragraphs. The frame handed to the edit
             // is that of the whole table, so the way goes through the row and the cell.
             ppt::SelectText(*frame.getTable()->getRow(0)->getCell(0)->getFrame(), 0, 4, 4);
             return typeChar(d, u'\n') && typeChar(d, u'\n');
         }},
        {"a new item in a list with a large and a bold one",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a", kNumber) + "<p>" + kNumber + "<r><rPr sz='3000'/><t>b</t></r></p><p>" + kNumber +
                   "<r><rPr b='1'/><t>c</t></r></p>" + Para("d", kNumber)),
         [](CWpDocument& d, CFrame& frame) {
             // The number before an item takes the first two places, so the one letter ends at 3.
             // In a paragraph without a number the same end would be 1.
             return ppt::SelectText(frame, 0, 3, 3), insertText(d, u"\nnew");
         }},
        {"a paragraph between two lists joins them",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a", kNumber) + Para("b", kNumber) + Para("between") + Para("c", kNumber) +
                   Para("d", kNumber)),
         [](CWpDocument& d, CFrame& frame) {
             return ppt::SelectText(frame, 2, 1, 1), setNumbering(d, 1, 0);
         }},
        {"numbers go deeper, and so do the dots between them",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a", kNumber) +
                   Para("dot", "<pPr lvl='1' marL='742950' indent='-285750'><buChar char='-'/></pPr>") +
                   Para("b", kNumber)),
         [](CWpDocument& d, CFrame& frame) {
             // SelectText() selects within a single paragraph. A selection across all three items
             // has to be made through the caret, from the first line of the first to the first
             // line of the last.
             const std::vector<Paragraph> items = CollectParagraphs(frame.getLineList()->getFirst());
             d.m_Caret->select({items.front().firstLine, 2}, {items.back().firstLine, 2});
             return increaseListLevel(d);
         }},
        {"a new item in a list with Chinese numbers",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a", "<pPr marL='342900' indent='-342900'><buAutoNum type='ea1ChsPeriod'/></pPr>")),
         [](CWpDocument& d, CFrame& frame) {
             return ppt::SelectText(frame, 0, 3, 3), insertText(d, u"\nnew");
         }},
        {"a part of today's date becomes a link",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               "<p><fld type='datetime1'><rPr lang='en-US'/><t>1/2/2003</t></fld></p>"),
         [](CWpDocument& d, CFrame& frame) {
             // A short date has at least eight characters, so places 2 to 4 lie inside the field
             // whatever the day is. The link therefore covers a part of the field and not the
             // whole.
             return ppt::SelectText(frame, 0, 2, 4), insertHyperlink(d, "http://new.example/", "");
         }},
        {"a list gets numbers, with an empty item and a deeper one",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a") + Para("") + Para("c") + Para("below", "<pPr lvl='1'/>")),
         [](CWpDocument& d, CFrame& frame) {
             const std::vector<Paragraph> items = CollectParagraphs(frame.getLineList()->getFirst());
             // The paragraphs have no markers yet, so the text starts at 0. The selection runs
             // over the empty paragraph too, up to the first letter of the deeper one.
             d.m_Caret->select({items.front().firstLine, 0}, {items.back().firstLine, 1});
             return setNumbering(d, 1, 0);
         }},
        {"a paragraph behind the last",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a", "<pPr><spcAft><spcPts val='1000'/></spcAft></pPr>")),
         [](CWpDocument& d, CFrame& frame) {
             // The paragraph is split at its very end, so the new last one takes over the space of
             // 10 points behind it.
             return ppt::SelectText(frame, 0, 1, 1), insertText(d, u"\nb");
         }},
        {"a mirrored arrow grows",
         Shape(3, "", Xfrm(900, 900, 4000, 2000, "flipH='1'") + Form("rightArrow"), Para("text")),
         [](CWpDocument&, CFrame& frame) { return setSelectedFrameSize(ppt::Select(frame), 6000, 4000); }},
        {"a copy of an arrow that points back",
         Shape(3, "", Xfrm(900, 900, 4000, 2000, "rot='10800000'") + Form("homePlate"), Para("text")),
         [](CWpDocument& d, CFrame& frame) {
             return copySelection(ppt::Select(frame)) && PasteClipboard(d);
         }},
        {"an ellipse is mirrored",
         Shape(3, "", Xfrm(900, 900, 4000, 2000) + Form("rightArrow"), Para("text")),
         [](CWpDocument&, CFrame& frame) {
             return changeSelectedFrames(ppt::Select(frame), UndoType::frameProperties,
                                         [](CFrame& each) { each.setFlipHorizontal(true); });
         }},
        {"text in columns",
         Shape(3, "", Xfrm(900, 900, 8000, 2000), "<bodyPr numCol='2' spcCol='127000'/>" + Para("text")),
         type},
        {"a soft shadow",
         Shape(3, "",
               Xfrm(900, 900, 8000, 2000) + Form("rect") + Solid("accent1") +
                   "<effectLst><outerShdw blurRad='127000' dist='63500' dir='2700000'>"
                   "<srgbClr val='000000'/></outerShdw></effectLst>",
               Para("text")),
         type},
        {"a colour that fades upwards, and comes back",
         Shape(3, "",
               Xfrm(900, 900, 8000, 2000) + Form("rect") +
                   "<gradFill><gsLst><gs pos='0'><srgbClr val='FF0000'/></gs><gs pos='60000'><srgbClr "
                   "val='FFFF00'><alpha val='20000'/></srgbClr></gs><gs pos='100000'><srgbClr "
                   "val='0000FF'/></gs></gsLst><lin ang='16200000'/></gradFill>",
               Para("text")),
         type},
        {"Latin letters beside Japanese ones",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               "<p><r><rPr><latin typeface='Georgia'/><ea typeface='MS Mincho'/></rPr>"
               "<t>&#12459;&#12479;&#12459;&#12490;</t></r></p>"),
         type},
        {"text that was shrunk to fit",
         Shape(3, kBody, "",
               "<bodyPr><normAutofit/></bodyPr>" + items + items + items + items + items + items),
         [](CWpDocument& d, CFrame& frame) {
             // The body has eighteen paragraphs, six times the three items, and asks to be shrunk.
             // The three line breaks split the fifth paragraph and add three more, so the text has
             // to be fitted again.
             return ppt::SelectText(frame, 4, 2, 2), insertText(d, u"new\nnew\nnew\nnew");
         }},
        {"text that does not fit any more", Shape(3, kBody, "", "<bodyPr><normAutofit/></bodyPr>" + items),
         [](CWpDocument& d, CFrame& frame) {
             ppt::SelectText(frame, 2, 2, 2);
             // Each round adds a line. Twelve lines at 28 points need at least 336 points at full
             // size, while the box is 5000 units or 250 points high.
             for (int i = 0; i < 12; ++i) insertText(d, u"new\n");
             return true;
         }},
        {"a table in bands gets a row", banded,
         [](CWpDocument& d, CFrame& frame) {
             // Rows count from 0, so the new row goes between the second and the third. The old
             // rows 2 and 3 become 3 and 4, and their places in the bands change from odd to even
             // and back.
             ppt::SelectText(*frame.getTable()->getRow(2)->getCell(0)->getFrame(), 0, 0, 0);
             return insertRowsOrColumns(d, InsertSide::above);
         }},
        {"a table with a single row in bands gets one before it", table(row + row),
         [](CWpDocument& d, CFrame& frame) {
             // The row goes below the heading and so before the only row with a band, which moves
             // from place 1 to 2.
             ppt::SelectText(*frame.getTable()->getRow(0)->getCell(0)->getFrame(), 0, 0, 0);
             return insertRowsOrColumns(d, InsertSide::below);
         }},
        {"a table with a look for each column gets one in front", upright,
         [](CWpDocument& d, CFrame& frame) {
             // The new column becomes the first, so the look of a first column, which goes by
             // position, now falls to another column than before.
             ppt::SelectText(*frame.getTable()->getRow(0)->getCell(0)->getFrame(), 0, 0, 0);
             return insertRowsOrColumns(d, InsertSide::left);
         }},
        {"a table loses its heading above cells without a fill", headed,
         [](CWpDocument& d, CFrame& frame) {
             // The second row moves up to the place of the heading. Two of its cells state that
             // they have no fill, and they must not get that of a heading.
             ppt::SelectText(*frame.getTable()->getRow(0)->getCell(0)->getFrame(), 0, 0, 0);
             return deleteRowsOrColumns(d, Band::rows);
         }},
        {"a picture before colours that fade", picture,
         [](CWpDocument&, CFrame& frame) { return setSelectedFrameSize(ppt::Select(frame), 6000, 4000); }},
        {"text in capitals",
         Shape(3, "", Xfrm(900, 900, 8000, 2000), "<p><r><rPr cap='all'/><t>Text</t></r></p>"), type},
        {"text in small capitals",
         Shape(3, "", Xfrm(900, 900, 8000, 2000), "<p><r><rPr sz='2000' cap='small'/><t>Text</t></r></p>"),
         type},
        {"hollow letters",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               "<p><r><rPr><ln>" + Solid("accent1") + "</ln><noFill/></rPr><t>Text</t></r></p>"),
         type},
        {"a link within a link", Shape(3, "", Xfrm(900, 900, 8000, 2000), Para("outer inner")),
         [](CWpDocument& d, CFrame& frame) {
             ppt::SelectText(frame, 0, 6, 11), insertHyperlink(d, "http://inner.example/", "");
             // Seven places are copied for a word of five letters, because the link's codes take
             // two. The pasted text thus brings its link along and lands at place 3, inside the
             // link made next.
             ppt::SelectText(frame, 0, 6, 13), copySelection(d);
             ppt::SelectText(frame, 0, 0, 5), insertHyperlink(d, "http://outer.example/", "");
             return ppt::SelectText(frame, 0, 3, 3), PasteClipboard(d);
         }},
        {"paragraphs with different tabs",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("a&#9;b", "<pPr><tabLst><tab pos='1270000' algn='l'/></tabLst></pPr>") +
                   Para("c&#9;d", "<pPr><tabLst><tab pos='2540000' algn='r'/></tabLst></pPr>")),
         type},
        {"a picture as a bullet",
         Shape(3, "", Xfrm(900, 900, 8000, 2000),
               Para("text",
                    "<pPr marL='342900' indent='-342900'><buBlip><blip r:embed='image1'/></buBlip></pPr>")),
         type},
    };
    const TestFolder folder;
    for (const auto& [name, shape, run] : edits)
        for (const std::filesystem::path& source : WriteDeck(folder, DeckOf(shape)))
            for (const std::string target : {".pptx", ".ppt"}) {
                // Opened anew for each target, since the edit changes the document and must not be
                // made twice on it.
                const auto document = OpenForEditing(source);
                // The slide has to be loaded into its page before FramesOfPage() can find the
                // shape.
                const CPage& slide = *LoadSlideIntoPage(*document, 1);
                EXPECT_TRUE(run(*document, *ppt::FramesOfPage(*document, slide).at(0))) << name;
                const std::string loss = LossOf(*document, folder / ("saved" + target), Detail::sharedLooks);
                EXPECT_TRUE(loss.empty()) << name << ", " << source.extension() << " as " << target << "\n"
                                          << loss;
            }
}

// In text from right to left a deeper item gives up room on the right. Its extent therefore starts
// at the same left edge as the first item's and is narrower.
TEST(SavingSlides, ArabicItemsGoInFromTheRight) {
    const TestFolder folder;
    const std::string items = pptx::Para("&#1587;", "<pPr rtl='1'/>") +
                              pptx::Para("&#1588;", "<pPr rtl='1' lvl='1'/>") +
                              pptx::Para("&#1589;", "<pPr rtl='1'/>");
    for (const std::filesystem::path& source : WriteDeck(folder, DeckOf(Shape(3, kBody, "", items)))) {
        // Finds the paragraph by its number on each call. An edit may replace lines, so a pointer
        // kept from before the level change could be stale.
        const auto roomOf = [](const CWpDocument& document, CFrame& frame, size_t item) {
            const Paragraph paragraph = CollectParagraphs(frame.getFirstLine()).at(item);
            return getLineIndentAndWidth(document, frame, *paragraph.firstLine);
        };
        const auto document = OpenForEditing(source);
        const auto body = [&] {
            return ppt::FramesOfPage(*document, *LoadSlideIntoPage(*document, 1)).at(0);
        };
        const LineExtent first = roomOf(*document, *body(), 0), deeper = roomOf(*document, *body(), 1);
        EXPECT_EQ(deeper.start, first.start);
        EXPECT_LT(deeper.width, first.width) << source;
        // The third item starts on the first level, so it has to lose room through the command, as
        // the second has from the file.
        ppt::SelectText(*body(), 2, 2, 3);
        increaseListLevel(*document);
        EXPECT_EQ(roomOf(*document, *body(), 2).start, first.start);
        EXPECT_LT(roomOf(*document, *body(), 2).width, first.width) << source;
        const std::string loss =
            LossOf(*document, folder / ("saved" + source.extension().string()), Detail::sharedLooks);
        EXPECT_TRUE(loss.empty()) << source << loss;
    }
}

// A text box without wrapping grows with its words from the edge its alignment holds: the left,
// the right or the centre. This has to go on after a save and a reopening, through undo and redo,
// and has to stop when the text gets too wide for the slide.
TEST(SavingSlides, ABoxAsWideAsItsWordsGoesOnGrowingFromTheirEdge) {
    constexpr std::u16string_view kWords = u"Call Ben", kMore = u" at nine";
    const TestFolder folder;
    const std::string source = WriteDeck(folder, DeckOf(Shape(2, kTitle, "", pptx::Para("first"))))[0];
    for (const ParaAlign align : {ParaAlign::left, ParaAlign::center, ParaAlign::right})
        for (const std::string target : {"saved.pptx", "saved.ppt"}) {
            SCOPED_TRACE(target + " " + std::to_string(int(align)));
            // Yields the position that must not move, doubled so that the centre stays a whole
            // number: a box from 100 to 301 gives 401 instead of 200.5. The doubling does not
            // matter for left and right, as the same measure is taken on both sides.
            const auto keptOf = [&](const VxRect& rect) {
                return align == ParaAlign::left    ? 2 * rect.left
                       : align == ParaAlign::right ? 2 * rect.right
                                                   : rect.left + rect.right;
            };
            const auto made = OpenForEditing(source);
            CFrame& added = *insertObject(*made, {ObjectKind::textBox});
            insertText(*made, kWords);
            setAlignment(*made, align);
            // This call also writes the file that is opened below, so it cannot be moved behind
            // that.
            EXPECT_EQ(LossOf(*made, folder / target, Detail::sharedLooks), "");
            EXPECT_TRUE(added.m_Fit.noWrap);

            const auto document = OpenForEditing(folder / target);
            // The new box comes after the title, so it is the last frame of the slide.
            CFrame& box = *ppt::FramesOfPage(*document, *LoadSlideIntoPage(*document, 1)).back();
            // A copy, taken before the layout, as the layout writes to the frame's own rectangle.
            const VxRect asRead = box.m_rcFrame;
            layoutFrameContent(*document, box);  // as it is when the slide is shown
            EXPECT_EQ(box.m_rcFrame, asRead);
            // A PPT file measures in 576ths of an inch, which are 2.5 units here. Rounding can
            // thus shift the edges slightly.
            EXPECT_NEAR(box.getWidth(), added.getWidth(), 2);
            ppt::TypeInto(box, 0, std::ssize(kWords), kMore);
            const VxRect grown = box.m_rcFrame;
            // One line from first to last: the box has grown sideways and the words have not
            // wrapped.
            EXPECT_EQ(box.getFirstLine(), box.getLastLine());
            EXPECT_GT(box.getWidth(), added.getWidth() + 500);
            EXPECT_EQ(keptOf(grown), keptOf(asRead));
            EXPECT_TRUE(undo(*document));
            // Undo has to bring back the box as well as the text, since typing changed both.
            EXPECT_EQ(box.m_rcFrame, asRead);
            EXPECT_TRUE(redo(*document));
            EXPECT_EQ(box.m_rcFrame, grown);

            // Text that is longer than the slide is wide has lines, and so has a box that is made narrower.
            for (int i = 0; i < 20; ++i) insertText(*document, kMore);
            // Twenty times eight characters are far too many for one line on the slide, so the box
            // gives up growing and wraps.
            EXPECT_NE(box.getFirstLine(), box.getLastLine());
            EXPECT_FALSE(box.m_Fit.noWrap);
            EXPECT_GE(box.m_rcFrame.left, 0);
            EXPECT_LE(box.m_rcFrame.right, box.m_pPage->m_Size.width);
            EXPECT_EQ(LossOf(*document, folder / target, Detail::sharedLooks), "");
            VxRect narrow = added.m_rcFrame;
            // The first document still has the box with its original words. Two thirds of its
            // width cannot hold them in one line.
            narrow.right = narrow.left + added.getWidth() * 2 / 3;
            reshapeFrame(added, narrow);
            // Reshaping sets the rectangle alone as far as this check goes; the lines are broken
            // anew by the layout, so it must run before they are compared.
            layoutFrameContent(*made, added);
            EXPECT_NE(added.getFirstLine(), added.getLastLine());
        }
}

TEST(SavingSlides, ANewSlideComesAsItsLayoutSays) {
    pptx::DeckParts parts = DeckOf(Shape(2, kTitle, "", pptx::Para("first")));
    // Appended behind the tree of the layout, where the format expects a transition.
    parts["slideLayout1"] += "<transition><push dir='u'/></transition>";
    const TestFolder folder;
    const auto document = OpenForEditing(WriteDeck(folder, parts)[0]);
    const CPage& page =
        ppt::InsertSlideAfter(*document, *LoadSlideIntoPage(*document, 1), ppt::NewLayout::titleBody);
    // A slide without a transition gives a default one here, so the test fails with a comparison
    // and not with an exception.
    EXPECT_EQ(page.m_Transition.value_or(SlideTransition()).kind, SlideTransition::Kind::push);
    // Frame 0 is the title and frame 1 the body. The list is taken off the empty paragraph before
    // typing, so the paragraph that the line break makes must be without a bullet too.
    ppt::SelectText(*ppt::FramesOfPage(*document, page).at(1), 0, 0, 0);
    setBullets(*document, kNoList);
    insertText(*document, u"no item\n");
    // Writes both files first. The loop after it opens them, so the two cannot change places.
    for (const std::string target : {".pptx", ".ppt"})
        EXPECT_EQ(LossOf(*document, folder / ("saved" + target), Detail::sharedLooks), "") << target;
    for (const std::string target : {".pptx", ".ppt"}) {
        const auto saved = OpenForEditing(folder / ("saved" + target));
        const CFrame& body = *ppt::FramesOfPage(*saved, *LoadSlideIntoPage(*saved, 2)).at(1);
        // The one character is the end of the empty paragraph. A bullet that came back with the
        // save would add characters before it.
        EXPECT_EQ(CollectParagraphs(body.getFirstLine()).at(1).getChars(*document).size(), 1u) << target;
    }
}

TEST(SavingSlides, ANewSlideLooksTheSameInTheOtherFormat) {
    pptx::DeckParts parts = DeckOf(Shape(2, kTitle, "", pptx::Para("first")));
    std::string& master = parts["slideMaster1"];
    // Ten is the length of the text that is replaced. The first match is in the title style, so
    // titles are now aligned to the right and differ from what a default would give.
    master.replace(master.find("algn='ctr'"), 10, "algn='r'");
    const TestFolder folder;
    for (const std::filesystem::path& source : WriteDeck(folder, parts)) {
        const auto document = OpenForEditing(source);
        // The new slide is made from the opened file, so with the PPT source its place and format
        // come from what the conversion kept of the master.
        const CPage& page =
            ppt::InsertSlideAfter(*document, *LoadSlideIntoPage(*document, 1), ppt::NewLayout::titleBody);
        const CFrame& title = *ppt::FramesOfPage(*document, page).at(0);
        const Paragraph paragraph = CollectParagraphs(title.getFirstLine()).at(0);
        EXPECT_NEAR(title.m_rcFrame.left, 700, 2) << source;
        // The bottom is the top of 400 plus the height of 1400 that the master gives its title.
        EXPECT_NEAR(title.m_rcFrame.bottom, 1800, 2) << source;
        EXPECT_EQ(document->m_ParaAttrPool.get(paragraph.firstLine->m_nParaAttr).align, ParaAlign::right)
            << source;
        // size2 counts twentieths of a point, so 800 stands for the 40 points of the title style.
        EXPECT_EQ(document->getCharAttr(paragraph.getChars(*document).at(0)).size2, 800) << source;
    }
}

// Groups two shapes, turns the group, saves and reopens it, turns it back, then saves and reopens
// it once more. The box of the group without its rotation must stay the same throughout.
TEST(SavingSlides, AGroupThatWasTurnedCanBeTurnedBack) {
    const TestFolder folder;
    const std::string shapes = Shape(3, "", pptx::Xfrm(900, 900, 2000, 1000), pptx::Para("a")) +
                               Shape(4, "", pptx::Xfrm(5000, 3000, 2000, 1000), pptx::Para("b"));
    for (const std::string target : {".pptx", ".ppt"})
        for (const int32_t angle : {30, 100}) {
            // Not const, since each round below replaces the document with the one it has saved.
            auto document = OpenForEditing(WriteDeck(folder, DeckOf(shapes))[0]);
            for (CFrame* shape : ppt::FramesOfPage(*document, *LoadSlideIntoPage(*document, 1)))
                document->m_ObjectSelection.append(shape);
            ASSERT_TRUE(groupSelection(*document));
            // The box before turning, from 900 to 7000 across and from 900 to 4000 down. It is
            // copied, as the selection changes later.
            const VxRect upright = document->m_ObjectSelection.getFirstFrame()->m_rcFrame;
            ASSERT_TRUE(rotateFrame(*document, angle));
            // The first round saves the turned group and turns it back at its end. The second
            // round saves the result and expects an angle of 0.
            for (const int32_t turned : {angle, 0}) {
                SaveAsDispatch(*document, folder / ("saved" + target));
                document = OpenForEditing(folder / ("saved" + target));
                CFrame& saved = *ppt::FramesOfPage(*document, *LoadSlideIntoPage(*document, 1)).at(0);
                EXPECT_EQ(saved.getRotation(), turned) << target;
                EXPECT_NEAR(saved.m_rcFrame.left, upright.left, 5) << target << angle;
                EXPECT_NEAR(saved.m_rcFrame.bottom, upright.bottom, 5) << target << angle;
                selectFrame(*document, saved);
                // rotateFrame() adds to the present angle, so the negative angle leads back to 0.
                // In the second round the group is already upright and is not turned.
                ASSERT_TRUE(turned == 0 || rotateFrame(*document, -angle));
                // The first shape lies at the left edge of the group, both at 900. Once the group
                // is upright, the shape must be there again, which shows that the children were
                // turned back along with their group.
                EXPECT_NEAR(saved.getChildren()->getFirst()->m_rcFrame.left, upright.left, 5);
            }
        }
}

// In a PPT file, the picture is itself the fill of such a shape.
TEST(SavingSlides, APictureCutToAShapeKeepsTheColourBehindIt) {
    const TestFolder folder;
    const std::string saved = folder / "saved.pptx";
    const auto document = OpenForEditing(
        WriteDeck(folder, DeckOf("<pic><nvPicPr><cNvPr id='3'/></nvPicPr><blipFill><blip r:embed='image1'/>"
                                 "</blipFill><spPr>" +
                                 pptx::Xfrm(900, 900, 4000, 2000) + Form("ellipse") + "</spPr></pic>"))[0]);
    // Returns a reference, so the fill can be changed in place as well as read. It holds only as
    // long as the deck does; the last check reads it while the temporary document still exists.
    const auto fillIn = [](CWpDocument& deck) -> CFillAttr& {
        return ppt::FramesOfPage(deck, *LoadSlideIntoPage(deck, 1)).at(0)->getDrawObject()->m_Fill;
    };
    fillIn(*document) = {.kind = FillKind::solid, .color = 0x2030F0};
    // The fill was set without a command, so the page and the document have to be marked as
    // changed by hand for the save to take notice.
    document->m_Pages.getPage(1)->m_bChanged = document->m_bModified = true;
    SaveAsDispatch(*document, saved);
    EXPECT_EQ(fillIn(*OpenForEditing(saved)).color, 0x2030F0u);
}

TEST(SavingSlides, TheFillBehindAPictureStaysAsTransparentAsItIs) {
    const TestFolder folder;
    // The colour F03020 is expected below as 0x2030F0, because the document keeps red in the
    // lowest byte. An alpha of 40000 is 40 percent, and 40 percent of 255 is 102.
    const std::string picture =
        "<pic><nvPicPr><cNvPr id='3'/></nvPicPr><blipFill><blip r:embed='image1'/></blipFill><spPr>" +
        pptx::Xfrm(900, 900, 4000, 2000) + Form("rect") +
        "<solidFill><srgbClr val='F03020'><alpha val='40000'/></srgbClr></solidFill></spPr></pic>";
    for (const std::string target : {".pptx", ".ppt"}) {
        const auto document = OpenForEditing(WriteDeck(folder, DeckOf(picture))[0]);
        ppt::MoveBy(*ppt::FramesOfPage(*document, *LoadSlideIntoPage(*document, 1)).at(0), {100, 0});
        SaveAsDispatch(*document, folder / ("saved" + target));
        const auto saved = OpenForEditing(folder / ("saved" + target));
        const CFillAttr& behind =
            ppt::FramesOfPage(*saved, *LoadSlideIntoPage(*saved, 1)).at(0)->getDrawObject()->m_Fill;
        EXPECT_EQ(behind.opacity, 255) << target;  // that of the picture
        // Asserted and not just expected, because the next lines read the first stop. The colour
        // behind the picture, with its own opacity, is kept there.
        ASSERT_FALSE(behind.stops.empty()) << target;
        EXPECT_EQ(behind.stops[0].color, 0x2030F0u) << target;
        EXPECT_NEAR(behind.stops[0].opacity, 102, 1) << target;
    }
}

TEST(SavingSlides, TheDescriptionOfAPictureGoesIntoEitherFormat) {
    const TestFolder folder;
    const std::string picture =
        "<pic><nvPicPr><cNvPr id='3' descr='A dog'/></nvPicPr><blipFill><blip r:embed='image1'/></blipFill>"
        "<spPr>" +
        pptx::Xfrm(900, 900, 4000, 2000) + Form("rect") + "</spPr></pic>";
    for (const std::filesystem::path& source : WriteDeck(folder, DeckOf(picture)))
        for (const std::string target : {".pptx", ".ppt"}) {
            const auto document = OpenForEditing(source);
            // The slide is saved after a real edit. The description has to survive although the
            // edit has nothing to do with it.
            ppt::MoveBy(*ppt::FramesOfPage(*document, *LoadSlideIntoPage(*document, 1)).at(0), {100, 0});
            SaveAsDispatch(*document, folder / ("saved" + target));
            const auto saved = OpenForEditing(folder / ("saved" + target));
            EXPECT_EQ(ppt::FramesOfPage(*saved, *LoadSlideIntoPage(*saved, 1)).at(0)->m_strTag, "A dog")
                << source.extension() << " as " << target;
        }
}

// Their files would be empty.
TEST(SavingSlides, FormatsOfLettersAndNotesAreRefused) {
    const TestFolder folder;
    const std::string shape = Shape(3, "", pptx::Xfrm(900, 900, 8000, 4000), pptx::Para("text"));
    const auto document = OpenForEditing(WriteDeck(folder, DeckOf(shape))[0]);
    for (const std::string target : {".docx", ".doc", ".tvk"}) {
        const std::string path = folder / ("saved" + target);
        // The formats for letters and notes have no slides to write to, so the save must throw
        // instead of reporting success.
        EXPECT_THROW(SaveAsDispatch(*document, path), EngineError) << target;
        // A refused save must not leave a file behind, not even an empty one.
        EXPECT_FALSE(std::filesystem::exists(path)) << target;
    }
}

// Files have no other rules than a percentage and an exact height.
TEST(SavingSlides, LinesKeepTheirHeight) {
    const TestFolder folder;
    const std::string shape = Shape(3, "", pptx::Xfrm(900, 900, 8000, 4000), pptx::Para("text"));
    for (const std::filesystem::path& source : WriteDeck(folder, DeckOf(shape)))
        for (const LineRule rule : {LineRule::exact, LineRule::atLeast, LineRule::add}) {
            // Lays out the frame before returning its line, because a changed rule has no effect
            // on the height until then. The line is fetched again for each measurement.
            const auto lineOf = [](CWpDocument& document) {
                CFrame& frame = *ppt::FramesOfPage(document, *LoadSlideIntoPage(document, 1)).at(0);
                layoutFrameContent(document, frame);
                return frame.getFirstLine();
            };
            const auto document = OpenForEditing(source);
            // The height under the rule from the file, taken before any change. Switching to
            // another rule has to keep it.
            const int32_t height = lineOf(*document)->getHeight(*document);
            ppt::SelectText(*lineOf(*document)->getFrame(), 0, 1, 1);
            setLineSpacingRule(*document, rule);
            EXPECT_NEAR(lineOf(*document)->getHeight(*document), height, 1);
            const std::string saved = folder / ("saved" + source.extension().string());
            SaveAsDispatch(*document, saved);
            const auto reopened = OpenForEditing(saved);
            // One unit more is allowed than before the save, since the height is now also rounded
            // by the file format.
            EXPECT_NEAR(lineOf(*reopened)->getHeight(*reopened), height, 2);
        }
}

// ---- Any edits

// With an object of every kind.
pptx::DeckParts DeckWithEverything() {
    using namespace pptx;
    const std::string cell = "<tc><txBody>" + Para("a cell") + "</txBody><tcPr/></tc>",
                      row = "<tr h='400000'>" + cell + cell + "</tr>";
    // The first slide has a title, a list of two levels and a free box whose text changes to bold
    // in the middle.
    pptx::DeckParts parts =
        DeckOf(Shape(2, kTitle, "", Para("A talk")) +
               Shape(3, kBody, "", Para("first") + Para("below it", "<pPr lvl='1'/>") + Para("second")) +
               Shape(4, "", Xfrm(8000, 3000, 4000, 900),
                     "<p><r><t>plain </t></r><r><rPr b='1'/><t>bold</t></r></p>"));
    parts["slide1"] += "<transition><push dir='u'/></transition>";
    // A hidden slide. The group maps a space of 100 by 50 onto 4000 by 2000, so its children are
    // enlarged 40 times. The ellipse of 40 by 50 becomes 1600 by 2000, and the arrow at 60 starts
    // at 1000 + 2400 = 3400. The arrow is also turned by 30 degrees, the connector is flipped
    // upside down, and the picture loses a tenth on its left.
    parts["slide2"] =
        " show='0'>" +
        Tree(Shape(2, kTitle, "", Para("Objects")) + "<grpSp>" + Identity("GrpSp", 3) + "<grpSpPr>" +
             Xfrm(1000, 2500, 4000, 2000, "", "<chOff x='0' y='0'/><chExt cx='100' cy='50'/>") +
             "</grpSpPr>" +
             Shape(
                 4, "",
                 "<xfrm><off x='0' y='0'/><ext cx='40' cy='50'/></xfrm>" + Form("ellipse") + Solid("accent1"),
                 Para("oval")) +
             Shape(5, "",
                   "<xfrm rot='1800000'><off x='60' y='0'/><ext cx='40' cy='50'/></xfrm>" +
                       Form("rightArrow") + Solid("tx1"),
                   Para("arrow")) +
             "</grpSp><cxnSp>" + Identity("CxnSp", 6) + "<spPr>" + Xfrm(1000, 6000, 4000, 1000, "flipV='1'") +
             Form("line") + "<ln w='25400'>" + Solid("accent1") +
             "<tailEnd type='triangle'/></ln></spPr></cxnSp><graphicFrame>" + Identity("GraphicFrame", 7) +
             Xfrm(7000, 2500, 6000, 1300) +
             "<graphic><graphicData><tbl><tblPr/><tblGrid><gridCol w='1905000'/><gridCol "
             "w='1905000'/></tblGrid>" +
             row + row + "</tbl></graphicData></graphic></graphicFrame><pic>" + Identity("Pic", 8) +
             "<blipFill><blip r:embed='image1'/><srcRect "
             "l='10000'/><stretch><fillRect/></stretch></blipFill><spPr>" +
             Xfrm(8000, 5000, 2000, 2000) + Form("rect") + "</spPr></pic>");
    // The background must stand before the tree of shapes. Its gradient spreads from a point in
    // the middle across and 80 percent of the slide's height above it: the top inset is -80
    // percent, and the bottom one of 180 leads to the same height.
    parts["slide2"].insert(parts["slide2"].find("<spTree>"),
                           "<bg><bgPr><gradFill><gsLst><gs pos='0'><srgbClr val='FFFFFF'/></gs>"
                           "<gs pos='100000'><srgbClr val='80A0C0'/></gs></gsLst><path path='circle'>"
                           "<fillToRect l='50000' t='-80000' r='50000' b='180000'/></path></gradFill>"
                           "</bgPr></bg>");
    // Both slides have notes, so copying, moving or deleting a slide also puts them to the test.
    parts["notesSlide1"] = Tree(Sp("type='body'", "", Para("say this")));
    parts["notesSlide2"] = Tree(Sp("type='body'", "", Para("and that")));
    return parts;
}

// Lets SlideUser edit the full deck at random, starting from either format and saving to both. It
// covers combinations that the table of single edits does not have.
TEST(SavingSlides, KeepsWhateverTheUserDoes) {
    const TestFolder folder;
    const auto [package, binary] = WriteDeck(folder, DeckWithEverything());
    DocumentRun{.files = {package, binary},
                .takes =
                    [](const auto& path) {
                        // Goes by the name of the file. Only presentations are taken, as the
                        // commands of SlideUser need slides to work on.
                        const DocumentType type = ClassifyDocumentPath(path.string());
                        return type == DocumentType::ppt || type == DocumentType::pptx;
                    },
                .makeUser = MakeUser<SlideUser>,
                .targets = {".pptx", ".ppt"},
                .detail = Detail::looks}
        .play();
}

}  // namespace
}  // namespace kx
