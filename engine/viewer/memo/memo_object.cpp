#include "engine/viewer/memo/memo_object.h"

#include <algorithm>

#include "engine/common/errors.h"

namespace kx {

namespace {

// The index of the first entry that `isEqual`, or of a new one.
template <typename Index, typename Entry, typename IsEqual>
Index Intern(std::vector<Entry>& table, const Entry& entry, IsEqual isEqual) {
    const size_t index = std::find_if(table.begin(), table.end(), isEqual) - table.begin();
    if (index > static_cast<size_t>(std::numeric_limits<Index>::max()))
        throw EngineError(kErrorOutOfMemory, "a table of the page-object model is full");
    if (index == table.size()) table.push_back(entry);
    return static_cast<Index>(index);
}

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
    return Intern<int16_t>(m_Strings, {text, kind, extra}, [&](const MemoStringEntry& entry) {
        return entry.m_nKind == kind && entry.m_nExtra == extra && entry.m_Text == text;
    });
}

uint16_t MemoObject::internLineStyle(const MemoLineStyle& style) {
    return Intern<uint16_t>(m_LineStyles, style, [&](const auto& entry) { return entry == style; });
}

uint16_t MemoObject::internFont(const MemoFontRecord& font) {
    return Intern<uint16_t>(m_Fonts, font, [&](const auto& entry) { return entry == font; });
}

MemoPage& MemoObject::addPage() { return *m_Pages.emplace_back(std::make_unique<MemoPage>()); }

MemoPage* MemoObject::findMasterPage(int32_t masterKey) const {
    for (const auto& page : m_MasterPages)
        if (page->m_Header.m_nMasterKey == masterKey) return page.get();
    return nullptr;
}

MemoPage* MemoObject::addMasterPage(std::unique_ptr<MemoPage> page) {
    if (!page) return nullptr;
    if (MemoPage* known = findMasterPage(page->m_Header.m_nMasterKey)) return known;
    return m_MasterPages.emplace_back(std::move(page)).get();
}

void MemoObject::clear() {
    m_Pages.clear();
    m_MasterPages.clear();
    m_Strings.clear();
    m_Blobs.clear();
}

}  // namespace kx
