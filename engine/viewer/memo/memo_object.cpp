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

MemoObject::MemoObject(RefString source) : sourcePath(std::move(source)) {}
MemoObject::~MemoObject() = default;

const MemoFontRecord* MemoObject::getFont(size_t index) const { return At(fonts, index); }
const MemoFormatRecord* MemoObject::getFormat(size_t index) const { return At(formats, index); }

int16_t MemoObject::internString(const RefString& text, uint8_t kind, int16_t extra) {
    return Intern<int16_t>(strings, {text, kind, extra}, [&](const MemoStringEntry& entry) {
        return entry.kind == kind && entry.extra == extra && entry.text == text;
    });
}

uint16_t MemoObject::internLineStyle(const MemoLineStyle& style) {
    return Intern<uint16_t>(lineStyles, style, [&](const auto& entry) { return entry == style; });
}

uint16_t MemoObject::internFont(const MemoFontRecord& font) {
    return Intern<uint16_t>(fonts, font, [&](const auto& entry) { return entry == font; });
}

MemoPage& MemoObject::addPage() { return *pages.emplace_back(std::make_unique<MemoPage>()); }

std::unique_ptr<MemoPage> MemoObject::takePage(size_t index) {
    return index < pages.size() ? std::move(pages[index]) : nullptr;
}

MemoPage* MemoObject::findMasterPage(int32_t masterKey) const {
    for (const auto& page : masterPages)
        if (page->masterKey == masterKey) return page.get();
    return nullptr;
}

MemoPage* MemoObject::addMasterPage(std::unique_ptr<MemoPage> page) {
    if (!page) return nullptr;
    if (MemoPage* known = findMasterPage(page->masterKey)) return known;
    return masterPages.emplace_back(std::move(page)).get();
}

void MemoObject::clear() {
    pages.clear();
    masterPages.clear();
    strings.clear();
    blobs.clear();
}

}  // namespace kx
