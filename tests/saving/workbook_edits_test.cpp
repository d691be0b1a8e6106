// Whatever a user does to a workbook, a save keeps it: all that its cells hold, and how each sheet looks.
#include <fstream>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/office/workbook_file.h"
#include "engine/sheet/chart/model/saved_form.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/view/auto_fit.h"
#include "tests/saving/random_runs.h"
#include "tests/sheet/edit/random_user.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

// Both pictures of a sheet have this size, so pixel i lies at x = i % 900 and y = i / 900, and the
// limit in DifferenceOf comes to 630000 / 300 = 2100 pixels.
constexpr VxPoint kScreen{900, 700};

// Writes the page setup as one line, so that two sheets can be compared as text. A header or
// footer equal to that of a fresh xlsPageSetup comes out empty, so a file without it still
// matches.
std::string PrintOf(const xlsSheet& sheet) {
    const xlsPageSetup& page = sheet.pageSetup;
    // What a new sheet has is for XLS files only.
    const auto given = [](const RefString& text, const RefString& ofNewSheet) {
        return text == ofNewSheet ? std::string() : Utf16ToUtf8(text);
    };
    std::ostringstream out;
    out << "page " << page.paperSize << (page.landscape ? " landscape " : " ") << page.scale << "% "
        << (page.fitToPage ? "fit " : "") << page.fitWidth << 'x' << page.fitHeight << " margins "
        << page.leftMargin << ' ' << page.topMargin << ' ' << page.rightMargin << ' ' << page.bottomMargin
        << " \"" << given(page.headerText, xlsPageSetup().headerText) << "\" \""
        << given(page.footerText, xlsPageSetup().footerText) << "\" breaks";
    for (const int32_t row : page.rowBreaks) out << " r" << row;
    for (const int32_t col : page.columnBreaks) out << " c" << col;
    return out.str();
}

// Gives the title, then the formulas of each series after a bar. The order is that of SavedChart,
// so a chart in memory and its reopened copy list their series alike. A parsed formula is turned
// back into text as seen from cell 0, 0 of the sheet; without one, the stored text stands in.
std::string TextOf(const chart::xlsChartObject& object) {
    std::ostringstream out;
    out << "chart \"" << Utf16ToUtf8(object.chart.title.text) << '"';
    // A file has the trendlines last.
    for (const int32_t series : chart::SavedChart(object.chart, false).order) {
        out << " |";
        for (const chart::xlsSeriesFormula& formula : object.refs[series].formulas)
            out << ' '
                << (formula.formula ? Utf16ToUtf8(formulaToText(*formula.formula, {object.sheet(), 0, 0}))
                                    : Utf16ToUtf8(formula.storedText));
    }
    return out.str();
}

std::vector<uint16_t> PictureOf(xlsSheet& sheet) {
    EngineBitmap bitmap;
    bitmap.create(kScreen.x, kScreen.y);
    paintSheetPiece(sheet, {}, bitmap);
    const PixelBlock& pixels = *bitmap.pixels();
    // The copy takes 630000 values from the start of row 0, so it counts on rows that follow one
    // another without gaps.
    return {pixels.row16(0), pixels.row16(0) + kScreen.x * kScreen.y};
}

// KX_KEEP names a folder for both, and for the file.
std::string DifferenceOf(xlsSheet& was, xlsSheet& is) {
    // Both pictures are painted here at the same size, so the loop below can compare them index by
    // index. An empty result means that they are close enough.
    const std::vector<uint16_t> before = PictureOf(was), after = PictureOf(is);
    // A file rounds places and widths, which moves an edge or so.
    constexpr int32_t kUnnoticed = kScreen.x * kScreen.y / 300;
    int32_t count = 0;
    VxRect place;
    for (int32_t i = 0; i < std::ssize(before); ++i) {
        if (before[i] == after[i]) continue;
        ++count;
        const VxRect pixel(i % kScreen.x, i / kScreen.x, i % kScreen.x + 1, i / kScreen.x + 1);
        // The first differing pixel sets the rectangle and later ones widen it. Right and bottom
        // are exclusive: pixel 1805 gives 5, 2 to 6, 3.
        place.isEmpty() ? void(place = pixel) : place.unite(pixel);
    }
    if (count <= kUnnoticed) return "";
    if (const std::string folder = Option("KX_KEEP", ""); !folder.empty()) {
        for (const auto& [name, picture] : {std::pair("/was.ppm", &before), {"/is.ppm", &after}}) {
            std::ofstream file(folder + name, std::ios::binary);
            file << "P6 " << kScreen.x << ' ' << kScreen.y << " 255\n";
            // Spreads the 5, 6 and 5 bits of a pixel over three bytes, red first. The cast to char
            // cuts off the higher bits that the shifts leave, so 0xFFFF becomes 248, 252, 248.
            for (const uint16_t pixel : *picture)
                file << char(pixel >> 11 << 3) << char(pixel >> 5 << 2) << char(pixel << 3);
        }
    }
    return "  " + Utf16ToUtf8(is.name()) + " looks different at " + std::to_string(place.left) + "," +
           std::to_string(place.top) + " to " + std::to_string(place.right) + "," +
           std::to_string(place.bottom) + "\n";
}

// Plays a user on an open book and checks what a save made of it. A test calls openFile, then
// editAnything as often as it likes, saves through the frame and passes the path to lossIn, which
// compares the file with the book still in memory.
class WorkbookSaving : public RandomUser {
protected:
    // An empty path stands for a new book.
    void openFile(const std::string& path) {
        std::unique_ptr<xlsWorkbook> workbook = path.empty() ? NewBook() : WorkbookOpen(path);
        workbook->loadAllSheets();
        EditedBook::open(std::move(workbook));
        // The extent goes a little beyond the used cells but stays within 14 to 60 rows and 7 to
        // 20 columns. A last row of 4 gives 14, and one of 200 gives 60.
        const xlsCellRange used = sheet().cells.getUsedRange();
        extent = {std::clamp(used.lastRow + 3, 14, 60), std::clamp(used.lastCol + 2, 7, 20)};
    }

    // Draws one request about a sheet and returns a line for the log of edits. The braces evaluate
    // their members from left to right, so a seed yields the same request on each run. The name
    // has an apostrophe and a space, which formulas must quote.
    std::string editSheets() {
        using Action = EditSheetsEvent::Action;
        const uint16_t tab = static_cast<uint16_t>(below(frame->getTabCount()));
        const EditSheetsEvent request{
            .action = oneOf({Action::insert, Action::rename, Action::move, Action::remove}),
            .name = coin() ? "It's " + std::to_string(random()) : "",
            .position = tab,
            .target = 1,
            .destination = static_cast<uint16_t>(below(frame->getTabCount())),
            .copy = coin()};
        ask(EventCode::editSheets, request);
        return "sheet " + std::to_string(static_cast<int>(request.action)) + (request.copy ? " copy " : " ") +
               std::to_string(tab) + " " + request.name;
    }

    std::string editAnything(const std::string& only) {
        // A kind named in only gives -1, which matches no case, so each edit then goes to
        // edit(only).
        switch (only.empty() ? below(12) : -1) {
            case 0:
                return editSheets();
            case 1:
                ask(coin() ? EventCode::undo : EventCode::redo);
                return "undo or redo";
            case 2:
                ask(EventCode::freezePanes);
                return "freeze";
            default:
                return edit(only);
        }
    }

    // Lists a workbook line by line: its dump, then the usual sizes, page setup and charts of each
    // sheet. Both sides of a comparison pass through here, so whatever a format can't hold has to
    // be evened out here.
    static std::vector<std::string> transcriptOf(xlsWorkbook& workbook) {
        // Whose last values the chart keeps.
        static const std::regex lostCells("#REF!(\\$?[A-Z]+\\$?[0-9]+(:\\$?[A-Z]+\\$?[0-9]+)?)?");
        // Columns that XLSX files lack: empty cells there are saved as those of the last column.
        static const std::regex columnBeyond("\\bXF[E-Z](?=\\$?[0-9])");
        // Turns XFE1 or $XFE$1 into XFD1 or $XFD$1. The lookahead asks for a row number, so other
        // words that begin with these letters stay.
        std::string text = std::regex_replace(savedDump(workbook), columnBeyond, "XFD");
        for (const auto& sheet : workbook.sheets()) {
            text += "more of " + Utf16ToUtf8(sheet->name()) + ", usual sizes " +
                    std::to_string(sheet->rowRuns.defaultSize()) + 'x' +
                    std::to_string(sheet->colRuns.defaultSize()) + '\n';
            if (sheet->sheetKind != SheetKind::chartSheet) text += PrintOf(*sheet) + '\n';
            for (const auto& object : xlsDrawingList::objectsOf(*sheet))
                if (const auto* chart = chart::xlsChartObject::of(object.get()))
                    text += std::regex_replace(TextOf(*chart), lostCells, "") + '\n';
        }
        std::vector<std::string> lines;
        std::istringstream in(text);
        for (std::string line; std::getline(in, line);) lines.push_back(line);
        return lines;
    }

    // What the file at this path has lost, which has just been saved.
    std::string lossIn(const std::string& path) {
        // The file is read afresh, so the comparison sees what was written and not what memory
        // still holds.
        const std::unique_ptr<xlsWorkbook> copy = WorkbookOpen(path);
        copy->loadAllSheets();
        xlsWorkbook& workbook = frame->getWorkbook();
        // Rows of automatic height are fitted anew in both books, since a height measured at
        // different times would otherwise count as a loss.
        for (xlsWorkbook* book : {&workbook, copy.get()})
            for (const auto& each : book->sheets())
                AutoFit(*each).autoFitRows(0, 99, AutoFit::Rows::automatic);
        // One with cells is like any other in a file.
        for (int32_t i = 0; i < copy->sheetCount(); ++i)
            copy->getSheet(i)->sheetKind = workbook.getSheet(i)->sheetKind;
        // The qualified name is needed: the DifferenceOf for sheets in this namespace hides the
        // one for lists of lines. Pictures are compared after this only while the texts agree, and
        // the first sheet that differs ends the loop.
        std::string loss = kx::DifferenceOf(transcriptOf(workbook), transcriptOf(*copy));
        for (int32_t i = 0; loss.empty() && i < copy->sheetCount(); ++i)
            loss = DifferenceOf(*workbook.getSheet(i), *copy->getSheet(i));
        if (const std::string folder = Option("KX_KEEP", ""); !loss.empty() && !folder.empty())
            std::filesystem::copy(path, folder, std::filesystem::copy_options::overwrite_existing);
        return loss;
    }

    // Holds the saved file. The string of the same name in lossIn hides it there.
    TestFolder folder;
};

// Runs each file with each seed: a round of edits, a save and a comparison, then a second round on
// the same open book. By default that is six seeds with twice six edits.
TEST_F(WorkbookSaving, KeepsWhateverTheUserDoes) {
    const Defects defects;
    auto files = FilesToEdit({"", KX_TEST_DATA "/workbook/budget.xls", KX_TEST_DATA "/workbook/budget.xlsx"});
    // Keeps the empty path of the new book and any extension that begins with .xls, such as .xlsx,
    // in lower case.
    std::erase_if(files, [](const std::filesystem::path& file) {
        return !file.empty() && !file.extension().string().starts_with(".xls");
    });
    // To replay one failure, set KX_SEED to the reported seed and KX_SEEDS to 1, with KX_EDITS as
    // it was.
    const int32_t first = Option("KX_SEED", 1), count = Option("KX_SEEDS", 6), edits = Option("KX_EDITS", 6);
    const std::string only = Option("KX_ONLY", "");
    for (const auto& file : files)
        for (int32_t seed = first; seed < first + count; ++seed) {
            std::string done;
            try {
                openFile(file);
                // Seeding follows the opening, so no number drawn while opening can shift those of
                // the edits.
                random.seed(static_cast<uint32_t>(seed));
                const std::string kind =
                    Option("KX_TARGET", file.empty() ? ".xlsx" : file.extension().string());
                // The second save replaces the file of the first.
                for (const int32_t save : {1, 2}) {
                    // An edit is logged after it returns. If it throws, the failure message ends
                    // with the edit before it.
                    for (int32_t i = 0; i < edits; ++i) done += "\n  " + editAnything(only);
                    const std::string path = folder / ("saved" + kind);
                    // A failed save ends the whole test, with the files and seeds still to come,
                    // whereas a loss is noted and the next seed goes on.
                    ASSERT_GE(frame->save(path), kDone) << file << done;
                    const std::string loss = lossIn(path);
                    EXPECT_TRUE(loss.empty())
                        << file.filename().string() << " seed " << seed << ", save " << save << done << "\n"
                        << loss;
                    // A second round would report the same loss again.
                    if (!loss.empty()) break;
                }
            } catch (const EngineError& error) {
                ADD_FAILURE() << file.filename() << ", seed " << seed << done << "\n  " << error.what();
            }
        }
}

}  // namespace
}  // namespace kx::sheet
