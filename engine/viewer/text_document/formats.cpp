/*
 * Chooses the reader and the writer of a document. One table leads from a file's extension to a
 * type, the other from the type to its filter, its writer and the contents that it keeps. Opening
 * classifies the path first and, if a Word file fails to open, looks into the file for its real
 * kind. For saving, FindLostContents and SaveAsDispatch both ask FindTarget, so that what is
 * reported as lost fits the format that is written. SaveAsDispatch reads the rest of the document
 * before it decides whether it may write.
 */
#include "engine/viewer/text_document/formats.h"

#include <algorithm>
#include <filesystem>
#include <optional>

#include "engine/api/protocol/app_codes.h"
#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/html/filter.h"
#include "engine/html/mht/mht_save.h"
#include "engine/html/text/ascii.h"
#include "engine/note/note_filter.h"
#include "engine/office/doc/filter.h"
#include "engine/office/doc/writer/save.h"
#include "engine/ooxml/docx_reader/filter.h"
#include "engine/ooxml/package/whole_package.h"
#include "engine/ooxml/writer/docx/docx_writer.h"
#include "engine/ooxml/writer/pptx/save.h"
#include "engine/ppt/write/save.h"
#include "engine/viewer/open/classify.h"
#include "engine/viewer/slides/slides_reader.h"
#include "engine/viewer/text_document/contents_of.h"
#include "engine/xwp/edit/accepted_changes.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/plain_text.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/text/local_links.h"

namespace kx {

namespace {

struct TextFormat {
    DocumentType type;
    OpenFilter open;
    WriteDocument write;  // null for a format that is only read
    Contents keeps = 0;   // besides text, and besides what one of its own files has
};

constexpr Contents kUsual = kTables | kPictures | kSideText | kLinkAddresses;
// What a row doesn't list under keeps can be reported as lost: plain text lists nothing, so all
// kinds count there. HTML has no writer, so FindTarget refuses it as a target.
constexpr TextFormat kFormats[] = {
    {DocumentType::note, OpenNotePackage, TvkPackageSave, kUsual | kChartNumbers | kRecordings | kPageLabels},
    {DocumentType::plainText, OpenTextDocument, SavePlainText},
    {DocumentType::html, OpenHtmlDocument, nullptr},
    {DocumentType::mht, OpenHtmlDocument, html::exportHtml, kUsual},
    {DocumentType::doc, DocFileOpen, DocFileSave, kUsual | kObjects | kTrackedChanges | kFormChoices},
    {DocumentType::docx, DocxFileOpen, DocxFileSave,
     kUsual | kObjects | kChartNumbers | kTrackedChanges | kFormChoices | kControlChoices},
    {DocumentType::ppt, OpenPresentationFilter, ppt::PptFileSave, kUsual | kSpeakerNotes},
    {DocumentType::pptx, OpenPresentationFilter, pptx::PptxFileSave, kUsual | kChartNumbers | kSpeakerNotes},
};

struct Extension {
    std::string_view name;
    DocumentType type;
    bool isTemplate = false;
};

// Names are in lower case and include the dot, because they are compared with the result of
// GetExtensionLower.
constexpr Extension kExtensions[] = {
    {".tvk", DocumentType::note},        {".doc", DocumentType::doc},
    {".dot", DocumentType::doc, true},   {".docx", DocumentType::docx},
    {".dotx", DocumentType::docx, true}, {".ppt", DocumentType::ppt},
    {".pot", DocumentType::ppt, true},   {".pptx", DocumentType::pptx},
    {".potx", DocumentType::pptx, true}, {".txt", DocumentType::plainText},
    {".htm", DocumentType::html},        {".html", DocumentType::html},
    {".sms", DocumentType::html},        {".mht", DocumentType::mht},
    {".mhtml", DocumentType::mht},
};

const Extension* FindExtension(std::string_view path) {
    const auto found = std::ranges::find(kExtensions, GetExtensionLower(path), &Extension::name);
    return found == std::end(kExtensions) ? nullptr : found;
}

const TextFormat* FindFormat(DocumentType type) {
    const auto found = std::ranges::find(kFormats, type, &TextFormat::type);
    return found == std::end(kFormats) ? nullptr : found;
}

// Other apps give notes the names of Word's documents.
bool IsNoteNamedAsWord(DocumentType type, const std::string& path) {
    // The type is tested first, so the file itself is examined only for the two Word types.
    return (type == DocumentType::docx || type == DocumentType::doc) && IsNoteFile(path);
}

// The others would write the text between the objects only, which slides don't have.
bool TakesSlides(DocumentType type) {
    constexpr DocumentType kTypes[] = {DocumentType::ppt, DocumentType::pptx, DocumentType::plainText,
                                       DocumentType::mht};
    return std::ranges::count(kTypes, type);
}

// The format in which the document is saved there; null for one in which it cannot be.
const TextFormat* FindTarget(const CWpDocument& document, const std::string& path) {
    const Extension* extension = FindExtension(path);
    if (!extension) return nullptr;
    // A note that replaces such a note keeps all that only notes have.
    const bool staysNote =
        document.m_nTypeCode == DocumentType::note && IsNoteNamedAsWord(extension->type, path);
    const TextFormat* format = FindFormat(staysNote ? DocumentType::note : extension->type);
    return format && format->write && (!document.m_bSlides || TakesSlides(format->type)) ? format : nullptr;
}

std::unique_ptr<CWpDocument> OpenAs(DocumentType type, const std::string& path, const std::string& password) {
    const TextFormat* format = FindFormat(type);
    // A type without a row in kFormats, such as none, ends here.
    if (!format) throw EngineError(kErrorUnknownFileKind, "documents of this format have no reader");
    auto document = std::make_unique<CWpDocument>();
    initDocument(*document, type);
    // The extension comes from the path and not from the type, so a template stays marked as one
    // even when its content needs another reader.
    const Extension* extension = FindExtension(path);
    document->m_Name = Utf8ToRefString(path);
    document->m_bTemplate = extension && extension->isTemplate;
    document->m_bShortMessage = extension && extension->name == ".sms";
    // Taken before the filter reads the file, so that it describes the file as it was when reading
    // began. It can be stored only afterwards, as the filter object is what open returns.
    const FileVersion file(path);
    document->m_pDocFilter = format->open(*document, path, password);
    document->m_pDocFilter->file = file;
    return document;
}

// Web offices and shops hand out pages and messages under the name of a document, other programs plain text.
// None for any other file.
DocumentType FindTypeOfText(const std::string& path) {
    constexpr size_t kEnough = 1024;
    std::string start(kEnough, '\0');
    // Cuts the buffer to the bytes really read. A shorter file would otherwise keep zero bytes at
    // the end and fail the test for plain text.
    start.resize(CFile(path, FileMode::read).read(start.data(), start.size()));
    // A byte order mark or blank lines at the start would hide the first real character from the
    // starts_with tests below.
    const std::string_view text = html::Trimmed(start, "\xEF\xBB\xBF \t\r\n");
    const auto has = [&](std::string_view words) { return html::FindNoCase(text, words) != text.npos; };
    // Thrown and not returned as none, so that the caller doesn't go on to try the other Word
    // reader.
    if (text.starts_with("{\\rtf")) throw UnsupportedFile("a document in RTF");
    if (text.starts_with('<') && (has("<html") || has("<!doctype html") || has("<body") || has("<table")))
        return DocumentType::html;
    // Both headers are required, as one alone could be a phrase in ordinary text.
    if (has("mime-version:") && has("content-type:")) return DocumentType::mht;
    // Of the control characters only 9 to 13, tab to carriage return, pass. A zero byte, common in
    // binary files, rules plain text out.
    const auto isInText = [](char byte) { return byte >= ' ' || (byte >= '\t' && byte <= '\r'); };
    const bool isPlain = !text.empty() && !text.starts_with('<') && std::ranges::all_of(text, isInText);
    return isPlain ? DocumentType::plainText : DocumentType::none;
}

}  // namespace

DocumentType ClassifyDocumentPath(std::string_view path, FileFormat requested) {
    // A known extension beats the requested format.
    if (const Extension* extension = FindExtension(path)) return extension->type;
    // The request counts only for a path without an extension: "a.log" is plain text even when
    // DOCX is requested, while "a" is then opened as DOCX.
    if (!GetExtensionLower(path).empty()) return DocumentType::plainText;
    switch (requested) {
        case FileFormat::doc:
            return DocumentType::doc;
        case FileFormat::docx:
            return DocumentType::docx;
        case FileFormat::ppt:
            return DocumentType::ppt;
        case FileFormat::pptx:
            return DocumentType::pptx;
        case FileFormat::note:
            return DocumentType::note;
        default:
            return DocumentType::plainText;
    }
}

// A Word file that fails gets one more attempt. "a.doc" that holds a web page goes to the HTML
// reader; if its content is no known text and the reader did not know the kind, the DOCX reader
// tries it. An error in that attempt goes to the caller.
std::unique_ptr<CWpDocument> DocumentOpenByType(const std::string& path, DocumentType type,
                                                const std::string& password) {
    if (IsNoteNamedAsWord(type, path)) return OpenAs(DocumentType::note, path, password);
    try {
        return OpenAs(type, path, password);
    } catch (const EngineError& error) {
        if (type != DocumentType::doc && type != DocumentType::docx) throw;
        const DocumentType text = FindTypeOfText(path);
        // Another error, such as one about damage, says more than a second reader could, so it is
        // passed on unchanged.
        if (text == DocumentType::none && error.code() != kErrorUnknownFileKind) throw;
        const DocumentType other = type == DocumentType::doc ? DocumentType::docx : DocumentType::doc;
        return OpenAs(text != DocumentType::none ? text : other, path, password);
    }
}

namespace {

bool IsSameFile(const std::string& a, const RefString& b) {
    std::error_code missing;
    // With an error code, equivalent returns false and doesn't throw, so a target that doesn't
    // exist yet counts as another file.
    return std::filesystem::equivalent(a, Utf16ToUtf8(b), missing);
}

// Web pages have the widths of what stands in their lines.
void ReadWhole(CWpDocument& document, const TextFormat& target) {
    const auto read = IsWebType(target.type) ? finishLoading : finishReading;
    try {
        // Damage is noted and reading is called once more to go on with the rest. A second
        // failure, like any other kind of error, reaches the caller.
        read(document);
    } catch (const DamagedData&) {
        NoteCaughtError("rest of the document");
        read(document);
    }
}

// An unchanged document is saved as a copy of its file, with all that this holds.
bool FileHoldsMore(const CWpDocument& document) {
    // Stands before the test for changes: a document read only in part is incomplete even if
    // nobody has touched it.
    if (document.m_nLoadStatus < 0) return true;
    if (!document.m_bModified) return false;
    // Null for a new document without a filter, and for a filter that keeps no account of its
    // file's contents.
    const auto* file = dynamic_cast<const ContentsHolder*>(document.m_pDocFilter.get());
    if (file && file->losesDamagedParts(document)) return true;
    return document.m_pPackage && !IsWhole(*document.m_pPackage);
}

// What could be read of a file that is damaged, or larger than the memory, and what the user has written
// since, may go into another file. The old one may still be repaired, or opened elsewhere.
bool MayWriteRest(const CWpDocument& document, const std::string& path) {
    // Zero or more means that reading reached the end and only parts of the file were lost. Of the
    // failures, a damaged file and lack of memory are accepted, and neither for slides, whose
    // remaining pages would be missing.
    const int32_t status = document.m_nLoadStatus;
    const bool isReadInPart =
        status >= 0 || (!document.m_bSlides && (status == kErrorCannotOpen || status == kErrorOutOfMemory));
    return isReadInPart && !IsSameFile(path, document.m_Name) && !IsSameFile(path, document.m_WorkingPath);
}

}  // namespace

// Names the kinds of content that a save to this path would drop. An empty result can also mean
// that the path has no writable format, which SaveAsDispatch reports as an error.
Contents FindLostContents(CWpDocument& document, const std::string& path) {
    const TextFormat* target = FindTarget(document, path);
    if (!target) return {};
    // For a DOC target chart numbers are among these bits: a chart yields kPictures and
    // kChartNumbers, and only the second is left after the mask.
    const Contents homeless = ~target->keeps;
    Contents lost = ContentsOf(document, homeless);
    auto* file = dynamic_cast<ContentsHolder*>(document.m_pDocFilter.get());
    // Contents that the filter knows only from the file matter when the type changes, as a format
    // keeps what its own files have.
    if (file && target->type != document.m_nTypeCode) lost |= file->contentsInFile(document) & homeless;
    // Added without the mask, because notes do keep recordings and the bit is missing from
    // homeless.
    if (target->type == DocumentType::note && HasLostRecordings(document)) lost |= kRecordings;
    return lost;
}

// True when the whole document was written, false when only the part that could be read was. Both
// refusals are thrown before the writer starts.
bool SaveAsDispatch(CWpDocument& document, const std::string& path) {
    const TextFormat* target = FindTarget(document, path);
    if (!target) throw EngineError(kErrorUnknownFileKind, "documents cannot be written in this format");
    const WriteDocument write = target->write;
    // The presentation writers load the slides that they need, one at a time.
    if (write != ppt::PptFileSave && write != pptx::PptxFileSave) ReadWhole(document, *target);
    // Judged after ReadWhole, which may still run into damage.
    const bool isWhole = !FileHoldsMore(document);
    if (!isWhole && !MayWriteRest(document, path))
        throw EngineError(kErrorReadInPart, "the document is incomplete");
    // This and the next two objects live to the end of the function, so they are in force while
    // the writer runs and end in reverse order, also when it throws.
    std::optional<ChangesAccepted> accepted;
    // The two Word writers are left out because their formats keep tracked changes.
    if (!document.m_bSlides && write != DocFileSave && write != DocxFileSave) accepted.emplace(document);
    std::optional<LinksFromFolder> links;
    if (document.m_nTypeCode == DocumentType::html && write != TvkPackageSave) links.emplace(document, path);
    std::optional<ObjectsOnOwnPages> asOnPaper;
    if (write != html::exportHtml) asOnPaper.emplace(document);
    // SaveNote has to stand first: with isWhole in front, an incomplete note would not be written
    // at all.
    if (write == TvkPackageSave) return SaveNote(document, path) && isWhole;
    write(document, path);
    return isWhole;
}

}  // namespace kx
