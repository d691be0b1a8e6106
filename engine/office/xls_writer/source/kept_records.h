// The records of an XLS file that the workbook has no place for. They go into the saved file among those that
// the writer makes. Which these are, and where they belong, is a table.
#pragma once

#include <functional>
#include <vector>

#include "engine/office/xls/record_stream.h"
#include "engine/office/xls_writer/record_writer.h"

namespace kx::xls {

// In the order of the substream.
enum class KeptPlace : uint8_t {
    // Globals ([MS-XLS] 2.1.7.20.3)
    interface,
    program,     // macros, and which programs may read on
    protection,  // of the workbook's structure; of the objects and scenarios of a sheet
    display,
    refreshing,
    numberFormats,
    formatExtensions,
    formats,
    styles,
    pivotCaches,
    beforeSheets,
    afterSheets,
    country,
    names,
    calculation,  // by which other programs trust the results
    headerPictures,
    theme,
    // Worksheets (2.1.7.20.5)
    rowBreaks,  // those that do not cross the whole sheet
    columnBreaks,
    printer,
    headers,
    scenarios,
    filter,  // by colour, date or rank
    pivotTables,
    window,
    customViews,
    rules,  // queries, phonetic guides, conditional formats
    features,
};

struct RawRecord {
    Record id;
    std::vector<uint8_t> data;
};

class KeptRecords {
public:
    struct Entry : RawRecord {
        KeptPlace place;
    };
    // Brings the data up to date. False for a record that is to be left out, with all that belong together.
    using Update = std::function<bool(Entry&)>;

    KeptRecords() = default;
    // From behind the BOF record to its EOF. Embedded charts are passed over.
    KeptRecords(BiffRecordStream& source, bool isWorksheet, const Update& update);

    // Whether there are any.
    bool write(BiffRecordWriter& records, KeptPlace place) const;
    // The first of this kind; null when there is none.
    const Entry* find(Record id) const;
    std::vector<Entry>& entries() { return m_entries; }
    const std::vector<Entry>& entries() const { return m_entries; }

private:
    std::vector<Entry> m_entries;
};

}  // namespace kx::xls
