/*
 * Converts the attributes of a shape between their stored records and a list of variants. Each
 * kind has an Exchange function that names its fields once for both directions, and the tag of a
 * record selects the type to read. Two kinds have their own Read and Write: text effects, whose
 * name field has two possible sizes, and custom geometry, which is itself a series of smaller
 * tagged records with a length rule of its own.
 */
#include "engine/viewer/memo/memo_attributes.h"

#include "engine/viewer/memo/memo_fields.h"

namespace kx {

namespace {

// The stored width is that of T, so changing the type in one of the MemoNumber aliases changes the
// file format.
template <uint8_t kind, typename T, T initial>
void Exchange(MemoFields& fields, MemoNumber<kind, T, initial>& number) {
    fields(number.value);
}

void Exchange(MemoFields& fields, MemoFlip& flip) {
    // The current flags are packed before the call, so that one call serves both directions:
    // writing stores them, and reading replaces them unless the record has already ended. Vertical
    // is 1 and horizontal 2, so 3 means both.
    uint16_t bits = (flip.vertical ? 1 : 0) | (flip.horizontal ? 2 : 0);
    fields(bits);
    flip.vertical = bits & 1;
    flip.horizontal = bits & 2;
}

void Exchange(MemoFields& fields, MemoFill& fill) { fields(fill.type, fill.flags); }

void Exchange(MemoFields& fields, MemoShapePicture& picture) {
    // These six bytes are dropped when reading and written as zeros.
    std::array<uint8_t, 6> reserved{};
    fields(picture.value, picture.picture, picture.pictureKind, picture.value2, picture.transparentColor,
           picture.cropLeft, picture.cropTop, picture.cropRight, picture.cropBottom, picture.colorMode,
           picture.brightness, picture.contrast, picture.adjust4, picture.adjust3, picture.value3,
           picture.isGreyscale, picture.value4, picture.layout, picture.isBlackAndWhite, picture.brushOption,
           picture.isFill, reserved);
}

void Exchange(MemoFields& fields, MemoGradient& gradient) { fields(gradient.style, gradient.variant); }

void Exchange(MemoFields& fields, MemoShadow& shadow) {
    fields(shadow.type, shadow.style, shadow.color, shadow.color2, shadow.offset, shadow.offset2,
           shadow.scale, shadow.perspective, shadow.origin, shadow.weight, shadow.opacity);
}

void Exchange(MemoFields& fields, MemoAdjust& adjust) { fields(adjust.index, adjust.value); }

void Exchange(MemoFields& fields, MemoLineColor& line) { fields(line.color); }

template <uint8_t kind>
void Exchange(MemoFields& fields, MemoArrowhead<kind>& arrow) {
    fields(arrow.type, arrow.size);
}

void Exchange(MemoFields& fields, MemoPoints& points) {
    fields(points.flag);
    fields.counted<uint16_t>(points.points);
    fields(points.value);
}

void Exchange(MemoFields& fields, TextEffectAttribute& effect, size_t faceLength) {
    fields(effect.fontSize);
    fields.padded(effect.faceName, faceLength);
    fields(effect.value, effect.styles, effect.color);
    fields.counted<uint16_t>(effect.text);
    fields(effect.mode);
}

constexpr size_t kFaceLength = 32;

void Write(CStream& target, const TextEffectAttribute& effect) {
    MemoFields fields(target);
    Exchange(fields, ForWriting(effect), kFaceLength);
}

// Some records have a name field of half the size. They are recognised by the length of the text.
void Read(ByteReader contents, TextEffectAttribute& effect) {
    // With a name of 32 units, 76 bytes come before the length of the text: 2 + 64 + 2 + 4 + 4.
    // That length and the mode make 79. A text of 5 units then needs exactly 89 bytes; any other
    // size means the half-size name. The size is compared first so that the length is not looked
    // for beyond the end of a short record.
    constexpr size_t kFixedSize = 79, kTextLength = 76;
    const size_t size = contents.size();
    const bool isLong = size >= kFixedSize && kFixedSize + 2 * contents.partAt(kTextLength, 2).u16() == size;
    MemoFields fields(contents);
    Exchange(fields, effect, isLong ? kFaceLength : kFaceLength / 2);
}

void Exchange(MemoFields& fields, MemoNumbers& numbers) { fields.counted<uint16_t>(numbers.values); }

void Exchange(MemoFields& fields, MemoSymbol& symbol) {
    fields(symbol.symbol, symbol.color, symbol.parameter);
}

// ---- Custom geometry: a record for each part

enum GeometryPart : uint8_t { kBounds, kFormulas, kVertices, kSegments, kStretchX, kStretchY, kShades };

void ExchangePart(MemoFields& fields, GeometryPart part, MemoCustomGeometry& geometry) {
    auto list = [&](auto& values, auto each) {
        fields.list(values, fields.count<uint32_t>(values.size()), each);
    };
    auto number = [&](auto& value) {
        // Reading needs a value to fill. Writing does not get here without one, because HasPart is
        // asked first, so the constant geometry behind ForWriting stays unchanged.
        if (!value) value.emplace();
        fields(*value);
    };
    // A part number that is not listed changes nothing; Read has already taken its bytes from the
    // contents.
    switch (part) {
        case kBounds:
            if (!geometry.bounds) geometry.bounds.emplace();
            return fields(geometry.bounds->left, geometry.bounds->top, geometry.bounds->right,
                          geometry.bounds->bottom);
        case kFormulas:
            return list(geometry.formulas,
                        [&](auto& formula) { fields(formula.operation, formula.operands); });
        case kVertices:
            return list(geometry.vertices, [&](auto& vertex) {
                fields(vertex.x.kind, vertex.x.value, vertex.y.kind, vertex.y.value);
            });
        case kSegments:
            return list(geometry.segments, [&](auto& segment) { fields(segment.command, segment.count); });
        case kStretchX:
            return number(geometry.stretchX);
        case kStretchY:
            return number(geometry.stretchY);
        case kShades:
            return fields.counted<uint32_t>(geometry.shades);
    }
}

bool HasPart(const MemoCustomGeometry& geometry, GeometryPart part) {
    switch (part) {
        case kBounds:
            return geometry.bounds.has_value();
        case kFormulas:
            return !geometry.formulas.empty();
        case kVertices:
            return !geometry.vertices.empty();
        case kSegments:
            return !geometry.segments.empty();
        case kStretchX:
            return geometry.stretchX.has_value();
        case kStretchY:
            return geometry.stretchY.has_value();
        case kShades:
            return !geometry.shades.empty();
    }
    return false;
}

// The stored length of the segments counts 6 bytes for each, though they take only 4. The difference is
// filled up with zeros after the last part.
constexpr size_t kCountSize = 4, kSegmentSize = 4, kSegmentSurplus = 2;

size_t SegmentSurplus(const MemoCustomGeometry& geometry) {
    return geometry.segments.size() * kSegmentSurplus;
}

size_t StoredSize(uint8_t part, size_t length) {
    if (part != kSegments || length < kCountSize) return length;
    // Two segments have a stored length of 4 + 2 * 6 = 16, of which 4 + 2 * 4 = 12 bytes are
    // really there.
    const size_t segments = (length - kCountSize) / (kSegmentSize + kSegmentSurplus);
    return kCountSize + segments * kSegmentSize;
}

void Read(ByteReader contents, MemoCustomGeometry& geometry) {
    size_t counted = 0;
    // The loop adds up the stored lengths instead of asking for the end of the contents. For two
    // segments it counts 4 bytes more than it reads, which are the zeros at the end. Read as
    // another part, those zeros would be a kBounds of length 0 and would create bounds that the
    // shape does not have.
    while (counted < contents.size()) {
        const uint32_t word = contents.u32();
        const uint8_t part = word >> 24;
        const size_t length = word & 0xFFFFFF;
        counted += sizeof word + length;
        MemoFields fields(contents.part(StoredSize(part, length)));
        ExchangePart(fields, static_cast<GeometryPart>(part), geometry);
    }
}

void Write(CStream& target, const MemoCustomGeometry& geometry) {
    MemoFields fields(target);
    for (GeometryPart part : {kBounds, kFormulas, kVertices, kSegments, kStretchX, kStretchY, kShades}) {
        if (!HasPart(geometry, part)) continue;
        const size_t start = target.tell();
        target.writeTagged(part, 0);
        ExchangePart(fields, part, ForWriting(geometry));
        // The surplus enters the length word here, but its bytes must wait until all parts are
        // written, since the next part follows the real data directly.
        FinishMemoRecord(target, start, part, part == kSegments ? SegmentSurplus(geometry) : 0);
    }
    const std::vector<uint8_t> zeros(SegmentSurplus(geometry));
    target.write(zeros.data(), zeros.size());
}

// ---- All kinds

template <typename Attribute>
void Read(ByteReader contents, Attribute& attribute) {
    MemoFields fields(contents);
    Exchange(fields, attribute);
}

// The overloads for TextEffectAttribute and MemoCustomGeometry are not templates and so are
// preferred to this one.
template <typename Attribute>
void Write(CStream& target, const Attribute& attribute) {
    MemoFields fields(target);
    Exchange(fields, ForWriting(attribute));
}

template <typename... Kinds>
void ReadOneOf(const MemoRecord& record, std::vector<std::variant<Kinds...>>& attributes) {
    // Called once for each type of the variant, with a default object that is dropped unless its
    // kind matches the tag. A tag without a type therefore adds nothing, and fields that a short
    // record lacks keep their defaults.
    auto readAs = [&]<typename Kind>(Kind attribute) {
        if (record.tag != Kind::kKind) return;
        Read(record.contents, attribute);
        attributes.push_back(std::move(attribute));
    };
    (readAs(Kinds()), ...);
}

}  // namespace

std::vector<MemoAttribute> ReadMemoAttributes(ByteReader records) {
    // The stored order is kept, and a kind that occurs twice is added twice.
    std::vector<MemoAttribute> attributes;
    while (!records.atEnd()) ReadOneOf(NextMemoRecord(records), attributes);
    return attributes;
}

void WriteMemoAttribute(CStream& target, const MemoAttribute& attribute) {
    std::visit(
        [&](const auto& value) { WriteMemoRecord(target, value.kKind, [&] { Write(target, value); }); },
        attribute);
}

}  // namespace kx
