// Some programs write characters that XML does not allow, at which a parser would end. They are replaced in
// their places, so that positions in the part stay true.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/common/stream/stream.h"

namespace kx {

// Control characters become blanks, as they are or by their numbers ("&#31;"), and an emoji in two halves
// ("&#55357;&#56832;") is joined. Not for UTF-16. Numbers that begin at `end` or later are left: a part of
// them may still be missing.
void RepairCharacters(std::span<char> xml, size_t end = SIZE_MAX);

// Bytes that are no UTF-8 become question marks. Returns where the last character begins if the rest of it
// may be missing, otherwise the size.
size_t RepairUtf8(std::span<char> xml);

// A part with both repairs, for a parser that reads it in pieces.
class RepairedXml : public CStream {
public:
    explicit RepairedXml(std::shared_ptr<CStream> xml) : m_xml(std::move(xml)) {}

    size_t read(void* buffer, size_t count) override;
    void seek(size_t position) override { m_xml->seek(position); }
    size_t tell() const override { return m_xml->tell(); }
    size_t getSize() override { return m_xml->getSize(); }

private:
    std::shared_ptr<CStream> m_xml;
    std::optional<bool> m_isUtf16;  // known from the first bytes, as the next
    bool m_isUtf8 = false;
    std::string m_heldBack;  // from a character or reference on that may go on
};

}  // namespace kx
