/*
 * Writes the file front to back while pages arrive: each added page puts its picture and a small
 * content stream into the output at once, and only its dictionary stays in memory. Object numbers
 * for the catalog, page tree, kids, pages and information are reserved at the start, so a page can
 * refer to its parent before that is written. `finish` writes the reserved objects, then the table
 * of the offsets noted along the way, and commits last.
 */
#include "engine/pdf4/export/image_pdf_writer.h"

#include <zlib.h>

#include <algorithm>

#include "engine/api/protocol/app_codes.h"
#include "engine/common/errors.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_encoder.h"
#include "engine/pdf4/export/indexed_image.h"

namespace kx::pdf {

namespace {

// The pages follow these, then the document information, then the streams.
enum FixedObject : size_t { kCatalog = 1, kPageTree, kKids, kFirstPage };

// The trailing space separates the tokens, so that results can be joined directly.
std::string Number(int64_t value) { return std::to_string(value) + " "; }
std::string Reference(size_t object) { return std::to_string(object) + " 0 R "; }
std::string Rectangle(const PageBox& box) {
    return "[" + Number(box.x0) + Number(box.y0) + Number(box.x1) + Number(box.y1) + "]";
}

// Padded(1234, 10) gives 0000001234. A longer number is kept whole.
std::string Padded(uint64_t value, size_t digits) {
    const std::string text = std::to_string(value);
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}

std::vector<uint8_t> Deflated(std::string_view text) {
    uLongf size = compressBound(text.size());
    std::vector<uint8_t> packed(size);
    if (compress(packed.data(), &size, reinterpret_cast<const Bytef*>(text.data()), text.size()) != Z_OK)
        throw EngineError(kErrorOutOfMemory, "a page cannot be compressed");
    // `compress` has set `size` to the bytes really used, at most the bound reserved above.
    packed.resize(size);
    return packed;
}

}  // namespace

// Reserves the offsets up to the information object. With 2 pages, the pages are objects 4 and 5
// and the information is 6, so there are 7 entries with object 0, and the first stream becomes
// object 7.
PdfImageWriter::PdfImageWriter(const std::string& path, const PageBox& box, int32_t pageCount)
    : m_output(path), m_box(box), m_pages(std::max(pageCount, 0)), m_offsets(pageObject(m_pages.size()) + 1) {
    write("%PDF-1.6\r\n");
}

void PdfImageWriter::addPage(int32_t number, const PageBox& box, const JpegImage& image) {
    const bool isGrey = image.colourSpace == JpegImage::ColourSpace::grey;
    addImage(number, box, {image.width, image.height},
             std::string("/Filter /DCTDecode /ColorSpace ") + (isGrey ? "/DeviceGray " : "/DeviceRGB "),
             image.bytes);
}

void PdfImageWriter::addPage(int32_t number, const PageBox& box, const EngineBitmap& picture) {
    // The index range in the colour space is given by its highest index, hence the count less one:
    // 256 colours give 255.
    if (const auto image = picture.hasPixels() ? IndexedImage::of(*picture.pixels()) : std::nullopt)
        return addImage(number, box, picture.getSize(),
                        "/Filter /FlateDecode /ColorSpace [/Indexed /DeviceRGB " +
                            Number(image->colourCount - 1) + "<" + image->palette + ">]",
                        image->packed);
    CMemStream jpeg;
    // Without pixels the buffer stays empty, and `addImage` rejects the page.
    if (picture.hasPixels())
        FindImageEncoder(kFormatJpeg)(jpeg, {.pixels = *picture.pixels(), .mayPause = true});
    addPage(number, box,
            JpegImage{.width = picture.width(), .height = picture.height(), .bytes = jpeg.getBuffer()});
}

void PdfImageWriter::addImage(int32_t number, const PageBox& box, PixelSize size, std::string_view entries,
                              std::span<const uint8_t> bytes) {
    // Both checks come before the first write, so a rejected page adds nothing to the output.
    if (number < 1 || static_cast<size_t>(number) > m_pages.size())
        throw EngineError(kErrorPageNotAdded, "no such page in the export");
    if (size.width < 1 || size.height < 1 || bytes.empty())
        throw EngineError(kErrorPageNotAdded, "a page without a picture");

    const ObjectNumber picture =
        writeStream("/Type /XObject /Subtype /Image /BitsPerComponent 8 /Width " + Number(size.width) +
                        "/Height " + Number(size.height) + std::string(entries),
                    bytes);
    const std::string name = "/FXX" + Number(++m_imageCount);
    // An image fills the unit square, which this matrix stretches over the box: 0, 0, 595, 842
    // gives "q 595 0 0 842 0 0 cm /FXX1 Do Q". The 64-bit subtraction cannot overflow.
    const std::string content = "q " + Number(int64_t{box.x1} - box.x0) + "0 0 " +
                                Number(int64_t{box.y1} - box.y0) + Number(box.x0) + Number(box.y0) + "cm " +
                                name + "Do Q ";
    const ObjectNumber contents = writeStream("/Filter /FlateDecode ", Deflated(content));
    // Set only after both streams are written, so a failure there keeps the earlier entry. When a
    // page is added again, its old streams stay in the file, but no page refers to them.
    m_pages[number - 1] = "<</Type /Page /Parent " + Reference(kPageTree) + "/MediaBox " + Rectangle(box) +
                          "/CropBox " + Rectangle(box) + "/Resources <</XObject <<" + name +
                          Reference(picture) + ">>>>/Contents " + Reference(contents) + ">>";
}

void PdfImageWriter::finish() {
    std::string kids;
    int32_t count = 0;
    for (size_t index = 0; index < m_pages.size(); ++index) {
        // Page numbers that were never added are left out of the kids, and their objects stay
        // unwritten with offset 0.
        if (m_pages[index].empty()) continue;
        kids += Reference(pageObject(index));
        ++count;
    }
    if (count == 0) throw EngineError(kErrorCannotWriteFile, "an export without pages");

    writeObject(kCatalog, "<</Type /Catalog /PageLayout /OneColumn /Pages " + Reference(kPageTree) + ">>");
    writeObject(kPageTree, "<</Type /Pages /Count " + Number(count) + "/MediaBox " + Rectangle(m_box) +
                               "/Kids " + Reference(kKids) + ">>");
    writeObject(kKids, "[" + kids + "]");
    for (size_t index = 0; index < m_pages.size(); ++index)
        if (!m_pages[index].empty()) writeObject(pageObject(index), m_pages[index]);
    const ObjectNumber information = pageObject(m_pages.size());
    writeObject(information, "<</Producer (Kestrin PDFViewer) >>");

    // Taken before the table is written, since the end of the file has to point to its first byte.
    const size_t table = m_output.file().tell();
    writeCrossReferences();
    write("trailer\r\n<</Size " + std::to_string(m_offsets.size()) + " /Root " + Reference(kCatalog) +
          "/Info " + Reference(information) + ">>\r\nstartxref\r\n" + std::to_string(table) +
          "\r\n%%EOF\r\n");
    m_output.commit();
}

PdfImageWriter::ObjectNumber PdfImageWriter::pageObject(size_t index) const { return kFirstPage + index; }

PdfImageWriter::ObjectNumber PdfImageWriter::newObject() {
    // Notes the present position, so the object must be written directly after this call.
    m_offsets.push_back(m_output.file().tell());
    return m_offsets.size() - 1;
}

void PdfImageWriter::write(std::string_view text) { m_output.file().write(text.data(), text.size()); }

void PdfImageWriter::writeObject(ObjectNumber number, std::string_view value) {
    m_offsets[number] = m_output.file().tell();
    write(std::to_string(number) + " 0 obj\n");
    write(value);
    write("\nendobj\r\n");
}

PdfImageWriter::ObjectNumber PdfImageWriter::writeStream(std::string_view entries,
                                                         std::span<const uint8_t> data) {
    const ObjectNumber number = newObject();
    write(std::to_string(number) + " 0 obj\r\n<<");
    write(entries);
    write("/Length " + std::to_string(data.size()) + " >>stream\r\n");
    m_output.file().write(data.data(), data.size());
    write("\r\nendstream\r\nendobj\r\n");
    return number;
}

// ISO 32000-1 7.5.4
void PdfImageWriter::writeCrossReferences() {
    write("xref\r\n0 " + std::to_string(m_offsets.size()) + "\r\n");
    // Each entry is 20 bytes long, as readers compute its place from the object number. Offset 0
    // marks a free entry: the header is at the start of the file, so no written object begins
    // there.
    for (const uint64_t offset : m_offsets)
        write(Padded(offset, 10) + (offset != 0 ? " 00000 n\r\n" : " 65535 f\r\n"));
}

}  // namespace kx::pdf
