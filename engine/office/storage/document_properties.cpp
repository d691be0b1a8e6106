/*
 * Converts document properties between the two property streams of a compound file and the names
 * and texts in DocumentProperties. Reading goes from ReadSummaryStreams() through ReadSet() to
 * ReadCore() and ReadCustom(), where TextOf() makes text of each typed value. Writing goes from
 * AddSummaryStreams() through BuildCore() and BuildCustom(), where AddValue() makes typed values
 * of the text again. The same tables of ids and types serve both directions, so a change in them
 * affects reading and writing alike.
 */
#include "engine/office/storage/document_properties.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>

#include "engine/common/numbers.h"
#include "engine/common/text/from_chars.h"
#include "engine/common/text/utf8.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/property_set.h"

namespace kx {

namespace {

namespace calendar = std::chrono;

constexpr std::u16string_view kSummaryStream = u"\5SummaryInformation",
                              kDocumentStream = u"\5DocumentSummaryInformation";

struct CoreEntry {
    uint32_t id;
    const char* name;
    // Used for writing only; when reading, the type stored with the value decides.
    PropertyType type = VT_LPSTR;
};
constexpr CoreEntry kSummary[] = {{2, "dc:title"},
                                  {3, "dc:subject"},
                                  {4, "dc:creator"},
                                  {5, "cp:keywords"},
                                  {6, "dc:description"},
                                  {8, "cp:lastModifiedBy"},
                                  {9, "cp:revision"},
                                  {11, "cp:lastPrinted", VT_FILETIME},
                                  {12, "dcterms:created", VT_FILETIME},
                                  {13, "dcterms:modified", VT_FILETIME}};
constexpr CoreEntry kDocumentSummary[] = {
    {2, "cp:category"}, {27, "cp:contentStatus"}, {28, "dc:language"}, {29, "cp:version"}};
constexpr uint32_t kManager = 14, kCompany = 15;

struct CustomType {
    PropertyType type;
    const char* name;
};
// The order matters, as searches in both directions take the first match. VT_I4 is read as "i4",
// while "i2" and "int" only serve for writing and come back as "i4". "lpwstr" is written as
// VT_LPSTR, though VT_LPWSTR is read as well.
constexpr CustomType kCustomTypes[] = {{VT_LPSTR, "lpwstr"}, {VT_LPWSTR, "lpwstr"}, {VT_I4, "i4"},
                                       {VT_R8, "r8"},        {VT_BOOL, "bool"},     {VT_FILETIME, "filetime"},
                                       {VT_I4, "i2"},        {VT_I4, "int"}};

// ---- Dates are counted in steps of 100 ns since 1601.

constexpr calendar::sys_days kFirstDay = calendar::year(1601) / 1 / 1, kEnd = calendar::year(10000) / 1 / 1;
constexpr uint64_t kStepsInSecond = 10'000'000;

std::string DateText(calendar::sys_seconds time) {
    const auto day = calendar::floor<calendar::days>(time);
    const calendar::year_month_day date(day);
    const calendar::hh_mm_ss clock(time - day);
    char text[32];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02dZ", int{date.year()},
                  unsigned{date.month()}, unsigned{date.day()}, static_cast<int>(clock.hours().count()),
                  static_cast<int>(clock.minutes().count()), static_cast<int>(clock.seconds().count()));
    return text;
}

// Empty for none, which is 0, and beyond the year 9999.
std::string DateText(uint64_t steps) {
    // Parts of a second are dropped. 864'000'000'000 steps are 86'400 seconds and give
    // 1601-01-02T00:00:00Z.
    const calendar::sys_seconds time =
        kFirstDay + calendar::seconds(static_cast<int64_t>(steps / kStepsInSecond));
    return steps == 0 || time >= kEnd ? "" : DateText(time);
}

uint64_t ParseDate(const std::string& text) {
    int year = 0;
    unsigned month = 0, day = 0, hour = 0, minute = 0, second = 0;
    // The date is enough, and the time is then midnight. What follows the seconds, such as a
    // fraction or the Z, is not looked at.
    if (std::sscanf(text.c_str(), "%4d-%2u-%2uT%2u:%2u:%2u", &year, &month, &day, &hour, &minute, &second) <
        3)
        return 0;
    const calendar::year_month_day date{calendar::year(year), calendar::month(month), calendar::day(day)};
    // An earlier date would give a negative count, which the unsigned result cannot hold. 0 stands
    // for no date, as in DateText().
    if (!date.ok() || date < calendar::year_month_day(kFirstDay)) return 0;
    const calendar::seconds passed = calendar::sys_days(date) - kFirstDay + calendar::hours(hour) +
                                     calendar::minutes(minute) + calendar::seconds(second);
    return static_cast<uint64_t>(passed.count()) * kStepsInSecond;
}

// ---- Values

std::string NumberText(double number) {
    char text[32];
    // to_chars writes the shortest text that reads back as the same number, and no zero at the
    // end; hence the string is made from its two ends.
    return {text, std::to_chars(text, std::end(text), number).ptr};
}

// Empty for a type that has no text.
std::string TextOf(const PropertySet& set, ByteReader value) {
    // The copy moves on past the type, while `value` still stands before it, which is where
    // readText() is given it.
    ByteReader content = value;
    switch (content.u32()) {
        case VT_LPSTR:
        case VT_LPWSTR:
            return Utf16ToUtf8(set.readText(value));
        case VT_I4:
            return std::to_string(content.i32());
        case VT_R8:
            return NumberText(content.f64());
        case VT_BOOL:
            return content.u16() != 0 ? "true" : "false";
        case VT_FILETIME:
            return DateText(content.u64());
        default:
            return {};
    }
}

void AddValue(PropertySetBuilder& set, uint32_t id, PropertyType type, const std::string& text) {
    // Text takes a path of its own; for all other types add() comes first and the value is
    // appended to what it returns.
    if (type == VT_LPSTR) return set.addText(id, text);
    ByteWriter& value = set.add(id, type);
    double number = 0;
    FromChars(text.data(), text.data() + text.size(), number);
    if (type == VT_I4) value.u32(static_cast<uint32_t>(ToInt(number)));
    if (type == VT_R8) value.f64(number);
    // True is stored with all bits set. Any text other than "true" and "1" becomes false.
    if (type == VT_BOOL) value.u16(text == "true" || text == "1" ? UINT16_MAX : 0);
    if (type == VT_FILETIME) {
        const uint64_t steps = ParseDate(text);
        // A FILETIME has its lower half first.
        value.u32(steps).u32(steps >> 32);
    }
}

// ---- Sets

void ReadCore(const PropertySet& set, std::span<const CoreEntry> entries, CoreProperties& core) {
    for (const CoreEntry& entry : entries) {
        const std::optional<ByteReader> value = set.find(entry.id);
        // Missing and empty values get no entry in `core`, so BuildCore() will not write them
        // later either.
        if (std::string text = value ? TextOf(set, *value) : ""; !text.empty())
            core[entry.name] = std::move(text);
    }
}

void ReadCustom(const PropertySet& set, std::vector<CustomProperty>& custom) {
    // Names with this beginning are kept by programs for themselves, such as _PID_HLINKS, and are
    // not properties that a user made.
    constexpr std::u16string_view kOfPrograms = u"_PID_";
    for (const auto& [name, id] : set.names()) {
        std::optional<ByteReader> value = set.find(id);
        if (!value || name.starts_with(kOfPrograms)) continue;
        ByteReader type = *value;
        // Reads the type from a copy, because TextOf() needs the reader still standing before it.
        // Values of types that the table lacks are left out.
        const CustomType* known = std::ranges::find(kCustomTypes, type.u32(), &CustomType::type);
        if (known != std::end(kCustomTypes))
            custom.push_back({Utf16ToUtf8(name), known->name, TextOf(set, *value)});
    }
}

PropertySetBuilder BuildCore(const PropertyFormat& format, std::span<const CoreEntry> entries,
                             const CoreProperties& core) {
    PropertySetBuilder set(format);
    for (const CoreEntry& entry : entries)
        if (const auto text = core.find(entry.name); text != core.end())
            AddValue(set, entry.id, entry.type, text->second);
    return set;
}

PropertySetBuilder BuildCustom(const std::vector<CustomProperty>& custom) {
    PropertySetBuilder set(FMTID_UserDefinedProperties);
    for (const CustomProperty& property : custom) {
        // A type name that the table does not have is written as text, so the value is kept even
        // if its type is not.
        const CustomType* type = std::ranges::find(kCustomTypes, property.type, &CustomType::name);
        AddValue(set, set.addName(property.name), type == std::end(kCustomTypes) ? VT_LPSTR : type->type,
                 property.value);
    }
    return set;
}

HeapBlock ReadStream(const CompoundFile& file, std::u16string_view name) {
    const std::unique_ptr<CStream> stream = file.openStream(name);
    // A missing stream gives an empty block, so callers need not tell the two apart.
    return stream ? stream->readRest() : HeapBlock();
}

template <typename Read>
void ReadSet(const HeapBlock& stream, const PropertyFormat& format, Read read) {
    // Damage ends only the set at hand. What `read` has stored up to then stays, since it writes
    // directly into the caller's properties.
    try {
        if (const std::optional<PropertySet> set = PropertySet::read(ByteReader(stream.span()), format))
            read(*set);
    } catch (const DamagedData&) {
        NoteCaughtError("document properties");
    }
}

}  // namespace

std::string CurrentTimeText() {
    return DateText(calendar::floor<calendar::seconds>(calendar::system_clock::now()));
}

// By way of the text, so it is in whole seconds like the dates in the properties.
uint64_t CurrentFileTime() { return ParseDate(CurrentTimeText()); }

CoreProperties MadeNow(CoreProperties properties) {
    const std::string now = CurrentTimeText();
    // emplace keeps a creation date that is already there, while the date of the last change is
    // always replaced.
    properties.emplace("dcterms:created", now);
    properties["dcterms:modified"] = now;
    return properties;
}

CoreProperties ChangedNow(CoreProperties properties) {
    // Unlike MadeNow(), this adds no date to properties that have none.
    if (const auto time = properties.find("dcterms:modified"); time != properties.end())
        time->second = CurrentTimeText();
    return properties;
}

DocumentProperties ReadSummaryStreams(const CompoundFile& file) {
    DocumentProperties properties;
    // The second stream holds two sets, the document's own and the user's, so its block is kept
    // and searched once for each.
    const HeapBlock summary = ReadStream(file, kSummaryStream), document = ReadStream(file, kDocumentStream);
    ReadSet(summary, FMTID_SummaryInformation,
            [&](const PropertySet& set) { ReadCore(set, kSummary, properties.core); });
    ReadSet(document, FMTID_DocSummaryInformation, [&](const PropertySet& set) {
        ReadCore(set, kDocumentSummary, properties.core);
        // These two have fields of their own outside `core`, so they are missing from
        // kDocumentSummary.
        for (const auto& [id, text] :
             {std::pair(kManager, &properties.manager), {kCompany, &properties.company}})
            if (const std::optional<ByteReader> value = set.find(id)) *text = TextOf(set, *value);
    });
    ReadSet(document, FMTID_UserDefinedProperties,
            [&](const PropertySet& set) { ReadCustom(set, properties.custom); });
    return properties;
}

void AddSummaryStreams(const DocumentProperties& properties, CompoundFileWriter& file) {
    const CoreProperties core = MadeNow(properties.core);
    const auto add = [&](std::u16string_view name, const std::vector<PropertySetBuilder>& sets) {
        ByteWriter bytes;
        PropertySetBuilder::write(sets, bytes);
        auto stream = std::make_shared<CMemStream>();
        // Leaves the stream at its end; the writer goes back to the start before it copies.
        stream->write(bytes.data().data(), bytes.size());
        file.addStream(name, std::move(stream));
    };
    add(kSummaryStream, {BuildCore(FMTID_SummaryInformation, kSummary, core)});
    std::vector<PropertySetBuilder> sets{BuildCore(FMTID_DocSummaryInformation, kDocumentSummary, core)};
    // These must go into the first set, which is still the only one here. The user's set follows
    // it, and only if there is something to put in it.
    if (!properties.manager.empty()) sets.front().addText(kManager, properties.manager);
    if (!properties.company.empty()) sets.front().addText(kCompany, properties.company);
    if (!properties.custom.empty()) sets.push_back(BuildCustom(properties.custom));
    add(kDocumentStream, sets);
}

}  // namespace kx
