// The document of the spreadsheet: its sheets, the pools that their cells name by index, defined names, and
// the settings of calculation. Readers fill it, writers and views read it, and listeners are notified of
// every change.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/sheet/model/defined_name.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/model/workbook_listener.h"
#include "engine/sheet/model/workbook_window.h"
#include "engine/sheet/style/style_pools.h"
#include "engine/sheet/text/date_time.h"

namespace kx::sheet {

class AdjustRecorder;
class xlsExternBook;
class xlsFormulaEngine;
struct xlsBlip;

struct CalculationSettings {
    bool automatic = true;
    bool beforeSave = true;
    bool precisionAsDisplayed = false;
    bool iterate = false;
    int32_t iterationCount = 100;
    double maxChange = 0.001;
};

// Whoever opens the file is asked to leave it as it is, or for a password before changing it.
struct FileSharing {
    bool recommendsReading = false;
    uint16_t passwordHash = 0;  // [MS-XLS] 2.2.9; 0 without a password
    RefString author;           // who has set it
};

// The file that a workbook came from, while it has sheets that are not read yet or pictures that stay in it.
class WorkbookSource {
public:
    virtual ~WorkbookSource() = default;
    // Throws EngineError for a damaged sheet, which then has the cells before the damage.
    virtual void loadSheet(xlsSheet& sheet) = 0;
};

// A link of an XLSX file to another workbook, with the cached values of that. Saved unchanged.
struct XlsxExternalReference {
    struct Sheet {
        RefString name;
        std::map<CellPosition, xlsOperand> values;
    };
    struct Name {
        RefString text;
        RefString refersTo;
        std::optional<int32_t> sheet;  // that it is local to
    };
    RefString targetPath;  // the file's name
    std::vector<Sheet> sheets;
    std::vector<Name> names;
    std::string address;  // with its folders, as the link has it; empty when the name is all that is known
    xlsExternBook* book = nullptr;  // the entry that formulas refer to; null when the target is no workbook
};

class xlsWorkbook : public StylePools {
public:
    enum class Origin : uint8_t { xls, xlsx };

    CalculationSettings calculation;
    DateSystem dateSystem = DateSystem::from1900;
    xlsWorkbookWindow window;
    std::vector<XlsxExternalReference> externalReferences;
    FileSharing sharing;
    // The digit width in pixels with which the column widths of its file were converted, if the file defined
    // it.
    std::optional<int32_t> digitWidth;
    // Not all cells of the file were read, because of the size of the grid, the memory or damage. Never
    // overwrite that file.
    bool wasCutOnReading = false;
    // There is a StoredFormula for an array of several cells. Only the first of these cells has it.
    bool hasStoredArrays = false;

    // Without sheets or formats: call setupDefaults, at once or after reading. Workbooks that share an engine
    // can refer to each other.
    explicit xlsWorkbook(Origin origin = Origin::xls, std::shared_ptr<xlsFormulaEngine> engine = nullptr);
    ~xlsWorkbook();
    xlsWorkbook(const xlsWorkbook&) = delete;

    // Adds what is missing of the built-in formats and fonts, and a sheet if there is none. From here on
    // listeners are notified.
    void setupDefaults();
    // For readers: the same, with this sheet active or, if it is hidden, the first that is not.
    void finishReading(int32_t activeSheet);

    Origin origin() const { return m_origin; }
    // The path of its file, or "Workbook".
    const RefString& name() const { return m_name; }
    void setName(const RefString& name);
    RefString getBaseName() const;

    // ---- Sheets. They stay at their addresses until they are deleted.

    int32_t sheetCount() const { return static_cast<int32_t>(m_sheets.size()); }
    // Null outside.
    xlsSheet* getSheet(int32_t index) const {
        return index >= 0 && index < sheetCount() ? m_sheets[index].get() : nullptr;
    }
    const std::vector<std::unique_ptr<xlsSheet>>& sheets() const { return m_sheets; }
    // In any case of letters.
    xlsSheet* findSheet(std::u16string_view name) const;
    // The indexes of those that have a tab.
    std::vector<int32_t> visibleSheets() const;

    // At the end, under the next free name. Throws DamagedData when there are kMaxSheets.
    xlsSheet& addSheet();
    // References, local names and the window's selection follow. False, and nothing changes, for arguments
    // out of range and where no sheet would be left. With a recorder, undo puts deleted sheets back.
    bool insertSheets(int32_t index, int32_t count, AdjustRecorder* recorder = nullptr);
    bool deleteSheets(int32_t index, int32_t count, AdjustRecorder* recorder = nullptr);
    // When several sheets are moved, only visible ones are counted: hidden ones between them stay.
    bool moveSheets(int32_t from, int32_t count, int32_t to, AdjustRecorder* recorder = nullptr);
    bool setSheetCount(int32_t count);

    // ---- Sheets that are read when they are first needed

    void setSource(std::unique_ptr<WorkbookSource> source);
    WorkbookSource* source() const { return m_source.get(); }
    // False for a sheet that does not exist or is damaged, and while another task is reading one. A damaged
    // one counts as loaded from then on, with the cells that could be read, and sets wasCutOnReading. After
    // the last sheet the formulas are marked for recalculation.
    bool ensureSheetLoaded(int32_t index);
    // Returns whether all were read completely.
    bool loadAllSheets();
    bool allSheetsLoaded() const;

    // ---- Defined names

    int32_t getNameCount() const { return static_cast<int32_t>(m_names.size()); }
    // Null outside.
    xlsDefinedName* getName(int32_t index) const {
        return index >= 0 && index < getNameCount() ? m_names[index].get() : nullptr;
    }
    xlsDefinedName& getOrCreateName(int32_t index);
    xlsDefinedName& appendName() { return getOrCreateName(getNameCount()); }
    // Both ignore case, and return null when there is no such name. This one finds names that are local to
    // this sheet and have a definition.
    xlsDefinedName* findLocalName(std::u16string_view text, int32_t sheetIndex) const;
    // The name that a formula on this sheet refers to: the local one, else that of the workbook. The sheet
    // may be null.
    xlsDefinedName* findName(std::u16string_view text, const xlsSheet* sheet) const;
    // For the whole workbook. False, and nothing changes, for a bad name or formula.
    bool defineName(const RefString& text, std::u16string_view formula);
    // Called by a name whose text has changed.
    void noteNameText() { m_namesByText.clear(); }

    // For a new table. No two get the same, since formulas may still have that of one that is gone; 0 when
    // there are no more.
    uint16_t newTableId() { return m_lastTableId < UINT16_MAX ? ++m_lastTableId : uint16_t{0}; }

    // ---- Pictures

    int32_t addBlip(xlsBlip blip);
    // Null outside.
    xlsBlip* getBlip(int32_t index) const;
    int32_t getBlipCount() const { return static_cast<int32_t>(m_pictures.size()); }

    // ---- Formulas. Nothing is calculated while sheets are missing.

    xlsFormulaEngine& getFormulaEngine() { return *shareFormulaEngine(); }
    const std::shared_ptr<xlsFormulaEngine>& shareFormulaEngine();
    // To be called when a value has changed.
    void markForRecalculation();
    // To be called when a formula or a name was added, removed or moved.
    void markChanged();
    void recalculate();
    // Unless the user calculates by hand.
    void recalculateIfAutomatic();
    void recalculateNow();

    // ---- Before writing

    void recalculateForSave();
    // For each format whether it is built in, or used by a cell, run, heading or another format.
    std::vector<bool> usedFormats() const;

    // ---- Listeners, notified in the order in which they were added. Each must be removed before it is
    // destroyed.

    void addListener(xlsWorkbookListener& listener) { m_listeners.push_back(&listener); }
    void removeListener(xlsWorkbookListener& listener);
    // Grows with every change.
    int64_t changeCount() const { return m_changeCount; }
    void countChange() { ++m_changeCount; }

    void notifyRangeChanged(uint32_t flags, uint32_t detail, const ChangedArea& area);
    void notifyAll(uint32_t flags) { notifyRangeChanged(flags, kEverythingShown, ChangedArea::everything()); }
    // Called by the formula engine. With `partial` only one cell was calculated, and charts are not notified.
    void notifyRecalculated(bool partial = false);
    ValidationVerdict validateEntry(xlsSheet& sheet, CellPosition cell, xlsStringBuffer& text,
                                    xlsStringBuffer& message);

private:
    friend class xlsSheet;
    friend class SheetListCopy;

    template <typename Call>
    void forEachListener(Call call) {
        if (!m_notifies) return;
        // By index, because a listener may be added or removed meanwhile.
        for (size_t i = 0; i < m_listeners.size(); ++i) call(*m_listeners[i]);
    }
    std::unique_ptr<xlsSheet> createSheet(int32_t index);
    void giveHeadingsTheirFormat(xlsSheet& sheet);
    std::span<xlsDefinedName* const> namesWithText(std::u16string_view text) const;
    void moveBlock(int32_t from, int32_t count, int32_t to);
    void followSheets(const std::function<int32_t(int32_t)>& newIndexOf);
    void sheetLeaves(xlsSheet& sheet);
    void sheetReturns(xlsSheet& sheet);
    void announceSheets(ChangeDetail what);

    Origin m_origin;
    RefString m_name = "Workbook";
    std::shared_ptr<xlsFormulaEngine> m_engine;  // made when it is first needed
    std::unique_ptr<WorkbookSource> m_source;
    std::vector<std::unique_ptr<xlsDefinedName>> m_names;
    mutable std::vector<xlsDefinedName*> m_namesByText;  // sorted when one is looked for; empty until then
    std::vector<std::unique_ptr<xlsBlip>> m_pictures;
    std::vector<std::unique_ptr<xlsSheet>> m_sheets;
    std::vector<xlsWorkbookListener*> m_listeners;
    uint16_t m_lastTableId = 0;
    int64_t m_changeCount = 0;
    bool m_notifies = false;
    bool m_isLoading = false;
    // When cells are missing, the results in the file are kept until something changes.
    bool m_keepsFileResults = false;
};

}  // namespace kx::sheet
