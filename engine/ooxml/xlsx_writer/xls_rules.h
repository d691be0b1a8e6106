// The conditional formats, the validation and the tab colour of a sheet that came from an XLS file.
#pragma once

#include "engine/ooxml/xlsx_writer/save_state.h"

namespace kx::xlsx::writer {

// Each adds nothing for a sheet that did not.
void WriteTabColorOfXls(XmlElementNode& properties, const sheet::xlsSheet& sheet);
// The looks of the formats go to `save.ruleLooks`, and from there into the styles.
void WriteRulesOfXls(XmlElementNode& worksheet, XlsxWriter& save, const sheet::xlsSheet& sheet);

}  // namespace kx::xlsx::writer
