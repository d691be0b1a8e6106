// The parts of a word-processor package that must be known before its text can be built.
#pragma once

#include "engine/ooxml/docx_reader/parts/comments.h"
#include "engine/ooxml/docx_reader/parts/fonts.h"
#include "engine/ooxml/docx_reader/parts/section_scan.h"
#include "engine/ooxml/docx_reader/parts/settings.h"
#include "engine/ooxml/docx_reader/parts/styles.h"
#include "engine/ooxml/drawing/theme.h"
#include "engine/ooxml/package/package_pictures.h"

namespace kx::docx {

class DocxReader {
public:
    // Throws DamagedData for a package without a main document part.
    explicit DocxReader(OpcPackage& opened) : package(opened), sections(opened) {}

    // A part that is missing stays empty, a damaged one keeps what is before the damage. May yield.
    void readParts();

    OpcPackage& package;
    DocxSectionScan sections;
    DocxFontList fonts;
    DocxNumbering numbering;
    dml::DmlTheme theme;  // with the colour map of the settings
    DocxSettings settings;
    DocxStyleList styles;
    DocxCommentList comments;
    std::vector<std::unique_ptr<OpcImageSource>> objects;  // that the document shows pictures of
};

}  // namespace kx::docx
