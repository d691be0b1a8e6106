#include "engine/ooxml/writer/docx/docx_writer.h"

#include "engine/common/platform.h"
#include "engine/common/scoped_value.h"
#include "engine/common/stream/file.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/office/storage/file_copy.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/xwp/model/document.h"

namespace kx::docx_writer {
namespace {

std::string ExtensionOf(std::string_view path) { return PartKey(getExtension(path)); }

// After "save as" in another format, the document's name is that of a file which holds less of it.
bool CopyUnchangedFile(const CWpDocument& document, const std::string& path) {
    const std::string own = Utf16ToUtf8(document.m_Name);
    if (document.m_bModified || document.m_nTypeCode != DocumentType::docx || !document.m_pPackage ||
        ExtensionOf(own) != ExtensionOf(path) || !FileExists(own))
        return false;
    CopyFileForSave(own, path);
    return true;
}

void writeDocument(DocxWriter& save, bool isTemplate) {
    save.pkg.relate("", OfficeRelationshipType("officeDocument"), kMainPart);
    PartWriter part(save, kMainPart, isTemplate ? "template.main" : "document.main", "w:document");
    WriteBackground(part);
    XmlElementNode& body = part.root().addChildElement("w:body");
    StoryWriter story(part, body);
    SectionWriter sections(save);
    for (const ExportSection& section : save.text.sections) {
        std::unique_ptr<XmlElementNode> properties = sections.write(section);
        if (&section != &save.text.sections.back()) {
            story.writeSection(section.paragraphs, std::move(properties));
            continue;
        }
        story.writeSection(section.paragraphs, nullptr);
        body.appendChild(std::move(properties));
    }
    part.finish();
}

// The styles of a file, and charts, name their colours by the theme that they came with.
void writeTheme(DocxWriter& save) {
    OpcPackage* source = save.namedStyles.source().empty() ? save.chartSource : save.source;
    const std::string own = source ? source->findPart({{"theme"}}) : "";
    if (source && source->hasItem(own))
        save.pkg.relate(kMainPart, OfficeRelationshipType("theme"),
                        save.pkg.copyPart(*source, own, "word/theme/theme"));
    else if (!save.pictureParts.empty() || !save.comments.empty())
        WriteTheme(save.pkg, kMainPart, "word/theme/theme1.xml");
}

}  // namespace
}  // namespace kx::docx_writer

namespace kx {

void DocxFileSave(CWpDocument& document, const std::string& path) {
    using namespace docx_writer;
    if (CopyUnchangedFile(document, path)) return;
    const ScopedValue current(g_pCurrentDocument, &document);
    DocxWriter save(document);
    writeDocument(save, ExtensionOf(path) == "dotx");
    // In this order: each may use what a later one lists.
    for (auto write : {WriteNotes, writeComments, writeNumbering, writeStyles, writeFontTable, writeSettings,
                       writeWebSettings, writeTheme, WriteProperties}) {
        write(save);
        ProgressTick();
        YieldToNextTask();
    }
    save.pkg.commit(path, document.m_LockPassword.view());
}

}  // namespace kx
