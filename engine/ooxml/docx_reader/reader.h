// The parts of a word-processor package that must be known before its text can be built.
#pragma once

#include "engine/ooxml/docx_reader/parts/comments.h"
#include "engine/ooxml/docx_reader/parts/fonts.h"
#include "engine/ooxml/docx_reader/parts/last_rows.h"
#include "engine/ooxml/docx_reader/parts/section_scan.h"
#include "engine/ooxml/docx_reader/parts/settings.h"
#include "engine/ooxml/docx_reader/parts/styles.h"
#include "engine/ooxml/drawing/theme.h"
#include "engine/ooxml/package/package_pictures.h"

namespace kx::docx {

class DocxReader {
public:
    // Throws DamagedData for a package without a main document part.
    explicit DocxReader(OpcPackage& opened) : package(opened), sections(opened), lastRows(opened) {}

    // A missing part is empty; of a damaged one, the content before the damage is used. May yield.
    void readParts();
    // The same for one part, which a save may write anew.
    void parse(const std::string& part, ElementBinding handler);

    OpcPackage& package;
    DocxSectionScan sections;
    DocxLastRows lastRows;
    DocxFontList fonts;
    DocxNumbering numbering;
    dml::DmlTheme theme;  // with the colour map of the settings
    DocxSettings settings;
    DocxStyleList styles;
    DocxCommentList comments;
    std::vector<std::unique_ptr<OpcImageSource>>
        objects;                // embedded objects of which the document shows pictures
    bool isReadInPart = false;  // a part that is not just copied is damaged
};

}  // namespace kx::docx
