// The lists of a DOCX file (ECMA-376 17.9).
//
// The model has each paragraph's label as text, while a file only has rules for creating it. So this class
// counts like a reader of the file, and starts a new instance whenever the reader's label would differ from
// the present one.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <set>
#include <span>
#include <string>

#include "engine/xwp/model/text_char.h"
#include "engine/xwp/text/number_format.h"

namespace kx {
class CLine;
class CWpDocument;
class XmlElementNode;
struct CNumberingDef;
}  // namespace kx

namespace kx::docx_writer {

class SourceFile;

class DocxNumberingList {
public:
    static constexpr size_t kLevelCount = 9;

    struct Reference {
        size_t numId = 0;
        size_t level = 0;
    };

    // The lists of a file that stay have the ids below these.
    struct FirstIds {
        int32_t definition = 0;
        size_t list = 1;
    };
    DocxNumberingList(const CWpDocument& document, FirstIds ids) : m_document(document), m_firstIds(ids) {}

    // To be called for each paragraph with a label, in the order of its part of the file; readers differ in
    // when they read the others. Nothing if the label cannot be written as a list.
    std::optional<Reference> registerNumbering(const std::string& part, const CLine& line,
                                               std::span<const CTextChar> label, const CTextChar& mark);

    bool isEmpty() const { return m_instances.empty(); }
    void writeDefinitions(XmlElementNode& numbering) const;
    void writeLists(XmlElementNode& numbering) const;

private:
    using Counters = std::array<std::optional<int32_t>, kLevelCount>;

    struct Label {
        size_t level = 0;
        int32_t number = 1;
        std::u16string text;
        char16_t separator = 0;
        int32_t look = 0;  // its attribute
    };
    using Look = std::pair<int32_t, int32_t>;  // the attributes of a label and of its paragraph mark
    struct Level {
        NumberFormat format = NumberFormat::decimal;
        int32_t start = 1;
        std::optional<Label>
            pattern;  // for a used level: its first label, with "%1" and so on for the numbers
        std::set<Look> looks;
        bool hasOwnLook = false;  // which is not that of the paragraph marks
    };
    struct DocxNumberingInstance {
        std::string part;
        const CNumberingDef* definition = nullptr;
        std::array<Level, kLevelCount> levels;
        Counters counters;
    };

    bool continueWith(DocxNumberingInstance& instance, const Label& label) const;
    bool defineLevel(DocxNumberingInstance& instance, const Label& label) const;
    std::u16string patternOf(const DocxNumberingInstance& instance, size_t index) const;
    void writeLevel(XmlElementNode& parent, const DocxNumberingInstance& instance, size_t index) const;
    void writeLook(XmlElementNode& parent, const Level& level) const;

    const CWpDocument& m_document;
    const FirstIds m_firstIds;
    std::deque<DocxNumberingInstance> m_instances;
    Counters m_lastNumbers;  // of all lists
};

// The first ids for new lists, after those of the file's lists that are kept.
DocxNumberingList::FirstIds FirstFreeListIds(SourceFile& file);

}  // namespace kx::docx_writer
