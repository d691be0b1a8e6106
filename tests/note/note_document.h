// Notes for tests: new ones, ones given as the texts of their parts, and what their pages look like.
#pragma once

#include <map>
#include <string>

#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/common/zip/zip_writer.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/note/format/note_names.h"
#include "engine/ooxml/package/relationships.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"

namespace kx {

// By the kind of their relationship, with a number behind it where there are several; that is also its id.
// "body" and "master" are what is in a tv:body; pictures and recordings are their bytes.
using NoteParts = std::map<std::string, std::string>;

inline void BuildNote(const std::string& path, NoteParts parts) {
    CFile file(path, FileMode::create);
    ZipWriter zip(file);
    const auto add = [&](const std::string& name, const std::string& text) {
        CMemStream part(AsBytes(text));
        zip.add(name, part);
    };
    const auto link = [](const std::string& id, const std::string& type, const std::string& target) {
        return "<Relationship Id='" + id + "' Type='" + type + "' Target='" + target + "'/>";
    };
    for (const char* body : {"body", "master"})
        parts[body] = "<tv:document><tv:body>" + parts[body] + "</tv:body></tv:document>";
    parts.try_emplace("settings", "<tv:settings/>");
    std::string links;
    for (const auto& [id, content] : parts) {
        links += link(id, OfficeRelationshipType(id.substr(0, id.find_first_of("0123456789"))), id);
        add("tavlo/" + id, content);
    }
    add("[Content_Types].xml", "<Types/>");
    add("_rels/.rels", "<Relationships>" + link("1", OfficeRelationshipType("officeDocument"), "tavlo/body") +
                           link("2", note::kMasterRelationshipType, "tavlo/master") + "</Relationships>");
    add("tavlo/_rels/body.rels", "<Relationships>" + links + "</Relationships>");
    zip.finish();
    file.close();
}

// Read and laid out to its end.
inline std::unique_ptr<CWpDocument> OpenWhole(const std::string& path, const std::string& password = {}) {
    std::unique_ptr<CWpDocument> document = DocumentOpenByType(path, ClassifyDocumentPath(path), password);
    finishLoading(*document);
    return document;
}

inline std::unique_ptr<CWpDocument> NewNote() {
    auto document = std::make_unique<CWpDocument>();
    initDocument(*document, DocumentType::note, PageDefaults::always);
    finishLoading(*document);
    return document;
}

// Not by a copy of its file.
inline void SaveAnew(CWpDocument& document, const std::string& path) {
    document.m_bModified = true;
    SaveAsDispatch(document, path);
}

// A hash of each page's pixels.
inline std::vector<size_t> PagePixels(CWpDocument& document, int32_t zoom = 60) {
    std::vector<size_t> pages;
    for (int32_t number = 1; CPage* page = document.m_Pages.getPage(number); ++number) {
        EngineBitmap bitmap;
        renderToBitmap(*page, 96, zoom, bitmap);
        std::u16string pixels;
        for (int32_t y = 0; y < bitmap.height(); ++y)
            pixels.append(bitmap.pixels()->row16(y), bitmap.pixels()->row16(y) + bitmap.width());
        pages.push_back(std::hash<std::u16string>()(pixels));
    }
    return pages;
}

inline std::map<std::string, std::string> ItemsOf(const std::string& path, const std::string& password = {}) {
    std::map<std::string, std::string> items;
    const ZipReader zip(path, password);
    for (const ZipItem& item : zip.items()) {
        const HeapBlock bytes = zip.unzipItemToMemory(item);
        items[item.name] = {bytes.data(), bytes.data() + bytes.size()};
    }
    return items;
}

}  // namespace kx
