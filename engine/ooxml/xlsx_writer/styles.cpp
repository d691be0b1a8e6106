// ECMA-376 18.8: the formats that the sheets have used, with their fonts, fills, borders and number formats.
// 18.4: the shared strings, whose runs have fonts too.
#include <cstdio>

#include "engine/common/lengths.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/common/word_codes.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/style/saved_number_formats.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// Readers take the second fill to be this pattern, whatever the file says.
constexpr uint16_t kReservedFill = UINT16_MAX;

void addColor(const StylePools& pools, XmlElementNode& parent, std::string_view name, ColorValue color) {
    // The size counts the terminating zero, so there is room for exactly eight digits. The leading
    // FF makes the colour opaque: pure red becomes "FFFF0000".
    char argb[sizeof "FFRRGGBB"];
    std::snprintf(argb, sizeof argb, "FF%06X", RgbOf(pools.palette.rgbOf(color)));
    parent.addChildElement(name).addAttribute("rgb", argb);
}

// The element that holds the name of a font is called differently in a format and in a run of text.
void addFont(const StylePools& pools, XmlElementNode& element, int32_t index, std::string_view nameElement) {
    const xlsFont& font = pools.fonts[index];
    // The mere presence of such an element switches the property on, so one that is off is left
    // out.
    for (const auto& [name, isSet] : {std::pair("b", font.bold),
                                      {"i", font.italic},
                                      {"strike", font.strikeout},
                                      {"outline", font.outline},
                                      {"shadow", font.shadow}})
        if (isSet) element.addChildElement(name);
    if (font.underline) {
        XmlElementNode& underline = element.addChildElement("u");
        // A single underline is the default and needs no value. The accounting kinds are built
        // from the same word, as in "doubleAccounting".
        std::string kind = font.underlineIsDouble ? "double" : "single";
        if (font.underlineIsAccounting) kind += "Accounting";
        if (kind != "single") underline.addAttribute("val", kind);
    }
    if (font.script != FontScript::normal)
        element.addChildElement("vertAlign").addAttribute("val", NameOfValue(kFontScripts, font.script));
    // Heights are in twips, twenty to a point. The division is in floating point to keep half
    // sizes: 210 gives 10.5.
    element.addChildElement("sz").addAttribute("val", NumberText(font.height / double{kTwipsPerPoint}));
    if (font.color != kAutomaticForeground) addColor(pools, element, "color", font.color);
    // A font without a name goes by that of the workbook's first font, and the test for symbol
    // fonts below uses the same name.
    const RefString& name = font.name.isEmpty() ? pools.fonts[0].name : font.name;
    element.addChildElement(nameElement).addAttribute("val", name);
    // Without it, other programs take the codes for letters.
    if (IsSymbolFont(name.view())) element.addChildElement("charset").addAttribute("val", "2");
}

void addRuns(const StylePools& pools, XmlElementNode& element, const SharedString& string) {
    const std::span<const RichRun> runs = string.richRuns();
    const std::u16string_view text = string.text.view();
    // Also keeps the code below from asking an empty list for its first run. A first run that
    // starts at or behind the end of the text formats nothing.
    if (runs.empty() || runs.front().start >= text.size()) return AddTextElement(element, string.text);

    // Text before the first run gets no rPr and so takes the font of its cell. With ten characters
    // and runs from 3 and 6, the pieces are 0 to 3 without a font, 3 to 6 and 6 to 10.
    if (runs.front().start > 0)
        AddTextElement(element.addChildElement("r"), text.substr(0, runs.front().start));
    for (size_t index = 0; index < runs.size(); ++index) {
        const size_t start = runs[index].start;
        const size_t end = index + 1 < runs.size() ? runs[index + 1].start : text.size();
        // Passes over runs without characters, such as the first of two with the same start. It
        // also keeps substr from throwing for a start behind the end of the text.
        if (start >= std::min(end, text.size())) continue;
        XmlElementNode& run = element.addChildElement("r");
        addFont(pools, run.addChildElement("rPr"), runs[index].font, "rFont");
        AddTextElement(run, text.substr(start, end - start));
    }
}

// Their font is one of the file's.
void addPhonetics(XmlElementNode& element, const Phonetics& phonetics) {
    for (const Phonetics::Run& run : phonetics.runs)
        AddTextElement(
            element.addChildElement("rPh").addIntAttribute("sb", run.start).addIntAttribute("eb", run.end),
            run.sounds);
    // The schema wants phoneticPr behind the runs, and it is left out when there is nothing to say
    // in it.
    if (phonetics.properties.empty()) return;
    XmlElementNode& properties = element.addChildElement("phoneticPr");
    for (const auto& [name, value] : phonetics.properties) properties.addAttribute(name, value);
}

// Gives the file's codes by their numbers, so that m_numberFormats knows which numbers and codes
// are taken. Where a number occurs twice, the later code counts.
SavedNumberFormats::Codes NumberFormatsOf(XmlSource styles) {
    SavedNumberFormats::Codes codes;
    for (const XmlSource& format : styles.child("numFmts").children("numFmt"))
        codes[static_cast<int32_t>(format.number("numFmtId"))] =
            DecodeXstring(AttributeText(format, "formatCode").value_or(""));
    return codes;
}

// The lists of the file stay as they are, so that its formats keep their numbers and its named styles and
// rules go on meaning the same. What the workbook has beyond them follows.
class StylesWriter {
public:
    explicit StylesWriter(const XlsxWriter& save)
        : m_save(save),
          m_pools(save.workbook),
          m_source(save.source ? save.source->styles() : XmlSource()),
          m_numberFormats(m_pools, NumberFormatsOf(m_source)) {
        // The file's numbers are kept just for the lists that it really has. For a missing list,
        // kept numbers would refer to entries that are not written.
        if (m_source) {
            const StyleIndexes& indexes = save.source->file().styles;
            if (m_source.child("fonts")) m_fonts.keep(indexes.fonts);
            if (m_source.child("fills")) m_fills.keep(indexes.fills);
            if (m_source.child("borders")) m_borders.keep(indexes.borders);
        }
        // Asking for the defaults before any format does gives them the first numbers in a list
        // that starts here. In a new workbook the default fill gets 0 and the reserved one 1; a
        // list from the file has its first two fills already.
        m_fonts.numberOf(0);
        m_fills.numberOf(0);
        if (!m_source.child("fills")) m_fills.numberOf(kReservedFill);
        m_borders.numberOf(0);
    }

    void write(XmlElementNode& root) {
        if (m_source) AddNamespacesOf(m_source, root);
        // The formats are built first but added further down. Building them is what gives numbers
        // to their fonts, fills, borders and number formats, while the schema wants those lists
        // ahead of cellXfs. Were the fonts written first, a font that a format asks for later
        // would be missing from them.
        auto formats = std::make_unique<XmlElementNode>("cellXfs");
        addList(*formats, m_save.formats, "xf",
                [&](XmlElementNode& element, XFIndex index) { addFormat(element, m_pools.getXF(index)); });

        writeNumberFormats(root);
        addList(root.addChildElement("fonts"), m_fonts, "font",
                [&](XmlElementNode& element, uint16_t index) { addFont(m_pools, element, index, "name"); });
        addList(root.addChildElement("fills"), m_fills, "fill",
                [&](XmlElementNode& element, uint16_t index) { addFill(element, index); });
        addList(root.addChildElement("borders"), m_borders, "border",
                [&](XmlElementNode& element, uint16_t index) { addBorder(element, m_pools.borders[index]); });
        // The formats in cellXfs refer to this list by xfId, so without one from the file a single
        // entry is written for number 0.
        if (hasNamedStyles())
            AddSource(root, m_source.child("cellStyleXfs").text);
        else
            writeNormalFormat(root);
        root.appendChild(std::move(formats));
        if (hasNamedStyles())
            AddSource(root, m_source.child("cellStyles").text);
        else
            writeNormalStyle(root);
        if (m_save.ruleLooks.size() > 0) {
            XmlElementNode& list = root.addChildElement("dxfs");
            list.addIntAttribute("count", m_save.ruleLooks.size());
            for (const std::string& looks : m_save.ruleLooks.items()) AddSource(list, looks);
        }
        // The schema fixes this order and wants these elements behind cellStyles.
        for (const char* name : {"dxfs", "tableStyles", "colors", "extLst"})
            AddSource(root, m_source.child(name).text);
    }

private:
    // This one test decides on cellStyleXfs, cellStyles and the xfId of the formats, so that the
    // three agree.
    bool hasNamedStyles() const { return static_cast<bool>(m_source.child("cellStyleXfs")); }

    // The file's entries go first and the added ones follow, which makes their places match their
    // numbers: with four fonts in the file, two new ones are numbers 4 and 5 and the count is 6.
    // `add` must not ask `used` for further numbers, because the count is written by then and the
    // loop is running over the list.
    template <typename Index, typename Add>
    void addList(XmlElementNode& list, const RecordNumbers<Index>& used, std::string_view name,
                 Add add) const {
        list.addIntAttribute("count", used.size());
        AddSource(list, m_source.child(list.name()).content());
        for (const Index index : used.added()) add(list.addChildElement(name), index);
    }

    static void writeNormalFormat(XmlElementNode& root) {
        XmlElementNode& normal =
            root.addChildElement("cellStyleXfs").addAttribute("count", "1").addChildElement("xf");
        // The zeros refer to the first entries, which the constructor has made sure of.
        for (const char* name : {"numFmtId", "fontId", "fillId", "borderId"}) normal.addAttribute(name, "0");
    }

    // Names the one entry that writeNormalFormat adds, hence xfId 0. The builtinId 0 is what marks
    // the style as Normal in any language.
    static void writeNormalStyle(XmlElementNode& root) {
        root.addChildElement("cellStyles")
            .addAttribute("count", "1")
            .addChildElement("cellStyle")
            .addAttribute("name", "Normal")
            .addAttribute("xfId", "0")
            .addAttribute("builtinId", "0");
    }

    void writeNumberFormats(XmlElementNode& root) const {
        const XmlSource source = m_source.child("numFmts");
        // The file's formats are copied as they are, and codes() holds those that come on top, so
        // the two add up. With neither, the element is left out.
        const int64_t count = std::ssize(source.children("numFmt")) + std::ssize(m_numberFormats.codes());
        if (count == 0) return;
        XmlElementNode& list = root.addChildElement("numFmts").addIntAttribute("count", count);
        AddSource(list, source.content());
        for (const auto& [id, code] : m_numberFormats.codes())
            list.addChildElement("numFmt")
                .addIntAttribute("numFmtId", id)
                .addAttribute("formatCode", EscapedText(code));
    }

    void addFormat(XmlElementNode& element, const xlsXF& xf) {
        element.addIntAttribute("numFmtId", m_numberFormats.idOf(xf.numberFormat))
            .addIntAttribute("fontId", m_fonts.numberOf(xf.font));
        // Parent styles from kFirstFileStyle on are places in the file's cellStyleXfs:
        // kFirstFileStyle + 3 gives 3. Others fall back to 0.
        element.addIntAttribute("fillId", m_fills.numberOf(xf.fill))
            .addIntAttribute("borderId", m_borders.numberOf(xf.border))
            .addIntAttribute("xfId", hasNamedStyles() && xf.parentStyle >= kFirstFileStyle
                                         ? xf.parentStyle - kFirstFileStyle
                                         : 0);
        AddFlag(element, "quotePrefix", xf.quotePrefix);
        // What is not marked as applied, some programs take from the style.
        AddFlag(element, "applyNumberFormat", xf.numberFormat != 0);
        // These compare the workbook's own index, where 0 is the default, and not the number just
        // written, which can differ once the file's list is kept.
        AddFlag(element, "applyFont", xf.font != 0);
        AddFlag(element, "applyFill", xf.fill != 0);
        AddFlag(element, "applyBorder", xf.border != 0);

        auto alignment = std::make_unique<XmlElementNode>("alignment");
        if (xf.horizontalAlign != HorizontalAlign::general)
            alignment->addAttribute("horizontal", NameOfValue(kHorizontalAlignments, xf.horizontalAlign));
        // Written for every format, unlike the horizontal alignment, whose default is left out. So
        // the element is not empty, and applyAlignment can be set without a test.
        alignment->addAttribute("vertical", NameOfValue(kVerticalAlignments, xf.verticalAlign));
        // Values above 180 have no meaning as an angle except for kStacked, so 45 is written and
        // 200 is dropped.
        if (xf.rotation != 0 && (xf.rotation <= 180 || xf.rotation == xlsXF::kStacked))
            alignment->addIntAttribute("textRotation", xf.rotation);
        AddFlag(*alignment, "wrapText", xf.wrapText);
        if (xf.indent != 0) alignment->addIntAttribute("indent", xf.indent);
        AddFlag(*alignment, "shrinkToFit", xf.shrinkToFit);
        if (xf.readingOrder != ReadingOrder::byContext)
            alignment->addIntAttribute("readingOrder", static_cast<int>(xf.readingOrder));
        element.addAttribute("applyAlignment", "1").appendChild(std::move(alignment));

        // Locked and not hidden is what a cell without this element has, so it is needed just for
        // the other cases.
        if (xf.locked && !xf.hidden) return;
        element.addAttribute("applyProtection", "1")
            .addChildElement("protection")
            .addIntAttribute("locked", xf.locked)
            .addIntAttribute("hidden", xf.hidden);
    }

    void addFill(XmlElementNode& element, int32_t index) const {
        const xlsFill& fill = m_pools.fills[index];
        // The kinds behind the last pattern are gradients, which have an element of their own.
        if (fill.kind > xlsFill::kLastPattern)
            return addGradient(element.addChildElement("gradientFill"), fill);
        XmlElementNode& pattern = element.addChildElement("patternFill");
        // The patterns that only shapes have come out half grey.
        const uint8_t kind =
            fill.kind < std::size(kFillPatterns) ? fill.kind : uint8_t{xlsFill::kFirstPattern};
        pattern.addAttribute("patternType",
                             index == kReservedFill ? "gray125" : NameOfValue(kFillPatterns, kind));
        if (fill.kind == xlsFill::kNone) return;
        // The two colours change places. In a pattern the file's fgColor is that of the lines, our
        // second, and bgColor the ground, our first. A solid fill shows its fgColor, so there it
        // takes our first colour.
        addColor(m_pools, pattern, "fgColor", fill.isPattern() ? fill.secondColor : fill.firstColor);
        if (fill.isPattern()) addColor(m_pools, pattern, "bgColor", fill.firstColor);
    }

    void addGradient(XmlElementNode& gradient, const xlsFill& fill) const {
        // The angle follows from the place in kLinearGradients: the third entry gets twice
        // kDegreesBetweenGradients. The order of that table therefore matters.
        if (const auto linear = std::ranges::find(kLinearGradients, fill.kind);
            linear != std::end(kLinearGradients))
            gradient.addIntAttribute("degree", (linear - kLinearGradients) * kDegreesBetweenGradients);
        if (fill.kind == xlsFill::kPathGradient) {
            gradient.addAttribute("type", "path");
            // Half from each side puts the inner end of the gradient at the centre of the cell, so
            // it runs inwards from the edges.
            for (const char* side : {"left", "right", "top", "bottom"}) gradient.addAttribute(side, "0.5");
        }
        addColor(m_pools, gradient.addChildElement("stop").addAttribute("position", "0"), "color",
                 fill.firstColor);
        addColor(m_pools, gradient.addChildElement("stop").addAttribute("position", "1"), "color",
                 fill.secondColor);
    }

    void addBorder(XmlElementNode& element, const xlsBorder& border) const {
        // Both diagonals share one line style, and these flags say which of them are drawn.
        // Without a line neither is set.
        AddFlag(element, "diagonalUp", border.diagonal && (border.diagonalKind & xlsBorder::kUp));
        AddFlag(element, "diagonalDown", border.diagonal && (border.diagonalKind & xlsBorder::kDown));
        for (const auto& [name, line] : {std::pair("left", border.left),
                                         {"right", border.right},
                                         {"top", border.top},
                                         {"bottom", border.bottom},
                                         {"diagonal", border.diagonal}}) {
            // A side without a line still gets its element, empty, and the sides keep the order
            // that the schema asks for.
            XmlElementNode& side = element.addChildElement(name);
            if (line)
                addColor(m_pools, side.addAttribute("style", NameOfValue(kBorderStyles, line.style)), "color",
                         line.color);
        }
    }

    const XlsxWriter& m_save;
    const StylePools& m_pools;
    const XmlSource m_source;  // without text for a workbook that came from no XLSX file
    // Built from m_pools and m_source, so it must stay declared after them.
    SavedNumberFormats m_numberFormats;
    // These turn the workbook's indexes into numbers in the file and grow while addFormat runs.
    RecordNumbers<uint16_t> m_fonts;
    RecordNumbers<uint16_t> m_fills;
    RecordNumbers<uint16_t> m_borders;
};

}  // namespace

// Has to run when the sheets have asked for their formats and rule looks. One that gets its number
// later would not be in the part.
void writeStyles(XlsxWriter& save) {
    save.writePart(kWorkbookPart, "xl/styles.xml", "styles", "styleSheet",
                   [&](XmlWriter& xml) { StylesWriter(save).write(xml.root()); });
}

void writeSharedStrings(XlsxWriter& save) {
    save.writePart(kWorkbookPart, "xl/sharedStrings.xml", "sharedStrings", "sst", [&](XmlWriter& xml) {
        if (save.source && save.source->sharedStrings())
            AddNamespacesOf(save.source->sharedStrings(), xml.root());
        // Cells refer to a string by its place, so the list must be complete by now and the loop
        // must write one element for each item, in order.
        xml.root().addIntAttribute("uniqueCount", save.strings.size());
        for (const SavedText& string : save.strings.items()) {
            // A string that still has its element in the file is copied whole, with its runs and
            // phonetics, and is not built anew.
            if (const XmlSource own = save.source ? save.source->elementOf(string) : XmlSource()) {
                AddSource(xml.root(), own.text);
            } else {
                XmlElementNode& item = xml.root().addChildElement("si");
                addRuns(save.workbook, item, string);
                // Comes after the text, because the schema puts phonetics behind the runs.
                if (string.marks && string.marks->phonetics) addPhonetics(item, *string.marks->phonetics);
            }
            // Writes out what is finished, so that a long list does not build up in memory; `item`
            // must not be used after this. The yield then lets other tasks run between two
            // strings.
            xml.flush(xml.root());
            YieldToNextTask();
        }
    });
}

}  // namespace kx::xlsx::writer
