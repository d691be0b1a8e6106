// Block arrows.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr PresetShape kShapes[] = {

{"rightArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 100000*w/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); dx1 = ss*a2/100000
x1 = r - dx1; dy1 = h*a1/200000; y1 = vc - dy1; y2 = vc + dy1; dx2 = y1*dx1/hd2; x2 = x1 + dx2
text l y1 x2 y2
handle l y1: y adj1 0 100000
handle x1 t: x adj2 0 maxAdj2
path: M l y1 L x1 y1 x1 t r vc x1 b x1 y2 l y2 Z)"},

{"homePlate", R"(
adjust adj = 50000
maxAdj = 100000*w/ss; a = pin(0, adj, maxAdj); dx1 = ss*a/100000; x1 = r - dx1; ir = (x1 + r)/2
text l t ir b
handle x1 t: x adj 0 maxAdj
path: M l t L x1 t r vc x1 b l b Z)"},

{"chevron", R"(
adjust adj = 50000
maxAdj = 100000*w/ss; a = pin(0, adj, maxAdj); x1 = ss*a/100000; x2 = r - x1; dx = x2 - x1
il = if(dx, x1, l); ir = if(dx, x2, r)
text il t ir b
handle x2 t: x adj 0 maxAdj
path: M l t L x2 t r vc x2 b l b x1 vc Z)"},

{"leftArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 100000*w/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); dx2 = ss*a2/100000
x2 = l + dx2; dy1 = h*a1/200000; y1 = vc - dy1; y2 = vc + dy1; dx1 = y1*dx2/hd2; x1 = x2 - dx1
text x1 y1 r y2
handle r y1: y adj1 0 100000
handle x2 t: x adj2 0 maxAdj2
path: M l vc L x2 t x2 y1 r y1 r y2 x2 y2 x2 b Z)"},

{"downArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 100000*h/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); dy1 = ss*a2/100000
y1 = b - dy1; dx1 = w*a1/200000; x1 = hc - dx1; x2 = hc + dx1; dy2 = x1*dy1/wd2; y2 = y1 + dy2
text x1 t x2 y2
handle x1 t: x adj1 0 100000
handle l y1: y adj2 0 maxAdj2
path: M l y1 L x1 y1 x1 t x2 t x2 y1 r y1 hc b Z)"},

{"upArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 100000*h/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); dy2 = ss*a2/100000
y2 = t + dy2; dx1 = w*a1/200000; x1 = hc - dx1; x2 = hc + dx1; dy1 = x1*dy2/wd2; y1 = y2 - dy1
text x1 y1 x2 b
handle x1 b: x adj1 0 100000
handle l y2: y adj2 0 maxAdj2
path: M l y2 L hc t r y2 x2 y2 x2 b x1 b x1 y2 Z)"},

{"leftRightArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 50000*w/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); x2 = ss*a2/100000
x3 = r - x2; dy = h*a1/200000; y1 = vc - dy; y2 = vc + dy; dx1 = y1*x2/hd2; x1 = x2 - dx1; x4 = x3 + dx1
text x1 y1 x4 y2
handle x3 y1: y adj1 0 100000
handle x2 t: x adj2 0 maxAdj2
path: M l vc L x2 t x2 y1 x3 y1 x3 t r vc x3 b x3 y2 x2 y2 x2 b Z)"},

{"upDownArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 50000*h/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); y2 = ss*a2/100000
y3 = b - y2; dx1 = w*a1/200000; x1 = hc - dx1; x2 = hc + dx1; dy1 = x1*y2/wd2; y1 = y2 - dy1
y4 = y3 + dy1
text x1 y1 x2 y4
handle x1 y3: x adj1 0 100000
handle l y2: y adj2 0 maxAdj2
path: M l y2 L hc t r y2 x2 y2 x2 y3 r y3 hc b l y3 x1 y3 x1 y2 Z)"},

{"quadArrow", R"(
adjust adj1 = 22500, adj2 = 22500, adj3 = 22500
a2 = pin(0, adj2, 50000); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1); q1 = 100000 - maxAdj1
maxAdj3 = q1/2; a3 = pin(0, adj3, maxAdj3); x1 = ss*a3/100000; dx2 = ss*a2/100000; x2 = hc - dx2
x5 = hc + dx2; dx3 = ss*a1/200000; x3 = hc - dx3; x4 = hc + dx3; x6 = r - x1; y2 = vc - dx2
y5 = vc + dx2; y3 = vc - dx3; y4 = vc + dx3; y6 = b - x1; il = dx3*x1/dx2; ir = r - il
text il y3 ir y4
handle x3 x1: x adj1 0 maxAdj1
handle x2 t: x adj2 0 50000
handle r x1: y adj3 0 maxAdj3
path: M l vc L x1 y2 x1 y3 x3 y3 x3 x1 x2 x1 hc t x5 x1 x4 x1 x4 y3 x6 y3 x6 y2 r vc x6 y5 x6 y4 x4 y4
  x4 y6 x5 y6 hc b x2 y6 x3 y6 x3 y4 x1 y4 x1 y5 Z)"},

{"leftUpArrow", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000
a2 = pin(0, adj2, 50000); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1); maxAdj3 = 100000 - maxAdj1
a3 = pin(0, adj3, maxAdj3); x1 = ss*a3/100000; dx2 = ss*a2/50000; x2 = r - dx2; y2 = b - dx2
dx4 = ss*a2/100000; x4 = r - dx4; y4 = b - dx4; dx3 = ss*a1/200000; x3 = x4 - dx3; x5 = x4 + dx3
y3 = y4 - dx3; y5 = y4 + dx3; il = dx3*x1/dx4
text il y3 x4 y5
handle x3 y3: y adj1 0 maxAdj1
handle x2 t: x adj2 0 50000
handle x3 x1: y adj3 0 maxAdj3
path: M l y4 L x1 y2 x1 y3 x3 y3 x3 x1 x2 x1 x4 t r x1 x5 x1 x5 y5 x1 y5 x1 b Z)"},

{"bentUpArrow", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000
a1 = pin(0, adj1, 50000); a2 = pin(0, adj2, 50000); a3 = pin(0, adj3, 50000); y1 = ss*a3/100000
dx1 = ss*a2/50000; x1 = r - dx1; dx3 = ss*a2/100000; x3 = r - dx3; dx2 = ss*a1/200000; x2 = x3 - dx2
x4 = x3 + dx2; dy2 = ss*a1/100000; y2 = b - dy2
text l y2 x4 b
handle l y2: y adj1 0 50000
handle x1 t: x adj2 0 50000
handle x2 y1: y adj3 0 50000
path: M l y2 L x2 y2 x2 y1 x1 y1 x3 t r y1 x4 y1 x4 b l b Z)"},

{"bentArrow", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 43750
a2 = pin(0, adj2, 50000); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1); a3 = pin(0, adj3, 50000)
th = ss*a1/100000; aw2 = ss*a2/100000; th2 = th/2; dh2 = aw2 - th2; ah = ss*a3/100000; bw = r - ah
bh = b - dh2; bs = min(bw, bh); maxAdj4 = 100000*bs/ss; a4 = pin(0, adj4, maxAdj4); bd = ss*a4/100000
bd3 = bd - th; bd2 = max(bd3, 0); x3 = th + bd2; x4 = r - ah; y3 = dh2 + th; y4 = y3 + dh2
y5 = dh2 + bd
handle th b: x adj1 0 maxAdj1
handle r y4: y adj2 0 50000
handle x4 t: x adj3 0 50000
handle bd t: x adj4 0 maxAdj4
path: M l b L l y5 A bd bd 180d 90d L x4 dh2 x4 t r aw2 x4 y4 x4 y3 x3 y3 A bd2 bd2 270d -90d L th b Z)"},

{"stripedRightArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 84375*w/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); x4 = ss*5/32
dx5 = ss*a2/100000; x5 = r - dx5; dy1 = h*a1/200000; y1 = vc - dy1; y2 = vc + dy1; dx6 = dy1*dx5/hd2
x6 = r - dx6
text x4 y1 x6 y2
handle l y1: y adj1 0 100000
handle x5 t: x adj2 0 maxAdj2
path: M l y1 L ssd32 y1 ssd32 y2 l y2 Z M ssd16 y1 L ssd8 y1 ssd8 y2 ssd16 y2 Z M x4 y1 L x5 y1 x5 t r
  vc x5 b x5 y2 x4 y2 Z)"},

{"notchedRightArrow", R"(
adjust adj1 = 50000, adj2 = 50000
maxAdj2 = 100000*w/ss; a1 = pin(0, adj1, 100000); a2 = pin(0, adj2, maxAdj2); dx2 = ss*a2/100000
x2 = r - dx2; dy1 = h*a1/200000; y1 = vc - dy1; y2 = vc + dy1; x1 = dy1*dx2/hd2; x3 = r - x1
text x1 y1 x3 y2
handle r y1: y adj1 0 100000
handle x2 t: x adj2 0 maxAdj2
path: M l y1 L x2 y1 x2 t r vc x2 b x2 y2 l y2 x1 vc Z)"},

{"circularArrow", R"(
adjust adj1 = 12500, adj2 = 1142319, adj3 = 20457681, adj4 = 180d, adj5 = 12500
a5 = pin(0, adj5, 25000); maxAdj1 = a5*2; a1 = pin(0, adj1, maxAdj1); enAng = pin(1, adj3, 21599999)
stAng = pin(0, adj4, 21599999); th = ss*a1/100000; thh = ss*a5/100000; th2 = th/2; rw1 = wd2 + th2 - thh
rh1 = hd2 + th2 - thh; rw2 = rw1 - th; rh2 = rh1 - th; rw3 = rw2 + th2; rh3 = rh2 + th2
wtH = rw3*sin(enAng); htH = rh3*cos(enAng); dxH = rw3*cos(angle(htH, wtH))
dyH = rh3*sin(angle(htH, wtH)); xH = hc + dxH; yH = vc + dyH; rI = min(rw2, rh2); u1 = dxH*dxH
u2 = dyH*dyH; u3 = rI*rI; u4 = u1 - u3; u5 = u2 - u3; u6 = u4*u5/u1; u7 = u6/u2; u8 = 1 - u7
u9 = sqrt(u8); u10 = u4/dxH; u11 = u10/dyH; u12 = (1 + u9)/u11; u13 = angle(1, u12); u14 = u13 + 360d
u15 = if(u13, u13, u14); u16 = u15 - enAng; u17 = u16 + 360d; u18 = if(u16, u16, u17); u19 = u18 - 180d
u20 = u18 - 360d; u21 = if(u19, u20, u18); maxAng = abs(u21); aAng = pin(0, adj2, maxAng)
ptAng = enAng + aAng; wtA = rw3*sin(ptAng); htA = rh3*cos(ptAng); dxA = rw3*cos(angle(htA, wtA))
dyA = rh3*sin(angle(htA, wtA)); xA = hc + dxA; yA = vc + dyA; wtE = rw1*sin(stAng); htE = rh1*cos(stAng)
dxE = rw1*cos(angle(htE, wtE)); dyE = rh1*sin(angle(htE, wtE)); xE = hc + dxE; yE = vc + dyE
dxG = thh*cos(ptAng); dyG = thh*sin(ptAng); xG = xH + dxG; yG = yH + dyG; dxB = thh*cos(ptAng)
dyB = thh*sin(ptAng); xB = xH - dxB; yB = yH - dyB; sx1 = xB - hc; sy1 = yB - vc; sx2 = xG - hc
sy2 = yG - vc; rO = min(rw1, rh1); x1O = sx1*rO/rw1; y1O = sy1*rO/rh1; x2O = sx2*rO/rw1
y2O = sy2*rO/rh1; dxO = x2O - x1O; dyO = y2O - y1O; dO = length(dxO, dyO); q1 = x1O*y2O; q2 = x2O*y1O
DO = q1 - q2; q3 = rO*rO; q4 = dO*dO; q5 = q3*q4; q6 = DO*DO; q7 = q5 - q6; q8 = max(q7, 0)
sdelO = sqrt(q8); ndyO = dyO*(-1); sdyO = if(ndyO, -1, 1); q9 = sdyO*dxO; q10 = q9*sdelO; q11 = DO*dyO
dxF1 = (q11 + q10)/q4; q12 = q11 - q10; dxF2 = q12/q4; adyO = abs(dyO); q13 = adyO*sdelO
q14 = DO*dxO/(-1); dyF1 = (q14 + q13)/q4; q15 = q14 - q13; dyF2 = q15/q4; q16 = x2O - dxF1
q17 = x2O - dxF2; q18 = y2O - dyF1; q19 = y2O - dyF2; q20 = length(q16, q18); q21 = length(q17, q19)
q22 = q21 - q20; dxF = if(q22, dxF1, dxF2); dyF = if(q22, dyF1, dyF2); sdxF = dxF*rw1/rO
sdyF = dyF*rh1/rO; xF = hc + sdxF; yF = vc + sdyF; x1I = sx1*rI/rw2; y1I = sy1*rI/rh2; x2I = sx2*rI/rw2
y2I = sy2*rI/rh2; dxI = x2I - x1I; dyI = y2I - y1I; dI = length(dxI, dyI); v1 = x1I*y2I; v2 = x2I*y1I
DI = v1 - v2; v3 = rI*rI; v4 = dI*dI; v5 = v3*v4; v6 = DI*DI; v7 = v5 - v6; v8 = max(v7, 0)
sdelI = sqrt(v8); v9 = sdyO*dxI; v10 = v9*sdelI; v11 = DI*dyI; dxC1 = (v11 + v10)/v4; v12 = v11 - v10
dxC2 = v12/v4; adyI = abs(dyI); v13 = adyI*sdelI; v14 = DI*dxI/(-1); dyC1 = (v14 + v13)/v4
v15 = v14 - v13; dyC2 = v15/v4; v16 = x1I - dxC1; v17 = x1I - dxC2; v18 = y1I - dyC1; v19 = y1I - dyC2
v20 = length(v16, v18); v21 = length(v17, v19); v22 = v21 - v20; dxC = if(v22, dxC1, dxC2)
dyC = if(v22, dyC1, dyC2); sdxC = dxC*rw2/rI; sdyC = dyC*rh2/rI; xC = hc + sdxC; yC = vc + sdyC
ist0 = angle(sdxC, sdyC); ist1 = ist0 + 360d; istAng = if(ist0, ist0, ist1); isw1 = stAng - istAng
isw2 = isw1 - 360d; iswAng = if(isw1, isw2, isw1); p1 = xF - xC; p2 = yF - yC; p3 = length(p1, p2)
p4 = p3/2; p5 = p4 - thh; xGp = if(p5, xF, xG); yGp = if(p5, yF, yG); xBp = if(p5, xC, xB)
yBp = if(p5, yC, yB); en0 = angle(sdxF, sdyF); en1 = en0 + 360d; en2 = if(en0, en0, en1)
sw0 = en2 - stAng; sw1 = sw0 + 360d; swAng = if(sw0, sw0, sw1); idx = rw1*cos(45d); idy = rh1*sin(45d)
il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
handle xA yA: angle adj2 0 maxAng
handle xE yE: angle adj4 0 21599999
handle xF yF: radius adj1 0 maxAdj1, angle adj3 0 21599999
handle xB yB: radius adj5 0 25000
path: M xE yE A rw1 rh1 stAng swAng L xGp yGp xA yA xBp yBp xC yC A rw2 rh2 istAng iswAng Z)"},

{"uturnArrow", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000, adj4 = 43750, adj5 = 75000
a2 = pin(0, adj2, 25000); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1); q2 = a1*ss/h; q3 = 100000 - q2
maxAdj3 = q3*h/ss; a3 = pin(0, adj3, maxAdj3); q1 = a3 + a1; minAdj5 = q1*ss/h
a5 = pin(minAdj5, adj5, 100000); th = ss*a1/100000; aw2 = ss*a2/100000; th2 = th/2; dh2 = aw2 - th2
y5 = h*a5/100000; ah = ss*a3/100000; y4 = y5 - ah; x9 = r - dh2; bw = x9/2; bs = min(bw, y4)
maxAdj4 = bs*100000/ss; a4 = pin(0, adj4, maxAdj4); bd = ss*a4/100000; bd3 = bd - th; bd2 = max(bd3, 0)
x3 = th + bd2; x8 = r - aw2; x6 = x8 - aw2; x7 = x6 + dh2; x4 = x9 - bd
handle th b: x adj1 0 maxAdj1
handle x6 b: x adj2 0 25000
handle x6 y4: y adj3 0 maxAdj3
handle bd t: x adj4 0 maxAdj4
handle r y5: y adj5 minAdj5 100000
path: M l b L l bd A bd bd 180d 90d L x4 t A bd bd 270d 90d L x9 y4 r y4 x8 y5 x6 y4 x7 y4 x7 x3 A bd2
  bd2 0 -90d L x3 th A bd2 bd2 270d -90d L th b Z)"},

{"curvedRightArrow", R"(
adjust adj1 = 25000, adj2 = 50000, adj3 = 25000
maxAdj2 = 50000*h/ss; a2 = pin(0, adj2, maxAdj2); a1 = pin(0, adj1, a2); th = ss*a1/100000
aw = ss*a2/100000; q1 = (th + aw)/4; hR = hd2 - q1; q7 = hR*2; q8 = q7*q7; q9 = th*th; q10 = q8 - q9
q11 = sqrt(q10); idx = q11*w/q7; maxAdj3 = 100000*idx/ss; a3 = pin(0, adj3, maxAdj3); ah = ss*a3/100000
y3 = hR + th; q2 = w*w; q3 = ah*ah; q4 = q2 - q3; q5 = sqrt(q4); dy = q5*hR/w; y5 = hR + dy
y7 = y3 + dy; q6 = aw - th; dh = q6/2; y4 = y5 - dh; y8 = y7 + dh; aw2 = aw/2; y6 = b - aw2; x1 = r - ah
swAng = angle(ah, dy); stAng = 180d - swAng; mswAng = -swAng; q12 = th/2; dang2 = angle(idx, q12)
swAng2 = dang2 - 90d; swAng3 = 90d + dang2; stAng3 = 180d - dang2
handle x1 y5: y adj1 0 a2
handle r y4: y adj2 0 maxAdj2
handle x1 b: x adj3 0 maxAdj3
path unstroked: M l hR A w hR 180d mswAng L x1 y4 r y6 x1 y8 x1 y7 A w hR stAng swAng Z
path darkenLess unstroked: M r th A w hR 270d swAng2 w hR stAng3 swAng3 Z
path unfilled: M l hR A w hR 180d mswAng L x1 y4 r y6 x1 y8 x1 y7 A w hR stAng swAng L l hR A w hR 180d
  90d L r th A w hR 270d swAng2)"},

{"curvedLeftArrow", R"(
adjust adj1 = 25000, adj2 = 50000, adj3 = 25000
maxAdj2 = 50000*h/ss; a2 = pin(0, adj2, maxAdj2); a1 = pin(0, adj1, a2); th = ss*a1/100000
aw = ss*a2/100000; q1 = (th + aw)/4; hR = hd2 - q1; q7 = hR*2; q8 = q7*q7; q9 = th*th; q10 = q8 - q9
q11 = sqrt(q10); idx = q11*w/q7; maxAdj3 = 100000*idx/ss; a3 = pin(0, adj3, maxAdj3); ah = ss*a3/100000
y3 = hR + th; q2 = w*w; q3 = ah*ah; q4 = q2 - q3; q5 = sqrt(q4); dy = q5*hR/w; y5 = hR + dy
y7 = y3 + dy; q6 = aw - th; dh = q6/2; y4 = y5 - dh; y8 = y7 + dh; aw2 = aw/2; y6 = b - aw2; x1 = l + ah
swAng = angle(ah, dy); q12 = th/2; dang2 = angle(idx, q12); swAng2 = dang2 - swAng
swAng3 = swAng + dang2; stAng3 = -dang2
handle x1 y5: y adj1 0 a2
handle r y4: y adj2 0 maxAdj2
handle x1 b: x adj3 0 maxAdj3
path unstroked: M l y6 L x1 y4 x1 y5 A w hR swAng swAng2 w hR stAng3 swAng3 L x1 y8 Z
path darkenLess unstroked: M r y3 A w hR 0 -90d L l t A w hR 270d 90d Z
path unfilled: M r y3 A w hR 0 -90d L l t A w hR 270d 90d L r y3 A w hR 0 swAng L x1 y8 l y6 x1 y4 x1 y5
  A w hR swAng swAng2)"},

{"curvedUpArrow", R"(
adjust adj1 = 25000, adj2 = 50000, adj3 = 25000
maxAdj2 = 50000*w/ss; a2 = pin(0, adj2, maxAdj2); a1 = pin(0, adj1, 100000); th = ss*a1/100000
aw = ss*a2/100000; q1 = (th + aw)/4; wR = wd2 - q1; q7 = wR*2; q8 = q7*q7; q9 = th*th; q10 = q8 - q9
q11 = sqrt(q10); idy = q11*h/q7; maxAdj3 = 100000*idy/ss; ah = ss*adj3/100000; x3 = wR + th; q2 = h*h
q3 = ah*ah; q4 = q2 - q3; q5 = sqrt(q4); dx = q5*wR/h; x5 = wR + dx; x7 = x3 + dx; q6 = aw - th
dh = q6/2; x4 = x5 - dh; x8 = x7 + dh; aw2 = aw/2; x6 = r - aw2; y1 = t + ah; swAng = angle(ah, dx)
iy = t + idy; ix = (wR + x3)/2; q12 = th/2; dang2 = angle(idy, q12); swAng2 = dang2 - swAng
stAng3 = 90d - swAng; swAng3 = swAng + dang2; stAng2 = 90d - dang2
handle x7 y1: x adj1 0 a2
handle x4 t: x adj2 0 maxAdj2
handle r y1: y adj3 0 maxAdj3
path unstroked: M x6 t L x8 y1 x7 y1 A wR h stAng3 swAng3 wR h stAng2 swAng2 L x4 y1 Z
path darkenLess unstroked: M wR b A wR h 90d 90d L th t A wR h 180d -90d Z
path unfilled: M ix iy A wR h stAng2 swAng2 L x4 y1 x6 t x8 y1 x7 y1 A wR h stAng3 swAng L wR b A wR h
  90d 90d L th t A wR h 180d -90d)"},

{"curvedDownArrow", R"(
adjust adj1 = 25000, adj2 = 50000, adj3 = 25000
maxAdj2 = 50000*w/ss; a2 = pin(0, adj2, maxAdj2); a1 = pin(0, adj1, 100000); th = ss*a1/100000
aw = ss*a2/100000; q1 = (th + aw)/4; wR = wd2 - q1; q7 = wR*2; q8 = q7*q7; q9 = th*th; q10 = q8 - q9
q11 = sqrt(q10); idy = q11*h/q7; maxAdj3 = 100000*idy/ss; ah = ss*adj3/100000; x3 = wR + th; q2 = h*h
q3 = ah*ah; q4 = q2 - q3; q5 = sqrt(q4); dx = q5*wR/h; x5 = wR + dx; x7 = x3 + dx; q6 = aw - th
dh = q6/2; x4 = x5 - dh; x8 = x7 + dh; aw2 = aw/2; x6 = r - aw2; y1 = b - ah; swAng = angle(ah, dx)
mswAng = -swAng; iy = b - idy; ix = (wR + x3)/2; q12 = th/2; dang2 = angle(idy, q12)
stAng = 270d + swAng; stAng2 = 270d - dang2; swAng2 = dang2 - 90d; swAng3 = 90d + dang2
handle x7 y1: x adj1 0 adj2
handle x4 b: x adj2 0 maxAdj2
handle r y1: y adj3 0 maxAdj3
path unstroked: M x6 b L x4 y1 x5 y1 A wR h stAng mswAng L x3 t A wR h 270d swAng L x8 y1 Z
path darkenLess unstroked: M ix iy A wR h stAng2 swAng2 L l b A wR h 180d swAng3 Z
path unfilled: M ix iy A wR h stAng2 swAng2 L l b A wR h 180d 90d L x3 t A wR h 270d swAng L x8 y1 x6 b
  x4 y1 x5 y1 A wR h stAng mswAng)"},

{"leftRightUpArrow", R"(
adjust adj1 = 25000, adj2 = 25000, adj3 = 25000
a2 = pin(0, adj2, 50000); maxAdj1 = a2*2; a1 = pin(0, adj1, maxAdj1); q1 = 100000 - maxAdj1
maxAdj3 = q1/2; a3 = pin(0, adj3, maxAdj3); x1 = ss*a3/100000; dx2 = ss*a2/100000; x2 = hc - dx2
x5 = hc + dx2; dx3 = ss*a1/200000; x3 = hc - dx3; x4 = hc + dx3; x6 = r - x1; dy2 = ss*a2/50000
y2 = b - dy2; y4 = b - dx2; y3 = y4 - dx3; y5 = y4 + dx3; il = dx3*x1/dx2; ir = r - il
text il y3 ir y5
handle x3 x1: x adj1 0 maxAdj1
handle x2 t: x adj2 0 50000
handle r x1: y adj3 0 maxAdj3
path: M l y4 L x1 y2 x1 y3 x3 y3 x3 x1 x2 x1 hc t x5 x1 x4 x1 x4 y3 x6 y3 x6 y2 r y4 x6 b x6 y5 x1 y5 x1
  b Z)"},

{"swooshArrow", R"(
adjust adj1 = 25000, adj2 = 16667
a1 = pin(1, adj1, 75000); maxAdj2 = 70000*w/ss; a2 = pin(0, adj2, maxAdj2); ad1 = h*a1/100000
ad2 = ss*a2/100000; xB = r - ad2; yB = t + ssd8; alfa = 90d/14; dx0 = ssd8*tan(alfa); xC = xB - dx0
dx1 = ad1*tan(alfa); yF = yB + ad1; xF = xB + dx1; xE = xF + dx0; yE = yF + ssd8; dy2 = yE - t
dy22 = dy2/2; dy3 = h/20; yD = t + dy22 - dy3; dy4 = hd6; yP1 = hd6 + dy4; xP1 = wd6; dy5 = hd6/2
yP2 = yF + dy5; xP2 = wd4
handle xF yF: y adj1 1 75000
handle xB yB: x adj2 0 maxAdj2
path: M l b Q xP1 yP1 xB yB L xC t r yD xE yE xF yF Q xP2 yP2 l b Z)"},

{"leftCircularArrow", R"(
adjust adj1 = 12500, adj2 = -1142319, adj3 = 1142319, adj4 = 180d, adj5 = 12500
a5 = pin(0, adj5, 25000); maxAdj1 = a5*2; a1 = pin(0, adj1, maxAdj1); enAng = pin(1, adj3, 21599999)
stAng = pin(0, adj4, 21599999); th = ss*a1/100000; thh = ss*a5/100000; th2 = th/2; rw1 = wd2 + th2 - thh
rh1 = hd2 + th2 - thh; rw2 = rw1 - th; rh2 = rh1 - th; rw3 = rw2 + th2; rh3 = rh2 + th2
wtH = rw3*sin(enAng); htH = rh3*cos(enAng); dxH = rw3*cos(angle(htH, wtH))
dyH = rh3*sin(angle(htH, wtH)); xH = hc + dxH; yH = vc + dyH; rI = min(rw2, rh2); u1 = dxH*dxH
u2 = dyH*dyH; u3 = rI*rI; u4 = u1 - u3; u5 = u2 - u3; u6 = u4*u5/u1; u7 = u6/u2; u8 = 1 - u7
u9 = sqrt(u8); u10 = u4/dxH; u11 = u10/dyH; u12 = (1 + u9)/u11; u13 = angle(1, u12); u14 = u13 + 360d
u15 = if(u13, u13, u14); u16 = u15 - enAng; u17 = u16 + 360d; u18 = if(u16, u16, u17); u19 = u18 - 180d
u20 = u18 - 360d; u21 = if(u19, u20, u18); u22 = abs(u21); minAng = u22*(-1); u23 = abs(adj2)
a2 = u23*(-1); aAng = pin(minAng, a2, 0); ptAng = enAng + aAng; wtA = rw3*sin(ptAng)
htA = rh3*cos(ptAng); dxA = rw3*cos(angle(htA, wtA)); dyA = rh3*sin(angle(htA, wtA)); xA = hc + dxA
yA = vc + dyA; wtE = rw1*sin(stAng); htE = rh1*cos(stAng); dxE = rw1*cos(angle(htE, wtE))
dyE = rh1*sin(angle(htE, wtE)); xE = hc + dxE; yE = vc + dyE; wtD = rw2*sin(stAng); htD = rh2*cos(stAng)
dxD = rw2*cos(angle(htD, wtD)); dyD = rh2*sin(angle(htD, wtD)); xD = hc + dxD; yD = vc + dyD
dxG = thh*cos(ptAng); dyG = thh*sin(ptAng); xG = xH + dxG; yG = yH + dyG; dxB = thh*cos(ptAng)
dyB = thh*sin(ptAng); xB = xH - dxB; yB = yH - dyB; sx1 = xB - hc; sy1 = yB - vc; sx2 = xG - hc
sy2 = yG - vc; rO = min(rw1, rh1); x1O = sx1*rO/rw1; y1O = sy1*rO/rh1; x2O = sx2*rO/rw1
y2O = sy2*rO/rh1; dxO = x2O - x1O; dyO = y2O - y1O; dO = length(dxO, dyO); q1 = x1O*y2O; q2 = x2O*y1O
DO = q1 - q2; q3 = rO*rO; q4 = dO*dO; q5 = q3*q4; q6 = DO*DO; q7 = q5 - q6; q8 = max(q7, 0)
sdelO = sqrt(q8); ndyO = dyO*(-1); sdyO = if(ndyO, -1, 1); q9 = sdyO*dxO; q10 = q9*sdelO; q11 = DO*dyO
dxF1 = (q11 + q10)/q4; q12 = q11 - q10; dxF2 = q12/q4; adyO = abs(dyO); q13 = adyO*sdelO
q14 = DO*dxO/(-1); dyF1 = (q14 + q13)/q4; q15 = q14 - q13; dyF2 = q15/q4; q16 = x2O - dxF1
q17 = x2O - dxF2; q18 = y2O - dyF1; q19 = y2O - dyF2; q20 = length(q16, q18); q21 = length(q17, q19)
q22 = q21 - q20; dxF = if(q22, dxF1, dxF2); dyF = if(q22, dyF1, dyF2); sdxF = dxF*rw1/rO
sdyF = dyF*rh1/rO; xF = hc + sdxF; yF = vc + sdyF; x1I = sx1*rI/rw2; y1I = sy1*rI/rh2; x2I = sx2*rI/rw2
y2I = sy2*rI/rh2; dxI = x2I - x1I; dyI = y2I - y1I; dI = length(dxI, dyI); v1 = x1I*y2I; v2 = x2I*y1I
DI = v1 - v2; v3 = rI*rI; v4 = dI*dI; v5 = v3*v4; v6 = DI*DI; v7 = v5 - v6; v8 = max(v7, 0)
sdelI = sqrt(v8); v9 = sdyO*dxI; v10 = v9*sdelI; v11 = DI*dyI; dxC1 = (v11 + v10)/v4; v12 = v11 - v10
dxC2 = v12/v4; adyI = abs(dyI); v13 = adyI*sdelI; v14 = DI*dxI/(-1); dyC1 = (v14 + v13)/v4
v15 = v14 - v13; dyC2 = v15/v4; v16 = x1I - dxC1; v17 = x1I - dxC2; v18 = y1I - dyC1; v19 = y1I - dyC2
v20 = length(v16, v18); v21 = length(v17, v19); v22 = v21 - v20; dxC = if(v22, dxC1, dxC2)
dyC = if(v22, dyC1, dyC2); sdxC = dxC*rw2/rI; sdyC = dyC*rh2/rI; xC = hc + sdxC; yC = vc + sdyC
ist0 = angle(sdxC, sdyC); ist1 = ist0 + 360d; istAng0 = if(ist0, ist0, ist1); isw1 = stAng - istAng0
isw2 = isw1 + 360d; iswAng0 = if(isw1, isw1, isw2); istAng = istAng0 + iswAng0; iswAng = -iswAng0
p1 = xF - xC; p2 = yF - yC; p3 = length(p1, p2); p4 = p3/2; p5 = p4 - thh; xGp = if(p5, xF, xG)
yGp = if(p5, yF, yG); xBp = if(p5, xC, xB); yBp = if(p5, yC, yB); en0 = angle(sdxF, sdyF)
en1 = en0 + 360d; en2 = if(en0, en0, en1); sw0 = en2 - stAng; sw1 = sw0 - 360d
swAng = if(sw0, sw1, sw0); stAng0 = stAng + swAng; swAng0 = -swAng; idx = rw1*cos(45d)
idy = rh1*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy; ib = vc + idy
text il it ir ib
handle xA yA: angle adj2 minAng 0
handle xE yE: angle adj4 0 21599999
handle xF yF: radius adj1 0 maxAdj1, angle adj3 0 21599999
handle xB yB: radius adj5 0 25000
path: M xE yE L xD yD A rw2 rh2 istAng iswAng L xBp yBp xA yA xGp yGp xF yF A rw1 rh1 stAng0 swAng0 Z)"},

{"leftRightCircularArrow", R"(
adjust adj1 = 12500, adj2 = 1142319, adj3 = 20457681, adj4 = 11942319, adj5 = 12500
a5 = pin(0, adj5, 25000); maxAdj1 = a5*2; a1 = pin(0, adj1, maxAdj1); enAng = pin(1, adj3, 21599999)
stAng = pin(0, adj4, 21599999); th = ss*a1/100000; thh = ss*a5/100000; th2 = th/2; rw1 = wd2 + th2 - thh
rh1 = hd2 + th2 - thh; rw2 = rw1 - th; rh2 = rh1 - th; rw3 = rw2 + th2; rh3 = rh2 + th2
wtH = rw3*sin(enAng); htH = rh3*cos(enAng); dxH = rw3*cos(angle(htH, wtH))
dyH = rh3*sin(angle(htH, wtH)); xH = hc + dxH; yH = vc + dyH; rI = min(rw2, rh2); u1 = dxH*dxH
u2 = dyH*dyH; u3 = rI*rI; u4 = u1 - u3; u5 = u2 - u3; u6 = u4*u5/u1; u7 = u6/u2; u8 = 1 - u7
u9 = sqrt(u8); u10 = u4/dxH; u11 = u10/dyH; u12 = (1 + u9)/u11; u13 = angle(1, u12); u14 = u13 + 360d
u15 = if(u13, u13, u14); u16 = u15 - enAng; u17 = u16 + 360d; u18 = if(u16, u16, u17); u19 = u18 - 180d
u20 = u18 - 360d; u21 = if(u19, u20, u18); maxAng = abs(u21); aAng = pin(0, adj2, maxAng)
ptAng = enAng + aAng; wtA = rw3*sin(ptAng); htA = rh3*cos(ptAng); dxA = rw3*cos(angle(htA, wtA))
dyA = rh3*sin(angle(htA, wtA)); xA = hc + dxA; yA = vc + dyA; dxG = thh*cos(ptAng); dyG = thh*sin(ptAng)
xG = xH + dxG; yG = yH + dyG; dxB = thh*cos(ptAng); dyB = thh*sin(ptAng); xB = xH - dxB; yB = yH - dyB
sx1 = xB - hc; sy1 = yB - vc; sx2 = xG - hc; sy2 = yG - vc; rO = min(rw1, rh1); x1O = sx1*rO/rw1
y1O = sy1*rO/rh1; x2O = sx2*rO/rw1; y2O = sy2*rO/rh1; dxO = x2O - x1O; dyO = y2O - y1O
dO = length(dxO, dyO); q1 = x1O*y2O; q2 = x2O*y1O; DO = q1 - q2; q3 = rO*rO; q4 = dO*dO; q5 = q3*q4
q6 = DO*DO; q7 = q5 - q6; q8 = max(q7, 0); sdelO = sqrt(q8); ndyO = dyO*(-1); sdyO = if(ndyO, -1, 1)
q9 = sdyO*dxO; q10 = q9*sdelO; q11 = DO*dyO; dxF1 = (q11 + q10)/q4; q12 = q11 - q10; dxF2 = q12/q4
adyO = abs(dyO); q13 = adyO*sdelO; q14 = DO*dxO/(-1); dyF1 = (q14 + q13)/q4; q15 = q14 - q13
dyF2 = q15/q4; q16 = x2O - dxF1; q17 = x2O - dxF2; q18 = y2O - dyF1; q19 = y2O - dyF2
q20 = length(q16, q18); q21 = length(q17, q19); q22 = q21 - q20; dxF = if(q22, dxF1, dxF2)
dyF = if(q22, dyF1, dyF2); sdxF = dxF*rw1/rO; sdyF = dyF*rh1/rO; xF = hc + sdxF; yF = vc + sdyF
x1I = sx1*rI/rw2; y1I = sy1*rI/rh2; x2I = sx2*rI/rw2; y2I = sy2*rI/rh2; dxI = x2I - x1I; dyI = y2I - y1I
dI = length(dxI, dyI); v1 = x1I*y2I; v2 = x2I*y1I; DI = v1 - v2; v3 = rI*rI; v4 = dI*dI; v5 = v3*v4
v6 = DI*DI; v7 = v5 - v6; v8 = max(v7, 0); sdelI = sqrt(v8); v9 = sdyO*dxI; v10 = v9*sdelI; v11 = DI*dyI
dxC1 = (v11 + v10)/v4; v12 = v11 - v10; dxC2 = v12/v4; adyI = abs(dyI); v13 = adyI*sdelI
v14 = DI*dxI/(-1); dyC1 = (v14 + v13)/v4; v15 = v14 - v13; dyC2 = v15/v4; v16 = x1I - dxC1
v17 = x1I - dxC2; v18 = y1I - dyC1; v19 = y1I - dyC2; v20 = length(v16, v18); v21 = length(v17, v19)
v22 = v21 - v20; dxC = if(v22, dxC1, dxC2); dyC = if(v22, dyC1, dyC2); sdxC = dxC*rw2/rI
sdyC = dyC*rh2/rI; xC = hc + sdxC; yC = vc + sdyC; wtI = rw3*sin(stAng); htI = rh3*cos(stAng)
dxI = rw3*cos(angle(htI, wtI)); dyI = rh3*sin(angle(htI, wtI)); xI = hc + dxI; yI = vc + dyI
lptAng = stAng - aAng; wtL = rw3*sin(lptAng); htL = rh3*cos(lptAng); dxL = rw3*cos(angle(htL, wtL))
dyL = rh3*sin(angle(htL, wtL)); xL = hc + dxL; yL = vc + dyL; dxK = thh*cos(lptAng)
dyK = thh*sin(lptAng); xK = xI + dxK; yK = yI + dyK; dxJ = thh*cos(lptAng); dyJ = thh*sin(lptAng)
xJ = xI - dxJ; yJ = yI - dyJ; p1 = xF - xC; p2 = yF - yC; p3 = length(p1, p2); p4 = p3/2; p5 = p4 - thh
xGp = if(p5, xF, xG); yGp = if(p5, yF, yG); xBp = if(p5, xC, xB); yBp = if(p5, yC, yB)
en0 = angle(sdxF, sdyF); en1 = en0 + 360d; en2 = if(en0, en0, en1); od0 = en2 - enAng; od1 = od0 + 360d
od2 = if(od0, od0, od1); st0 = stAng - od2; st1 = st0 + 360d; st2 = if(st0, st0, st1); sw0 = en2 - st2
sw1 = sw0 + 360d; swAng = if(sw0, sw0, sw1); ist0 = angle(sdxC, sdyC); ist1 = ist0 + 360d
istAng = if(ist0, ist0, ist1); id0 = istAng - enAng; id1 = id0 - 360d; id2 = if(id0, id1, id0)
ien0 = stAng - id2; ien1 = ien0 - 360d; ien2 = if(ien1, ien1, ien0); isw1 = ien2 - istAng
isw2 = isw1 - 360d; iswAng = if(isw1, isw2, isw1); wtE = rw1*sin(st2); htE = rh1*cos(st2)
dxE = rw1*cos(angle(htE, wtE)); dyE = rh1*sin(angle(htE, wtE)); xE = hc + dxE; yE = vc + dyE
wtD = rw2*sin(ien2); htD = rh2*cos(ien2); dxD = rw2*cos(angle(htD, wtD)); dyD = rh2*sin(angle(htD, wtD))
xD = hc + dxD; yD = vc + dyD; xKp = if(p5, xE, xK); yKp = if(p5, yE, yK); xJp = if(p5, xD, xJ)
yJp = if(p5, yD, yJ); idx = rw1*cos(45d); idy = rh1*sin(45d); il = hc - idx; ir = hc + idx; it = vc - idy
ib = vc + idy
text il it ir ib
handle xA yA: angle adj2 0 maxAng
handle xE yE: angle adj4 0 21599999
handle xF yF: radius adj1 0 maxAdj1, angle adj3 0 21599999
handle xB yB: radius adj5 0 25000
path: M xL yL L xKp yKp xE yE A rw1 rh1 st2 swAng L xGp yGp xA yA xBp yBp xC yC A rw2 rh2 istAng iswAng
  L xJp yJp Z)"},
};
// clang-format on

}  // namespace

// The rows in kShapes have internal linkage, so this span is how other files can reach them. It
// copies nothing: it points at the constexpr array, which lives as long as the program, so the
// view cannot dangle. The length comes from the array type, so a row can be added or removed
// without updating a count. Both the array and the span constructor are constant expressions, so
// the span is filled in before any dynamic initializer runs and can be read from one. A
// namespace-scope const is private to its file unless an extern declaration comes before it, so
// that declaration must be visible here.
const std::span<const PresetShape> kArrowPresets(kShapes);

}  // namespace kx
