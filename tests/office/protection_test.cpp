// The files were made with LibreOffice; their password is kPassword.
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/common/platform.h"
#include "engine/common/stream/file.h"
#include "engine/office/crypto/package_decryptor.h"
#include "engine/office/crypto/workbook_decryptor.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/workbook_storage.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

constexpr std::u16string_view kPassword = u"Sésame\u04161";
constexpr const char* kTypedPassword = "Sésame\u04161";

std::string Fixture(const char* name) { return std::string(KX_TEST_DATA "/office/") + name; }

class ProtectionTest : public ::testing::Test {
protected:
    // Sends temporary files to a folder of this test's own, so that a test can see what was left
    // there. The member folder is constructed before this body runs and destroyed after the
    // destructor's body.
    ProtectionTest() { impNativeSetTempPath(folder.path()); }
    ~ProtectionTest() override {
        // The decryption context outlives the test, so the password is cleared here lest the next
        // test open a file with it.
        GetDecryptionContext().setPassword("");
        DeleteTempDirectory();
    }

    // Gives 0 if the package opens and the code of the EngineError if not; another kind of
    // exception passes through and fails the test. The password replaces the one from the call
    // before.
    static int32_t errorOfOpening(const std::string& path, const char* password) {
        GetDecryptionContext().setPassword(password);
        try {
            OpenOfficePackage(path);
        } catch (const EngineError& error) {
            return error.code();
        }
        return 0;
    }

    TestFolder folder;
};

// ---- Packages

TEST_F(ProtectionTest, APackageOpensWithItsPasswordAndLeavesNothingPlain) {
    GetDecryptionContext().setPassword(kTypedPassword);
    const auto package = OpenOfficePackage(Fixture("protected.docx"));
    const std::string text = TextOf(package->openItem(package->mainPart())->readRest());
    EXPECT_NE(text.find("The secret text."), text.npos);
    // Checked while the package is still open, so a deciphered copy that is deleted only on
    // closing would be noticed too.
    EXPECT_TRUE(std::filesystem::is_empty(folder.path()));
}

TEST_F(ProtectionTest, TellsWhyAPackageDoesNotOpen) {
    const std::string path = Fixture("protected.docx");
    EXPECT_EQ(errorOfOpening(path, kTypedPassword), 0);
    EXPECT_EQ(errorOfOpening(path, "Sesame"), kErrorWrongPassword);
    EXPECT_EQ(errorOfOpening(path, ""), kErrorPasswordNeeded);

    // The same file as if other methods had been used.
    const struct {
        size_t offset;
        uint8_t value;
    } changes[] = {
        {4, 0x34},   // by something outside the file
        {21, 0x68},  // with another cipher
        {24, 0x03},  // with another hash
        {29, 0x01},  // a key of 256 bits
        {152, 32},   // a longer salt
    };
    // Every round starts from the untouched fixture, so exactly one byte differs from a file that
    // opens. That byte alone must cause the refusal.
    for (const auto& change : changes) {
        WorkbookStorage storage(std::make_shared<CFile>(path, FileMode::read));
        std::string info = TextOf(storage.openStream(u"EncryptionInfo")->readRest());
        info.at(change.offset) = static_cast<char>(change.value);
        storage.createStream(u"EncryptionInfo")->write(info.data(), info.size());
        storage.commit(folder / "changed.docx");
        EXPECT_EQ(errorOfOpening(folder / "changed.docx", kTypedPassword), kErrorCannotOpen) << change.offset;
        // Without a password the answer is the same, not kErrorPasswordNeeded: the method is
        // judged first, so that no user is asked for a password that could not help.
        EXPECT_EQ(errorOfOpening(folder / "changed.docx", ""), kErrorCannotOpen) << change.offset;
    }
}

TEST_F(ProtectionTest, TheDefaultPasswordNeedsNoUser) {
    // The default password is shared by the whole program, so the former one is kept and put back.
    // The checks are EXPECT, which go on after a failure and still reach the line that restores
    // it.
    const std::u16string before = SetDefaultOfficePassword(std::u16string(kPassword));
    EXPECT_EQ(errorOfOpening(Fixture("protected.docx"), ""), 0);
    EXPECT_EQ(errorOfOpening(Fixture("protected.docx"), "anything"), 0);
    SetDefaultOfficePassword(before);
}

// ---- Workbooks

struct Record {
    uint16_t id;
    size_t position;
    std::string data;
};

// Splits the stream into records of a 2-byte id, a 2-byte size and the data. The position kept is
// that of the data, behind the header: a first record of 16 bytes has position 4, and the next
// header starts at 20. Headers can be read before deciphering because they stay plain.
std::vector<Record> ReadRecords(CStream& workbook) {
    std::vector<Record> records;
    while (workbook.left() > 0) {
        uint16_t id, size;
        workbook >> id >> size;
        const size_t position = workbook.tell();
        records.push_back({id, position, TextOf(workbook.readBlock(size))});
    }
    return records;
}

TEST_F(ProtectionTest, WorkbooksAreDecipheredRecordByRecord) {
    constexpr uint16_t kFilePass = 0x2F, kSheet = 0x85, kTexts = 0xFC, kNumber = 0x27E;

    const CompoundFile file(Fixture("protected.xls"));
    std::vector<Record> records = ReadRecords(*file.openStream(u"Workbook"));
    const auto filePass = std::ranges::find(records, kFilePass, &Record::id);
    ASSERT_NE(filePass, records.end());
    WorkbookDecryptor decryptor(ByteReader(BytesOf(filePass->data)), true);
    EXPECT_FALSE(decryptor.setPassword(u"Sesame"));
    // Sixteen characters must be answered with false like another wrong password, not with an
    // exception. Both failures also have to leave the decryptor fit for the right password that
    // follows.
    EXPECT_FALSE(decryptor.setPassword(u"sixteen letters!"));
    ASSERT_TRUE(decryptor.setPassword(kPassword));
    // In whatever order they are needed.
    std::reverse(filePass + 1, records.end());
    for (auto record = filePass + 1; record != records.end(); ++record) {
        auto* data = reinterpret_cast<uint8_t*>(record->data.data());
        decryptor.decryptRecord(record->id, record->position, {data, record->data.size()});
    }

    const std::string& texts = std::ranges::find(records, kTexts, &Record::id)->data;
    EXPECT_NE(texts.find("The secret cell"), texts.npos);
    EXPECT_NE(texts.find("Row number 60"), texts.npos);
    EXPECT_EQ(std::ranges::count(records, kNumber, &Record::id), 60);
    const std::string& sheet = std::ranges::find(records, kSheet, &Record::id)->data;
    EXPECT_NE(sheet.find("Sheet1"), sheet.npos);
    // The first four bytes of this record tell where the sheet's first record begins, and they are
    // plain even in a protected file. They count from the header while Record::position counts
    // from the data, hence the 4: a start of 1000 matches position 1004.
    const uint32_t start = ByteReader(BytesOf(sheet)).u32();
    EXPECT_TRUE(std::ranges::any_of(records, [start](const Record& record) {
        return record.id == 0x809 && record.position == start + 4;
    }));
}

TEST_F(ProtectionTest, OldWorkbooksHaveAnObfuscationOfTheirOwn) {
    const struct {
        std::u16string password;
        std::string filePass;
    } cases[] = {
        {u"VelvetSweatshop", "\x59\xB3\x0A\x9A"},
        {u"S\u00E9same", "\x43\x35\x27\xDC"},
        {u"\uAC00\uAC01", "\x6A\x18\x0B\xC2"},  // in the user's own code page
    };
    for (const auto& c : cases) {
        WorkbookDecryptor decryptor(ByteReader(BytesOf(c.filePass)), false);
        EXPECT_TRUE(decryptor.setPassword(c.password));
        EXPECT_FALSE(decryptor.setPassword(c.password + u"!"));
    }
    // The decryptors of the loop last saw a wrong password, so a new one is unlocked here.
    WorkbookDecryptor decryptor(ByteReader(BytesOf(cases[1].filePass)), false);
    ASSERT_TRUE(decryptor.setPassword(cases[1].password));
    uint8_t data[] = {0x9D, 0x25, 0xD0, 0x61, 0x30, 0x6B, 0x32, 0x2B, 0xD1, 0x54, 0xA5, 0x4B, 0xA4, 0x61,
                      0x96, 0x2E, 0xFA, 0xE4, 0x78, 0x49, 0x5A, 0x89, 0xF2, 0x09, 0x90, 0x94, 0x2D, 0x00};
    decryptor.decryptRecord(0x204, 1000, data);
    EXPECT_EQ(std::string(data, data + sizeof data), "The secret text of a record.");
}

TEST_F(ProtectionTest, WorkbooksOfOtherMethodsAreRefused) {
    // The lengths are given because the literals contain zeros, at which a string made from the
    // pointer alone would end. The second is the first case of the test above with two zero bytes
    // in front, and here the constructor itself must refuse it.
    const std::string byTheSystem("\1\0\2\0\2\0", 6), obfuscated("\0\0\x59\xB3\x0A\x9A", 6);
    for (const std::string& filePass : {byTheSystem, obfuscated})
        EXPECT_THROW(WorkbookDecryptor(ByteReader(BytesOf(filePass)), true), UnknownProtection);
}

// ---- Text documents

TEST_F(ProtectionTest, WholeStreamsAreDecipheredAsTheyAreRead) {
    const CompoundFile file(Fixture("protected.doc"));
    const auto table = file.openStream(u"1Table");
    ASSERT_TRUE(table);
    // The header that describes the encryption is plain and comes first in the table stream, so it
    // is read without the codec.
    const HeapBlock header = table->readBlock(52);
    Rc4Codec codec(512, ByteReader(header.span()));
    GetDecryptionContext().setPassword(kTypedPassword);
    GetDecryptionContext().unlock(codec);
    const auto text = codec.decryptStream(file.openStream(u"WordDocument"));
    // Starts in the middle, at 2048 or four times 512, so the codec must find the right key for a
    // place without having read what comes before.
    text->seek(0x800);
    EXPECT_EQ(TextOf(text->readBlock(8)), std::string("T\0h\0e\0 \0", 8));
}

}  // namespace
}  // namespace kx
