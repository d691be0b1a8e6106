// What a link of a document may open when it is followed.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// In small letters, and empty for an address without one, such as "a.org:8080" or "#place".
std::string SchemeOf(std::string_view address);

// Whether an address leads out of the device or to a place in the document, as links of documents from others
// have to. Any other may run a script, start an app, open a file or a database of the device, or dial a code.
bool LeadsOutside(std::string_view address);

}  // namespace kx
