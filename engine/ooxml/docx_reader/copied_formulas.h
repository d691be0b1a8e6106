// Formulas stay formulas when they are copied into another DOCX document.
#pragma once

#include <memory>

#include "engine/office/word/file_marks.h"
#include "engine/xwp/clip/carried_marks.h"

namespace kx::docx {

// Null for a mark of anything else.
std::shared_ptr<const CarriedMark> CopyFormula(const word::FileMark* mark);

}  // namespace kx::docx
