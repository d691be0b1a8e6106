// Finding text in an open presentation.
#include "engine/viewer/memo/memo_object.h"
#include "tests/pptx/saved_deck.h"

namespace kx::pptx {
namespace {

TEST_F(SavedDeck, TextThatIsDrawnAsAShapeIsFoundInTheEditorAndWithoutIt) {
    const std::string bent = "<sp><nvSpPr><cNvPr id='7'/></nvSpPr><spPr>" + Xfrm(1000, 2000, 8000, 2000) +
                             "</spPr><txBody><bodyPr><prstTxWarp prst='textArchUp'/></bodyPr>" +
                             Para("Grand Opening") + Para("Sale") + "</txBody></sp>";
    openParts({{"slide1", Tree(Box(2, "", 100, Para("opening")))},
               {"slide2", Tree(Box(2, "", 100, Para("plain")) + bent)},
               {"slide3", Tree(Box(2, "", 100, Para("another opening")))}});
    const auto find = [](const std::string& text, bool backward = false) {
        send(EventCode::search, SearchEvent{.text = text, .backward = backward});
        return context().currentPage;
    };
    EXPECT_EQ(find("opening"), 1);
    // "Grand Opening" matches in spite of its capital. Its letters are drawn as a shape, so the
    // object is selected instead of a range of text, until the search goes on to slide 3.
    EXPECT_EQ(find("opening"), 2);
    ASSERT_EQ(document().m_ObjectSelection.getCount(), 1);
    EXPECT_EQ(find("opening"), 3);
    EXPECT_TRUE(document().m_ObjectSelection.isEmpty());
    EXPECT_EQ(find("opening", true), 2);
    EXPECT_EQ(find("opening", true), 1);

    send(EventCode::viewMode, ViewModeEvent{});
    goTo(1);
    // The match runs from the first paragraph of the shape into the second, with the blank
    // standing for the break between "Opening" and "Sale".
    EXPECT_EQ(find("opening sale"), 2);
    // Taken while the match on slide 2 is marked. Going to slide 3 and back shows the same slide
    // without the mark, so the two screens must differ.
    const std::vector<uint16_t> marked = screen;
    EXPECT_EQ(find("another"), 3);
    goTo(2);
    EXPECT_NE(screen, marked) << "the place of a match is seen";
}

}  // namespace
}  // namespace kx::pptx
