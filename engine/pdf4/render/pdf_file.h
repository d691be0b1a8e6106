// An open PDF file, with access to the core and to the sizes, links and destinations of its pages.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/common/memory/heap.h"
#include "engine/pdf4/render/font_mending.h"
#include "engine/pdf4/render/stream_limits.h"
#include "engine/pdf4/text/links.h"

class GooString;
class Object;
class PDFDoc;
class Page;

namespace kx::pdf {

struct Destination {
    int32_t page = 1;
    std::optional<VxPoint> point;  // base units; none for the page as a whole
};

// Pages count from 1. A page that does not exist or cannot be read has the size of the first.
class PdfFile {
public:
    // The password may be the user's or the owner's. Both throw EngineError: kErrorPasswordNeeded,
    // kErrorWrongPassword, or kErrorCannotOpen for a file that is no PDF or has no page. A truncated file
    // opens with its remaining pages.
    static std::unique_ptr<PdfFile> openFile(const std::string& path, const std::string& password = {});
    // The bytes must outlive the file.
    static std::unique_ptr<PdfFile> openMemory(std::span<const uint8_t> bytes,
                                               const std::string& password = {});
    ~PdfFile();

    PDFDoc& core() const { return *m_core; }
    int32_t getPageCount() const { return m_pageCount; }
    // Null for a page that does not exist or cannot be read.
    ::Page* corePage(int32_t page) const;
    // An estimate of the core's memory for the structure of the file, in bytes.
    size_t memorySize() const;

    // The size of the crop box after the page's own rotation.
    PixelSize pageSizeInPoints(int32_t page) const;
    PixelSize pageSizeAtResolution(int32_t page, int32_t dpi) const;
    // From the page's own coordinates to base units.
    CanvasMatrix baseTransform(int32_t page) const;

    // ---- Must be called before the core displays the page

    // See stream_limits.h. Returns whether something was removed. May yield.
    bool dropOversizedStreams(int32_t page) const;
    // See font_mending.h.
    void mendFonts(int32_t page) const;

    std::vector<LinkArea> getPageLinks(int32_t page) const;
    // Empty for any other action than a jump within the document, and for an invalid target.
    std::optional<Destination> destinationOf(const LinkAction& action) const;
    // For the dictionary of a link or outline item that names a page, but not which part of it to show. The
    // core takes no such jump. Null for any other.
    const LinkAction* pageJumpOf(const Object& entry) const;

private:
    PdfFile(std::unique_ptr<PDFDoc> core, HeapBlock bytes = {});
    static std::unique_ptr<PdfFile> openRepaired(std::span<const uint8_t> bytes);

    HeapBlock m_repairedBytes;  // which the core reads instead of the file
    std::unique_ptr<PDFDoc> m_core;
    mutable StreamLimits m_limits;
    mutable FontMending m_fontMending;
    int32_t m_pageCount = 0;
    mutable bool m_hasMendedPages = false;
    mutable std::map<int32_t, std::unique_ptr<const LinkAction>> m_pageJumps;  // by page
};

// A text string (ISO 32000-1 7.9.2.2) as UTF-8; empty for null.
std::string TextStringToUtf8(const GooString* text);

}  // namespace kx::pdf
