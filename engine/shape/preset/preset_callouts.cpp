// Callouts: text with a pointer.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr PresetShape kShapes[] = {

{"callout1", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 112500, adj4 = -38333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
path unstroked: M l t L r t r b l b Z
path unfilled: M x1 y1 L x2 y2)"},

{"callout2", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 112500, adj6 = -46667
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
path unstroked: M l t L r t r b l b Z
path unfilled: M x1 y1 L x2 y2 x3 y3)"},

{"callout3", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 100000, adj6 = -16667, adj7 = 112963, adj8 = -8333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000; y4 = h*adj7/100000; x4 = w*adj8/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
handle x4 y4: x adj8, y adj7
path unstroked: M l t L r t r b l b Z
path unfilled: M x1 y1 L x2 y2 x3 y3 x4 y4)"},

{"accentCallout1", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 112500, adj4 = -38333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
path unstroked: M l t L r t r b l b Z
path unfilled: M x1 t Z L x1 b
path unfilled: M x1 y1 L x2 y2)"},

{"accentCallout2", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 112500, adj6 = -46667
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
path unstroked: M l t L r t r b l b Z
path unfilled: M x1 t Z L x1 b
path unfilled: M x1 y1 L x2 y2 x3 y3)"},

{"accentCallout3", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 100000, adj6 = -16667, adj7 = 112963, adj8 = -8333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000; y4 = h*adj7/100000; x4 = w*adj8/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
handle x4 y4: x adj8, y adj7
path unstroked: M l t L r t r b l b Z
path unfilled: M x1 t Z L x1 b
path unfilled: M x1 y1 L x2 y2 x3 y3 x4 y4)"},

{"borderCallout1", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 112500, adj4 = -38333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
path: M l t L r t r b l b Z
path unfilled: M x1 y1 L x2 y2)"},

{"borderCallout2", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 112500, adj6 = -46667
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
path: M l t L r t r b l b Z
path unfilled: M x1 y1 L x2 y2 x3 y3)"},

{"borderCallout3", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 100000, adj6 = -16667, adj7 = 112963, adj8 = -8333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000; y4 = h*adj7/100000; x4 = w*adj8/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
handle x4 y4: x adj8, y adj7
path: M l t L r t r b l b Z
path unfilled: M x1 y1 L x2 y2 x3 y3 x4 y4)"},

{"accentBorderCallout1", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 112500, adj4 = -38333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
path: M l t L r t r b l b Z
path unfilled: M x1 t Z L x1 b
path unfilled: M x1 y1 L x2 y2)"},

{"accentBorderCallout2", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 112500, adj6 = -46667
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
path: M l t L r t r b l b Z
path unfilled: M x1 t Z L x1 b
path unfilled: M x1 y1 L x2 y2 x3 y3)"},

{"accentBorderCallout3", R"(
adjust adj1 = 18750, adj2 = -8333, adj3 = 18750, adj4 = -16667, adj5 = 100000, adj6 = -16667, adj7 = 112963, adj8 = -8333
y1 = h*adj1/100000; x1 = w*adj2/100000; y2 = h*adj3/100000; x2 = w*adj4/100000; y3 = h*adj5/100000
x3 = w*adj6/100000; y4 = h*adj7/100000; x4 = w*adj8/100000
handle x1 y1: x adj2, y adj1
handle x2 y2: x adj4, y adj3
handle x3 y3: x adj6, y adj5
handle x4 y4: x adj8, y adj7
path: M l t L r t r b l b Z
path unfilled: M x1 t Z L x1 b
path unfilled: M x1 y1 L x2 y2 x3 y3 x4 y4)"},

{"wedgeRectCallout", R"(
adjust adj1 = -20833, adj2 = 62500
dxPos = w*adj1/100000; dyPos = h*adj2/100000; xPos = hc + dxPos; yPos = vc + dyPos; dq = dxPos*h/w
ady = abs(dyPos); adq = abs(dq); dz = ady - adq; xg1 = if(dxPos, 7, 2); xg2 = if(dxPos, 10, 5)
x1 = w*xg1/12; x2 = w*xg2/12; yg1 = if(dyPos, 7, 2); yg2 = if(dyPos, 10, 5); y1 = h*yg1/12
y2 = h*yg2/12; t1 = if(dxPos, l, xPos); xl = if(dz, l, t1); t2 = if(dyPos, x1, xPos)
xt = if(dz, t2, x1); t3 = if(dxPos, xPos, r); xr = if(dz, r, t3); t4 = if(dyPos, xPos, x1)
xb = if(dz, t4, x1); t5 = if(dxPos, y1, yPos); yl = if(dz, y1, t5); t6 = if(dyPos, t, yPos)
yt = if(dz, t6, t); t7 = if(dxPos, yPos, y1); yr = if(dz, y1, t7); t8 = if(dyPos, yPos, b)
yb = if(dz, t8, b)
handle xPos yPos: x adj1, y adj2
path: M l t L x1 t xt yt x2 t r t r y1 xr yr r y2 r b x2 b xb yb x1 b l b l y2 xl yl l y1 Z)"},

{"wedgeRoundRectCallout", R"(
adjust adj1 = -20833, adj2 = 62500, adj3 = 16667
dxPos = w*adj1/100000; dyPos = h*adj2/100000; xPos = hc + dxPos; yPos = vc + dyPos; dq = dxPos*h/w
ady = abs(dyPos); adq = abs(dq); dz = ady - adq; xg1 = if(dxPos, 7, 2); xg2 = if(dxPos, 10, 5)
x1 = w*xg1/12; x2 = w*xg2/12; yg1 = if(dyPos, 7, 2); yg2 = if(dyPos, 10, 5); y1 = h*yg1/12
y2 = h*yg2/12; t1 = if(dxPos, l, xPos); xl = if(dz, l, t1); t2 = if(dyPos, x1, xPos)
xt = if(dz, t2, x1); t3 = if(dxPos, xPos, r); xr = if(dz, r, t3); t4 = if(dyPos, xPos, x1)
xb = if(dz, t4, x1); t5 = if(dxPos, y1, yPos); yl = if(dz, y1, t5); t6 = if(dyPos, t, yPos)
yt = if(dz, t6, t); t7 = if(dxPos, yPos, y1); yr = if(dz, y1, t7); t8 = if(dyPos, yPos, b)
yb = if(dz, t8, b); u1 = ss*adj3/100000; u2 = r - u1; v2 = b - u1; il = u1*29289/100000; ir = r - il
ib = b - il
text il il ir ib
handle xPos yPos: x adj1, y adj2
path: M l u1 A u1 u1 180d 90d L x1 t xt yt x2 t u2 t A u1 u1 270d 90d L r y1 xr yr r y2 r v2 A u1 u1 0
  90d L x2 b xb yb x1 b u1 b A u1 u1 90d 90d L l y2 xl yl l y1 Z)"},

{"wedgeEllipseCallout", R"(
adjust adj1 = -20833, adj2 = 62500
dxPos = w*adj1/100000; dyPos = h*adj2/100000; xPos = hc + dxPos; yPos = vc + dyPos; sdx = dxPos*h
sdy = dyPos*w; pang = angle(sdx, sdy); stAng = pang + 11d; enAng = pang - 11d; dx1 = wd2*cos(stAng)
dy1 = hd2*sin(stAng); x1 = hc + dx1; y1 = vc + dy1; dx2 = wd2*cos(enAng); dy2 = hd2*sin(enAng)
stAng1 = angle(dx1, dy1); enAng1 = angle(dx2, dy2); swAng1 = enAng1 - stAng1; swAng2 = swAng1 + 360d
swAng = if(swAng1, swAng1, swAng2); idx = wd2*cos(45d); idy = hd2*sin(45d); il = hc - idx; ir = hc + idx
it = vc - idy; ib = vc + idy
text il it ir ib
handle xPos yPos: x adj1, y adj2
path: M xPos yPos L x1 y1 A wd2 hd2 stAng1 swAng Z)"},

{"leftArrowCallout", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 64977
maxAdj2 = 50000*h/ss; a2 = pin(0, adj2, maxAdj2); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1)
maxAdj3 = 100000*w/ss; a3 = pin(0, adj3, maxAdj3); q2 = a3*ss/w; maxAdj4 = 100000 - q2
a4 = pin(0, adj4, maxAdj4); dy1 = ss*a2/100000; dy2 = ss*a1/200000; y1 = vc - dy1; y2 = vc - dy2
y3 = vc + dy2; y4 = vc + dy1; x1 = ss*a3/100000; dx2 = w*a4/100000; x2 = r - dx2
text x2 t r b
handle x1 y2: y adj1 0 maxAdj1
handle l y1: y adj2 0 maxAdj2
handle x1 t: x adj3 0 maxAdj3
handle x2 b: x adj4 0 maxAdj4
path: M l vc L x1 y1 x1 y2 x2 y2 x2 t r t r b x2 b x2 y3 x1 y3 x1 y4 Z)"},

{"rightArrowCallout", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 64977
maxAdj2 = 50000*h/ss; a2 = pin(0, adj2, maxAdj2); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1)
maxAdj3 = 100000*w/ss; a3 = pin(0, adj3, maxAdj3); q2 = a3*ss/w; maxAdj4 = 100000 - q2
a4 = pin(0, adj4, maxAdj4); dy1 = ss*a2/100000; dy2 = ss*a1/200000; y1 = vc - dy1; y2 = vc - dy2
y3 = vc + dy2; y4 = vc + dy1; dx3 = ss*a3/100000; x3 = r - dx3; x2 = w*a4/100000
text l t x2 b
handle x3 y2: y adj1 0 maxAdj1
handle r y1: y adj2 0 maxAdj2
handle x3 t: x adj3 0 maxAdj3
handle x2 b: x adj4 0 maxAdj4
path: M l t L x2 t x2 y2 x3 y2 x3 y1 r vc x3 y4 x3 y3 x2 y3 x2 b l b Z)"},

{"upArrowCallout", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 64977
maxAdj2 = 50000*w/ss; a2 = pin(0, adj2, maxAdj2); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1)
maxAdj3 = 100000*h/ss; a3 = pin(0, adj3, maxAdj3); q2 = a3*ss/h; maxAdj4 = 100000 - q2
a4 = pin(0, adj4, maxAdj4); dx1 = ss*a2/100000; dx2 = ss*a1/200000; x1 = hc - dx1; x2 = hc - dx2
x3 = hc + dx2; x4 = hc + dx1; y1 = ss*a3/100000; dy2 = h*a4/100000; y2 = b - dy2
text l y2 r b
handle x2 y1: x adj1 0 maxAdj1
handle x1 t: x adj2 0 maxAdj2
handle r y1: y adj3 0 maxAdj3
handle l y2: y adj4 0 maxAdj4
path: M l y2 L x2 y2 x2 y1 x1 y1 hc t x4 y1 x3 y1 x3 y2 r y2 r b l b Z)"},

{"downArrowCallout", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 64977
maxAdj2 = 50000*w/ss; a2 = pin(0, adj2, maxAdj2); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1)
maxAdj3 = 100000*h/ss; a3 = pin(0, adj3, maxAdj3); q2 = a3*ss/h; maxAdj4 = 100000 - q2
a4 = pin(0, adj4, maxAdj4); dx1 = ss*a2/100000; dx2 = ss*a1/200000; x1 = hc - dx1; x2 = hc - dx2
x3 = hc + dx2; x4 = hc + dx1; dy3 = ss*a3/100000; y3 = b - dy3; y2 = h*a4/100000
text l t r y2
handle x2 y3: x adj1 0 maxAdj1
handle x1 b: x adj2 0 maxAdj2
handle r y3: y adj3 0 maxAdj3
handle l y2: y adj4 0 maxAdj4
path: M l t L r t r y2 x3 y2 x3 y3 x4 y3 hc b x1 y3 x2 y3 x2 y2 l y2 Z)"},

{"leftRightArrowCallout", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 48123
maxAdj2 = 50000*h/ss; a2 = pin(0, adj2, maxAdj2); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1)
maxAdj3 = 50000*w/ss; a3 = pin(0, adj3, maxAdj3); q2 = a3*ss/wd2; maxAdj4 = 100000 - q2
a4 = pin(0, adj4, maxAdj4); dy1 = ss*a2/100000; dy2 = ss*a1/200000; y1 = vc - dy1; y2 = vc - dy2
y3 = vc + dy2; y4 = vc + dy1; x1 = ss*a3/100000; x4 = r - x1; dx2 = w*a4/200000; x2 = hc - dx2
x3 = hc + dx2
text x2 t x3 b
handle x1 y2: y adj1 0 maxAdj1
handle l y1: y adj2 0 maxAdj2
handle x1 t: x adj3 0 maxAdj3
handle x2 b: x adj4 0 maxAdj4
path: M l vc L x1 y1 x1 y2 x2 y2 x2 t x3 t x3 y2 x4 y2 x4 y1 r vc x4 y4 x4 y3 x3 y3 x3 b x2 b x2 y3 x1
  y3 x1 y4 Z)"},

{"upDownArrowCallout", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 48123
maxAdj2 = 50000*w/ss; a2 = pin(0, adj2, maxAdj2); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1)
maxAdj3 = 50000*h/ss; a3 = pin(0, adj3, maxAdj3); q2 = a3*ss/hd2; maxAdj4 = 100000 - q2
a4 = pin(0, adj4, maxAdj4); dx1 = ss*a2/100000; dx2 = ss*a1/200000; x1 = hc - dx1; x2 = hc - dx2
x3 = hc + dx2; x4 = hc + dx1; y1 = ss*a3/100000; y4 = b - y1; dy2 = h*a4/200000; y2 = vc - dy2
y3 = vc + dy2
text l y2 r y3
handle x2 y1: x adj1 0 maxAdj1
handle x1 t: x adj2 0 maxAdj2
handle r y1: y adj3 0 maxAdj3
handle l y2: y adj4 0 maxAdj4
path: M l y2 L x2 y2 x2 y1 x1 y1 hc t x4 y1 x3 y1 x3 y2 r y2 r y3 x3 y3 x3 y4 x4 y4 hc b x1 y4 x2 y4 x2
  y3 l y3 Z)"},

{"quadArrowCallout", R"(
adjust adj1 = 18515, adj2 = 18515, adj3 = 18515, adj4 = 48123
a2 = pin(0, adj2, 50000); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1); maxAdj3 = 50000 - a2
a3 = pin(0, adj3, maxAdj3); q2 = a3*2; maxAdj4 = 100000 - q2; a4 = pin(a1, adj4, maxAdj4)
dx2 = ss*a2/100000; dx3 = ss*a1/200000; ah = ss*a3/100000; dx1 = w*a4/200000; dy1 = h*a4/200000
x8 = r - ah; x2 = hc - dx1; x7 = hc + dx1; x3 = hc - dx2; x6 = hc + dx2; x4 = hc - dx3; x5 = hc + dx3
y8 = b - ah; y2 = vc - dy1; y7 = vc + dy1; y3 = vc - dx2; y6 = vc + dx2; y4 = vc - dx3; y5 = vc + dx3
text x2 y2 x7 y7
handle x4 ah: x adj1 0 maxAdj1
handle x3 t: x adj2 0 50000
handle r ah: y adj3 0 maxAdj3
handle l y2: y adj4 a1 maxAdj4
path: M l vc L ah y3 ah y4 x2 y4 x2 y2 x4 y2 x4 ah x3 ah hc t x6 ah x5 ah x5 y2 x7 y2 x7 y4 x8 y4 x8 y3
  r vc x8 y6 x8 y5 x7 y5 x7 y7 x5 y7 x5 y8 x6 y8 hc b x3 y8 x4 y8 x4 y7 x2 y7 x2 y5 ah y5 ah y6 Z)"},

{"cloudCallout", R"(
adjust adj1 = -20833, adj2 = 62500
dxPos = w*adj1/100000; dyPos = h*adj2/100000; xPos = hc + dxPos; yPos = vc + dyPos
ht = hd2*cos(angle(dxPos, dyPos)); wt = wd2*sin(angle(dxPos, dyPos)); g2 = wd2*cos(angle(ht, wt))
g3 = hd2*sin(angle(ht, wt)); g4 = hc + g2; g5 = vc + g3; g6 = g4 - xPos; g7 = g5 - yPos
g8 = length(g6, g7); g9 = ss*6600/21600; g10 = g8 - g9; g11 = g10/3; g12 = ss*1800/21600
g13 = g11 + g12; g14 = g13*g6/g8; g15 = g13*g7/g8; g16 = g14 + xPos; g17 = g15 + yPos
g18 = ss*4800/21600; g19 = g11*2; g20 = g18 + g19; g21 = g20*g6/g8; g22 = g20*g7/g8; g23 = g21 + xPos
g24 = g22 + yPos; g25 = ss*1200/21600; g26 = ss*600/21600; x23 = xPos + g26; x24 = g16 + g25
x25 = g23 + g12; il = w*2977/21600; it = h*3262/21600; ir = w*17087/21600; ib = h*17337/21600
text il it ir ib
handle xPos yPos: x adj1, y adj2
path 43200 43200: M 3900 14370 A 6753 9190 -11429249 7426832 5333 7267 -8646143 5396714 4365 5945
  -8748475 5983381 4857 6595 -7859164 7034504 5333 7273 -4722533 6541615 6775 9220 -2776035 7816140 5785
  7867 37501 6842000 6752 9215 1347096 6910353 7720 10543 3974558 4542661 4360 5918 -16496525 8804134 4345
  5945 -14809710 9151131 Z
path: M x23 yPos A g26 g26 0 360d Z
path: M x24 g17 A g25 g25 0 360d Z
path: M x25 g24 A g12 g12 0 360d Z
path 43200 43200 unfilled: M 4693 26177 A 4345 5945 5204520 1585770 M 6928 34899 A 4360 5918 4416628
  686848 M 16478 39090 A 6752 9215 8257449 844866 M 28827 34751 A 6752 9215 387196 959901 M 34129 22954 A
  5785 7867 -4217541 4255042 M 41798 15354 A 5333 7273 1819082 1665090 M 38324 5426 A 4857 6595 -824660
  891534 M 29078 3952 A 4857 6595 -8950887 1091722 M 22141 4720 A 4365 5945 -9809656 1061181 M 14000 5192
  A 6753 9190 -4002417 739161 M 4127 15789 A 6753 9190 9459261 711490)"},

};
// clang-format on

}  // namespace

// Pointers of line callouts take y from the odd values and x from the even ones, in 100000ths of
// the height and width: at 200 by 100, callout1 starts at y1 = 18.75 and x1 = -16.67, left of the
// box. A wedge leaves the side that the sign of dz selects: by default dyPos is 62.5 and dq
// -20.83, so dz is positive and the tip lies below. Arrow callouts pin each value to a limit that
// depends on earlier ones, so the order of formulas matters, and their handles repeat these
// limits, which WithinLimits applies.
const std::span<const PresetShape> kCalloutPresets(kShapes);

}  // namespace kx
