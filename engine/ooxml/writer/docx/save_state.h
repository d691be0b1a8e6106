// What the parts of one DOCX file share while it is written, and the writer of one part that holds text.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/docx/numbering.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/vml/vml_writer.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/export/sections.h"

namespace kx {
class CHyperlink;
class OpcPackage;
}  // namespace kx

namespace kx::docx_writer {

constexpr const char* kMainPart = "word/document.xml";

struct SaveState {
    explicit SaveState(CWpDocument& saved);

    // Opens "word/NAME.xml" and relates it from the main part. `kind` is the last word of both of its types.
    CStream& openPart(const std::string& kind);
    // The ids of the styles for these attributes, which the styles part will then have.
    std::string paragraphStyle(int32_t attrIndex);
    std::string characterStyle(int32_t attrIndex);

    CWpDocument& document;
    OpcPackage* const source;  // the DOCX file that it was read from; null for any other
    const DocumentText text;
    OpcWriter package;

    // ---- What the text has used so far
    DocxNumberingList numbering;
    std::set<int32_t> paragraphAttrs;
    std::set<int32_t> characterAttrs;
    std::vector<int32_t> footnotes;  // their numbers, in the order of the references
    std::vector<int32_t> endnotes;
    std::vector<const CHyperlink*> comments;
    std::set<int32_t> startedBookmarks;
    std::set<int32_t> openBookmarks;
    std::map<ExportedPicture::Id, std::string> pictureParts;
    OpcPackage* chartSource = nullptr;  // that charts were copied from
    uint32_t lastDrawingId = 0;
    bool hasHeader = false;
    bool hasFooter = false;
};

class PartWriter : private vml::WriterHost {
public:
    // `type` is the last word of its content type. The caller relates the part.
    PartWriter(SaveState& state, std::string name, std::string_view type, std::string_view rootName);

    SaveState& save;
    XmlElementNode& root() { return m_xml.root(); }
    // Writes out what the element holds so far.
    void flush(XmlElementNode& element) { m_xml.flush(element); }
    void finish() { m_xml.write(); }

    // These answer the id of a relationship from this part.
    std::string relate(std::string_view kind, std::string_view part);
    std::string relatePicture(const ExportedPicture& picture);
    std::string relateAddress(const std::string& address);
    // "#name" for a place in the document.
    std::string addressOf(const CHyperlink& link) const;

    void writeVml(XmlElementNode& parent, CFrame& frame) { m_vml.writeShape(parent, frame); }

    // A text box can hold no other one and no note. The story around it writes them in its place.
    bool isInTextBox() const { return m_textBoxDepth > 0; }
    std::vector<CFrame*> deferredTexts;
    std::vector<CTextChar> deferredNotes;

private:
    std::string relatePicture(CFrame&, const ExportedPicture& picture) override {
        return relatePicture(picture);
    }
    void writeText(CFrame& frame, XmlElementNode& textBox) override;
    void finishShape(CFrame& frame, XmlElementNode& shape) override;

    std::string m_name;
    XmlWriter m_xml;
    vml::VmlWriter m_vml{*this, vml::Dialect::wordprocessing};
    std::map<std::string, std::string> m_idsByTarget;
    int32_t m_textBoxDepth = 0;
};

// Null for a frame that leads nowhere.
const CHyperlink* FindFrameLink(const CWpDocument& document, const CFrame& frame);

}  // namespace kx::docx_writer
