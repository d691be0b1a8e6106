// The anchors of a sheet's drawing in the XLSX file whose objects nobody has changed. They are saved as they
// are.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/ooxml/xlsx_writer/source/source_legacy.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"

namespace kx::xlsx::writer {

class SourceAnchors {
public:
    // `source` may be null. `part` is the drawing's in the output, which gets the links that are needed
    // before it gets any others.
    SourceAnchors(SourceParts* source, const sheet::xlsSheet& sheet, const std::string& part,
                  const SourceLegacyShapes& legacyShapes);

    bool isEmpty() const { return m_texts.empty(); }
    void addNamespaces(XmlElementNode& root) const;
    bool hold(const sheet::xlsShapeBase& object) const { return m_anchorOf.contains(&object); }
    // The anchor of the object, unless an earlier call gave it, and those without objects that lie behind it.
    // `place` is an anchor that says where the object is today.
    std::string takeUpTo(const sheet::xlsShapeBase& object, const std::string& place);
    std::string takeRest();

private:
    const sheet::SourceSheet* m_sheet = nullptr;
    const sheet::SourceDrawing* m_drawing = nullptr;
    std::string m_document;
    std::map<size_t, std::string> m_texts;  // of those that are yet to be taken, by their number
    std::map<const sheet::xlsShapeBase*, size_t> m_anchorOf;
};

}  // namespace kx::xlsx::writer
