// The comments of a sheet in the XLSX file, for those that nobody has changed: they are saved as they are.
#pragma once

#include <string>
#include <vector>

#include "engine/common/xml/xml_source.h"
#include "engine/sheet/model/comments.h"

namespace kx::sheet {
class xlsSheet;
}

namespace kx::xlsx::writer {

class SourceParts;

class SourceComments {
public:
    // `source` may be null.
    SourceComments(const SourceParts* source, const sheet::xlsSheet& sheet);

    struct Entry {
        XmlSource element;         // without text for a comment that is new or reads otherwise
        sheet::CellPosition cell;  // in the file
    };
    Entry find(const sheet::CellCommentRecord& comment) const;
    void addNamespaces(XmlElementNode& root) const;

private:
    std::string m_text;
    std::vector<XmlSource> m_elements;
    sheet::CellCommentList m_asRead;  // the same comments
};

}  // namespace kx::xlsx::writer
