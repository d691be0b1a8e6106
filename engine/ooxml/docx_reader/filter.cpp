/*
 * Opens a DOCX package as a document filter that builds the document in steps and then answers
 * questions about it. The document becomes the owner of the package, while the filter's reader
 * goes on using it. The state of the build is dropped after the last step; the reader stays, for
 * numbering, styles, settings and properties.
 */
#include "engine/ooxml/docx_reader/filter.h"

#include "engine/office/crypto/package_decryptor.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/ooxml/docx_reader/copied_formulas.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/xwp/model/contents.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

// The model gets this object twice, as two of its bases, so what the build records in them can
// outlive the model.
class DocxFilter : public DocumentFilter,
                   public word::FileMarks,
                   public MarkCarrier,
                   public word::AlignedFrames,
                   public docx::SourceText,
                   public ContentsHolder {
public:
    explicit DocxFilter(OpcPackage& package) : m_reader(package) {}

    // To be called until it returns true. The first call reads the parts and binds the model to
    // `document`; later calls continue with that model and do not look at the argument again. Once
    // all is built, a call does nothing.
    bool load(CWpDocument& document, int32_t pageLimit) override {
        if (m_isDone) return true;
        if (!m_model) {
            m_reader.readParts();
            m_model = std::make_unique<docx::DocxModel>(document, m_reader, *this, *this);
        }
        m_isDone = m_model->buildDocument(pageLimit);
        if (m_isDone) m_model.reset();
        return m_isDone;
    }
    const docx::DocxNumbering& numbering() const override { return m_reader.numbering; }
    const docx::DocxStyleList& styles() const override { return m_reader.styles; }
    DocumentProperties properties() const override { return ReadDocumentProperties(m_reader.package); }
    std::shared_ptr<const CarriedMark> copyMark(int32_t id) const override {
        return docx::CopyFormula(word::FileMarks::find(id));
    }
    bool noteCopy(int32_t frameId, int32_t copyId) override { return copyDrawing(frameId, copyId); }
    int32_t shareOfColumn(int32_t tableFrameId) const override { return findTableShare(tableFrameId); }
    std::optional<int32_t> alignedTop(const CFrame& table, const CPage& page) const override {
        return topOfTable(table, page);
    }
    MarkedText meaningOf(int32_t mark) const override { return meaningOfMark(mark); }
    std::u16string_view promptOf(int32_t mark) const override { return promptOfMark(mark); }
    bool pushesDrawings() const override { return m_reader.settings.pushesDrawings; }
    Contents contentsInFile(const CWpDocument&) override { return 0; }
    bool losesDamagedParts(const CWpDocument&) const override { return m_reader.isReadInPart; }

private:
    docx::DocxReader m_reader;  // kept for its theme, which charts use when they are drawn
    std::unique_ptr<docx::DocxModel> m_model;
    bool m_isDone = false;
};

}  // namespace

// The filter is made first, while `package` still points to the package. Its reader keeps using
// that package, so the document must not drop it before the filter is gone.
std::unique_ptr<DocumentFilter> OpenDocxPackage(CWpDocument& document, std::unique_ptr<OpcPackage> package) {
    auto filter = std::make_unique<DocxFilter>(*package);
    document.m_pPackage = PartPtr<OpcPackage>(package.release(), {[](OpcPackage* own) { delete own; }});
    return filter;
}

std::unique_ptr<DocumentFilter> DocxFileOpen(CWpDocument& document, const std::string& path,
                                             const std::string& password) {
    // Has to come before the package is opened. An empty password leaves the context as it is.
    if (!password.empty()) GetDecryptionContext().setPassword(password);
    std::unique_ptr<OpcPackage> package = OpenOfficePackage(path);
    // Read here because the package is given away in the last line.
    document.m_LockPassword = RefString(package->protection());
    document.m_bLocked = !document.m_LockPassword.isEmpty();
    return OpenDocxPackage(document, std::move(package));
}

}  // namespace kx
