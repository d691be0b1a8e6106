/*
 * Checks how attribute records are stored, merged and turned into distances. A pool keeps equal
 * records once and hands out an index, which a line holds in place of the record. Character
 * records take fields from each other through a bit mask, or narrow a mask to the fields they
 * agree on. Paragraph records work out tab stops and spacing, for which they need the document
 * and, for spacing, the line in question.
 */
#include <gtest/gtest.h>

#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// ---- Pools

template <typename Pool, typename Attr>
void ExpectInterning(Attr other) {
    // A new pool already holds one record, the default at index 0. The argument must differ from
    // that default, or the counts below would come out one short.
    Pool pool;
    EXPECT_EQ(pool.getCount(), 1);
    EXPECT_EQ(pool.findOrAdd(Attr()), 0);
    int32_t index = pool.findOrAdd(other);
    const Attr& record = pool.get(index);
    // Even rounds look up the record itself and odd ones its right-to-left twin, so 1000 lookups
    // add one record and the count ends at 3. The reference taken before the loop must still hold
    // after it, so a pool may not move its records when it grows.
    for (int i = 0; i < 1000; ++i) {
        Attr more = other;
        more.rightToLeft = i % 2;
        pool.findOrAdd(more);
    }
    EXPECT_EQ(pool.findOrAdd(other), index);
    EXPECT_EQ(&pool.get(index), &record) << "a record stays where it is";
    EXPECT_EQ(pool.getCount(), 3);

    // An index below or past the range gives m_Default as it stands now, so a line with a bad
    // index still gets a usable record.
    pool.m_Default = other;
    EXPECT_EQ(pool.get(-1), other);
    EXPECT_EQ(pool.get(pool.getCount()), other);
}

TEST(AttrPool, KeepsEqualRecordsOnce) {
    CCharAttr bold;
    bold.effects = kBold;
    ExpectInterning<CCharAttrPool>(bold);
    CParaAttr wrapped;
    wrapped.farWordWrap = true;
    ExpectInterning<CParaAttrPool>(wrapped);
}

// ---- Characters

CCharAttr With(uint16_t size, uint16_t effects) {
    // Sizes are in twentieths of a point: 210 is 10.5 points.
    CCharAttr attr;
    attr.size = attr.size2 = size;
    attr.effects = effects;
    return attr;
}

TEST(CharAttr, TakesOnlyWhatTheMaskNames) {
    struct Case {
        const char* what;
        uint32_t mask;
        SizeStep step;
        CCharAttr target, source, result;
    };
    constexpr SizeStep kNone = SizeStep::none;
    // A step works on the target's own size, so those sources stay empty: growing takes 210 to
    // 220, shrinking takes 30 to 20, and 20 stays as the floor. kMaskPlain clears effects only
    // when the source has none besides a script. A bold source therefore leaves the target's
    // italic alone and adds bold, while a subscript source clears bold but keeps the target's
    // superscript, as the mask doesn't name scripts.
    const Case cases[] = {
        {"a size of 0 is the usual one", kMaskSizes, kNone, With(300, 0), With(0, 0), With(200, 0)},
        {"10.5 points grow to 11",
         kMaskSizes | kMaskSizeLatin,
         SizeStep::grow,
         With(210, 0),
         {},
         With(220, 0)},
        {"1.5 points shrink to 1",
         kMaskSizes | kMaskSizeLatin,
         SizeStep::shrink,
         With(30, 0),
         {},
         With(20, 0)},
        {"never below 1", kMaskSizes | kMaskSizeLatin, SizeStep::shrink, With(20, 0), {}, With(20, 0)},
        {"one effect", kMaskBold, kNone, With(200, kItalic), With(200, kBold | kUnderline),
         With(200, kBold | kItalic)},
        {"emboss wins over imprint", kMaskEmboss, kNone, With(200, kImprint), With(200, kEmboss),
         With(200, kEmboss)},
        {"plain clears all but the script", kMaskPlain | kMaskBold, kNone, With(200, kBold | kSuperscript),
         With(200, kSubscript), With(200, kSuperscript)},
        {"plain with effects sets those", kMaskPlain | kMaskBold, kNone, With(200, kItalic), With(200, kBold),
         With(200, kBold | kItalic)},
    };
    for (const Case& c : cases) {
        // applyMasked changes the record in place, so each case works on a copy.
        CCharAttr result = c.target;
        result.applyMasked(c.source, c.mask, c.step);
        EXPECT_EQ(result.size, c.result.size) << c.what;
        EXPECT_EQ(result.size2, c.result.size2) << c.what;
        EXPECT_EQ(result.effects, c.result.effects) << c.what;
    }
}

TEST(CharAttr, FindsWhatARunHasInCommon) {
    // The mask starts full and loses a field as soon as two records disagree on it. Italic and
    // shadow go with the first record, the sizes with the 240 of the second, and bold stays
    // because all have it.
    uint32_t mask = kMaskAllCharFields;
    CCharAttr common = With(200, kBold | kItalic);
    EXPECT_TRUE(common.intersectMask(With(200, kBold | kShadow | 0x100), mask));
    EXPECT_TRUE(common.intersectMask(With(240, kBold), mask));
    EXPECT_TRUE(mask & kMaskBold);
    EXPECT_TRUE(mask & kMaskShadowVariant) << "the only shadow so far";
    EXPECT_FALSE(mask & (kMaskItalic | kMaskShadow | kMaskSizes | kMaskPlain));
    // The first call took shadow variant 0x100 into common, which had no shadow to compare with;
    // 0x200 now disagrees with it.
    common.intersectMask(With(200, kBold | kShadow | 0x200), mask);
    EXPECT_FALSE(mask & kMaskShadowVariant);

    // With just the size bits left to lose, 220 against 200 empties the mask, and the return value
    // of false says that nothing is shared any more.
    mask = kMaskSizes;
    EXPECT_FALSE(common.intersectMask(With(220, 0), mask));
}

TEST(TextChar, IsWhatItsKindSays) {
    struct Case {
        int32_t code;
        CharKind kind;
        uint8_t subKind;
        bool isText, breaksWord, endsParagraph, endsPage;
    };
    // The kind counts along with the code: a paragraph mark ends a paragraph as text but not as a
    // note reference. The sub-kind matters too: code 128 breaks a word with 2 but not with 0, and
    // a paragraph mark ends the page with kPageBreak but not with 3.
    const Case cases[] = {
        {'A', CharKind::text, 0, true, false, false, false},
        {'A', CharKind::field, kFieldText, true, false, false, false},
        {'A', CharKind::field, kFieldStart, false, true, false, false},
        {'A', CharKind::bookmark, kBookmarkStart, false, true, false, false},
        {128, CharKind::text, 0, true, false, false, false},
        {128, CharKind::text, 2, true, true, false, false},
        {kLineBreak, CharKind::text, 0, true, true, false, false},
        {kParagraphMark, CharKind::text, 0, true, true, true, false},
        {kParagraphMark, CharKind::text, kPageBreak, true, true, true, true},
        {kParagraphMark, CharKind::text, 3, true, true, true, false},
        {kParagraphMark, CharKind::note, kFootnoteRef, false, true, false, false},
    };
    for (const Case& c : cases) {
        CTextChar cell = CTextChar::make(c.code, 0, c.kind, c.subKind);
        // The cases have no names, so the message gives their numbers. The casts are needed
        // because a uint8_t would print as a character.
        testing::Message what;
        what << "code " << c.code << ", kind " << int(c.kind) << ", sub-kind " << int(c.subKind);
        EXPECT_EQ(IsPlainTextCharacter(cell), c.isText) << what;
        EXPECT_EQ(cell.isWordBreak(), c.breaksWord) << what;
        EXPECT_EQ(IsLineBreakChar(cell), c.endsParagraph) << what;
        EXPECT_EQ(IsPageBreakChar(cell), c.endsPage) << what;
    }
}

// ---- Paragraphs

TEST(ParaAttr, TabsGoToTheNextStop) {
    TextDocument document;
    CParaAttr attr;
    attr.tabs = {{500, '.', TabKind::decimal}, {700, 0, TabKind::center}, {3000, '_', TabKind::right}};
    struct Case {
        int32_t x, right, indentStop, stop;
        TabKind kind;
    };
    // A stop must lie beyond x, so 500 leads to 700. A centre stop past the right edge is cut to
    // it, 700 to 650, while the right tab at 3000 is kept even with the edge at 2000. At the edge
    // itself the result is 10 further on. Past the last tab the default stops take over, here
    // 3200, unless the indent stop comes first: 3100 does, but 500 already lies behind.
    const Case cases[] = {
        {0, 2000, 0, 500, TabKind::decimal},     {500, 2000, 0, 700, TabKind::center},
        {700, 2000, 0, 3000, TabKind::right},    {2000, 2000, 0, 2010, TabKind::left},
        {600, 650, 0, 650, TabKind::center},     {3000, 9000, 0, 3200, TabKind::left},
        {3000, 9000, 3100, 3100, TabKind::left}, {3000, 9000, 500, 3200, TabKind::left},
    };
    for (const Case& c : cases) {
        TabKind kind{};
        EXPECT_EQ(attr.nextTabStop(document, c.x, c.right, kind, c.indentStop), c.stop) << c.x;
        EXPECT_EQ(kind, c.kind) << c.x;
    }
    // The leader is that of the next tab beyond the position: from 800 it is the one at 3000, and
    // from 3000 on there is none.
    EXPECT_EQ(attr.getTabLeader(0), '.');
    EXPECT_EQ(attr.getTabLeader(800), '_');
    EXPECT_EQ(attr.getTabLeader(3000), 0);
    // Without default stops x itself comes back, so the tab takes no width and nothing is divided
    // by 0.
    attr.defaultTab = 0;
    TabKind kind;
    EXPECT_EQ(attr.nextTabStop(document, 3000, 9000, kind, 0), 3000);
}

TEST(ParaAttr, LineSpacingAddsToALine) {
    TextDocument document;
    CLine& line = TextDocument::addLine(document.addPage(), u"text\n");
    // Set by hand, as no layout runs: the line is 200 + 40 = 240 high, which the cases below build
    // on.
    line.m_nAscent = 200;
    line.m_nDescent = 40;
    struct Case {
        LineRule rule;
        double value;
        int32_t extra;
    };
    // The extra is what comes on top of 240. At 150 percent the line needs 360, so 120 more;
    // exactly 300 means 60 more; at least 100 asks for nothing, as the line is higher already.
    const Case cases[] = {{LineRule::add, 30, 30},      {LineRule::percent, 150, 120},
                          {LineRule::percent, 80, -47}, {LineRule::exact, 300, 60},
                          {LineRule::atLeast, 300, 60}, {LineRule::atLeast, 100, 0}};
    for (const Case& c : cases) {
        CParaAttr attr;
        attr.lineRule = c.rule;
        attr.lineValue = c.value;
        EXPECT_EQ(attr.getLineSpacingExtra(document, line), c.extra) << c.value;
    }
}

TEST(ParaAttr, BordersThatFollowEachOtherShareALine) {
    TextDocument document;
    CFrame& column = document.addPage();
    CParaAttr attr;
    // Adding 0 keeps line spacing out of the sums, so what is measured below comes from the
    // borders.
    attr.lineRule = LineRule::add;
    attr.lineValue = 0;
    attr.borderSides = kBorderTop | kBorderBottom;
    attr.borderSpaceBottom = 30;
    CLine& first = TextDocument::addLine(column, u"one\n");
    CLine& second = TextDocument::addLine(column, u"two\n");
    first.m_nParaAttr = second.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    // Both lines have the same record, yet one gives 0 and the other 50: the result depends on
    // where the line stands as well as on its attributes.
    EXPECT_EQ(attr.getSpacingWithBorder(document, first), 0);
    EXPECT_EQ(attr.getSpacingWithBorder(document, second), 50);
}

}  // namespace
}  // namespace kx
