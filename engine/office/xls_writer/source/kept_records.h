// The records of an XLS file that the workbook does not support. They are copied to the saved file, between
// the records of the writer. A table lists them and their places.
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
    program,     // macros, and the versions of programs that may read the file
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
    ownRecords,  // fields of records that the writer makes itself
    rowBreaks,   // breaks that do not cross the whole sheet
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
    // Updates the data to the present state. Returns false for a record that must be left out, together with
    // those that belong to it.
    using Update = std::function<bool(Entry&)>;

    KeptRecords() = default;
    // Reads from after the BOF record to its EOF. Embedded charts are skipped.
    KeptRecords(BiffRecordStream& source, bool isWorksheet, const Update& update);

    // Returns whether there are any.
    bool write(BiffRecordWriter& records, KeptPlace place) const;
    // The first of this kind outside custom views; null when there is none.
    const Entry* find(Record id) const;
    std::vector<Entry>& entries() { return m_entries; }
    const std::vector<Entry>& entries() const { return m_entries; }

private:
    std::vector<Entry> m_entries;
};

}  // namespace kx::xls
