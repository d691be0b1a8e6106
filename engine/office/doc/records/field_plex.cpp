#include "engine/office/doc/records/field_plex.h"

namespace kx::doc {

void ReadFieldPlex(ByteReader bytes, CpRange part, std::map<Cp, FieldRecord>& fields) {
    constexpr size_t kFldSize = 2;
    constexpr uint8_t kCharacterBits = 0x1F;

    const Plex plex(bytes, kFldSize);
    std::vector<FieldRecord> open;
    for (size_t index = 0; index < plex.count() && plex.position(index) < part.end - part.start; ++index) {
        const Cp cp = part.start + plex.position(index);
        ByteReader fld = plex.entry(index);
        const char16_t mark = fld.u8() & kCharacterBits;
        if (mark == chFieldBegin) open.push_back({fld.u8(), cp});
        if (open.empty() || cp <= open.back().begin) continue;
        FieldRecord& field = open.back();
        if (field.separator == 0 || field.separator > cp) field.separator = cp;
        if (mark != chFieldEnd) continue;
        field.end = cp;
        fields.emplace(field.begin, field);
        open.pop_back();
    }
}

}  // namespace kx::doc
