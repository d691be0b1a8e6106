// The two main streams of a file that is written: one structure behind the other, and the FIB that tells
// where each is.
#pragma once

#include "engine/common/stream/stream.h"
#include "engine/office/crypto/office_codecs.h"
#include "engine/office/doc/records/fib.h"

namespace kx::doc {

class FileLayout {
public:
    // Both are empty, and `wordDocument` can seek. A protected file has the header of its cipher at the start
    // of the table stream. Neither stream is enciphered here.
    FileLayout(CStream& wordDocument, CStream& table, const std::optional<Rc4Codec>& protection);

    // A structure of the table stream.
    template <typename Fill>
    void lay(Structure structure, Fill fill) {
        ByteWriter bytes;
        fill(bytes);
        fib[structure] = {static_cast<uint32_t>(table.tell()), static_cast<uint32_t>(bytes.size())};
        write(table, bytes);
    }
    static void write(CStream& stream, const ByteWriter& bytes);
    static void padTo(CStream& stream, size_t size);
    // Behind the text: up to where the pages of its properties may begin.
    void endText();
    // With the FIB, which must be complete but for the size of the stream.
    void finish();

    // Programs refuse streams that are short enough for the small sectors of a compound file.
    static constexpr size_t kShortestStream = 4096;

    CStream& main;
    CStream& table;
    Fib fib;
};

}  // namespace kx::doc
