/*
 * Reads sheets when they are first needed, finds and defines names, decides when formulas are
 * calculated, and passes changes on to the listeners. A sheet comes in through ensureSheetLoaded;
 * once the last one has arrived, the formulas are marked dirty and recalculate can act, unless
 * m_keepsFileResults holds it back. Changes of values go through markForRecalculation, those of
 * formulas or names through markChanged, which includes it. The listeners hear nothing before
 * setupDefaults has ended.
 */
#include "engine/sheet/model/workbook.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/letter_case.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/kept_results.h"
#include "engine/sheet/model/blip.h"

namespace kx::sheet {

namespace {

// Returns whether it was read completely. Errors that do not concern the sheet itself are passed on.
bool ReadSheet(WorkbookSource& source, xlsSheet& sheet) {
    try {
        source.loadSheet(sheet);
        return true;
    } catch (const EngineError& error) {
        // Both codes leave a sheet that is merely cut. Any other exception goes on to
        // ensureSheetLoaded, which clears the sheet and leaves it unloaded.
        if (error.code() != kErrorCannotOpen && error.code() != kErrorOutOfMemory) throw;
        NoteCaughtError("reading a sheet");
        return false;
    }
}

}  // namespace

xlsWorkbook::xlsWorkbook(Origin origin, std::shared_ptr<xlsFormulaEngine> engine)
    : StylePools(origin == Origin::xlsx ? xlsPalette::Kind::xlsx : xlsPalette::Kind::binary),
      m_origin(origin),
      m_engine(std::move(engine)) {
    if (m_engine) m_engine->attach(*this);
}

xlsWorkbook::~xlsWorkbook() {
    // Not left to the members' own destruction: m_listeners is declared after m_source and would
    // be gone first.
    m_source.reset();  // it may be a listener
    if (m_engine) m_engine->detach(*this);
}

void xlsWorkbook::setupDefaults() {
    // Keeps addSheet silent and lets createSheet skip the heading format, which the loop below
    // gives to all sheets after completeDefaults.
    m_notifies = false;
    completeDefaults();
    if (m_sheets.empty()) addSheet();
    for (const auto& sheet : m_sheets) giveHeadingsTheirFormat(*sheet);
    window.sheetsRemoved(sheetCount());
    m_notifies = true;
}

void xlsWorkbook::finishReading(int32_t activeSheet) {
    std::vector<int32_t> tabs = visibleSheets();
    // visibleSheets goes in ascending order, as the search needs. With tabs 1 and 3, an
    // activeSheet of 2 becomes 1.
    if (!std::ranges::binary_search(tabs, activeSheet)) activeSheet = tabs.empty() ? 0 : tabs.front();
    window.activeSheet = activeSheet;
    window.selectOnly(activeSheet);
    setupDefaults();
    // At least one sheet must be visible.
    getSheet(activeSheet)->visibility = SheetVisibility::visible;
}

void xlsWorkbook::setName(const RefString& name) {
    m_name = name;
    if (m_engine) m_engine->resolveExternalReferences();
}

RefString xlsWorkbook::getBaseName() const { return WithoutFolders(m_name.view()); }

// ---- Sheets that are read when they are first needed

void xlsWorkbook::setSource(std::unique_ptr<WorkbookSource> source) { m_source = std::move(source); }

bool xlsWorkbook::ensureSheetLoaded(int32_t index) {
    xlsSheet* sheet = getSheet(index);
    // An unread sheet stays unread without a source, and also during a read, so that loadSheet
    // cannot start another one by coming back here.
    if (!sheet || sheet->isLoaded || !m_source || m_isLoading) return sheet && sheet->isLoaded;

    bool isWhole = true;
    m_isLoading = true;
    try {
        isWhole = ReadSheet(*m_source, *sheet);
    } catch (...) {
        // The task was aborted. The next one reads the sheet again.
        m_isLoading = false;
        sheet->clear();
        throw;
    }
    m_isLoading = false;
    sheet->isLoaded = true;
    wasCutOnReading |= !isWhole;
    if (allSheetsLoaded()) {
        if (wasCutOnReading) KeepFileResults(*this);
        // This clears m_keepsFileResults, so the flag is set only afterwards. After a cut,
        // recalculate then returns at once until the next change clears it.
        markChanged();
        m_keepsFileResults = wasCutOnReading;
    }
    return isWhole;
}

bool xlsWorkbook::loadAllSheets() {
    bool areWhole = true;
    for (int32_t index = 0; index < sheetCount(); ++index) areWhole &= ensureSheetLoaded(index);
    return areWhole;
}

bool xlsWorkbook::allSheetsLoaded() const {
    // Backwards, as loadAllSheets reads upwards: while the last sheet is unread, the check after
    // each sheet ends at its first step.
    return std::all_of(m_sheets.rbegin(), m_sheets.rend(), [](const auto& sheet) { return sheet->isLoaded; });
}

// ---- Defined names

xlsDefinedName& xlsWorkbook::getOrCreateName(int32_t index) {
    while (getNameCount() <= index) {
        m_names.push_back(std::make_unique<xlsDefinedName>(*this));
        noteNameText();
    }
    return *m_names[index];
}

// In the order of the workbook. Some have thousands of names, and formulas in each row that look for one.
std::span<xlsDefinedName* const> xlsWorkbook::namesWithText(std::u16string_view text) const {
    auto textOf = [](const xlsDefinedName* name) { return name->getNameText().view(); };
    auto isLess = [](std::u16string_view a, std::u16string_view b) { return CompareCaseless(a, b) < 0; };
    // Empty means out of date, since noteNameText clears it. The stable sort keeps names of equal
    // text in the order of the workbook. The span returned points into this vector and ends with
    // the next change of a name's text.
    if (m_namesByText.empty()) {
        std::vector<xlsDefinedName*> sorted;  // stored only when it is whole, as the memory may end
        for (const auto& name : m_names) sorted.push_back(name.get());
        std::ranges::stable_sort(sorted, isLess, textOf);
        m_namesByText = std::move(sorted);
    }
    return std::ranges::equal_range(m_namesByText, text, isLess, textOf);
}

xlsDefinedName* xlsWorkbook::findLocalName(std::u16string_view text, int32_t sheetIndex) const {
    for (xlsDefinedName* name : namesWithText(text)) {
        if (name->isLocalTo(sheetIndex) && name->getFormula()) return name;
    }
    return nullptr;
}

xlsDefinedName* xlsWorkbook::findName(std::u16string_view text, const xlsSheet* sheet) const {
    xlsDefinedName* global = nullptr;
    for (xlsDefinedName* name : namesWithText(text)) {
        // A local name wins at once, wherever it stands; a global one is only remembered. A sheet
        // that has left the workbook has index -1 and gets global names only.
        if (sheet && sheet->index() >= 0 && name->isLocalTo(sheet->index())) return name;
        if (!global && name->getSheet() == xlsDefinedName::kWholeWorkbook) global = name;
    }
    return global;
}

bool xlsWorkbook::defineName(const RefString& text, std::u16string_view formula) {
    xlsDefinedName* name = findName(text.view(), nullptr);
    if (!name && !xlsDefinedName::isValidNameText(text.view())) return false;
    // Parsed before a name is added, so that a bad formula leaves no empty name behind.
    FormulaPtr definition = parseFormulaText(formula, FormulaSite(*this), {.kind = FormulaKind::Reference});
    if (!definition) return false;
    if (!name) (name = &appendName())->setNameText(text);
    name->setFormula(std::move(definition));
    name->formulaText = RefString();
    markChanged();
    countChange();
    notifyAll(0);
    return true;
}

// ---- Pictures

int32_t xlsWorkbook::addBlip(xlsBlip blip) {
    m_pictures.push_back(std::make_unique<xlsBlip>(std::move(blip)));
    return getBlipCount() - 1;
}

xlsBlip* xlsWorkbook::getBlip(int32_t index) const {
    return index >= 0 && index < getBlipCount() ? m_pictures[index].get() : nullptr;
}

// ---- Formulas

const std::shared_ptr<xlsFormulaEngine>& xlsWorkbook::shareFormulaEngine() {
    if (!m_engine) {
        m_engine = std::make_shared<xlsFormulaEngine>();
        m_engine->attach(*this);
    }
    return m_engine;
}

void xlsWorkbook::markForRecalculation() {
    m_keepsFileResults = false;
    if (m_engine) m_engine->markGroupDirty();
}

void xlsWorkbook::markChanged() {
    if (m_engine) m_engine->resetCalcState();
    markForRecalculation();
}

void xlsWorkbook::recalculateIfAutomatic() {
    if (calculation.automatic) recalculate();
}

void xlsWorkbook::recalculate() {
    if (!m_engine || m_keepsFileResults) return;
    if (m_engine->isGroupDirty() && allSheetsLoaded()) m_engine->calculateIfDirty();
}

void xlsWorkbook::recalculateNow() {
    loadAllSheets();
    // Goes straight to the engine, so neither m_keepsFileResults nor a clean state stops it as in
    // recalculate.
    getFormulaEngine().calculate();
}

void xlsWorkbook::recalculateForSave() {
    loadAllSheets();
    if (calculation.automatic || calculation.beforeSave) recalculate();
}

// ---- Before writing

std::vector<bool> xlsWorkbook::usedFormats() const {
    // Counts only what the sheets hold at the moment, so they should all be loaded before.
    std::vector<bool> used(formats.size());
    auto use = [&](int32_t index) {
        if (formats.has(index)) used[index] = true;
    };
    for (int32_t index = 0; index < kBuiltInXFCount; ++index) use(index);
    // Parents count even when only an unused format names them; a format without one stands for a
    // use of format 0.
    for (const xlsXF& xf : formats) use(xf.parentStyle == xlsXF::kNoParent ? 0 : xf.parentStyle);
    for (const auto& sheet : m_sheets) {
        sheet->cells.forEachCell(xlsCellRange::wholeSheet(),
                                 [&](int32_t, int32_t, const xlsCell& cell) { use(cell.getXFIndex()); });
        for (const xlsSegment& run : sheet->rowRuns.segments()) use(run.xf);
        for (const xlsSegment& run : sheet->colRuns.segments()) use(run.xf);
        std::ranges::for_each(sheet->headingXF, use);
    }
    return used;
}

// ---- Listeners

void xlsWorkbook::removeListener(xlsWorkbookListener& listener) { std::erase(m_listeners, &listener); }

void xlsWorkbook::notifyRangeChanged(uint32_t flags, uint32_t detail, const ChangedArea& area) {
    // A listener that looks at the details alone learns of window changes too: flags 8 and 2
    // together add 128 and 64.
    if (flags & kSheetWindowChanged) detail |= kSheetWindowStale;
    if (flags & kWorkbookWindowChanged) detail |= kWorkbookWindowStale;
    forEachListener([&](xlsWorkbookListener& listener) { listener.onCellsChanged(flags, detail, area); });
}

void xlsWorkbook::notifyRecalculated(bool partial) {
    for (const auto& sheet : m_sheets) {
        // Drawings are called directly, so m_notifies is tested here as forEachListener does for
        // the listeners.
        if (m_notifies && !partial && sheet->drawings) sheet->drawings->valuesChanged();
    }
    forEachListener([](xlsWorkbookListener& listener) { listener.onRefreshRequest(); });
}

ValidationVerdict xlsWorkbook::validateEntry(xlsSheet& sheet, CellPosition cell, xlsStringBuffer& text,
                                             xlsStringBuffer& message) {
    // Stays when no listener is there or notifications are off; otherwise the last listener's
    // verdict counts.
    ValidationVerdict verdict = ValidationVerdict::refuse;
    forEachListener([&](xlsWorkbookListener& listener) {
        verdict = listener.filterValue(sheet, cell, verdict, text, message);
    });
    return verdict;
}

}  // namespace kx::sheet
