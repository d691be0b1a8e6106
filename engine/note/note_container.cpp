/*
 * Finds the settings and the images of a note by the names of their zip items, unpacks them into
 * memory, and changes them by writing a second package. The queries go through ReadSettings or
 * ImageOfPart and leave the file alone. ChangeLock and ReplaceImage do their checks first and then
 * call TVKCreateZipFile, which copies the items that a predicate does not select and lets a
 * callback add the new ones. The old package stays open as the source until the replacement is
 * committed.
 */
#include "engine/note/note_container.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/task.h"
#include "engine/common/text/characters.h"
#include "engine/common/zip/zip_format.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/common/zip/zip_writer.h"
#include "engine/image/codec/image_detect.h"
#include "engine/note/settings_text.h"

namespace kx::note {

namespace {

constexpr std::string_view kSettingsPart = "tavlo/settings.xml";

// Compares the end of the name, so an item with a prefix before "tavlo/" is found too.
bool IsSettings(const ZipItem& item) { return item.name.ends_with(kSettingsPart); }

std::string ReadSettings(const ZipReader& package) {
    const auto item = std::ranges::find_if(package.items(), IsSettings);
    if (item == package.items().end()) throw DamagedData("a note without settings");
    try {
        const HeapBlock text = package.unzipItemToMemory(*item);
        return {text.data(), text.data() + text.size()};
    } catch (const DamagedData&) {
        // The encryption's own check accepts one in 256 wrong passwords.
        if (item->flags & kZipEncrypted) throw EngineError(kErrorPasswordNeeded, "wrong password");
        throw;
    }
}

// Writes a package with the unchanged items and those that `addOthers` adds, and replaces the old package
// with it.
void TVKCreateZipFile(const std::string& path, const ZipReader& package, const std::string& password,
                      const std::function<bool(const ZipItem&)>& goes,
                      const std::function<void(ZipWriter&)>& addOthers) {
    FileReplacement note(path);
    ZipWriter zip(note.file(), password);
    for (const ZipItem& item : package.items()) {
        // Directory items are dropped together with the selected ones. The rest is read with the
        // old package's password and written with the new one, so a changed password reaches the
        // copied items as well.
        if (!item.isDirectory && !goes(item)) zip.add(item.name, *package.open(item));
        YieldToNextTask();
    }
    addOthers(zip);
    // A zip's directory comes after its items, so the package is complete only once it is
    // finished, and the commit has to come last.
    zip.finish();
    note.commit();
}

}  // namespace

// ---- Lock and properties

LockCheck CheckLock(const std::string& path, const std::string& password) {
    const std::string settings = ReadSettings(ZipReader(path, std::string(StoredPassword(password))));
    // The results below need readable settings. With a wrong password for an encrypted note,
    // ReadSettings normally throws instead of letting this return wrongPassword.
    if (!IsLocked(settings)) return LockCheck::unlocked;
    return IsPasswordOf(settings, password) ? LockCheck::rightPassword : LockCheck::wrongPassword;
}

bool ChangeLock(const std::string& path, const std::string& password, const std::string& newPassword) {
    const ZipReader package(path, std::string(StoredPassword(password)));
    std::string settings = ReadSettings(package);
    if (settings.empty())
        throw EngineError(kErrorOutOfMemory, "empty settings");  // the code that the app expects
    // The old password has to be compared before the settings are patched, because the patch
    // changes the text it is compared with.
    if (IsLocked(settings) && !IsPasswordOf(settings, password)) throw EngineError(kErrorWrongPassword);
    // Nothing has been written yet, so the file is unchanged when this returns false.
    if (!PatchNoteLockText(settings, newPassword)) return false;
    TVKCreateZipFile(path, package, std::string(StoredPassword(newPassword)), IsSettings,
                     [&](ZipWriter& zip) {
                         CMemStream text(AsBytes(settings));
                         // Takes over the old item's name, including any prefix that IsSettings
                         // accepted.
                         zip.add(std::ranges::find_if(package.items(), IsSettings)->name, text);
                     });
    return true;
}

void ReadProperties(const std::string& path, VxNoteProperties& properties) {
    const ZipReader package(path);
    // Item names can be read without the password, so this runs before ReadSettings, which may
    // throw. If there are several covers, the last one counts.
    for (const ZipItem& item : package.items()) {
        const auto image = ImageOfPart(item.name);
        if (image && image->kind == kCover) properties.coverIndex = image->number;
    }
    const std::string settings = ReadSettings(package);
    properties.isLocked = IsLocked(settings);
    properties.hasTags = SettingValue(settings, "tv:pageTag") == 1;
    properties.hasFavorites = SettingValue(settings, "tv:pageFavorite") == 1;
    properties.hasRecordings = SettingValue(settings, "tv:voiceRecord") == 1;
    properties.templateId = SettingValue(settings, "tv:TemplateInfo");
    properties.pageCount = SettingValue(settings, "tv:Totalpages");
}

// ---- Images

namespace {

constexpr std::pair<ImageKind, std::string_view> kImageNames[] = {
    {kCover, "tvk_coverimage"}, {kCapture, "tvk_captureimage"}, {kThumbnail, "tvk_thumbnailimage"}};

// Reads the number in "_012.jpg".
int32_t NumberAt(std::string_view rest) {
    // The three characters after the first must be digits: "_012.jpg" gives 12, but "_7.jpg" gives
    // 0, since "7.j" is no number. The first character is not checked.
    if (rest.size() < 4 || !std::ranges::all_of(rest.substr(1, 3), IsAsciiDigit)) return 0;
    return 100 * (rest[1] - '0') + 10 * (rest[2] - '0') + (rest[3] - '0');
}

}  // namespace

std::string ImagePartName(NoteImage image, const std::string& file) {
    constexpr size_t kLongestExtension = 7;

    std::string name = "tavlo/media/";
    name +=
        std::ranges::find(kImageNames, image.kind, &std::pair<ImageKind, std::string_view>::first)->second;
    if (image.kind != kCapture) {
        char number[16];
        std::snprintf(number, sizeof number, "_%03d", image.number);
        name += number;
    }
    // The limit includes the dot, so ".jpegxyz" becomes ".jpegxy". A thumbnail 7 from "B.JPEG"
    // ends up as "tavlo/media/tvk_thumbnailimage_007.jpeg".
    for (char c : std::filesystem::path(file).extension().string().substr(0, kLongestExtension)) {
        name += 'A' <= c && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
    }
    return name;
}

std::optional<NoteImage> ImageOfPart(std::string_view name) {
    for (const auto& [kind, word] : kImageNames) {
        // The word may stand anywhere in the name, so neither the folder nor the extension
        // matters.
        if (const size_t at = name.find(word); at != name.npos) {
            return NoteImage{kind, kind == kCapture ? 0 : NumberAt(name.substr(at + word.size()))};
        }
    }
    return {};
}

void ForEachImage(const std::string& path, uint16_t kinds,
                  const std::function<void(NoteImage, std::span<const uint8_t>)>& visit) {
    const ZipReader package(path);
    for (const ZipItem& item : package.items()) {
        const auto image = ImageOfPart(item.name);
        // `kinds` is a mask of ImageKind bits: 5 selects covers and thumbnails.
        if (!image || !(kinds & image->kind)) continue;
        HeapBlock bytes;
        try {
            bytes = package.unzipItemToMemory(item);
        } catch (const EngineError& error) {
            // Errors with these two codes cost just this image; any other ends the loop and
            // reaches the caller.
            if (error.code() != kErrorCannotOpen && error.code() != kErrorPasswordNeeded) throw;
            NoteCaughtError("an image of a note");
            continue;
        }
        // Called outside the try block, so an error of the visitor is not taken for a damaged
        // image. The span points into `bytes` and ends with this pass of the loop.
        visit(*image, {bytes.data(), bytes.size()});
    }
}

void ReplaceImage(const std::string& path, NoteImage image, const std::string& file) {
    ImageInfo info;
    // The picture is checked before the note is touched.
    if (!GetImageInfoFromFile(file, info)) throw EngineError(kErrorCannotOpen, "no picture: " + file);
    const auto isOld = [&](const ZipItem& item) {
        const auto old = ImageOfPart(item.name);
        // A new cover or capture replaces the old one whatever its number, while a thumbnail
        // replaces just the one with its own number. Since the extension is not compared, a new
        // JPEG also removes an old PNG.
        return old && old->kind == image.kind && (image.kind != kThumbnail || old->number == image.number);
    };
    TVKCreateZipFile(path, ZipReader(path), {}, isOld,
                     [&](ZipWriter& zip) { zip.addZipItemFromFile(ImagePartName(image, file), file); });
}

}  // namespace kx::note
