/*
 * Opens a note's package for the word processor, settles its password, and saves documents as
 * notes. OpenNotePackage gets the package whole or, if its end is missing, what can be recovered,
 * then checks the lock and hands the package both to the document's StoredFiles and to a
 * TvkFilter. The filter then fills the document step by step through its reader. SaveNote later
 * asks the same StoredFiles whether the file on disk can simply be copied, and otherwise runs the
 * writer.
 */
#include "engine/note/note_filter.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/text/utf8.h"
#include "engine/note/cut_note.h"
#include "engine/note/format/note_names.h"
#include "engine/note/reader/note_reader.h"
#include "engine/note/settings_text.h"
#include "engine/note/stored_files.h"
#include "engine/note/writer/note_writer.h"
#include "engine/office/storage/file_copy.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/xwp/frame/page_videos.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/page.h"

namespace kx {

namespace {

class TvkFilter final : public DocumentFilter {
public:
    TvkFilter(CWpDocument& document, std::shared_ptr<OpcPackage> package, bool isCut)
        : m_package(std::move(package)),
          m_isCut(isCut),
          m_reader(std::make_unique<note::TvkDocumentReader>(document, *m_package)) {}

    // Returns false while there is more to read, so it is to be called until it returns true. Once
    // the reader is gone, further calls return true at once.
    bool load(CWpDocument&, int32_t pageLimit) override {
        if (!m_reader) return true;
        if (!m_reader->step(pageLimit)) return false;
        // The reader is released before the error for a cut note is thrown. By then the document
        // holds the pages that could be read, and another call returns true instead of throwing
        // again.
        m_reader.reset();
        if (m_isCut) throw DamagedData("the end of the note's file is missing");
        return true;
    }
    // Without the default title, which all notes have until they are named.
    DocumentProperties properties() const override {
        DocumentProperties properties = ReadDocumentProperties(*m_package);
        if (const auto title = properties.core.find("dc:title");
            title != properties.core.end() && title->second == note::kTitleOfNewNotes)
            properties.core.erase(title);
        return properties;
    }

private:
    std::shared_ptr<OpcPackage> m_package;  // pictures are read from it
    const bool m_isCut;
    std::unique_ptr<note::TvkDocumentReader> m_reader;
};

// Without a password the app has to ask for one; with one, it has to say that it was wrong.
[[noreturn]] void RefusePassword(const std::string& password) {
    throw EngineError(password.empty() ? kErrorPasswordNeeded : kErrorWrongPassword);
}

std::shared_ptr<OpcPackage> OpenWholeOrCut(const std::string& path, const std::string& password) {
    try {
        return std::make_shared<OpcPackage>(path, password);
    } catch (const DamagedData&) {
        NoteCaughtError("note");
    }
    try {
        // The encryption's own check accepts one in 256 wrong passwords.
        if (IsEncrypted(ZipReader(path).items())) throw EngineError(kErrorPasswordNeeded);
    } catch (const DamagedData&) {
        // Without a readable zip directory there is no telling whether the note is encrypted, so
        // the recovery below is tried anyway.
        NoteCaughtError("the end of a note");
    }
    if (std::shared_ptr<OpcPackage> rest = note::OpenCutNote(path, password)) return rest;
    throw EngineError(kErrorUnknownFileKind, "no note");
}

std::shared_ptr<OpcPackage> OpenPackage(const std::string& path, const std::string& password) {
    // Checked first, so that a missing file is not taken for a damaged one.
    if (!FileExists(path)) throw EngineError(kErrorCannotOpen, "there is no such note");
    try {
        return OpenWholeOrCut(path, password);
    } catch (const EngineError& error) {
        // Every other error passes through unchanged. This code may come from several places
        // below, and RefusePassword turns it into the one that fits what the user gave.
        if (error.code() != kErrorPasswordNeeded) throw;
        RefusePassword(password);
    }
}

// Empty if it is missing or damaged, which the reader reports.
std::string SettingsText(OpcPackage& package) {
    try {
        const HeapBlock bytes =
            package.openItem(package.findPart({{note::kSettingsPart.relationship}}))->readRest();
        return {bytes.data(), bytes.data() + bytes.size()};
    } catch (const DamagedData&) {
        NoteCaughtError("note settings");
        return {};
    }
}

// Older notes may be marked as locked without being encrypted.
bool CheckLock(OpcPackage& package, const std::string& password) {
    // These notes count as locked without a look at their settings. A comparison of the password
    // is left for those marked just by their settings.
    if (IsEncrypted(package.itemRecords()) || !package.protection().empty()) return true;
    const std::string settings = SettingsText(package);
    if (!note::IsLocked(settings)) return false;
    if (!note::IsPasswordOf(settings, password)) RefusePassword(password);
    return true;
}

}  // namespace

bool IsNoteFile(const std::string& path) try {
    // The try block spans the whole function, so a file that is no zip gives false instead of an
    // exception.
    const ZipReader archive(path);
    // A document may end with a note that is embedded in it.
    const auto isFirst = [](const ZipItem& item) { return item.offset == 0; };
    const auto isOfNote = [](const ZipItem& item) { return item.name.starts_with("tavlo/"); };
    return std::ranges::any_of(archive.items(), isFirst) && std::ranges::any_of(archive.items(), isOfNote);
} catch (const EngineError&) {
    return false;
}

std::unique_ptr<DocumentFilter> OpenNotePackage(CWpDocument& document, const std::string& path,
                                                const std::string& given) {
    // The package and the settings are checked with the stored form of the password, while the
    // document keeps the one that was given. SaveNote's writer finds it there with the document.
    const std::string password(note::StoredPassword(given));
    std::shared_ptr<OpcPackage> package = OpenPackage(path, password);
    // Both steps that can refuse the password come before the first change to the document, so a
    // refusal leaves it as it was.
    document.m_bLocked = CheckLock(*package, password);
    document.m_LockPassword = Utf8ToRefString(document.m_bLocked ? given : "");
    note::StoredFiles::of(document).setPackage(package);
    // A recovered package has no path, which is how it is recognised here. This has to be read
    // before the package is moved into the filter.
    const bool isCut = package->path().empty();
    return std::make_unique<TvkFilter>(document, std::move(package), isCut);
}

bool SaveNote(CWpDocument& document, const std::string& path) {
    if (document.m_bSlides) throw EngineError(kErrorUnknownFileKind, "slides cannot become a note");
    const DocumentGlobals& app = Globals().document;
    const note::StoredFiles& stored = note::StoredFiles::of(document);
    // A plain copy is enough if the document came from a note, was not modified, gets no new
    // cover, and still has the name of the package on disk. If one of these fails, the note is
    // written anew.
    const bool isUnchanged = document.m_nTypeCode == DocumentType::note && !document.m_bModified &&
                             app.coverImagePath.empty() && stored.isPackageOnDisk() &&
                             Utf8ToRefString(stored.package()->path()) == document.m_Name;
    if (isUnchanged) {
        CopyFileForSave(stored.package()->path(), path);
        return true;
    }
    completeVideoLists(document);
    note::TvkWriteContext note(document, path);
    note.writePackage({app.coverImagePath, app.coverImageIndex});
    return note.package.isWhole();
}

// Drops the result, so a caller that must know about damaged media has to use SaveNote.
void TvkPackageSave(CWpDocument& document, const std::string& path) { SaveNote(document, path); }

bool HasLostRecordings(CWpDocument& document) {
    const note::StoredFiles& stored = note::StoredFiles::of(document);
    const auto isLost = [&](const RefString& path) { return stored.isLost(Utf16ToUtf8(path)); };
    // One lost recording on one page is enough. The model keeps paths in UTF-16, StoredFiles is
    // asked in UTF-8.
    return std::ranges::any_of(document.m_Pages, [&](const auto& page) {
        return std::ranges::any_of(page->m_VoiceRecords, isLost);
    });
}

}  // namespace kx
