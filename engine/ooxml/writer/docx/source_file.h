// The DOCX file that a document was read from, for a save that takes over all that nobody has changed:
// paragraphs and tables word by word, and whole parts.
//
//   story_origins.h   which paragraphs of a text are those of the file
//   kept_text.cpp     writes them
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/docx_reader/list_labels.h"
#include "engine/ooxml/docx_reader/source_text.h"

namespace kx {
class CFrame;
class OpcPackage;
class OpcWriter;
}  // namespace kx

namespace kx::docx_writer {

// The values of an attribute in all elements of a text, which may be large: it is searched, not parsed.
std::vector<std::string_view> ValuesOf(std::string_view attribute, std::string_view markup);

class SourceFilePart {
public:
    // `places` may be null.
    SourceFilePart(std::string name, std::string text, const docx::SourcePart* places);
    SourceFilePart(const SourceFilePart&) = delete;
    SourceFilePart& operator=(const SourceFilePart&) = delete;

    const std::string& name() const { return m_name; }
    XmlSource root() const { return m_root; }
    size_t size() const { return m_text.size(); }
    size_t placeOf(XmlSource element) const {
        return static_cast<size_t>(element.text.data() - m_text.data());
    }
    std::string_view textOf(docx::SourceRange range) const {
        return std::string_view(m_text).substr(range.start, range.end - range.start);
    }
    std::string_view textBetween(size_t start, size_t end) const {
        return end <= m_text.size() && start < end ? std::string_view(m_text).substr(start, end - start)
                                                   : std::string_view();
    }
    // The blocks that lie in this stretch of the part, without the blocks within them.
    std::vector<const docx::SourceBlock*> blocksWithin(size_t start, size_t end) const;
    // The hashes of the tables in a block, without the tables within them.
    std::span<const TableHash> tablesOf(const docx::SourceBlock& block) const;
    // The items of lists in this stretch, at any depth, as a reader counts them.
    std::vector<const docx::SourceBlock*> listItemsWithin(const docx::SourceBlock& block) const;
    // The w:rPr of the first run in a paragraph that gave such letters this look, with these details. Nothing
    // for none; empty for a run without.
    std::optional<XmlSource> propertiesOfRun(XmlSource paragraph, int32_t look, docx::LetterKinds letters,
                                             int32_t details) const;
    XmlSource elementAt(size_t start) const {
        return start < m_text.size() ? XmlSource::RootOf(std::string_view(m_text).substr(start))
                                     : XmlSource();
    }
    // Whether nothing is between them.
    bool areNeighbours(const docx::SourceBlock& before, const docx::SourceBlock& block) const;
    // Where the text refers to a comment, which is behind what the comment is about.
    size_t placeOfComment(std::string_view id) const;
    // What its elements declare: attributes such as "xmlns:w". Each prefix has one meaning in all of the
    // part.
    const std::map<std::string, std::string>& namespaces() const { return m_namespaces; }

private:
    std::string m_name;
    std::string m_text;
    XmlSource m_root;
    const docx::SourcePart* m_places;
    std::vector<const docx::SourceBlock*> m_blocks;  // by their starts
    std::map<std::string, std::string> m_namespaces;
};

class SourceFile {
public:
    // `package` may be null.
    SourceFile(const CWpDocument& document, OpcPackage* package);

    // Whether the main part can be taken over. False for a document from elsewhere.
    explicit operator bool() const { return m_main != nullptr; }
    OpcPackage& package() const { return *m_package; }
    const docx::SourceText& text() const { return *m_text; }
    const SourceFilePart& main() const { return *m_main; }
    // The list numbers of the paragraphs that have been written so far.
    docx::DocxListCounters& lists() { return *m_lists; }
    // The w:numId of the model's lists (CLine::m_nBulletId): where the file has several for one, that of the
    // item written last.
    std::map<int32_t, int32_t>& listIds() { return m_listIds; }
    // Null for a part that is missing, or cannot be taken over.
    const SourceFilePart* findPart(const std::string& name) {
        return find(name, name, m_text->findPart(name));
    }
    // The part of a header or footer. `frame` may be null.
    const SourceFilePart* findPartOf(const CFrame* frame);
    // The same for the only one of its kind that the main part leads to.
    const SourceFilePart* findChild(std::string_view kind);

private:
    const SourceFilePart* find(const std::string& key, const std::string& name,
                               const docx::SourcePart* places);

    OpcPackage* m_package;
    const docx::SourceText* m_text;
    std::map<std::string, std::optional<SourceFilePart>> m_parts;
    const SourceFilePart* m_main = nullptr;
    std::optional<docx::DocxListCounters> m_lists;
    std::map<int32_t, int32_t> m_listIds;
};

}  // namespace kx::docx_writer
