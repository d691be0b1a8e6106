#include "engine/office/doc/writer/save.h"

#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/office/doc/filter.h"
#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/writer/stories.h"
#include "engine/office/doc/writer/streams.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/file_copy.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

constexpr uint8_t kWordDocumentClass[] = {0x06, 0x09, 0x02, 0, 0, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0, 0, 0x46};

const doc::DocFilter* FilterOf(const CWpDocument& document) {
    return dynamic_cast<const doc::DocFilter*>(document.m_pDocFilter.get());
}

// Its last save may have been in another format.
bool IsUnchangedDocFile(const CWpDocument& document) {
    CFile file;
    uint8_t start[8];
    return !document.m_bModified && FilterOf(document) && document.m_WorkingPath.isEmpty() &&
           file.open(Utf16ToUtf8(document.m_Name.view()), FileMode::read) &&
           file.read(start, sizeof start) == sizeof start && IsCompoundSignature(start);
}

void copySummaryInformation(const CWpDocument& document, CompoundFileWriter& writer) {
    const doc::DocFilter* filter = FilterOf(document);
    for (std::u16string_view name : {u"\5SummaryInformation", u"\5DocumentSummaryInformation"})
        if (std::unique_ptr<CStream> stream = filter ? filter->file().storage.openStream(name) : nullptr)
            writer.addStream(name, std::move(stream));
}

}  // namespace

void doc::WriteDocFile(CWpDocument& document, CStream& out) {
    DocWriterState state(document);
    collectStories(state);
    CMemStream table;
    CFile wordDocument = CFile::temporary();
    writeStreams(state, wordDocument, table);

    CompoundFileWriter writer;
    writer.setRootClassId(kWordDocumentClass);
    writer.addStream(u"1Table", Borrowed(table));
    writer.addStream(u"WordDocument", Borrowed(wordDocument));
    if (state.data.getSize() != 0) writer.addStream(u"Data", Borrowed(state.data));
    copySummaryInformation(document, writer);
    writer.write(out);
}

void DocFileSave(CWpDocument& document, const std::string& path) {
    if (IsUnchangedDocFile(document)) return CopyFileForSave(Utf16ToUtf8(document.m_Name.view()), path);
    FileReplacement replacement(path);
    doc::WriteDocFile(document, replacement.file());
    replacement.commit();
}

}  // namespace kx
