// The lists of a document (the numbering part, ECMA-376 17.9): abstract definitions of up to nine levels, and
// their instances, to which paragraphs refer, and which may override levels.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

#include "engine/ooxml/docx_reader/parts/para_props.h"
#include "engine/xwp/text/number_format.h"

namespace kx::docx {

class DocxNumLevel : public ElementHandler {
public:
    NumberFormat numFmt = NumberFormat::decimal;
    std::u16string lvlText;  // "%1" is a placeholder for the number of the first level
    char16_t suff = u'\t';   // between label and text; 0 for nothing
    int32_t start = 0;
    ParaAlign lvlJc = ParaAlign::left;            // of the label at its place
    bool isLgl = false;                           // numbers of other levels are shown as decimal ones too
    int32_t lvlRestart = DocxNumPr::kLevelCount;  // begins again after an item of the levels before this
    std::string pStyle;                           // the style whose paragraphs have this level
    DocxParaProps paraProps;
    DocxRunProps runProps;

    void startElement(ElementEvent& event) override;
};

using DocxNumLevelList = std::array<std::unique_ptr<DocxNumLevel>, DocxNumPr::kLevelCount>;

class DocxAbstractNum : public ElementHandler {
public:
    DocxNumLevelList levels;
    bool isSingleLevel = false;
    std::string numStyleLink;  // the numbering style with the actual list

    void startElement(ElementEvent& event) override;
};

class DocxNum : public ElementHandler {
public:
    int32_t abstractNumId = -1;
    DocxNumLevelList levelOverrides;
    std::array<std::optional<int32_t>, DocxNumPr::kLevelCount> startOverrides;

    void startElement(ElementEvent& event) override;
};

// An instance together with its definition.
struct DocxList {
    const DocxNum& num;
    const DocxAbstractNum& definition;

    // Null where there is none. The deeper levels of a list that defines one look like that.
    const DocxNumLevel* level(int32_t ilvl) const;
    bool hasOwnLevel(int32_t ilvl) const;
    int32_t start(int32_t ilvl) const;
    // The level that is linked to this paragraph style; the first level if there is none.
    int32_t levelOfStyle(std::string_view styleId) const;
};

class DocxNumbering : public ElementHandler {
public:
    // Sets the instance of a numbering style. Must be called for all styles before lists are looked up.
    void linkStyle(const std::string& styleId, int32_t numId) { m_listOfStyle[styleId] = numId; }
    // Nothing for an unknown id, or a cycle of styles.
    std::optional<DocxList> resolveNumbering(int32_t numId) const;

    void startElement(ElementEvent& event) override;

private:
    std::unordered_map<int32_t, DocxAbstractNum> m_abstractNums;
    std::unordered_map<int32_t, DocxNum> m_nums;
    std::unordered_map<std::string, int32_t> m_listOfStyle;
};

}  // namespace kx::docx
