/*
 * Tests a list of media against a page width by reading each query once, from left to right. A
 * query fails at its first word or condition that does not fit, and counts if nothing fails; one
 * that counts is enough for the list. Nothing is kept between calls.
 */
#include "engine/html/css/media_query.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/html/css/lengths.h"
#include "engine/html/text/ascii.h"

namespace kx::html {
namespace {

// The content of "(min-width: 40em)" or "(width >= 600px)".
bool IsMet(std::string_view condition, int32_t pageWidth) {
    const auto isAtLeast = [&](std::string_view length) { return pageWidth >= lengthTextToTwips(length); };
    const auto isAtMost = [&](std::string_view length) { return pageWidth <= lengthTextToTwips(length); };
    std::string_view value = condition;
    const std::string_view name = Trimmed(TakeUpTo(value, ":"));
    value = Trimmed(value);
    if (EqualsNoCase(name, "min-width") || EqualsNoCase(name, "min-device-width")) return isAtLeast(value);
    if (EqualsNoCase(name, "max-width") || EqualsNoCase(name, "max-device-width")) return isAtMost(value);
    if (EqualsNoCase(name, "prefers-color-scheme")) return EqualsNoCase(value, "light");
    // The other form, "width >= 600px": `limit` becomes "= 600px", then "600px", which is 9000
    // twips. ">" counts like ">=", and "<" like "<=".
    std::string_view limit = condition;
    if (!EqualsNoCase(Trimmed(TakeUpTo(limit, "<>")), "width") || limit.empty()) return false;
    // There is a sign to find, since `limit` would be empty without one.
    const bool isLeast = condition[condition.find_first_of("<>")] == '>';
    limit = Trimmed(limit, "= \t\n\r\f");
    return isLeast ? isAtLeast(limit) : isAtMost(limit);
}

bool MatchesQuery(std::string_view query, int32_t pageWidth) {
    bool isInverted = false;
    while (!(query = Trimmed(query)).empty()) {
        if (query.starts_with('(')) {
            query.remove_prefix(1);
            // After "not" a condition must fail instead, so a result that equals `isInverted` ends
            // the query.
            if (IsMet(TakeUpTo(query, ")"), pageWidth) == isInverted) return false;
            continue;
        }
        const std::string_view word = TakeUpTo(query, " \t\n\r\f");
        if (EqualsNoCase(word, "not")) {
            isInverted = true;
        } else if (!EqualsNoCase(word, "and") && !EqualsNoCase(word, "only")) {
            // "print" fails here, and so does "not screen"; "not print" counts at once.
            const bool isScreen = EqualsNoCase(word, "screen") || EqualsNoCase(word, "all");
            if (isScreen == isInverted) return false;
            if (isInverted) return true;  // whatever the conditions are
        }
    }
    return true;
}

}  // namespace

bool MatchesScreen(std::string_view media, int32_t pageWidth) {
    const std::vector<std::string_view> queries = Split(media, ",");
    return queries.empty() || std::ranges::any_of(queries, [&](std::string_view query) {
               return MatchesQuery(query, pageWidth);
           });
}

}  // namespace kx::html
