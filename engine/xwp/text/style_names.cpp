/*
 * Translates the names of the app's headings and hands back other names as they came.
 */
#include "engine/xwp/text/style_names.h"

#include <algorithm>
#include <iterator>

namespace kx {

std::u16string_view UsualStyleName(std::u16string_view name) {
    struct Heading {
        std::u16string_view name, usual;
    };
    constexpr Heading kHeadings[] = {{u"Heading1", u"heading 1"}, {u"Heading2", u"heading 2"},
                                     {u"Heading3", u"heading 3"}, {u"Heading4", u"heading 4"},
                                     {u"Heading5", u"heading 5"}, {u"Heading6", u"heading 6"}};
    const auto found = std::ranges::find(kHeadings, name, &Heading::name);
    // The result is a view of a literal, which outlives the local table, or the caller's own view,
    // which lasts as long as its text.
    return found == std::end(kHeadings) ? name : found->usual;
}

}  // namespace kx
