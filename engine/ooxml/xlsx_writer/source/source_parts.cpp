/*
 * Reads the main parts of the source file once and copies others to the output along with whatever
 * they lead to. The constructor parses early, so that damage shows before anything is written.
 * After that, copyLinks follows the links of one part and has copyPart bring over their targets,
 * which goes on from part to part. Both share m_names, which gives a part the same name in the
 * output again until separate() forgets it. New names depend on the parts that the output has
 * already, so the order of the copies decides the numbers.
 */
#include "engine/ooxml/xlsx_writer/source/source_parts.h"

#include <algorithm>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/stream/local_path.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/task.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/link_target.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/cells/stored_formula.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// "#Sheet2!B3" goes to a renamed sheet, but to the same cell of it, as the links of cells do.
std::string PlaceToday(std::string_view target, const SourceCells& cells) {
    // The target must begin with '#', which is cut off here. What follows may be encoded, as in
    // "#My%20Sheet!A1".
    const RefString place = Utf8ToRefString(DecodePercents(target.substr(1)));
    const RefString today = RewriteReferences(place.view(), [&](TextReference& reference) {
        const SourceSheet* source = cells.findByName(reference.sheet);
        // A sheet that is unknown or no longer in the workbook keeps the name that the link has.
        if (source && source->sheet && source->sheet->index() >= 0)
            reference.sheet = source->sheet->name().view();
    });
    return '#' + Utf16ToUtf8(today);
}

// Passes over what is between `begin` and `end`.
class CellsRemover {
public:
    void add(std::string_view bytes) {
        m_text += bytes;
        // The start and the end of the cells may come in the same piece, so the end is looked for
        // right after the start was found.
        if (!m_isWithin && m_searched != kDone) openGap();
        if (m_isWithin) closeGap();
    }
    std::string take() {
        if (m_isWithin) throw DamagedData("a worksheet that ends within its cells");
        return std::move(m_text);
    }

private:
    static constexpr std::string_view kName = "sheetData";
    // The same value as that of a search without a result, so it serves both for m_searched and
    // for the comparisons with find().
    static constexpr size_t kDone = std::string::npos;

    void openGap() {
        for (size_t at = m_searched; (at = m_text.find(kName, at)) != kDone; at += kName.size()) {
            const size_t tag = m_text.find('>', at);
            // The tag is not complete yet. m_searched stays where it is, so that the next piece
            // finds the name again.
            if (tag == kDone) return;
            const char before = at > 0 ? m_text[at - 1] : ' ';
            const char behind = m_text[at + kName.size()];
            // Accepts "<sheetData" and "<x:sheetData", but neither an end tag nor a longer name
            // such as "sheetDataSet".
            if ((before != '<' && before != ':') || IsAsciiAlnum(behind)) continue;
            // Just the first such element is emptied; the rest of the part is no longer searched.
            m_searched = kDone;
            // "<sheetData/>" has no content, so there is no end tag to wait for.
            m_isWithin = m_text[tag - 1] != '/';
            m_gap = tag + 1;
            return;
        }
        // The name may be cut in two by the end of the piece, so the last 10 characters are
        // searched again: with 65,536 in the text, the next search begins at 65,526.
        m_searched = m_text.size() - std::min(m_text.size(), kName.size() + 1);
    }

    void closeGap() {
        // "</x:sheetData": its start may still be to come.
        constexpr size_t kLongestEnd = 64;
        for (size_t at = m_gap; (at = m_text.find(kName, at)) != kDone; at += kName.size()) {
            const size_t tag = m_text.rfind('<', at);
            // Only an end tag within the gap counts. Both tags stay in the text, so that the
            // element is still there, but empty.
            if (tag == kDone || tag < m_gap || m_text[tag + 1] != '/') continue;
            m_text.erase(m_gap, tag - m_gap);
            m_isWithin = false;
            return;
        }
        // Drops the cells while they come in, so that memory does not grow with them. With the gap
        // at 900 and 66,436 characters in the text, 65,472 are erased and 964 are left: those
        // before the gap and the last 64, which may hold the start of the end tag.
        if (m_text.size() > m_gap + kLongestEnd) m_text.erase(m_gap, m_text.size() - m_gap - kLongestEnd);
    }

    std::string m_text;
    size_t m_searched = 0;
    size_t m_gap = 0;
    bool m_isWithin = false;
};

}  // namespace

std::string ReadSourcePart(const OpcPackage& package, const std::string& part) {
    const std::unique_ptr<CStream> stream = OpenXmlPart(package, part);
    CellsRemover content;
    std::vector<char> chunk(size_t{1} << 16);
    // Reading in pieces of 64 KB lets the remover cut the cells before the next piece comes.
    while (const size_t size = stream->read(chunk.data(), chunk.size())) {
        content.add({chunk.data(), size});
        YieldToNextTask();
    }
    return content.take();
}

std::unique_ptr<SourceParts> SourceParts::of(xlsWorkbook& workbook, OpcWriter& output) {
    // The cast gives null both for a workbook without a source and for one that came from another
    // format.
    auto* file = dynamic_cast<XlsxWorkbook*>(workbook.source());
    if (!file) return nullptr;
    try {
        // The constructor is private, which std::make_unique could not call.
        return std::unique_ptr<SourceParts>(new SourceParts(*file, output));
    } catch (const DamagedData&) {
        NoteCaughtError("save");
        return nullptr;
    }
}

SourceParts::SourceParts(XlsxWorkbook& file, OpcWriter& output) : m_file(file), m_output(output) {
    OpcPackage& package = *file.package;
    m_workbook = ReadSourcePart(package, package.mainPart());
    // The result is not needed. Going through the children here lets damage come out while of()
    // can still catch it, and not in the middle of the saving.
    workbook().children();
    if (const std::string part = package.findPart({{"styles"}}); package.hasItem(part)) {
        m_styles = ReadSourcePart(package, part);
        styles().children();
    }
    readTables();
    readRichTexts();
    findMarkedFormulas();
}

// Throws where a table could not be taken over: formulas must name only those that the file has.
void SourceParts::readTables() {
    for (const auto& sheet : m_file.workbook.sheets())
        for (const xlsTable& table : sheet->tables) {
            const std::string document = ReadSourcePart(*m_file.package, table.part);
            const XmlSource root = XmlSource::RootOf(document);
            root.child("tableColumns").children();
            // nextTableNumber counts on from the highest: after 1, 2 and 5 the next table gets 6.
            m_lastTableNumber = std::max(m_lastTableNumber, root.number("id"));
        }
}

// The runs of a text are known by where they lie: cells share them until one of them changes.
void SourceParts::readRichTexts() {
    constexpr int64_t kMostBytes = int64_t{64} << 20;
    OpcPackage& package = *m_file.package;
    const std::string part = package.findPart({{"sharedStrings"}});
    const bool hasRuns =
        std::ranges::any_of(m_file.richTexts, [](const auto& each) { return bool(each.second.runs); });
    // The strings are read only if a text with runs needs them, and not beyond 64 MB. elementOf
    // then finds nothing for any text.
    if (!hasRuns || package.openItem(part)->getSize() > kMostBytes) return;
    m_strings = ReadSourcePart(package, part);
    const std::vector<XmlSource> items = sharedStrings().children("si");
    // The number of a text is the index of its "si" element, which a damaged file may not have.
    for (const auto& [number, string] : m_file.richTexts)
        if (string.runs && number < items.size())
            m_richTexts[string.runs.get()] = {string.text, items[number]};
}

XmlSource SourceParts::elementOf(const SharedString& string) const {
    const auto found = m_richTexts.find(string.runs.get());
    // The text can change while the runs stay the same object, so both must match.
    return found != m_richTexts.end() && found->second.first == string.text ? found->second.second
                                                                            : XmlSource();
}

void SourceParts::findMarkedFormulas() {
    for (const MarkedFormula& formula : m_file.markedFormulas) {
        const auto place = cells().placeOf(*formula.sheet, xlsCellRange(formula.cell));
        if (!place) continue;
        const CellPosition at = place->range.topLeft();
        // The marks hold only for the formula they were made for. If the file has =A1*2 in C1 and
        // a row was inserted above, C2 must read =A2*2 today.
        if (getFormulaText(*place->sheet, at.row, at.col) ==
            cells().formulaToday(formula.text.view(), formula.sheet))
            m_markedFormulas[{place->sheet, at}] = &formula;
    }
}

const MarkedFormula* SourceParts::marksOfFormula(const xlsSheet& sheet, CellPosition cell) const {
    const auto found = m_markedFormulas.find({&sheet, cell});
    return found == m_markedFormulas.end() ? nullptr : found->second;
}

// Not what is missing, nor what is written anew: the workbook, its styles, texts and sheets. The links of a
// damaged file may take them for something else.
bool SourceParts::canCopy(const std::string& part) const {
    // copyPart and copyLinks leave out a link whose target is refused here.
    OpcPackage& package = *m_file.package;
    return package.hasItem(part) && !IsSamePart(part, package.mainPart()) &&
           !IsSamePart(part, package.findPart({{"styles"}})) &&
           !IsSamePart(part, package.findPart({{"sharedStrings"}})) &&
           std::ranges::none_of(cells().sheets(),
                                [&](const SourceSheet& sheet) { return IsSamePart(part, sheet.part); });
}

// What we write ourselves is numbered from 1 on. Copies keep clear of those names.
std::string SourceParts::newNameOf(const std::string& part) const {
    constexpr std::string_view kOwnStems[] = {"xl/worksheets/sheet",
                                              "xl/chartsheets/sheet",
                                              "xl/comments",
                                              "xl/drawings/drawing",
                                              "xl/charts/chart",
                                              "xl/media/image",
                                              "xl/drawings/vmlDrawing",
                                              "xl/externalLinks/externalLink"};
    const std::string suffix(getSuffix(part));
    // "xl/charts/chart3.xml" has the stem of our own charts and becomes "xl/charts/chart_1.xml",
    // or "chart_2.xml" if that is taken. "xl/theme/theme1.xml" keeps its name while it is free,
    // and is "theme2.xml" otherwise.
    std::string stem = part.substr(0, part.size() - suffix.size());
    while (!stem.empty() && IsAsciiDigit(static_cast<uint8_t>(stem.back()))) stem.pop_back();
    const bool isOwn = std::ranges::any_of(kOwnStems, [&](auto own) { return IsSamePart(stem, own); });
    if (isOwn) stem += '_';
    std::string name = isOwn ? stem + '1' + suffix : part;
    for (int number = 2; m_output.hasPart(name); ++number) name = stem + std::to_string(number) + suffix;
    return name;
}

std::string SourceParts::copyPart(const std::string& part, std::optional<std::string> content) {
    // Parts whose bytes are written but whose links are still to be followed. A list instead of a
    // recursion copes with long chains.
    std::vector<std::pair<std::string, std::string>> waiting;
    const auto nameOf = [&](const std::string& original) {
        // The name is entered before the links are followed, so parts that lead to each other in a
        // circle are copied once.
        const auto [entry, isNew] = m_names.try_emplace(PartKey(original));
        if (isNew) {
            entry->second = newNameOf(original);
            OpcPackage& from = *m_file.package;
            const std::string type = from.contentTypes().getContentType(original);
            CStream& copy =
                m_output.openPart(entry->second, type.empty() ? "application/octet-stream" : type);
            // Content that was passed in goes first, then the part with today's cells, then the
            // bytes of the file. The exchange below empties `content`, so it serves for the first
            // part and not for those it leads to.
            if (!content) content = PartToday(m_file, original);
            if (const std::optional<std::string> changed = std::exchange(content, {})) {
                copy.write(changed->data(), changed->size());
            } else {
                const std::unique_ptr<CStream> bytes = OpenForCopy(from, original);
                copy.copyFrom(*bytes, bytes->getSize());
            }
            waiting.emplace_back(original, entry->second);
        }
        return entry->second;
    };
    const std::string copy = nameOf(part);
    // By index, and with a copy of the pair, because nameOf appends to the list within the loop
    // and may move its elements.
    for (size_t i = 0; i < waiting.size(); ++i) {
        const auto [original, name] = waiting[i];
        for (OpcRelationship link : m_file.package->relationshipsOf(original).all()) {
            if (LeadsToPart(link) && !canCopy(link.target)) continue;
            // The target changes but the id does not, as the content of the part refers to it.
            if (LeadsToPart(link)) link.target = nameOf(link.target);
            m_output.linksOf(name).addRelationship(std::move(link));
        }
        YieldToNextTask();
    }
    return copy;
}

std::string SourceParts::addTable(const std::string& sheetPart, const xlsTable& table,
                                  const std::string& text) {
    // The name is not entered in m_names, so another copy of the same table gets a part of its
    // own.
    const std::string name = newNameOf(table.part);
    m_output.openPart(name, m_file.package->contentTypes().getContentType(table.part))
        .write(text.data(), text.size());
    return m_output.relate(sheetPart, OfficeRelationshipType("table"), name);
}

void SourceParts::separate(const std::string& part) {
    // Erasing before going on also ends the recursion where parts lead back to each other. Images
    // stay entered and are shared by the copies.
    m_names.erase(PartKey(part));
    for (const OpcRelationship& link : m_file.package->relationshipsOf(part).all())
        if (LeadsToPart(link) && !link.type.ends_with("/image") && m_names.contains(PartKey(link.target)))
            separate(link.target);
}

void SourceParts::copyLinks(const std::string& from, const std::string& to, const LinkFilter& isKept,
                            std::optional<std::string> content) {
    for (const OpcRelationship& original : m_file.package->relationshipsOf(from).all()) {
        // The filter gets the link of the package itself and not the copy made below, as some
        // callers pick one link by its address.
        if (!isKept(original)) continue;
        OpcRelationship link = original;
        if (LeadsToPart(link) && !canCopy(link.target)) continue;
        // A place in the workbook is no part to copy, but its sheet may have a new name.
        if (link.target.starts_with('#')) {
            m_output.relate(to, std::move(link.type), PlaceToday(link.target, cells()), std::move(link.id));
            continue;
        }
        // The exchange hands `content` to the first part and leaves nothing for later ones.
        if (LeadsToPart(link)) link.target = copyPart(link.target, std::exchange(content, {}));
        m_output.linksOf(to).addRelationship(std::move(link));
    }
}

}  // namespace kx::xlsx::writer
