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
        case Record::CondFmt:
        case Record::CondFmt12:
        case Record::Dv:
            m_file.hasSkippedContent = true;
            break;
        default:
            break;
    }
}

void BiffDrawingReader::readChart() {
    m_file.hasSkippedContent = true;
    m_file.records.skipSubstream();
}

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
    constexpr uint16_t kDropDown = 0x14, kComment = 0x19, kMadeByApplication = 0x0100;
    BiffRecordStream& records = m_file.records;
    records.skip(4);
    const uint16_t type = records.readUInt16();
    m_currentObject = records.readUInt16();
    const bool isFilterButton = type == kDropDown && (records.readUInt16() & kMadeByApplication) != 0;
    if (type != kComment && !isFilterButton) m_file.hasSkippedContent = true;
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
