// What a link of a document may open when it is followed.
#pragma once

#include <string_view>

namespace kx {

// Whether an address leads out of the device, as links of documents from others have to. One that runs a
// script, starts another app, opens a file or a database of the device, or dials a code does not.
bool LeadsOutside(std::string_view address);

}  // namespace kx
