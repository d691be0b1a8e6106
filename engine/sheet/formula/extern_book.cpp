/*
 * Describes another workbook from one of two sources: the open workbook while one is bound, else
 * the names kept here. Lookups go through fileName, sheetCount and sheetNameAt, which choose the
 * source.
 */
#include "engine/sheet/formula/extern_book.h"

#include <algorithm>

#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

std::u16string_view WithoutFolders(std::u16string_view path) {
    const auto separator = std::find_if(path.rbegin(), path.rend(), IsPathSeparator);
    // The base of a reverse iterator is the place after the separator; without a separator it is
    // the start, so the whole path remains.
    return {separator.base(), path.end()};
}

RefString xlsExternBook::fileName() const { return m_workbook ? m_workbook->name() : m_fileName; }

RefString xlsExternBook::baseName() const { return WithoutFolders(fileName().view()); }

int32_t xlsExternBook::sheetCount() const {
    return m_workbook ? m_workbook->sheetCount() : static_cast<int32_t>(m_sheetNames.size());
}

RefString xlsExternBook::sheetNameAt(int32_t index) const {
    if (index < 0 || index >= sheetCount()) return {};
    return m_workbook ? m_workbook->getSheet(index)->name() : m_sheetNames[index];
}

int32_t xlsExternBook::indexOfSheet(const RefString& name) const {
    for (int32_t index = 0; index < sheetCount(); ++index)
        if (equalsIgnoreCase(sheetNameAt(index).view(), name.view())) return index;
    return -1;
}

int32_t xlsExternBook::findOrAddSheet(const RefString& name) {
    // An open workbook has its own sheets, so a missing one is not added and gives -1.
    if (const int32_t index = indexOfSheet(name); index >= 0 || m_workbook) return index;
    m_sheetNames.push_back(name);
    return sheetCount() - 1;
}

xlsExternName& xlsExternBook::findOrAddExternName(const RefString& name) {
    const auto found = std::ranges::find(m_names, name, &xlsExternName::name);
    if (found != m_names.end()) return *found;
    // A deque keeps references to its elements valid when it grows at the end, so tokens can point
    // to these names.
    return m_names.emplace_back(
        xlsExternName{name, m_kind == Kind::AddIns ? FindAddInFunction(name.view()) : nullptr});
}

void xlsExternBook::beginSheetCache(int32_t sheetIndex) {
    m_currentCache = sheetIndex;
    // Earlier values of the sheet are dropped. A negative index makes addCachedRow ignore the rows
    // that follow.
    if (sheetIndex >= 0) m_cachedSheets[sheetIndex].clear();
}

void xlsExternBook::addCachedRow(int32_t row, int32_t firstColumn, std::span<const xlsOperand> values) {
    if (m_currentCache < 0) return;
    for (const xlsOperand& value : values) m_cachedSheets[m_currentCache][{row, firstColumn++}] = value;
}

void xlsExternBook::unbind() {
    // A workbook must be bound here. Its names are copied before m_workbook becomes null, since
    // fileName and the loop take them from it.
    m_fileName = fileName();
    m_sheetNames.clear();
    for (const auto& sheet : m_workbook->sheets()) m_sheetNames.push_back(sheet->name());
    m_cachedSheets.clear();
    m_workbook = nullptr;
}

}  // namespace kx::sheet
