/*
 * Opens pictures and memo files with OpenDocumentReader and checks the pages that come out, or the
 * error code when nothing can be opened. The tests write their files into a TestFolder, then open
 * them with an empty MemoObject that receives the document's tables, such as the fonts. Pages are
 * read from the reader by numbers that begin with 1.
 */
#include "engine/viewer/memo/document_reader.h"

#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/viewer/memo/memo_object.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Gives the code of the EngineError that opening throws, or 0 when it succeeds. An exception of
// another type isn't caught here and fails the calling test.
int32_t ErrorOfOpening(EngineKind kind, const std::string& path) {
    try {
        MemoObject document;
        OpenDocumentReader(kind, {.path = path}, document);
    } catch (const EngineError& error) {
        return error.code();
    }
    return 0;
}

TEST(DocumentReader, APictureIsAPageOfItsSize) {
    TestFolder folder;
    EngineBitmap picture;
    ASSERT_TRUE(picture.create(101, 60));
    picture.fill(0xFF0000);
    for (const int32_t format : {1, 3, 4}) {
        const std::string path = folder / std::to_string(format);
        ASSERT_TRUE(picture.saveToFile(path, format));
        MemoObject document;
        const auto reader = OpenDocumentReader(EngineKind::picture, {.path = path}, document);
        ASSERT_EQ(reader->pageCount(), 1);
        const auto page = reader->readPage(1, document);
        // Page sizes are in twips, 15 to a pixel, so 101 x 60 pixels become 1515 x 900.
        EXPECT_EQ(page->m_Header.m_nExtentX, 101 * 15);
        EXPECT_EQ(page->m_Header.m_nExtentY, 60 * 15);
        EngineBitmap decoded;
        ASSERT_TRUE(page->getPicture(0)->decodeSource({}, &decoded)) << format;
        EXPECT_EQ(decoded.getSize(), picture.getSize());
    }
}

TEST(DocumentReader, AMemoFileGivesItsPagesAndTables) {
    TestFolder folder;
    MemoObject written;
    // The header names three pages but only two are added. The reader takes its count from the
    // header, so page 3 is counted and yet throws when it is read.
    written.m_Header = {.m_nPageCount = 3};
    written.internFont({.m_FaceName = u"Arial", .m_nSize = 240});
    for (int32_t width : {1000, 2000}) written.addPage().m_Header.m_nExtentX = width;
    written.saveToFile(folder / "a.xmv");

    MemoObject document;
    const auto reader = OpenDocumentReader(EngineKind::memo, {.path = folder / "a.xmv"}, document);
    EXPECT_EQ(reader->pageCount(), 3);
    EXPECT_EQ(document.m_Fonts, written.m_Fonts);
    // Page 2 is read before page 1, so that reading can't depend on going forward through the
    // file.
    EXPECT_EQ(reader->readPage(2, document)->m_Header.m_nExtentX, 2000);
    EXPECT_EQ(reader->readPage(1, document)->m_Header.m_nExtentX, 1000);
    EXPECT_THROW(reader->readPage(3, document), EngineError);
}

TEST(DocumentReader, WhatCannotBeOpenedSaysWhy) {
    TestFolder folder;
    WriteTestFile(folder / "text", "no picture and no memo file");
    WriteTestFile(folder / "empty", "");
    for (const EngineKind kind : {EngineKind::picture, EngineKind::memo}) {
        for (const char* name : {"text", "empty", "missing"}) {
            EXPECT_EQ(ErrorOfOpening(kind, folder / name), kErrorCannotOpen) << name;
        }
    }
    // Here the kind is refused, not the content: the same file gives kErrorCannotOpen for the two
    // kinds above.
    EXPECT_EQ(ErrorOfOpening(EngineKind::textFit, folder / "text"), kErrorUnknownFileKind);
}

}  // namespace
}  // namespace kx
