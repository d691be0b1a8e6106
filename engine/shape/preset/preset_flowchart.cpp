// The signs of flow charts.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr PresetShape kShapes[] = {

{"flowChartProcess", R"(
path 1 1: M 0 0 L 1 0 1 1 0 1 Z)"},

{"flowChartDecision", R"(
ir = w*3/4; ib = h*3/4
text wd4 hd4 ir ib
path 2 2: M 0 1 L 1 0 2 1 1 2 Z)"},

{"flowChartInputOutput", R"(
x5 = w*4/5
text wd5 t x5 b
path 21600 21600: M 4230 0 L 21600 0 17370 21600 0 21600 Z)"},

{"flowChartPredefinedProcess", R"(
x2 = w*7/8
text wd8 t x2 b
path 1 1 unstroked: M 0 0 L 1 0 1 1 0 1 Z
path 8 8 unfilled: M 1 0 L 1 8 M 7 0 L 7 8
path 1 1 unfilled: M 0 0 L 1 0 1 1 0 1 Z)"},

{"flowChartInternalStorage", R"(
text wd8 hd8 r b
path 1 1 unstroked: M 0 0 L 1 0 1 1 0 1 Z
path 8 8 unfilled: M 1 0 L 1 8 M 0 1 L 8 1
path 1 1 unfilled: M 0 0 L 1 0 1 1 0 1 Z)"},

{"flowChartDocument", R"(
y1 = h*17322/21600
text l t r y1
path 21600 21600: M 0 0 L 21600 0 21600 17322 C 10800 17322 10800 23922 0 20172 Z)"},

{"flowChartMultidocument", R"(
y2 = h*3675/21600; y8 = h*20782/21600; x5 = w*18595/21600
text l y2 x5 y8
path 21600 21600 unstroked: M 0 20782 C 9298 23542 9298 18022 18595 18022 L 18595 3675 0 3675 Z M 1532
  3675 L 1532 1815 20000 1815 20000 16252 C 19298 16252 18595 16352 18595 16352 L 18595 3675 Z M 2972 1815
  L 2972 0 21600 0 21600 14392 C 20800 14392 20000 14467 20000 14467 L 20000 1815 Z
path 21600 21600 unfilled: M 0 3675 L 18595 3675 18595 18022 C 9298 18022 9298 23542 0 20782 Z M 1532
  3675 L 1532 1815 20000 1815 20000 16252 C 19298 16252 18595 16352 18595 16352 M 2972 1815 L 2972 0 21600
  0 21600 14392 C 20800 14392 20000 14467 20000 14467
path 21600 21600 unfilled unstroked: M 0 20782 C 9298 23542 9298 18022 18595 18022 L 18595 16352 C 18595
  16352 19298 16252 20000 16252 L 20000 14467 C 20000 14467 20800 14392 21600 14392 L 21600 0 2972 0 2972
  1815 1532 1815 1532 3675 0 3675 Z)"},

{"flowChartTerminator", R"(
il = w*1018/21600; ir = w*20582/21600; it = h*3163/21600; ib = h*18437/21600
text il it ir ib
path 21600 21600: M 3475 0 L 18125 0 A 3475 10800 270d 180d L 3475 21600 A 3475 10800 90d 180d Z)"},

{"flowChartPreparation", R"(
x2 = w*4/5
text wd5 t x2 b
path 21600 21600: M 4350 0 L 17250 0 21600 10800 17250 21600 4350 21600 0 10800 Z)"},

{"flowChartManualInput", R"(
text l hd5 r b
path 21600 21600: M 0 4300 L 21600 0 21600 21600 0 21600 Z)"},

{"flowChartManualOperation", R"(
x3 = w*4/5
text wd5 t x3 b
path 21600 21600: M 0 0 L 21600 0 17250 21600 4350 21600 Z)"},

{"flowChartConnector", R"(
idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
path: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z)"},

{"flowChartPunchedCard", R"(
text l hd5 r b
path 21600 21600: M 4300 0 L 21600 0 21600 21600 0 21600 0 4300 Z)"},

{"flowChartPunchedTape", R"(
ib = h*4/5
text l hd5 r ib
path 20 20: M 0 2 A 5 2 180d -180d 5 2 180d 180d L 20 18 A 5 2 0 -180d 5 2 0 180d Z)"},

{"flowChartSummingJunction", R"(
idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
path unstroked: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z
path unfilled: M il it L ir ib M ir it L il ib
path unfilled: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z)"},

{"flowChartOr", R"(
idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
path unstroked: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z
path unfilled: M hc t L hc b M l vc L r vc
path unfilled: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z)"},

{"flowChartCollate", R"(
ir = w*3/4; ib = h*3/4
text wd4 hd4 ir ib
path 2 2: M 0 0 L 2 0 1 1 2 2 0 2 1 1 Z)"},

{"flowChartSort", R"(
ir = w*3/4; ib = h*3/4
text wd4 hd4 ir ib
path 2 2 unstroked: M 0 1 L 1 0 2 1 1 2 Z
path 2 2 unfilled: M 0 1 L 2 1
path 2 2 unfilled: M 0 1 L 1 0 2 1 1 2 Z)"},

{"flowChartExtract", R"(
x2 = w*3/4
text wd4 vc x2 b
path 2 2: M 0 2 L 1 0 2 2 Z)"},

{"flowChartMerge", R"(
x2 = w*3/4
text wd4 t x2 vc
path 2 2: M 0 0 L 2 0 1 2 Z)"},

{"flowChartOfflineStorage", R"(
x4 = w*3/4
text wd4 t x4 vc
path 2 2 unstroked: M 0 0 L 2 0 1 2 Z
path 5 5 unfilled: M 2 4 L 3 4
path 2 2 unfilled: M 0 0 L 2 0 1 2 Z)"},

{"flowChartOnlineStorage", R"(
x2 = w*5/6
text wd6 t x2 b
path 6 6: M 1 0 L 6 0 A 1 3 270d -180d L 1 6 A 1 3 90d 180d Z)"},

{"flowChartMagneticTape", R"(
idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
ang1 = angle(w, h)
text il it ir ib
path: M hc b A wd2 hd2 90d 90d wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 ang1 L r ib r b Z)"},

{"flowChartMagneticDisk", R"(
y3 = h*5/6
text l hd3 r y3
path 6 6 unstroked: M 0 1 A 3 1 180d 180d L 6 5 A 3 1 0 180d Z
path 6 6 unfilled: M 6 1 A 3 1 0 180d
path 6 6 unfilled: M 0 1 A 3 1 180d 180d L 6 5 A 3 1 0 180d Z)"},

{"flowChartMagneticDrum", R"(
x2 = w*2/3
text wd6 t x2 b
path 6 6 unstroked: M 1 0 L 5 0 A 1 3 270d 180d L 1 6 A 1 3 90d 180d Z
path 6 6 unfilled: M 5 6 A 1 3 90d 180d
path 6 6 unfilled: M 1 0 L 5 0 A 1 3 270d 180d L 1 6 A 1 3 90d 180d Z)"},

{"flowChartDisplay", R"(
x2 = w*5/6
text wd6 t x2 b
path 6 6: M 0 3 L 1 0 5 0 A 1 3 270d 180d L 1 6 Z)"},

{"flowChartDelay", R"(
idx = wd2*cos(45d); idy = hd2*sin(45d); ir = hc + idx; it = vc - idy; ib = vc + idy
text l it ir ib
path: M l t L hc t A wd2 hd2 270d 180d L l b Z)"},

{"flowChartAlternateProcess", R"(
x2 = r - ssd6; y2 = b - ssd6; il = ssd6*29289/100000; ir = r - il; ib = b - il
text il il ir ib
path: M l ssd6 A ssd6 ssd6 180d 90d L x2 t A ssd6 ssd6 270d 90d L r y2 A ssd6 ssd6 0 90d L ssd6 b A ssd6
  ssd6 90d 90d Z)"},

{"flowChartOffpageConnector", R"(
y1 = h*4/5
text l t r y1
path 21600 21600: M 0 0 L 21600 0 21600 17150 10800 21600 0 17150 Z)"},

};
// clang-format on

}  // namespace

// Views kShapes without owning it; the array has static storage, so the view stays valid for the
// whole program, and its length follows the table. None of these entries has adjust values, so the
// outline depends on the size alone. Where inner lines are drawn, the unstroked fill comes first
// and the unfilled lines follow, since a later fill would cover them. Text boxes are derived from
// the outline: flowChartConnector with w = 2000 gives idx = 1000*cos(45d) = 707, so il = 293 and
// ir = 1707, the corners of the rectangle inscribed in the ellipse.
const std::span<const PresetShape> kFlowchartPresets(kShapes);

}  // namespace kx
