// Opens the binary documents of Word 97 and later ([MS-DOC]) into the word processor's model.
//
//   records/   reads and writes the structures of the format, independently of the model
//   reader/    doc_file.h is an open file, converter.h builds the model from it with the help of office/word
//   writer/    saves a document
#pragma once

#include <memory>
#include <string>

#include "engine/office/doc/reader/file_numbers.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/office/word/file_marks.h"
#include "engine/xwp/model/contents.h"
#include "engine/xwp/model/document_filter.h"

namespace kx {

class CStream;

namespace doc {

class DocFile;
class DocToXwpConverter;

class DocFilter : public DocumentFilter,
                  public word::FileMarks,
                  public word::AlignedFrames,
                  public ContentsHolder {
public:
    // Throws like an OpenFilter.
    explicit DocFilter(std::shared_ptr<CStream> file);
    // Reads the file of another one again, with marks for the places of its text (reader/place_marks.h).
    explicit DocFilter(const DocFilter& other);
    ~DocFilter() override;

    bool load(CWpDocument& document, int32_t pageLimit) override;
    DocumentProperties properties() const override;
    std::optional<int32_t> alignedTop(const CFrame& table, const CPage& page) const override {
        return topOfTable(table, page);
    }
    Contents contentsInFile(const CWpDocument& document) override;
    bool losesDamagedParts(const CWpDocument& document) const override;
    std::shared_ptr<CStream> openObject(const word::FileMark& mark) const override;
    word::ReviewSettings reviewSettings() const override;
    MarkedText meaningOf(int32_t mark) const override { return meaningOfMark(mark); }
    const DocFile& file() const { return *m_file; }
    const FileNumbers& numbers() const { return m_numbers; }

private:
    std::shared_ptr<DocFile> m_file;  // pictures are read from it when they are shown
    FileNumbers m_numbers;
    bool m_marksPlaces = false;
    std::unique_ptr<DocToXwpConverter> m_converter;
    bool m_isDone = false;
};

}  // namespace doc

// An OpenFilter.
std::unique_ptr<DocumentFilter> DocFileOpen(CWpDocument& document, const std::string& path,
                                            const std::string& password);

}  // namespace kx
