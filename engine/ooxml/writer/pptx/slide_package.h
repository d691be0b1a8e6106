// A presentation package while it is written, and the relationships of one of its parts.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx {
class CWpDocument;
class OpcChartSource;
class OpcPackage;
class OpcRelationshipList;
class OpcWriter;
struct ExportedPicture;
}  // namespace kx

namespace kx::pptx {

class SlidePackage {
public:
    // `source` is the original package, whose part names are reserved; null for none.
    SlidePackage(CWpDocument& saved, OpcWriter& output, OpcPackage* source = nullptr)
        : document(saved), writer(output), m_source(source) {}

    CWpDocument& document;
    OpcWriter& writer;
    // Gives the part of the original package that has these bytes, if any. Null without such a package.
    std::function<std::string(std::span<const uint8_t>)> findPicture;

    // Returns `stem`, the first number that is not used with any extension, and `extension`.
    std::string newPartName(const std::string& stem, std::string_view extension = ".xml");
    // Kinds are the last words of content types: "slide", "notesSlide".
    void writePart(const std::string& name, std::string_view kind, std::string_view xml);
    // Returns the id. `kind` is the last word of a relationship type.
    std::string relate(const std::string& part, std::string_view kind, const std::string& target,
                       std::string id = {});

    // Both return the name of the part. Equal pictures share one; a chart is copied with its workbook.
    std::string addPicture(const ExportedPicture& picture);
    // `look` is a shape's properties, with the fill and line that the chart gets on this slide.
    std::string addChart(const OpcChartSource& chart, const std::string& look, const std::string& slide);

private:
    OpcPackage* m_source;
    std::set<std::string> m_takenStems;  // including their numbers, as PartKeys
    std::map<std::string, std::string> m_pictures;
};

// Creates the relationship ids for the shapes of a part. Shapes are also written just for comparison, so
// targets are added to the package only at the end, for the ids that the part actually uses.
class PartRelations {
public:
    PartRelations(SlidePackage& package, std::set<std::string> takenIds)
        : m_package(package), m_takenIds(std::move(takenIds)) {}
    // For a part that already has all its other relationships.
    PartRelations(SlidePackage& package, const OpcRelationshipList& existing);

    CWpDocument& document() const { return m_package.document; }

    // For an address, or that of a ppt::ShowLink, which may need only an action. Both are empty for a slide
    // that is gone.
    struct Link {
        std::string id, action;
    };
    Link linkTo(std::u16string_view address);
    std::string imageRelationship(const ExportedPicture& picture);
    std::string chartRelationship(const OpcChartSource& chart, const std::string& look);
    // The number of a picture among those of the part, from 1.
    size_t pictureNumber(const std::string& id) const { return m_pictureNumbers.at(id); }

    void flushMedia(const std::string& part, std::string_view xml) const;

private:
    using Add = std::function<void(const std::string& part, const std::string& id)>;
    std::string idOf(const std::string& key, Add add);

    SlidePackage& m_package;
    std::set<std::string> m_takenIds;
    int m_lastNumber = 0;
    std::map<std::string, std::string> m_ids;
    std::map<std::string, size_t> m_pictureNumbers;
    std::vector<std::pair<std::string, Add>> m_waiting;
};

}  // namespace kx::pptx
