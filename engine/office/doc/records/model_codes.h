// Maps the codes of the format to the model's values. Reading and writing use the same tables: an unknown
// code is read as the first row, and a value is written as the first code that has it.
#pragma once

#include <cstdint>
#include <utility>

#include "engine/office/doc/records/character_props.h"
#include "engine/office/doc/records/paragraph_props.h"
#include "engine/office/doc/records/section_props.h"
#include "engine/office/doc/records/shape_records.h"
#include "engine/office/doc/records/table_props.h"
#include "engine/office/word/section_pages.h"
#include "engine/office/word/table_build.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/section_break.h"

namespace kx::doc {

// One row of a table that is searched in both directions. Codes may repeat, as may values, so the
// order of the rows decides the result.
template <typename Value>
struct Coded {
    // Wider than a byte so that any code from a file can be compared, but CodeOfValue narrows it:
    // rows need codes from 0 to 255.
    int32_t code;
    Value value;
};

// Takes the table by reference so that its length is deduced. An array has at least one row, so
// the fallback exists.
template <typename Value, size_t count>
constexpr Value ValueOfCode(const Coded<Value> (&table)[count], int32_t code) {
    for (const Coded<Value>& row : table)
        if (row.code == code) return row.value;
    return table[0].value;
}

// A round trip may change a value or code. In kAlignments, justifyAll is written as jcDistribute,
// which is read back as distribute; jcLowKashida is read as justify, which is written as jcBoth.
template <typename Value, size_t count>
constexpr uint8_t CodeOfValue(const Coded<Value> (&table)[count], Value value) {
    for (const Coded<Value>& row : table)
        if (row.value == value) return static_cast<uint8_t>(row.code);
    return static_cast<uint8_t>(table[0].code);
}

// clang-format off
constexpr Coded<ParaAlign> kAlignments[] = {
    {jcLeft, ParaAlign::left}, {jcCenter, ParaAlign::center}, {jcRight, ParaAlign::right},
    {jcBoth, ParaAlign::justify}, {jcDistribute, ParaAlign::distribute}, {jcDistribute, ParaAlign::justifyAll},
    {jcMediumKashida, ParaAlign::justify}, {jcHighKashida, ParaAlign::justify}, {jcLowKashida, ParaAlign::justify},
    {jcThaiDistribute, ParaAlign::justify}};
// Automatic comes first although its code is 4, so that the unlisted code 2 falls back to it.
constexpr Coded<VertAlign> kFontAlignments[] = {
    {4, VertAlign::automatic}, {0, VertAlign::top}, {1, VertAlign::center}, {3, VertAlign::bottom}};
constexpr Coded<TabKind> kTabKinds[] = {
    {0, TabKind::left}, {1, TabKind::center}, {2, TabKind::right}, {3, TabKind::decimal}};
// The values are the characters themselves, with 0 for no leader. Codes 3 and 4 both give '_',
// which is written as 3.
constexpr Coded<int32_t> kTabLeaders[] = {{0, 0}, {1, '.'}, {2, '-'}, {3, '_'}, {4, '_'}, {5, u'·'}};
constexpr Coded<BreakKind> kBreakKinds[] = {
    {Sep::bkcNewPage, BreakKind::page}, {Sep::bkcContinuous, BreakKind::continuous},
    {Sep::bkcNewColumn, BreakKind::column}, {Sep::bkcEvenPage, BreakKind::evenPage},
    {Sep::bkcOddPage, BreakKind::oddPage}};
constexpr Coded<word::Orientation> kOrientations[] = {
    {Sep::dmOrientPortrait, word::Orientation::portrait}, {Sep::dmOrientLandscape, word::Orientation::landscape}};
constexpr Coded<word::BorderedPages> kBorderedPages[] = {
    {0, word::BorderedPages::all}, {1, word::BorderedPages::first}, {2, word::BorderedPages::allButFirst}};
// CSectionBreak::gridType: of lines, of lines and characters, and one that characters snap to.
constexpr Coded<int32_t> kGridTypes[] = {{0, 0}, {2, 1}, {1, 2}, {3, 3}};
// Not interchangeable with kPageAlignments: bottom is 2 here and 3 there, where 2 would be read as
// top.
constexpr Coded<TextAnchor> kCellAlignments[] = {
    {0, TextAnchor::top}, {1, TextAnchor::middle}, {2, TextAnchor::bottom}};
constexpr Coded<TextAnchor> kPageAlignments[] = {
    {0, TextAnchor::top}, {1, TextAnchor::middle}, {3, TextAnchor::bottom}};
constexpr Coded<word::TextDirection> kTextFlows[] = {
    {TableCellProps::lrtb, word::TextDirection::lrTb}, {TableCellProps::tbrl, word::TextDirection::tbRl},
    {TableCellProps::btlr, word::TextDirection::btLr}, {TableCellProps::lrtbv, word::TextDirection::lrTbV},
    {TableCellProps::tbrlv, word::TextDirection::tbRlV}};
constexpr Coded<WrapSide> kWrapSides[] = {
    {Fspa::bothSides, WrapSide::both}, {Fspa::leftSide, WrapSide::left}, {Fspa::rightSide, WrapSide::right},
    {Fspa::largestSide, WrapSide::larger}};

// Ties a modifier to the member of Chp that holds its state and to the model's effect, so that one
// loop can handle all the effects through `chp.*flag`.
struct EffectCode {
    SprmCode code;
    bool Chp::*flag;
    CharEffect effect;
};
// The three columns of a row must name the same effect, because nothing else connects them.
constexpr EffectCode kEffectCodes[] = {
    {sprmCFBold, &Chp::fBold, kBold}, {sprmCFItalic, &Chp::fItalic, kItalic},
    {sprmCFStrike, &Chp::fStrike, kStrikeThrough}, {sprmCFOutline, &Chp::fOutline, kOutline},
    {sprmCFShadow, &Chp::fShadow, kShadow}, {sprmCFEmboss, &Chp::fEmboss, kEmboss},
    {sprmCFImprint, &Chp::fImprint, kImprint}};
// clang-format on

}  // namespace kx::doc
