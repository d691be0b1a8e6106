// The page-object model: a document for the viewer, as a list of pages with positioned items (memo_page.h),
// and tables that the items refer to by index.
//
// Presentations, PDF and sheets build it in memory. A viewer that shows a document page by page keeps the
// tables here and owns the page that it shows itself: readPage hands it over.
//
//     MemoObject document;
//     MemoPage& page = document.addPage();
//     auto& box = page.addItem<MemoStyledBox>();
//     box.m_nStyle = document.internLineStyle({.m_nWidth = 20, .m_nLineColor = 0});
//
// memo_file.h says how it is stored.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/common/text/utf8_text.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_search.h"
#include "engine/viewer/memo/memo_tables.h"

namespace kx {

class MemoObject {
public:
    explicit MemoObject(RefString sourcePath = {});
    ~MemoObject();
    MemoObject(const MemoObject&) = delete;
    MemoObject& operator=(const MemoObject&) = delete;

    RefString m_SourcePath;  // of the document; empty for one created in memory
    RefString m_FilePath;    // of the memo file that pages are read from
    MemoHeaderRecord m_Header;

    // ---- Tables that items refer to by index
    std::vector<MemoFontRecord> m_Fonts;
    std::vector<MemoLineStyle> m_LineStyles;
    std::vector<MemoFormatRecord> m_Formats;
    std::vector<MemoStringEntry> m_Strings;
    std::vector<MemoPair> m_Pairs;
    std::vector<MemoBlob> m_Blobs;

    // Null for an invalid index.
    const MemoFontRecord* getFont(size_t index) const;
    const MemoFormatRecord* getFormat(size_t index) const;

    // Returns the index of an equal entry, and adds one if there is none. Indexes have 16 bits: if a table is
    // full, internString returns -1, which means "none", and the others throw EngineError.
    int16_t internString(const RefString& text, uint8_t kind, int16_t extra = -1);
    uint16_t internLineStyle(const MemoLineStyle& style);
    uint16_t internFont(const MemoFontRecord& font);

    // ---- Pages
    std::vector<std::unique_ptr<MemoPage>> m_Pages;
    std::vector<std::unique_ptr<MemoPage>> m_MasterPages;  // templates, shown under others

    MemoPage& addPage();
    MemoPage* getFirstPage() const { return m_Pages.empty() ? nullptr : m_Pages.front().get(); }
    // Adds the template page, unless there is already one with its m_nMasterKey. Returns the stored one.
    MemoPage* addMasterPage(std::unique_ptr<MemoPage> page);
    MemoPage* findMasterPage(int32_t masterKey) const;
    // Removes pages, strings and blobs, but not the other tables.
    void clear();

    // ---- The memo file. See memo_file.h for what is read here.
    // Replaces the file at `path`. Throws EngineError when it cannot be written.
    void saveToFile(const Utf8Text& path) const;
    // Replaces the tables with those of the file's header record.
    void readTables(std::span<const uint8_t> header);
    // Deserialises one page. Pages of documents that are shown as tables always get a table.
    std::unique_ptr<MemoPage> readPage(std::span<const uint8_t> record) const;
    // Reads the template pages of the file at m_FilePath.
    void loadMasterPages();

    // ---- Finding and selecting text on a page. The caller owns the page. Found and selected characters are
    // marked (MemoMark), and previous marks are removed.
    MemoSearchState m_Search;  // reset it to begin a new search
    // Goes to the next match in the direction of the query, starting at the page's beginning or end if the
    // last call found nothing. Returns false if there is none. `pageNumber` is used to count the hits of each
    // page only once.
    bool findOnPage(MemoPage& page, int32_t pageNumber, const MemoQuery& query);
    // The word under a point, when both are the same, or everything between two points in reading order.
    // Points are in twips of the page, and are compared with the positions at which the characters were last
    // drawn. Returns the text, which may be empty.
    RefString selectOnPage(MemoPage& page, VxPoint from, VxPoint to, bool sheetAsText = false);
    // The word before or after the selected one, or the first of the page.
    RefString selectWord(MemoPage& page, MemoStep step, bool sheetAsText = false);
    void clearMarks(MemoPage& page);

private:
    // A web page may have thousands of links: finds the entries of m_Strings by the hash of their text.
    std::unordered_multimap<size_t, size_t> m_StringsByHash;
};

}  // namespace kx
