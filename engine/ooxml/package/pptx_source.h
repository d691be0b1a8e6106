// Copies everything that the user did not change from the source file of a presentation to its saved version.
//
// A part is copied byte for byte, once, together with all parts that it links to. Slides get the number of
// their page, so what links to a slide is written anew. A slide that is on two pages is copied twice,
// with its own notes, charts and embedded objects; layouts, pictures and sounds stay shared.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "engine/common/zip/package_writer.h"
#include "engine/ooxml/package/package.h"

namespace kx {

class PptxSourcePackage {
public:
    // For each page of the saved presentation the slide that it was read from, or 0 for a new one. Slides
    // count from 1 in the order of the source, pages in the order of the saved presentation. The source may
    // be protected; what is saved is not.
    PptxSourcePackage(const Utf8Text& path, std::vector<int> slideOfPage, PackageWriter& output);
    // From a package that is open, and outlives this.
    PptxSourcePackage(OpcPackage& package, std::vector<int> slideOfPage, PackageWriter& output);

    OpcPackage& package() { return *m_package; }
    // The part that a page's slide has in the output, and the one it was read from.
    static std::string SlidePartName(int page);
    std::string sourceSlide(int page) const;
    // The first free name of this pattern: for "ppt/charts/chart1.xml" one with another number.
    std::string newPartName(std::string_view like);

    // ---- All but the slides. The links of the presentation part keep their ids.
    void copyPackageRelationships();
    void copyPresentationRelationships(OpcRelationshipList& output);
    // The presentation's link to the slide of a page.
    OpcRelationship presentationLink(int page) const;
    void copyCustomParts();
    // Both stay byte for byte when they say the same as in the source.
    void writePresentationRelationships(const OpcRelationshipList& links);
    void writeContentTypes();

    // ---- Slides
    // The page's slide as it is.
    void copySlide(int page);
    // For a slide that is written anew: its links, with all that they lead to copied. Without its notes these
    // are left for the caller to write, under the name that their link gives. `unused` are ids of links that
    // the slide has no more.
    OpcRelationshipList copySlideRelationships(int page, bool withNotes = true,
                                               const std::set<std::string>& unused = {});
    // For a part that new slides link to too, such as a picture.
    void copyShared(const std::string& part);
    // The next copy of this part of the source gets other content, and has no more links that only the former
    // one names. A slide that shares the part with others gets a copy of its own.
    void substitute(const std::string& part, std::string content);
    // The same for the notes of a slide.
    OpcRelationshipList copyNotesRelationships(int page);

    // The types of the presentation, of the pages' slides, and of all parts that are copied for them. The
    // caller adds the types of new parts.
    OpcContentTypes& contentTypes() { return m_contentTypes; }

private:
    // A part on its way into the output. Those that pages share have page 0.
    struct Copy {
        std::string source;
        std::string name;
        int page = 0;
    };

    void readSource();
    bool isSecondCopy(int page) const;
    bool isOfOtherSlide(const std::string& part, int page) const;
    bool take(const std::string& name);
    std::string slideFor(const std::string& slide, int page) const;
    std::string ownNameFor(const std::string& part, int page);
    OpcRelationshipList linksOf(const Copy& copy, bool withNotes = true,
                                const std::set<std::string>& unused = {});
    std::set<std::string> linksOfFormerContent(const std::string& part) const;
    void planShared(const std::string& part);
    void copyPlanned();
    void writeRelationships(const std::string& source, const std::string& name,
                            const OpcRelationshipList& links);
    void copyType(const std::string& source, const std::string& name);
    void copyItem(const std::string& source, const std::string& name);

    std::unique_ptr<OpcPackage> m_opened;
    OpcPackage* m_package;
    PackageWriter& m_output;
    std::vector<int> m_slideOfPage;
    std::vector<std::string> m_slides;  // of the source, in their order
    std::vector<std::string> m_slideIds;
    std::string m_slideLinkType;
    OpcContentTypes m_contentTypes;
    std::deque<Copy> m_planned;
    std::map<std::string, std::string> m_substitutes;               // by their PartKey
    std::unordered_set<std::string> m_taken;                        // the PartKeys of the output
    std::map<std::pair<int, std::string>, std::string> m_ownNames;  // of what a page has for itself
};

}  // namespace kx
