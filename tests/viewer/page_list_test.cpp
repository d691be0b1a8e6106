/*
 * Checks three small helpers of output and drawing: stepping through a list of pages to print,
 * telling which of two lists of ranges holds an index, and gathering characters into a run for
 * speech.
 */
#include "engine/viewer/output/page_list.h"

#include <gtest/gtest.h>

#include "engine/api/state/status.h"
#include "engine/viewer/draw/marked_ranges.h"
#include "engine/viewer/output/speech_run.h"

namespace kx {
namespace {

TEST(PageList, GivesEachPageOnce) {
    // The position in the list is kept in the global status, so it has to be reset first. A
    // used-up list goes on giving 0.
    Status().print = {};
    const int32_t pages[] = {3, 9, 4};
    for (int32_t expected : {3, 9, 4, 0, 0}) EXPECT_EQ(NextListPage(pages), expected);
}

TEST(MarkedRanges, IncludeTheirEndsAndTheFirstListWins) {
    const MarkedRange first[] = {{1, 5}, {20, 20}};
    const MarkedRange second[] = {{5, 9}};
    const std::pair<int32_t, RangeMark> cases[] = {{0, RangeMark::none},   {5, RangeMark::first},
                                                   {6, RangeMark::second}, {9, RangeMark::second},
                                                   {10, RangeMark::none},  {20, RangeMark::first}};
    for (auto [index, mark] : cases) EXPECT_EQ(RangeHit(index, first, second), mark) << index;
}

TEST(SpeechRun, GathersTextPlaceAndMarks) {
    SpeechRun run;
    uint8_t marks[3] = {};
    // The smaller left, 720, and the smaller baseline, 2880, come out divided by 15, as 48 and
    // 192. Character 7 lies beyond the three marks and must leave them alone.
    CollectSpeechCharacter(run, u'a', {4, 0, 1}, {.left = 1440, .baseline = 2880}, marks);
    CollectSpeechCharacter(run, u'\u00A0', {4, 0, 7}, {.left = 720, .baseline = 3000}, marks);
    EXPECT_EQ(run.text, u"a\n");
    EXPECT_EQ(run.left, 48);
    EXPECT_EQ(run.top, 192);
    EXPECT_EQ(run.firstMarked->character, 1);
    EXPECT_EQ(marks[1], 2);
    EXPECT_EQ(marks[0] + marks[2], 0);
}

}  // namespace
}  // namespace kx
