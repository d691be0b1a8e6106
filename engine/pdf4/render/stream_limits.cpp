#include "engine/pdf4/render/stream_limits.h"

#include <Object.h>
#include <Stream.h>
#include <XRef.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <string_view>
#include <vector>

#include "engine/common/log.h"
#include "engine/common/memory/heap.h"
#include "engine/common/task/task.h"

namespace kx::pdf {

namespace {

// Sizes are products of numbers from the file, so they are computed as doubles, which cannot overflow.

// The limit for one temporary allocation of the core. It is not taken from the engine's heap; the size of
// that heap is only used as a measure of the device's memory.
double CoreMemory() {
    constexpr size_t kLeast = 256 << 20, kMost = 1 << 30;
    return double(std::clamp(EngineHeapLimit(), kLeast, kMost));
}

class OpenStream {
public:
    explicit OpenStream(::Stream& stream) : m_stream(stream) { stream.reset(); }
    ~OpenStream() { m_stream.close(); }

    // Reads a big-endian number; 0 beyond the end.
    uint32_t number(int bytes) {
        uint32_t value = 0;
        while (bytes-- > 0) value = value << 8 | std::max(m_stream.getChar(), 0);
        return value;
    }
    bool atEnd() { return m_stream.lookChar() == EOF; }
    // Returns how many bytes were left to skip.
    uint32_t skip(uint32_t bytes) {
        uint32_t skipped = 0;
        while (skipped < bytes) {
            const uint32_t read = fill(bytes - skipped);
            if (read == 0) break;
            skipped += read;
        }
        return skipped;
    }
    // Skips to a position after the next such byte, if there is one.
    bool skipTo(uint8_t byte) {
        while (const uint32_t read = fill(m_buffer.size()))
            if (std::memchr(m_buffer.data(), byte, read)) return true;
        return false;
    }

private:
    uint32_t fill(uint32_t most) {
        const auto count = static_cast<int>(std::min<size_t>(most, m_buffer.size()));
        return std::max(m_stream.doGetChars(count, m_buffer.data()), 0);
    }

    ::Stream& m_stream;
    std::array<uint8_t, 4096> m_buffer;
};

// ---- Images. The sizes in their own headers are used, not those in their dictionaries.

// The core holds all coefficients of a progressive JPEG until its last scan (ITU-T T.81 B.2.2). `last` is the
// byte before these.
double MemoryForJpeg(OpenStream& data, uint32_t last = 0) {
    constexpr uint32_t kMarker = 0xFF, kProgressive = 0xC2, kProgressiveArithmetic = 0xCA;
    constexpr uint32_t kFirstSegment = 0xC0, kFirstRestart = 0xD0, kEndOfImage = 0xD9, kStartOfScan = 0xDA;
    while (!data.atEnd()) {
        const uint32_t code = data.number(1);
        const bool hasLength =
            code >= kFirstSegment && code != kMarker && (code < kFirstRestart || code > kEndOfImage);
        if (std::exchange(last, code) != kMarker || !hasLength) continue;
        if (code == kStartOfScan) break;
        const uint32_t length = std::max(data.number(2), 2u);
        if (code != kProgressive && code != kProgressiveArithmetic) {
            data.skip(length - 2);
            continue;
        }
        data.skip(1);  // the precision
        const double height = data.number(2), width = data.number(2), components = data.number(1);
        return width * height * components * sizeof(int16_t);
    }
    return 0;
}

// ITU-T T.800 A.5.1, after its markers SOC and SIZ.
constexpr uint32_t kJpeg2000Start = 0xFF4FFF51;

double MemoryForJpeg2000(OpenStream& data) {
    constexpr double kPerTileComponent = 2048;
    data.skip(4);  // Lsiz, Rsiz
    const double right = data.number(4), bottom = data.number(4), left = data.number(4), top = data.number(4);
    const double tileWidth = std::max(data.number(4), 1u), tileHeight = std::max(data.number(4), 1u);
    data.skip(8);  // XTOsiz, YTOsiz
    const double area = (right - left) * (bottom - top), components = data.number(2);
    return components * (area * sizeof(int32_t) + area / (tileWidth * tileHeight) * kPerTileComponent);
}

// For the page and its largest region, with one bit for each pixel (ITU-T T.88 7.2 and 7.4).
double MemoryForJbig2(OpenStream& data) {
    constexpr uint32_t kTypeMask = 0x3F, kFirstRegion = 4, kPatterns = 16, kPage = 48;
    constexpr uint32_t kHasLongPageNumber = 0x40, kUnknown = UINT32_MAX;
    double page = 0, region = 0;
    while (!data.atEnd()) {
        const uint32_t number = data.number(4), flags = data.number(1), type = flags & kTypeMask;
        uint32_t references = data.number(1);
        if (references >> 5 < 7) {
            references >>= 5;
        } else {
            references = (references & 0x1F) << 24 | data.number(3);
            data.skip(references / 8 + 1);
        }
        const int referenceSize = number <= 256 ? 1 : number <= 65536 ? 2 : 4;
        while (references-- > 0 && !data.atEnd()) data.skip(referenceSize);
        data.skip(flags & kHasLongPageNumber ? 4 : 1);

        uint32_t length = data.number(4);
        if (type >= kFirstRegion && type <= kPage && type != kPatterns && length >= 8) {
            const double width = data.number(4), height = data.number(4);
            double& largest = type == kPage ? page : region;
            if (height != kUnknown) largest = std::max(largest, width * height / 8);
            length -= 8;
        }
        data.skip(length);
    }
    return page + region;
}

double MemoryForData(StreamKind filter, OpenStream data) {
    if (filter == strDCT) return MemoryForJpeg(data);
    if (filter == strJBIG2) return MemoryForJbig2(data);
    if (filter != strJPX) return 0;
    for (uint32_t last = 0; last != kJpeg2000Start; last = last << 8 | data.number(1))
        if (data.atEnd()) return 0;
    return MemoryForJpeg2000(data);
}

// The other filters decode an image row by row.
double MemoryForImage(::Stream& image) {
    ::Stream* const source = image.getNextStream();
    if (!source) return 0;
    // Reading the header of an image also runs the filters before it.
    const double before = MemoryForImage(*source);
    return before > CoreMemory() ? before : before + MemoryForData(image.getKind(), OpenStream(*source));
}

// An inline image is recognised by its first bytes.
double MemoryForInlineImages(::Stream& operators) {
    constexpr uint32_t kJpegStart = 0xFFD8FF, kJpegMask = 0xFFFFFF;
    if (!OpenStream(operators).skipTo(0xFF)) return 0;
    OpenStream data(operators);
    double most = 0;
    for (uint32_t last = 0; !data.atEnd();) {
        last = last << 8 | data.number(1);
        if (last == kJpeg2000Start) most = std::max(most, MemoryForJpeg2000(data));
        if ((last & kJpegMask) == kJpegStart) most = std::max(most, MemoryForJpeg(data, 0xFF));
    }
    return most;
}

// ---- Other streams

// ISO 32000-1 7.10.2
double MemoryForSamples(const Dict& function) {
    const Object size = function.lookup("Size"), range = function.lookup("Range");
    if (!size.isArray() || !range.isArray()) return 0;
    double samples = range.arrayGetLength() / 2;
    for (int i = 0; i < size.arrayGetLength(); ++i) samples *= size.arrayGet(i).getNumWithDefaultValue(1);
    return samples * sizeof(double);
}

// How many bytes of memory the core may need for one byte of the decoded stream.
double GrowthOf(const Dict& stream) {
    constexpr int kFirstPatchMesh = 6;
    constexpr double kUsual = 8, kPerVertex = 160, kPerPatch = 1300, kCoordinatesOfPatch = 16;
    const Object type = stream.lookup("ShadingType");
    if (!type.isInt()) return kUsual;
    const double coordinate = std::max(stream.lookup("BitsPerCoordinate").getNumWithDefaultValue(1), 1.0) / 8;
    return type.getInt() < kFirstPatchMesh ? kPerVertex / (2 * coordinate)
                                           : kPerPatch / (kCoordinatesOfPatch * coordinate);
}

bool IsLongerThan(::Stream& stream, double most) {
    constexpr double kBestDeflate = 1032;
    constexpr uint32_t kBytesPerTurn = 1 << 18;

    // Most streams need not be decoded for this.
    const ::Stream* const source = stream.getNextStream();
    const auto stored = double(stream.getBaseStream()->getLength());
    if (!source) return stored > most;
    const bool isOnlyDeflated = stream.getKind() == strFlate && source == stream.getUndecodedStream();
    if (isOnlyDeflated && stored * kBestDeflate <= most) return false;

    OpenStream data(stream);
    for (double length = 0; length <= most; length += kBytesPerTurn) {
        if (data.skip(kBytesPerTurn) < kBytesPerTurn) return false;
        YieldToNextTask();
    }
    return true;
}

bool IsPicture(const ::Stream& stream) {
    const StreamKind kind = stream.getKind();
    const ::Stream* const source = stream.getNextStream();
    return kind == strCCITTFax || kind == strDCT || kind == strJBIG2 || kind == strJPX ||
           (source && IsPicture(*source));
}

bool MayBeOperators(::Stream& stream) {
    return !IsPicture(stream) && MemoryForInlineImages(stream) <= CoreMemory();
}

bool IsOversized(::Stream& stream) {
    // Each saved graphics state has a copy of the functions of its colour spaces.
    constexpr double kCopiesOfFunction = 16;
    const Dict& dictionary = *stream.getDict();
    if (MemoryForImage(stream) > CoreMemory()) return true;
    if (dictionary.lookup("Subtype").isName("Image")) return false;
    if (IsPicture(stream) || MemoryForSamples(dictionary) * kCopiesOfFunction > CoreMemory() ||
        IsLongerThan(stream, CoreMemory() / GrowthOf(dictionary)))
        return true;
    const bool hasOperators =
        dictionary.lookup("Subtype").isName("Form") || dictionary.lookup("PatternType").isInt();
    return hasOperators && !MayBeOperators(stream);
}

void AddChildren(const Object& object, std::vector<Object>& open) {
    const auto add = [&](const Object& child) {
        if (child.isRef() || child.isArray() || child.isDict()) open.push_back(child.copy());
    };
    for (int i = 0; object.isArray() && i < object.arrayGetLength(); ++i) add(object.arrayGetNF(i));
    const Dict* const entries = object.isDict()     ? object.getDict()
                                : object.isStream() ? object.streamGetDict()
                                                    : nullptr;
    // Private data may refer to pages, and so to the whole document.
    if (!entries || entries->is("Page") || entries->is("Catalog")) return;
    for (int i = 0; i < entries->getLength(); ++i)
        if (!object.isStream() || std::string_view(entries->getKey(i)) != "PieceInfo")
            add(entries->getValNF(i));
}

}  // namespace

void StreamLimits::dropPictures(const Object& contents) {
    const Object list = contents.fetch(&m_objects);
    for (int i = 0; i < (list.isArray() ? list.arrayGetLength() : 1); ++i) {
        const Object& part = list.isArray() ? list.arrayGetNF(i) : contents;
        const Object stream = part.fetch(&m_objects);
        if (part.isRef() && stream.isStream() && !MayBeOperators(*stream.getStream())) drop(part.getRef());
    }
}

void StreamLimits::drop(Ref object) {
    BTrace("PDF: object %d is too large", object.num);
    // A removed content stream is replaced with an empty one, because every entry of a page's contents must
    // be a stream.
    const Object nothing(static_cast<::Stream*>(new MemStream("", 0, 0, Object(new Dict(&m_objects)))));
    m_objects.setModifiedObject(&nothing, object);
}

bool StreamLimits::dropOversized(const Object& root) {
    bool hasDropped = false;
    // If the task is cancelled meanwhile, the objects that it has begun with must be checked again.
    std::unordered_set<int> seen;
    std::vector<Object> open;
    open.push_back(root.copy());
    while (!open.empty()) {
        const Object next = std::move(open.back());
        open.pop_back();
        if (next.isRef() && (m_passed.contains(next.getRefNum()) || !seen.insert(next.getRefNum()).second))
            continue;
        const Object object = next.fetch(&m_objects);
        if (next.isRef() && object.isStream() && IsOversized(*object.getStream())) {
            drop(next.getRef());
            hasDropped = true;
        } else {
            AddChildren(object, open);
        }
    }
    m_passed.merge(seen);
    return hasDropped;
}

bool HasOversizedObjectStream(BaseStream& file, int64_t table) {
    constexpr double kGrowth = 8;
    XRef objects(&file, table);
    std::unordered_set<int64_t> seen;
    for (int number = 0; objects.isOk() && number < objects.getNumObjects(); ++number) {
        const XRefEntry* const entry = objects.getEntry(number, false);
        if (entry->type != xrefEntryCompressed || !seen.insert(entry->offset).second) continue;
        const Object stream = objects.fetch(static_cast<int>(entry->offset), 0);
        if (stream.isStream() && IsLongerThan(*stream.getStream(), CoreMemory() / kGrowth)) return true;
    }
    return false;
}

}  // namespace kx::pdf
