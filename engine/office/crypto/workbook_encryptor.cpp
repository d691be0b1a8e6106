/*
 * Enciphers the records of a workbook with RC4 while leaving their headers and sizes as they are.
 * The key stream depends on the position in the stream, so the record from filePass must be in
 * place before encryptRecords runs; putting it in later would shift all that follows.
 */
#include "engine/office/crypto/workbook_encryptor.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/office/crypto/workbook_decryptor.h"

namespace kx {

WorkbookEncryptor::WorkbookEncryptor(std::u16string_view password) : m_codec(kWorkbookBlockSize, password) {}

// [MS-XLS] 2.4.117, with the EncryptionHeader of [MS-OFFCRYPTO] 2.3.6.1
ByteWriter WorkbookEncryptor::filePass() const {
    constexpr uint16_t kRc4 = 1;
    ByteWriter data;
    m_codec.writeHeader(data.u16(kRc4));
    return data;
}

void WorkbookEncryptor::encryptRecords(CStream& plain, CStream& target) {
    constexpr size_t kRecordsPerStep = 4096;
    std::vector<uint8_t> data;
    plain.seek(0);
    for (size_t count = 1; plain.left() > 0; ++count) {
        uint16_t id, size;
        plain >> id >> size;
        data.resize(size);
        // Taken after the 4 bytes of the header, as the reader counts it.
        const size_t position = plain.tell();
        plain.readExactly(data.data(), size);
        const size_t plainSize = std::min(PlainSizeOfRecord(id), data.size());
        m_codec.decode(position + plainSize, std::span(data).subspan(plainSize));
        target << id << size;
        target.write(data.data(), size);
        if (count % kRecordsPerStep == 0) YieldToNextTask();
    }
}

}  // namespace kx
