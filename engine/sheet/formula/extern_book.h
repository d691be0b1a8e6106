// The targets of references beyond the formula's own sheet, in the structure of [MS-XLS] 2.4.271 SupBook,
// 2.4.105 ExternName and 2.5.344 XTI. The engine creates and owns these entries (formula_engine.h); tokens
// point to them. When sheets are added, deleted or moved, only the entries change, not the formulas.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <utility>
#include <vector>

#include "engine/sheet/formula/formula_ptr.h"
#include "engine/sheet/formula/operand.h"

namespace kx::sheet {

class xlsWorkbook;
struct xlsFunctionDef;

std::u16string_view WithoutFolders(std::u16string_view path);

// A defined name of another workbook, or the name of an add-in function.
struct xlsExternName {
    RefString name;
    const xlsFunctionDef* addInFunction = nullptr;
    // The flags of the file's record, kept for saving.
    uint16_t flags = 0;
    std::vector<uint8_t> definition;
};

class xlsExternBook {
public:
    enum class Kind : uint8_t { Workbook, AddIns };
    // The cached values of a sheet in a workbook that is not open, by row and column.
    using xlsExternCacheSheet = std::map<std::pair<int32_t, int32_t>, xlsOperand>;

    xlsExternBook(Kind kind, RefString fileName) : m_kind(kind), m_fileName(std::move(fileName)) {}

    Kind kind() const { return m_kind; }
    // The workbook of this entry if it is open, else null. While it is open, file name and sheets are taken
    // from it.
    xlsWorkbook* workbook() const { return m_workbook; }
    RefString fileName() const;
    RefString baseName() const;  // without the folders
    int32_t sheetCount() const;
    RefString sheetNameAt(int32_t index) const;         // empty outside
    int32_t indexOfSheet(const RefString& name) const;  // in any case; -1 when there is none
    int32_t findOrAddSheet(const RefString& name);

    const std::deque<xlsExternName>& externNames() const { return m_names; }
    xlsExternName& findOrAddExternName(const RefString& name);

    // By sheet index.
    const std::map<int32_t, xlsExternCacheSheet>& cachedSheets() const { return m_cachedSheets; }
    // For [MS-XLS] 2.4.352 XCT, which starts the cached values of a sheet, and the 2.4.65 CRN records after
    // it.
    void beginSheetCache(int32_t sheetIndex);
    void addCachedRow(int32_t row, int32_t firstColumn, std::span<const xlsOperand> values);

private:
    friend class xlsFormulaEngine;
    void bind(xlsWorkbook& workbook) { m_workbook = &workbook; }
    void unbind();

    Kind m_kind;
    RefString m_fileName;
    xlsWorkbook* m_workbook = nullptr;
    std::vector<RefString> m_sheetNames;
    std::deque<xlsExternName> m_names;
    std::map<int32_t, xlsExternCacheSheet> m_cachedSheets;
    int32_t m_currentCache = -1;
};

// A run of sheets in a book.
struct xlsExternSheet {
    static constexpr int32_t kDeleted = -1;
    static constexpr int32_t kBookLevel = -2;  // for the names of the book

    xlsExternBook* book = nullptr;
    int32_t firstSheet = kDeleted;
    int32_t lastSheet = kDeleted;

    bool hasSheets() const { return firstSheet >= 0; }
    bool operator==(const xlsExternSheet&) const = default;
};

}  // namespace kx::sheet
