/*
 * Tests loading a DOCX in page steps or at once, and with damage, unusual packaging, a password or
 * an abort halfway. Most tests build the archive in memory from XML strings, open it, drive the
 * loading themselves and then check an outline, a dump or the length of the first line. Opening
 * does not read the body to its end, so the pages must be loaded before the result is compared.
 */
#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/host/step_load.h"
#include "tests/docx/outline.h"
#include "tests/function_task.h"
#include "tests/support/independent.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

// Some 25 pages with all that is kept across steps.
DocxParts Report() {
    std::string body, notes;
    for (int i = 1; i <= 150; ++i) {
        const std::string number = std::to_string(i);
        std::string words;
        for (int w = 0; w < 60; ++w) words += "word" + number + " ";
        body += P(R(words) + "<w:r><w:footnoteReference w:id='" + number + "'/></w:r>");
        notes += "<w:footnote w:id='" + number + "'>" + P("note" + number) + "</w:footnote>";
        // Contextual spacing drops the gap between neighbours of the same style, so the layout of
        // one item depends on the next, which a later step may read.
        for (int item = 0; item < 3; ++item)
            body += P("item", "<w:spacing w:after='300'/><w:contextualSpacing/>");
        if (i % 10 == 0)
            body += "<w:tbl><w:tr><w:tc>" +
                    P("<w:r><w:pict><v:rect style='width:90pt;height:30pt'><v:textbox>" + P("box" + number) +
                      "</v:textbox></v:rect></w:pict></w:r>") +
                    "</w:tc></w:tr></w:tbl>";
        // Rounds 60 and 120 each end a section, so the last 30 rounds come after the second break.
        if (i % 60 == 0) body += P("end", "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>");
    }
    return {{"document", body}, {"footnotes", notes}, {"header1", P("head")}};
}

TEST(DocxLoading, ReadingInStepsGivesTheSamePagesAsReadingAtOnce) {
    std::string atOnce;
    {
        const auto document = OpenDocx(BuildDocx(Report()));
        loadMorePages(*document, 1000);
        atOnce = DumpOf(*document);
        // Two dumps cut off at the same place would also be equal, so this makes sure that the
        // reference reaches the last footnote.
        EXPECT_NE(atOnce.find("note150"), std::string::npos);
    }
    const auto document = OpenDocx(BuildDocx(Report()));
    loadMorePages(*document, 1);
    // Proves that the first step stopped early, as word150 occurs only in the last round.
    // Otherwise the comparison below could pass on two full loads.
    EXPECT_FALSE(document->m_bFullyRead);
    EXPECT_EQ(TextOf(*document).find("word150"), std::string::npos);
    for (int32_t page = 2; !isLayoutFinished(*document); ++page) loadMorePages(*document, page);
    EXPECT_EQ(DumpOf(*document), atOnce);
}

// How many characters the first line holds once it is laid out.
int32_t FirstLineLength(const std::string& paragraph) {
    const auto document = OpenDocx(BuildDocx({{"document", paragraph}}));
    finishLoading(*document);
    return document->m_Pages.getPage(1)->getFirstLine()->getCharCount();
}

TEST(DocxLoading, ChineseFillsItsLinesWithoutSpaces) {
    std::string text = "a ";
    for (int i = 0; i < 30; ++i) text += "中文";
    // The text has 2 + 60 + 60 = 122 characters and its only space is the second one. Breaking at
    // spaces alone could end the line after 2 characters.
    EXPECT_GT(FirstLineLength(P(text + text.substr(2))), 20);
}

TEST(DocxLoading, AHangingIndentStopsATabBeforeTheOtherStops) {
    const std::string tab = "<w:r><w:tab/></w:r>";
    const std::string props =
        "<w:tabs><w:tab w:val='left' w:pos='8000'/></w:tabs><w:ind w:left='720' w:hanging='720'/>";
    // The first tab must stop at the indent of 720 twips, not at 8000, or the heading would not
    // fit. The text has 1 + 1 + 33 + 1 + 1 = 37 characters, so more than 36 means that all of it
    // is on one line.
    EXPECT_GT(FirstLineLength(P(R("1") + tab + R("A heading in the list of contents") + tab + R("7"), props)),
              36);
}

TEST(DocxLoading, HiddenTextTakesNoRoom) {
    // Hidden characters still count in the line: 2 + 500 + 2 = 504. They must add no width, or the
    // line would break before the b.
    EXPECT_GT(FirstLineLength(P(R("a ") + R(std::string(500, 'x'), "<w:vanish/>") + R(" b"))), 503);
}

TEST(DocxLoading, DamageInATableLeavesWhatStandsBeforeIt) {
    const auto cell = [](const std::string& text) { return "<w:tc>" + P(text) + "</w:tc>"; };
    const auto document = OpenDocx(
        BuildDocx({{"document", P("above") + "<w:tbl><w:tr>" + cell("a") + cell("b") + "</w:tr><w:tr>" +
                                    cell("c") + "<w:tc>" + P("d") + "<w:p><broken></w:p>"}}));
    EXPECT_THROW(finishLoading(*document), DamagedData);
    // The row that was being read when the error came is kept, with both of its cells.
    EXPECT_EQ(Outline(*document), "above|{[a|b|][c|d|]}||");
}

TEST(DocxLoading, DamageCostsOnlyWhatStandsBehindIt) {
    const TestFolder folder;
    const std::string rescued = folder / "rescued.docx";
    const auto document = OpenDocx(BuildDocx({{"document", P("sound") + "<w:p><broken></w:p>"}}));
    EXPECT_THROW(finishLoading(*document), DamagedData);
    EXPECT_EQ(Outline(*document), "sound|");
    // Saving must work after the failed load and write a sound file, since finishLoading below may
    // not throw.
    SaveAsDispatch(*document, rescued);
    const auto again = DocumentOpenByType(rescued, DocumentType::docx, "");
    finishLoading(*again);
    EXPECT_EQ(Outline(*again), "sound|");
    // Here the error must come before any loading, while damage in the body lets the file open
    // first.
    EXPECT_THROW(OpenDocx(BuildDocx({{"styles", ""}})), DamagedData);
}

// As some programs write them.
TEST(DocxLoading, PartsAreFoundByOtherNamesAndReadInOtherEncodings) {
    const auto archive = std::make_shared<CMemStream>();
    ZipWriter writer(*archive);
    const std::string links = "<Relationships><Relationship Id='a' Type='" +
                              OfficeRelationshipType("officeDocument") +
                              "' Target='/word/document.xml'/></Relationships>";
    // The entry names start with "./" but the link target with "/", and both must lead to the same
    // part. In Windows-1252 the bytes 80 and FC are € and ü. The literal is split after FC because
    // b and e would be read as further hex digits.
    for (const auto& [name, content] :
         {std::pair<std::string, std::string>("./[Content_Types].xml", "<Types/>"),
          {"./_rels/.rels", links},
          {"./word/document.xml", "<?xml version='1.0' encoding='Windows-1252'?><w:document><w:body>" +
                                      P("5 \x80 \xFC"
                                        "ber") +
                                      "</w:body></w:document>"}}) {
        CMemStream part(AsBytes(content));
        writer.add(name, part);
    }
    writer.finish();
    const auto document = OpenDocx(archive);
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    EXPECT_EQ(Outline(*document), "5 € über|");
}

TEST(DocxLoading, ADocumentCanBeClosedAtAnyYieldPoint) {
    const std::shared_ptr<CStream> archive = BuildDocx(Report());
    // Aborts after 1, 24, 47 and so on up to 392 yields, each time on a newly opened document that
    // is closed at the end of the pass.
    for (int yields = 1; yields < 400; yields += 23) {
        auto document = OpenDocx(archive);
        bool hasEnded = false;
        StartFunction(TaskSlot::pageTask,
                      [&] { hasEnded = document->m_pDocFilter->load(*document, DocumentFilter::kAllPages); });
        RunAsTask([&] {
            for (int i = 0; i < yields; ++i) YieldToNextTask();
            // The loading task holds references to document and hasEnded, so it must be ended
            // before they go out of scope.
            EXPECT_TRUE(AbortTaskSlot(TaskSlot::pageTask, TaskEnd::kReset));
        });
        EXPECT_FALSE(hasEnded);
    }
}

TEST(DocxLoading, AProtectedFileAsksForItsPassword) {
    const auto errorWith = [](const char* password) {
        try {
            const auto document =
                DocumentOpenByType(KX_TEST_DATA "/office/protected.docx", DocumentType::docx, password);
            finishLoading(*document);
            // Stands inside the try, so a password that is accepted but yields the wrong text
            // fails too.
            EXPECT_NE(TextOf(*document).find("The secret text."), std::string::npos);
            return 0;
        } catch (const EngineError& error) {
            return error.code();
        }
    };
    EXPECT_EQ(errorWith(""), kErrorPasswordNeeded);
    EXPECT_EQ(errorWith("wrong"), kErrorWrongPassword);
    EXPECT_EQ(errorWith("Sésame\u04161"), 0);
    GetDecryptionContext().setPassword("");
}

}  // namespace
}  // namespace kx
