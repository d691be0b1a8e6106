/*
 * Carries the anchors of a drawing read from an XLSX file into the drawing being saved, as text in
 * which only the differences are replaced. The constructor chooses the anchors that can stay,
 * copies the links they use and notes which objects have changed. takeChanges must come next and
 * merges those changes. takeUpTo and takeRest then hand out the texts and remove them, so that
 * none is written twice. The index of an anchor in the file ties its text, its objects and its
 * changes together.
 */
#include "engine/ooxml/xlsx_writer/source/source_anchors.h"

#include "engine/common/errors.h"
#include "engine/ooxml/writer/diagram_drawing.h"
#include "engine/ooxml/writer/pptx/text_rewriter.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

bool SaysPlace(XmlSource element) {
    constexpr std::string_view kPlace[] = {"from", "to", "pos", "ext"};
    return std::ranges::count(kPlace, element.name()) > 0;
}

// "nvSpPr" and the like come first, and begin with the identity.
int32_t IdOf(XmlSource object) {
    const std::vector<XmlSource> children = object.children();
    return children.empty() ? -1 : static_cast<int32_t>(children.front().child("cNvPr").number("id"));
}

// Only the first chart of the anchor counts; without one the link is empty.
std::string ChartLinkIn(std::string_view anchor) {
    const std::vector<XmlSource> charts = XmlSource{anchor}.descendants("chart");
    return charts.empty() ? "" : AttributeText(charts[0], "r:id").value_or("");
}

// A text is merged down to its runs, so that another font leaves bullets and links alone.
std::string MergeObject(XmlSource source, const Change& change) {
    const std::string merged = MergeElement(source, change);
    const XmlSource body = source.child("txBody");
    const Change text = change.child("txBody");
    if (!body || text.isNone()) return merged;
    // The text is rewritten from the file's own body, not from the merged one, and then takes the
    // place of the body in the merged element.
    return WithChild({merged}, "txBody", pptx::RewriteText(body, text).body);
}

}  // namespace

SourceAnchors::SourceAnchors(SourceParts* source, const xlsSheet& sheet, const std::string& part,
                             const SourceLegacyShapes& legacyShapes)
    : m_source(source), m_sheet(source ? source->cells().find(sheet) : nullptr) {
    // Without a source for the sheet there are no anchors to keep, and the members stay empty.
    if (!m_sheet) return;
    OpcPackage& package = *source->file().package;
    const auto drawing = source->file().drawings.find(&sheet);
    m_sourcePart = package.findPart(m_sheet->part, {{"drawing"}});
    if (drawing == source->file().drawings.end() || !package.hasItem(m_sourcePart)) return;
    std::set<std::string> changedCharts;
    try {
        m_document = ReadSourcePart(package, m_sourcePart);
        const std::vector<XmlSource> anchors = XmlSource::RootOf(m_document).children();
        // Objects find their anchor by its index, so a different count would pair them with the
        // wrong ones.
        if (anchors.size() != drawing->second.anchorCount()) return;
        m_drawing = &drawing->second;
        for (size_t index = 0; index < anchors.size(); ++index) {
            if (!m_drawing->isWhole(index, sheet, source->cells())) continue;
            if (legacyShapes.showsDeleted(anchors[index].text)) continue;
            if (m_sheet->original && !canBeCopied(index, anchors[index].text)) continue;
            m_texts[index] = ElementToday(anchors[index], source->cells(), *m_sheet);
            // Objects go their own way, also where their cells have been moved.
            if (!m_drawing->objectsOf(index).empty())
                m_texts[index] = XmlSource{m_texts[index]}.withChildren([&](XmlSource child) {
                    // The place is taken from the file's text again, while the other children keep
                    // what ElementToday made of them.
                    return std::string((SaysPlace(child) ? anchors[index].child(child.name()) : child).text);
                });
            for (const xlsShapeBase* object : m_drawing->objectsOf(index)) m_anchorOf[object] = index;
            auto changes = m_drawing->changesIn(index, source->cells());
            // A changed chart gets a new link in mergeChange, so its old one is noted here and not
            // copied below.
            for (const SourceDrawing::ChangedObject& change : changes)
                if (chart::xlsChartObject::of(change.object))
                    changedCharts.insert(ChartLinkIn(m_texts[index]));
            if (!changes.empty()) m_changes[index] = std::move(changes);
        }
    } catch (const DamagedData&) {
        // Anchors read before the damage are given up too, so that no object is tied to a drawing
        // that was taken in only by half.
        NoteCaughtError("save");
        source->noteLoss();
        m_texts.clear();
        m_anchorOf.clear();
        m_changes.clear();
        return;
    }
    const auto separateFromOriginal = [&] {
        if (m_sheet->original) source->separate(m_sourcePart);
    };
    separateFromOriginal();
    // Comes before the other links, which must leave out those that were copied here with a new
    // text.
    const std::set<std::string> resized = copyResizedDiagrams(part);
    source->copyLinks(m_sourcePart, part, [&](const OpcRelationship& link) {
        if (resized.contains(link.id)) return false;
        // The data of a diagram names the part that it is drawn in.
        const std::string name = link.type.ends_with("/diagramDrawing") ? "relIds" : '"' + link.id + '"';
        // A link is copied only if a kept anchor mentions it. The quotes around the id matter:
        // without them "rId1" would also be found in "rId10".
        return !changedCharts.contains(link.id) && std::ranges::any_of(m_texts, [&](const auto& anchor) {
            return anchor.second.find(name) != std::string::npos;
        });
    });
    separateFromOriginal();
}

// What the workbook does not know, and what shows a control, belongs to one sheet.
bool SourceAnchors::canBeCopied(size_t anchor, std::string_view text) const {
    return !m_drawing->objectsOf(anchor).empty() && text.find("spid=\"_x0000_s") == text.npos;
}

std::set<std::string> SourceAnchors::copyResizedDiagrams(const std::string& part) {
    std::set<std::string> copied;
    for (const auto& [index, text] : m_texts) {
        const std::vector<XmlSource> diagrams = XmlSource{text}.descendants("relIds");
        const auto [scaleX, scaleY] = m_drawing->stretchOf(index);
        // A diagram that kept its size needs no new drawing, and its link is copied with the
        // others.
        if (diagrams.empty() || (scaleX == 1 && scaleY == 1)) continue;
        for (DiagramDrawing& drawing :
             ScaledDiagramDrawings(*m_source->file().package, m_sourcePart,
                                   diagrams[0].attribute("r:dm").value_or(""), scaleX, scaleY)) {
            const auto isDrawing = [&](const OpcRelationship& link) { return link.id == drawing.linkId; };
            // Copies just the one link, with the scaled drawing as the text of its part.
            m_source->copyLinks(m_sourcePart, part, isDrawing, std::move(drawing.text));
            copied.insert(drawing.linkId);
        }
    }
    return copied;
}

// Must run before any text is taken, since looking up an anchor that is gone would enter an empty
// one.
void SourceAnchors::takeChanges(DrawingElements& elements) {
    for (const auto& [anchor, changes] : m_changes) {
        std::string& text = m_texts[anchor];
        // Stops at the first change that cannot be merged. The text may hold earlier changes by
        // then, so the anchor is dropped as a whole, together with the entries of all its objects.
        const bool isMerged = std::ranges::all_of(changes, [&](const SourceDrawing::ChangedObject& change) {
            try {
                return mergeChange(text, change, elements);
            } catch (const DamagedData&) {
                NoteCaughtError("save");
                m_source->noteLoss();
                return false;
            }
        });
        if (isMerged) continue;
        for (const xlsShapeBase* object : m_drawing->objectsOf(anchor)) m_anchorOf.erase(object);
        m_texts.erase(anchor);
    }
    m_changes.clear();
}

bool SourceAnchors::mergeChange(std::string& anchor, const SourceDrawing::ChangedObject& change,
                                DrawingElements& elements) const {
    // Both states of the object are written by the same writer, so what differs between the two
    // elements is exactly what the user's changes mean in the file. Only that goes into the file's
    // element, and what the model does not know stays.
    const std::string before = elements.elementOf(*change.asRead), after = elements.elementOf(*change.object);
    // A shape may come with a likeness for other programs, which changes like it.
    bool isFound = false;
    anchor = XmlSource{anchor}.withDescendants(XmlSource{after}.name(), [&](XmlSource element) {
        if (IdOf(element) != change.fileId) return std::string(element.text);
        isFound = true;
        return MergeObject(element, {{before}, {after}});
    });
    const auto* chart = chart::xlsChartObject::of(change.object);
    // For anything but a chart the merge is done here. If no element had the object's id, false
    // makes the caller drop the anchor.
    if (!isFound || !chart) return isFound;
    // The old id must be looked up before it is replaced, as it has a meaning only among the links
    // of the source part.
    const std::string part =
        m_source->file().package->findPart(m_sourcePart, {{"chart", ChartLinkIn(anchor)}});
    const std::string link =
        elements.linkChart(*chart, *chart::xlsChartObject::of(change.asRead.get()), part);
    anchor = XmlSource{anchor}.withDescendants(
        "chart", [&](XmlSource reference) { return reference.withAttribute("r:id", link); });
    return true;
}

void SourceAnchors::addNamespaces(XmlElementNode& root) const {
    // The texts keep the prefixes of the old root, so the new root has to declare them too.
    if (!isEmpty()) AddNamespacesOf(XmlSource::RootOf(m_document), root);
}

std::optional<ShapeAnchor> SourceAnchors::newPlaceOf(const xlsShapeBase& object) const {
    // The object must still have its anchor; at() throws for one whose anchor was not kept or was
    // dropped.
    return m_drawing->newPlaceOf(m_anchorOf.at(&object), m_source->cells());
}

// Gives the object's anchor, preceded by anchors without objects of the workbook that lie before
// it, so that the stacking order of the file is kept. With objects only in anchors 1 and 3, a call
// for 3 while 1 is still there takes 0 and stops at 1; anchor 2 has to wait.
std::string SourceAnchors::takeUpTo(const xlsShapeBase& object, const std::string& newPlace) {
    const size_t own = m_anchorOf.at(&object);
    std::string taken;
    while (!m_texts.empty() && m_texts.begin()->first < own &&
           m_drawing->objectsOf(m_texts.begin()->first).empty())
        taken += m_texts.extract(m_texts.begin()).mapped();
    // Several objects may share an anchor. The first one takes the text, and the others get only
    // what precedes.
    auto anchor = m_texts.extract(own);
    if (anchor.empty()) return taken;
    if (newPlace.empty()) return taken + anchor.mapped();
    // The new anchor element and its place come first, as the schema wants, and the rest of the
    // file's anchor follows without its old place.
    std::string content(XmlSource{newPlace}.content());
    for (const XmlSource& child : XmlSource{anchor.mapped()}.children())
        if (!SaysPlace(child)) content += child.text;
    return taken + XmlSource{newPlace}.withContent(content);
}

// Comes last. Anchors that still have objects were not asked for by any of them, and are discarded
// instead of returned.
std::string SourceAnchors::takeRest() {
    std::string taken;
    for (const auto& [number, text] : m_texts)
        if (m_drawing->objectsOf(number).empty()) taken += text;
    m_texts.clear();
    return taken;
}

}  // namespace kx::xlsx::writer
