// What the app does with notes that are not open, through the exported functions.

#include <gtest/gtest.h>

#include "engine/api/exports/note_files.h"
#include "engine/api/protocol/results.h"
#include "engine/common/errors.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/note/bookclip_file.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Collects what the engine reports while a test runs. It is global because Listen is handed over
// as a plain function and has no object of its own to write to.
struct Heard {
    std::vector<std::pair<int32_t, uint16_t>> images;  // number, and the first pixel
    // Stays empty until a finalised result arrives, which is how finish knows that the work has
    // ended.
    std::optional<int32_t> exitValue;
    bool timerRuns = false;
} heard;

// Called for each result. The codes it does not name are ignored, and a drawn result without
// pixels adds no image.
void Listen(const ResultRecord& result) {
    if (result.code == ResultCode::finalised) heard.exitValue = result.value;
    if (result.code == ResultCode::startTimer) heard.timerRuns = true;
    if (result.code == ResultCode::stopTimer) heard.timerRuns = false;
    if (result.code != ResultCode::drawn) return;
    const auto& picture = result.data.as<PictureResult>();
    if (picture.pixels) heard.images.emplace_back(picture.number, picture.pixels[0]);
}

class ClosedNote : public testing::Test {
protected:
    // Writes an unlocked note with Python's zipfile, so that the engine does not read a package of
    // its own making. The 12 pages and the page tag are what the property checks look for later.
    ClosedNote() {
        RunPython(R"(import zipfile
with zipfile.ZipFile(sys.argv[1], 'w') as z:
    z.writestr('tavlo/tavlo.xml', 'my words')
    z.writestr('tavlo/settings.xml', '<tv:settings><tv:password tv:val="0" tv:pw="0"></tv:password>'
               '<tv:pageTag tv:val="1"/><tv:Totalpages tv:val="12"/></tv:settings>'))",
                  note);
    }

    // Drives the timer by hand until the work reports its end, and gives -1 if it has not after
    // 10000 ticks. It forgets what was heard before, so anything a test wants to know about the
    // start has to be checked first.
    int32_t finish() {
        heard = {};
        for (int tick = 0; !heard.exitValue && tick < 10000; ++tick) VxPreviewTimerCB(Listen);
        return heard.exitValue.value_or(-1);
    }
    // Writes to the same path at each call, so an earlier picture is gone once another is made.
    std::string picture(uint32_t color) {
        EngineBitmap bitmap;
        bitmap.create(40, 40);
        bitmap.fill(color);
        EXPECT_TRUE(bitmap.saveToFile(folder / "picture.PNG", kFormatPng));
        return folder / "picture.PNG";
    }
    // Reads the note with Python's zipfile, which shows that the encryption is the common one and
    // not just readable by the engine. The password goes into a quoted bytes literal, so it has to
    // be plain ASCII without quotes or backslashes. Python prints such a literal too, hence the
    // b'...' in the checks.
    std::string words(const std::string& password) {
        return RunPython("import zipfile\nprint(zipfile.ZipFile(sys.argv[1]).read('tavlo/tavlo.xml', b'" +
                             password + "'))",
                         note);
    }

    // Has to be declared before note, whose initialiser uses it.
    TestFolder folder;
    const std::string note = folder / "a.TVK";
};

TEST_F(ClosedNote, IsLockedChangedAndUnlockedByItsPasswordOnly) {
    // Characters that XML must escape, a Korean syllable in UTF-8, and a length that does not fit
    // into one byte.
    const std::string hard = "<\"&> \xED\x95\x9C" + std::string(300, 'x');
    EXPECT_EQ(VxCheckTVKLock(note, "any"), 0);
    // The 1 says only that the work has begun. The outcome comes with the timer: the first
    // argument plus 0x10000 for a change or 0x20000 for reading, and 0 for a failure.
    EXPECT_EQ(VxSetTVKImageEx(4, note, picture(0xFF), 1, Listen), 1);
    EXPECT_EQ(finish(), 0x10004);
    EXPECT_EQ(VxSetTVKLock(note, "", "first", Listen), 1);
    EXPECT_EQ(words("first"), "b'my words'\n");
    VxNoteProperties properties;
    // The call fails for want of a password but still fills in that the note is locked.
    EXPECT_EQ(VxGetTVKProperty(note, properties), kErrorPasswordNeeded);
    EXPECT_TRUE(properties.isLocked);

    // The refused changes below must leave the file the same byte for byte.
    const std::string locked = ReadTestFile(note);
    EXPECT_EQ(VxSetTVKLock(note, "other", "", Listen), kErrorWrongPassword);
    EXPECT_EQ(VxSetTVKImageEx(1, note, picture(0), 1, Listen), 1);
    EXPECT_EQ(finish(), 0);
    EXPECT_EQ(ReadTestFile(note), locked);
    EXPECT_EQ(VxGetTVKImageEx(7, note, Listen), 1);
    EXPECT_EQ(finish(), 0x20007);  // its images are read, though none is shown

    EXPECT_EQ(VxSetTVKLock(note, "first", hard, Listen), 1);
    EXPECT_EQ(VxCheckTVKLock(note, "first"), kErrorWrongPassword);
    EXPECT_EQ(VxCheckTVKLock(note, hard), 1);
    // An empty new password takes the lock off, and the text can then be read without one.
    EXPECT_EQ(VxSetTVKLock(note, hard, "", Listen), 1);
    EXPECT_EQ(words(""), "b'my words'\n");
    EXPECT_EQ(VxGetTVKProperty(note, properties), 1);
    EXPECT_TRUE(!properties.isLocked && properties.hasTags && !properties.hasFavorites);
    EXPECT_EQ(properties.pageCount, 12);
}

TEST_F(ClosedNote, AWrongPasswordThatPassesTheCiphersCheckIsStillWrong) {
    ASSERT_EQ(VxSetTVKLock(note, "", "right", Listen), 1);
    // Opening an entry throws when the cipher's own check fails. That check compares very little,
    // so about one wrong password in 256 gets past it.
    const auto passesTheCheck = [&](const std::string& password) {
        const ZipReader package(note, password);
        const auto settings = std::ranges::find(package.items(), "tavlo/settings.xml", &ZipItem::name);
        try {
            return package.open(*settings) != nullptr;
        } catch (const EngineError&) {
            return false;
        }
    };
    // The real password is not a number, so whatever the loop finds is wrong, though it opens the
    // entry. The engine has to refuse it by looking further than that.
    int guess = 0;
    while (!passesTheCheck(std::to_string(guess))) ++guess;
    EXPECT_EQ(VxCheckTVKLock(note, std::to_string(guess)), kErrorWrongPassword);
    EXPECT_EQ(VxSetTVKLock(note, std::to_string(guess), "", Listen), kErrorWrongPassword);
}

TEST_F(ClosedNote, AThumbnailTakesThePlaceOfTheOneWithItsNumber) {
    // The third change has the number of the second, so two images must remain and number 2 must
    // be the later one.
    const std::pair<uint16_t, uint32_t> kChanges[] = {{1, 0xFF}, {2, 0xFF}, {2, 0xFF0000}};
    for (const auto& [number, color] : kChanges) {
        ASSERT_EQ(VxSetTVKImageEx(4, note, picture(color), number, Listen), 1);
        EXPECT_EQ(finish(), 0x10004);
    }
    const std::string before = ReadTestFile(note);
    // A file that does not exist and one that is not a picture, the note itself. Neither may alter
    // the note.
    for (const std::string& useless : {folder / "missing.png", note}) {
        VxSetTVKImageEx(4, note, useless, 1, Listen);
        EXPECT_EQ(finish(), 0);
        EXPECT_EQ(ReadTestFile(note), before);
    }

    ASSERT_EQ(VxGetTVKImageEx(7, note, Listen), 1);
    EXPECT_EQ(finish(), 0x20007);
    // The colours are 0xBBGGRR and the pixels have 5, 6 and 5 bits: red 0xFF becomes 0xF800 and
    // blue 0xFF0000 becomes 0x001F.
    EXPECT_EQ(heard.images, (decltype(heard.images){{1, 0xF800}, {2, 0x001F}}));

    std::string damaged = before;
    // Flips one bit a little behind the first place where the name occurs; the name itself is 26
    // characters long. The damaged image is then left out and the other one still arrives.
    damaged[damaged.find("tvk_thumbnailimage_001.png") + 60] ^= 1;
    WriteTestFile(note, damaged);
    ASSERT_EQ(VxGetTVKImageEx(7, note, Listen), 1);
    finish();
    EXPECT_EQ(heard.images, (decltype(heard.images){{2, 0x001F}}));
}

TEST_F(ClosedNote, WorkThatWasInterruptedDoesNotKeepTheNextFromItsTimer) {
    ASSERT_EQ(VxSetTVKImageEx(1, note, picture(0xFF), 1, Listen), 1);
    // Comes while the change above is still unfinished, since no timer tick has run yet.
    EXPECT_EQ(VxCheckTVKLock(note, ""), 0);
    VxPreviewTimerCB(Listen);
    EXPECT_FALSE(heard.timerRuns);
    ASSERT_EQ(VxSetTVKImageEx(1, note, picture(0xFF), 1, Listen), 1);
    // Checked before finish, which clears what was heard. Work started after an interruption has
    // to ask for the timer anew, or it would never get its ticks.
    EXPECT_TRUE(heard.timerRuns);
    EXPECT_EQ(finish(), 0x10001);
}

TEST_F(ClosedNote, APreviewShowsTheFirstPageAndEnds) {
    VxSetPreviewEvent({.width = 100, .height = 100, .path = picture(0xFF)}, Listen);
    EXPECT_EQ(finish(), 0);
    EXPECT_EQ(heard.images.size(), 1u);
}

TEST(Bookclips, KeepTheLatestHundredAndNeverOverwriteADamagedFile) {
    using namespace note;
    const TestFolder folder;
    const std::string path = folder / "clips";
    // A file that is not a clip file at all is refused and left as it was.
    WriteTestFile(path, "somebody's document");
    EXPECT_EQ(BookclipFile(path).add({"a", "1"}), BookclipAnswer::refused);
    EXPECT_EQ(ReadTestFile(path), "somebody's document");

    // This one begins like a clip file but is cut short. It is set aside under another name, and
    // the clips go into a new file.
    WriteTestFile(path, "Vexalune_BookClip_V3.50, cut off");
    // The object is made anew for each clip, so every addition has to read back what the ones
    // before it wrote.
    for (uint16_t page = 1; page <= 101; ++page) {
        EXPECT_EQ(BookclipFile(path).add({"a", std::to_string(page), {page, 150, {3, -4}, 90, true}}),
                  BookclipAnswer::added);
    }
    EXPECT_EQ(ReadTestFile(path + ".damaged"), "Vexalune_BookClip_V3.50, cut off");
    // A hundred records of 1315 bytes. The 101st clip has pushed out the first, which the search
    // below no longer finds.
    EXPECT_EQ(ReadTestFile(path).size(), 131500u);

    BookclipFile file(path);
    EXPECT_FALSE(file.find("a", "1"));
    EXPECT_EQ(file.find("a", "7")->place, (BookclipPlace{7, 150, {3, -4}, 90, true}));
    EXPECT_EQ(file.add({"a", "7"}), BookclipAnswer::nameIsUsed);
    // The name is new, but the place is that of clip 7, and a place may be stored only once for a
    // file.
    EXPECT_EQ(file.add({"a", "new", file.find("a", "7")->place}), BookclipAnswer::placeIsStored);
    file.moveForFile("a", "b");
    file.remove("b", "7");
    file.copyForFile("b", "copy");
    // Of the hundred clips one was removed before the copy, so both have 99. Together that is 198,
    // so the hundred is no limit for the whole clip file.
    EXPECT_EQ(BookclipFile(path).of("b").size(), 99u);
    EXPECT_EQ(BookclipFile(path).of("copy").size(), 99u);

    // Leaves two whole records and 100 bytes of the third. The two are still usable and get
    // copied, while the cut file is kept in full, all 2730 bytes of it.
    WriteTestFile(path, ReadTestFile(path).substr(0, 2 * 1315 + 100));
    BookclipFile(path).copyForFile("b", "c");
    EXPECT_EQ(BookclipFile(path).of("c").size(), 2u);
    EXPECT_EQ(ReadTestFile(path + ".damaged").size(), 2 * 1315 + 100u);
}

TEST(Bookclips, APageBelowTheTopOfTheScreenIsTheSamePlaceAgain) {
    using namespace note;
    const TestFolder folder;
    // The negative offsets have to survive being written and read, because the second object knows
    // the place only from the file.
    const BookclipPlace place{7, 90, {-11, -50}, 0, false};
    EXPECT_EQ(BookclipFile(folder / "clips").add({"a", "one", place}), BookclipAnswer::added);
    EXPECT_EQ(BookclipFile(folder / "clips").add({"a", "other", place}), BookclipAnswer::placeIsStored);
}

}  // namespace
}  // namespace kx
