/*
 * Finds the code page of an encoding from its lower-case name: a known prefix, then a number
 * within the range for that prefix, added to a base.
 */
#include "engine/common/xml/xml_encoding.h"

#include <string>

#include "engine/common/text/characters.h"
#include "engine/common/xml/xml_values.h"

namespace kx {

int SingleByteCodePage(std::string_view encoding) {
    struct Family {
        std::string_view name;
        int first, last;
        int base;  // of its code pages
    };
    constexpr Family kFamilies[] = {
        {"windows-", 1250, 1258, 0}, {"cp", 1250, 1258, 0}, {"iso-8859-", 1, 15, 28590}};
    std::string name(encoding);
    StrToLowerInPlace(name);
    for (const auto& [family, first, last, base] : kFamilies) {
        // "ISO-8859-2" gives 28590 + 2 = 28592, "windows-1252" gives 1252. A failed parse counts
        // as 0, which is below each range.
        const int number =
            name.starts_with(family) ? ParseBounded(name.substr(family.size())).value_or(0) : 0;
        if (number >= first && number <= last) return base + number;
    }
    return 0;
}

}  // namespace kx
