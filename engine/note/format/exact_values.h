// Stores values of the model that the elements of a note cannot express exactly.
//
// Each record of the model has one list of its fields (exact_fields.cpp), which is used for reading and
// writing. The writer compares a record with the one that a reader gets from the ordinary elements, and
// writes the fields that differ as attributes. The reader applies them on top. So nothing is lost when a note
// is saved, and readers that do not know these attributes ignore them.
//
//     WriteVocabulary(element, attr);
//     AddExact(element, attr, ReadVocabulary(element));
//
// A value is a row of numbers. Numbers from a file are limited to the valid range of their field.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/note/format/element.h"

namespace kx {
class CAngleArcObject;
class CField;
class CLine;
class CLineObject;
class CPage;
class CPolygonObject;
class CPresetShape;
class CQuarterArcObject;
class CRectObject;
class CWpDocument;
struct CCharAttr;
struct CDrawAttr;
struct CellProperties;
struct CNumberingDef;
struct CParaAttr;
struct ChartSurroundings;
struct CSectionBreak;
struct CStyle;
struct FontRecord;
struct FrameProperties;
struct ImageAttributes;
struct PictureTiles;
struct TableProperties;
}  // namespace kx

namespace kx::note {

struct RunProperties;

constexpr std::string_view kExactElement = "tv:exact";

// Visits the fields of a record: reads them from an element or, without one, prints them.
class ExactFields {
public:
    struct Printed {
        std::string_view name;
        std::string value;
    };

    ExactFields() = default;
    explicit ExactFields(Element source) : m_source(source) {}

    template <typename T>
    void operator()(std::string_view name, T& field);
    void length(std::string_view name, int32_t& twips);

    // Adds the fields that differ from those of `known` as attributes.
    void writeDifferences(XmlElementNode& element, const ExactFields& known) const;

private:
    Element m_source;
    std::vector<Printed> m_printed;
};

void ListFields(ExactFields& fields, CCharAttr& attr);
void ListFields(ExactFields& fields, RunProperties& run);
void ListFields(ExactFields& fields, CParaAttr& attr);
void ListFields(ExactFields& fields, CLine& line);
void ListFields(ExactFields& fields, FontRecord& font);
void ListFields(ExactFields& fields, CNumberingDef& definition);
void ListFields(ExactFields& fields, CStyle& style);
void ListFields(ExactFields& fields, CField& field);
void ListFields(ExactFields& fields, CSectionBreak& section);
void ListFields(ExactFields& fields, CPage& page);
void ListFields(ExactFields& fields, CWpDocument& document);
void ListFields(ExactFields& fields, FrameProperties& frame);
void ListFields(ExactFields& fields, ImageAttributes& look);
void ListFields(ExactFields& fields, PictureTiles& tiles);
void ListFields(ExactFields& fields, ChartSurroundings& chart);
void ListFields(ExactFields& fields, TableProperties& table);
void ListFields(ExactFields& fields, CellProperties& cell);
// Each includes the fields of its CDrawAttr.
void ListFields(ExactFields& fields, CLineObject& line);
void ListFields(ExactFields& fields, CRectObject& rectangle);
void ListFields(ExactFields& fields, CPolygonObject& polygon);
void ListFields(ExactFields& fields, CQuarterArcObject& arc);
void ListFields(ExactFields& fields, CAngleArcObject& arc);
void ListFields(ExactFields& fields, CPresetShape& shape);
void ListFields(ExactFields& fields, CDrawAttr& look);

template <typename Record>
ExactFields PrintFields(const Record& record) {
    ExactFields fields;
    ListFields(fields, const_cast<Record&>(record));  // printing changes nothing
    return fields;
}

// ---- As attributes of the element itself. Without `known`, a reader starts from a new record.

template <typename Record>
void WriteFields(XmlElementNode& element, const Record& record, const Record& known) {
    PrintFields(record).writeDifferences(element, PrintFields(known));
}

template <typename Record>
void WriteFields(XmlElementNode& element, const Record& record) {
    static const ExactFields defaults = PrintFields(Record());
    PrintFields(record).writeDifferences(element, defaults);
}

template <typename Record>
void ReadFields(Element element, Record& record) {
    ExactFields fields(element);
    if (element) ListFields(fields, record);
}

// ---- As those of a child tv:exact, which is left out when nothing differs

template <typename Record>
void AddExact(XmlElementNode& parent, const Record& record, const Record& known) {
    auto exact = std::make_unique<XmlElementNode>(kExactElement);
    WriteFields(*exact, record, known);
    if (!exact->attributes().empty()) parent.appendChild(std::move(exact));
}

template <typename Record>
void ReadExact(Element parent, Record& record) {
    ReadFields(parent[kExactElement], record);
}

}  // namespace kx::note
