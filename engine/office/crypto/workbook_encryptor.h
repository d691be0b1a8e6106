// Protects XLS workbooks with a password, in the way that workbook_decryptor.h reads.
#pragma once

#include <string_view>

#include "engine/common/stream/byte_writer.h"
#include "engine/common/stream/stream.h"
#include "engine/office/crypto/office_codecs.h"

namespace kx {

class WorkbookEncryptor {
public:
    // Throws EngineError for a password that is too long for the format.
    explicit WorkbookEncryptor(std::u16string_view password);

    // The data of the record FILEPASS, which follows the first BOF.
    ByteWriter filePass() const;
    // Copies the whole stream of a workbook, with that record in it.
    void encryptRecords(CStream& plain, CStream& target);

private:
    Rc4Codec m_codec;
};

}  // namespace kx
