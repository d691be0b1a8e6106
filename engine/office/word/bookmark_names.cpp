/*
 * Gives each bookmark name over 40 characters a shorter one that no other bookmark of the document
 * has. The constructor builds the whole table, and the two lookups only read it. A name that is
 * not in the table passes through unchanged.
 */
#include "engine/office/word/bookmark_names.h"

#include <algorithm>
#include <set>

#include "engine/common/text/utf8.h"
#include "engine/common/text/wide_text.h"
#include "engine/xwp/text/bookmark.h"

namespace kx::word {

BookmarkNames::BookmarkNames(const CBookmarkList& bookmarks) {
    constexpr size_t kLongest = 40;
    std::set<std::u16string, std::less<>> taken;
    // Names that fit are reserved before anything is cut, so a cut name can't collide with one
    // that comes later in the list.
    for (const auto& bookmark : bookmarks)
        if (const std::u16string_view name = bookmark->m_strName.view(); name.size() <= kLongest)
            taken.emplace(name);
    int32_t number = 1;
    for (const auto& bookmark : bookmarks) {
        const std::u16string_view name = bookmark->m_strName.view();
        if (name.size() <= kLongest || m_shortened.contains(name)) continue;
        std::u16string shortened(WStrCut(name, kLongest));
        // With two long names that begin with the same 40 characters, the first gets these, the
        // second 38 of them and "_2". The number isn't reset for the next name.
        while (!taken.insert(shortened).second) {
            const std::u16string ending = u'_' + Utf8ToUtf16(std::to_string(++number));
            shortened = std::u16string(WStrCut(name, kLongest - ending.size())) + ending;
        }
        m_shortened.emplace(name, shortened);
    }
}

std::u16string_view BookmarkNames::inFile(std::u16string_view name) const {
    const auto found = m_shortened.find(name);
    return found == m_shortened.end() ? name : found->second;
}

std::u16string BookmarkNames::inInstruction(std::u16string instruction) const {
    constexpr std::u16string_view kAround = u" \"";
    if (m_shortened.empty()) return instruction;
    for (size_t start = 0; (start = instruction.find_first_not_of(kAround, start)) != instruction.npos;) {
        const size_t length = std::min(instruction.find_first_of(kAround, start), instruction.size()) - start;
        const auto name = m_shortened.find(std::u16string_view(instruction).substr(start, length));
        if (name != m_shortened.end()) instruction.replace(start, length, name->second);
        // Continues behind the replacement, so that a new name is not looked up again.
        start += name == m_shortened.end() ? length : name->second.size();
    }
    return instruction;
}

}  // namespace kx::word
