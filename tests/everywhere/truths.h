// What must be true of results, whatever the kernel says: each is held against the pictures of what it was made from, at places
// all over them. A picture strays from its faces, so what lies near them is left out.
#pragma once

#include "stage.h"

using Side = std::function<int(const VxGePoint3d& place)>;   // 1 to belong to a result, -1 not to, 0 for either

// 1 within a solid and -1 outside.
Side within(const Facets& solid);
Side outside(const Facets& solid);

void expectCombined(Stage& on, VxDb::BoolOperType operation, const Facets& blank, const Facets& tool,
                    const Facets& result);
// Union, common volume and difference: what they share counts once. Keeps all three.
void combineAll(Stage& on, const VxDb3dSolid& blank, const VxDb3dSolid& tool);
void expectSection(Stage& on, const VxDb3dSolid& solid, const VxGePlane& plane, const VxDbRegion* section);
// Those places of a sheet that belong to the result.
void expectCovered(Stage& on, const Facets& sheet, const VxDbEntity& result, const Side& belongs);
void expectCrossing(Stage& on, const VxDbEntity& one, const VxDbEntity& other, double length);
void expectAlong(Stage& on, const VxDbEntity& made, const VxDbCurve& curve);   // as its border or within it
void expectThickened(Stage& on, const Facets& sheet, double thickness, const VxDb3dSolid& solid);
// Along z, on what is nearest above and below the curve.
void expectProjected(Stage& on, const VxDbCurve& curve, const VxDbEntity& body, const VxArray<VxDbEntity*>& lines);
// The part of a sheet that was picked, between lines along z through a closed curve.
void expectTrimmed(Stage& on, const Facets& sheet, const VxDbCurve& curve, const VxGePoint3d& pick,
                   const VxDbEntity& left);
// The smallest radius with which a line bends.
double sharpestBend(const Stage& on, const VxDbCurve& line);
