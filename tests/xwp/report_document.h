// One document with much of what a report has, laid out.
#pragma once

#include "engine/common/scoped_value.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "tests/xwp/flow_document.h"

namespace kx {

// The constructor writes three sections one after the other and lays them out once at the end.
// Text takes its letters from look and its paragraph format from para at the time it is added, so
// both are set before the add calls and put back after a change.
class Report : public FlowDocument {
public:
    static constexpr uint32_t kHeadingFill = 0x00FFFF;

    Report() : FlowDocument(44, 22) {
        look.fontIdFar = look.fontIdLatin = m_FontTable->addFontByName("Arial");
        para.lineValue = 115;
        // This goes first because it fills m_furniture, which the other two sections use as well.
        addFront();
        addColumns();
        addFigures();
        layOut();
    }

private:
    static constexpr std::u16string_view kProse =
        u"The harvest of the northern fields was brought in before the rain, and it filled both barns to the "
        u"roof. Prices held through the winter, so that the mill could be mended without a loan.";

    void restyle(CLine& line, int32_t first, int32_t count, uint16_t effects, uint32_t color = 0) {
        // The letters start from look and not from what they had, so a second call for the same
        // letters replaces the first one's effects and colour. The range must lie within the line.
        CCharAttr attr = look;
        attr.effects = effects;
        attr.textColor = color;
        for (int32_t i = first; i < first + count; ++i)
            line.getChar(i)->attrIndex = m_CharAttrPool.findOrAdd(attr);
    }

    CFrame& addShape(CLine& line, int32_t kind, const VxRect& place, WrapMode wrap,
                     std::u16string_view text) {
        CFrame& frame = addFloating(line, 0, place, wrap, FrameType::textBox);
        frame.m_pShapeAttr = CPresetShape::create(kind, frame.m_rcFrame);
        frame.m_pShapeAttr->m_Fill.setColor(0xFFE0C0);
        frame.m_nTextAnchor = TextAnchor::middle;
        frame.m_rcWrapDist = {80, 40, 80, 40};
        // The insets depend on the kind of shape and the size of the frame, so the shape has to be
        // there first.
        frame.m_rcTextInset = frame.m_pShapeAttr->getTextInsets(frame.getWidth(), frame.getHeight());
        // Only the text of this shape is to be centred; the paragraphs added afterwards keep their
        // own alignment.
        const ScopedValue centred(para.align, ParaAlign::center);
        add(text, &frame);
        return frame;
    }

    void addPicture(CLine& line, const VxRect& place) {
        auto picture = XwpCreatePictureFrame(
            *this, m_ImagePool->addImage(LoadPictureFile(KX_TEST_DATA "/image/color.jpg")));
        // The frame gets only the size here, and its place goes into the two positions below,
        // counted from the column and the paragraph. For {2000, 300, 3200, 1100} that is 1200 by
        // 800 twips, 2000 across and 300 down.
        picture->m_rcFrame = {0, 0, place.width(), place.height()};
        CFrame& frame = hang(std::move(picture), line, 0);
        frame.m_nWrapMode = WrapMode::square;
        frame.m_rcWrapDist = {80, 40, 80, 40};
        frame.m_nHorzRelative = HorzRelative::column;
        frame.m_nVertRelative = VertRelative::paragraph;
        frame.m_nPosX = place.left;
        frame.m_nPosY = place.top;
    }

    void addFront() {
        CLine& title = add(u"Annual report: bold, italic, under, struck, x2");
        // The header and footer are made once and kept, so that all three sections share them.
        m_furniture = {.headers = {makeFurniture(FrameType::header, u"The mill")},
                       .footers = {makeFurniture(FrameType::footer, u"Page #")}};
        beginSection(title).furniture = m_furniture;
        // The first number is the index in the title: "bold" begins at 15, "italic" at 21, "under"
        // at 29, "struck" at 36, and the 2 of "x2" is at 45. A change of the title moves them.
        restyle(title, 15, 4, kBold, 0x0000C0);
        restyle(title, 21, 6, kItalic);
        restyle(title, 29, 5, kUnderline);
        restyle(title, 36, 6, kStrikeThrough);
        restyle(title, 45, 1, kSuperscript);

        // Kept to undo the changes to para below, so that neither the indents nor the tab stop
        // reach later paragraphs.
        const CParaAttr plain = para;
        para.align = ParaAlign::justify;
        CLine& prose = add(std::u16string(kProse) + u' ' + std::u16string(kProse));
        // Index 11 is just behind the word "harvest".
        addFootnote(prose, 11, u"Barley and oats.");
        addPicture(prose, {2000, 300, 3200, 1100});

        para = plain;
        para.leftIndent = 200;
        para.firstIndent = -300;
        for (std::u16string_view item :
             {u"•\tA list item that is long enough to go on in a second line", u"•\tAnother"}) {
            CLine& line = add(item);
            // The label is the bullet and the tab behind it, so each item has to begin with these
            // two characters.
            for (int32_t i : {0, 1}) line.getChar(i)->setSubKind(kListLabel);
        }
        para = plain;
        // A right tab makes the prices end at 5000, with dots leading up to them.
        para.tabs = {{.tabPos = 5000, .tabLeader = '.', .tabKind = TabKind::right}};
        add(u"Flour\t12.50");
        para = plain;
    }

    void addColumns() {
        CLine& first = add(kProse);
        beginSection(first, BreakKind::page, 2).furniture = m_furniture;
        addShape(first, CPresetShape::kEllipse, {1200, 500, 2500, 1300}, WrapMode::square, u"Round");
        addShape(add(kProse), 13, {0, 0, 1800, 700}, WrapMode::topAndBottom, u"Onward");
        CFrame& turned = addShape(add(kProse), CPresetShape::kRoundRectangle, {600, 300, 2000, 800},
                                  WrapMode::topAndBottom, u"Turned box");
        turned.setRotation(20);
        // With no wrapping the lines run straight across this shape, and it is drawn behind their
        // letters.
        addShape(add(kProse.substr(0, 130)), 12, {300, 100, 1700, 1400}, WrapMode::none, u"").m_bBehindText =
            true;
    }

    void addFigures() {
        beginSection(add(u"Figures")).furniture = m_furniture;
        std::vector<Texts> rows{{u"Field", u"Week", u"Sacks"}};
        // "^" joins a cell to the one above, so each field covers four weeks: i from 0 to 3 gives
        // "Field 1" with weeks 1 to 4 and 0, 37, 74 and 11 sacks.
        for (int32_t i = 0; i < 40; ++i)
            rows.push_back(
                {i % 4 ? u"^" : u"Field " + Digits(i / 4 + 1), Digits(i + 1), Digits(i * 37 % 100)});
        CTable& table = addTable(rows, 1700);
        table.m_nHeaderRows = 1;
        for (int32_t i = 0; CFrame * cell : table.getCellFrames()) {
            cell->m_pCell->m_Borders = {};
            cell->m_rcTextInset = {60, 20, 60, 20};
            // The first three cells are the heading row, and only these get a fill. All cells have
            // had their borders and insets set by now.
            if (i++ >= 3) continue;
            cell->m_pShapeAttr = CPresetShape::create(CPresetShape::kRectangle, cell->m_rcFrame);
            cell->m_pShapeAttr->m_Fill.setColor(kHeadingFill);
        }
        add(u"The end.");
    }

    SectionFurniture m_furniture;
};

}  // namespace kx
