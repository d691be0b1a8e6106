/*
 * Translates the words for the position of a drawing, paragraph or table into the base and
 * alignment of an AxisPlacement, by two tables that both axes share.
 */
#include "engine/ooxml/frames/placement_words.h"

#include "engine/common/xml/xml_values.h"

namespace kx::word {

namespace {

using Base = AxisPlacement::Base;
using Alignment = AxisPlacement::Alignment;

// Inside and outside are those of an odd page.
// clang-format off
constexpr Named<Base> kBases[] = {
    {"margin", Base::margin}, {"page", Base::page},
    {"text", Base::text}, {"column", Base::text}, {"paragraph", Base::text},
    {"character", Base::character}, {"char", Base::character}, {"line", Base::character},
    {"leftMargin", Base::startArea}, {"topMargin", Base::startArea}, {"insideMargin", Base::startArea},
    {"left-margin-area", Base::startArea}, {"top-margin-area", Base::startArea},
    {"inner-margin-area", Base::startArea},
    {"rightMargin", Base::endArea}, {"bottomMargin", Base::endArea}, {"outsideMargin", Base::endArea},
    {"right-margin-area", Base::endArea}, {"bottom-margin-area", Base::endArea},
    {"outer-margin-area", Base::endArea}};
// The axis is not known here: "bottom" gives end for a horizontal axis as well, so the caller has
// to pass a word to the axis it belongs to.
constexpr Named<Alignment> kAlignments[] = {
    {"left", Alignment::start}, {"top", Alignment::start}, {"inside", Alignment::start},
    {"center", Alignment::center},
    {"right", Alignment::end}, {"bottom", Alignment::end}, {"outside", Alignment::end}};
// clang-format on

}  // namespace

// A name that is not in the table leaves the base as it was, so a default set before this call
// survives.
void SetPlacementBase(AxisPlacement& axis, std::string_view name) {
    SetIfGiven(axis.base, ValueOfName(kBases, name));
}

void SetPlacementAlignment(AxisPlacement& axis, std::string_view name) {
    SetIfGiven(axis.alignment, ValueOfName(kAlignments, name));
}

}  // namespace kx::word
