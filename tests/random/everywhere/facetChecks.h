// Checks of results that do not rely on the kernel: at points all over them, results are compared with the facets of what they were
// made from. Facets deviate from their faces, so points near the faces are left out.
#pragma once

#include "stage.h"

// 1 if the point must belong to a result, -1 if it must not, 0 for either.
using Side = std::function<int(const VxGePoint3d& place)>;

// 1 inside a solid, -1 outside, and 0 near its faces. `outside` is the reverse.
Side within(const Facets& solid);
Side outside(const Facets& solid);

void expectCombined(Stage& on, VxDb::BoolOperType operation, const Facets& blank, const Facets& tool,
                    const Facets& result);
// Unites, intersects and subtracts two solids, checks that the volumes of the results match, and keeps all three.
void combineAll(Stage& on, const VxDb3dSolid& blank, const VxDb3dSolid& tool);
void expectSection(Stage& on, const VxDb3dSolid& solid, const VxGePlane& plane, const VxDbRegion* section);
// Checks which places of a sheet are still there in the result.
void expectCovered(Stage& on, const Facets& sheet, const VxDbEntity& result, const Side& belongs);
void expectCrossing(Stage& on, const VxDbEntity& one, const VxDbEntity& other, double length);
void expectAlong(Stage& on, const VxDbEntity& made, const VxDbCurve& curve);   // on its surface, or inside a solid
void expectThickened(Stage& on, const Facets& sheet, double thickness, const VxDb3dSolid& solid);
// Checks lines that are the projection of a curve along z, to the nearest faces above and below it.
void expectProjected(Stage& on, const VxDbCurve& curve, const VxDbEntity& body, const VxArray<VxDbEntity*>& lines);
// Checks that a sheet trimmed by a closed curve, projected along z, has nothing left beyond the side that was picked.
void expectTrimmed(Stage& on, const Facets& sheet, const VxDbCurve& curve, const VxGePoint3d& pick,
                   const VxDbEntity& left);
// Returns the smallest radius of curvature of a line.
double smallestRadius(const Stage& on, const VxDbCurve& line);
