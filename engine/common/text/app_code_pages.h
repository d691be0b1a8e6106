// Code pages that the app converts (KxCodeConversion), for phones that keep their ICU library to themselves.
//
// A question to the app lets other tasks run, and texts are also converted while something is drawn, or byte
// by byte. So the app is asked once for a code page, and the answer kept as a table. Only those whose codes
// are longer or depend on what was before them are asked for with each text.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/text/icu.h"

namespace kx {

// Both return an empty text if the app does not know the code page.
std::u16string DecodeWithApp(int codePage, std::string_view text);
std::string EncodeWithApp(int codePage, std::u16string_view text, Unmapped unmapped);

}  // namespace kx
