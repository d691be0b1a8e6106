#include "engine/office/xls/drawing_reader.h"

#include "engine/office/xls/xls_reader.h"
#include "engine/sheet/model/blip.h"

namespace kx::xls {

using namespace sheet;

void BiffDrawingReader::readSheetRecord(xlsSheet& sheet) {
    switch (m_file.records.id()) {
        case Record::Bof:
            readChart();
            break;
        case Record::Obj:
            readObject();
            break;
        case Record::TxO:
            readText();
            break;
        case Record::BkHim:
            readBackground(sheet);
            break;
        default:
            break;
    }
}

void BiffDrawingReader::readChart() { m_file.records.skipSubstream(); }

void BiffDrawingReader::finishSheet(xlsSheet& sheet) {
    for (CellCommentRecord& comment : sheet.comments.comments) {
        auto found = m_texts.find(comment.objectId);
        if (comment.runs.empty() && found != m_texts.end()) comment.runs.push_back({found->second});
    }
    std::erase_if(sheet.comments.comments,
                  [](const CellCommentRecord& comment) { return comment.runs.empty(); });
    m_texts.clear();
}

// [MS-XLS] 2.5.143 FtCmo; the older version has the id at the same place.
void BiffDrawingReader::readObject() {
    m_file.records.skip(6);
    m_currentObject = m_file.records.readUInt16();
}

// [MS-XLS] 2.4.329: the characters follow in Continue records.
void BiffDrawingReader::readText() {
    BiffRecordStream& records = m_file.records;
    records.skip(10);
    uint16_t length = records.readUInt16();
    records.skip(records.left());
    m_texts[m_currentObject] = records.readString(length);
}

// [MS-XLS] 2.4.19: a bitmap without its file header, which it gets here.
void BiffDrawingReader::readBackground(xlsSheet& sheet) {
    constexpr uint32_t kFileHeaderSize = 14, kCoreHeaderSize = 12;
    m_file.records.skip(8);
    std::vector<uint8_t> bitmap = m_file.records.readRest();
    CMemStream file;
    file << uint8_t{'B'} << uint8_t{'M'} << static_cast<uint32_t>(kFileHeaderSize + bitmap.size())
         << uint32_t{0} << kFileHeaderSize + kCoreHeaderSize;
    file.write(bitmap.data(), bitmap.size());
    file.seek(0);
    sheet.backgroundPicture = m_file.workbook.addBlip({.data = SharedBytes(file.readRest())});
}

}  // namespace kx::xls
