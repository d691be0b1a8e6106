/*
 * Writes the properties of characters and paragraphs as XML, reads them back and compares the
 * result. Dice fills the fields with random values, XmlOf runs a writer and returns its text, and
 * Parsed turns text into the element that the readers take. The random rounds demand full
 * equality, whatever the values. The tests with fixed markup cover older notes, what the plain
 * vocabulary can say by itself, and the habits of other writers.
 */
#include <random>

#include "engine/common/xml/xml_reader.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_paragraphs.h"
#include "engine/note/format/note_runs.h"
#include "engine/note/format/note_values.h"
#include "tests/support/independent.h"

namespace kx::note {
namespace {

// The first element of a text.
class Parsed {
public:
    explicit Parsed(std::string_view xml) {
        TreeBuilder builder(m_holder);
        CMemStream text(BytesOf(xml));
        // The ASSERT macros return from their function and cannot be used in a constructor, so a
        // failure is recorded with its text and the test goes on.
        EXPECT_TRUE(SaxParseStream(text, {&builder})) << xml;
    }
    // The uses below pass a temporary Parsed, which lives to the end of the full expression and so
    // until the reader has returned.
    operator Element() const { return *m_holder.children().front(); }

private:
    // Stands above the root of the text, which makes the first element its child.
    XmlElementNode m_holder{""};
};

// What the writer adds lies one level below the tv:style root, so the tests look up tv:rPr or
// tv:pPr in the parsed result.
template <typename Write>
std::string XmlOf(Write write) {
    CMemStream text;
    XmlWriter xml(text, "tv:style");
    write(xml.root());
    xml.write();
    return {text.getBuffer().begin(), text.getBuffer().end()};
}

CParaAttr ReadParagraph(const std::string& properties) {
    return ReadParagraphProperties(Parsed("<tv:pPr>" + properties + "</tv:pPr>"),
                                   DefaultParagraphProperties(false));
}

class Dice {
public:
    // Half of all fields keep their default.
    template <typename T>
    void operator()(T& field, int lowest, int highest) {
        // The first draw decides whether the field changes at all; both ends of the range can come
        // up. The cast lets one method serve numbers, flags and enumerations.
        if (m_random() % 2) field = static_cast<T>(std::uniform_int_distribution(lowest, highest)(m_random));
    }
    template <typename... T>
    void flags(T&... fields) {
        ((*this)(fields, 0, 1), ...);
    }
    // Negative and odd numbers are in the range, so a writer that dropped the sign or rounded to a
    // coarser unit would fail the comparison.
    template <typename... T>
    void lengths(T&... fields) {
        ((*this)(fields, -999, 9999), ...);
    }
    template <typename... T>
    void colours(T&... fields) {
        ((*this)(fields, -1, 0xFFFFFF), ...);
    }

private:
    // Starts from its default seed, so the same rounds come in each run and a failing one can be
    // repeated.
    std::mt19937 m_random;
};

TEST(NotePropertiesTest, EveryLookOfACharacterComesBack) {
    Dice dice;
    for (int round = 0; round < 500; ++round) {
        // The binding below has to name all members of CCharAttr. A new member therefore stops the
        // build here until it is named, and can then be given to the dice as well.
        RunProperties run;
        // Notes have neither slides, whose texts shrink, nor tracked changes.
        auto& [far, latin, size, size2, effects, width, width2, spacing, inTwips, offset, style, sizeOnSlide,
               change, languages, colour, back, shaded, smallCaps, caps, hidden, rtl, noAdvance, pairs,
               sideways, date, dateLanguage] = static_cast<CCharAttr&>(run);
        dice(run.kind, 0, 4);
        dice.lengths(run.subKind, far, latin, size, size2, effects, width, width2, spacing, offset, style,
                     date, dateLanguage, languages.latin, languages.eastAsian, languages.complexScript);
        dice.colours(colour, back);
        dice.flags(inTwips, shaded, smallCaps, caps, hidden, rtl, noAdvance, pairs, sideways);
        const std::string xml = XmlOf([&](XmlElementNode& root) { WriteRunProperties(root, run); });
        const RunProperties read = ReadRunProperties(Element(Parsed(xml))["tv:rPr"]);
        // These two belong to RunProperties and not to its base CCharAttr, so the comparison after
        // this one would not see them.
        ASSERT_EQ(std::tuple(read.kind, read.subKind), std::tuple(run.kind, run.subKind)) << xml;
        ASSERT_EQ(static_cast<const CCharAttr&>(read), run) << xml;
    }
}

TEST(NotePropertiesTest, EveryFormatOfAParagraphComesBack) {
    Dice dice;
    for (int round = 0; round < 500; ++round) {
        CParaAttr attr;
        dice(attr.align, 0, 7), dice(attr.vertAlign, 0, 4), dice(attr.lineRule, 0, 3);
        dice.lengths(attr.firstIndent, attr.leftIndent, attr.rightIndent, attr.lineValue, attr.spaceBefore,
                     attr.spaceAfter, attr.spaceWidth, attr.defaultTab, attr.borderSides, attr.borderStyle,
                     attr.borderStyle2, attr.borderWidth, attr.borderSpaceLeft, attr.borderSpaceTop,
                     attr.shadePattern, attr.importedSpacing.value);
        // Narrows the range to -333 to 3333; a default that was kept is divided too.
        attr.lineValue /= 3;
        dice.colours(attr.borderColor, attr.shadowColor, attr.shadeColor, attr.shadeBackColor);
        dice.flags(attr.latinWordWrap, attr.farWordWrap, attr.snapToGrid, attr.widowControl,
                   attr.keepWithNext, attr.keepLinesTogether, attr.pageBreakBefore, attr.rightToLeft,
                   attr.dropsSpaceBetween, attr.automaticBefore, attr.automaticAfter);
        // From none to 11 stops. Those that keep position 100 are duplicates, and nothing sorts
        // the others; all must come back in this order.
        attr.tabs.resize(round % 12, {.tabPos = 100});
        for (TabStop& tab : attr.tabs)
            dice(tab.tabPos, 1, 9999), dice(tab.tabKind, 0, 3), dice(tab.tabLeader, '-', '.');
        // The line is created before the dice are thrown, so a line with its default colour is
        // told apart from no line.
        if (round % 3 == 0) dice.colours(attr.betweenLine.emplace().color);
        // The writer is not told which defaults the reader will start from, so it has to write out
        // whatever differs between them.
        const std::string xml = XmlOf([&](XmlElementNode& root) { WriteParagraphProperties(root, attr); });
        // In a right-to-left note too, whose defaults are others.
        ASSERT_EQ(
            ReadParagraphProperties(Element(Parsed(xml))["tv:pPr"], DefaultParagraphProperties(round % 2)),
            attr)
            << xml;
    }
}

// They had only what is seen of a space in its place.
TEST(NotePropertiesTest, SpacesThatNeighboursHideInOlderNotesBelongToTheParagraph) {
    for (const bool drops : {true, false}) {
        const std::string xml = "<tv:pPr><tv:spacing tv:before=\"60\"/><tv:exact tv:dropsSpaceBetween=\"" +
                                std::to_string(drops) + "\" tv:droppedAfter=\"200\"/></tv:pPr>";
        const CParaAttr attr =
            ReadParagraphProperties(Element(Parsed(xml)), DefaultParagraphProperties(false));
        // tv:spacing gives only the 60 before. The 200 after comes from tv:droppedAfter in both
        // rounds; the flag decides whether it counts as dropped between neighbours or as
        // automatic.
        EXPECT_EQ(std::pair(attr.spaceBefore, attr.spaceAfter), std::pair(60, 200));
        EXPECT_EQ(attr.dropsSpaceBetween, drops);
        EXPECT_EQ(attr.automaticAfter, !drops);
    }
}

// Readers that know nothing of tv:exact must not see these drift from save to save.
TEST(NotePropertiesTest, TheVocabularyItselfKeepsWhatItCanSay) {
    CParaAttr paragraph;
    paragraph.borderSides = kBorderTop | kBorderRight;
    paragraph.borderStyle2 = 3;
    paragraph.borderWidth = 60;
    static_cast<ParaShading&>(paragraph) = {7, 0x0000FF, 0x00FF00};
    paragraph.rightToLeft = true;
    paragraph.leftIndent = 300;
    paragraph.tabs = {{720, '.', TabKind::decimal}};
    CCharAttr run{.letterSpacing = 40, .spacingInTwips = true, .allCaps = true, .rightToLeft = true};
    const std::string xml = XmlOf([&](XmlElementNode& root) {
        WriteParagraphProperties(root, paragraph);
        WriteRunProperties(root, {run});
    });
    // Without that element, all that was set above has to be in the ordinary elements.
    EXPECT_THAT(xml, testing::Not(testing::HasSubstr(kExactElement)));
    // A width of 60 twentieths of a point is 3 points, or 24 eighths in tv:sz. Colours are held
    // with red in the lowest byte, so 0x0000FF is written as FF0000.
    for (const char* written :
         {R"(<tv:top tv:val="thickThinSmallGap" tv:sz="24")", R"(<tv:spacing tv:val="40")",
          R"(<tv:shd tv:val="pct50" tv:color="FF0000" tv:fill="00FF00")"})
        EXPECT_THAT(xml, testing::HasSubstr(written));
}

TEST(NotePropertiesTest, ParagraphsOfOtherWriters) {
    // In a right-to-left paragraph the two sides of tv:jc change places.
    EXPECT_EQ(ReadParagraph("<tv:bidi/><tv:jc tv:val='right'/>").align, ParaAlign::left);
    EXPECT_FALSE(ReadParagraph("<tv:keepNext tv:val='false'/>").keepWithNext);
    // The stops are sorted by position, and of the two at 720 the later one wins. The clear at 720
    // does not remove it, and the misspelt leader still gives a hyphen.
    const CParaAttr tabs = ReadParagraph(
        "<tv:tabs><tv:tab tv:val='left' tv:pos='720'/><tv:tab tv:val='center' tv:pos='360' "
        "tv:leader='hypen'/>"
        "<tv:tab tv:val='right' tv:pos='720'/><tv:tab tv:val='clear' tv:pos='720'/></tv:tabs>");
    EXPECT_EQ(tabs.tabs, (std::vector<TabStop>{{360, '-', TabKind::center}, {720, 0, TabKind::right}}));

    // Automatic colours are black on white, so a quarter of black leaves 255 * 3 / 4 = 191, or BF,
    // as one plain colour. Red is 0x0000FF here, and the short #0F0 doubles its digits to 00FF00.
    const std::pair<const char*, ParaShading> shadings[] = {
        {"tv:val='pct25' tv:color='auto'", {255, 0xBFBFBF}},
        {"tv:val='pct25' tv:color='red'", {4, 0x0000FF}},
        {"tv:val='clear' tv:color='auto' tv:fill='auto'", {}},
        {"tv:val='clear' tv:fill='#0F0'", {255, 0x00FF00}},
        {"tv:val='solid'", {255, 0}},
    };
    for (const auto& [attributes, shading] : shadings)
        EXPECT_EQ(ReadParagraph(std::string("<tv:shd ") + attributes + "/>").shading(), shading)
            << attributes;
}

}  // namespace
}  // namespace kx::note
