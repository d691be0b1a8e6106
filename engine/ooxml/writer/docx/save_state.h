// Data shared by all parts of a DOCX file while it is written, and the writer of a part with text.
#pragma once

#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/docx/drawing_stack.h"
#include "engine/ooxml/writer/docx/format_styles.h"
#include "engine/ooxml/writer/docx/named_styles.h"
#include "engine/ooxml/writer/docx/numbering.h"
#include "engine/ooxml/writer/docx/source_file.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/vml/vml_writer.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/export/sections.h"
#include "engine/xwp/table/table_style.h"

namespace kx {
class CHyperlink;
class OpcPackage;
namespace word {
class FileMarks;
}  // namespace word
namespace docx {
class DocxFormats;
class DocxStyle;
}  // namespace docx
}  // namespace kx

namespace kx::docx_writer {

constexpr const char* kMainPart = "word/document.xml";

// Maps the names of declarations, such as "xmlns:w", to URIs.
using Namespaces = std::map<std::string, std::string, std::less<>>;

// Written in every document, unless it keeps the styles of its original file.
struct BuiltInStyle {
    const char* id;
    const char* name;
    StyleUse use = StyleUse::text;
};
constexpr BuiltInStyle kTableStyle{"a1", "Default Table", StyleUse::table}, kNormalStyle{"a", "Normal"},
    kListStyle{"a3", "List Paragraph"}, kCommentReferenceStyle{"a4", "annotation reference"},
    kCommentTextStyle{"a5", "annotation text"}, kCommentSubjectStyle{"a6", "annotation subject"},
    kBalloonStyle{"a7", "Balloon Text"};
// Tells by its name, and for other programs by its rows, which of these are set apart. The formats are those
// of the cells.
struct TableStyle {
    StyledRows rows;
    std::string name;
    std::string basedOn;  // an id, empty for none; without such rows it is a copy of that one
};
// A document's own style with such a name takes the place of ours.
constexpr BuiltInStyle kReplaceableStyles[] = {
    kNormalStyle, kListStyle, kCommentReferenceStyle, kCommentTextStyle, kCommentSubjectStyle, kBalloonStyle};

// Ids that are after all others of their kind. Some programs take any number for an id: one that leaves no
// room behind it is only not used again.
class NewIds {
public:
    explicit NewIds(int32_t next = 1) : m_next(next) {}

    void leaveOut(std::string_view id);  // as a file has it
    int32_t take();

private:
    static constexpr int32_t kLastBefore = INT32_MAX - 0x100000;

    int32_t m_next;
    std::set<int32_t> m_taken;  // those after kLastBefore
};

// The ids in the file for what the text refers to: those that it has already, and new ones behind them.
class FileIds {
public:
    FileIds(std::unordered_map<int32_t, int32_t> known, NewIds others)
        : m_known(std::move(known)), m_new(std::move(others)) {}

    int32_t find(int32_t own) {
        const auto [entry, isNew] = m_known.try_emplace(own);
        if (isNew) entry->second = m_new.take();
        return entry->second;
    }
    // For an id that must be greater than all before.
    int32_t renew(int32_t own) {
        const int32_t former = find(own), id = m_new.take();
        m_former[id] = former;
        return m_known[own] = id;
    }
    // For another reference to one in the file, which then has its text twice.
    int32_t copy(int32_t inFile) {
        const int32_t id = m_new.take();
        m_former[id] = inFile;
        return id;
    }
    // For what has no id of its own in the document.
    int32_t takeNew() { return m_new.take(); }
    // What a renewed one, or a copy, was.
    int32_t inFile(int32_t id) const {
        const auto former = m_former.find(id);
        return former == m_former.end() ? id : former->second;
    }

private:
    std::unordered_map<int32_t, int32_t> m_known;
    std::unordered_map<int32_t, int32_t> m_former;
    NewIds m_new;
};

// The prefixes that all our parts with text have.
void DeclareNamespaces(XmlElementNode& root);

// See docx::DocxSettings, which go along with the file. Those of a new file are the model's own.
struct LayoutRules {
    bool tablesAlignByText = false;
    bool pushesDrawings = false;
};

struct DocxWriter {
    // Without `takesOverFile`, everything is written from the model.
    explicit DocxWriter(CWpDocument& saved, bool takesOverFile = true);

    static std::string partName(std::string_view kind) { return "word/" + std::string(kind) + ".xml"; }
    // Opens the part of that name and relates it from the main part. `kind` is the last word of both of its
    // types.
    CStream& openPart(const std::string& kind);
    // The same with the text of the file's own part, and all that this leads to.
    void continuePart(const SourceFilePart& source, const std::string& kind, std::string_view text);
    // The name of the next picture's part, without its extension.
    std::string newPictureStem();
    // The ids of the styles for these attributes, which the styles part will then have.
    std::string paragraphStyle(int32_t attrIndex);
    std::string characterStyle(int32_t attrIndex);
    // New drawings do not get the ids of those in this part.
    void leaveOutDrawingsOf(const SourceFilePart& part);
    // The package whose theme the document gets; null for none.
    OpcPackage* themeSource() const { return namedStyles.source().empty() ? chartSource : source; }
    // The drawing order of the document's floating frames, or of the frames in a header.
    const DrawingStack& stackOf(const CFrameList& frames);
    const DrawingStack& stackOf(const CFrame& frame);
    // The style for a table with this look (CTable::m_nStyleId). One that had another in the file goes on
    // with all that `former` says of its text and cells.
    void addTableStyle(XmlElementNode& properties, int32_t look, const docx::DocxStyle* former = nullptr);
    // That of a built-in style above; empty if the original file's styles are kept and do not have it.
    std::string idOf(const BuiltInStyle& style) const;
    // Does nothing then.
    void addStyle(XmlElementNode& properties, std::string_view element, const BuiltInStyle& style) const;

    CWpDocument& document;
    OpcPackage* const source;                // the DOCX file that it was read from; null for any other
    const word::FileMarks* const fileMarks;  // of that file, or of a DOC file; null for none
    SourceFile file;                         // the same file, where it can be taken over
    const LayoutRules rules;
    const DocumentText text;
    const FormerNotes formerNotes;
    OpcWriter pkg;

    // ---- Used by the text so far
    NamedStyles namedStyles;
    FormatStyles paragraphStyles;
    FormatStyles characterStyles;
    std::map<std::string, TableStyle> tableStyles;  // by their ids
    DocxNumberingList numberingInstances;
    // Their ids, in the order of the references. They ascend, since some programs take the notes in that
    // order.
    std::vector<int32_t> footnotes;
    std::vector<int32_t> endnotes;
    // Those that only deleted text refers to and that no file has, by the kind (a footnote?) and the id.
    std::map<std::pair<bool, int32_t>, const CLineList*> hiddenNotes;
    std::map<int32_t, const CHyperlink*> comments;  // by their ids; null for one that is in kept text
    std::set<int32_t> openComments;                 // whose range has begun and not ended
    std::set<int32_t> endedComments;                // that the text refers to
    std::set<int32_t> unreferredComments;           // whose range has ended without that
    std::set<std::pair<std::string, int32_t>> startedBookmarks;  // parts of the file, and ids there
    std::set<std::pair<std::string, int32_t>> openBookmarks;
    FileIds bookmarkIds;
    FileIds commentIds;
    FileIds footnoteIds;
    FileIds endnoteIds;
    std::map<ExportedPicture::Id, std::string> pictureParts;
    OpcPackage* chartSource = nullptr;  // that the first chart was copied from
    NewIds drawingIds;
    int32_t lastPicture = 0;
    int32_t diagramCount = 0;
    std::map<std::string, Namespaces> sourceNamespaces;  // of the roots of the source's parts
    bool hasHeader = false;

private:
    std::map<const CFrameList*, DrawingStack> m_stacks;
};

// A part of the file may say itself which vocabularies older programs are to ignore.
enum class Vocabularies : uint8_t { all, established };

class PartWriter : private vml::WriterHost {
public:
    // `type` is the last word of its content type. The caller relates the part.
    // `source` is the part of the file that this one continues; null for none.
    PartWriter(DocxWriter& state, std::string name, std::string_view type, std::string_view rootName,
               const SourceFilePart* source = nullptr);

    DocxWriter& save;
    const std::string& name() const { return m_name; }
    const SourceFilePart* source() const { return m_source; }
    Vocabularies vocabularies() const { return m_source ? Vocabularies::all : Vocabularies::established; }
    XmlElementNode& root() { return m_xml.root(); }
    // Writes the present content of the element to the file.
    void flush(XmlElementNode& element) { m_xml.flush(element); }
    void finish() { m_xml.write(); }

    // These return the id of a relationship from this part.
    std::string addRelationship(std::string_view kind, std::string_view part);
    std::string relatePicture(const ExportedPicture& picture);
    std::string relateAddress(const std::string& address, std::string_view kind = "hyperlink");
    // "#name" for a bookmark in the document.
    std::string addressOf(const CHyperlink& link) const;

    // Copies a relationship of a part in the original file. Empty if its target is missing. A `text` replaces
    // that of the target.
    std::string relateAsIn(OpcPackage& source, const std::string& sourcePart, const std::string& id,
                           const std::string& text = {});
    // For an element from that part. Returns false when it has an undeclared prefix.
    bool declareNamespaces(XmlElementNode& element, const std::string& sourcePart);

    // As "w:txbxContent", which other text boxes cannot hold. `inFile` is that of the file, if it is there.
    void writeFrameText(CFrame& frame, XmlElementNode& textBox, XmlSource inFile);
    void writeFrameText(CFrame& frame, XmlElementNode& textBox) override {
        writeFrameText(frame, textBox, {});
    }
    // Null for a frame that is not a drawing.
    XmlElementNode* writeVml(XmlElementNode& parent, CFrame& frame) {
        return m_vml.writeShape(parent, frame);
    }

    // A text box cannot contain other shapes with text, nor notes. They are deferred, and written by the
    // surrounding story.
    bool inTextBox() const { return m_textBoxDepth > 0; }
    // What the style of the table around the text may say of it, which the model does not know. Null for
    // none.
    const docx::DocxFormats* tableFormats = nullptr;
    std::vector<CFrame*> deferredShapes;
    std::vector<CTextChar> deferredNotes;

private:
    std::string addImageRelationship(CFrame&, const ExportedPicture& picture) override {
        return relatePicture(picture);
    }
    int32_t getLayer(const CFrame& frame) const override { return save.stackOf(frame).zIndexOf(frame); }
    word::AlignedFrames::Alignments alignmentsOf(const CFrame& frame) const override {
        return word::AlignedFrames::find(save.document, frame);
    }
    void finishShape(CFrame& frame, XmlElementNode& shape) override;

    std::string m_name;
    const SourceFilePart* m_source;
    XmlWriter m_xml;
    vml::VmlWriter m_vml{*this, vml::Dialect::wordprocessing};
    std::map<std::string, std::string> m_idsByTarget;
    std::map<std::pair<std::string, std::string>, std::string> m_idsBySource;
    int32_t m_textBoxDepth = 0;
};

// Null for a frame without a link.
const CHyperlink* FindFrameLink(const CWpDocument& document, const CFrame& frame);

}  // namespace kx::docx_writer
