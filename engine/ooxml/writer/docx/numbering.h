// The lists of a DOCX file (ECMA-376 17.9). A file has no labels, only rules by which its reader makes them:
// an item begins another list wherever these would give it a label that it does not have.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <set>
#include <span>
#include <string>

#include "engine/office/word/new_list.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/model/text_char.h"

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
    static constexpr size_t kLevelCount = word::NewList::kLevels;

    struct Reference {
        size_t numId = 0;
        size_t level = 0;
    };

    // The lists of a file that stay have the ids below these.
    struct FirstIds {
        int32_t definition = 0;
        size_t list = 1;
    };
    DocxNumberingList(const CWpDocument& document, FirstIds ids)
        : m_document(document), m_firstIds(ids), m_numbers(document) {}

    // To be called for each paragraph with a label, in the order of its part of the file; readers differ in
    // when they read the others. Nothing if the label cannot be written as a list.
    std::optional<Reference> registerNumbering(const std::string& part, const CLine& line,
                                               std::span<const CTextChar> label, const CTextChar& mark);

    // For a deleted item, which readers do not count, of this list of the model (CLine::m_nBulletId).
    std::optional<Reference> listOfHidden(const std::string& part, int32_t bulletId, size_t level);

    bool isEmpty() const { return m_instances.empty(); }
    void writeDefinitions(XmlElementNode& numbering) const;
    void writeLists(XmlElementNode& numbering) const;

private:
    struct Label {
        std::u16string text;
        char16_t separator = 0;
        int32_t look = 0;  // its attribute
    };
    using Look = std::pair<int32_t, int32_t>;  // the attributes of a label and of its paragraph mark
    struct Level {
        Label first;  // of those written
        // Else the label is always the first one: a bullet, or what the model cannot count.
        bool isCounted = true;
        std::set<Look> looks;
        bool hasOwnLook = false;  // which is not that of the paragraph marks
    };
    struct DocxNumberingInstance {
        std::string part;
        const CNumberingDef* inModel;
        word::NewList list;
        std::array<Level, kLevelCount> levels = {};
    };

    bool continueWith(DocxNumberingInstance& instance, size_t level, const ListNumbers& numbers,
                      const Label& label, bool isCounted) const;
    void writeLevel(XmlElementNode& parent, const DocxNumberingInstance& instance, size_t index) const;
    void writeLook(XmlElementNode& parent, const Level& level, bool isNumber) const;

    const CWpDocument& m_document;
    const FirstIds m_firstIds;
    ItemNumbers m_numbers;
    std::deque<DocxNumberingInstance> m_instances;
};

// The first ids for new lists, after those of the file's lists that are kept.
DocxNumberingList::FirstIds FirstFreeListIds(SourceFile& file);

}  // namespace kx::docx_writer
