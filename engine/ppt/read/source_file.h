// The global data of a binary presentation: the DocumentContainer ([MS-PPT] 2.4.1).
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/common/platform.h"
#include "engine/office/art/art_reader.h"
#include "engine/office/storage/compound_file.h"
#include "engine/ppt/read/hyperlinks.h"
#include "engine/ppt/read/persist_directory.h"

namespace kx::ppt {

// An entry of a SlideListWithTextContainer.
struct SlidePersistEntry {
    uint32_t persistId = 0;
    uint32_t slideId = 0;
    // The texts of its placeholders: the records from each TextHeaderAtom to the next.
    std::vector<ByteReader> outline;
    ByteReader records;  // all records of the entry
};

// [MS-PPT] 2.4.15.1
struct HeaderFooterInfo {
    enum Flag : uint16_t {
        kHasDate = 1,
        kHasTodayDate = 2,
        kHasSlideNumber = 8,
        kHasHeader = 0x10,
        kHasFooter = 0x20
    };

    static constexpr std::pair<PlaceholderType, Flag> kPlaceholders[] = {
        {PlaceholderType::date, kHasDate},
        {PlaceholderType::footer, kHasFooter},
        {PlaceholderType::slideNumber, kHasSlideNumber}};

    uint16_t dateFormat = 0;
    uint16_t flags = 0;
    std::u16string userDate;
    std::u16string footer;

    static HeaderFooterInfo read(ByteReader container);
};

// Whether the lists of a document are identified by their order: masters first, notes last. Used if their
// instances are ambiguous.
bool SlideListsGoByOrder(ByteReader document);

class PptSourceFile {
public:
    // Throws EngineError.
    explicit PptSourceFile(const CompoundFile& source);

    CompoundFile file;
    PersistDirectory directory;
    PersistObject container;
    std::shared_ptr<CStream> pictures;  // null without any
    std::optional<CompoundFile> protectedSummary;
    art::COfficeArtReader drawingGroup;
    // For date fields, so that a slide has the same content each time it is read.
    DateTime openTime = LocalDateTime();
    bool hasNotesMaster = false;
    VxPoint slideSize;  // twips
    int32_t firstSlideNumber = 1;
    bool omitsFootersOnTitles = false;
    std::vector<SlidePersistEntry> slides, masters, notes;
    ByteReader environment;
    HeaderFooterInfo footers;  // for slides without their own
    ExternalObjects externals;

    // Whether the document and its lists of slides end as their lengths say. Behind damage they don't, and
    // slides may be missing.
    bool isWhole() const;
    // The record of a slide, master or notes page. Its shapes have ids of their own, by which a save finds
    // them: those that have none in the file, or that of another one, get new ones. Throws DamagedData.
    PersistObject readPage(const SlidePersistEntry& entry) const;
    // Where the streams with the properties are.
    const CompoundFile& summary() const { return protectedSummary ? *protectedSummary : file; }
    // The first font for an invalid index.
    const std::u16string& fontName(size_t index) const;
    // The StyleTextProp9Atom of a text of the outline; empty if it has none.
    ByteReader findOutlineStyle9(uint32_t slideId, size_t text) const;
    // Where those of `pictures` begin.
    std::set<size_t> pictureRecords() const;
    // By a shape's pib or fillBlip. Empty if it does not exist.
    StoredBytes readBlipData(uint32_t index) const;
    // By a paragraph's bulletBlipRef. Empty if it does not exist.
    SharedBytes readBulletPicture(uint16_t index) const;

private:
    void readDocumentAtom(ByteReader atom);
    void readDocument();
    void readFonts();
    void readOutlineStyles();
    void addMissingSizes();

    std::vector<std::u16string> m_fonts;
    std::map<std::pair<uint32_t, size_t>, ByteReader> m_outlineStyles;
};

}  // namespace kx::ppt
