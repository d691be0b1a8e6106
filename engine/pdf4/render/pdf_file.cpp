/*
 * Opens a PDF in the core from a path or from memory, then answers for its pages. Opening first
 * checks the cross-reference table, then tries the spellings of the password, and falls back to a
 * copy with its trailers erased and a new ending if no document with pages comes of that. Page
 * queries go through corePage, which mends pages and empty crop boxes, so that sizes, transforms
 * and link targets rest on the same crop box. Const methods still change the core's objects and
 * fill the cache of page jumps.
 */
#include "engine/pdf4/render/pdf_file.h"

#include <Annot.h>
#include <ErrorCodes.h>
#include <Link.h>
#include <PDFDoc.h>
#include <PDFDocEncoding.h>
#include <UTF.h>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/pdf4/record/graphics_state.h"
#include "engine/pdf4/render/core_start.h"
#include "engine/pdf4/render/file_repair.h"
#include "engine/pdf4/render/layers.h"
#include "engine/pdf4/render/object_count.h"
#include "engine/pdf4/render/page_tree.h"
#include "engine/pdf4/text/search.h"

namespace kx::pdf {

namespace {

constexpr int32_t kPointsPerInch = 72;

using Password = std::optional<GooString>;

// The newest encryption uses passwords in UTF-8, all others in PDFDocEncoding (ISO 32000-1 7.6.3.3).
std::vector<std::string> SpellingsOf(const std::string& password) {
    // The index of a character in the table is its byte in PDFDocEncoding. For "é" the result is
    // the UTF-8 bytes C3 A9 first, then the single byte E9. One character without an entry rules
    // out the second spelling altogether.
    std::string encoded;
    for (const char32_t c : DecodeUtf8(password)) {
        const Unicode* const found = std::ranges::find(pdfDocEncoding, c);
        if (found == std::end(pdfDocEncoding)) return {password};
        encoded += static_cast<char>(found - pdfDocEncoding);
    }
    // An ASCII password is the same in both encodings and is listed once, which spares a second
    // attempt at opening. An empty one also gives one spelling, so OpenCore makes at least one
    // attempt.
    return encoded == password ? std::vector{password} : std::vector{password, encoded};
}

// Whether the core may use the file's cross-reference table. Throws for a file that the core must not open at
// all.
bool MayReadTable(CStream& file, BaseStream& coreFile) {
    // This comes before anything that lets the core build its table. A result of false sends the
    // caller on to openRepaired, while an exception ends the opening without an attempt at repair.
    const ObjectCount count = CheckObjectCount(file);
    if (count == ObjectCount::absurdInObjects) throw DamagedData("a PDF with an absurd object number");
    if (count != ObjectCount::plausible) return false;
    StartCore();
    // Without an offset there is no table to examine, and the file still passes.
    if (const std::optional<uint64_t> table = TableOffset(file);
        table && HasOversizedObjectStream(coreFile, static_cast<int64_t>(*table)))
        throw DamagedData("a PDF with an absurd stream of objects");
    return true;
}

// The stream refers to the bytes and does not copy them, so they must stay in place as long as a
// document reads from it.
std::unique_ptr<::MemStream> CoreStreamOf(std::span<const uint8_t> bytes) {
    return std::make_unique<::MemStream>(reinterpret_cast<const char*>(bytes.data()), 0,
                                         static_cast<Goffset>(bytes.size()), Object(objNull));
}

// Null for a damaged file.
template <typename Open>
std::unique_ptr<PDFDoc> OpenCore(const std::string& password, Open open) {
    StartCore();
    for (const std::string& spelling : SpellingsOf(password)) {
        std::unique_ptr<PDFDoc> core =
            open(spelling.empty() ? Password() : Password(std::in_place, spelling));
        // The tree must be mended before the pages are counted, because the count on the next line
        // is taken from it. A tree that still has no pages gives null, and so leads to a repair.
        if (core->isOk()) MendPageTree(*core->getXRef());
        if (core->isOk() && core->getNumPages() > 0) return core;
        // Only a refused password is worth another spelling. If all are refused, the loop ends and
        // the exception below tells a missing password from a wrong one.
        if (core->isOk() || core->getErrorCode() != errEncrypted) return nullptr;
    }
    throw EngineError(password.empty() ? kErrorPasswordNeeded : kErrorWrongPassword, "the PDF is protected");
}

std::unique_ptr<PDFDoc> OpenCore(std::span<const uint8_t> bytes, const std::string& password) {
    // The document takes ownership of the released stream, so each spelling needs a new one. The
    // same password is offered as the owner's and as the user's.
    return OpenCore(password, [&](const Password& both) {
        return std::make_unique<PDFDoc>(CoreStreamOf(bytes).release(), both, both);
    });
}

// A document may have both kinds of names (ISO 32000-1 12.3.2.3), and then the core knows only the older one.
std::unique_ptr<LinkDest> FindNamed(PDFDoc& document, const GooString& name) {
    if (std::unique_ptr<LinkDest> found = document.findDest(&name)) return found;
    Catalog& catalog = *document.getCatalog();
    for (int i = 0; i < catalog.numDestNameTree(); ++i)
        if (catalog.getDestNameTreeName(i)->cmp(&name) == 0) return catalog.getDestNameTreeDest(i);
    return nullptr;
}

}  // namespace

std::unique_ptr<PdfFile> PdfFile::openFile(const std::string& path, const std::string& password) {
    CFile file(path, FileMode::read);
    const std::unique_ptr<GooFile> source = GooFile::open(path);
    if (!source) throw EngineError(kErrorCannotOpen, "a PDF cannot be opened again");
    ::FileStream coreFile(source.get(), 0, false, source->size(), Object(objNull));
    // The core opens the path by itself here. `coreFile` serves only the check of the table, and
    // `file` the checks and the repair.
    const auto open = [&](const Password& both) {
        return std::make_unique<PDFDoc>(std::make_unique<GooString>(path), both, both);
    };
    if (std::unique_ptr<PDFDoc> core = MayReadTable(file, coreFile) ? OpenCore(password, open) : nullptr)
        return std::unique_ptr<PdfFile>(new PdfFile(std::move(core)));
    // The checks have moved the position, and the repair needs the file from its first byte. The
    // block read here lasts only for this call, which is enough because openRepaired works on
    // copies.
    file.seek(0);
    return openRepaired(file.readRest().span());
}

std::unique_ptr<PdfFile> PdfFile::openMemory(std::span<const uint8_t> bytes, const std::string& password) {
    CMemStream file(bytes);
    std::unique_ptr<PDFDoc> core =
        MayReadTable(file, *CoreStreamOf(bytes)) ? OpenCore(bytes, password) : nullptr;
    return core ? std::unique_ptr<PdfFile>(new PdfFile(std::move(core))) : openRepaired(bytes);
}

std::unique_ptr<PdfFile> PdfFile::openRepaired(std::span<const uint8_t> bytes) {
    for (const std::string& ending : EndingsForCutFile(AsText(bytes))) {
        HeapBlock repaired = HeapBlock::uninitialised(bytes.size() + ending.size());
        if (!repaired) throw EngineError(kErrorOutOfMemory, "a damaged PDF is too large to repair");
        // The inner copy returns the position after the file's bytes, where the ending goes: 1000
        // bytes and an ending of 200 fill a block of 1200.
        std::ranges::copy(ending, std::ranges::copy(bytes, repaired.data()).out);
        // Limited to the file's own bytes, so that the ending just added stays whole.
        EraseTrailers(repaired.span().first(bytes.size()));
        std::unique_ptr<PDFDoc> core = OpenCore(repaired.span(), {});
        // A page count alone proves little in a damaged file, so the first page must also load
        // before this ending is accepted. The block goes along with the core, which reads from it.
        if (core && core->getPage(1))
            return std::unique_ptr<PdfFile>(new PdfFile(std::move(core), std::move(repaired)));
    }
    throw DamagedData("no PDF of which a page can be read");
}

// Members are initialised in the order of their declaration, so the core exists before the limits,
// the fonts and the page count use it. The bytes are declared before the core and thus destroyed
// after it.
PdfFile::PdfFile(std::unique_ptr<PDFDoc> core, HeapBlock bytes)
    : m_repairedBytes(std::move(bytes)),
      m_core(std::move(core)),
      m_limits(*m_core->getXRef()),
      m_fontMending(*m_core->getXRef()),
      m_pageCount(m_core->getNumPages()) {
    SetLayersForViewing(*m_core);
    // The core loads the fonts of the form with the annotations of any page.
    if (const Object* form = m_core->getCatalog()->getAcroForm(); form->isDict()) {
        // Looked up without resolving a reference, because an oversized stream is replaced under
        // its object number. This precedes the mending of fonts, which reads the same resources.
        m_limits.dropOversized(form->dictLookupNF("DR"));
        m_fontMending.mendForm(form->dictLookup("DR"));
    }
}

PdfFile::~PdfFile() = default;

::Page* PdfFile::corePage(int32_t number) const {
    if (number < 1 || number > m_pageCount) return nullptr;
    ::Page* page = m_core->getPage(number);
    // The exchange sets the flag at the first failure, so the costly pass over all pages runs at
    // most once for a document. Later failures return null at once.
    if (!page && !std::exchange(m_hasMendedPages, true)) {
        MendPages(*m_core->getXRef());
        page = m_core->getPage(number);
    }
    // A crop box without area would hide the page. The core keeps its pages, and has no other way to set it.
    if (page && (page->getCropWidth() <= 0 || page->getCropHeight() <= 0))
        const_cast<PDFRectangle&>(*page->getCropBox()) = *page->getMediaBox();
    return page;
}

size_t PdfFile::memorySize() const {
    constexpr size_t kPerObject = 7, kPerPage = 1200;
    return kPerObject * m_core->getXRef()->getNumObjects() + kPerPage * m_pageCount;
}

PixelSize PdfFile::pageSizeInPoints(int32_t number) const {
    constexpr PixelSize kLetter{612, 792};
    constexpr int32_t kLongestSide = 200'000;

    const ::Page* page = corePage(number);
    if (!page) page = corePage(1);
    if (!page) return kLetter;
    const auto side = [&](double length) { return std::clamp(ToInt(length), 1, kLongestSide); };
    const PixelSize size{side(page->getCropWidth()), side(page->getCropHeight())};
    // Rotations of 90 and 270 both leave 90, so a crop box of 612 by 792 becomes 792 by 612.
    return page->getRotate() % 180 == 90 ? PixelSize{size.height, size.width} : size;
}

PixelSize PdfFile::pageSizeAtResolution(int32_t page, int32_t dpi) const {
    const PixelSize points = pageSizeInPoints(page);
    const auto side = [dpi](int32_t length) {
        // Computed as a double, since 200,000 points at 20,000 dpi would exceed 32 bits before the
        // division. At 144 dpi, 612 points become 1224 pixels.
        return std::max(ToInt(double(length) * dpi / kPointsPerInch), 1);
    };
    return {side(points.width), side(points.height)};
}

CanvasMatrix PdfFile::baseTransform(int32_t number) const {
    ::Page* const page = corePage(number);
    if (!page) return {};
    constexpr bool kUseMediaBox = false, kUpsideDown = true;
    double matrix[6];
    page->getDefaultCTM(matrix, kBaseDpi, kBaseDpi, 0, kUseMediaBox, kUpsideDown);
    return ToCanvasMatrix(matrix);
}

bool PdfFile::dropOversizedStreams(int32_t number) const {
    ::Page* const page = corePage(number);
    if (!page) return false;
    bool hasDropped = m_limits.dropOversized(*page->getResourceDictObject());
    if (const Object entries = m_core->getXRef()->fetch(page->getRef()); entries.isDict()) {
        // With |= the contents are checked even if the resources have already lost a stream; ||
        // would skip them.
        hasDropped |= m_limits.dropOversized(entries.dictLookupNF("Contents"));
        // Needed as well, because dropOversized looks for costly inline images only in forms and
        // patterns, and the contents of a page are neither.
        m_limits.dropPictures(entries.dictLookupNF("Contents"));
    }
    const Object annotations = page->getAnnotsObject();
    for (int i = 0; annotations.isArray() && i < annotations.arrayGetLength(); ++i) {
        if (const Object annotation = annotations.arrayGet(i); annotation.isDict())
            hasDropped |= m_limits.dropOversized(annotation.dictLookupNF("AP"));
    }
    return hasDropped;
}

void PdfFile::mendFonts(int32_t number) const {
    if (::Page* const page = corePage(number)) m_fontMending.mendPage(*page);
}

std::vector<LinkArea> PdfFile::getPageLinks(int32_t number) const {
    std::vector<LinkArea> areas;
    ::Page* const page = corePage(number);
    if (!page) return areas;
    const CanvasMatrix toBase = baseTransform(number);
    const std::unique_ptr<Links> links = page->getLinks();
    for (const AnnotLink* link : links->getLinks()) {
        const LinkAction* action = link->getAction();
        // The core yields no action for a destination that names only a page, so one is built from
        // the annotation's dictionary.
        if (!action) action = pageJumpOf(link->getAnnotObj());
        if (!action || !action->isOk()) continue;
        const PDFRectangle& rect = link->getRect();
        const Box box = Box::from(toBase.mapRect({rect.x1, rect.y1, rect.x2, rect.y2}));
        if (action->getKind() == actionGoTo) areas.push_back({box, {.destination = action}});
        if (action->getKind() == actionURI)
            areas.push_back({box, {.address = static_cast<const LinkURI*>(action)->getURI()}});
    }
    return areas;
}

std::optional<Destination> PdfFile::destinationOf(const LinkAction& action) const {
    if (action.getKind() != actionGoTo) return {};
    const auto& jump = static_cast<const LinkGoTo&>(action);
    const std::unique_ptr<LinkDest> named =
        jump.getNamedDest() ? FindNamed(*m_core, *jump.getNamedDest()) : nullptr;
    const LinkDest* const place = named ? named.get() : jump.getDest();
    if (!place || !place->isOk()) return {};
    // A reference to something that is not a page gives number 0, for which corePage returns null
    // and the result is empty.
    Destination destination{.page = place->isPageRef() ? m_core->findPage(place->getPageRef())
                                                       : place->getPageNum()};
    const ::Page* const page = corePage(destination.page);
    if (!page) return {};

    const LinkDestKind kind = place->getKind();
    // FitR always brings a full rectangle. The other kinds may leave an edge unset, and FitH and
    // FitBH have no left edge at all. Fit and FitB have neither edge and so lead to the page as a
    // whole.
    const bool hasLeft = kind == destFitR || ((kind == destXYZ || kind == destFitV || kind == destFitBV) &&
                                              place->getChangeLeft());
    const bool hasTop = kind == destFitR ||
                        ((kind == destXYZ || kind == destFitH || kind == destFitBH) && place->getChangeTop());
    if (!hasLeft && !hasTop) return destination;
    // An edge that is not given is taken from the crop box. There y grows upwards, so y2 is the
    // top: FitH at 700 on a page from 0 to 792 lands at the left edge, 92 points down.
    const CanvasPoint point = baseTransform(destination.page)
                                  .map({hasLeft ? place->getLeft() : page->getCropBox()->x1,
                                        hasTop ? place->getTop() : page->getCropBox()->y2});
    const PixelSize size = pageSizeAtResolution(destination.page, kBaseDpi);
    // A target may lie outside the crop box, and is moved to its nearest edge.
    destination.point = {std::clamp(ToInt(point.x), 0, size.width),
                         std::clamp(ToInt(point.y), 0, size.height)};
    return destination;
}

const LinkAction* PdfFile::pageJumpOf(const Object& entry) const {
    if (!entry.isDict()) return nullptr;
    Object place = entry.dictLookup("Dest");
    if (const Object action = entry.dictLookup("A");
        place.isNull() && action.isDict() && action.dictLookup("S").isName("GoTo"))
        place = action.dictLookup("D");
    if (!place.isArray() || place.arrayGetLength() != 1) return nullptr;
    const Object& page = place.arrayGetNF(0);
    // Integers count pages from 0, so [2] means page 3. Anything that names no page shares the key
    // 0.
    const int32_t number = page.isRef()   ? m_core->findPage(page.getRef())
                           : page.isInt() ? WrapAdd(page.getInt(), 1)
                                          : 0;
    // The map owns the action, so the returned pointer stays valid as long as this object, and
    // further links to the same page share it.
    std::unique_ptr<const LinkAction>& jump = m_pageJumps[number];
    if (!jump) {
        Array* const whole = new Array(m_core->getXRef());
        const Object target(whole);
        whole->add(page.copy());
        // Completes [page] to [page /Fit], a form that the core accepts.
        whole->add(Object(objName, "Fit"));
        jump = LinkAction::parseDest(&target);
    }
    return jump.get();
}

std::string TextStringToUtf8(const GooString* text) {
    Unicode* characters = nullptr;
    const int count = text ? TextStringToUCS4(text->toStr(), &characters) : 0;
    // The core allocates the characters with its own allocator, so gfree must release them. For
    // null text both pointer and count are zero, which makes an empty string.
    const std::unique_ptr<Unicode, void (*)(void*)> owner(characters, gfree);
    return EncodeUtf8(std::u32string(characters, characters + count));
}

}  // namespace kx::pdf
