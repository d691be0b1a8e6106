/*
 * Saves a document in one of three ways, tried in turn: as a copy of its own unchanged file, as a
 * new package that takes parts over from that file, or, when that file proves damaged, as a
 * package made without it. Each attempt has its own DocxWriter, whose package and lists are shared
 * by the functions here. The replaced parts are announced first, then the main part is written,
 * then the parts that depend on what it gathered. The package is committed last.
 */
#include "engine/ooxml/writer/docx/docx_writer.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/scoped_value.h"
#include "engine/common/stream/file.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/office/storage/file_copy.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"

namespace kx::docx_writer {
namespace {

std::string ExtensionOf(std::string_view path) { return PartKey(getExtension(path)); }

// After "save as" in another format, the document's path is that of a file with less content.
bool CopyUnchangedFile(const CWpDocument& document, const std::string& path) {
    // A changed document, or one of another type, always goes through a full save. The filter is
    // needed because it holds the version of the file to copy.
    if (document.m_bModified || document.m_nTypeCode != DocumentType::docx || !document.m_pPackage ||
        !document.m_pDocFilter)
        return false;
    const FileVersion& own = document.m_pDocFilter->file;
    // A template and a document have different content types for their main part, so a "docx" file
    // copied to a "dotx" path would carry the wrong one.
    if (ExtensionOf(own.path()) != ExtensionOf(path) || !own.isOnDisk()) return false;
    CopyFileForSave(own.path(), path);
    return true;
}

void writeDocument(DocxWriter& save, bool isTemplate) {
    save.pkg.relate("", OfficeRelationshipType("officeDocument"), kMainPart);
    // Null when nothing is taken over; the story then gets an empty XmlSource in place of the old
    // body.
    const SourceFilePart* file = save.file ? &save.file.main() : nullptr;
    PartWriter part(save, kMainPart, isTemplate ? "template.main" : "document.main", "w:document", file);
    WriteBackground(part);
    XmlElementNode& body = part.root().addChildElement("w:body");
    StoryWriter story(part, body, file ? file->root().child("body") : XmlSource());
    std::vector<std::span<const Paragraph>> texts;
    for (const ExportSection& section : save.text.sections) texts.emplace_back(section.paragraphs);
    // The story gets the paragraphs of all sections before the first one is written. The spans
    // only point into save.text.sections.
    story.startSections(texts);
    SectionWriter sections(save);
    for (const ExportSection& section : save.text.sections) {
        std::unique_ptr<XmlElementNode> properties =
            sections.write(section, story.placeInFile(section.paragraphs));
        // WordprocessingML keeps the properties of a section in its last paragraph, except those
        // of the final section, which end the body. Of three sections, the first two hand theirs
        // to writeSection and the third has them appended after its text. The test compares
        // addresses, so the loop must go by reference.
        if (&section != &save.text.sections.back()) {
            story.writeSection(section.paragraphs, std::move(properties));
            continue;
        }
        story.writeSection(section.paragraphs, nullptr);
        body.appendChild(std::move(properties));
    }
    part.finish();
}

// The styles of the original file, and charts, refer to colours of its theme.
void writeTheme(DocxWriter& save) {
    OpcPackage* source = save.themeSource();
    const std::string own = source ? source->findPart({{"theme"}}) : "";
    // Looks at the links of the new main part, so it gives the right answer only after
    // writeDocument.
    const bool hasCharts =
        save.pkg.linksOf(kMainPart).findFirstByType(OfficeRelationshipType("chart")) != nullptr;
    // A file that had charts but no theme is left without one; a new theme is for charts that the
    // source did not have. A save without a file also gets one for pictures or comments.
    const bool gainsCharts = hasCharts && (!save.source || save.source->findPart({{"chart"}}).empty());
    if (source && source->hasItem(own))
        save.pkg.relate(kMainPart, OfficeRelationshipType("theme"),
                        save.pkg.copyPart(*source, own, "word/theme/theme"));
    else if (gainsCharts || (!save.file && (!save.pictureParts.empty() || !save.comments.empty())))
        WriteTheme(save.pkg, kMainPart, "word/theme/theme1.xml");
}

// In an attribute; the text of a document may be about relationships.
bool NamesRelationship(std::string_view text, const std::string& id) {
    // Both quotes are part of the pattern, so "rId1" is not found in "rId12". The character before
    // the equals sign must be able to end an attribute's name, which rules out a space or a digit.
    for (const char quote : {'"', '\''})
        for (size_t at = 0; (at = text.find('=' + (quote + id) + quote, at)) != text.npos; ++at)
            if (at > 0 && text[at - 1] >= 'A') return true;
    return false;
}

// What the main part has one of, and other parts may lead to as well.
constexpr std::string_view kWrittenKinds[] = {"styles",    "numbering", "settings",
                                              "footnotes", "endnotes",  "comments"};

void AnnounceParts(DocxWriter& save) {
    if (!save.file) return;
    OpcPackage& source = save.file.package();
    save.pkg.announcePart(kMainPart, source, save.file.main().name());
    for (const std::string_view kind : kWrittenKinds) {
        // The two names may differ: one is where this save puts the part, the other where the file
        // has it. Without an old part only the new name is announced.
        const std::string name = DocxWriter::partName(kind), replaced = source.findPart({{kind}});
        if (replaced.empty())
            save.pkg.announcePart(name);
        else
            save.pkg.announcePart(name, source, replaced);
    }
}

// What the main part leads to and its text does not name: the data of forms, the people who wrote comments,
// macros.
void CopyOtherParts(DocxWriter& save) {
    if (!save.file) return;
    OpcPackage& source = save.file.package();
    const std::string_view text = save.file.main().root().text;
    for (const OpcRelationship& link : source.relationshipsOf(save.file.main().name()).all()) {
        // The last step of the type's address, such as "comments". Without a slash, rfind gives
        // npos, which plus 1 is 0, so the whole type is used.
        const std::string_view kind = std::string_view(link.type).substr(link.type.rfind('/') + 1);
        // The prefix also covers kinds such as "commentsExtended", which have no use once the
        // document has no comments.
        const bool isOfComments = kind.starts_with("comments") && save.comments.empty();
        const bool isWritten = kind == "theme" || std::ranges::count(kWrittenKinds, kind) > 0;
        if (link.isExternal || isOfComments || isWritten || NamesRelationship(text, link.id) ||
            !source.hasItem(link.target))
            continue;
        save.pkg.relate(kMainPart, link.type, save.pkg.copyPart(source, link.target), link.id);
    }
}

}  // namespace
}  // namespace kx::docx_writer

namespace kx {

static void Save(CWpDocument& document, const std::string& path, bool takesOverFile) {
    using namespace docx_writer;
    DocxWriter save(document, takesOverFile);
    // Must come before the first part is copied, as copied parts may link to the ones announced
    // here.
    AnnounceParts(save);
    writeDocument(save, ExtensionOf(path) == "dotx");
    // In this order, since each may add to the lists of the later ones.
    for (auto write : {WriteNotes, writeComments, writeNumbering, writeStyles, writeFontTable, writeSettings,
                       writeWebSettings, writeTheme, CopyOtherParts, WriteProperties}) {
        write(save);
        ProgressTick();
        YieldToNextTask();
    }
    // Nothing before this call is given the path to write to, so an attempt that meets a damaged
    // part ends before its commit.
    save.pkg.commit(path, document.m_LockPassword.view());
}

void DocxFileSave(CWpDocument& document, const std::string& path) {
    if (docx_writer::CopyUnchangedFile(document, path)) return;
    try {
        // Only DamagedData leads to the second attempt; other errors go to the caller at once. The
        // second attempt is outside the try block, so its errors reach the caller too.
        return Save(document, path, true);
    } catch (const DamagedData&) {
        NoteCaughtError("save");  // a part of the document's file cannot be read
    }
    Save(document, path, false);
}

}  // namespace kx
