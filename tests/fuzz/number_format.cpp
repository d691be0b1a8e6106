// Any text as the code of a number format. It shows every kind of value, and can be written again.
#include "engine/sheet/number_format/number_format.h"

#include "engine/common/text/utf8.h"
#include "engine/sheet/formula/operand.h"
#include "engine/sheet/number_format/formatted_text.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace kx::sheet;
    const kx::RefString code = kx::Utf8ToRefString({reinterpret_cast<const char*>(data), size});
    const xlsNumberFormat format = xlsNumberFormat::fromFile(code.view());
    const xlsOperand values[] = {0,     -0.4, 1e-300,        39479.999999, 2958465.9999999,
                                 1e308, true, CellError::NA, code};
    for (const xlsOperand& value : values) {
        xlsFormattedText shown;
        format.formatValue(value, shown);
        shown.insertFill(3);
        shown.fitGeneral();
        shown.withBlanks();
        format.roundToDisplayed(value.getValue());
    }
    xlsNumberFormat::fromFile(format.writeCode());
    return 0;
}
