// Binary presentations into the slide model.
#include "engine/common/stream/text_bytes.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ppt/display/display_page.h"
#include "engine/ppt/display/text_fit.h"
#include "engine/ppt/read/newer_text.h"
#include "engine/ppt/read/ppt_reader.h"
#include "engine/ppt/read/shape_looks.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_text.h"
#include "tests/ppt/ppt_deck.h"
#include "tests/ppt/protected_deck.h"

namespace kx::ppt {
namespace {

using namespace deck;
using Art = art::COfficeArtShape;

// Feeds handmade decks to the reader and checks the slide model that comes out, and further on the
// steps that fit texts and build display items. Read() makes a new reader for one slide and brings
// the members of groups to their places through ResolveGroups(); tests about several slides or
// saves keep one PptReader instead. Lengths in a deck are units of which 575 make 1440 twips,
// while the model has twips and font sizes of 20 to the point. The password is kept outside the
// reader and has to be set before one is made.
SlideRecord Read(const Deck& deck, int slide = 1) {
    SlideRecord record = PptReader(deck.streams().file()).loadSlide(slide);
    ResolveGroups(record.shapes);
    return record;
}

// The title has to be the first shape of the slide.
std::u16string TitleOf(PptReader& reader, int slide) {
    return reader.loadSlide(slide).shapes.at(0).text->plainText();
}

// Making the reader is enough to learn whether a file opens, so no slide is loaded. 0 means that
// it does; an exception of another type fails the test.
int32_t ErrorOf(const Streams& streams) {
    try {
        PptReader reader(streams.file());
        return 0;
    } catch (const EngineError& error) {
        return error.code();
    }
}

TEST(PptFile, TheNewestSaveOfASlideCountsAndALoopOfSavesEnds) {
    Streams streams = NumberedDeck(3).streams();
    const uint32_t firstEdit = streams.currentEdit;
    streams.append({{Deck::PersistIdOf(2), Page(RT_Slide, {Title(10, u"changed")})}});
    // The field 16 bytes into the first save, after its header of 8, tells where the save before
    // it lies. It now points to the newest save, so following the chain would go round forever.
    // Slides 1 and 3 still have to come from the first save, and slide 2 from the second.
    streams.document.replace(firstEdit + 16, 4, U32({streams.currentEdit}));
    PptReader reader(streams.file());
    EXPECT_EQ(reader.slideSize(), VxPoint(14425, 10819));
    EXPECT_EQ(TitleOf(reader, 3), u"3");
    EXPECT_EQ(TitleOf(reader, 2), u"changed");
    EXPECT_EQ(TitleOf(reader, 1), u"1");
}

TEST(PptFile, AnOlderSaveIsFoundAlthoughItsPlaceIsDamaged) {
    constexpr size_t kOlderSaveAt = 16;
    // One place lies far beyond the end of the file; the other is inside it, but no save begins
    // there.
    for (const int64_t nowhere : {0x7FFFFFF0, 8}) {
        Streams streams = NumberedDeck(2).streams();
        streams.append({{Deck::PersistIdOf(2), Page(RT_Slide, {Title(10, u"changed")})}});
        streams.document.replace(streams.currentEdit + kOlderSaveAt, 4, U32({nowhere}));
        PptReader reader(streams.file());
        // Slide 1 is listed in the first save alone, so that save was found without the link.
        EXPECT_EQ(TitleOf(reader, 1), u"1");
        EXPECT_EQ(TitleOf(reader, 2), u"changed");
    }
}

TEST(PptFile, ASaveWithoutItsListCostsOnlyWhatItHadChanged) {
    constexpr size_t kListAt = 20;
    Streams streams = NumberedDeck(2).streams();
    streams.append({{Deck::PersistIdOf(2), Page(RT_Slide, {Title(10, u"lost")})}});
    // Spoils the second of three saves: the place of its list, 20 bytes in, leads nowhere. The
    // third is written afterwards and is sound.
    streams.document.replace(streams.currentEdit + kListAt, 4, U32({0x7FFFFFF0}));
    streams.append({{Deck::PersistIdOf(1), Page(RT_Slide, {Title(10, u"changed")})}});
    PptReader reader(streams.file());
    EXPECT_EQ(TitleOf(reader, 1), u"changed");
    // The change to slide 2 goes with the list, and the slide is taken from the first save. The
    // chain must not break off at the spoilt one.
    EXPECT_EQ(TitleOf(reader, 2), u"2");
}

TEST(PptFile, WhatIsProtectedOrNoPresentationIsRefusedAndABadSlideCostsItself) {
    Streams streams = NumberedDeck(2).streams();
    // The document itself is plain here; the mark in the third field is enough to ask for a
    // password.
    EXPECT_EQ(ErrorOf({streams.document, streams.currentEdit, 0xF3D1C4DF}), kErrorPasswordNeeded);
    EXPECT_EQ(ErrorOf({streams.document, 0}), kErrorCannotOpen);
    EXPECT_EQ(ErrorOf({streams.document, 0x7FFFFFF0}), kErrorCannotOpen);

    // The new save puts a string record where slide 1 should be. The file opens as before, and the
    // error comes when that slide is loaded.
    streams.append({{Deck::PersistIdOf(1), Atom(RT_CString, "junk")}});
    PptReader reader(streams.file());
    EXPECT_THROW(reader.loadSlide(1), EngineError);
    EXPECT_EQ(TitleOf(reader, 2), u"2");
}

TEST(PptFile, AProtectedPresentationOpensWithItsPassword) {
    const Streams streams = Protected(NumberedDeck(2).streams(), u"S\u00e9same");
    // No password has been set at this point, which is told apart from a wrong one.
    EXPECT_EQ(ErrorOf(streams), kErrorPasswordNeeded);
    // The context is shared, so a password set here holds for the readers made after it until
    // another one is set.
    GetDecryptionContext().setPassword("Sesame");
    EXPECT_EQ(ErrorOf(streams), kErrorWrongPassword);
    // 244 characters are the most that count. With 245 even the password that the file was made
    // with is refused.
    for (size_t length : {244, 245}) {
        const Streams locked = Protected(NumberedDeck(1).streams(), std::u16string(length, u'x'));
        GetDecryptionContext().setPassword(std::string(length, 'x'));
        EXPECT_EQ(ErrorOf(locked), length == 244 ? 0 : kErrorWrongPassword);
    }
    GetDecryptionContext().setPassword("S\u00e9same");
    // Three key lengths, of which 40 bits is the one that is filled with zeros before use.
    for (const int keyBits : {40, 56, 128})
        EXPECT_EQ(ErrorOf(Protected(NumberedDeck(1).streams(), u"S\u00e9same", "", keyBits)), 0) << keyBits;
    PptReader reader(streams.file());
    EXPECT_EQ(reader.password(), u"S\u00e9same");
    EXPECT_EQ(TitleOf(reader, 1), u"1");
    EXPECT_EQ(TitleOf(reader, 2), u"2");
    GetDecryptionContext().setPassword("");
}

// The number takes the font of the first run that is not in a font of signs: Georgia, although
// Wingdings comes first. With nothing but signs there is no such run, and Arial steps in.
TEST(PptText, NumbersAreNotInTheFontOfASignBeforeTheText) {
    const TextRun sign{.text = u"J", .format = {.faceName = u"Wingdings"}},
        word{.text = u"a", .format = {.faceName = u"Georgia"}};
    const auto faceOf = [](const std::vector<TextRun>& runs) {
        return TextParagraph{.runs = runs, .bullet = Bullet{.sign = BulletNumber()}}.bulletFormat().faceName;
    };
    EXPECT_EQ(faceOf({sign, word}), u"Georgia");
    EXPECT_EQ(faceOf({sign}), u"Arial");
}

TEST(PptText, TakesWhatItLacksFromTheRulerAndThenFromItsLevelOfTheMaster) {
    Deck deck;
    // The first level: a bullet "l" in the second font, 28 points. The second: a margin, 20 points.
    deck.master.records += Atom(RT_TextMasterStyleAtom,
                                U16({2}) + U32({0x93}) + U16({3, 'l', 1}) + U32({0x20000}) + U16({28}) +
                                    U32({0x100}) + U16({575}) + U32({0x20000}) + U16({20}),
                                kBodyText);
    // The first paragraph format is for 4 characters, "one" and its end: centred, a line spacing
    // of -160 and an indent of 230. The second is for 8 on level 1 and gives nothing. The letter
    // formats cut the text elsewhere, after 6 characters, so the second paragraph has the runs
    // "tw" and "o\vend". The counts include one character for the end of the text, which makes 12
    // for 11 letters.
    const Bytes runs = U32({4}) + U16({0}) + U32({0x1C00}) + U16({1, -160, 230}) + U32({8}) + U16({1}) +
                       U32({0}) + U32({6, 0}) + U32({6, 0x40101}) + U16({0x101}) + U32({0xFE332211});
    // The shape has no text of its own but refers to number 1 of the outline, counted from 0, so
    // it gets the body text and not "other".
    deck.slides = {{.shapes = Shape{.id = 10,
                                    .text = Atom(RT_OutlineTextRefAtom, U32({1})) +
                                            Atom(RT_TextRulerAtom, U32({0x300}) + U16({57, 115}))},
                    .outline = Text(kTitleText, u"other") +
                               Text(kBodyText, u"one\rtwo\vend", Atom(RT_StyleTextPropAtom, runs))}};

    const std::vector<TextParagraph> paragraphs = Read(deck).shapes.at(0).text->paragraphs;
    ASSERT_EQ(paragraphs.size(), 2u);
    const TextParagraph &first = paragraphs[0], &second = paragraphs[1];
    EXPECT_EQ(first.alignment, TextAlignment::centre);
    // A negative spacing is a fixed distance in file units: 160 * 1440 / 575 gives 401 twips.
    EXPECT_EQ(first.lineSpacing.twips(0), 401);
    // The indent of the paragraph itself, 230 units, goes before the 57 of the ruler.
    EXPECT_EQ(first.firstLineIndent, 576);
    EXPECT_EQ(first.runs[0].format, (TextRunFormat{.size = 560, .color = 0x101010}));
    // Its level of the master gives no bullet, so sign and font come from the level above.
    EXPECT_EQ(second.bulletText(0), u"l");
    EXPECT_EQ(second.bulletFormat().faceName, u"Wingdings");
    // Two sources: 115 units from the ruler make 288 twips, and 575 from the second level of the
    // master make 1440.
    EXPECT_EQ(std::pair(second.firstLineIndent, second.textIndent), std::pair(288, 1440));
    ASSERT_EQ(second.runs.size(), 2u);
    EXPECT_EQ(second.runs[1].text, u"o\vend");
    // The size is the 20 points of its level; colour, bold and strike-through are its own. The
    // upper byte of 0xFE332211 does not belong to the colour.
    EXPECT_EQ(second.runs[1].format,
              (TextRunFormat{.size = 400, .color = 0x332211, .bold = true, .strikeThrough = true}));

    // What a bullet takes that is moved there.
    PptReader reader(deck.streams().file());
    const int32_t master = reader.loadSlide(1).masterKey;
    for (const auto& [level, size] : {std::pair(0, 560), {1, 400}})
        EXPECT_EQ(
            reader.sampleOfLevel(master, {.type = PlaceholderType::body}, level)->runs.at(0).format.size,
            size);
}

// Both styles give a size and only the master gives a colour. The result mixes them: 20 points
// from the document, not 18, and the colour of the master.
TEST(PptText, OfABoxTakesTheStyleOfTheDocumentBeforeThatOfItsMaster) {
    const auto style = [](uint32_t mask, const Bytes& values) {
        return Atom(RT_TextMasterStyleAtom, U16({1}) + U32({0, mask}) + values, kOtherText);
    };
    Deck deck;
    deck.environment = style(0x20000, U16({20}));
    deck.master.records += style(0x60000, U16({18}) + U32({0xFE332211}));
    deck.slides = {{Shape{.id = 10, .text = Text(kOtherText, u"box")}}};
    const TextRunFormat format = Read(deck).shapes.at(0).text->paragraphs.at(0).runs.at(0).format;
    EXPECT_EQ(format, (TextRunFormat{.size = 400, .color = 0x332211}));
}

// One box is written in two forms, the second being the large anchor. The rectangles are compared
// with each other, so rounding does not matter.
TEST(PptShapes, HaveTheirPlaceFromBothFormsOfAnchors) {
    const VxRect box{576, 1152, 1728, 2880};
    Deck deck;
    deck.slides = {
        {Bytes(Shape{.id = 10, .box = box}) + Bytes(Shape{.id = 11, .box = box, .hasLargeAnchor = true})}};
    const SlideRecord slide = Read(deck);
    EXPECT_EQ(slide.shapes.at(1).pose.rect(), slide.shapes.at(0).pose.rect());
}

// A line of 32 points is about 768 twips high and the box begins at about 2524. Six lines end near
// 7132, below the box at 6261 but still on the slide of 10800, and keep their 640. Twelve from the
// top would end near 11740 and are shrunk to less than half. Around the middle of the box, about
// 4393, the same twelve end near 9001 and stay as they are.
TEST(PptText, IsShrunkOnlyWhereItWouldLeaveTheSlide) {
    constexpr uint32_t kTop = 0, kMiddle = 1;
    const auto sizeOf = [](int lines, uint32_t anchor) {
        std::u16string text;
        for (int i = 0; i < lines; ++i) text += i == 0 ? u"line" : u"\rline";
        Deck deck;
        deck.slides = {{Shape{.id = 10,
                              .box = {288, 1008, 5472, 2500},
                              .properties = {{art::Property::anchorText, anchor}},
                              .text = Text(kBodyText, text),
                              .clientData = PlaceholderAtom(PlaceholderType::body)}}};
        SlideRecord slide = Read(deck);
        FitTexts(slide.shapes, 10800);
        return slide.shapes.at(0).text->paragraphs.at(0).runs.at(0).format.size;
    };
    EXPECT_EQ(sizeOf(6, kTop), 640);
    EXPECT_LT(sizeOf(12, kTop), 320);
    EXPECT_EQ(sizeOf(12, kMiddle), 640);
}

TEST(PptText, NumberingFindsItsEntryBeyondTheSixteenth) {
    constexpr int kParagraphs = 18;
    std::u16string text;
    Bytes runs = U32({2 * kParagraphs}) + U16({0}) + U32({0}), entries;
    // The format of a letter has four bits for the number of its entry, so it repeats after 16:
    // paragraph 16, counted from 0, says 0 again. The reader has to notice the wrap and go on to
    // entry 16. Each entry starts its numbering at 100 plus its index, so a mistake would show as
    // 100 instead of 116.
    for (int i = 0; i < kParagraphs; ++i) {
        text += i == 0 ? u"a" : u"\ra";
        runs += U32({2, 0x3C00}) + U16({i % 16 << 10});
        entries += U32({0x3000000}) + U16({1, 3, 100 + i}) + U32({0, 0});
    }
    const Bytes numbering = Container(
        RT_ProgTags,
        Container(RT_ProgBinaryTag, Atom(RT_CString, Wide(kPP9Tag)) +
                                        Atom(RT_BinaryTagDataBlob, Atom(RT_StyleTextProp9Atom, entries))));
    Deck deck;
    deck.slides = {{Shape{
        .id = 10, .text = Text(kBodyText, text, Atom(RT_StyleTextPropAtom, runs)), .clientData = numbering}}};
    const std::vector<int32_t> numbers = NumberParagraphs(*Read(deck).shapes.at(0).text);
    EXPECT_EQ(std::vector(numbers.begin() + 14, numbers.end()), (std::vector{114, 115, 116, 117}));
}

TEST(PptText, LinksAndFieldsDivideRunsAndDamagedFormatsCostNoCharacter) {
    Deck deck;
    deck.records =
        Container(RT_ExternalObjectList,
                  Container(RT_ExternalHyperlink, Atom(RT_ExternalHyperlinkAtom, U32({7})) +
                                                      Atom(RT_CString, Wide(u"http://a.example"), 1)));
    // The letter formats claim 99 characters and every field at once, but the text must come
    // through whole. The slide number stands at character 9. The link with the id 7 covers 4 to 8,
    // the word "here".
    const Bytes more = Atom(RT_StyleTextPropAtom, U32({99}) + U16({0}) + U32({0xFFFFFFFF})) +
                       Atom(RT_SlideNumberMetaCharAtom, U32({9})) +
                       Container(RT_InteractiveInfo, Atom(RT_InteractiveInfoAtom, U32({0, 7, 4, 8}))) +
                       Atom(RT_TextInteractiveInfoAtom, U32({4, 8}));
    // The empty first slide makes the tested one number 2, which is what the asterisk turns into.
    deck.slides = {{}, {Shape{.id = 10, .text = Text(kOtherText, u"see here *", more)}}};
    const TextParagraph paragraph = Read(deck, 2).shapes.at(0).text->paragraphs.at(0);
    EXPECT_EQ(paragraph.plainText(), u"see here 2");
    // "see ", "here", the space after it and the number.
    ASSERT_EQ(paragraph.runs.size(), 4u);
    EXPECT_EQ(paragraph.runs[1].link, u"http://a.example");
    EXPECT_EQ(paragraph.runs[1].format.color, 0xC00000u);
    EXPECT_EQ(paragraph.runs[2].link, u"");
    EXPECT_EQ(paragraph.runs[3].field, TextField::slideNumber);
}

TEST(PptText, OutlinedLettersAreHollowOnlyWithoutAFill) {
    const auto isHollow = [](const std::string& fill) {
        // Both cases have the same outline; only the fill differs.
        const std::string shape =
            "<sp><txBody><p><r><rPr><ln><solidFill><srgbClr val='FF0000'/></solidFill></ln>" + fill +
            "</rPr><t>a</t></r></p></txBody></sp>";
        OpcWriter package;
        package.openPart(kNewerShapePart, "application/xml").write(shape.data(), shape.size());
        package.relate("", "shape", kNewerShapePart);
        CMemStream bytes;
        package.write(bytes);
        // The newer formats are laid over text that has been read already, so that text has to
        // hold the same letter.
        SlideShape read{.text = ShapeTextFormat{.paragraphs = {{.runs = {{.text = u"a"}}}}}};
        ApplyNewerFormats(bytes.getBuffer(), read);
        return read.text->paragraphs[0].runs[0].format.isHollow;
    };
    EXPECT_TRUE(isHollow("<noFill/>"));
    EXPECT_FALSE(isHollow("<solidFill><schemeClr val='accent1'/></solidFill>"));
}

TEST(PptText, HyperlinksOfTheSummaryEndAtTheFirstThatIsDamaged) {
    // A sound string is counted with its closing zero. "open" has none, so reading ends there and
    // the third link is not reached, though it is sound.
    const Bytes summary = SummaryWithLinks({{u"a.b\0", 4}, u"open", {u"c.d\0", 4}});
    EXPECT_EQ(readHyperlinks(ByteReader(summary.data(), summary.size())),
              std::vector<std::u16string>{u"a.b"});

    CompoundFileWriter file;
    file.addStream(u"\5DocumentSummaryInformation", StreamOf(summary));
    const auto bytes = std::make_shared<CMemStream>();
    file.write(*bytes);
    // The object has the id 7 and a name, but no target as in the deck with links above. The
    // action asks for 7, and the address is taken from the list in the summary.
    const Bytes list = Container(RT_ExternalHyperlink,
                                 Atom(RT_ExternalHyperlinkAtom, U32({7})) + Atom(RT_CString, Wide(u"name"))),
                action = Atom(RT_InteractiveInfoAtom, U32({0, 7, 4, 0}));
    EXPECT_EQ(ExternalObjects(ByteReader(list.data(), list.size()), CompoundFile(bytes), {})
                  .findHyperlink(ByteReader(action.data(), action.size())),
              u"a.b")
        << "its own record has only a name";
}

TEST(PptSlides, FootersStandBehindTheRestInTheOrderOfTheMaster) {
    using enum PlaceholderType;
    const auto text = [](std::u16string_view content, PlaceholderType type) -> Bytes {
        return Shape{.text = Text(kOtherText, content), .clientData = PlaceholderAtom(type)};
    };
    Deck deck;
    deck.master.shapes = text(u"date", date) + text(u"footer", footer) + text(u"number", slideNumber);
    deck.slides = {{.shapes = text(u"own footer", footer) + text(u"title", title)}};
    // The bit 0x20 asks for the footer, the others for date and number. The slide has a footer of
    // its own, which stands where the master has its footer, whether it is asked for or not. Its
    // title comes after all three.
    for (const int asked : {0x29, 0x09}) {  // with and without the one that the slide has itself
        deck.records = Container(RT_HeadersFooters, Atom(RT_HeadersFootersAtom, U16({0, asked})), 3);
        std::u16string order;
        for (const SlideShape& shape : Read(deck).shapes) order += shape.text->plainText() + u", ";
        EXPECT_EQ(order, u"date, own footer, number, title, ");
    }
}

TEST(PptSlides, MastersAreSeenInTheColoursOfEachSlideAndGiveItsFootersOnce) {
    const auto footer = [](uint32_t id, std::u16string_view text) -> Bytes {
        return Shape{.id = id,
                     .text = Text(kOtherText, text, Atom(RT_FooterMetaCharAtom, U32({0}))),
                     .clientData = PlaceholderAtom(PlaceholderType::footer)};
    };
    // The master has a shape filled with a colour of the scheme and a footer whose asterisk stands
    // for the text in the deck's records. The first slide takes both over, the second has its own
    // footer and scheme, and the third has flags that take nothing from the master.
    Deck deck;
    deck.master.shapes =
        Bytes(Shape{.id = 5, .properties = {{Property::fillColor, kSchemeFill}}}) + footer(6, u"*");
    deck.records =
        Container(RT_HeadersFooters,
                  Atom(RT_HeadersFootersAtom, U16({0, 0x20})) + Atom(RT_CString, Wide(u"of all"), 2), 3);
    deck.slides = {{.shapes = Shape{.id = 10, .properties = {{Property::hspMaster, 5}}}},
                   {.shapes = footer(10, u"own"), .records = Scheme(0x0000FF, 0, 0xFF00FF), .flags = 5},
                   {.records = Scheme(0x00FFFF), .flags = 0}};
    PptReader reader(deck.streams().file());

    const SlideRecord first = reader.loadSlide(1), second = reader.loadSlide(2), third = reader.loadSlide(3);
    ASSERT_EQ(first.shapes.size(), 2u);
    // The footer comes before the slide's own shape, and its asterisk has become the common text.
    EXPECT_EQ(first.shapes[0].text->plainText(), u"of all");
    // The shape has no fill itself; it names shape 5 of the master and gets its colour.
    EXPECT_EQ(first.shapes[1].fill.color, 0x00C000u);
    // One footer, not two: its own takes the place of that of the master.
    ASSERT_EQ(second.shapes.size(), 1u);
    EXPECT_EQ(second.shapes[0].text->plainText(), u"own");
    EXPECT_FALSE(second.background);
    // The key stands for the master together with the colours it is seen in. Slides 1 and 2 share
    // one master, but their keys give a white and a red background.
    EXPECT_EQ(reader.loadMaster(first.masterKey).background->color, 0xFFFFFFu);
    EXPECT_EQ(reader.loadMaster(second.masterKey).background->color, 0x0000FFu);
    EXPECT_EQ(reader.loadMaster(second.masterKey).shapes[0].fill.color, 0xFF00FFu);
    EXPECT_TRUE(third.shapes.empty() && !third.showsMasterShapes);
    // This background belongs to the slide itself, in the colour of its own scheme.
    EXPECT_EQ(third.background->color, 0x00FFFFu);
}

TEST(PptSlides, TextWithoutABoxHasTheShadowThatIsSeen) {
    // 0x10000 is 1 with 16 bits after the point. The shadow is switched on in both passes; with an
    // opacity of 0 it cannot be seen and must not count.
    for (const uint32_t opacity : {0x10000u, 0u}) {
        Properties looks = kBare;
        looks.push_back({Property::shadowOpacity, opacity});
        looks.push_back({Property::shadowBooleans, 0x20002});
        Deck deck;
        deck.slides = {{Shape{.id = 10, .properties = looks, .text = Text(kOtherText, u"a")}}};
        EXPECT_EQ(Read(deck).shapes.at(0).hasTextShadow(), opacity != 0);
    }
}

TEST(PptSlides, RowsThatAreMuchLowerThanTheirTextsGrowAndTheirBordersMoveAlong) {
    const auto cell = [](uint32_t id, const VxRect& box, std::u16string_view text) -> Bytes {
        return Shape{.id = id, .box = box, .text = Text(kOtherText, text), .flags = Art::kChild};
    };
    const auto tableOf = [&](int rowHeight) {
        const int all = 2 * rowHeight;
        const VxRect box(0, 100, 2300, 100 + all);
        // Cells 11 and 12 stand one above the other, 13 spans both rows beside them, and 14 is a
        // line without height between the first two.
        Deck deck;
        deck.slides = {
            {Group({.id = 10, .box = box, .properties = {{Property::tableProperties, 1}}, .memberSpace = box},
                   cell(11, {0, 100, 1150, 100 + rowHeight}, u"a") +
                       cell(12, {0, 100 + rowHeight, 1150, 100 + all}, u"b") +
                       cell(13, {1150, 100, 2300, 100 + all}, u"c") +
                       Bytes(Shape{.id = 14,
                                   .box = {0, 100 + rowHeight, 1150, 100 + rowHeight},
                                   .type = SlideShape::kLine,
                                   .flags = Art::kChild}))}};
        return Read(deck).shapes.at(0);
    };
    constexpr int kLine = 24 * 24 + 144;  // of 24 points, and its insets
    // Rows of one unit are far too low for a line of text and grow to 720 twips. Rows of 575 units
    // are 1440 twips high already and stay.
    const SlideShape low = tableOf(1), high = tableOf(575);
    // The table begins at 100 units, about 250 twips. The first row ends at 970, where the second
    // begins and the line has to follow, and the second ends at 1690, as do the spanning cell and
    // the table.
    EXPECT_EQ(low.members.at(0).pose.rect(), VxRect(0, 250, 2880, 250 + kLine));
    EXPECT_EQ(low.members.at(1).pose.rect(), VxRect(0, 250 + kLine, 2880, 250 + 2 * kLine));
    EXPECT_EQ(low.members.at(2).pose.rect(), VxRect(2880, 250, 5760, 250 + 2 * kLine));
    EXPECT_EQ(low.members.at(3).pose.rect().top, 250 + kLine);
    EXPECT_EQ(low.pose.rect().bottom, 250 + 2 * kLine);
    EXPECT_EQ(high.members.at(1).pose.rect().top, 250 + 1440);
}

TEST(PptSlides, AnArcThatGivesOnlyItsVerticesIsStillRound) {
    // From the top clockwise to the left, twice, and the centre.
    const Bytes curve = U16({0, 0, 1000, 1000, 500, 0, 0, 500});
    // The head gives 9 points of 4 bytes each: twice the 4 of the curve and the centre. No
    // commands are given, so they have to be found from the type.
    const Bytes vertices = U16({9, 9, 4}) + curve + curve + U16({500, 500});
    art::CShapePropTable table;
    table.addComplex(Property::pVertices, AsBytes(vertices));
    SlideShape arc{.type = 19};
    convertShapeProperties(table, PptReader(Deck().streams().file()).document(), arc);
    EXPECT_EQ(std::get<std::shared_ptr<const CustomGeometry>>(arc.geometry)->segments.at(0).command,
              PathSegment::clockwiseByPoints);
}

// As some programs write presets: without a frame, with a line for each arc, which needs two points, and with
// numbers that are cut to 16 bits.
TEST(PptSlides, AnOutlineWithGarbledPointsIsABox) {
    const auto typeOf = [](const Bytes& vertices, const Bytes& segments, const Bytes& guides = {}) {
        art::CShapePropTable table;
        // A right and bottom edge of 0 leave no frame to scale the points by.
        for (const Property side : {Property::geoRight, Property::geoBottom}) table.addProperty(side, 0);
        table.addComplex(Property::pVertices, AsBytes(vertices));
        table.addComplex(Property::pSegmentInfo, AsBytes(segments));
        if (!guides.empty()) table.addComplex(Property::pGuides, AsBytes(guides));
        SlideShape shape{.type = 0xFFF};
        convertShapeProperties(table, PptReader(Deck().streams().file()).document(), shape);
        return shape.drawnType();
    };
    const Bytes circle =
        U16({9, 9, 4}) + U16({0, 50, 50, 50, 180, 90, 50, 50, 270, 90, 50, 50, 0, 90, 50, 50, 90, 90});
    // One point to start and four lines use 5 of the 9 points. The points left over show that the
    // commands do not fit them. With 8 lines below all 9 are used, and the outline is taken as it
    // is.
    EXPECT_EQ(typeOf(circle, U16({4, 4, 2, 0x4000, 4, 0x6001, 0x8000})), SlideShape::kRectangle);
    EXPECT_EQ(typeOf(circle, U16({4, 4, 2, 0x4000, 8, 0x6001, 0x8000})), SlideShape::kFreeform);

    // The one formula holds a number at the limit of 16 bits.
    const Bytes lines = U16({4, 4, 2, 0x4000, 2, 0x6001, 0x8000}), cut = U16({1, 1, 8, 0, 0x7FFF, 0, 0});
    const auto triangleFrom = [](int64_t left) { return U16({3, 3, 8}) + U32({left, 90, 50, 0, 90, 90}); };
    // A coordinate with the top bit set is not a number but refers to a formula, here the first.
    // The triangle from 0 does not use the cut formula and keeps its outline; the other depends on
    // it and becomes a box.
    constexpr int64_t kFirstFormula = 0x80000000;
    EXPECT_EQ(typeOf(triangleFrom(0), lines, cut), SlideShape::kFreeform);
    EXPECT_EQ(typeOf(triangleFrom(kFirstFormula), lines, cut), SlideShape::kRectangle);
}

TEST(PptSlides, AnArcFillsItsFrame) {
    SlideShape arc{.type = 19};
    convertShapeProperties({}, PptReader(Deck().streams().file()).document(), arc);
    const ShapeOutline outline =
        std::get<std::shared_ptr<const CustomGeometry>>(arc.geometry)->outline(1000, 500, {});
    // The arc begins at the upper left corner and ends at the lower right, so this quarter alone
    // fills the 1000 by 500, not the full ellipse it is cut from.
    EXPECT_NEAR(outline.paths.at(0).points.front().x, 0, 1);
    EXPECT_NEAR(outline.paths.at(0).points.front().y, 0, 1);
    EXPECT_NEAR(outline.paths.at(0).points.back().x, 1000, 1);
    EXPECT_NEAR(outline.paths.at(0).points.back().y, 500, 1);
}

TEST(PptSlides, ALinkOfAGroupHoldsForAllOfItsBox) {
    const SlideShape group{.role = SlideShape::Role::group,
                           .pose = ShapePose::fromDrawingMl(100, 200, 3000, 4000),
                           .hyperlink = u"http://group",
                           .members = {{.pose = ShapePose::fromDrawingMl(100, 200, 500, 500),
                                        .fill = PlainBackground(),
                                        .hyperlink = u"http://member"}}};
    MemoObject document;
    const auto page = BuildSlideDisplayList({.shapes = {group}}, {.size = {14400, 10800}}, document);
    std::vector<std::u16string> links;
    for (const auto& item : page->m_Items) {
        const MemoShape* shape = item->as<MemoShape>();
        // The link is an index into the strings of the document; a negative one means none.
        if (shape && shape->m_nLink >= 0)
            links.emplace_back(document.m_Strings.at(shape->m_nLink).m_Text.view());
    }
    // The area of the member comes before that of the group, and the group has one although it
    // draws nothing itself.
    EXPECT_EQ(links, (std::vector<std::u16string>{u"http://member", u"http://group"}));
}

TEST(PptSlides, BracketsOfVerticalJapaneseTextAreTurned) {
    const ShapeTextFormat text{.paragraphs = {{.runs = {{u"「縦」ー、"}}}},
                               .flow = ShapeTextFormat::Flow::eastAsian};
    const SlideShape box{.pose = ShapePose::fromDrawingMl(100, 200, 3000, 4000), .text = text};
    MemoObject document;
    const auto page = BuildSlideDisplayList({.shapes = {box}}, {.size = {14400, 10800}}, document);
    std::vector<int32_t> angles, places;
    for (const auto& item : page->m_Items) {
        const MemoTextBlock* letter = item->as<MemoTextBlock>();
        if (!letter) continue;
        angles.push_back(letter->m_Layout.angle);
        places.push_back(letter->m_Rect.x);
    }
    // Both brackets and the long-vowel sign are turned by 90 degrees, while the ideograph and the
    // comma stand upright. There is one block for each letter.
    EXPECT_EQ(angles, (std::vector{90, 0, 90, 90, 0}));
    EXPECT_GT(places[4], places[1]);  // the comma is at the right of its cell
}

TEST(PptSlides, WordsBesideAFormulaAreFoundOnThePictureThatShowsThem) {
    const VxRect box(100, 200, 3100, 4200);
    const SlideShape shape{.pose = ShapePose::fromDrawingMl(100, 200, 3000, 4000),
                           .text = ShapeTextFormat{.paragraphs = {{.runs = {{u"solve x=2"}}}}},
                           .textPicture = SlidePicture()};
    MemoObject document;
    const auto page = BuildSlideDisplayList({.shapes = {shape}}, {.size = {14400, 10800}}, document);
    const auto block = std::ranges::find_if(
        page->m_Items, [](const auto& item) { return item->template as<MemoTextBlock>() != nullptr; });
    ASSERT_NE(block, page->m_Items.end());
    // The picture already shows the words, so the block is laid over it for finding them.
    EXPECT_TRUE((*block)->m_bIsOverlay);
    const MemoParagraph& words = (*block)->as<MemoTextBlock>()->m_Paragraphs.at(0);
    EXPECT_EQ(words.m_Text, u"solve x=2");
    // One rectangle for each character, or a hit could not be placed.
    ASSERT_EQ(words.m_CharRects.size(), words.m_Text.size());
    // Only the centre has to lie in the box, so a letter may reach over its edge.
    for (const VxRect& letter : words.m_CharRects)
        EXPECT_TRUE(box.contains({letter.center(), letter.center()}));
}

TEST(PptSlides, TheFillOfAPictureShowsThroughItsClearParts) {
    SlideShape picture{.pose = ShapePose::fromDrawingMl(100, 200, 3000, 4000),
                       .type = SlideShape::kRectangle,
                       .fill = {{.type = ShapeFill::Type::solid, .color = 0x0000FF}},
                       .picture = SlidePicture()};
    MemoObject document;
    const auto page = BuildSlideDisplayList({.shapes = {picture}}, {.size = {14400, 10800}}, document);
    // A plain rectangle needs no second item: the picture's own shape carries the fill.
    const MemoShape* shape = page->m_Items.back()->as<MemoShape>();
    ASSERT_TRUE(shape);
    EXPECT_EQ(shape->m_pLook->geometry.type(), kPictureFrameType);
    EXPECT_EQ(shape->m_pLook->fill.color, 0x0000FF);

    picture.type = 3;  // cut to an ellipse
    const auto cut = BuildSlideDisplayList({.shapes = {picture}}, {.size = {14400, 10800}}, document);
    // Keeps the index below from wrapping, since the size is unsigned.
    ASSERT_GE(cut->m_Items.size(), 2u);
    // Once the picture is cut, the fill is a shape of its own with the same outline. It comes
    // right before the picture in the list and so is drawn under it.
    const MemoShape* behind = cut->m_Items[cut->m_Items.size() - 2]->as<MemoShape>();
    ASSERT_TRUE(behind);
    EXPECT_EQ(behind->m_pLook->geometry.type(), 3);
    EXPECT_EQ(behind->m_pLook->fill.type, ShapeFill::Type::solid);
}

TEST(PptSlides, MembersOfTurnedAndMirroredGroupsComeToTheirPlaces) {
    // A group of two inches by one, on its side: the file has the box that it covers there.
    const Shape outer{.id = 10,
                      .box = {0, 0, 575, 1150},
                      .properties = {{Property::rotation, 90 << 16}},
                      .memberSpace = VxRect(100, 100, 300, 200)};
    const Shape inner{.id = 11,
                      .box = {100, 100, 200, 200},
                      .flags = Art::kChild | Art::kFlipH,
                      .memberSpace = VxRect(0, 0, 10, 10)};
    // Without its turn the outer group is 2880 by 1440 twips around (720, 1440), so it begins at x
    // = -720. The inner group is its left half, up to 720. The shape is the left half of that, but
    // the mirroring puts it on the right, from 0 to 720, with its centre at (360, 1440). A quarter
    // turn clockwise about (720, 1440) takes this centre to (720, 1080).
    Deck deck;
    deck.slides = {{Group(outer, Group(inner, Shape{.id = 12, .box = {0, 0, 5, 10}, .flags = Art::kChild}))}};

    const ShapePose pose = Read(deck).shapes.at(0).members.at(0).members.at(0).pose;
    // The second quarter of the group from its left, which is its top now.
    EXPECT_NEAR(pose.x, 720, 2);
    // x and y are the centre of the shape; width and height are those before the turn.
    EXPECT_NEAR(pose.y, 1080, 2);
    EXPECT_NEAR(pose.width, 720, 2);
    EXPECT_NEAR(pose.height, 1440, 2);
    // Mirroring reverses the direction of a turn, so the 90 degrees of the group become 270 for a
    // shape that is flipped.
    EXPECT_EQ(std::tuple(pose.degrees, pose.flipH, pose.flipV), std::tuple(270, true, false));
}

}  // namespace
}  // namespace kx::ppt
