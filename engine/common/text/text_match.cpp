/*
 * Finds for each letter or item of a changed text the place in the old one that it comes from.
 * FindCommon() pairs what both have in common, and the gaps between the pairs are what changed.
 * For text, TextMatcher matches the gaps again in smaller units, from paragraphs to words to
 * letters, and adds the origins in the order of the new text. For lists, MatchItems() fills a gap
 * from the old items in it.
 */
#include "engine/common/text/text_match.h"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace kx {

namespace {

using Items = std::vector<std::u32string_view>;
using Pairs = std::vector<std::pair<size_t, size_t>>;

// The longest common subsequence of two ranges, which begin at `start` in both. Skipped for very long ranges,
// which are probably unrelated.
void MatchMiddle(std::span<const std::u32string_view> before, std::span<const std::u32string_view> after,
                 size_t start, Pairs& pairs) {
    constexpr size_t kMostCells = 1 << 20;
    const size_t width = after.size() + 1;
    // Dividing avoids an overflow of the product. The limit also keeps the lengths within 16 bits,
    // as the shorter range has at most 1023 items.
    if (before.size() + 1 > kMostCells / width) return;
    std::vector<uint16_t> lengths((before.size() + 1) * width);
    const auto length = [&](size_t i, size_t k) -> uint16_t& { return lengths[i * width + k]; };
    // Each cell holds the length for what remains from i and k on, so the table is filled from the
    // end. Its last row and column stay 0.
    for (size_t i = before.size(); i-- > 0;) {
        for (size_t k = after.size(); k-- > 0;)
            length(i, k) = before[i] == after[k] ? static_cast<uint16_t>(length(i + 1, k + 1) + 1)
                                                 : std::max(length(i + 1, k), length(i, k + 1));
    }
    for (size_t i = 0, k = 0; i < before.size() && k < after.size();) {
        if (before[i] == after[k])
            pairs.emplace_back(start + i++, start + k++);
        else
            ++(length(i + 1, k) >= length(i, k + 1) ? i : k);
    }
}

// The indexes of matching items, ascending. The last pair is that of the two ends.
Pairs FindCommon(const Items& before, const Items& after, bool searchesMiddle) {
    const size_t shorter = std::min(before.size(), after.size());
    size_t head = 0, tail = 0;
    while (head < shorter && before[head] == after[head]) ++head;
    // The tail stops at the head, so that no item is paired twice: the letters of "aa" and "a"
    // give a head of 1 and no tail.
    while (head + tail < shorter && before[before.size() - 1 - tail] == after[after.size() - 1 - tail])
        ++tail;
    Pairs pairs;
    for (size_t i = 0; i < head; ++i) pairs.emplace_back(i, i);
    if (searchesMiddle)
        MatchMiddle(std::span(before).subspan(head, before.size() - head - tail),
                    std::span(after).subspan(head, after.size() - head - tail), head, pairs);
    // Runs from `tail` down to 0, where 0 gives the pair of the ends.
    for (size_t i = tail + 1; i-- > 0;) pairs.emplace_back(before.size() - i, after.size() - i);
    return pairs;
}

// Larger units are matched first, since different words may have some letters in common.
enum class Unit : uint8_t { paragraph, word, letter };

Items Split(std::u32string_view text, Unit unit) {
    Items items;
    while (!text.empty()) {
        const size_t length = unit == Unit::paragraph ? std::min(text.find(U'\n'), text.size() - 1) + 1
                              : unit == Unit::word    ? std::max<size_t>(text.find_first_of(U" \t\v\n"), 1)
                                                      : 1;
        items.push_back(text.substr(0, length));
        text.remove_prefix(items.back().size());
    }
    return items;
}

class TextMatcher {
public:
    explicit TextMatcher(std::u32string_view before) : m_before(before) {}

    // `before` is a part of the original text.
    void match(std::u32string_view before, std::u32string_view after, Unit unit) {
        const Items old = Split(before, unit), now = Split(after, unit);
        const char32_t *oldRest = before.data(), *rest = after.data();
        for (const auto& [i, k] : FindCommon(old, now, unit != Unit::letter)) {
            const std::u32string_view kept = i < old.size() ? old[i] : before.substr(before.size());
            const char32_t* place = k < now.size() ? now[k].data() : after.data() + after.size();
            // The gap comes before the pair, which keeps the origins in the order of the new text.
            // At the pair of the ends `kept` is empty, so only the last gap is closed.
            matchChanged({oldRest, kept.data()}, {rest, place}, unit);
            for (const char32_t& letter : kept) origins.push_back({indexOf(&letter), true});
            oldRest = kept.data() + kept.size();
            rest = place + kept.size();
        }
    }

    std::vector<MatchedItem> origins;

private:
    size_t indexOf(const char32_t* letter) const { return static_cast<size_t>(letter - m_before.data()); }

    // New text gets the properties of the text that it replaces, or else of the text before it, except at the
    // start of a paragraph.
    void matchChanged(std::u32string_view gone, std::u32string_view added, Unit unit) {
        if (added.empty()) return;
        if (!gone.empty() && unit != Unit::letter)
            return match(gone, added, unit == Unit::paragraph ? Unit::word : Unit::letter);
        const size_t place = indexOf(gone.data());
        const bool followsOn =
            gone.empty() && place > 0 && (m_before[place - 1] != U'\n' || added.back() == U'\n');
        // Text added behind "ab" gets index 1. Where a paragraph starts at index 2, added text
        // gets 2, but a whole paragraph with its line end gets 1. The limit serves text added
        // behind a final line end.
        origins.insert(origins.end(), added.size(), {std::min(place - followsOn, m_before.size() - 1)});
    }

    std::u32string_view m_before;
};

}  // namespace

std::vector<MatchedItem> MatchText(std::u32string_view before, std::u32string_view after) {
    TextMatcher matcher(before);
    matcher.match(before, after, Unit::paragraph);
    return std::move(matcher.origins);
}

std::vector<MatchedItem> MatchItems(std::span<const std::u32string> before,
                                    std::span<const std::u32string> after) {
    std::vector<MatchedItem> origins;
    // The first old item not yet used. New items in a gap take the old ones there in turn and then
    // repeat the one before: from A B C to A X Y C the indexes are 0, 1, 1, 2.
    size_t next = 0;
    for (const auto& [i, k] :
         FindCommon({before.begin(), before.end()}, {after.begin(), after.end()}, true)) {
        while (origins.size() < k) origins.push_back({next < i ? next++ : std::max<size_t>(next, 1) - 1});
        if (k < after.size()) origins.push_back({i, true});
        next = i + 1;
    }
    return origins;
}

size_t ParagraphOrigin(std::span<const MatchedItem> origins) {
    const auto kept = std::ranges::find_if(origins, &MatchedItem::isKept);
    // There must be at least one origin. The first kept letter decides, even if new ones stand
    // before it.
    return (kept != origins.end() ? *kept : origins.front()).index;
}

}  // namespace kx
