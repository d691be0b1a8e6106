#include "engine/note/writer/note_package.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/package_chart.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/theme_writer.h"

namespace kx::note {

namespace {

constexpr const char* kCorePart = "docProps/core.xml";
constexpr const char* kAppPart = "docProps/app.xml";
constexpr const char* kCustomPart = "docProps/custom.xml";

void AddNamespaces(XmlElementNode& root) {
    root.addNamespace("xmlns:tv");
    if (root.name() == kFontPart.root || root.name() == kStylesPart.root || root.name() == kSettingsPart.root)
        return void(root.addNamespace("xmlns:r"));
    for (const char* prefix :
         {"xmlns:ve", "xmlns:o", "xmlns:r", "xmlns:m", "xmlns:v", "xmlns:wne", "xmlns:w10"})
        root.addNamespace(prefix);
}

// Without characters that have a meaning in a URI, and distinct from the names of covers and thumbnails.
std::string MediaFileName(std::string_view path) {
    constexpr size_t kLongestName = 200;
    std::string name(CutUtf8(GetFileNameFromPath(path), kLongestName));
    std::ranges::replace_if(
        name,
        [](char c) { return c < ' ' || std::string_view("%#?:*\"<>|").find(c) != std::string_view::npos; },
        '_');
    for (size_t at; (at = name.find("tvk_")) != name.npos;) name[at + 3] = '-';
    return name.find_first_not_of('.') == name.npos ? "media" : name;
}

void AddTexts(XmlElementNode& parent, std::initializer_list<std::pair<const char*, const char*>> texts) {
    for (const auto& [name, text] : texts) parent.addChildElement(name).addText(text);
}

XmlElementNode& AddVector(XmlElementNode& parent, const char* name, int size, const char* type) {
    return parent.addChildElement(name)
        .addChildElement("vt:vector")
        .addIntAttribute("size", size)
        .addAttribute("baseType", type);
}

void WriteAppProperties(CStream& part, int32_t pageCount, const DocumentProperties& properties) {
    XmlWriter xml(part, "Properties");
    XmlElementNode& root =
        xml.root().addNamespace(DefaultNamespace::extendedProperties).addNamespace("xmlns:vt");
    root.addChildElement("Pages").addText(std::to_string(pageCount));
    AddTexts(root, {{"Words", "0"},
                    {"Characters", "0"},
                    {"Lines", "1"},
                    {"Paragraphs", "1"},
                    {"TotalTime", "0"},
                    {"MMClips", "0"},
                    {"ScaleCrop", "false"}});
    XmlElementNode& headings = AddVector(root, "HeadingPairs", 2, "variant");
    AddTexts(headings.addChildElement("vt:variant"), {{"vt:lpstr", "제목"}});
    AddTexts(headings.addChildElement("vt:variant"), {{"vt:i4", "1"}});
    AddTexts(AddVector(root, "TitlesOfParts", 1, "lpstr"), {{"vt:lpstr", "Title text"}});
    AddCompany(root, properties.isEmpty() ? DocumentProperties{.company = kDefaultCompany} : properties);
    AddTexts(root, {{"LinksUpToDate", "false"},
                    {"CharactersWithSpaces", "0"},
                    {"SharedDoc", "false"},
                    {"HyperlinksChanged", "false"},
                    {"Application", "Orvanta Tavlo"},
                    {"AppVersion", "1.0.1.120221.1"},
                    {"DocSecurity", "0"}});
    xml.write();
}

CoreProperties CorePropertiesOf(const std::string& path, const DocumentProperties& source) {
    CoreProperties core{{"dc:title", path.substr(path.rfind('.') + 1)},
                        {"dc:creator", "User"},
                        {"cp:revision", "2"},
                        {"cp:version", "1"}};
    for (const auto& [name, text] : source.core) core[name] = text;
    return core;
}

}  // namespace

NotePackage::NotePackage(const std::string& path, const std::string& password)
    : m_path(path), m_file(path), m_zip(m_file.file(), password) {
    OpcRelationshipList& root = relationshipsOf("");
    root.addRelationship(
        {.type = "http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties",
         .target = kCorePart});
    relate("", "extended-properties", kAppPart);
    relate("", kMainPart.relationship, kMainPart.name);
    root.addRelationship({.type = kMasterRelationshipType, .target = kMasterPart.name});
    for (const NotePart& part : {kFontPart, kStylesPart, kSettingsPart}) require(part);
}

void NotePackage::noteDamage(const char* what) {
    NoteCaughtError(what);
    m_isWhole = false;
}

// ---- Parts

void NotePackage::addPart(const std::string& name, const std::function<void(CStream&)>& write) {
    CMemStream bytes;
    write(bytes);
    bytes.seek(0);
    addItem(name, bytes);
}

void NotePackage::addXmlPart(const std::string& name, std::string_view root,
                             const std::function<void(XmlWriter&)>& fill) {
    addPart(name, [&](CStream& part) {
        XmlWriter xml(part, root);
        AddNamespaces(xml.root());
        fill(xml);
        xml.write();
    });
}

std::string NotePackage::addMedia(std::string_view path, CStream& bytes, ImageFormat format) {
    const std::string name = MediaFileName(path);
    const size_t dot = std::min(name.rfind('.'), name.size());
    std::string extension = name.substr(dot);
    const PictureFormat facts = FactsOf(format);
    if (extension.empty() && facts.readers & kReadInPackages) extension = facts.partExtension();

    const std::string stem = kMediaFolder + name.substr(0, dot);
    std::string part = stem + extension;
    const auto take = [&](const std::string& wanted) {
        const auto kept = m_keptNames.find(PartKey(wanted));
        return (kept == m_keptNames.end() || kept->second == path) &&
               m_mediaKeys.insert(PartKey(wanted)).second;
    };
    for (size_t number = m_mediaKeys.size() + 1; !take(part); ++number)
        part = stem + "-" + std::to_string(number) + extension;
    m_pictureFormats.insert(format);
    addItem(part, bytes);
    return part;
}

std::string NotePackage::copyChart(const PackageChart& chart) {
    const auto newName = [&](std::string_view original) {
        return "tavlo/charts/chart" + std::to_string(++m_chartPartCount) + std::string(getSuffix(original));
    };
    const auto addPart = [&](const std::string& name, const std::string& contentType, CStream& bytes) {
        CMemStream whole(bytes.readRest());
        addItem(name, whole);
        m_otherTypes.addOverride(name, contentType);
    };
    const auto addLink = [&](const std::string& source, OpcRelationship link) {
        relationshipsOf(source).addRelationship(std::move(link));
    };
    const int32_t countBefore = m_chartPartCount;
    const std::string part = CopyPart(chart.package, chart.part, m_chartParts, {newName, addPart, addLink});
    const bool hasTheme = !chart.package.findPart(chart.part, {{"themeOverride"}}).empty();
    if (hasTheme || m_chartPartCount == countBefore) return part;
    CMemStream bytes;
    WriteThemeOverride(bytes, chart.surroundings);
    bytes.seek(0);
    const std::string theme = newName("theme.xml");
    addPart(theme, "application/vnd.openxmlformats-officedocument.themeOverride+xml", bytes);
    relate(part, "themeOverride", theme);
    return part;
}

void NotePackage::addItem(const std::string& part, CStream& bytes) {
    try {
        m_zip.add(part, bytes);
    } catch (const DamagedData&) {
        noteDamage("the end of a part");
    }
    AdvanceProgress(1);
    YieldToNextTask();
}

bool NotePackage::addCover(const NewCover& cover) {
    CFile file;
    ImageInfo info;
    if (!GetImageInfoFromFile(cover.path, info) || !file.open(cover.path, FileMode::read)) return false;
    addItem(ImagePartName({kCover, cover.number}, cover.path), file);
    return true;
}

// ---- Relationships

OpcRelationshipList& NotePackage::relationshipsOf(const std::string& source) {
    return m_relationships.try_emplace(source, source).first->second;
}

std::string NotePackage::relate(const std::string& source, std::string_view kind, const std::string& part) {
    return relationshipsOf(source).addRelationship({.type = OfficeRelationshipType(kind), .target = part}).id;
}

std::string NotePackage::relateExternal(const std::string& source, std::string_view kind,
                                        const std::string& path) {
    return relationshipsOf(source)
        .addRelationship({.type = OfficeRelationshipType(kind), .target = path, .isExternal = true})
        .id;
}

void NotePackage::require(const NotePart& part) {
    if (m_required.insert(part.name).second) relate(kMainPart.name, part.relationship, part.name);
}

// ---- The end

void NotePackage::writeProperties(int32_t pageCount, const DocumentProperties& properties) {
    addPart(kAppPart, [&](CStream& part) { WriteAppProperties(part, pageCount, properties); });
    addPart(kCorePart,
            [&](CStream& part) { WriteCorePart(part, MadeNow(CorePropertiesOf(m_path, properties))); });
    addPart(kCustomPart, [&](CStream& part) { WriteCustomPart(part, properties.custom); });
    if (properties.custom.empty()) return;
    relate("", "custom-properties", kCustomPart);
    m_otherTypes.addOverride(kCustomPart,
                             "application/vnd.openxmlformats-officedocument.custom-properties+xml");
}

void NotePackage::writeContentTypes() {
    const std::string prefix = "application/vnd.openxmlformats-";
    OpcContentTypes types;
    for (const PictureFormat& facts : kPictureFormats) {
        if (facts.readers & kReadInPackages && m_pictureFormats.contains(facts.format))
            types.addDefault(facts.partExtension().substr(1), facts.mediaType);
    }
    types.addDefault("rels", prefix + "package.relationships+xml");
    types.addDefault("xml", "application/xml");
    types.addOverride(kAppPart, prefix + "officedocument.extended-properties+xml");
    types.addOverride(kCorePart, prefix + "package.core-properties+xml");
    for (const NotePart& part : {kStylesPart, kMainPart, kFontPart, kSettingsPart, kMasterPart})
        types.addOverride(part.name, prefix + "tavlo.wordprocessingml." + part.contentKind + "+xml");
    for (const auto& [part, type] : m_otherTypes.overrides()) types.addOverride(part, type);
    addPart("[Content_Types].xml", [&](CStream& part) { types.write(part); });
}

void NotePackage::commit(int32_t pageCount, const DocumentProperties& properties) {
    writeProperties(pageCount, properties);
    for (const auto& entry : m_relationships)
        addPart(getRelationshipPartUri(entry.first), [&](CStream& part) { entry.second.write(part); });
    writeContentTypes();
    m_zip.finish();
    m_file.commit();
}

}  // namespace kx::note
