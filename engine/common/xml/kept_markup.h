// Records the markup of an element while it is being parsed, for writers that put it back unchanged.
#pragma once

#include <string>

namespace kx {

class SaxReaderContext;

// A handler calls KeepMarkup at the start of an element, with `wantEnd` set, and TakeMarkup at its end to get
// the whole element as text. Elements within it may be recorded, too.
void KeepMarkup(const SaxReaderContext& reader);
std::string TakeMarkup(const SaxReaderContext& reader);

}  // namespace kx
