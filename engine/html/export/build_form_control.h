// Writes a frame that was read from a form control as that control again, with its present text.
#pragma once

#include "engine/html/export/page_writer.h"

namespace kx::html {

void buildFormControl(HtmlTextBuffer& out, const CFrame& frame);

}  // namespace kx::html
