/*
 * Writes structures one behind the other in two streams, and puts the FIB at the start of the main
 * one last, when the places and sizes it holds are known.
 */
#include "engine/office/doc/writer/file_layout.h"

#include <algorithm>

#include "engine/office/doc/records/property_pages.h"

namespace kx::doc {

FileLayout::FileLayout(CStream& wordDocument, CStream& tableStream, const std::optional<Rc4Codec>& protection)
    : main(wordDocument), table(tableStream) {
    if (!protection) return;
    fib.flags |= Fib::fEncrypted;
    fib.lKey = EncryptionHeader::kSize;
    ByteWriter header;
    protection->writeHeader(header);
    write(table, header);
}

void FileLayout::write(CStream& stream, const ByteWriter& bytes) {
    if (bytes.size() != 0) stream.write(bytes.data().data(), bytes.size());
}

void FileLayout::padTo(CStream& stream, size_t size) {
    // A stream that is already longer gets no zeros, as the difference cannot fall below 0.
    write(stream, ByteWriter().zeros(size - std::min(size, stream.tell())));
}

void FileLayout::endText() {
    fib.fcMac = static_cast<uint32_t>(main.tell());
    // Text that ends exactly on a page boundary still gets a whole page of zeros.
    padTo(main, (fib.fcMac / kFkpSize + 1) * kFkpSize);
}

void FileLayout::finish() {
    // Other programs show no drawing whose records are the very last bytes.
    padTo(table, std::max(kShortestStream, (table.tell() / kFkpSize + 1) * kFkpSize));
    padTo(main, kShortestStream);
    // Must come before the seek, which moves tell().
    fib.cbMac = static_cast<uint32_t>(main.tell());
    ByteWriter head;
    fib.writeFib(head);
    main.seek(0);
    write(main, head);
}

}  // namespace kx::doc
