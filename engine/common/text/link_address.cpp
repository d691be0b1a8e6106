#include "engine/common/text/link_address.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "engine/common/stream/local_path.h"
#include "engine/common/text/characters.h"

namespace kx {

bool LeadsOutside(std::string_view address) {
    constexpr std::string_view kWithin[] = {"javascript",  "vbscript", "data", "intent",
                                            "android-app", "content",  "file"};
    // Those who open it pass over blanks and control characters, and decode what is escaped.
    std::string plain = DecodePercents(address);
    std::erase_if(plain, [](char c) { return c <= ' '; });
    StrToLowerInPlace(plain);
    const size_t colon = plain.find(':');
    if (colon == plain.npos) return true;
    const std::string_view scheme = std::string_view(plain).substr(0, colon);
    if (scheme == "tel") return plain.find_first_of("*#") == plain.npos;
    return std::ranges::find(kWithin, scheme) == std::end(kWithin);
}

}  // namespace kx
