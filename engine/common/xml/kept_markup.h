// The text of an element that is being read, for who gives it back as it was.
#pragma once

#include <string>

namespace kx {

class SaxReaderContext;

// For handlers, at the start of an element that they ask the end of: there TakeMarkup gives the whole element
// as text. False, and nothing happens, within an element for which that holds already.
bool KeepMarkup(const SaxReaderContext& reader);
std::string TakeMarkup(const SaxReaderContext& reader);

}  // namespace kx
