// Files that are cut short, or that claim more memory than there is.

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <zlib.h>

#include "engine/common/errors.h"
#include "engine/pdf4/items/picture_item.h"
#include "tests/pdf4/open_pdf.h"

namespace kx::pdf {
namespace {

using namespace std::string_literals;

// Reads all pages, which count from 1, and joins their text. DamagedData gives "refused" wherever
// it is thrown, on opening as well as while a page is read; any other exception gets through and
// fails the test.
std::string TextOfFile(const std::string& bytes) {
    try {
        OpenPdf pdf(bytes);
        std::u32string text;
        for (int32_t page = 1; page <= pdf.view.getPageCount(); ++page)
            text += pdf.renderer.getPageText(page);
        return EncodeUtf8(text);
    } catch (const DamagedData&) {
        return "refused";
    }
}

// The cuts remove more and more: first the table of objects, then the third page from the middle
// of its content on, and at last all text. In withoutCatalog, objects 1 and 2 are missing as well,
// so the pages must be found without a page tree.
TEST(PdfDamage, AFileThatIsCutShortShowsThePagesThatAreLeft) {
    const std::string whole = PdfOf({{Text(9, 9, "one")}, {Text(9, 9, "two")}, {Text(9, 9, "three")}});
    std::string withoutCatalog = whole;
    withoutCatalog.replace(whole.find("1 0 obj"), whole.find("3 0 obj") - whole.find("1 0 obj"), "");
    EXPECT_EQ(TextOfFile(whole.substr(0, whole.find("xref"))), "one\ntwo\nthree\n");
    EXPECT_EQ(TextOfFile(whole.substr(0, whole.find("three"))), "one\ntwo\n");
    EXPECT_EQ(TextOfFile(withoutCatalog.substr(0, withoutCatalog.find("three"))), "one\ntwo\n");
    EXPECT_EQ(TextOfFile(whole.substr(0, whole.find("one"))), "refused");
    // The pages are as complete as in the first case, but the start of an encryption dictionary
    // follows, and that is enough to refuse the file.
    EXPECT_EQ(TextOfFile(whole.substr(0, whole.find("xref")) + "20 0 obj <</Filter/Standard/V 4"), "refused");
}

// Object 99 does not exist, and a reference to a missing object counts as null in PDF. The text
// must still be read, whether the font, the font dictionary or all resources are lost.
TEST(PdfDamage, TextWhoseFontIsMissingIsShownInAnother) {
    const TestPage page{.content = Text(9, 50, "one") + Text(9, 9, "two", "/Lost 10"),
                        .fonts = "/Lost 99 0 R"};
    const std::string whole = PdfOf({page});
    EXPECT_EQ(TextOfFile(whole), "one\ntwo\n");
    for (const char* const missing : {"/Font", "/Resources"}) {
        std::string file = whole;
        // Makes the first such entry in the file refer to the missing object, so the font can't
        // even be looked up by its name.
        file.insert(file.find(missing), std::string(missing) + " 99 0 R /Unread");
        EXPECT_EQ(TextOfFile(file), "one\ntwo\n") << missing;
    }
    // Here the pages have no resources of their own and inherit them from the page tree, where the
    // font dictionary is missing too.
    std::string shared = PdfOf({{Text(9, 9, "one", "/A 9")}, {Text(9, 9, "two", "/B 9")}});
    for (size_t at = 0; (at = shared.find("/Resources", at)) != shared.npos;)
        shared.replace(at, 10, "/Unread   ");
    shared.insert(shared.find("/Kids"), "/Resources <</Font 99 0 R>> ");
    EXPECT_EQ(TextOfFile(shared), "one\ntwo\n");

    EXPECT_EQ(TextOfFile(PdfOf({{.content = Text(9, 9, "null", "/Null 9"), .fonts = "/Null null"}})),
              "null\n");
}

// Text inside forms, nested forms and annotations looks up its font in the resources of its own
// stream, so each level is given a loss of its own: a font, the font dictionary or all resources.
TEST(PdfDamage, FormsAndAnnotationsHaveTextWithoutTheirFonts) {
    PdfBuilder file;
    const auto form = [&](const std::string& content, const std::string& resources) {
        return file.addStream("/Type /XObject /Subtype /Form /BBox [0 0 200 200] /Resources " + resources,
                              content);
    };
    const std::string inner = form(Text(9, 9, "inner", "/Lost 10"), "<</Font <</Lost 99 0 R>>>>");
    const std::string outer = form(Text(9, 30, "outer", "/Gone 10") + "/Form Do",
                                   "<</Font <</Gone 98 0 R>> /XObject <</Form " + inner + ">>>>");
    const std::string noFonts = form(Text(9, 50, "no fonts", "/A 10"), "<</Font 97 0 R>>");
    const std::string nothing = form(Text(9, 70, "nothing", "/B 10"), "96 0 R");
    const std::string note = form(Text(9, 90, "note", "/C 10"), "<</Font <</C 95 0 R>>>>");
    // The form without resources is shown on two pages, since the second use must give the same
    // text as the first.
    for (const std::string& shown : {outer, noFonts, nothing, nothing})
        file.addPage({.content = "/Form Do", .resources = "/XObject <</Form " + shown + ">>"});
    // The mark of a button is a character of ZapfDingbats, in which the code of "4" is a check
    // mark. With its font lost, it must still be read as ✔ and not as a digit.
    const std::string mark = form(Text(9, 9, "4", "/D 10"), "<</Font <</D 94 0 R>>>>"),
                      annotation = "<</Type /Annot /Rect [0 0 200 200] /Subtype ";
    // The appearance of the button is a dictionary of states, from which /AS picks /On; the stamp
    // has its stream directly in /N.
    file.addPage({.entries = "/Annots [" + annotation + "/Stamp /AP <</N " + note + ">>>>" + annotation +
                             "/Widget /FT /Btn /AS /On /AP <</N <</On " + mark + ">>>>>>]"});
    EXPECT_EQ(TextOfFile(file.bytes()), "outer\ninner\nno fonts\nnothing\nnothing\nnote\n✔\n");
}

// The letters reach the page indirectly: on page 1 as the tile of a pattern, on page 2 as a mask
// that lets a black rectangle through only where they are. If they were dropped, no black would be
// left on either page.
TEST(PdfDamage, PatternsAndMasksHaveTextWithoutTheirFonts) {
    const std::string text = Text(9, 9, "tile", "/Lost 90"), fonts = "/Resources <</Font <</Lost 99 0 R>>>>";
    PdfBuilder file;
    const std::string tile = file.addStream(
        "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 200 200] /XStep 200 /YStep 200 " + fonts, text);
    const std::string mask = file.addStream(
        "/Subtype /Form /BBox [0 0 200 200] /Group <</S /Transparency /CS /DeviceGray>> " + fonts, text);
    file.addPage({.content = "/Pattern cs /Tile scn 0 0 200 200 re f",
                  .resources = "/Pattern <</Tile " + tile + ">>"});
    file.addPage({.content = "/Masked gs 0 0 200 200 re f",
                  .resources = "/ExtGState <</Masked <</SMask <</S /Alpha /G " + mask + ">>>>>>"});
    OpenPdf pdf(file.bytes());
    for (const int32_t page : {1, 2}) {
        const PixelBlockPtr drawn = pdf.renderer.renderPage(page, {200, 200});
        // Row 170 is 30 points above the bottom edge and 21 above the baseline, which at a size of
        // 90 goes through the letters. Black is 0.
        EXPECT_GT(std::ranges::count(std::span(drawn->row16(170), 200), 0), 9) << page;
    }
}

// The codes are glyph numbers of two bytes, without a font that could tell their letters. In the
// usual order a glyph lies 29 below its ASCII code: 0x37 is 55, and 55 + 29 = 84 is "T"; 3 + 29 =
// 32 is the blank.
TEST(PdfDamage, TextOfLostGlyphsIsReadByTheirUsualOrder) {
    constexpr const char* kDrawn = "BT /Lost 10 Tf 9 50 Td [<0037005A0052> -9 <00030055>] TJ ET";
    EXPECT_EQ(TextOfFile(PdfOf({{.content = kDrawn, .fonts = "/Lost 99 0 R"}})), "Two r\n");
}

// The font file ends after its first line, so only the name CMR10 is left to tell the encoding.
// There, code 014 (octal) is the ligature "fi", which has to be read as two letters and also
// painted.
TEST(PdfDamage, TextWhoseFontIsDamagedIsShownInAnother) {
    PdfBuilder file;
    const std::string font = file.addStream("", "%!PS-AdobeFont-1.0: CMR10");
    file.addPage({.content = Text(9, 9, "\\014lled", "/TeX 40"),
                  .fonts = "/TeX <</Type /Font /Subtype /Type1 /BaseFont /CMR10 /FontDescriptor <</Type "
                           "/FontDescriptor /FontName /CMR10 /Flags 4 /FontFile " +
                           font + ">>>>"});
    OpenPdf pdf(file.bytes());
    EXPECT_EQ(pdf.renderer.getPageText(1), U"filled\n");
    const PixelBlockPtr drawn = pdf.renderer.renderPage(1, {200, 200});
    const uint16_t* const throughTheLetters = drawn->row16(200 - 20);
    EXPECT_TRUE(std::ranges::count(throughTheLetters, throughTheLetters + 200, 0) > 0);
}

// Each fault is put into two files: one where the catalog refers to the page tree directly, and
// one with another node in between. Either way, all three pages must come out once and in order,
// also when the tree contains itself or a count is wrong or missing.
TEST(PdfDamage, AFaultyPageTreeHidesNoPage) {
    PdfBuilder builder;
    std::string pages;
    for (const char* text : {"one", "two", "three"}) pages += builder.addPage({Text(9, 9, text)});
    const std::string above = builder.add("<</Type /Pages /Kids [2 0 R] /Count 1>>"), whole = builder.bytes();
    // Pairs of what stands in the file and what replaces it. The empty pair leaves the file as it
    // is, which shows that both are readable to begin with. Most replacements change the length,
    // so the places in the table of objects are wrong as well.
    const std::pair<std::string, std::string> faults[] = {
        {"", ""},
        {"/Count 3", "/Count 1"},
        {"/Count 3", "/Count 9"},
        {"/Count 3", "        "},
        {"/Kids [", "/Kids [null "},
        {"/Kids [", "/Kids [<</Type /Page /MediaBox [0 0 9 9]>> "},
        {"/Kids [", "/Kids [2 0 R "},
        {"/Count 3 /Kids [", "/Count -1 /Kids 1 ["},
        {"/Type /Page /Parent", "/Annots (none) /Parent"},
        {"2 0 obj\n", "2 0 obj null endobj "},
    };
    const auto expectAll = [](std::string file, const std::string& sound, const std::string& faulty) {
        file.replace(file.find(sound), sound.size(), faulty);
        EXPECT_EQ(TextOfFile(file), "one\ntwo\nthree\n") << faulty;
    };
    std::string nested = whole;
    // Object 2 stays in the file but is now the only child of the added node.
    nested.replace(nested.find("/Pages 2 0 R"), std::string_view("/Pages 2 0 R").size(), "/Pages " + above);
    for (const auto& [sound, faulty] : faults) {
        expectAll(whole, sound, faulty);
        expectAll(nested, sound, faulty);
    }
    expectAll(whole, "/Pages 2 0 R", "/Pages <</Kids [" + pages + "]>>");
    // The entry after the catalog's, that of object 2, is marked as free although the object is
    // still there.
    std::string freed = whole;
    const size_t catalog = freed.find(" 00000 n");
    freed.replace(freed.find(" 00000 n", catalog + 1), 8, " 00001 f");
    expectAll(freed, "", "");
    // Now both nodes are null and nothing lists the pages any more; they can only be found among
    // the objects themselves.
    nested.replace(nested.find("2 0 obj\n"), 8, "2 0 obj null endobj ");
    expectAll(nested, std::to_string(std::stoi(above)) + " 0 obj\n",
              std::to_string(std::stoi(above)) + " 0 obj null endobj ");
}

// Each page has a parent node of its own. The one above "two" is null and so is the root, but the
// page must still come between its neighbours and not after them.
TEST(PdfDamage, PagesBelowLostNodesKeepTheirPlace) {
    PdfBuilder file;
    for (const char* text : {"one", "two", "three"}) {
        const std::string content = file.addStream("", Text(9, 9, text, "/Lost 9"));
        // The parent is added right after the page, so its number is one beyond the page's own.
        // Adding anything in between would break the reference.
        const std::string page = file.add("<</Type /Page /MediaBox [0 0 99 99] /Parent " + file.next(1) +
                                          "/Contents " + content + ">>");
        const bool isLost = text == std::string("two");
        file.add(isLost ? "null" : "<</Type /Pages /Parent 2 0 R /Count 1 /Kids [" + page + "]>>");
    }
    std::string bytes = file.bytes();
    bytes.replace(bytes.find("2 0 obj\n"), 8, "2 0 obj null endobj ");
    EXPECT_EQ(TextOfFile(bytes), "one\ntwo\nthree\n");
}

// The file is cut before its table, so the two pages, objects 90 and 91, can only be found by
// looking into the object streams, both plain and compressed.
TEST(PdfDamage, ObjectsInStreamsAreFoundWithoutTheirTable) {
    PdfBuilder file;
    const std::string font = file.add("<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>");
    const auto page = [&](const std::string& text) {
        return "<</Type /Page /MediaBox [0 0 99 99] /Contents " + file.addStream("", Text(9, 9, text)) +
               "/Resources <</Font <</Sans " + font + ">>>>>>";
    };
    // The header lists each object's number and its place, counted from /First. The second object
    // begins after the first and a blank, hence the size plus 1.
    const std::string first = page("one"), objects = first + " " + page("two"),
                      header = "90 0 91 " + std::to_string(first.size() + 1) + " ";
    const std::string data = header + objects,
                      entries = "/Type /ObjStm /N 2 /First " + std::to_string(header.size());
    std::string deflated(compressBound(data.size()), 0);
    // Goes in as the room there is and comes back as the size used, to which the string is cut
    // below.
    uLongf size = deflated.size();
    compress(reinterpret_cast<Bytef*>(deflated.data()), &size, BytesOf(data).data(), data.size());
    // Copied before either stream is added, so each file gets only one of the two.
    PdfBuilder plain = file;
    plain.addStream(entries, data);
    file.addStream(entries + " /Filter /FlateDecode", deflated.substr(0, size));
    for (PdfBuilder* each : {&plain, &file}) {
        const std::string whole = each->bytes();
        EXPECT_EQ(TextOfFile(whole.substr(0, whole.find("xref"))), "one\ntwo\n");
    }
}

// The sanitizers keep what was freed.
void ExpectLittleMemoryWasTaken() {
#ifndef KX_SANITIZE
    // The peak of the whole process, which never goes down, so it includes the tests that ran
    // before. Linux counts it in kilobytes, and 400 << 10 of them are 400 MiB.
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    EXPECT_LT(usage.ru_maxrss, 400 << 10) << "kilobytes";
#endif
}

// Four ways to claim millions of objects: a table without its entries, a table stream without
// data, a huge object number and a huge /Size. Room must be made for what is there, not for what
// is claimed.
TEST(PdfDamage, AnAbsurdNumberOfObjectsIsNotBelieved) {
    const std::string whole = PdfOf({{Text(9, 9, "one")}}), body = whole.substr(0, whole.find("xref"));
    // The appended table begins where the body ends, so the size of the body is its place.
    const std::string end = "\nstartxref\n" + std::to_string(body.size()) + "\n%%EOF\n";
    const std::string trailer = "trailer\n<</Root 1 0 R>>";
    EXPECT_EQ(TextOfFile(body + "xref\n0 1\n0000000000 65535 f \n1 30000000\n" + trailer + end), "one\n");
    EXPECT_EQ(
        TextOfFile(body + "9 0 obj <</Type /XRef /Size 30000000 /W [1 1 1] /Length 0>> stream\nendstream" +
                   end),
        "one\n");
    // Without a table the objects are searched for, and one with such a number makes the file be
    // refused instead of being skipped.
    EXPECT_EQ(TextOfFile(body + "30000000 0 obj 1 endobj\n" + trailer), "refused");
    std::string oversized = whole;
    // The digits go in front of the true size, so 7, for example, would become 30000007.
    EXPECT_EQ(TextOfFile(oversized.insert(whole.find("/Size ") + 6, "3000000")), "one\n");
    ExpectLittleMemoryWasTaken();
}

// A few kilobytes that two filters make into half a gigabyte.
std::string Bomb(PdfBuilder& file, const std::string& entries, char byte) {
    std::string runs;
    // In RunLengthDecode a length byte n above 128 repeats the next byte 257 - n times. 0x81 is
    // 129, so each pair becomes 128 bytes, and four million pairs become 512 million.
    for (int i = 0; i < 4'000'000; ++i) runs += {'\x81', byte};
    std::string deflated(compressBound(runs.size()), 0);
    uLongf size = deflated.size();
    compress(reinterpret_cast<Bytef*>(deflated.data()), &size, BytesOf(runs).data(), runs.size());
    return file.addStream(entries + "/Filter [/FlateDecode /RunLengthDecode]", deflated.substr(0, size));
}

// The file with one more object, which lies in the stream that was added last (ISO 32000-1 7.5.7 and 7.5.8).
std::string WithObjectInLastStream(const std::string& file) {
    // The old table is dropped. The new one starts with six zero bytes, the entry of object 0,
    // which is free.
    std::string body = file.substr(0, file.rfind("xref\n0 ")), entries(6, 0);
    const auto add = [&](char kind, size_t place) {
        entries += kind;
        // Four bytes, the highest first, as /W [1 4 1] says: 300 is written as 0, 0, 1, 44.
        for (int shift = 24; shift >= 0; shift -= 8) entries += static_cast<char>(place >> shift);
        entries += '\0';
    };
    size_t count = 1, place = 0;
    // Stops at the first number that isn't found, so the objects must be numbered from 1 without a
    // gap. The search includes the line break before the number, because "2 0 obj" is also part of
    // "12 0 obj"; the place therefore is one further on.
    for (; (place = body.find("\n" + std::to_string(count) + " 0 obj")) != body.npos; ++count)
        add(1, place + 1);
    // Kind 2 is an object inside a stream: the place is the number of that stream, here the last
    // one added, and the final 0 is the index in it.
    add(2, count - 1);
    // The table itself takes the next number after the new object, which is also the count of its
    // entries, those from 0 to count.
    const std::string size = std::to_string(count + 1), end = std::to_string(body.size());
    return body + size + " 0 obj <</Type /XRef /W [1 4 1] /Root 1 0 R /Size " + size + " /Length " +
           std::to_string(entries.size()) + ">> stream\n" + entries + "\nendstream endobj\nstartxref\n" +
           end + "\n%%EOF\n";
}

// The two files differ only in the size of their stream. The first shows that such a file can be
// read at all, so the second must be refused for its size.
TEST(PdfDamage, AnOversizedStreamOfObjectsIsNotRead) {
    PdfBuilder sound, bomb;
    for (PdfBuilder* file : {&sound, &bomb}) file->addPage({Text(9, 9, "one")});
    sound.addStream("/Type /ObjStm /N 1 /First 5", "9 0  true");
    Bomb(bomb, "/Type /ObjStm /N 1 /First 5", ' ');
    EXPECT_EQ(TextOfFile(WithObjectInLastStream(sound.bytes())), "one\n");
    EXPECT_EQ(TextOfFile(WithObjectInLastStream(bomb.bytes())), "refused");
}

// The dictionary promises 9 by 9 pixels, so whatever is too large about these pictures must come
// from their data.
TestPage WithImage(PdfBuilder& file, const std::string& filter, const std::string& data) {
    const std::string entries =
        "/Subtype /Image /Width 9 /Height 9 /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter ";
    return {"q 50 0 0 50 0 0 cm /I Do Q ", "/XObject <</I " + file.addStream(entries + filter, data) + ">>"};
}

// Each case puts something different on a page that is too large to be loaded: a font, a mesh, the
// function of a colour space, or a picture. Only that thing may be missing; the rest of the page
// has to be drawn, and without taking the memory.
TEST(PdfDamage, WhatIsTooLargeForTheCoreIsLeftOutOfItsPage) {
    const std::function<TestPage(PdfBuilder&)> cases[] = {
        [](PdfBuilder& file) {
            const std::string descriptor =
                "/FontDescriptor <</Flags 32 /FontFile " + Bomb(file, "", 0) + ">>";
            return TestPage{.content = Text(9, 9, "x", "/Own 9"),
                            .fonts = "/Own <</Subtype /Type1 /BaseFont /Own " + descriptor + ">>"};
        },
        [](PdfBuilder& file) {
            // A vertex takes only 2 + 1 + 1 + 1 bits, so there is room for hundreds of millions of
            // them.
            const std::string mesh =
                "/ShadingType 4 /ColorSpace /DeviceGray /BitsPerCoordinate 1 /BitsPerComponent 1 "
                "/BitsPerFlag 2 "
                "/Decode [0 1 0 1 0 1]";
            return TestPage{"/S sh ", "/Shading <</S " + Bomb(file, mesh, 0) + ">>"};
        },
        [](PdfBuilder& file) {
            // The stream is empty; the 200 million samples are only claimed.
            const std::string function = file.addStream(
                "/FunctionType 0 /Domain [0 1] /Range [0 1] /Size [200000000] /BitsPerSample 1", "");
            return TestPage{"/C cs ", "/ColorSpace <</C [/Separation /Ink /DeviceGray " + function + "]>>"};
        },
        [](PdfBuilder& file) {
            return WithImage(file, "/DCTDecode",
                             "\xFF\xD8\xFF\xFE\0\4\xFF\xDA\xFF\xC2\0\x11\x08\xEA\x60\xEA\x60\3"s);
        },
        [](PdfBuilder& file) {
            const std::string size = "\0\0\xEA\x60\0\0\xEA\x60\0\0\0\0\0\0\0\0"s;
            return WithImage(file, "/JPXDecode", "\xFF\x4F\xFF\x51\0\x29\0\0"s + size + size + "\0\1\7\1\1"s);
        },
        [](PdfBuilder& file) {
            const std::string header = "\0\0\0\0\x30\0\1\0\0\0\x13"s, size = "\0\1\xC0\0"s;
            return WithImage(file, "/JBIG2Decode", header + size + size + std::string(11, 0));
        },
        [](PdfBuilder& file) {
            // An inline picture inside a form: it is part of the operators and has no object of
            // its own that could be checked beforehand.
            const std::string image =
                "BI /W 9 /H 9 /CS /RGB /BPC 8 /F /DCT ID "
                "\xFF\xD8\xFF\xC2\0\x11\x08\xEA\x60\xEA\x60\3 EI"s;
            const std::string form = file.addStream("/Subtype /Form /BBox [0 0 99 99]", image);
            return TestPage{"/F Do ", "/XObject <</F " + form + ">>"};
        },
    };
    for (int number = 0; const auto& make : cases) {
        PdfBuilder file;
        TestPage page = make(file);
        // Comes after the faulty part, so it shows whether the page went on. The rectangle covers
        // the upper right quarter, and at half size the point (150, 150) is column 75 in row 25.
        page.content += "1 0 0 rg 100 100 100 100 re f";
        file.addPage(page);
        OpenPdf pdf(file.bytes());
        const auto recorded = pdf.renderer.recordPage(1);
        EXPECT_TRUE(std::ranges::none_of(recorded->items, [](const auto& item) {
            return item->template as<PdfPictureItem>();
        })) << number;
        EXPECT_EQ(pdf.renderer.renderPage(1, {100, 100})->row16(25)[75], RgbToRgb565(255, 0, 0)) << number++;
    }
    ExpectLittleMemoryWasTaken();
}

// A fax picture that calls itself a form is both drawn as one and listed among the page's
// contents. Unpacked, it would have 3.6 billion pixels, so it must not be decoded in search of
// operators.
TEST(PdfDamage, APictureIsNotReadAsOperators) {
    PdfBuilder file;
    const std::string picture = file.addStream(
        "/Subtype /Form /Filter /CCITTFaxDecode /DecodeParms <</K -1 /Columns 60000 /Rows 60000>>", "");
    file.addPage({.content = "/P Do " + Text(9, 9, "one"), .resources = "/XObject <</P " + picture + ">>"});
    std::string bytes = file.bytes();
    const size_t contents = bytes.find("/Contents ") + 10, end = bytes.find('R', contents) + 1;
    // The later place is changed first, so that the earlier one is still right.
    bytes.insert(end, "]").insert(contents, "[" + picture);
    const std::clock_t start = std::clock();
    EXPECT_EQ(TextOfFile(bytes), "one\n");
    EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC);
}

// Both strings are UTF-16 and end after half a character. That byte is dropped and the rest is
// shown. Neither annotation has an appearance, so its text has to be laid out from /DA. The second
// round adds the form and its font.
TEST(PdfDamage, HalfACharacterDoesNotKeepATextFromBeingLaidOut) {
    PdfBuilder file;
    const std::string field = file.add(
        "<</Subtype /Widget /FT /Tx /Ff 4096 /T (x) /Rect [9 9 99 50] /DA (/Sans 12 Tf) /V "
        "<FEFF006F006E00>>>");
    const std::string freeText = file.add(
        "<</Subtype /FreeText /Rect [9 60 99 99] /DA (/Sans 12 Tf) /Contents <FEFF006F006E006500>>>");
    file.addPage({.entries = "/Annots [" + freeText + field + "]"});
    EXPECT_EQ(TextOfFile(file.bytes()), "one\non\n") << "a field without a form";
    file.catalogEntries = "/AcroForm <</Fields [" + field + "] /DR <</Font <</Sans " +
                          file.add("<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>") + ">>>>>>";
    EXPECT_EQ(TextOfFile(file.bytes()), "one\non\n");
}

// One Q comes before anything was saved and two more after the only q. They do nothing.
TEST(PdfDamage, RestoringMoreStatesThanWereSavedDoesNotEndThePage) {
    EXPECT_EQ(TextOfFile(PdfOf({{"Q " + Text(9, 50, "one") + " q Q Q Q " + Text(9, 9, "two")}})),
              "one\ntwo\n");
}

// One box is empty and the other lies wholly off the page of 300 by 200. Both must be ignored in
// favour of the whole page, for its size as well as for what is drawn.
TEST(PdfDamage, ACropBoxWithoutAreaHidesNothing) {
    for (const std::string box : {"[0 0 0 0]", "[400 400 500 500]"}) {
        OpenPdf pdf(PdfOf({{"1 0 0 rg 0 0 300 200 re f", "", "/CropBox " + box, 300, 200}}));
        EXPECT_EQ(pdf.renderer.file().pageSizeInPoints(1), (PixelSize{300, 200}));
        EXPECT_EQ(pdf.renderer.renderPage(1, {30, 20})->row16(10)[15], RgbToRgb565(255, 0, 0));
    }
}

TEST(PdfDamage, APhotoWithoutItsEndMarkerIsShownWhole) {
    for (const std::string name : {"color", "progressive", "grey"}) {
        const std::string photo = ReadTestFile(KX_TEST_DATA "/image/" + name + ".jpg");
        const auto drawn = [&](const std::string& data) {
            PdfBuilder file;
            const std::string image = file.addStream(
                "/Subtype /Image /Filter /DCTDecode /Width 27 /Height 19 /BitsPerComponent 8 /ColorSpace " +
                    std::string(name == "grey" ? "/DeviceGray" : "/DeviceRGB"),
                data);
            file.addPage({"270 0 0 190 0 0 cm /I Do", "/XObject <</I " + image + ">>", "", 270, 190});
            OpenPdf pdf(file.bytes());
            return pdf.renderer.renderPage(1, {270, 190});
        };
        // The last two bytes are the end marker. Without them no pixel may differ, also in the
        // progressive file, where the data come in several passes.
        EXPECT_EQ(ShareOfDifferentPixels(*drawn(photo), *drawn(photo.substr(0, photo.size() - 2)), 0), 0)
            << name;
    }
}

// The next few tests each exhaust something else. In each, what was read before the limit is kept
// and the rest of the page is left out; the file is not refused.
TEST(PdfDamage, EndlessSavedStatesEndThePage) {
    std::string content = Text(9, 9, "before");
    for (int i = 0; i < 1'000'000; ++i) content += "q ";
    EXPECT_EQ(TextOfFile(PdfOf({{content + Text(9, 99, "after")}})), "before\n");
}

TEST(PdfDamage, EndlessOperatorsEndThePage) {
    std::string content = Text(9, 9, "before");
    for (int i = 0; i < 6'000'000; ++i) content += "n ";
    EXPECT_EQ(TextOfFile(PdfOf({{content + Text(9, 99, "after")}})), "before\n");
}

// Only 40,000 operators, far fewer than in the test above, but each fill covers the whole page.
// Counting operators would not stop this one.
TEST(PdfDamage, EndlessFillsOfTheWholePageEndIt) {
    std::string content = Text(9, 9, "before");
    for (int i = 0; i < 20'000; ++i) content += "-999 -999 9999 9999 re f ";
    EXPECT_EQ(TextOfFile(PdfOf({{content + Text(9, 99, "after")}})), "before\n");
}

// Each form shows the one below it ten times, so the single operator at the bottom would run 10^8
// times. The count must go on through nested forms, as none of them is long by itself.
TEST(PdfDamage, EndlessFormsOfFewOperatorsEndThePage) {
    constexpr int kLevels = 9;
    PdfBuilder file;
    std::string form, resources;
    for (int level = 0; level < kLevels; ++level) {
        form = file.addStream("/Type /XObject /Subtype /Form /BBox [0 0 99 99] /Resources <<" + resources + ">>",
                              level == 0 ? "n" : "/F Do /F Do /F Do /F Do /F Do /F Do /F Do /F Do /F Do /F Do");
        // Each level calls its child /F, but in resources of its own, so the name means another
        // form every time.
        resources = "/XObject <</F " + form + ">>";
    }
    file.addPage({.content = Text(9, 9, "before") + "/F Do " + Text(9, 99, "after"), .resources = resources});
    const std::clock_t start = std::clock();
    EXPECT_EQ(TextOfFile(file.bytes()), "before\n");
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 60);
}

// The state refers to the mask, whose resources refer back to the state. As the mask uses it three
// times, following the circle would triple the work with each round, so a limit on depth alone
// would come too late.
TEST(PdfDamage, AMaskThatIsMaskedByItselfEndsThePage) {
    PdfBuilder file;
    // The mask becomes the next object and the state the one after it. Nothing else may be added
    // between the two.
    const std::string state = "/ExtGState <</M " + file.next(1) + ">>", twice = "/M gs 0 0 9 9 re f ";
    const std::string mask = file.addStream(
        "/Type /XObject /Subtype /Form /BBox [0 0 99 99] /Group <</S /Transparency /CS "
        "/DeviceGray>> /Resources <<" +
            state + ">>",
        twice + twice + twice);
    file.add("<</SMask <</S /Luminosity /G " + mask + ">>>>");
    file.addPage({.content = Text(9, 9, "before") + twice, .resources = state});
    const std::clock_t start = std::clock();
    EXPECT_EQ(TextOfFile(file.bytes()), "before\n");
    OpenPdf open(file.bytes());
    // Recording has to stop in the same way and still return what it has.
    EXPECT_TRUE(open.renderer.recordPage(1));
    EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC);
}

}  // namespace
}  // namespace kx::pdf
