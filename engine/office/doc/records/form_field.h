// The fields of forms ([MS-DOC] 2.9.78). The data of one stand in the stream "Data", behind an empty head of
// a picture.
#pragma once

#include <string>

#include "engine/common/stream/byte_reader.h"

namespace kx::doc {

// What a check box or a drop-down list shows. Empty for a text, which is the field's result. Throws
// DamagedData.
std::u16string ReadFormFieldText(ByteReader data);

}  // namespace kx::doc
