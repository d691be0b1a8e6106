// The buttons of presentations.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr PresetShape kShapes[] = {

{"actionButtonBlank", R"(
path: M l t L r t r b l b Z)"},

{"actionButtonHome", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; g11 = hc - dx2; g12 = hc + dx2; g13 = ss*3/4; g14 = g13/16
g15 = g13/8; g16 = g13*3/16; g17 = g13*5/16; g18 = g13*7/16; g19 = g13*9/16; g20 = g13*11/16
g21 = g13*3/4; g22 = g13*13/16; g23 = g13*7/8; g24 = g9 + g14; g25 = g9 + g16; g26 = g9 + g17
g27 = g9 + g21; g28 = g11 + g15; g29 = g11 + g18; g30 = g11 + g19; g31 = g11 + g20; g32 = g11 + g22
g33 = g11 + g23
path unstroked: M l t L r t r b l b Z M hc g9 L g11 vc g28 vc g28 g10 g33 g10 g33 vc g12 vc g32 g26 g32
  g24 g31 g24 g31 g25 Z
path darkenLess unstroked: M g32 g26 L g32 g24 g31 g24 g31 g25 Z M g28 vc L g28 g10 g29 g10 g29 g27 g30
  g27 g30 g10 g33 g10 g33 vc Z
path darken unstroked: M hc g9 L g11 vc g12 vc Z M g29 g27 L g30 g27 g30 g10 g29 g10 Z
path unfilled: M hc g9 L g31 g25 g31 g24 g32 g24 g32 g26 g12 vc g33 vc g33 g10 g28 g10 g28 vc g11 vc Z M
  g31 g25 L g32 g26 M g33 vc L g28 vc M g29 g10 L g29 g27 g30 g27 g30 g10
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonHelp", R"(
dx2 = ss*3/8; g9 = vc - dx2; g11 = hc - dx2; g13 = ss*3/4; g14 = g13/7; g15 = g13*3/14; g16 = g13*2/7
g19 = g13*3/7; g20 = g13*4/7; g21 = g13*17/28; g23 = g13*21/28; g24 = g13*11/14; g27 = g9 + g16
g29 = g9 + g21; g30 = g9 + g23; g31 = g9 + g24; g33 = g11 + g15; g36 = g11 + g19; g37 = g11 + g20
g41 = g13/14; g42 = g13*3/28
path unstroked: M l t L r t r b l b Z M g33 g27 A g16 g16 180d 180d g14 g15 0 90d g41 g42 270d -90d L
  g37 g30 g36 g30 g36 g29 A g14 g15 180d 90d g41 g42 90d -90d g14 g14 0 -180d Z M hc g31 A g42 g42 270d
  360d Z
path darken unstroked: M g33 g27 A g16 g16 180d 180d g14 g15 0 90d g41 g42 270d -90d L g37 g30 g36 g30
  g36 g29 A g14 g15 180d 90d g41 g42 90d -90d g14 g14 0 -180d Z M hc g31 A g42 g42 270d 360d Z
path unfilled: M g33 g27 A g16 g16 180d 180d g14 g15 0 90d g41 g42 270d -90d L g37 g30 g36 g30 g36 g29 A
  g14 g15 180d 90d g41 g42 90d -90d g14 g14 0 -180d Z M hc g31 A g42 g42 270d 360d Z
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonInformation", R"(
dx2 = ss*3/8; g9 = vc - dx2; g11 = hc - dx2; g13 = ss*3/4; g14 = g13/32; g17 = g13*5/16; g18 = g13*3/8
g19 = g13*13/32; g20 = g13*19/32; g22 = g13*11/16; g23 = g13*13/16; g24 = g13*7/8; g25 = g9 + g14
g28 = g9 + g17; g29 = g9 + g18; g30 = g9 + g23; g31 = g9 + g24; g32 = g11 + g17; g34 = g11 + g19
g35 = g11 + g20; g37 = g11 + g22; g38 = g13*3/32
path unstroked: M l t L r t r b l b Z M hc g9 A dx2 dx2 270d 360d Z
path darken unstroked: M hc g9 A dx2 dx2 270d 360d Z M hc g25 A g38 g38 270d 360d M g32 g28 L g32 g29
  g34 g29 g34 g30 g32 g30 g32 g31 g37 g31 g37 g30 g35 g30 g35 g28 Z
path lighten unstroked: M hc g25 A g38 g38 270d 360d M g32 g28 L g35 g28 g35 g30 g37 g30 g37 g31 g32 g31
  g32 g30 g34 g30 g34 g29 g32 g29 Z
path unfilled: M hc g9 A dx2 dx2 270d 360d Z M hc g25 A g38 g38 270d 360d M g32 g28 L g35 g28 g35 g30
  g37 g30 g37 g31 g32 g31 g32 g30 g34 g30 g34 g29 g32 g29 Z
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonForwardNext", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; g11 = hc - dx2; g12 = hc + dx2
path unstroked: M l t L r t r b l b Z M g12 vc L g11 g9 g11 g10 Z
path darken unstroked: M g12 vc L g11 g9 g11 g10 Z
path unfilled: M g12 vc L g11 g10 g11 g9 Z
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonBackPrevious", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; g11 = hc - dx2; g12 = hc + dx2
path unstroked: M l t L r t r b l b Z M g11 vc L g12 g9 g12 g10 Z
path darken unstroked: M g11 vc L g12 g9 g12 g10 Z
path unfilled: M g11 vc L g12 g9 g12 g10 Z
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonEnd", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; g11 = hc - dx2; g12 = hc + dx2; g13 = ss*3/4; g14 = g13*3/4
g15 = g13*7/8; g16 = g11 + g14; g17 = g11 + g15
path unstroked: M l t L r t r b l b Z M g16 vc L g11 g9 g11 g10 Z M g17 g9 L g12 g9 g12 g10 g17 g10 Z
path darken unstroked: M g16 vc L g11 g9 g11 g10 Z M g17 g9 L g12 g9 g12 g10 g17 g10 Z
path unfilled: M g16 vc L g11 g10 g11 g9 Z M g17 g9 L g12 g9 g12 g10 g17 g10 Z
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonBeginning", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; g11 = hc - dx2; g12 = hc + dx2; g13 = ss*3/4; g14 = g13/8
g15 = g13/4; g16 = g11 + g14; g17 = g11 + g15
path unstroked: M l t L r t r b l b Z M g17 vc L g12 g9 g12 g10 Z M g16 g9 L g11 g9 g11 g10 g16 g10 Z
path darken unstroked: M g17 vc L g12 g9 g12 g10 Z M g16 g9 L g11 g9 g11 g10 g16 g10 Z
path unfilled: M g17 vc L g12 g9 g12 g10 Z M g16 g9 L g16 g10 g11 g10 g11 g9 Z
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonReturn", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; g11 = hc - dx2; g12 = hc + dx2; g13 = ss*3/4; g14 = g13*7/8
g15 = g13*3/4; g16 = g13*5/8; g17 = g13*3/8; g18 = g13/4; g19 = g9 + g15; g20 = g9 + g16; g21 = g9 + g18
g22 = g11 + g14; g23 = g11 + g15; g24 = g11 + g16; g25 = g11 + g17; g26 = g11 + g18; g27 = g13/8
path unstroked: M l t L r t r b l b Z M g12 g21 L g23 g9 hc g21 g24 g21 g24 g20 A g27 g27 0 90d L g25
  g19 A g27 g27 90d 90d L g26 g21 g11 g21 g11 g20 A g17 g17 180d -90d L hc g10 A g17 g17 90d -90d L g22
  g21 Z
path darken unstroked: M g12 g21 L g23 g9 hc g21 g24 g21 g24 g20 A g27 g27 0 90d L g25 g19 A g27 g27 90d
  90d L g26 g21 g11 g21 g11 g20 A g17 g17 180d -90d L hc g10 A g17 g17 90d -90d L g22 g21 Z
path unfilled: M g12 g21 L g22 g21 g22 g20 A g17 g17 0 90d L g25 g10 A g17 g17 90d 90d L g11 g21 g26 g21
  g26 g20 A g27 g27 180d -90d L hc g19 A g27 g27 90d -90d L g24 g21 hc g21 g23 g9 Z
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonDocument", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; dx1 = ss*9/32; g11 = hc - dx1; g12 = hc + dx1
g13 = ss*3/16; g14 = g12 - g13; g15 = g9 + g13
path unstroked: M l t L r t r b l b Z M g11 g9 L g14 g9 g12 g15 g12 g10 g11 g10 Z
path darkenLess unstroked: M g11 g9 L g14 g9 g14 g15 g12 g15 g12 g10 g11 g10 Z
path darken unstroked: M g14 g9 L g14 g15 g12 g15 Z
path unfilled: M g11 g9 L g14 g9 g12 g15 g12 g10 g11 g10 Z M g12 g15 L g14 g15 g14 g9
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonSound", R"(
dx2 = ss*3/8; g9 = vc - dx2; g10 = vc + dx2; g11 = hc - dx2; g12 = hc + dx2; g13 = ss*3/4; g14 = g13/8
g15 = g13*5/16; g16 = g13*5/8; g17 = g13*11/16; g18 = g13*3/4; g19 = g13*7/8; g20 = g9 + g14
g21 = g9 + g15; g22 = g9 + g17; g23 = g9 + g19; g24 = g11 + g15; g25 = g11 + g16; g26 = g11 + g18
path unstroked: M l t L r t r b l b Z M g11 g21 L g11 g22 g24 g22 g25 g10 g25 g9 g24 g21 Z
path darken unstroked: M g11 g21 L g11 g22 g24 g22 g25 g10 g25 g9 g24 g21 Z
path unfilled: M g11 g21 L g24 g21 g25 g9 g25 g10 g24 g22 g11 g22 Z M g26 g21 L g12 g20 M g26 vc L g12
  vc M g26 g22 L g12 g23
path unfilled: M l t L r t r b l b Z)"},

{"actionButtonMovie", R"(
dx2 = ss*3/8; g9 = vc - dx2; g11 = hc - dx2; g12 = hc + dx2; g13 = ss*3/4; g14 = g13*1455/21600
g15 = g13*1905/21600; g16 = g13*2325/21600; g17 = g13*16155/21600; g18 = g13*17010/21600
g19 = g13*19335/21600; g20 = g13*19725/21600; g21 = g13*20595/21600; g22 = g13*5280/21600
g23 = g13*5730/21600; g24 = g13*6630/21600; g25 = g13*7492/21600; g26 = g13*9067/21600
g27 = g13*9555/21600; g28 = g13*13342/21600; g29 = g13*14580/21600; g30 = g13*15592/21600
g31 = g11 + g14; g32 = g11 + g15; g33 = g11 + g16; g34 = g11 + g17; g35 = g11 + g18; g36 = g11 + g19
g37 = g11 + g20; g38 = g11 + g21; g39 = g9 + g22; g40 = g9 + g23; g41 = g9 + g24; g42 = g9 + g25
g43 = g9 + g26; g44 = g9 + g27; g45 = g9 + g28; g46 = g9 + g29; g47 = g9 + g30
path unstroked: M l t L r t r b l b Z M g11 g39 L g11 g44 g31 g44 g32 g43 g33 g43 g33 g47 g35 g47 g35
  g45 g36 g45 g38 g46 g12 g46 g12 g41 g38 g41 g37 g42 g35 g42 g35 g41 g34 g40 g32 g40 g31 g39 Z
path darken unstroked: M g11 g39 L g11 g44 g31 g44 g32 g43 g33 g43 g33 g47 g35 g47 g35 g45 g36 g45 g38
  g46 g12 g46 g12 g41 g38 g41 g37 g42 g35 g42 g35 g41 g34 g40 g32 g40 g31 g39 Z
path unfilled: M g11 g39 L g31 g39 g32 g40 g34 g40 g35 g41 g35 g42 g37 g42 g38 g41 g12 g41 g12 g46 g38
  g46 g36 g45 g35 g45 g35 g47 g33 g47 g33 g43 g32 g43 g31 g44 g11 g44 Z
path unfilled: M l t L r t r b l b Z)"},

};
// clang-format on

}  // namespace

// The span is how NotationOf reaches the table, which is local to this file; it searches by exact
// name. Except for the blank one, each drawing starts with the box and the figure in one unstroked
// path, goes on with the shaded parts, and strokes the figure and then the box last, so that no
// fill covers the lines. The figure lies around the centre in a square of three quarters of the
// shorter side: for a side of 200, dx2 is 75 and g13 is 150. No drawing has an adjust line, which
// is why RaisedButton can pass no values.
const std::span<const PresetShape> kButtonPresets(kShapes);

}  // namespace kx
