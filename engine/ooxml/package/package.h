// An OOXML package (DOCX, XLSX, PPTX, note documents): a zip archive of parts that relationships link.
// Office documents are opened by OpenOfficePackage (office/crypto/package_decryptor.h), protected or not.
//
// Readers ask for a part by its role, such as "the notes of this slide", and have it parsed by their handler.
// The functions return false, or an empty string, when a relationship on the way or the part is missing or
// damaged; the handler has then got what could be read before the damage.
//
// Part names have no slash at their start; part_name.h compares different spellings. The package keeps its
// file open: when the file is replaced, it still reads the old version.
#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/ooxml/package/content_types.h"
#include "engine/ooxml/package/relationships.h"

namespace kx {

struct ChartSurroundings;
class OpcChartSource;
class OpcImageSource;
struct ImageInfo;

// A step from a part to another one: along its relationship of this office kind with this id or, without an
// id, along the one at `index` among those of the kind.
struct PartLink {
    std::string_view kind;
    Utf8Text id = {};
    size_t index = 0;
};
using PartLinks = std::initializer_list<PartLink>;

class OpcPackage {
public:
    // Throw EngineError when this is no package, or one that needs another password.
    explicit OpcPackage(const Utf8Text& path, const std::string& password = {});
    explicit OpcPackage(std::shared_ptr<CStream> archive, const std::string& password = {});
    ~OpcPackage();
    OpcPackage(const OpcPackage&) = delete;
    OpcPackage& operator=(const OpcPackage&) = delete;

    // Empty for a package that was not opened by its path.
    const std::string& path() const { return m_path; }
    // The password of the file, which must be kept when it is saved. Empty when the file is not protected.
    const std::u16string& protection() const { return m_protection; }
    void setProtection(std::u16string password) { m_protection = std::move(password); }

    // ---- Parts by name
    const std::vector<ZipItem>& itemRecords() const { return m_archive.items(); }
    bool hasItem(std::string_view name) const { return findItem(name) != nullptr; }
    // The part's data, from its start. Throws DamagedData when there is no such part or its header is
    // damaged.
    std::unique_ptr<CStream> openItem(std::string_view name) const;
    bool parseItem(std::string_view name, ElementBinding handler) const;
    // For a part that is read in several steps (xml_reader.h). Null when there is no such part.
    std::unique_ptr<SaxReaderContext> parseItemInSteps(std::string_view name, ElementBinding handler) const;
    // Copies the part into a file of its own in the temporary folder, and returns its path.
    std::string extractItemToTemp(std::string_view name) const;

    const OpcContentTypes& contentTypes() const { return m_contentTypes; }
    // The links of a part, read when they are first asked for; those of the package for an empty name.
    const OpcRelationshipList& relationshipsOf(std::string_view part = {});
    // Whether some could not be read, so that the parts are unknown to which they lead.
    bool lacksRelationships() const { return m_lacksRelationships; }
    // Frees them; they are read again when needed. For the parts of which there are many.
    void forgetRelationships(std::string_view part);

    // ---- Parts by role: the part at the end of a chain of relationships that begins at a part, or at the
    // main one. Empty when one is missing.
    std::string mainPart();
    std::string findPart(std::string_view from, PartLinks links);
    std::string findPart(PartLinks links) { return findPart(mainPart(), links); }
    bool parsePart(ElementBinding handler, PartLinks links) { return parseItem(findPart(links), handler); }
    // The parts that all relationships of an office kind lead to, in their order.
    std::vector<std::string> findParts(std::string_view from, std::string_view kind);

    // ---- Parts of the single formats. Ids are those of relationships of the main part, unless a part is
    // given.
    bool hasMainDocument() { return !mainPart().empty(); }
    bool parseMainDocumentPart(ElementBinding handler) { return parseItem(mainPart(), handler); }
    // "styles", "settings", "numbering", "theme" and the like, of which there is one.
    bool parseMainChild(ElementBinding handler, std::string_view kind) {
        return parsePart(handler, {{kind}});
    }
    // The master pages of a note document.
    std::string notePart();

    bool parseHeader(ElementBinding handler, const Utf8Text& id) {
        return parsePart(handler, {{"header", id}});
    }
    bool parseFooter(ElementBinding handler, const Utf8Text& id) {
        return parsePart(handler, {{"footer", id}});
    }

    bool parseSlide(ElementBinding handler, const Utf8Text& id) {
        return parsePart(handler, {{"slide", id}});
    }
    bool parseNotesSlide(ElementBinding handler, const Utf8Text& slideId) {
        return parsePart(handler, {{"slide", slideId}, {"notesSlide"}});
    }
    bool parseSlideMaster(ElementBinding handler, const Utf8Text& id) {
        return parsePart(handler, {{"slideMaster", id}});
    }
    bool parseMasterTheme(ElementBinding handler, const Utf8Text& masterId) {
        return parsePart(handler, {{"slideMaster", masterId}, {"theme"}});
    }
    size_t countSlideMasters() { return findParts(mainPart(), "slideMaster").size(); }
    size_t countSlideLayoutsOfMaster(size_t masterIndex) {
        return findParts(findPart({{"slideMaster", {}, masterIndex}}), "slideLayout").size();
    }
    // The layout's name; parse it with parseItem.
    std::string slideLayoutOfMaster(size_t masterIndex, size_t layoutIndex) {
        return findPart({{"slideMaster", {}, masterIndex}, {"slideLayout", {}, layoutIndex}});
    }
    std::string getSlideMasterIdOfSlide(const Utf8Text& slideId);

    // Parses a sheet, its drawings and its comments with the same handler. Sets `isChartsheet`.
    bool parseSheet(ElementBinding handler, const Utf8Text& id, bool& isChartsheet);
    // The chart of this id in whichever drawing of the sheet has it.
    bool parseSheetChart(ElementBinding handler, const Utf8Text& sheetId, const Utf8Text& chartId,
                         bool isChartsheet);
    bool parseExternalLink(ElementBinding handler, const Utf8Text& id) {
        return parsePart(handler, {{"externalLink", id}});
    }
    // The name of the workbook that an external link leads to.
    std::string getExternalLinkPath(const Utf8Text& linkId);

    bool parseRelatedPart(ElementBinding handler, std::string_view part, std::string_view kind,
                          const Utf8Text& id) {
        return parseItem(findPart(part, {{kind, id}}), handler);
    }
    std::string getImageTarget(std::string_view part, const Utf8Text& id) {
        return findPart(part, {{"image", id}});
    }
    std::string getVmlDrawingTarget(std::string_view part) { return findPart(part, {{"vmlDrawing"}}); }
    // The target is usually outside the package.
    std::string getHyperlinkTarget(std::string_view part, const Utf8Text& id);
    std::string getMediaTarget(std::string_view part, const Utf8Text& id, bool isAudio);

    // ---- Pictures (package_pictures.h). The package owns them, and returns the same one for equal requests.
    // False when there is no picture, or none that can be read.
    bool getImageInfoByRel(std::string_view part, const Utf8Text& id, ImageInfo& info);
    OpcImageSource* addImage(std::string_view part, const Utf8Text& id, const ImageCrop& crop = {});
    OpcChartSource* addChart(std::string_view part, const Utf8Text& id,
                             std::shared_ptr<const ChartSurroundings> surroundings);

private:
    const ZipItem* findItem(std::string_view name) const;
    std::unique_ptr<CStream> open(const ZipItem& item) const;
    void readContents();

    std::string m_path;
    std::u16string m_protection;
    ZipReader m_archive;
    std::unordered_map<std::string, const ZipItem*> m_itemsByName;  // by their PartKey
    OpcContentTypes m_contentTypes;
    std::unordered_map<std::string, OpcRelationshipList> m_relationships;  // by the PartKey of their part
    bool m_lacksRelationships = false;
    std::vector<std::unique_ptr<OpcImageSource>> m_images;
    std::vector<std::unique_ptr<OpcChartSource>> m_charts;
};

}  // namespace kx
