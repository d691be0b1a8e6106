// From the app's request to open a protected file to the answer that it gets.

#include "engine/common/errors.h"
#include "engine/office/crypto/package_decryptor.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/memo/memo_object.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Opens the package while it is being constructed, so a failure to decrypt it comes up before any
// page is asked for. It passes on the path alone; the password from the request has to reach the
// package by another way.
class ProtectedReader : public DocumentReader {
public:
    explicit ProtectedReader(const std::string& path) : m_package(OpenOfficePackage(path)) {}
    int32_t pageCount() override { return 1; }
    std::unique_ptr<MemoPage> readPage(int32_t, MemoObject&) override {
        if (!m_package->hasMainDocument()) throw DamagedData("no document in the package");
        auto page = std::make_unique<MemoPage>();
        page->m_Header.m_nExtentX = page->m_Header.m_nExtentY = 1000;
        return page;
    }

private:
    std::unique_ptr<OpcPackage> m_package;
};

class ProtectedDocumentTest : public EngineTest {
protected:
    ProtectedDocumentTest() {
        SetDocumentDriver(nullptr);
        start();
        // Takes away the answers to the start, so that openWith sees only those to its own
        // request.
        answers();
    }

    // What the app hears of how it went.
    std::string openWith(const char* password) {
        // The copy is named .xlsx because the reader is replaced for that kind of document. A test
        // opens it several times, hence an existing copy is kept.
        const std::string path = folder / "protected.xlsx";
        std::filesystem::copy_file(KX_TEST_DATA "/office/protected.docx", path,
                                   std::filesystem::copy_options::skip_existing);
        send(EventCode::openWithPassword, OpenWithPasswordEvent{.path = path, .password = password});
        tickUntilIdle();
        for (const std::string& answer : answers()) {
            // The first answer with one of these two beginnings decides; others are passed over.
            if (answer.starts_with("3:4") || answer.starts_with("2:5")) return answer;
        }
        return "nothing";
    }

    TestFolder folder;
    ReaderReplacement reader{EngineKind::xlsx,
                             [](const DocumentFile& file, MemoObject&) -> std::unique_ptr<DocumentReader> {
                                 return std::make_unique<ProtectedReader>(file.path);
                             }};
};

TEST_F(ProtectedDocumentTest, TheAppHearsWhyItDoesNotOpen) {
    EXPECT_EQ(openWith("Sesame"), "2:5 -22");
    EXPECT_EQ(openWith(""), "2:5 -5");
    // The escape takes exactly four digits, so the password ends in the character U+0416 and then
    // the digit 1. It thus has letters outside ASCII of two scripts.
    EXPECT_EQ(openWith("Sésame\u04161"), "3:4 1");
    // The password goes with the document.
    EXPECT_EQ(openWith(""), "2:5 -5");
}

}  // namespace
}  // namespace kx
