/*
 * Saves notes, reads them back and compares what was there before with what is there after. Most
 * tests build a document with the calls of the editor, or from Word or web markup, and hand it to
 * expectToComeBack, which checks text, pixels, styles and the bytes of repeated saves. Others look
 * into the items of the saved file, go through DOC, DOCX and MHT, or check locks, recordings and
 * the cover. SaveAnew marks a document as modified first, since an unchanged one would be copied
 * or left alone. The last test breaks off writes in child processes and checks that the file on
 * disk stays whole.
 */
#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/scoped_value.h"
#include "engine/html/export/page_writer.h"
#include "engine/note/note_container.h"
#include "engine/note/note_filter.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/viewer/queries/note_pages.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"
#include "tests/docx/docx_document.h"
#include "tests/html/web_page.h"
#include "tests/note/note_document.h"
#include "tests/support/independent.h"
#include "tests/support/loose_parts.h"
#include "tests/xwp/edited_document.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

class NoteSavingTest : public testing::Test {
protected:
    // The cover is global and not part of a document. Without this a cover set by one test would
    // go into the notes that the next one saves.
    ~NoteSavingTest() override { Globals().document = {}; }

    // Its text and pixels come back, and saving it again and again changes nothing.
    void expectToComeBack(std::unique_ptr<CWpDocument> document) {
        // All that is compared later has to be taken now, since the document is destroyed before
        // its file is read again.
        const std::vector<size_t> pixels = PagePixels(*document);
        const std::string text = TextOf(*document);
        const CStyleList styles = *document->m_StyleList;
        SaveAnew(*document, path);
        document.reset();
        // The items of the first save are the measure for all later ones.
        const auto first = ItemsOf(path);
        // Every round opens what the round before has saved, so a value that shifts a little each
        // time is found too. Text, pixels and styles are compared in the first round; after that
        // equal bytes are enough.
        for (int round = 0; round < 10; ++round) {
            document = OpenWhole(path);
            if (round == 0) {
                EXPECT_EQ(TextOf(*document), text);
                EXPECT_EQ(PagePixels(*document), pixels);
                EXPECT_TRUE(std::ranges::equal(styles, *document->m_StyleList, [](auto& one, auto& other) {
                    return one->id == other->id && one->name == other->name && one->baseId == other->baseId;
                }));
            }
            SaveAnew(*document, path);
            document.reset();
            const auto again = ItemsOf(path);
            ASSERT_EQ(again.size(), first.size()) << round;
            // With equal counts and each first name found again, the names are the same. The core
            // properties must exist, but their bytes may differ between saves.
            for (const auto& [name, bytes] : first)
                ASSERT_TRUE(again.at(name) == bytes || name == "docProps/core.xml") << name << round;
        }
    }

    // The note takes the frame over; the reference is good as long as the frame stays in the note.
    // Pages are counted from 1. A function that returns a value cannot use ASSERT_TRUE, so a
    // picture that fails to load is only recorded.
    static CPictureFrame& addPicture(CWpDocument& note, const std::string& file, const VxRect& rect,
                                     int32_t page = 1) {
        std::unique_ptr<CPictureFrame> frame = XwpCreatePictureFrame(note, nullptr);
        EXPECT_TRUE(frame->setPictureFromFile(file.c_str(), *note.m_ImagePool));
        frame->setRect(rect);
        return *AsPictureFrame(&insertFrame(note, *note.m_Pages.getPage(page), std::move(frame)));
    }

    // In a folder of its own.
    std::string copyOf(const std::string& picture, const std::string& name) {
        // The number grows with each call, so two pictures can have the same file name: a.png in
        // folder 1 and another a.png in folder 2.
        const std::string home = folder / std::to_string(++m_copies);
        std::filesystem::create_directory(home);
        std::filesystem::copy_file(KX_TEST_DATA "/image/" + picture, home + "/" + name);
        return home + "/" + name;
    }

    TestFolder folder;
    // Made from the folder, which therefore has to be declared first.
    const std::string path = folder / "a.tvk";

private:
    int m_copies = 0;
};

TEST_F(NoteSavingTest, EveryKindOfDrawingComesBack) {
    auto note = NewNote();
    NewObject object;
    object.look.m_Fill = {FillKind::gradient,
                          -1,
                          9,
                          0x00FFFF,
                          0xFF0000,
                          200,
                          {{0, 0x00FFFF}, {0.3, 7, 99}, {1, 0xFF0000}},
                          false};
    object.look.m_Stroke.end = {ArrowheadType::diamond, 9};
    object.look.m_Stroke.width = 33;
    object.look.getShapeAttr().offset = {70, 90};
    object.look.getShapeAttr().blur = 50;
    // Goes three beyond the last plain kind. These extra rounds insert presets instead: if
    // angleArc were 20, kinds 21 to 23 would give the presets 81 to 83.
    for (int kind = 1; kind <= static_cast<int>(ObjectKind::angleArc) + 3; ++kind) {
        const bool isPlain = kind <= static_cast<int>(ObjectKind::angleArc);
        object.kind = isPlain ? static_cast<ObjectKind>(kind) : ObjectKind::preset;
        object.preset = 60 + kind;
        CFrame* frame = insertObject(*note, object);
        ASSERT_TRUE(frame) << kind;
        // Spreads the shapes over four columns, at -2500, -789, 922 and 2633 from where they were
        // inserted, and moves each further down than the one before. The pixels then show more
        // than the topmost shape.
        frame->moveTo(frame->m_rcFrame.offsetBy(kind % 4 * 1711 - 2500, kind * 613 - 3000));
        frame->setRotation(kind * 31);
        // Every third shape is mirrored as well as turned, so the two are also tested together.
        if (kind % 3 == 0) frame->flipHorizontal();
    }
    addPicture(*note, copyOf("rgba8.png", "a.png"), {500, 500, 3500, 2500})
        .setPictureAttr({.crop = {0.1, 0.25}, .sepia = true});
    expectToComeBack(std::move(note));
}

// These come along when text and shapes of a slide are pasted.
TEST_F(NoteSavingTest, ListsAndTextColumnsComeBack) {
    auto note = NewNote();
    EngineBitmap square;
    square.create(9, 9);
    square.fill(0x3366CC);
    CNumberingDef list = buildPreset(1, RefString(u"Wingdings"));
    // The picture of a bullet is kept in the image pool of the note and not in the list, so saving
    // has to bring both along.
    list.levels.front().bulletPicture =
        note->m_ImagePool->addImage(SharedBytes(square.encodeToBuffer(kFormatPng)));
    list.levels.front().separator = u' ';
    setParagraphNumbering(*note, *getFirstLine(*note), list, 0);
    NewObject object{.kind = ObjectKind::preset, .preset = 1};
    CFrame* shape = insertObject(*note, object);
    ASSERT_TRUE(shape);
    shape->m_pShapeAttr->m_nTextColumns = 2;
    shape->m_pShapeAttr->m_nColumnGap = 111;
    expectToComeBack(std::move(note));
    // Text and pixels need not show which separator a list has. The file of the last round is
    // still there, so it is opened once more to look at the value itself.
    EXPECT_EQ(OpenWhole(path)->m_Numbering->getAt(0)->levels.front().separator, u' ');
}

// The app may give them where the caret is.
TEST_F(NoteSavingTest, NamedValuesOfTextComeBack) {
    auto note = NewNote();
    NewTableRequest cells{.rows = 1, .columns = 2};
    ASSERT_TRUE(insertTableAt(*note, {getFirstLine(*note), 0}, cells));
    finishLoading(*note);
    // Gives the text column of the first page and the second cell of the table, the two places
    // that get a value. It has to be called again after the note is reopened, since the first
    // frames are gone by then. The document must have a table.
    const auto textsOf = [](CWpDocument& document) {
        CTable* table = nullptr;
        for (CFrame& frame : document.m_Frames)
            if (frame.getTable()) table = frame.getTable();
        return std::vector{document.m_Pages.getPage(1)->m_pColumns->getFirst(), table->getCellFrames()[1]};
    };
    const NoteDataRecord value{"place", "at home", 7, {1, 2, 3, 4}};
    for (CFrame* text : textsOf(*note)) text->m_aNoteData.push_back(value);
    SaveAnew(*note, path);
    note.reset();
    note = OpenWhole(path);
    for (const CFrame* text : textsOf(*note)) {
        ASSERT_EQ(text->m_aNoteData.size(), 1u);
        EXPECT_EQ(text->m_aNoteData.front().value, u"at home");
        EXPECT_EQ(text->m_aNoteData.front().rect, value.rect);
    }
}

TEST_F(NoteSavingTest, TextThatXmlCannotHoldComesBack) {
    auto note = NewNote();
    // XML 1.0 has no way to write U+0001, half a surrogate pair or U+FFFF, not even as references.
    // A parser turns a bare \r into \n, and spaces at the ends are easily lost. The emoji is a
    // whole pair and must not be taken for a broken one.
    const std::u16string text = u" <&>\t\x01\r\xD800 \U0001F600\v\xFFFF ";
    // Put straight into the characters of the line, so that no editing command can interpret or
    // drop one of them.
    getFirstLine(*note)->m_Chars.insertAllAt(0, {text.data(), static_cast<int32_t>(text.size()), 0});
    SaveAnew(*note, path);
    note.reset();
    note = OpenWhole(path);
    EXPECT_EQ(note->m_Pages.getPage(1)->getPlainText(), text + u"\n\n");
}

TEST_F(NoteSavingTest, WordDocumentsBecomeNotes) {
    for (const char* name : {"text", "drawings"}) {
        SCOPED_TRACE(name);
        auto document = OpenDocx(BuildDocx(
            SplitLooseParts(ReadTestFile(KX_TEST_DATA "/docx/" + std::string(name) + ".docx_parts"))));
        finishLoading(*document);
        // The path ends in .tvk, so the first save turns the Word document into a note. The pixels
        // it is compared with are those of the Word document.
        expectToComeBack(std::move(document));
    }
}

// In some files a drawing without wrapping goes along with text that a box pushes aside, in others it stays.
TEST_F(NoteSavingTest, ADrawingBesideABoxStandsWhereItStoodWhateverTheFormat) {
    // An anchored drawing at the top left of its column and paragraph. Its size is 1270000 by
    // 635000 EMU, which at 12700 to a point makes 100 by 50 points. Only the element for the
    // wrapping differs between the two uses.
    const auto drawing = [](const std::string& wrap) {
        return "<w:r><w:drawing><wp:anchor><wp:positionH relativeFrom='column'><wp:posOffset>0</wp:posOffset>"
               "</wp:positionH><wp:positionV relativeFrom='paragraph'><wp:posOffset>0</wp:posOffset>"
               "</wp:positionV><wp:extent cx='1270000' cy='635000'/>" +
               wrap +
               "<a:graphic><a:graphicData><wps:wsp/></a:graphicData></a:graphic></wp:anchor></w:drawing></"
               "w:r>";
    };
    // The left edge of the first drawing without wrapping. The -1 for none is far from all
    // expected values and fails the comparison below.
    const auto edgeOfDrawing = [](CWpDocument& document) {
        for (const CFrame& frame : document.m_Frames)
            if (frame.m_nWrapMode == WrapMode::none) return frame.m_rcFrame.left;
        return -1;
    };
    for (const std::string mode : {"14", "15"}) {
        // The box comes first and starts at the same place as the drawing, so it pushes aside the
        // text of the paragraph to which both belong.
        auto document =
            OpenDocx(BuildDocx({{"settings", "<w:compat><w:compatSetting w:name='compatibilityMode' w:val='" +
                                                 mode + "'/></w:compat>"},
                                {"document", P(drawing("<wp:wrapSquare wrapText='bothSides'/>") +
                                               drawing("<wp:wrapNone/>") + R("text"))}}));
        finishLoading(*document);
        const int32_t edge = edgeOfDrawing(*document);
        // 1440 is the left edge of the column. In mode 15 the drawing stays there; in mode 14 it
        // moves with the text.
        EXPECT_EQ(edge == 1440, mode == "15");
        for (const std::string name : {"a.doc", "a.docx", "a.tvk"}) {
            SaveAnew(*document, folder / name);
            // The next format is saved from what was read from the last one, so the document
            // passes through all three in a row. The edge is still compared with the first one and
            // may differ by 20, which is one point.
            document = OpenWhole(folder / name);
            EXPECT_NEAR(edgeOfDrawing(*document), edge, 20) << name << " of " << mode;
        }
    }
}

// Those below are all that a note made from a PDF has.
TEST_F(NoteSavingTest, PicturesBelowAndAboveWholePagesGoIntoEveryFormat) {
    auto note = NewNote();
    // The background goes in first and the overlay second, and the list of frames read below is
    // expected in that order.
    for (const PageLayer layer : {PageLayer::background, PageLayer::overlay}) {
        ASSERT_TRUE(setPagePicture(*note, *note->m_Pages.getPage(1), layer,
                                   LoadPictureFile(KX_TEST_DATA "/image/color.jpg"), 0, -1));
    }
    for (const std::string name : {"a.docx", "a.doc", "a.mht"}) {
        SaveAnew(*note, folder / name);
        const auto saved = OpenWhole(folder / name);
        std::vector<bool> areBehindText;
        for (CFrame& frame : saved->m_Frames) {
            if (AsPictureFrame(&frame)) areBehindText.push_back(frame.m_bBehindText);
        }
        // In DOC and DOCX the lower picture lies behind the text and the upper one in front. In a
        // web archive neither is behind the text.
        const bool hasPages = name != "a.mht";
        EXPECT_EQ(areBehindText, (std::vector{hasPages, false})) << name;
    }
}

TEST_F(NoteSavingTest, ThePaperOfATemplateIsOnEachPageInFormatsThatHavePages) {
    auto note = NewNote();
    ensureCaret(*note);
    // A second page shows that the paper is repeated, since it is set once, on the master.
    ASSERT_TRUE(insertPageBreak(*note));
    ASSERT_TRUE(setPagePicture(*note, *note->m_MasterPages.getPage(1), PageLayer::background,
                               LoadPictureFile(KX_TEST_DATA "/image/color.jpg"), 0, -1));
    // The one picture of the master becomes two in DOCX and DOC, one for each page, and is left
    // out of a web archive.
    for (const auto& [name, pictures] : {std::pair("a.docx", 2), {"a.doc", 2}, {"a.mht", 0}}) {
        SaveAnew(*note, folder / name);
        const auto saved = OpenWhole(folder / name);
        const auto isPicture = [](CFrame& frame) { return AsPictureFrame(&frame) != nullptr; };
        EXPECT_EQ(std::ranges::count_if(saved->m_Frames, isPicture), pictures) << name;
    }
}

TEST_F(NoteSavingTest, ANoteThatIsNamedLikeAWordFileStaysANote) {
    const auto note = NewNote();
    ensureCaret(*note);
    ASSERT_TRUE(insertPageBreak(*note));
    // A Word file has no place for the name of a page, so the name would be lost if one of the
    // saves below wrote a real one.
    note->m_Pages.getPage(2)->m_Name = RefString(u"only notes name their pages");
    SaveAnew(*note, path);
    for (const std::string name : {"note.docx", "note.doc"}) {
        const std::string renamed = folder / name;
        std::filesystem::copy_file(path, renamed);
        // The second round opens what the first one saved under the Word name, which shows that
        // saving keeps the kind of the file and does not go by its ending.
        for (int round = 0; round < 2; ++round) {
            const auto opened = OpenWhole(renamed);
            ASSERT_EQ(opened->m_Pages.getCount(), 2) << name;
            EXPECT_EQ(opened->m_Pages.getPage(2)->m_Name, note->m_Pages.getPage(2)->m_Name);
            SaveAnew(*opened, renamed);
        }
    }
}

TEST_F(NoteSavingTest, PicturesBelowPagesStayOnThemWhateverTheLayout) {
    auto note = NewNote();
    ensureCaret(*note);
    while (note->m_Pages.getCount() < 3) ASSERT_TRUE(insertPageBreak(*note));
    for (const auto& page : note->m_Pages) {
        ASSERT_TRUE(setPagePicture(*note, *page, PageLayer::background,
                                   LoadPictureFile(KX_TEST_DATA "/image/color.jpg"), 0, -1));
    }
    for (const TextPages pages : {TextPages::own, TextPages::endless}) {
        // The layout has to be done again after the switch, since the pages on which the pictures
        // stand change with it.
        switchPageList(*note, pages);
        layoutDocument(*note);
        for (const std::string name : {"a.docx", "a.doc"}) {
            SaveAnew(*note, folder / name);
            const auto saved = OpenWhole(folder / name);
            std::vector<int32_t> numbers;
            for (CFrame& frame : saved->m_Frames)
                if (AsPictureFrame(&frame) && frame.m_pPage) numbers.push_back(frame.m_pPage->m_nPageNumber);
            // One picture on each page, in order. If the layout decided where they go, several
            // could end up on the same page and a number would come twice.
            EXPECT_EQ(numbers, (std::vector{1, 2, 3})) << name << note->m_bContinuousView;
        }
    }
}

// Deleted by the user, like any other character.
TEST_F(NoteSavingTest, ANoteWithoutItsOwnNumberStaysWithout) {
    for (const NoteSubKind kind : {kFootnoteRef, kEndnoteRef}) {
        SCOPED_TRACE(int{kind});
        auto note = NewNote();
        ensureCaret(*note);
        // Two notes, so that the second one still has its number when that of the first is
        // deleted.
        for (const char16_t* text : {u"first", u"second"}) AddNote(*note, kind, text);
        layoutDocument(*note);
        const NoteKind notes = kind == kFootnoteRef ? NoteKind::footnote : NoteKind::endnote;
        CLine& line = *findNoteLine(*note, notes, 1);
        // Selects the first character of the note, which is its own number.
        note->m_Caret->select({{&line, 0}, {&line, 1}});
        ASSERT_TRUE(deleteSelection(*note));
        // Makes sure that the number is really gone and the text now starts with the f of first.
        // Otherwise the comparison below would prove nothing about it.
        ASSERT_EQ(findNoteLine(*note, notes, 1)->getFirstChar()->code, u'f');
        expectToComeBack(std::move(note));
    }
}

TEST_F(NoteSavingTest, TheSignsOfNotesComeBack) {
    // This footnote is marked by a sign of its own, the *, in place of a number. The sign is
    // ordinary text both in the body and in the note.
    auto document = OpenDocx(BuildDocx(
        {{"document", P("<w:r><w:footnoteReference w:id='2' w:customMarkFollows='1'/><w:t>*</w:t></w:r>")},
         {"footnotes", "<w:footnote w:id='2'>" + P(R("* a note")) + "</w:footnote>"}}));
    finishLoading(*document);
    expectToComeBack(std::move(document));
}

TEST_F(NoteSavingTest, VerticalHeadersAndFootersComeBack) {
    // Headers and footers can belong to the page or to a section that starts in its first line.
    // Both ways are saved.
    for (const bool areOfSection : {false, true}) {
        SCOPED_TRACE(areOfSection);
        auto note = NewNote();
        CPage& page = *note->m_Pages.getPage(1);
        CSectionBreak& section = *(getFirstLine(*note)->m_pSection = std::make_shared<CSectionBreak>());
        if (areOfSection) section.furniture.emplace();
        for (const HeaderFooterPart part : {kHeaderPart, kFooterPart}) {
            const bool isHeader = part == kHeaderPart;
            auto frame = createBareFrame(*note, isHeader ? FrameType::header : FrameType::footer, {});
            // A bare frame has no text yet; this gives it the lines that are edited below.
            initFrameText(*note, *frame);
            if (areOfSection) {
                (isHeader ? section.furniture->headers : section.furniture->footers).normal =
                    std::move(frame);
            } else {
                setHeaderFooter(*note, page, part, std::move(frame));
            }
        }
        // In the second round the frames were given to the section and not to the page, so the
        // layout has to run before the page is asked for them.
        layoutDocument(*note);
        for (const auto get : {&CPage::getHeaderFrame, &CPage::getFooterFrame}) {
            editTextAt(*note, {(page.*get)()->getFirstLine(), 0});
            ASSERT_TRUE(insertText(*note, u"one\ntwo\nthree"));
            ASSERT_TRUE(setFrameTextDirection(*note, kVerticalEastAsian));
            // A header or footer without height would not be seen, and equal pixels would say
            // nothing about its direction.
            ASSERT_GT((page.*get)()->getHeight(), 0);
        }
        expectToComeBack(std::move(note));
    }
}

// Beside the picture that readers without charts show. A copy does not need the note that it came from.
TEST_F(NoteSavingTest, AChartAndItsCopiesKeepTheirNumbers) {
    const TextChartEvent request{.type = 1,
                                 .seriesNames = {"North"},
                                 .itemNames = {"a", "b"},
                                 .values = {"1", "2.5"},
                                 .title = "Tons"};
    // Gives the values of a chart as text. A picture that is not a chart has none, so a chart that
    // was saved as a mere picture fails the comparison. A frame that is no picture at all makes
    // the cast throw.
    const auto valuesOf = [](const CFrame& frame) {
        const auto& picture = dynamic_cast<const CPictureFrame&>(frame);
        const auto* chart = dynamic_cast<OpcChartSource*>(picture.getPictureSource());
        return chart ? DocumentChart::read(chart->chart())->describe().values : std::vector<std::string>();
    };
    constexpr VxPoint kSize{6000, 4500};
    auto note = NewNote();
    ASSERT_TRUE(insertPictureSource(
        *note, DocumentChart::createFromChartRecord(request, kSize)->toSource(kSize), {kSize}));
    expectToComeBack(std::move(note));

    // The comparison above used up the note, but its file is still there.
    note = OpenWhole(path);
    const CFrame* chart = note->m_Frames.getFirst();
    EXPECT_EQ(valuesOf(*chart), request.values);
    const CClipContent clip(*note, {&chart, 1});
    // Destroys the note from which the clip was made, and with it the frame behind the pointer
    // chart, before anything is pasted. The clip has to bring all that the copies need.
    note = NewNote();
    // Pasted twice, so that two charts with the same data are in one note and each must find its
    // own.
    for (int copies = 0; copies < 2; ++copies) ASSERT_TRUE(pasteClip(*note, clip));
    SaveAnew(*note, path);
    note = OpenWhole(path);
    ASSERT_EQ(note->m_Frames.getCount(), 2);
    for (const CFrame& copy : note->m_Frames) EXPECT_EQ(valuesOf(copy), request.values);
}

TEST_F(NoteSavingTest, AWebPageKeepsItsControlsAndObjects) {
    // The web page that the document would be written as, from its first paragraph on. The
    // callback leaves the names of pictures as they are, so the two results can be compared as
    // text.
    const auto markupOf = [](CWpDocument& document) {
        const std::string page =
            html::buildHtmlFromDocument(document, [](auto&, const std::string& name) { return name; });
        return page.substr(page.find("<p "));  // the note has margins of its own
    };
    auto page = ReadWebPage(
        "a<object data=b width=90 height=40><param name=c></object><input type=checkbox checked><select>"
        "<option>one<option selected>two</select><textarea>d</textarea><img src='http://e/f.png' width=60 "
        "height=40>");
    finishLoading(*page);
    // Makes sure that the first page has text before its markup is compared.
    EXPECT_NE(GetPageTextData(*page, 1).value_or(u""), u"");
    const std::string markup = markupOf(*page);
    SaveAnew(*page, path);
    page.reset();
    EXPECT_EQ(markupOf(*OpenWhole(path)), markup);
}

// The file has the table once, on its first page; the others must wait for it with what was drawn on them.
TEST_F(NoteSavingTest, PicturesStayOnTheLaterPagesOfATable) {
    std::string rows;
    for (int i = 0; i < 800; ++i)
        rows += "<w:tr><w:tc>" + P(R("row " + std::to_string(i))) + "</w:tc></w:tr>";
    auto document = OpenDocx(BuildDocx(
        {{"document", "<w:tbl>" + rows + "</w:tbl>" + P("<w:r><w:br w:type='page'/></w:r>") + P(R("end"))}}));
    finishLoading(*document);
    // With fewer pages the whole table might be read in one step, and no picture would have to
    // wait for it.
    ASSERT_GE(document->m_Pages.getCount(), 15);  // more than two steps of reading
    for (int32_t page = 2; page <= document->m_Pages.getCount(); ++page)
        addPicture(*document, copyOf("rgb8.png", "a.png"), {500, 500, 500 + 300 * page, 2500}, page);
    expectToComeBack(std::move(document));
}

TEST_F(NoteSavingTest, PicturesOfOneNameStayApartAndNoneBecomesTheCover) {
    auto note = NewNote();
    // The name starts like that of a cover and has a space and a percent sign, which have a
    // meaning of their own in the targets of relationships.
    const std::string first = copyOf("rgb8.png", "tvk_coverimage 100%.png");
    addPicture(*note, first, {0, 0, 2000, 2000});
    addPicture(*note, first, {0, 3000, 2000, 5000});
    addPicture(*note, copyOf("grey8.png", "tvk_coverimage 100%.png"), {3000, 0, 5000, 2000});
    expectToComeBack(std::move(note));
    // Three pictures but two items: the file that was added twice is stored once, while another
    // file of the same name gets a place of its own.
    EXPECT_EQ(std::ranges::count_if(ItemsOf(path), [](auto& item) { return item.first.ends_with(".png"); }),
              2);
    // The callback runs for each cover that is found, and any call is a failure.
    note::ForEachImage(path, note::kCover, [](auto, auto) { ADD_FAILURE(); });
}

TEST_F(NoteSavingTest, RecordingsAndTheCoverOutliveTheirFiles) {
    auto note = NewNote();
    WriteTestFile(folder / "voice.3gp", "spoken");
    const std::string cover = ReadTestFile(KX_TEST_DATA "/image/color.jpg");
    WriteTestFile(folder / "cover.JPG", cover);
    SetRecordDataPath(*note, folder / "voice.3gp", 1);
    EXPECT_FALSE(HasLostRecordings(*note));
    // A path without a file behind it, at index 1 after the recording at index 0.
    SetRecordDataPath(*note, folder / "not there yet", 1);
    Globals().document.coverImagePath = folder / "cover.JPG";
    Globals().document.coverImageIndex = 7;
    // The first save takes the bytes of the recording and the cover from their files. These are
    // then removed, so the next save can only get them from the note that it replaces.
    SaveAnew(*note, path);
    RemoveFile(folder / "voice.3gp");
    RemoveFile(folder / "cover.JPG");
    SaveAnew(*note, path);
    // A file with the right name that holds no picture must not push out the cover which the note
    // already has.
    WriteTestFile(folder / "cover.JPG", "no picture");
    SaveAnew(*note, path);
    // The second recording still has no file, and this document was told of it in this session.
    EXPECT_TRUE(HasLostRecordings(*note));
    note.reset();

    // A note from elsewhere could name any file of the user in this way.
    WriteTestFile(folder / "not there yet", "a secret");
    note = OpenWhole(path);
    // The path comes back as it was, although no bytes were ever stored for it.
    EXPECT_EQ(GetRecordDataPath(*note, 1, 1), folder / "not there yet");
    EXPECT_FALSE(HasLostRecordings(*note)) << "its file has never had it";
    SaveAnew(*note, folder / "b.tvk");
    const auto items = ItemsOf(folder / "b.tvk");
    // The index 7 is written with three digits, and the ending JPG in small letters.
    ASSERT_TRUE(items.contains("tavlo/media/tvk_coverimage_007.jpg"));
    EXPECT_TRUE(items.at("tavlo/media/tvk_coverimage_007.jpg") == cover);
    EXPECT_THAT(items, testing::Contains(testing::Pair("tavlo/media/voice.3gp", "spoken")));
    // The file exists by now, and its path is in the note. Its bytes must be in none of the items.
    EXPECT_THAT(items, testing::Not(testing::Contains(testing::Pair(testing::_, "a secret"))));
}

TEST_F(NoteSavingTest, APictureDoesNotTellInWhichFolderItWas) {
    auto note = NewNote();
    addPicture(*note, copyOf("color.jpg", "trip.jpg"), {0, 0, 2000, 2000});
    SaveAnew(*note, path);
    const auto items = ItemsOf(path);
    EXPECT_TRUE(items.contains("tavlo/media/trip.jpg"));
    // The items are searched after unzipping, since the path would not be recognisable in
    // compressed data.
    for (const auto& [name, bytes] : items) EXPECT_EQ(bytes.find(folder.path()), bytes.npos) << name;
}

TEST_F(NoteSavingTest, ARecordingOfTheNoteKeepsItsPathBesideANewOneWithItsName) {
    auto note = NewNote();
    WriteTestFile(folder / "voice.3gp", "first");
    SetRecordDataPath(*note, folder / "voice.3gp", 1);
    SaveAnew(*note, path);
    note = OpenWhole(path);
    // Once the note is read from its file, the path is the name of an item in it and no longer
    // that of the file outside.
    const std::string first = GetRecordDataPath(*note, 1, 0).value();
    WriteTestFile(folder / "voice.3gp", "second");
    // The new file has the same name as the stored recording and its turn comes first, so it must
    // leave that name free for the recording.
    SetDrawingHistoryPath(*note, folder / "voice.3gp", 1);  // written before the recordings
    SaveAnew(*note, path);
    // Asked of the open document and not after reading it again, since the app may still hold this
    // path.
    EXPECT_EQ(GetRecordDataPath(*note, 1, 0), first);
    EXPECT_EQ(ItemsOf(path)[first], "first");
    // Until the note is opened anew, the path of the drawing history is that of the file outside,
    // which is no item.
    note = OpenWhole(path);
    EXPECT_EQ(ItemsOf(path)[GetDrawingHistoryPath(*note, 1).value()], "second");
}

TEST_F(NoteSavingTest, AnUnchangedNoteIsCopiedAndStaysAsItIsUnderItsOwnName) {
    // The text of the second part means nothing to the note, so it only comes through if the file
    // is copied byte for byte.
    BuildNote(path, {{"body", "<tv:page/>"}, {"unknown", "to us"}});
    const auto note = OpenWhole(path);
    // Called without SaveAnew, which would mark the note as modified.
    SaveAsDispatch(*note, folder / "b.tvk");
    EXPECT_EQ(ReadTestFile(folder / "b.tvk"), ReadTestFile(path));

    // Set back by a year, so that even a write with the same bytes shows in the time of the file.
    const std::filesystem::file_time_type lastYear =
        std::filesystem::file_time_type::clock::now() - std::chrono::hours(24 * 365);
    std::filesystem::last_write_time(std::string(path), lastYear);
    const auto unchanged = OpenWhole(path);
    SaveAsDispatch(*unchanged, path);
    EXPECT_EQ(std::filesystem::last_write_time(std::string(path)), lastYear);
}

TEST_F(NoteSavingTest, ALockedNoteOpensWithItsPasswordOnly) {
    // Opens the note with the password and saves it over itself. A 0 therefore also means that the
    // next call works on a newly saved file, which must still have its lock.
    const auto errorWith = [&](const std::string& password) {
        try {
            SaveAnew(*OpenWhole(path, password), path);
        } catch (const EngineError& error) {
            return error.code();
        }
        return 0;
    };
    SaveAnew(*NewNote(), path);
    std::string current;
    // The first password has signs that XML reserves or cannot hold at all. The last is 253
    // letters and a sign of three bytes in UTF-8, 256 bytes in all.
    for (const std::string& password :
         {std::string("a\"<&\t\x01\xEF\xBF\xBF"), std::string("0"), std::string(253, 'x') + "한"}) {
        // The exchange hands over the password that holds so far and stores the new one in its
        // place, so each round changes the lock that the last one set.
        ASSERT_TRUE(note::ChangeLock(path, std::exchange(current, password), password));
        EXPECT_EQ(errorWith(password), 0);
        EXPECT_EQ(note::CheckLock(path, password), note::LockCheck::rightPassword);
        EXPECT_EQ(errorWith(""), kErrorPasswordNeeded);
    }
    // The cipher's own check passes one in 256.
    for (int guess = 0; guess < 1000; ++guess)
        ASSERT_EQ(errorWith(std::to_string(guess)), kErrorWrongPassword);
    // Notes keep the start of a longer one, other formats all of it.
    EXPECT_EQ(OpenWhole(path, current + "end")->m_LockPassword, Utf8ToRefString(current + "end"));
    // An empty new password takes the lock away.
    ASSERT_TRUE(note::ChangeLock(path, current, ""));
    EXPECT_EQ(errorWith(""), 0);

    // Here the lock is just an entry in the settings, and the parts themselves can be read without
    // it.
    BuildNote(path, {{"body", "<tv:page/>"},
                     {"settings", "<tv:settings><tv:password tv:val='1' tv:pw='open'/></tv:settings>"}});
    EXPECT_EQ(errorWith("other"), kErrorWrongPassword);
    EXPECT_EQ(errorWith("open"), 0);
    // The line before has saved the note with its password, so this asks whether the lock outlived
    // that save.
    EXPECT_EQ(errorWith(""), kErrorPasswordNeeded);

    // Older versions store the password as it was typed.
    const std::string typed = "a\"b<&";
    // The password is not escaped, so its quotation mark seems to end the attribute after the a,
    // and what follows is no valid XML.
    BuildNote(path, {{"body", "<tv:page/>"},
                     {"settings", "<tv:settings><tv:password tv:val=\"1\" tv:pw=\"" + typed +
                                      "\"></tv:password><tv:TemplateInfo tv:val=\"7\"/></tv:settings>"}});
    // A reader that stops at the first quotation mark would take a for the password.
    EXPECT_EQ(errorWith("a"), kErrorWrongPassword);
    // The settings that come after the broken attribute have to be read too.
    EXPECT_EQ(OpenWhole(path, typed)->m_nNoteTemplate, 7);
    EXPECT_EQ(errorWith(typed), 0);
    EXPECT_EQ(note::CheckLock(path, typed), note::LockCheck::rightPassword);
}

// In a process whose files may not grow beyond a size: it is killed there, or its writes fail.
TEST_F(NoteSavingTest, TheOldNoteSurvivesAKillAndAFullDisk) {
    enum Exit { kDone, kReported };
    const std::string picture = copyOf("color.jpg", "a.jpg");
    auto note = NewNote();
    addPicture(*note, picture, {0, 0, 2000, 2000});
    // Three ways to write to the same file: a full save, replacing the cover and setting a lock.
    // They run in the child process.
    const std::function<void()> changes[] = {
        [&] {
            addPicture(*note, picture, {0, 0, 900, 900}), SaveAnew(*note, path);
        },
        [&] {
            note::ReplaceImage(path, {note::kCover, 1}, picture);
        },
        [&] { note::ChangeLock(path, "", "secret"); },
    };
    for (const auto& change : changes) {
        for (const bool isKilled : {true, false}) {
            // The last round ended with a change that succeeded, so each one starts again from the
            // same unlocked note.
            SaveAnew(*note, path);
            const std::string before = ReadTestFile(path);
            int failures = 0;
            // Lets the file grow by 499 bytes more in each try until the change succeeds. The
            // write is thus broken off at many different places, the very start included.
            for (rlim_t size = 0;; size += 499, ++failures) {
                // The child works on a copy of the memory, so a picture that it adds is not in the
                // note of the parent. The file on disk is shared.
                const pid_t child = fork();
                if (child == 0) {
                    const rlimit limit{size, size};
                    // A write beyond the limit raises SIGXFSZ. The handler turns it into SIGKILL,
                    // which leaves no chance to clean up; if the signal is ignored, the write
                    // fails with an error, as on a full disk.
                    std::signal(SIGXFSZ, isKilled ? +[](int) { std::raise(SIGKILL); } : SIG_IGN);
                    setrlimit(RLIMIT_FSIZE, &limit);
                    try {
                        change();
                    } catch (const EngineError&) {
                        // Leaves without running destructors or exit handlers. The child has
                        // copies of the objects of the test, and they must not remove its folder
                        // while the parent still needs it.
                        _exit(kReported);
                    }
                    _exit(kDone);
                }
                int status = 0;
                waitpid(child, &status, 0);
                if (WIFEXITED(status) && WEXITSTATUS(status) == kDone) break;
                // A child that did not finish has to end in the expected way, killed or with a
                // reported error. A crash of another kind fails the test.
                ASSERT_TRUE(isKilled ? WTERMSIG(status) == SIGKILL : WEXITSTATUS(status) == kReported)
                    << size;
                // Whatever the place of the break, the file under the old name still has all its
                // old bytes.
                ASSERT_EQ(ReadTestFile(path), before) << size;
            }
            // Ten tries reach a limit of 4491 bytes. With fewer failures the limit would hardly
            // have cut into the middle of a write.
            EXPECT_GT(failures, 10);
            // The try that ended the loop must really have changed the file.
            EXPECT_NE(ReadTestFile(path), before);
            // The password is needed after the third change only; a note without a lock opens with
            // it as well.
            EXPECT_TRUE(ItemsOf(path, "secret").contains(note::kMainPart.name));
        }
    }
}

}  // namespace
}  // namespace kx
