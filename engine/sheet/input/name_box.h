// The short text above the sheet that names what is selected.
#pragma once

#include <optional>

#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsFrame;

class xlsNameBoxView {
public:
    // Hands the app the first there is of: the selected object's name, a defined name for the selection, the
    // function that is being typed, the size of a selection that is being made, the active cell. Never the
    // same twice.
    void update(const xlsFrame& frame);

private:
    std::optional<xlsStringBuffer> m_shownText;
};

}  // namespace kx::sheet
