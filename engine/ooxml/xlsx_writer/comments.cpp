// ECMA-376 18.7: the comments of a sheet, and the VML drawing without which no program shows them.
#include <set>

#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_comments.h"
#include "engine/ooxml/xlsx_writer/source/source_legacy.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/layout/char_metrics.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// A drawing claims the ids of its shapes in blocks.
constexpr int32_t kIdsPerBlock = 1024;
// Fill for a comment that stores no boxColor. Only addBox falls back to it; a box taken over from
// the source keeps the fill it has there.
constexpr uint32_t kTooltipColor = MakeColor(0xFF, 0xFF, 0xE1);

// Writes one run of a comment's text. The properties come before the text, as the schema orders
// them, and an optional one goes out only when the run holds it, so a reader's default applies to
// the rest. The tests are for presence: a palette index or charset of 0 is still written.
void writeRichRun(XmlElementNode& element, const CellCommentRun& run) {
    XmlElementNode& font = element.addChildElement("rPr");
    if (run.bold) font.addChildElement("b");
    if (run.size) font.addChildElement("sz").addAttribute("val", NumberText(*run.size));
    if (run.color) font.addChildElement("color").addIntAttribute("indexed", *run.color);
    if (!run.fontName.isEmpty()) font.addChildElement("rFont").addAttribute("val", run.fontName);
    if (run.family) font.addChildElement("family").addIntAttribute("val", *run.family);
    if (run.charset) font.addChildElement("charset").addIntAttribute("val", *run.charset);
    AddTextElement(element, run.text);
}

// Comments found in the source are carried over as XML and the others are built from their runs,
// but both draw their author numbers from the same FirstUseOrder, so authorId means the same thing
// throughout the part.
void writeCommentText(XmlElementNode& root, const CellCommentList& comments, const SourceComments& source) {
    source.addNamespaces(root);
    FirstUseOrder<RefString, TextHash> authors;
    // Both lists are created up front because authors has to precede commentList, although the
    // names are known only after the loop has gone through the comments.
    XmlElementNode& authorList = root.addChildElement("authors");
    XmlElementNode& list = root.addChildElement("commentList");
    for (const CellCommentRecord& comment : comments.comments) {
        if (const XmlSource own = source.find(comment).element) {
            // The cell and the author number are replaced even in a comment that is otherwise
            // kept: it may have moved, and the authors are numbered anew on each save.
            const std::string placed = own.withAttribute("ref", CellText(comment.cell));
            AddSource(list, XmlSource{placed}.withNumber("authorId", authors.numberOf(comment.author)));
            continue;
        }
        XmlElementNode& element = list.addChildElement("comment").addAttribute("ref", CellText(comment.cell));
        XmlElementNode& text =
            element.addIntAttribute("authorId", authors.numberOf(comment.author)).addChildElement("text");
        for (const CellCommentRun& run : comment.runs) writeRichRun(text.addChildElement("r"), run);
    }
    // An authorId is an index into this list, so the names must go out in the order in which
    // numberOf met them.
    for (const RefString& author : authors.items())
        authorList.addChildElement("author").addText(EscapedText(author));
}

// Builds a box from nothing, for a comment that has none in the source. The type must match the id
// of the v:shapetype that writeVmlRoot puts into the same drawing.
void addBox(XmlElementNode& shape, const xlsSheet& sheet, const CellCommentRecord& comment) {
    shape.addAttribute("type", "#_x0000_t202");
    // Margins and size are the same for each new box; the place that depends on the comment is in
    // x:Anchor below. Only the visibility varies here, and it has to agree with x:Visible at the
    // end.
    shape.addAttribute("style", std::string("position:absolute;margin-left:173.25pt;margin-top:9pt;width:"
                                            "108pt;height:59.25pt;z-index:1;visibility:") +
                                    (comment.alwaysShown ? "visible" : "hidden"));
    const std::string color = colorText(comment.boxColor.value_or(kTooltipColor));
    shape.addAttribute("fillcolor", color).addAttribute("o:insetmode", "auto");
    shape.addChildElement("v:fill").addAttribute("color2", color);
    shape.addChildElement("v:shadow")
        .addAttribute("on", "t")
        .addAttribute("color", "black")
        .addAttribute("obscured", "t");
    shape.addChildElement("v:path").addAttribute("o:connecttype", "none");
    shape.addChildElement("v:textbox")
        .addAttribute("style", "mso-direction-alt:auto")
        .addChildElement("div")
        .addAttribute("style", "text-align:left");

    XmlElementNode& data = shape.addChildElement("x:ClientData").addAttribute("ObjectType", "Note");
    data.addChildElement("x:MoveWithCells");
    data.addChildElement("x:SizeWithCells");
    data.addChildElement("x:Anchor").addText(BoxAnchorText(sheet, comment.boxAnchor()));
    data.addChildElement("x:AutoFill").addText("False");
    // Row and column count from zero here, unlike the ref in the comments part: a comment in B3
    // gets row 2 and column 1.
    data.addChildElement("x:Row").addText(std::to_string(comment.cell.row));
    data.addChildElement("x:Column").addText(std::to_string(comment.cell.col));
    if (comment.alwaysShown) data.addChildElement("x:Visible");
}

// The file's box with another id, beside the cell where its comment is today.
std::string BoxToday(XmlSource box, const std::string& id, const xlsSheet& sheet,
                     const CellCommentRecord& comment, CellPosition before) {
    // The boxes are numbered anew within the blocks of this drawing, so an id from the source
    // could clash with another shape. The o:spid is given no value for the same reason.
    std::string text = box.withAttribute("id", id);
    text = XmlSource{text}.withAttribute("o:spid", std::nullopt);
    // Each call works on the result of the one before, so the replacements add up in text.
    const auto replace = [&](std::string_view name, const std::string& content) {
        text = XmlSource{text}.withDescendants(
            name, [&](XmlSource element) { return element.withContent(content); });
    };
    // While the comment is still in the cell it was read from, the row, column and anchor of the
    // source stand.
    if (comment.cell == before) return text;
    replace("Row", std::to_string(comment.cell.row));
    replace("Column", std::to_string(comment.cell.col));
    replace("Anchor", BoxAnchorText(sheet, comment.boxAnchor()));
    return text;
}

// The blocks that the ids of all shapes in the drawing come from.
std::string IdBlocksOf(const SourceLegacyShapes& others, int32_t first, int32_t count) {
    // The set merges the blocks of the kept shapes with the new ones, sorted and without
    // duplicates: blocks 1 and 3, with first 4 and count 2, give "1,3,4,5".
    std::set<int32_t> blocks = others.idBlocks();
    for (int32_t block = first; block < first + count; ++block) blocks.insert(block);
    std::string text;
    for (const int32_t block : blocks) text += (text.empty() ? "" : ",") + std::to_string(block);
    return text;
}

// Writes the id blocks, the shape type, the kept shapes and then one box per comment. On return
// nextBlock is past the blocks taken here, so the caller can pass the same counter on to the next
// sheet.
void writeVmlRoot(XmlElementNode& root, const xlsSheet& sheet, const CellCommentList& comments,
                  const SourceLegacyShapes& others, const SourceComments& source, int32_t& nextBlock) {
    root.addNamespace("xmlns:v").addNamespace("xmlns:o").addAttribute(
        "xmlns:x", "urn:schemas-microsoft-com:office:excel");
    // Kept shapes go on using ids of their own blocks, so new ones start after the highest of
    // these, the last in the set. With blocks 1 and 3 kept and nextBlock at 2, it becomes 4.
    if (!others.isEmpty()) nextBlock = std::max(nextBlock, *others.idBlocks().rbegin() + 1);
    const int32_t first = nextBlock;
    // The first id given is first * 1024 + 1, so one block has room for 1023 comments and the
    // 1024th already falls into the next. Dividing and adding one gives 1 block for 1023 and 2 for
    // 1024. An empty list still takes one.
    nextBlock += static_cast<int32_t>(comments.comments.size() / kIdsPerBlock) + 1;
    root.addChildElement("o:shapelayout")
        .addAttribute("v:ext", "edit")
        .addChildElement("o:idmap")
        .addAttribute("v:ext", "edit")
        .addAttribute("data", IdBlocksOf(others, first, nextBlock - first));

    XmlElementNode& type = root.addChildElement("v:shapetype").addAttribute("id", "_x0000_t202");
    type.addAttribute("coordsize", "21600,21600")
        .addAttribute("o:spt", "202")
        .addAttribute("path", "m,l,21600r21600,l21600,xe");
    type.addChildElement("v:stroke").addAttribute("joinstyle", "miter");
    type.addChildElement("v:path").addAttribute("gradientshapeok", "t").addAttribute("o:connecttype", "rect");
    others.addTo(root);
    // The id is raised before use, so block 1 starts with _x0000_s1025.
    int32_t id = first * kIdsPerBlock;
    for (const CellCommentRecord& comment : comments.comments) {
        const std::string name = "_x0000_s" + std::to_string(++id);
        const SourceComments::Entry own = source.find(comment);
        // The box is looked up by the cell the comment had in the source, since the kept drawing
        // still knows it by that cell. A comment that is new, or has no box there, gets a fresh
        // one.
        if (const XmlSource box = own.element ? others.boxAt(own.cell) : XmlSource())
            AddSource(root, BoxToday(box, name, sheet, comment, own.cell));
        else
            addBox(root.addChildElement("v:shape").addAttribute("id", name), sheet, comment);
    }
}

}  // namespace

// Each column and row is followed by an offset into it, in pixels.
std::string BoxAnchorText(const xlsSheet& sheet, const xlsClientAnchor& box) {
    // An offset is a share of the column or row, counted in units, so it is turned into twips by
    // the size found at that index and then into pixels. Half of a column of 960 twips is 480
    // twips, or 32 pixels at 96 dpi.
    const auto edge = [](const xlsSegmentList& runs, int32_t index, int32_t offset, int32_t units) {
        const int32_t twips = MulDivRound(runs.seek(index).size, offset, units);
        return std::to_string(index) + ", " +
               std::to_string(TwipsToPixels(twips, xlsCharMetrics::kStandardDpi, 100));
    };
    return edge(sheet.colRuns, box.firstCol, box.dx1, box.kColumnUnits) + ", " +
           edge(sheet.rowRuns, box.firstRow, box.dy1, box.kRowUnits) + ", " +
           edge(sheet.colRuns, box.lastCol, box.dx2, box.kColumnUnits) + ", " +
           edge(sheet.rowRuns, box.lastRow, box.dy2, box.kRowUnits);
}

// Returns the relationship id of the VML drawing, which the sheet has to name. The id of the
// comments part is dropped, because that part is found by the type of its relationship alone.
std::string writeComments(XlsxWriter& save, const xlsSheet& sheet, const std::string& sheetPart,
                          const SourceLegacyShapes& legacyShapes) {
    const std::string number = std::to_string(sheet.index() + 1);
    const SourceComments source(save.source.get(), sheet);
    CellCommentList comments = sheet.comments;
    // The filter works on a copy and comes before either part is written, so that the comments and
    // their boxes are made from the same list.
    std::erase_if(comments.comments,
                  [](const CellCommentRecord& comment) { return !IsOnSheet(xlsCellRange(comment.cell)); });
    // Without comments this part is left out, but the drawing below is still written, as it also
    // holds the kept legacy shapes.
    if (!comments.comments.empty())
        save.writePart(sheetPart, "xl/comments" + number + ".xml", "comments", "comments",
                       [&](XmlWriter& xml) { writeCommentText(xml.root(), comments, source); });

    const std::string drawing = "xl/drawings/vmlDrawing" + number + ".vml";
    legacyShapes.copyLinks(drawing);
    XmlWriter xml(save.packageWriter.openPart(drawing, OfficeContentType("vmlDrawing")), "xml");
    writeVmlRoot(xml.root(), sheet, comments, legacyShapes, source, save.nextShapeIdBlock);
    xml.write();
    return save.packageWriter.relate(sheetPart, OfficeRelationshipType("vmlDrawing"), drawing);
}

}  // namespace kx::xlsx::writer
