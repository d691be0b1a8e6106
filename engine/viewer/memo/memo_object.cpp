/*
 * Keeps the pages and the tables that their items refer to by index. Interning reuses an equal
 * entry or appends one, so indexes already handed out stay valid until entries are removed or
 * moved. Fonts and line styles are searched one by one, strings through a hash index that catches
 * up with m_Strings on each call.
 */
#include "engine/viewer/memo/memo_object.h"

#include <algorithm>

#include "engine/common/errors.h"

namespace kx {

namespace {

// The index of the first equal entry, or of a new one.
template <typename Entry>
uint16_t Intern(std::vector<Entry>& table, const Entry& entry) {
    // Without a match this is the table's size, which is also where the new entry goes: 3 in a
    // table of three.
    const size_t index = std::ranges::find(table, entry) - table.begin();
    if (index > std::numeric_limits<uint16_t>::max())
        throw EngineError(kErrorOutOfMemory, "a table of the page-object model is full");
    if (index == table.size()) table.push_back(entry);
    return static_cast<uint16_t>(index);
}

// Points into the vector, so adding an entry may invalidate it.
template <typename Entry>
const Entry* At(const std::vector<Entry>& table, size_t index) {
    return index < table.size() ? &table[index] : nullptr;
}

}  // namespace

MemoObject::MemoObject(RefString source) : m_SourcePath(std::move(source)) {}
MemoObject::~MemoObject() = default;

const MemoFontRecord* MemoObject::getFont(size_t index) const { return At(m_Fonts, index); }
const MemoFormatRecord* MemoObject::getFormat(size_t index) const { return At(m_Formats, index); }

int16_t MemoObject::internString(const RefString& text, uint8_t kind, int16_t extra) {
    const auto hashOf = [](const RefString& string) {
        return std::hash<std::u16string_view>()(string.view());
    };
    if (m_StringsByHash.size() > m_Strings.size()) m_StringsByHash.clear();
    // Hashes only what was appended since the last call: with 3 of 5 strings known, entries 3 and
    // 4.
    for (size_t i = m_StringsByHash.size(); i < m_Strings.size(); ++i)
        m_StringsByHash.emplace(hashOf(m_Strings[i].m_Text), i);

    const auto [first, last] = m_StringsByHash.equal_range(hashOf(text));
    // The hash covers the text alone, so kind and extra are compared here, and the text again in
    // case of a collision.
    const auto found = std::find_if(first, last, [&](const auto& place) {
        const MemoStringEntry& entry = m_Strings[place.second];
        return entry.m_nKind == kind && entry.m_nExtra == extra && entry.m_Text == text;
    });
    if (found != last) return static_cast<int16_t>(found->second);
    if (m_Strings.size() > static_cast<size_t>(std::numeric_limits<int16_t>::max())) return -1;
    m_Strings.push_back({text, kind, extra});
    return static_cast<int16_t>(m_Strings.size() - 1);
}

uint16_t MemoObject::internLineStyle(const MemoLineStyle& style) {
    return Intern(m_LineStyles, style);
}

uint16_t MemoObject::internFont(const MemoFontRecord& font) {
    return Intern(m_Fonts, font);
}

MemoPage& MemoObject::addPage() { return *m_Pages.emplace_back(std::make_unique<MemoPage>()); }

MemoPage* MemoObject::findMasterPage(int32_t masterKey) const {
    for (const auto& page : m_MasterPages)
        if (page->m_Header.m_nMasterKey == masterKey) return page.get();
    return nullptr;
}

MemoPage* MemoObject::addMasterPage(std::unique_ptr<MemoPage> page) {
    if (!page) return nullptr;
    // The page passed in is destroyed here, so callers must go on with the returned one.
    if (MemoPage* known = findMasterPage(page->m_Header.m_nMasterKey)) return known;
    return m_MasterPages.emplace_back(std::move(page)).get();
}

void MemoObject::clear() {
    m_Pages.clear();
    m_MasterPages.clear();
    m_Strings.clear();
    // Holds positions in m_Strings, so both are emptied together.
    m_StringsByHash.clear();
    m_Blobs.clear();
}

}  // namespace kx
