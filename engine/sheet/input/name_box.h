// The text of the name box above the sheet.
#pragma once

#include <optional>

#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsFrame;

class xlsNameBoxView {
public:
    // Sends the first available of these to the app: the name of the selected object, a defined name for the
    // selection, the function being typed, the size of a selection in progress, the active cell. Sends only
    // changes.
    void update(const xlsFrame& frame);

private:
    std::optional<xlsStringBuffer> m_shownText;
};

}  // namespace kx::sheet
