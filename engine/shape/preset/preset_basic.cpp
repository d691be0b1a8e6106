// Lines and connectors, polygons, rectangles with their corners cut or rounded, and whatever has no family.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr PresetShape kShapes[] = {

{"rect", R"(
path: M l t L r t r b l b Z)"},

{"roundRect", R"(
adjust adj = 16667
a = pin(0, adj, 50000); x1 = ss*a/100000; x2 = r - x1; y2 = b - x1; il = x1*29289/100000; ir = r - il
ib = b - il
text il il ir ib
handle x1 t: x adj 0 50000
path: M l x1 A x1 x1 180d 90d L x2 t A x1 x1 270d 90d L r y2 A x1 x1 0 90d L x1 b A x1 x1 90d 90d Z)"},

{"ellipse", R"(
idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
path: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z)"},

{"diamond", R"(
ir = w*3/4; ib = h*3/4
text wd4 hd4 ir ib
path: M l vc L hc t r vc hc b Z)"},

{"triangle", R"(
adjust adj = 50000
a = pin(0, adj, 100000); x1 = w*a/200000; x2 = w*a/100000; x3 = x1 + wd2
text x1 vc x3 b
handle x2 t: x adj 0 100000
path: M l b L x2 t r b Z)"},

{"rtTriangle", R"(
it = h*7/12; ir = w*7/12; ib = h*11/12
text wd12 it ir ib
path: M l b L l t r b Z)"},

{"parallelogram", R"(
adjust adj = 25000
maxAdj = 100000*w/ss; a = pin(0, adj, maxAdj); x2 = ss*a/100000; x5 = r - x2; il = wd2*a/maxAdj
q1 = 5*a/maxAdj; q2 = (1 + q1)/12; il = q2*w; it = q2*h; ir = r - il; ib = b - it
text il it ir ib
handle x2 t: x adj 0 maxAdj
path: M l b L x2 t r t x5 b Z)"},

{"trapezoid", R"(
adjust adj = 25000
maxAdj = 50000*w/ss; a = pin(0, adj, maxAdj); x2 = ss*a/100000; x3 = r - x2; il = wd3*a/maxAdj
it = hd3*a/maxAdj; ir = r - il
text il it ir b
handle x2 t: x adj 0 maxAdj
path: M l b L x2 t x3 t r b Z)"},

{"hexagon", R"(
adjust adj = 25000, vf = 115470
maxAdj = 50000*w/ss; a = pin(0, adj, maxAdj); shd2 = hd2*vf/100000; x1 = ss*a/100000; x2 = r - x1
dy1 = shd2*sin(60d); y1 = vc - dy1; y2 = vc + dy1; q1 = maxAdj*(-1)/2; q2 = a + q1; q3 = if(q2, 4, 2)
q4 = if(q2, 3, 2); q5 = if(q2, q1, 0); q6 = (a + q5)/q1; q7 = q6*q4/(-1); q8 = q3 + q7; il = w*q8/24
it = h*q8/24; ir = r - il; ib = b - it
text il it ir ib
handle x1 t: x adj 0 maxAdj
path: M l vc L x1 y1 x2 y1 r vc x2 y2 x1 y2 Z)"},

{"octagon", R"(
adjust adj = 29289
a = pin(0, adj, 50000); x1 = ss*a/100000; x2 = r - x1; y2 = b - x1; il = x1/2; ir = r - il; ib = b - il
text il il ir ib
handle x1 t: x adj 0 50000
path: M l x1 L x1 t x2 t r x1 r y2 x2 b x1 b l y2 Z)"},

{"plus", R"(
adjust adj = 25000
a = pin(0, adj, 50000); x1 = ss*a/100000; x2 = r - x1; y2 = b - x1; d = w - h; il = if(d, l, x1)
ir = if(d, r, x2); it = if(d, x1, t); ib = if(d, y2, b)
text il it ir ib
handle x1 t: x adj 0 50000
path: M l x1 L x1 x1 x1 t x2 t x2 x1 r x1 r y2 x2 y2 x2 b x1 b x1 y2 l y2 Z)"},

{"cornerTabs", R"(
d = sqrt(w*w + h*h)/20; x2 = r - d; y2 = b - d
text d d x2 y2
path: M l t L d t l d Z M l y2 L d b l b Z M x2 t L r t r d Z M r y2 L r b x2 b Z)"},

{"plaqueTabs", R"(
d = sqrt(w*w + h*h)/20; x2 = r - d; y2 = b - d
text d d x2 y2
path: M l t L d t A d d 0 90d Z M l y2 A d d 270d 90d L l b Z M r t L r d A d d 90d 90d Z M x2 b A d d 180d 90d L r b Z)"},

{"squareTabs", R"(
d = sqrt(w*w + h*h)/20; x2 = r - d; y2 = b - d
text d d x2 y2
path: M l t L d t d d l d Z M l y2 L d y2 d b l b Z M x2 t L r t r d x2 d Z M x2 y2 L r y2 r b x2 b Z)"},

{"chartPlus", R"(
path unstroked: M l t L r t r b l b Z
path unfilled: M hc t L hc b M l vc L r vc)"},

{"chartStar", R"(
path unstroked: M l t L r t r b l b Z
path unfilled: M l t L r b M l b L r t M hc t L hc b)"},

{"chartX", R"(
path unstroked: M l t L r t r b l b Z
path unfilled: M l t L r b M l b L r t)"},

{"cube", R"(
adjust adj = 25000
a = pin(0, adj, 100000); y1 = ss*a/100000; y4 = b - y1; x4 = r - y1
text l y1 x4 b
handle l y1: y adj 0 100000
path unstroked: M l y1 L x4 y1 x4 b l b Z
path darkenLess unstroked: M x4 y1 L r t r y4 x4 b Z
path lightenLess unstroked: M l y1 L y1 t r t x4 y1 Z
path unfilled: M l y1 L y1 t r t r y4 x4 b l b Z M l y1 L x4 y1 r t M x4 y1 L x4 b)"},

{"arc", R"(
adjust adj1 = 270d, adj2 = 0
stAng = pin(0, adj1, 21599999); enAng = pin(0, adj2, 21599999); sw11 = enAng - stAng; sw12 = sw11 + 360d
swAng = if(sw11, sw11, sw12); wt1 = wd2*sin(stAng); ht1 = hd2*cos(stAng); dx1 = wd2*cos(angle(ht1, wt1))
dy1 = hd2*sin(angle(ht1, wt1)); wt2 = wd2*sin(enAng); ht2 = hd2*cos(enAng)
dx2 = wd2*cos(angle(ht2, wt2)); dy2 = hd2*sin(angle(ht2, wt2)); x1 = hc + dx1; y1 = vc + dy1
x2 = hc + dx2; y2 = vc + dy2; sw0 = 360d - stAng; da1 = swAng - sw0; g1 = max(x1, x2)
ir = if(da1, r, g1); sw1 = 90d - stAng; sw2 = 450d - stAng; sw3 = if(sw1, sw1, sw2); da2 = swAng - sw3
g5 = max(y1, y2); ib = if(da2, b, g5); sw4 = 180d - stAng; sw5 = 540d - stAng; sw6 = if(sw4, sw4, sw5)
da3 = swAng - sw6; g9 = min(x1, x2); il = if(da3, l, g9); sw7 = 270d - stAng; sw8 = 630d - stAng
sw9 = if(sw7, sw7, sw8); da4 = swAng - sw9; g13 = min(y1, y2); it = if(da4, t, g13)
text il it ir ib
handle x1 y1: angle adj1 0 21599999
handle x2 y2: angle adj2 0 21599999
path unstroked: M x1 y1 A wd2 hd2 stAng swAng L hc vc Z
path unfilled: M x1 y1 A wd2 hd2 stAng swAng)"},

{"line", R"(
path: M l t L r b)"},

{"plaque", R"(
adjust adj = 16667
a = pin(0, adj, 50000); x1 = ss*a/100000; x2 = r - x1; y2 = b - x1; il = x1*70711/100000; ir = r - il
ib = b - il
text il il ir ib
handle x1 t: x adj 0 50000
path: M l x1 A x1 x1 90d -90d L x2 t A x1 x1 180d -90d L r y2 A x1 x1 270d -90d L x1 b A x1 x1 0 -90d Z)"},

{"can", R"(
adjust adj = 25000
maxAdj = 50000*h/ss; a = pin(0, adj, maxAdj); y1 = ss*a/200000; y2 = y1 + y1; y3 = b - y1
text l y2 r y3
handle hc y2: y adj 0 maxAdj
path unstroked: M l y1 A wd2 y1 180d -180d L r y3 A wd2 y1 0 180d Z
path lighten unstroked: M l y1 A wd2 y1 180d 180d wd2 y1 0 180d Z
path unfilled: M r y1 A wd2 y1 0 180d wd2 y1 180d 180d L r y3 A wd2 y1 0 180d L l y1)"},

{"donut", R"(
adjust adj = 25000
a = pin(0, adj, 50000); dr = ss*a/100000; iwd2 = wd2 - dr; ihd2 = hd2 - dr; idx = wd2*cos(45d)
idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
handle dr vc: radius adj 0 50000
path: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z M dr vc A iwd2 ihd2
  180d -90d iwd2 ihd2 90d -90d iwd2 ihd2 0 -90d iwd2 ihd2 270d -90d Z)"},

{"straightConnector1", R"(
path unfilled: M l t L r b)"},

{"bentConnector2", R"(
path unfilled: M l t L r t r b)"},

{"bentConnector3", R"(
adjust adj1 = 50000
x1 = w*adj1/100000
handle x1 vc: x adj1
path unfilled: M l t L x1 t x1 b r b)"},

{"bentConnector4", R"(
adjust adj1 = 50000, adj2 = 50000
x1 = w*adj1/100000; x2 = (x1 + r)/2; y2 = h*adj2/100000; y1 = (t + y2)/2
handle x1 y1: x adj1
handle x2 y2: y adj2
path unfilled: M l t L x1 t x1 y2 r y2 r b)"},

{"bentConnector5", R"(
adjust adj1 = 50000, adj2 = 50000, adj3 = 50000
x1 = w*adj1/100000; x3 = w*adj3/100000; x2 = (x1 + x3)/2; y2 = h*adj2/100000; y1 = (t + y2)/2
y3 = (b + y2)/2
handle x1 y1: x adj1
handle x2 y2: y adj2
handle x3 y3: x adj3
path unfilled: M l t L x1 t x1 y2 x3 y2 x3 b r b)"},

{"curvedConnector2", R"(
path unfilled: M l t C wd2 t r hd2 r b)"},

{"curvedConnector3", R"(
adjust adj1 = 50000
x2 = w*adj1/100000; x1 = (l + x2)/2; x3 = (r + x2)/2; y3 = h*3/4
handle x2 vc: x adj1
path unfilled: M l t C x1 t x2 hd4 x2 vc x2 y3 x3 b r b)"},

{"curvedConnector4", R"(
adjust adj1 = 50000, adj2 = 50000
x2 = w*adj1/100000; x1 = (l + x2)/2; x3 = (r + x2)/2; x4 = (x2 + x3)/2; x5 = (x3 + r)/2
y4 = h*adj2/100000; y1 = (t + y4)/2; y2 = (t + y1)/2; y3 = (y1 + y4)/2; y5 = (b + y4)/2
handle x2 y1: x adj1
handle x3 y4: y adj2
path unfilled: M l t C x1 t x2 y2 x2 y1 x2 y3 x4 y4 x3 y4 x5 y4 r y5 r b)"},

{"curvedConnector5", R"(
adjust adj1 = 50000, adj2 = 50000, adj3 = 50000
x3 = w*adj1/100000; x6 = w*adj3/100000; x1 = (x3 + x6)/2; x2 = (l + x3)/2; x4 = (x3 + x1)/2
x5 = (x6 + x1)/2; x7 = (x6 + r)/2; y4 = h*adj2/100000; y1 = (t + y4)/2; y2 = (t + y1)/2
y3 = (y1 + y4)/2; y5 = (b + y4)/2; y6 = (y5 + y4)/2; y7 = (y5 + b)/2
handle x3 y1: x adj1
handle x1 y4: y adj2
handle x6 y5: x adj3
path unfilled: M l t C x2 t x3 y2 x3 y1 x3 y3 x4 y4 x1 y4 x5 y4 x6 y6 x6 y5 x6 y7 x7 b r b)"},

{"pentagon", R"(
adjust hf = 105146, vf = 110557
swd2 = wd2*hf/100000; shd2 = hd2*vf/100000; svc = vc*vf/100000; dx1 = swd2*cos(18d)
dx2 = swd2*cos(306d); dy1 = shd2*sin(18d); dy2 = shd2*sin(306d); x2 = hc - dx2; x3 = hc + dx2
x1 = hc - dx1; x4 = hc + dx1; y1 = svc - dy1; y2 = svc - dy2; it = y1*dx2/dx1
text x2 it x3 y2
path: M hc t L x1 y1 x2 y2 x3 y2 x4 y1 Z)"},

{"noSmoking", R"(
adjust adj = 18750
a = pin(0, adj, 50000); dr = ss*a/100000; iwd2 = wd2 - dr; ihd2 = hd2 - dr; ang = angle(w, h)
ct = ihd2*cos(ang); st = iwd2*sin(ang); m = length(ct, st); n = iwd2*ihd2/m; drd2 = dr/2
dang = angle(n, drd2); dang2 = dang*2; swAng = -180d + dang2; t3 = angle(w, h); stAng1 = t3 - dang
stAng2 = stAng1 - 180d; ct1 = ihd2*cos(stAng1); st1 = iwd2*sin(stAng1); m1 = length(ct1, st1)
n1 = iwd2*ihd2/m1; dx1 = n1*cos(stAng1); dy1 = n1*sin(stAng1); x1 = hc + dx1; y1 = vc + dy1
x2 = hc - dx1; y2 = vc - dy1; idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx
it = vc - idy; ib = vc + idy
text il it ir ib
handle dr vc: radius adj 0 50000
path: M l vc A wd2 hd2 180d 90d wd2 hd2 270d 90d wd2 hd2 0 90d wd2 hd2 90d 90d Z M x1 y1 A iwd2 ihd2
  stAng1 swAng Z M x2 y2 A iwd2 ihd2 stAng2 swAng Z)"},

{"foldedCorner", R"(
adjust adj = 16667
a = pin(0, adj, 50000); dy2 = ss*a/100000; dy1 = dy2/5; x1 = r - dy2; x2 = x1 + dy1; y2 = b - dy2
y1 = y2 + dy1
text l t r y2
handle x1 b: x adj 0 50000
path unstroked: M l t L r t r y2 x1 b l b Z
path darkenLess unstroked: M x1 b L x2 y1 r y2 Z
path unfilled: M x1 b L x2 y1 r y2 x1 b l b l t r t r y2)"},

{"lightningBolt", R"(
x4 = w*8757/21600; x9 = w*13917/21600; y4 = h*7437/21600; y10 = h*14277/21600
text x4 y4 x9 y10
path 21600 21600: M 8458 0 L 0 3923 7564 8416 4993 9720 12197 13904 9987 14934 21600 21600 14768 12911
  16558 12016 11030 6840 12831 6120 Z)"},

{"heart", R"(
dx1 = w*49/48; dx2 = w*10/48; x1 = hc - dx1; x2 = hc - dx2; x3 = hc + dx2; x4 = hc + dx1; y1 = t - hd3
il = w/6; ir = w*5/6; ib = h*2/3
text il hd4 ir ib
path: M hc hd4 C x3 y1 x4 hd4 hc b x1 hd4 x2 y1 hc hd4 Z)"},

{"bevel", R"(
adjust adj = 12500
a = pin(0, adj, 50000); x1 = ss*a/100000; x2 = r - x1; y2 = b - x1
text x1 x1 x2 y2
handle x1 t: x adj 0 50000
path unstroked: M x1 x1 L x2 x1 x2 y2 x1 y2 Z
path lightenLess unstroked: M l t L r t x2 x1 x1 x1 Z
path darkenLess unstroked: M l b L x1 y2 x2 y2 r b Z
path lighten unstroked: M l t L x1 x1 x1 y2 l b Z
path darken unstroked: M r t L r b x2 y2 x2 x1 Z
path unfilled: M l t L r t r b l b Z M x1 x1 L x2 x1 x2 y2 x1 y2 Z M l t L x1 x1 M l b L x1 y2 M r t L
  x2 x1 M r b L x2 y2)"},

{"leftBracket", R"(
adjust adj = 8333
maxAdj = 50000*h/ss; a = pin(0, adj, maxAdj); y1 = ss*a/100000; dx1 = w*cos(45d); dy1 = y1*sin(45d)
il = r - dx1; it = y1 - dy1; ib = b + dy1 - y1
text il it r ib
handle l y1: y adj 0 maxAdj
path unstroked: M r b A w y1 90d 90d L l y1 A w y1 180d 90d Z
path unfilled: M r b A w y1 90d 90d L l y1 A w y1 180d 90d)"},

{"rightBracket", R"(
adjust adj = 8333
maxAdj = 50000*h/ss; a = pin(0, adj, maxAdj); y1 = ss*a/100000; y2 = b - y1; dx1 = w*cos(45d)
dy1 = y1*sin(45d); ir = l + dx1; it = y1 - dy1; ib = b + dy1 - y1
text l it ir ib
handle r y1: y adj 0 maxAdj
path unstroked: M l t A w y1 270d 90d L r y2 A w y1 0 90d Z
path unfilled: M l t A w y1 270d 90d L r y2 A w y1 0 90d)"},

{"leftBrace", R"(
adjust adj1 = 8333, adj2 = 50000
a2 = pin(0, adj2, 100000); q1 = 100000 - a2; q2 = min(q1, a2); q3 = q2/2; maxAdj1 = q3*h/ss
a1 = pin(0, adj1, maxAdj1); y1 = ss*a1/100000; y3 = h*a2/100000; y4 = y3 + y1; dx1 = wd2*cos(45d)
dy1 = y1*sin(45d); il = r - dx1; it = y1 - dy1; ib = b + dy1 - y1
text il it r ib
handle hc y1: y adj1 0 maxAdj1
handle l y3: y adj2 0 100000
path unstroked: M r b A wd2 y1 90d 90d L hc y4 A wd2 y1 0 -90d wd2 y1 90d -90d L hc y1 A wd2 y1 180d 90d
  Z
path unfilled: M r b A wd2 y1 90d 90d L hc y4 A wd2 y1 0 -90d wd2 y1 90d -90d L hc y1 A wd2 y1 180d 90d)"},

{"rightBrace", R"(
adjust adj1 = 8333, adj2 = 50000
a2 = pin(0, adj2, 100000); q1 = 100000 - a2; q2 = min(q1, a2); q3 = q2/2; maxAdj1 = q3*h/ss
a1 = pin(0, adj1, maxAdj1); y1 = ss*a1/100000; y3 = h*a2/100000; y2 = y3 - y1; y4 = b - y1
dx1 = wd2*cos(45d); dy1 = y1*sin(45d); ir = l + dx1; it = y1 - dy1; ib = b + dy1 - y1
text l it ir ib
handle hc y1: y adj1 0 maxAdj1
handle r y3: y adj2 0 100000
path unstroked: M l t A wd2 y1 270d 90d L hc y2 A wd2 y1 180d -90d wd2 y1 270d -90d L hc y4 A wd2 y1 0
  90d Z
path unfilled: M l t A wd2 y1 270d 90d L hc y2 A wd2 y1 180d -90d wd2 y1 270d -90d L hc y4 A wd2 y1 0
  90d)"},

{"blockArc", R"(
adjust adj1 = 180d, adj2 = 0, adj3 = 25000
stAng = pin(0, adj1, 21599999); istAng = pin(0, adj2, 21599999); a3 = pin(0, adj3, 50000)
sw11 = istAng - stAng; sw12 = sw11 + 360d; swAng = if(sw11, sw11, sw12); iswAng = -swAng
wt1 = wd2*sin(stAng); ht1 = hd2*cos(stAng); wt3 = wd2*sin(istAng); ht3 = hd2*cos(istAng)
dx1 = wd2*cos(angle(ht1, wt1)); dy1 = hd2*sin(angle(ht1, wt1)); dx3 = wd2*cos(angle(ht3, wt3))
dy3 = hd2*sin(angle(ht3, wt3)); x1 = hc + dx1; y1 = vc + dy1; x3 = hc + dx3; y3 = vc + dy3
dr = ss*a3/100000; iwd2 = wd2 - dr; ihd2 = hd2 - dr; wt2 = iwd2*sin(istAng); ht2 = ihd2*cos(istAng)
wt4 = iwd2*sin(stAng); ht4 = ihd2*cos(stAng); dx2 = iwd2*cos(angle(ht2, wt2))
dy2 = ihd2*sin(angle(ht2, wt2)); dx4 = iwd2*cos(angle(ht4, wt4)); dy4 = ihd2*sin(angle(ht4, wt4))
x2 = hc + dx2; y2 = vc + dy2; x4 = hc + dx4; y4 = vc + dy4; sw0 = 360d - stAng; da1 = swAng - sw0
g1 = max(x1, x2); g2 = max(x3, x4); g3 = max(g1, g2); ir = if(da1, r, g3); sw1 = 90d - stAng
sw2 = 450d - stAng; sw3 = if(sw1, sw1, sw2); da2 = swAng - sw3; g5 = max(y1, y2); g6 = max(y3, y4)
g7 = max(g5, g6); ib = if(da2, b, g7); sw4 = 180d - stAng; sw5 = 540d - stAng; sw6 = if(sw4, sw4, sw5)
da3 = swAng - sw6; g9 = min(x1, x2); g10 = min(x3, x4); g11 = min(g9, g10); il = if(da3, l, g11)
sw7 = 270d - stAng; sw8 = 630d - stAng; sw9 = if(sw7, sw7, sw8); da4 = swAng - sw9; g13 = min(y1, y2)
g14 = min(y3, y4); g15 = min(g13, g14); it = if(da4, t, g15)
text il it ir ib
handle x1 y1: angle adj1 0 21599999
handle x2 y2: radius adj3 0 50000, angle adj2 0 21599999
path: M x1 y1 A wd2 hd2 stAng swAng L x2 y2 A iwd2 ihd2 istAng iswAng Z)"},

{"smileyFace", R"(
adjust adj = 4653
a = pin(-4653, adj, 4653); x1 = w*4969/21699; x2 = w*6215/21600; x3 = w*13135/21600; x4 = w*16640/21600
y1 = h*7570/21600; y3 = h*16515/21600; dy2 = h*a/100000; y2 = y3 - dy2; y4 = y3 + dy2; dy3 = h*a/50000
y5 = y4 + dy3; idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy
ib = vc + idy; wR = w*1125/21600; hR = h*1125/21600
text il it ir ib
handle hc y4: y adj -4653 4653
path unstroked: M l vc A wd2 hd2 180d 360d Z
path darkenLess: M x2 y1 A wR hR 180d 360d M x3 y1 A wR hR 180d 360d
path unfilled: M x1 y2 Q hc y5 x4 y2
path unfilled: M l vc A wd2 hd2 180d 360d Z)"},

{"sun", R"(
adjust adj = 25000
a = pin(12500, adj, 46875); g0 = 50000 - a; g1 = g0*30274/32768; g2 = g0*12540/32768; g5 = 50000 - g1
g6 = 50000 - g2; g7 = g0*23170/32768; g8 = 50000 + g7; g9 = 50000 - g7; g10 = g5*3/4; g11 = g6*3/4
g12 = g10 + 3662; g13 = g11 + 3662; g14 = g11 + 12500; g15 = 100000 - g10; g16 = 100000 - g12
g17 = 100000 - g13; g18 = 100000 - g14; ox1 = w*18436/21600; oy1 = h*3163/21600; ox2 = w*3163/21600
oy2 = h*18436/21600; x8 = w*g8/100000; x9 = w*g9/100000; x10 = w*g10/100000; x12 = w*g12/100000
x13 = w*g13/100000; x14 = w*g14/100000; x15 = w*g15/100000; x16 = w*g16/100000; x17 = w*g17/100000
x18 = w*g18/100000; x19 = w*a/100000; wR = w*g0/100000; hR = h*g0/100000; y8 = h*g8/100000
y9 = h*g9/100000; y10 = h*g10/100000; y12 = h*g12/100000; y13 = h*g13/100000; y14 = h*g14/100000
y15 = h*g15/100000; y16 = h*g16/100000; y17 = h*g17/100000; y18 = h*g18/100000
text x9 y9 x8 y8
handle x19 vc: x adj 12500 46875
path: M r vc L x15 y18 x15 y14 Z M ox1 oy1 L x16 y13 x17 y12 Z M hc t L x18 y10 x14 y10 Z M ox2 oy1 L
  x13 y12 x12 y13 Z M l vc L x10 y14 x10 y18 Z M ox2 oy2 L x12 y17 x13 y16 Z M hc b L x14 y15 x18 y15 Z M
  ox1 oy2 L x17 y16 x16 y17 Z M x19 vc A wR hR 180d 360d Z)"},

{"moon", R"(
adjust adj = 50000
a = pin(0, adj, 87500); g0 = ss*a/100000; g0w = g0*w/ss; g1 = ss - g0; g2 = g0*g0/g1; g3 = ss*ss/g1
g4 = g3*2; g5 = g4 - g2; g6 = g5 - g0; g6w = g6*w/ss; g7 = g5/2; g8 = g7 - g0; dy1 = g8*hd2/ss
g12 = g0*9598/32768; g12w = g12*w/ss; g13 = ss - g12; q1 = ss*ss; q2 = g13*g13; q3 = q1 - q2
q4 = sqrt(q3); dy4 = q4*hd2/ss; g15h = vc - dy4; g16h = vc + dy4; g17w = g6w - g0w; g18w = g17w/2
dx2p = g0w + g18w - w; dx2 = dx2p*(-1); dy2 = hd2*(-1); stAng1 = angle(dx2, dy2)
enAngp1 = angle(dx2, hd2); enAng1 = enAngp1 - 360d; swAng1 = enAng1 - stAng1
text g12w g15h g0w g16h
handle g0w vc: x adj 0 87500
path: M r b A w hd2 90d 180d g18w dy1 stAng1 swAng1 Z)"},

{"bracketPair", R"(
adjust adj = 16667
a = pin(0, adj, 50000); x1 = ss*a/100000; x2 = r - x1; y2 = b - x1; il = x1*29289/100000; ir = r - il
ib = b - il
text il il ir ib
handle l x1: y adj 0 50000
path unstroked: M l x1 A x1 x1 180d 90d L x2 t A x1 x1 270d 90d L r y2 A x1 x1 0 90d L x1 b A x1 x1 90d
  90d Z
path unfilled: M x1 b A x1 x1 90d 90d L l x1 A x1 x1 180d 90d M x2 t A x1 x1 270d 90d L r y2 A x1 x1 0
  90d)"},

{"bracePair", R"(
adjust adj = 8333
a = pin(0, adj, 25000); x1 = ss*a/100000; x2 = ss*a/50000; x3 = r - x2; x4 = r - x1; y2 = vc - x1
y3 = vc + x1; y4 = b - x1; it = x1*29289/100000; il = x1 + it; ir = r - il; ib = b - it
text il il ir ib
handle l x1: y adj 0 25000
path unstroked: M x2 b A x1 x1 90d 90d L x1 y3 A x1 x1 0 -90d x1 x1 90d -90d L x1 x1 A x1 x1 180d 90d L
  x3 t A x1 x1 270d 90d L x4 y2 A x1 x1 180d -90d x1 x1 270d -90d L x4 y4 A x1 x1 0 90d Z
path unfilled: M x2 b A x1 x1 90d 90d L x1 y3 A x1 x1 0 -90d x1 x1 90d -90d L x1 x1 A x1 x1 180d 90d M
  x3 t A x1 x1 270d 90d L x4 y2 A x1 x1 180d -90d x1 x1 270d -90d L x4 y4 A x1 x1 0 90d)"},

{"snip1Rect", R"(
adjust adj = 16667
a = pin(0, adj, 50000); dx1 = ss*a/100000; x1 = r - dx1; it = dx1/2; ir = (x1 + r)/2
text l it ir b
handle x1 t: x adj 0 50000
path: M l t L x1 t r dx1 r b l b Z)"},

{"snip2SameRect", R"(
adjust adj1 = 16667, adj2 = 0
a1 = pin(0, adj1, 50000); a2 = pin(0, adj2, 50000); tx1 = ss*a1/100000; tx2 = r - tx1
bx1 = ss*a2/100000; bx2 = r - bx1; by1 = b - bx1; d = tx1 - bx1; dx = if(d, tx1, bx1); il = dx/2
ir = r - il; it = tx1/2; ib = (by1 + b)/2
text il it ir ib
handle tx2 t: x adj1 0 50000
handle bx1 b: x adj2 0 50000
path: M tx1 t L tx2 t r tx1 r by1 bx2 b bx1 b l by1 l tx1 Z)"},

{"snip2DiagRect", R"(
adjust adj1 = 0, adj2 = 16667
a1 = pin(0, adj1, 50000); a2 = pin(0, adj2, 50000); lx1 = ss*a1/100000; lx2 = r - lx1; ly1 = b - lx1
rx1 = ss*a2/100000; rx2 = r - rx1; ry1 = b - rx1; d = lx1 - rx1; dx = if(d, lx1, rx1); il = dx/2
ir = r - il; ib = b - il
text il il ir ib
handle lx1 t: x adj1 0 50000
handle rx2 t: x adj2 0 50000
path: M lx1 t L rx2 t r rx1 r ly1 lx2 b rx1 b l ry1 l lx1 Z)"},

{"snipRoundRect", R"(
adjust adj1 = 16667, adj2 = 16667
a1 = pin(0, adj1, 50000); a2 = pin(0, adj2, 50000); x1 = ss*a1/100000; dx2 = ss*a2/100000; x2 = r - dx2
il = x1*29289/100000; ir = (x2 + r)/2
text il il ir b
handle x1 t: x adj1 0 50000
handle x2 t: x adj2 0 50000
path: M x1 t L x2 t r dx2 r b l b l x1 A x1 x1 180d 90d Z)"},

{"round1Rect", R"(
adjust adj = 16667
a = pin(0, adj, 50000); dx1 = ss*a/100000; x1 = r - dx1; idx = dx1*29289/100000; ir = r - idx
text l t ir b
handle x1 t: x adj 0 50000
path: M l t L x1 t A dx1 dx1 270d 90d L r b l b Z)"},

{"round2SameRect", R"(
adjust adj1 = 16667, adj2 = 0
a1 = pin(0, adj1, 50000); a2 = pin(0, adj2, 50000); tx1 = ss*a1/100000; tx2 = r - tx1
bx1 = ss*a2/100000; by1 = b - bx1; d = tx1 - bx1; tdx = tx1*29289/100000; bdx = bx1*29289/100000
il = if(d, tdx, bdx); ir = r - il; ib = b - bdx
text il tdx ir ib
handle tx2 t: x adj1 0 50000
handle bx1 b: x adj2 0 50000
path: M tx1 t L tx2 t A tx1 tx1 270d 90d L r by1 A bx1 bx1 0 90d L bx1 b A bx1 bx1 90d 90d L l tx1 A tx1
  tx1 180d 90d Z)"},

{"round2DiagRect", R"(
adjust adj1 = 16667, adj2 = 0
a1 = pin(0, adj1, 50000); a2 = pin(0, adj2, 50000); x1 = ss*a1/100000; y1 = b - x1; a = ss*a2/100000
x2 = r - a; dx1 = x1*29289/100000; dx2 = a*29289/100000; d = dx1 - dx2; dx = if(d, dx1, dx2)
ir = r - dx; ib = b - dx
text dx dx ir ib
handle x1 t: x adj1 0 50000
handle x2 t: x adj2 0 50000
path: M x1 t L x2 t A a a 270d 90d L r y1 A x1 x1 0 90d L a b A a a 90d 90d L l x1 A x1 x1 180d 90d Z)"},

{"heptagon", R"(
adjust hf = 102572, vf = 105210
swd2 = wd2*hf/100000; shd2 = hd2*vf/100000; svc = vc*vf/100000; dx1 = swd2*97493/100000
dx2 = swd2*78183/100000; dx3 = swd2*43388/100000; dy1 = shd2*62349/100000; dy2 = shd2*22252/100000
dy3 = shd2*90097/100000; x1 = hc - dx1; x2 = hc - dx2; x3 = hc - dx3; x4 = hc + dx3; x5 = hc + dx2
x6 = hc + dx1; y1 = svc - dy1; y2 = svc + dy2; y3 = svc + dy3; ib = b - y1
text x2 y1 x5 ib
path: M x1 y2 L x2 y1 hc t x5 y1 x6 y2 x4 y3 x3 y3 Z)"},

{"decagon", R"(
adjust vf = 105146
shd2 = hd2*vf/100000; dx1 = wd2*cos(36d); dx2 = wd2*cos(72d); x1 = hc - dx1; x2 = hc - dx2
x3 = hc + dx2; x4 = hc + dx1; dy1 = shd2*sin(72d); dy2 = shd2*sin(36d); y1 = vc - dy1; y2 = vc - dy2
y3 = vc + dy2; y4 = vc + dy1
text x1 y2 x4 y3
path: M l vc L x1 y2 x2 y1 x3 y1 x4 y2 r vc x4 y3 x3 y4 x2 y4 x1 y3 Z)"},

{"dodecagon", R"(
x1 = w*2894/21600; x2 = w*7906/21600; x3 = w*13694/21600; x4 = w*18706/21600; y1 = h*2894/21600
y2 = h*7906/21600; y3 = h*13694/21600; y4 = h*18706/21600
text x1 y1 x4 y4
path: M l y2 L x1 y1 x2 t x3 t x4 y1 r y2 r y3 x4 y4 x3 b x2 b x1 y4 l y3 Z)"},

{"pie", R"(
adjust adj1 = 0, adj2 = 270d
stAng = pin(0, adj1, 21599999); enAng = pin(0, adj2, 21599999); sw1 = enAng - stAng; sw2 = sw1 + 360d
swAng = if(sw1, sw1, sw2); wt1 = wd2*sin(stAng); ht1 = hd2*cos(stAng); dx1 = wd2*cos(angle(ht1, wt1))
dy1 = hd2*sin(angle(ht1, wt1)); x1 = hc + dx1; y1 = vc + dy1; wt2 = wd2*sin(enAng); ht2 = hd2*cos(enAng)
dx2 = wd2*cos(angle(ht2, wt2)); dy2 = hd2*sin(angle(ht2, wt2)); x2 = hc + dx2; y2 = vc + dy2
idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
handle x1 y1: angle adj1 0 21599999
handle x2 y2: angle adj2 0 21599999
path: M x1 y1 A wd2 hd2 stAng swAng L hc vc Z)"},

{"chord", R"(
adjust adj1 = 45d, adj2 = 270d
stAng = pin(0, adj1, 21599999); enAng = pin(0, adj2, 21599999); sw1 = enAng - stAng; sw2 = sw1 + 360d
swAng = if(sw1, sw1, sw2); wt1 = wd2*sin(stAng); ht1 = hd2*cos(stAng); dx1 = wd2*cos(angle(ht1, wt1))
dy1 = hd2*sin(angle(ht1, wt1)); wt2 = wd2*sin(enAng); ht2 = hd2*cos(enAng)
dx2 = wd2*cos(angle(ht2, wt2)); dy2 = hd2*sin(angle(ht2, wt2)); x1 = hc + dx1; y1 = vc + dy1
x2 = hc + dx2; y2 = vc + dy2; idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx
it = vc - idy; ib = vc + idy
text il it ir ib
handle x1 y1: angle adj1 0 21599999
handle x2 y2: angle adj2 0 21599999
path: M x1 y1 A wd2 hd2 stAng swAng Z)"},

{"teardrop", R"(
adjust adj = 100000
a = pin(0, adj, 200000); r2 = sqrt(2); tw = wd2*r2; th = hd2*r2; sw = tw*a/100000; sh = th*a/100000
dx1 = sw*cos(45d); dy1 = sh*sin(45d); x1 = hc + dx1; y1 = vc - dy1; x2 = (hc + x1)/2; y2 = (vc + y1)/2
idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
handle x1 t: x adj 0 200000
path: M l vc A wd2 hd2 180d 90d Q x2 t x1 y1 r y2 r vc A wd2 hd2 0 90d wd2 hd2 90d 90d Z)"},

{"frame", R"(
adjust adj1 = 12500
a1 = pin(0, adj1, 50000); x1 = ss*a1/100000; x4 = r - x1; y4 = b - x1
text x1 x1 x4 y4
handle x1 t: x adj1 0 50000
path: M l t L r t r b l b Z M x1 x1 L x1 y4 x4 y4 x4 x1 Z)"},

{"halfFrame", R"(
adjust adj1 = 33333, adj2 = 33333
maxAdj2 = 100000*w/ss; a2 = pin(0, adj2, maxAdj2); x1 = ss*a2/100000; g1 = h*x1/w; g2 = h - g1
maxAdj1 = 100000*g2/ss; a1 = pin(0, adj1, maxAdj1); y1 = ss*a1/100000; dx2 = y1*w/h; x2 = r - dx2
dy2 = x1*h/w; y2 = b - dy2
handle l y1: y adj1 0 maxAdj1
handle x1 t: x adj2 0 maxAdj2
path: M l t L r t x2 y1 x1 y1 x1 y2 l b Z)"},

{"corner", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj1 = 100000*h/ss; maxAdj2 = 100000*w/ss; a1 = pin(0, adj1, maxAdj1); a2 = pin(0, adj2, maxAdj2)
x1 = ss*a2/100000; dy1 = ss*a1/100000; y1 = b - dy1; d = w - h; it = if(d, y1, t); ir = if(d, r, x1)
text l it ir b
handle l y1: y adj1 0 maxAdj1
handle x1 t: x adj2 0 maxAdj2
path: M l t L x1 t x1 y1 r y1 r b l b Z)"},

{"diagStripe", R"(
adjust adj = 50000
a = pin(0, adj, 100000); x2 = w*a/100000; x3 = (x2 + r)/2; y2 = h*a/100000; y3 = (y2 + b)/2
text l t x3 y3
handle l y2: y adj 0 100000
path: M l y2 L x2 t r t l b Z)"},

{"cloud", R"(
il = w*2977/21600; it = h*3262/21600; ir = w*17087/21600; ib = h*17337/21600
text il it ir ib
path 43200 43200: M 3900 14370 A 6753 9190 -11429249 7426832 5333 7267 -8646143 5396714 4365 5945
  -8748475 5983381 4857 6595 -7859164 7034504 5333 7273 -4722533 6541615 6775 9220 -2776035 7816140 5785
  7867 37501 6842000 6752 9215 1347096 6910353 7720 10543 3974558 4542661 4360 5918 -16496525 8804134 4345
  5945 -14809710 9151131 Z
path 43200 43200 unfilled: M 4693 26177 A 4345 5945 5204520 1585770 M 6928 34899 A 4360 5918 4416628
  686848 M 16478 39090 A 6752 9215 8257449 844866 M 28827 34751 A 6752 9215 387196 959901 M 34129 22954 A
  5785 7867 -4217541 4255042 M 41798 15354 A 5333 7273 1819082 1665090 M 38324 5426 A 4857 6595 -824660
  891534 M 29078 3952 A 4857 6595 -8950887 1091722 M 22141 4720 A 4365 5945 -9809656 1061181 M 14000 5192
  A 6753 9190 -4002417 739161 M 4127 15789 A 6753 9190 9459261 711490)"},

{"funnel", R"(
d = ss/20; rw2 = wd2 - d; rh2 = hd4 - d; t1 = wd2*cos(480000); t2 = hd4*sin(480000); da = angle(t1, t2)
2da = da*2; stAng1 = 180d - da; swAng1 = 180d + 2da; swAng3 = 180d - 2da; rw3 = wd2/4; rh3 = hd4/4
ct1 = hd4*cos(stAng1); st1 = wd2*sin(stAng1); m1 = length(ct1, st1); n1 = wd2*hd4/m1
dx1 = n1*cos(stAng1); dy1 = n1*sin(stAng1); x1 = hc + dx1; y1 = hd4 + dy1; ct3 = rh3*cos(da)
st3 = rw3*sin(da); m3 = length(ct3, st3); n3 = rw3*rh3/m3; dx3 = n3*cos(da); dy3 = n3*sin(da)
x3 = hc + dx3; vc3 = b - rh3; y2 = vc3 + dy3; x2 = wd2 - rw2
path: M x1 y1 A wd2 hd4 stAng1 swAng1 L x3 y2 A rw3 rh3 da swAng3 Z M x2 hd4 A rw2 rh2 180d -360d Z)"},

{"gear9", R"(
adjust adj1 = 10000, adj2 = 1763
a1 = pin(0, adj1, 20000); a2 = pin(0, adj2, 2679); th = ss*a1/100000; lFD = ss*a2/100000; th2 = th/2
l2 = lFD/2; l3 = th2 + l2; rh = hd2 - th; rw = wd2 - th; dr = rw - rh; maxr = if(dr, rh, rw)
ha = angle(maxr, l3); aA1 = 310d - ha; aD1 = 310d + ha; ta11 = rw*cos(aA1); ta12 = rh*sin(aA1)
bA1 = angle(ta11, ta12); cta1 = rh*cos(bA1); sta1 = rw*sin(bA1); ma1 = length(cta1, sta1)
na1 = rw*rh/ma1; dxa1 = na1*cos(bA1); dya1 = na1*sin(bA1); xA1 = hc + dxa1; yA1 = vc + dya1
td11 = rw*cos(aD1); td12 = rh*sin(aD1); bD1 = angle(td11, td12); ctd1 = rh*cos(bD1); std1 = rw*sin(bD1)
md1 = length(ctd1, std1); nd1 = rw*rh/md1; dxd1 = nd1*cos(bD1); dyd1 = nd1*sin(bD1); xD1 = hc + dxd1
yD1 = vc + dyd1; xAD1 = xA1 - xD1; yAD1 = yA1 - yD1; a1 = angle(yAD1, xAD1); dxF1 = lFD*sin(a1)
dyF1 = lFD*cos(a1); xF1 = xD1 + dxF1; yF1 = yD1 + dyF1; xE1 = xA1 - dxF1; yE1 = yA1 - dyF1
yC1t = th*sin(a1); xC1t = th*cos(a1); yC1 = yF1 + yC1t; xC1 = xF1 - xC1t; yB1 = yE1 + yC1t
xB1 = xE1 - xC1t; aA2 = 350d - ha; aD2 = 350d + ha; ta21 = rw*cos(aA2); ta22 = rh*sin(aA2)
bA2 = angle(ta21, ta22); cta2 = rh*cos(bA2); sta2 = rw*sin(bA2); ma2 = length(cta2, sta2)
na2 = rw*rh/ma2; dxa2 = na2*cos(bA2); dya2 = na2*sin(bA2); xA2 = hc + dxa2; yA2 = vc + dya2
td21 = rw*cos(aD2); td22 = rh*sin(aD2); bD2 = angle(td21, td22); ctd2 = rh*cos(bD2); std2 = rw*sin(bD2)
md2 = length(ctd2, std2); nd2 = rw*rh/md2; dxd2 = nd2*cos(bD2); dyd2 = nd2*sin(bD2); xD2 = hc + dxd2
yD2 = vc + dyd2; xAD2 = xA2 - xD2; yAD2 = yA2 - yD2; a2 = angle(yAD2, xAD2); dxF2 = lFD*sin(a2)
dyF2 = lFD*cos(a2); xF2 = xD2 + dxF2; yF2 = yD2 + dyF2; xE2 = xA2 - dxF2; yE2 = yA2 - dyF2
yC2t = th*sin(a2); xC2t = th*cos(a2); yC2 = yF2 + yC2t; xC2 = xF2 - xC2t; yB2 = yE2 + yC2t
xB2 = xE2 - xC2t; swAng1 = bA2 - bD1; aA3 = 30d - ha; aD3 = 30d + ha; ta31 = rw*cos(aA3)
ta32 = rh*sin(aA3); bA3 = angle(ta31, ta32); cta3 = rh*cos(bA3); sta3 = rw*sin(bA3)
ma3 = length(cta3, sta3); na3 = rw*rh/ma3; dxa3 = na3*cos(bA3); dya3 = na3*sin(bA3); xA3 = hc + dxa3
yA3 = vc + dya3; td31 = rw*cos(aD3); td32 = rh*sin(aD3); bD3 = angle(td31, td32); ctd3 = rh*cos(bD3)
std3 = rw*sin(bD3); md3 = length(ctd3, std3); nd3 = rw*rh/md3; dxd3 = nd3*cos(bD3); dyd3 = nd3*sin(bD3)
xD3 = hc + dxd3; yD3 = vc + dyd3; xAD3 = xA3 - xD3; yAD3 = yA3 - yD3; a3 = angle(yAD3, xAD3)
dxF3 = lFD*sin(a3); dyF3 = lFD*cos(a3); xF3 = xD3 + dxF3; yF3 = yD3 + dyF3; xE3 = xA3 - dxF3
yE3 = yA3 - dyF3; yC3t = th*sin(a3); xC3t = th*cos(a3); yC3 = yF3 + yC3t; xC3 = xF3 - xC3t
yB3 = yE3 + yC3t; xB3 = xE3 - xC3t; swAng2 = bA3 - bD2; aA4 = 70d - ha; aD4 = 70d + ha
ta41 = rw*cos(aA4); ta42 = rh*sin(aA4); bA4 = angle(ta41, ta42); cta4 = rh*cos(bA4); sta4 = rw*sin(bA4)
ma4 = length(cta4, sta4); na4 = rw*rh/ma4; dxa4 = na4*cos(bA4); dya4 = na4*sin(bA4); xA4 = hc + dxa4
yA4 = vc + dya4; td41 = rw*cos(aD4); td42 = rh*sin(aD4); bD4 = angle(td41, td42); ctd4 = rh*cos(bD4)
std4 = rw*sin(bD4); md4 = length(ctd4, std4); nd4 = rw*rh/md4; dxd4 = nd4*cos(bD4); dyd4 = nd4*sin(bD4)
xD4 = hc + dxd4; yD4 = vc + dyd4; xAD4 = xA4 - xD4; yAD4 = yA4 - yD4; a4 = angle(yAD4, xAD4)
dxF4 = lFD*sin(a4); dyF4 = lFD*cos(a4); xF4 = xD4 + dxF4; yF4 = yD4 + dyF4; xE4 = xA4 - dxF4
yE4 = yA4 - dyF4; yC4t = th*sin(a4); xC4t = th*cos(a4); yC4 = yF4 + yC4t; xC4 = xF4 - xC4t
yB4 = yE4 + yC4t; xB4 = xE4 - xC4t; swAng3 = bA4 - bD3; aA5 = 110d - ha; aD5 = 110d + ha
ta51 = rw*cos(aA5); ta52 = rh*sin(aA5); bA5 = angle(ta51, ta52); td51 = rw*cos(aD5); td52 = rh*sin(aD5)
bD5 = angle(td51, td52); xD5 = w - xA4; xC5 = w - xB4; xB5 = w - xC4; swAng4 = bA5 - bD4
aD6 = 150d + ha; td61 = rw*cos(aD6); td62 = rh*sin(aD6); bD6 = angle(td61, td62); xD6 = w - xA3
xC6 = w - xB3; xB6 = w - xC3; aD7 = 190d + ha; td71 = rw*cos(aD7); td72 = rh*sin(aD7)
bD7 = angle(td71, td72); xD7 = w - xA2; xC7 = w - xB2; xB7 = w - xC2; aD8 = 230d + ha
td81 = rw*cos(aD8); td82 = rh*sin(aD8); bD8 = angle(td81, td82); xA8 = w - xD1; xD8 = w - xA1
xC8 = w - xB1; xB8 = w - xC1; aA9 = 270d - ha; aD9 = 270d + ha; td91 = rw*cos(aD9); td92 = rh*sin(aD9)
bD9 = angle(td91, td92); ctd9 = rh*cos(bD9); std9 = rw*sin(bD9); md9 = length(ctd9, std9)
nd9 = rw*rh/md9; dxd9 = nd9*cos(bD9); dyd9 = nd9*sin(bD9); xD9 = hc + dxd9; yD9 = vc + dyd9
ta91 = rw*cos(aA9); ta92 = rh*sin(aA9); bA9 = angle(ta91, ta92); xA9 = hc - dxd9; xF9 = xD9 - lFD
xE9 = xA9 + lFD; yC9 = yD9 - th; swAng5 = bA9 - bD8
text xA8 yD1 xD1 yD3
handle xD9 yD9: y adj1 0 20000
handle xA9 yD9: x adj2 0 2679
path: M xA1 yA1 L xB1 yB1 xC1 yC1 xD1 yD1 A rw rh bD1 swAng1 L xB2 yB2 xC2 yC2 xD2 yD2 A rw rh bD2
  swAng2 L xB3 yB3 xC3 yC3 xD3 yD3 A rw rh bD3 swAng3 L xB4 yB4 xC4 yC4 xD4 yD4 A rw rh bD4 swAng4 L xB5
  yC4 xC5 yB4 xD5 yA4 A rw rh bD5 swAng3 L xB6 yC3 xC6 yB3 xD6 yA3 A rw rh bD6 swAng2 L xB7 yC2 xC7 yB2
  xD7 yA2 A rw rh bD7 swAng1 L xB8 yC1 xC8 yB1 xD8 yA1 A rw rh bD8 swAng5 L xE9 yC9 xF9 yC9 xD9 yD9 A rw
  rh bD9 swAng5 Z)"},

{"gear6", R"(
adjust adj1 = 15000, adj2 = 3526
a1 = pin(0, adj1, 20000); a2 = pin(0, adj2, 5358); th = ss*a1/100000; lFD = ss*a2/100000; th2 = th/2
l2 = lFD/2; l3 = th2 + l2; rh = hd2 - th; rw = wd2 - th; dr = rw - rh; maxr = if(dr, rh, rw)
ha = angle(maxr, l3); aA1 = 330d - ha; aD1 = 330d + ha; ta11 = rw*cos(aA1); ta12 = rh*sin(aA1)
bA1 = angle(ta11, ta12); cta1 = rh*cos(bA1); sta1 = rw*sin(bA1); ma1 = length(cta1, sta1)
na1 = rw*rh/ma1; dxa1 = na1*cos(bA1); dya1 = na1*sin(bA1); xA1 = hc + dxa1; yA1 = vc + dya1
td11 = rw*cos(aD1); td12 = rh*sin(aD1); bD1 = angle(td11, td12); ctd1 = rh*cos(bD1); std1 = rw*sin(bD1)
md1 = length(ctd1, std1); nd1 = rw*rh/md1; dxd1 = nd1*cos(bD1); dyd1 = nd1*sin(bD1); xD1 = hc + dxd1
yD1 = vc + dyd1; xAD1 = xA1 - xD1; yAD1 = yA1 - yD1; a1 = angle(yAD1, xAD1); dxF1 = lFD*sin(a1)
dyF1 = lFD*cos(a1); xF1 = xD1 + dxF1; yF1 = yD1 + dyF1; xE1 = xA1 - dxF1; yE1 = yA1 - dyF1
yC1t = th*sin(a1); xC1t = th*cos(a1); yC1 = yF1 + yC1t; xC1 = xF1 - xC1t; yB1 = yE1 + yC1t
xB1 = xE1 - xC1t; aD6 = 270d + ha; td61 = rw*cos(aD6); td62 = rh*sin(aD6); bD6 = angle(td61, td62)
ctd6 = rh*cos(bD6); std6 = rw*sin(bD6); md6 = length(ctd6, std6); nd6 = rw*rh/md6; dxd6 = nd6*cos(bD6)
dyd6 = nd6*sin(bD6); xD6 = hc + dxd6; yD6 = vc + dyd6; xA6 = hc - dxd6; xF6 = xD6 - lFD; xE6 = xA6 + lFD
yC6 = yD6 - th; swAng1 = bA1 - bD6; aA2 = 30d - ha; aD2 = 30d + ha; ta21 = rw*cos(aA2)
ta22 = rh*sin(aA2); bA2 = angle(ta21, ta22); yA2 = h - yD1; td21 = rw*cos(aD2); td22 = rh*sin(aD2)
bD2 = angle(td21, td22); yD2 = h - yA1; yC2 = h - yB1; yB2 = h - yC1; swAng2 = bA2 - bD1; aD3 = 90d + ha
td31 = rw*cos(aD3); td32 = rh*sin(aD3); bD3 = angle(td31, td32); yD3 = h - yD6; yB3 = h - yC6
aD4 = 150d + ha; td41 = rw*cos(aD4); td42 = rh*sin(aD4); bD4 = angle(td41, td42); xD4 = w - xD1
xC4 = w - xC1; xB4 = w - xB1; aD5 = 210d + ha; td51 = rw*cos(aD5); td52 = rh*sin(aD5)
bD5 = angle(td51, td52); xD5 = w - xA1; xC5 = w - xB1; xB5 = w - xC1
text xD5 yA1 xA1 yD2
handle xD6 yD6: y adj1 0 20000
handle xA6 yD6: x adj2 0 5358
path: M xA1 yA1 L xB1 yB1 xC1 yC1 xD1 yD1 A rw rh bD1 swAng2 L xC1 yB2 xB1 yC2 xA1 yD2 A rw rh bD2
  swAng1 L xF6 yB3 xE6 yB3 xA6 yD3 A rw rh bD3 swAng1 L xB4 yC2 xC4 yB2 xD4 yA2 A rw rh bD4 swAng2 L xB5
  yC1 xC5 yB1 xD5 yA1 A rw rh bD5 swAng1 L xE6 yC6 xF6 yC6 xD6 yD6 A rw rh bD6 swAng1 Z)"},

{"pieWedge", R"(
g1 = w*cos(225d); g2 = h*sin(225d); x1 = r + g1; y1 = b + g2
text x1 y1 r b
path: M l b A w h 180d 90d L r b Z)"},

{"nonIsoscelesTrapezoid", R"(
adjust adj1 = 25000, adj2 = 25000
maxAdj = 50000*w/ss; a1 = pin(0, adj1, maxAdj); a2 = pin(0, adj2, maxAdj); x2 = ss*a1/100000
dx3 = ss*a2/100000; x3 = r - dx3; il = wd3*a1/maxAdj; adjm = max(a1, a2); it = hd3*adjm/maxAdj
irt = wd3*a2/maxAdj; ir = r - irt
text il it ir b
handle x2 t: x adj1 0 maxAdj
handle x3 t: x adj2 0 maxAdj
path: M l b L x2 t x3 t r b Z)"},

};
// clang-format on

}  // namespace

// The span takes its length from the array, so a shape added to kShapes is exposed here with no
// count to update. It owns nothing: it views an array with static storage duration, so the view
// stays valid for the whole run. Both are constant-initialized, which lets static initializers in
// other translation units read the table. A namespace-scope const has internal linkage unless an
// earlier declaration says extern, so other files can link to this name only through such a
// declaration. Formula order matters within an entry: gear6 and gear9 assign a1 twice, first the
// clamped adjustment that th uses, later an angle.
const std::span<const PresetShape> kBasicPresets(kShapes);

}  // namespace kx
