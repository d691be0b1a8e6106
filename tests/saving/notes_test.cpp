// Notes come back as they were: every place and every pixel.

#include <sstream>

#include "engine/common/platform.h"
#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/viewer/queries/note_objects.h"
#include "engine/viewer/queries/note_pages.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/frame_codes.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pen.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/page/page_make.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/undo_record.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/docx/docx_document.h"
#include "tests/note/note_document.h"
#include "tests/saving/document_run.h"
#include "tests/saving/random_runs.h"
#include "tests/support/independent.h"
#include "tests/support/loose_parts.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

// Adds commands for the drawings, pages and stored data of notes to those of DocumentUser. Each
// draws its target and its arguments with below(), which gives a number from 0 up to but not
// including its argument, and returns whether it has done something. Several need a selected
// object, so they go through pickObject first.
class NoteUser : public DocumentUser {
public:
    using DocumentUser::DocumentUser;

private:
    // The lambdas are called after this function has returned. That works although they capture by
    // reference: d is itself a reference, so it is the document member they hold on to, not a
    // local. A local held by value here, such as a counter, would have to be captured by copy.
    std::vector<Command> commands() override {
        CWpDocument& d = m_document;
        std::vector<Command> all = DocumentUser::commands();
        all.insert(
            all.end(),
            {{"pen", [this] { return drawWithPen(); }},
             {"shape", [this] { return addShape(); }},
             {"picture", [this] { return addPicture(); }},
             {"chart", [this] { return addChart(); }},
             {"effects", [this] { return changePicture(); }},
             {"moveframe", [&] { return pickObject() && moveSelectedFrames(d, anyPage(), somewhere()); }},
             {"resizeframe",
              [&] { return pickObject() && setSelectedFrameSize(d, 300 + below(4000), 300 + below(4000)); }},
             {"rotate", [&] { return pickObject() && rotateFrame(d, below(360)); }},
             {"mirror",
              [&] {
                  // Without an object on a page, pickObject returns false and the && ends the
                  // command before the document is touched. The other commands on objects rely on
                  // the same order.
                  return pickObject() &&
                         changeSelectedFrames(d, UndoType::frameProperties, [&](CFrame& frame) {
                             // The draw is made for each frame the change is applied to, not once
                             // for the command.
                             below(2) ? frame.flipHorizontal() : frame.flipVertical();
                         });
              }},
             {"wrap", [&] { return pickObject() && setFrameWrapMode(d, static_cast<TextWrap>(below(5))); }},
             {"order", [&] { return pickObject() && (below(2) ? sendToBack(d) : bringForward(d)); }},
             {"group", [this] { return group(); }},
             {"ungroup", [&] { return pickObject() && ungroupSelection(d); }},
             {"newpage",
              [&] {
                  // The page to take after is picked before the insertion, while the count and the
                  // numbers are still the old ones.
                  const CPage& model = anyPage();
                  // A place from 1 to one past the last page: with three pages 1 + below(4) gives
                  // 1 to 4, so the new page can also come first or last.
                  return insertPageRecorded(
                      d, 1 + below(d.m_Pages.getCount() + 1), [&](int32_t at) -> CPage& {
                          return below(2) ? copyPage(d, at, model) : insertPageLike(d, at, model);
                      });
              }},
             {"movepage",
              [&] {
                  // Only the number is kept. The target is a second, independent draw, so it can
                  // turn out to be the same page.
                  const int32_t page = anyPage().m_nPageNumber;
                  return movePages(d, page, page, anyPage().m_nPageNumber);
              }},
             {"deletepage",
              [&] {
                  // Both ends of the range are this number, so one page is deleted at a time.
                  const int32_t page = anyPage().m_nPageNumber;
                  return deletePagesRecorded(d, page, page);
              }},
             {"paper",
              [&] {
                  // One to three columns, on paper that is landscape half of the time. All four
                  // settings go in together, as one page setup.
                  return setPageSetup(d, {.paper = GetPaperPreset(below(4)),
                                          .margins = GetMarginPreset(below(3)),
                                          .landscape = below(2) == 0,
                                          .columns = 1 + below(3)});
              }},
             {"background", [this] { return setBackground(); }},
             {"data", [this] { return setData(); }},
             {"vertical", on([&] { return setFrameTextDirection(d, static_cast<uint8_t>(below(6))); })}});
        return all;
    }

    // Gives the places where text can be edited: the first line of the document, then that of each
    // text frame which lies on a page. Body frames are left out of the second part, and so are
    // frames with a null m_pPage.
    std::vector<CLine*> texts() override {
        std::vector<CLine*> texts{getFirstLine(m_document)};
        for (const CFrame* frame : getAllTextFrames(m_document)) {
            if (frame->m_pPage && frame->m_nType != FrameType::body) texts.push_back(frame->getFirstLine());
        }
        return texts;
    }

    // Pages are numbered from 1, hence the added 1: with three pages the draw is 0 to 2 and the
    // page 1 to 3. The document must have at least one page.
    CPage& anyPage() { return *m_document.m_Pages.getPage(1 + below(m_document.m_Pages.getCount())); }
    // Each coordinate runs from -3000 to 2999, so negative places are tried as well.
    VxPoint somewhere() { return {below(6000) - 3000, below(6000) - 3000}; }

    // Selects one frame at random, each with the same chance, and returns false where there is
    // none to select. Frames without a page do not take part. With onlyFloating the inline ones
    // are left out too, which is what group needs.
    bool pickObject(bool onlyFloating = false) {
        std::vector<CFrame*> frames;
        for (CFrame& frame : m_document.m_Frames) {
            if (frame.m_pPage && !(onlyFloating && frame.isInline())) frames.push_back(&frame);
        }
        if (frames.empty()) return false;
        selectFrame(m_document, *frames[below(frames.size())]);
        return true;
    }

    // Selects one floating frame and lets about half of the other floating frames on its page join
    // it. The selection may still hold just that one frame when groupSelection is called; its
    // answer is the result of the command.
    bool group() {
        if (!pickObject(true)) return false;
        for (CFrame& frame : m_document.m_Frames) {
            const CFrame& first = *m_document.m_ObjectSelection.getFirstFrame();
            // The first frame is already selected and must not be added a second time. Frames of
            // other pages are passed over, so that the selection stays on one page.
            if (&frame != &first && frame.m_pPage == first.m_pPage && !frame.isInline() && below(2))
                m_document.m_ObjectSelection.append(&frame);
        }
        return groupSelection(m_document);
    }

    // Makes up the look of a new shape. One of the quick styles 0 to 18 is the base and has to
    // come first, since the lines after it replace parts of what it has set.
    CDrawAttr anyLook() {
        CDrawAttr look;
        applyQuickStyle(look, below(19));
        if (below(2)) {
            // The whole fill is replaced, not only its colour, and only the kinds 0 to 3 are
            // drawn.
            look.m_Fill = {static_cast<FillKind>(below(4)), below(48), below(26), 0x00FFFF, 0xFF0000,
                           static_cast<uint8_t>(below(256))};
        }
        // Widths from 5 to 104. Only the end of the line gets an arrowhead here; the start stays
        // as the style has left it.
        look.m_Stroke.width = 5 + below(100);
        look.m_Stroke.end = {static_cast<ArrowheadType>(below(6)), static_cast<uint8_t>(below(10))};
        // One look in three gets a shadow, in one of the directions 1 to 8.
        if (below(3) == 0) setShadowDirection(look, 1 + below(8));
        return look;
    }

    bool addShape() {
        constexpr int32_t kPresets = 201;
        // Kinds run from 2 to 14 and presets from 1 to 201: a draw of 0 gives kind 2, a draw of 12
        // gives kind 14. The preset is set whatever the kind is.
        NewObject object{.kind = static_cast<ObjectKind>(2 + below(13)), .preset = 1 + below(kPresets)};
        if (object.kind == ObjectKind::freehand) object.kind = ObjectKind::curve;
        object.look = anyLook();
        CFrame* frame = insertObject(m_document, object);
        if (!frame) return false;
        // Notes which shape it was, as in " 5/120" for kind 5 and preset 120. This is done after
        // the check, so a failed insertion leaves m_where alone.
        m_where = " " + std::to_string(static_cast<int>(object.kind)) + "/" + std::to_string(object.preset);
        // below(3) is 0 one time in three, and only then does the shape go on to get depth.
        // Objects without shape attributes stay flat.
        if (below(3) || !frame->m_pShapeAttr) return true;
        // emplace makes the optional part anew; the next line may reach into it only because of
        // that.
        frame->m_pShapeAttr->m_Object3D.emplace().isOn = true;
        frame->m_pShapeAttr->m_Object3D->switches = Object3DProperties::kOn;
        frame->m_pShapeAttr->m_Scene3D.emplace().rotationX = below(40);
        // The attributes were set directly on the frame after it had been inserted, so anything
        // cached from its flat look is out of date.
        frame->invalidateCache();
        return true;
    }

    // Draws one stroke of 1 to 30 steps the way a user would: pen mode on, points one by one,
    // finish, pen mode off.
    bool drawWithPen() {
        setPenMode(m_document, PenMode::draw);
        // A reference, so that colour and width reach the editor's own pen before the first step
        // is drawn.
        PenState& pen = m_document.m_Editor->m_Pen;
        pen.color = below(2) ? 0x0000FF : 0;
        pen.width = 10 + below(200);
        VxPoint point{below(480), below(800)};
        for (int32_t count = 1 + below(30); count > 0; --count) {
            drawPenStrokeStep(m_document, point);
            // Each step moves by -15 to 24 both ways, so the stroke wavers but tends to the right
            // and down.
            point += VxPoint(below(40) - 15, below(40) - 15);
        }
        // The result is kept so that the pen mode can be switched off before returning, whether or
        // not a stroke came out.
        const bool isDrawn = finishPenStroke(m_document);
        setPenMode(m_document, PenMode::off);
        return isDrawn;
    }

    bool addPicture() {
        constexpr const char* kFiles[] = {"rgb8.png", "color.jpg",  "colors16.gif",
                                          "grey.tif", "core24.bmp", "rgba8.png"};
        // The name is stored with a leading space, and substr(1) takes it off again for the path:
        // " rgb8.png" becomes "rgb8.png".
        m_where = std::string(" ") + kFiles[below(std::size(kFiles))];
        // Half of the pictures get a size of 600 to 3599 each way, regardless of their
        // proportions; the others are inserted with a default VxPoint.
        return insertPicture(m_document, LoadPictureFile(KX_TEST_DATA "/image/" + m_where.substr(1)),
                             {.size = below(2) ? VxPoint(600 + below(3000), 600 + below(3000)) : VxPoint()});
    }

    // Any frame can be picked here, not only a picture, so the attributes are also set on shapes
    // and other objects.
    bool changePicture() {
        return pickObject() &&
               changeSelectedFrames(m_document, UndoType::frameProperties, [&](CFrame& frame) {
                   // Changes a copy and sets it as a whole. What is not assigned, such as the crop
                   // when below(2) gives 0, keeps its former value.
                   ImageAttributes look = frame.getPictureAttr();
                   look.brightness = below(200) - 100;
                   look.contrast = below(200) - 100;
                   look.greyscale = below(2);
                   if (below(2)) look.crop = {0.1, 0.2, 0, 0.05};
                   frame.setPictureAttr(look);
                   frame.setTransparency(below(100));
               });
    }

    bool addChart() {
        constexpr VxPoint kSize{5000, 4000};
        // Two series of two items need four values. The type is drawn from 1 to 8.
        const TextChartEvent request{.type = static_cast<uint16_t>(1 + below(8)),
                                     .seriesNames = {"North", "South"},
                                     .itemNames = {"a", "b"},
                                     .values = {"1", "2.5", "4", "3"},
                                     .title = "Tons"};
        const auto chart = DocumentChart::createFromChartRecord(request, kSize);
        // No chart means nothing is inserted and the command reports false.
        return chart && insertPictureSource(m_document, chart->toSource(kSize), {kSize});
    }

    bool setBackground() {
        const bool isOverlay = below(2);
        // One time in four the picture passed is null, so the call without a picture is tried on
        // both layers too.
        return setPagePicture(m_document, anyPage(), isOverlay ? PageLayer::overlay : PageLayer::background,
                              below(4) ? LoadPictureFile(KX_TEST_DATA "/image/color.jpg") : nullptr, 0, -1);
    }

    bool setData() {
        const int32_t page = anyPage().m_nPageNumber;
        // A comma, a quote, markup characters and a line break follow the word: text that would
        // not come back whole if it was stored without escaping.
        const std::string text = Utf16ToUtf8(word()) + ",\"<&\n";
        SetAbsPageName(m_document, text, page);
        SetPageTagString(m_document, "tag", page);
        SetTavloFavorite(m_document, below(2), page);
        SetRecordDataPath(m_document, "/gone/voice.3gp", page);
        SetTavloRevisionNum(m_document, text);
        SetTavloToolbarModeInfo(m_document, below(5));
        SetConnectKalendro(m_document, below(2));
        // The page and note data are set by now, so the command has done something even if no
        // object is at hand. Tables get no object data.
        if (!pickObject() || m_document.m_ObjectSelection.getFirstFrame()->m_nType == FrameType::table)
            return true;
        // The id is that of the object which pickObject has just selected.
        const int32_t id = GetTavloObjID(m_document);
        SetObjectType(m_document, id, below(12));
        return SetObjectDataOfId(m_document, page, id, text, {text, below(9), {1, 2, 3, 4}});
    }
};

// What the app has stored with the note.
std::string DataOf(CWpDocument& note) {
    // Gathers the text in a fixed order: pages, then objects, then the note itself. LossOfNote
    // compares it line by line, so the order must not depend on anything a save may change.
    std::string all;
    // An absent value is written as "none|" and an empty one as "|", so that losing a value
    // differs from having an empty one.
    const auto add = [&](const std::optional<std::string>& text) { all += text.value_or("none") + "|"; };
    for (const auto& page : note.m_Pages) {
        const int32_t number = page->m_nPageNumber;
        add(GetAbsPageName(note, number));
        for (int32_t i = 0; i < GetPageTagCount(note, number); ++i) add(GetPageTagString(note, i, number));
        for (int32_t i = 0; i < GetPageRecordPathCount(note, number); ++i) {
            const std::optional<std::string> recording = GetRecordDataPath(note, number, i);
            // Only the file name counts, as the folder of a recording may be another after the
            // save: "/gone/voice.3gp" gives "voice.3gp".
            add(recording ? GetFileNameFromPath(*recording) : recording);
        }
        // The line break at the end gives each page at least one line, so a page that is lost
        // shows up in the comparison.
        all += std::to_string(GetPageFavourite(note, number)) + "\n";
    }
    for (const CFrame& frame : note.m_Frames) {
        // Objects without a type or data are left out, as are those that lie on no page.
        if (!frame.m_pPage || (frame.m_nNoteObjType == 0 && frame.m_aNoteData.empty())) continue;
        // The order id ties the data to its object: data that has moved to another object counts
        // as a difference.
        all += std::to_string(frame.m_nOrderId) + ":" + std::to_string(frame.m_nNoteObjType);
        for (const NoteDataRecord& data : frame.m_aNoteData)
            add(Utf16ToUtf8(data.name) + "=" + Utf16ToUtf8(data.value) + std::to_string(data.number));
    }
    add(GetRevisionText(note, 0));
    return all + std::to_string(GetTavloToolbarModeInfo(note)) + std::to_string(GetConnectKalendro(note));
}

// A break at the very end adds no empty line: "a\nb\n" gives two lines. Empty lines in between are
// kept.
std::vector<std::string> LinesOf(const std::string& text) {
    std::vector<std::string> lines;
    std::istringstream in(text);
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
}

// Compares a note with itself after the save and then with the reopened file, in text and in
// pixels. An empty result means that nothing was lost. Files of other types go to LossOf.
std::string LossOfNote(CWpDocument& note, const std::string& path, Detail detail) {
    if (ClassifyDocumentPath(path) != DocumentType::note) return LossOf(note, path, detail);
    resetEditState(note);
    for (CFrame& frame : note.m_Frames) frame.invalidateCache();  // it may be of another size
    const auto shownOf = [](CWpDocument& document) { return LinesOf(DumpOf(document) + DataOf(document)); };
    // Taken before the save, so that it is the edited note the file is measured against.
    const std::vector<size_t> pixels = PagePixels(note);
    const std::vector<std::string> edited = shownOf(note);
    SaveAnew(note, path);
    // The open note takes the new file's name before it is described again.
    note.m_Name = Utf8ToRefString(path);
    // Saving must not alter the open note. If it has, the file is not opened at all, and this
    // difference is the result.
    if (const std::string change = DifferenceOf(edited, shownOf(note)); !change.empty())
        return "the save has changed the open note\n" + change;

    const auto saved = OpenForEditing(path);
    const std::vector<size_t> savedPixels = PagePixels(*saved);
    std::string loss = DifferenceOf(edited, shownOf(*saved));
    // Only pages that both have are compared by pixels. A differing number of pages shows in the
    // lines of DataOf.
    for (size_t page = 0; page < std::min(pixels.size(), savedPixels.size()); ++page) {
        if (savedPixels[page] != pixels[page])
            loss += "page " + std::to_string(page + 1) + " looks different\n";
    }
    return loss;
}

// Plays random edits on four kinds of note: a new one, one put together from the parts of an older
// file, and two that began as DOCX documents.
TEST(SavingNotes, KeepsWhateverTheUserDoes) {
    const TestFolder folder;
    SaveAnew(*NewNote(), folder / "new.tvk");
    BuildNote(folder / "older.tvk", SplitLooseParts(ReadTestFile(KX_TEST_DATA "/note/older.note_parts")));
    for (const std::string name : {"text", "drawings"}) {
        const auto source =
            OpenDocx(BuildDocx(SplitLooseParts(ReadTestFile(KX_TEST_DATA "/docx/" + name + ".docx_parts"))));
        // The source has to be read to its end before it is saved as a note.
        finishLoading(*source);
        SaveAnew(*source, folder / (name + ".tvk"));
    }
    DocumentRun{
        .files = {folder / "new.tvk", folder / "older.tvk", folder / "text.tvk", folder / "drawings.tvk"},
        .takes = [](const auto& file) { return file.extension() == ".tvk"; },
        .makeUser = MakeUser<NoteUser>,
        .users = 3,
        .lossOf = LossOfNote}
        .play();
}

TEST(SavingNotes, HandwritingLooksTheSameInOtherFormats) {
    const TestFolder folder;
    const auto note = NewNote();
    // A dot is a stroke of a single point, which has no direction or length to draw along; the
    // line has a corner.
    const std::vector<VxPoint> kDot{{100, 100}}, kLine{{150, 100}, {150, 160}, {190, 130}};
    setPenMode(*note, PenMode::draw);
    for (const int32_t width : {10, 200}) {
        note->m_Editor->m_Pen.width = width;
        for (const std::vector<VxPoint>& points : {kDot, kLine}) {
            // The width is added to the height so that the strokes of the two pens lie apart: the
            // dot is at 110 for width 10 and at 300 for width 200.
            for (const VxPoint point : points) drawPenStrokeStep(*note, {point.x, point.y + width});
            ASSERT_TRUE(finishPenStroke(*note));
        }
    }
    // Measured once, before either save, so both formats are held to the same picture.
    const std::vector<size_t> written = PagePixels(*note);
    for (const char* target : {"saved.docx", "saved.doc"}) {
        SaveAnew(*note, folder / target);
        EXPECT_EQ(PagePixels(*OpenForEditing(folder / target)), written) << target;
    }
}

}  // namespace
}  // namespace kx
