#include "engine/pdf4/render/pdf_file.h"

#include <Annot.h>
#include <ErrorCodes.h>
#include <GlobalParams.h>
#include <Link.h>
#include <PDFDoc.h>
#include <UTF.h>

#include "engine/common/errors.h"
#include "engine/common/log.h"
#include "engine/pdf4/record/graphics_state.h"
#include "engine/pdf4/text/search.h"

namespace kx::pdf {

namespace {

constexpr int32_t kPointsPerInch = 72;

// Once for the process. The core's messages may quote the document, so only their place is logged.
void StartCore() {
    if (globalParams) return;
    setErrorCallback([](ErrorCategory category, Goffset place, const char*) {
        BTrace("PDF: flaw of kind %d at %lld", category, place);
    });
    globalParams = std::make_unique<GlobalParams>();
}

std::optional<GooString> Password(const std::string& text) {
    return text.empty() ? std::nullopt : std::optional<GooString>(std::in_place, text);
}

::Page* FindPage(PDFDoc& document, int32_t page) {
    return page >= 1 && page <= document.getNumPages() ? document.getPage(page) : nullptr;
}

}  // namespace

std::unique_ptr<PdfFile> PdfFile::openFile(const std::string& path, const std::string& password) {
    StartCore();
    auto core =
        std::make_unique<PDFDoc>(std::make_unique<GooString>(path), Password(password), Password(password));
    return std::unique_ptr<PdfFile>(new PdfFile(std::move(core), !password.empty()));
}

std::unique_ptr<PdfFile> PdfFile::openMemory(std::span<const uint8_t> bytes, const std::string& password) {
    StartCore();
    auto* const stream = new MemStream(reinterpret_cast<const char*>(bytes.data()), 0,
                                       static_cast<Goffset>(bytes.size()), Object(objNull));
    auto core = std::make_unique<PDFDoc>(stream, Password(password), Password(password));
    return std::unique_ptr<PdfFile>(new PdfFile(std::move(core), !password.empty()));
}

PdfFile::PdfFile(std::unique_ptr<PDFDoc> core, bool hasPassword) : m_core(std::move(core)) {
    if (!m_core->isOk() && m_core->getErrorCode() == errEncrypted)
        throw EngineError(hasPassword ? kErrorWrongPassword : kErrorPasswordNeeded, "the PDF is protected");
    if (!m_core->isOk()) throw DamagedData("no PDF that can be read");
    m_pageCount = m_core->getNumPages();
    if (m_pageCount < 1) throw DamagedData("a PDF without pages");
}

PdfFile::~PdfFile() = default;

size_t PdfFile::memorySize() const {
    constexpr size_t kPerObject = 7, kPerPage = 1200;
    return kPerObject * m_core->getXRef()->getNumObjects() + kPerPage * m_pageCount;
}

PixelSize PdfFile::pageSizeInPoints(int32_t number) const {
    constexpr PixelSize kLetter{612, 792};
    constexpr int32_t kLongestSide = 200'000;

    const ::Page* page = FindPage(*m_core, number);
    if (!page) page = FindPage(*m_core, 1);
    if (!page) return kLetter;
    const auto side = [&](double length) { return std::clamp(ToInt(length), 1, kLongestSide); };
    const PixelSize size{side(page->getCropWidth()), side(page->getCropHeight())};
    return page->getRotate() % 180 == 90 ? PixelSize{size.height, size.width} : size;
}

PixelSize PdfFile::pageSizeAtResolution(int32_t page, int32_t dpi) const {
    const PixelSize points = pageSizeInPoints(page);
    const auto side = [dpi](int32_t length) {
        return std::max(ToInt(double(length) * dpi / kPointsPerInch), 1);
    };
    return {side(points.width), side(points.height)};
}

CanvasMatrix PdfFile::baseTransform(int32_t number) const {
    ::Page* const page = FindPage(*m_core, number);
    if (!page) return {};
    constexpr bool kUseMediaBox = false, kUpsideDown = true;
    double matrix[6];
    page->getDefaultCTM(matrix, kBaseDpi, kBaseDpi, 0, kUseMediaBox, kUpsideDown);
    return ToCanvasMatrix(matrix);
}

std::vector<LinkArea> PdfFile::getPageLinks(int32_t number) const {
    std::vector<LinkArea> areas;
    ::Page* const page = FindPage(*m_core, number);
    if (!page) return areas;
    const CanvasMatrix toBase = baseTransform(number);
    const std::unique_ptr<Links> links = page->getLinks();
    for (const AnnotLink* link : links->getLinks()) {
        const LinkAction* const action = link->getAction();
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
        jump.getNamedDest() ? m_core->findDest(jump.getNamedDest()) : nullptr;
    const LinkDest* const place = named ? named.get() : jump.getDest();
    if (!place || !place->isOk()) return {};
    Destination destination{.page = place->isPageRef() ? m_core->findPage(place->getPageRef())
                                                       : place->getPageNum()};
    const ::Page* const page = FindPage(*m_core, destination.page);
    if (!page) return {};

    const LinkDestKind kind = place->getKind();
    const bool hasLeft = kind == destFitR || ((kind == destXYZ || kind == destFitV || kind == destFitBV) &&
                                              place->getChangeLeft());
    const bool hasTop = kind == destFitR ||
                        ((kind == destXYZ || kind == destFitH || kind == destFitBH) && place->getChangeTop());
    if (!hasLeft && !hasTop) return destination;
    const CanvasPoint point = baseTransform(destination.page)
                                  .map({hasLeft ? place->getLeft() : page->getCropBox()->x1,
                                        hasTop ? place->getTop() : page->getCropBox()->y2});
    const PixelSize size = pageSizeAtResolution(destination.page, kBaseDpi);
    destination.point = {std::clamp(ToInt(point.x), 0, size.width),
                         std::clamp(ToInt(point.y), 0, size.height)};
    return destination;
}

std::string TextStringToUtf8(const GooString* text) {
    Unicode* characters = nullptr;
    const int count = text ? TextStringToUCS4(text->toStr(), &characters) : 0;
    const std::unique_ptr<Unicode, void (*)(void*)> owner(characters, gfree);
    return EncodeUtf8(std::u32string(characters, characters + count));
}

}  // namespace kx::pdf
