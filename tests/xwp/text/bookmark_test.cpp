/*
 * Puts an empty bookmark at the place where one line ends and the next begins, and checks that it
 * is found again and taken out without a trace in the text.
 */
#include "engine/xwp/text/bookmark.h"

#include <gtest/gtest.h>

#include "engine/xwp/text/range.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

TEST(Bookmark, StaysFoundAtTheSeamOfTwoLines) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& first = TextDocument::addLine(column, u"one line ");
    CLine& second = TextDocument::addLine(column, u"and its rest\n");

    // Both ends are the same place, but the start is given in the later line, so by lines the
    // range seems to run backwards.
    ASSERT_TRUE(insertMarkers(document, 7, CRange({&second, 0}, {&first, first.getCharCount()})));

    CRange found;
    ASSERT_TRUE(findMarkers(document, 7, found));
    EXPECT_EQ(found.getState(), CRange::State::empty);
    ASSERT_TRUE(removeMarkers(document, 7));
    EXPECT_EQ(document.text(), u"one line and its rest\n");
}

}  // namespace
}  // namespace kx
