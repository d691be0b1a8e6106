// The fields of forms ([MS-DOC] 2.9.78 FFData). Their data is in the stream "Data", after the header of an
// empty picture.
#pragma once

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/office/word/form_field.h"

namespace kx::doc {

// Throws DamagedData.
word::FormField ReadFormField(ByteReader data);
void WriteFormField(const word::FormField& field, ByteWriter& out);

}  // namespace kx::doc
