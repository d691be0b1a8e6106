// Presentations that are saved as PPTX files, and opened again.
#include <fstream>

#include "engine/api/exports/editor_queries.h"
#include "tests/ppt/presentation.h"
#include "tests/pptx/pptx_deck.h"

namespace kx::pptx {
namespace {

// With something that the engine does not read.
std::string Box(int id, const std::string& ph, int top, const std::string& text) {
    return "<sp><nvSpPr><cNvPr id='" + std::to_string(id) + "' name='a > b'/><nvPr>" + ph +
           "</nvPr></nvSpPr><spPr>" + Xfrm(1000, top, 12000, 2000) + Solid("accent1") + "</spPr><txBody>" +
           Para(text) + "</txBody><extLst><kept/></extLst></sp>";
}

std::string Entrance(int shape) {
    return "<par><cTn><childTnLst><set><cBhvr><tgtEl><spTgt spid='" + std::to_string(shape) +
           "'/></tgtEl></cBhvr></set></childTnLst></cTn></par>";
}

class PptxWriter : public ppt::Presentation {
protected:
    void openDeck() {
        DeckParts parts = {{"theme1", Theme("FF0000")}, {"slideMaster1", ""}, {"slideLayout1", ""}};
        for (const std::string number : {"1", "2", "3"}) {
            parts["slide" + number] =
                Tree(Box(2, "<ph type='title'/>", 400, number) + "<!-- <sp> -->" + Box(3, "", 5000, "box")) +
                "<timing><tnLst>" + Entrance(2) + Entrance(3) + "</tnLst></timing>";
            if (number != "1")
                parts["notesSlide" + number] = Tree(Sp("type='body'", "", Para("notes " + number)));
        }
        {
            // Opening a document empties the engine's heap.
            const auto archive = std::static_pointer_cast<CMemStream>(BuildDeck(parts));
            std::ofstream(folder / "a.pptx", std::ios::binary)
                << std::string(archive->bytes().begin(), archive->bytes().end());
        }
        Presenter::open(folder / "a.pptx");
        for (int slide : {1, 2, 3}) source.push_back(partOf("slide" + std::to_string(slide)));
    }
    void save() { send(EventCode::save, SaveEvent{.path = folder / "a.pptx"}); }
    void reopen() {
        send(EventCode::close);
        Presenter::open(folder / "a.pptx");
    }
    std::string partOf(const std::string& name) {
        const HeapBlock bytes = OpcPackage(std::string(folder / "a.pptx")).openItem(name)->readRest();
        return {bytes.span().begin(), bytes.span().end()};
    }
    std::string savedSlide(int number) {
        return partOf("ppt/slides/slide" + std::to_string(number) + ".xml");
    }

    std::vector<std::string> source;
};

TEST_F(PptxWriter, ANewPresentationKeepsItsSlidesTextsAndNotes) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 2});
    typeAt({7000, 4400}, "Talk");
    send(EventCode::insertSlide, SlideEvent{.layout = 5});
    typeAt({7000, 1300}, "Zwölf");
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"say\r\nthis"});
    const VxPoint size = document().m_szSlide;
    save();
    reopen();
    EXPECT_EQ(titles(), "Talk* Zwölf ");
    EXPECT_EQ(document().m_szSlide, size);
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"say\r\nthis");
}

TEST_F(PptxWriter, OnlyWhatWasEditedDiffersAlsoAfterSeveralSaves) {
    openDeck();
    typeAt({12000, 1000}, "st");
    save();
    const std::string first = savedSlide(1);
    for (const std::string& kept :
         {Box(3, "", 5000, "box"), Xfrm(1000, 400, 12000, 2000) + Solid("accent1"), Entrance(2)})
        EXPECT_NE(first.find(kept), first.npos) << kept;
    EXPECT_EQ(savedSlide(2), source[1]);

    goTo(3);
    typeAt({12000, 1000}, "rd");
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"other"});
    save();
    EXPECT_EQ(savedSlide(1), first);
    reopen();
    EXPECT_EQ(titles(), "1st* 2 3rd ");
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"other");
    EXPECT_EQ(VxGetSlideNoteString_Editor(3), u"notes 3");
}

TEST_F(PptxWriter, SlidesAreAddedCopiedMovedAndDeletedWithTheirNotes) {
    openDeck();
    send(EventCode::deleteSlide, SlideEvent{3});
    send(EventCode::duplicateSlide, SlideEvent{2});
    typeAt({12000, 1000}, "!");
    send(EventCode::moveSlideTo, SlideEvent{1});
    send(EventCode::insertSlide, SlideEvent{3, 1});
    send(EventCode::setSlideNote, SlideNoteEvent{2, u"one"});
    save();
    save();
    reopen();
    EXPECT_EQ(titles(), "2!* 1 2 _ ");
    for (int32_t slide = 0; const char16_t* notes : {u"notes 2", u"one", u"notes 2", u""})
        EXPECT_EQ(VxGetSlideNoteString_Editor(++slide), notes);
}

TEST_F(PptxWriter, AMovedShapeKeepsItsThemeColourAndADeletedOneLosesItsAnimation) {
    openDeck();
    frameOf(1, 2).setRect({2000, 400, 14000, 2400});
    document().m_Frames.remove(frameOf(1, 3));
    SetDocModified(document(), true);
    save();
    const std::string slide = savedSlide(1);
    for (const std::string& kept : {Solid("accent1"), Para("1"), Entrance(2)})
        EXPECT_NE(slide.find(kept), slide.npos) << kept;
    EXPECT_EQ(slide.find("spid='3'"), slide.npos);
    reopen();
    EXPECT_EQ(frameOf(1, 2).m_rcFrame.left, 2000);
}

}  // namespace
}  // namespace kx::pptx
