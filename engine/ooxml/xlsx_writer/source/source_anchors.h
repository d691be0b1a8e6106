// The anchors of a sheet's drawing in the XLSX file whose objects are still there. They are saved as they
// are, but for what users have changed of the objects.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/ooxml/xlsx_writer/source/source_legacy.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/sheet/shapes/source_drawing.h"

namespace kx::chart {
class xlsChartObject;
}

namespace kx::xlsx::writer {

// The writer of the drawing, by which the anchors learn what a change of an object means for its element.
class DrawingElements {
public:
    // The element of an object without its anchor; that of a chart without a link.
    virtual std::string elementOf(const sheet::xlsShapeBase& object) = 0;
    // Writes the part of a changed chart, and gives the id of the link to it.
    virtual std::string linkChart(const chart::xlsChartObject& chart, const chart::xlsChartObject& asRead,
                                  const std::string& sourcePart) = 0;

protected:
    ~DrawingElements() = default;
};

class SourceAnchors {
public:
    // `source` may be null. `part` is the drawing's in the output, which gets the links that are needed
    // before it gets any others.
    SourceAnchors(SourceParts* source, const sheet::xlsSheet& sheet, const std::string& part,
                  const SourceLegacyShapes& legacyShapes);

    // Before any of the following. An object whose element is not what we would write for it is left to the
    // writer, with all of its anchor.
    void takeChanges(DrawingElements& elements);

    bool isEmpty() const { return m_texts.empty(); }
    void addNamespaces(XmlElementNode& root) const;
    bool hold(const sheet::xlsShapeBase& object) const { return m_anchorOf.contains(&object); }
    // Where the object's anchor is today, if it is no longer where the file has it.
    std::optional<sheet::ShapeAnchor> newPlaceOf(const sheet::xlsShapeBase& object) const;
    // The anchor of the object, unless an earlier call gave it, and those without objects that lie behind it.
    // `newPlace` is empty, or an anchor that says where it is today.
    std::string takeUpTo(const sheet::xlsShapeBase& object, const std::string& newPlace);
    std::string takeRest();

private:
    // Whether a copy of the sheet has it too.
    bool canBeCopied(size_t anchor, std::string_view text) const;
    // The drawings of diagrams that have another size today. Returns the ids of the links to them.
    std::set<std::string> copyResizedDiagrams(const std::string& part);
    bool mergeChange(std::string& anchor, const sheet::SourceDrawing::ChangedObject& change,
                     DrawingElements& elements) const;

    SourceParts* m_source;
    const sheet::SourceSheet* m_sheet = nullptr;
    std::string m_sourcePart;
    const sheet::SourceDrawing* m_drawing = nullptr;
    std::string m_document;
    std::map<size_t, std::string> m_texts;  // of those that are yet to be taken, by their number
    std::map<const sheet::xlsShapeBase*, size_t> m_anchorOf;
    std::map<size_t, std::vector<sheet::SourceDrawing::ChangedObject>> m_changes;
};

}  // namespace kx::xlsx::writer
