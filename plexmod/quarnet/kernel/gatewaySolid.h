// gatewaySolid.h
//
// Functions that make bodies from dimensions and curves, and combine, cut and stitch bodies. Arguments and results are
// those of the kernel functions with the same names (kelSolid.h, kelSurf.h), which also tell what happens to the bodies
// passed in. If there is no kernel, they return KernelFailure and do not load it.
#pragma once

#include "dbTypes.h"
#include "kelTypes.h"
#include "quarnetApi.h"

#include <vector>

class VxDbCurve;
class VxDbPolyline;
class VxGeCurve3d;
class VxGePlane;

namespace VxDbKel {

using ES = Velt::ErrorStatus;

// --- from dimensions and curves

QUARNET_API ES box(double length, double width, double height, BODY*& body);
QUARNET_API ES wedge(double length, double width, double height, BODY*& body);
QUARNET_API ES frustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body);
QUARNET_API ES sphere(const VxGePoint3d& center, double radius, BODY*& body);
QUARNET_API ES torus(const VxGePoint3d& center, double majorRadius, double minorRadius, BODY*& body);
QUARNET_API ES pyramid(double height, double xRadius, double yRadius, double topRadius, unsigned sides, BODY*& body);

QUARNET_API ENTITY* ellipse(const VxGePoint3d& center, const VxGeVector3d& normal, const VxGeVector3d& majorAxis,
                            double ratio, double startAngle, double endAngle, bool flag);
QUARNET_API ES wireFromVxDbPolyline(const VxDbPolyline* polyline, BODY*& wire, bool flag);
QUARNET_API ES wireFromVxDbCurve(const VxDbCurve* curve, BODY*& wire);
QUARNET_API BODY* sheetFromVxGeCurve(const VxGeCurve3d& curve);
QUARNET_API BODY* planarSheet(const VxArray<VxGePoint3d>& points, bool flag);

// --- from other bodies

QUARNET_API ES createBodyFromFaces(BODY*& body, FACE* const* faces, size_t count, bool flag1, bool flag2);
QUARNET_API ES explodeBody(BODY* body, std::vector<BODY*>& pieces);
QUARNET_API ES separateBody(BODY* body, VxArray<void*>& lumps);

// --- combining and stitching

QUARNET_API ES booleanBodies(VxDb::BoolOperType operation, BODY*& tool, BODY*& blank);   // the result is in blank
QUARNET_API ES booleanRegions(VxDb::BoolOperType operation, BODY*& own, BODY*& other);   // the result is in own
QUARNET_API ES boolStitch(BODY*& blank, BODY*& tool);
QUARNET_API ES stitchSurfaces(BODY*& result, BODY* const* sheets, size_t count, bool flag);
QUARNET_API ES stitchToSolid(BODY*& result, BODY* const* sheets, size_t count, bool flag);
QUARNET_API ES sculptWithSheets(BODY* body, bool flag1, bool flag2, double tolerance, const VxArray<void*>& sheets,
                                const VxArray<int>& flags, BODY*& result);

// --- cutting and cleaning

QUARNET_API ES sliceBodyBySheet(BODY*& sheet, BODY*& solid, BODY*& one, BODY*& two);
QUARNET_API ES sectionBody(const BODY* first, const BODY* second, BODY*& section);
// Cuts the body by a plane. `body` keeps the part on the side of the plane's normal. `section` receives the other part,
// which is deleted instead if `keep` is false. `cut` tells whether the plane divides the body.
QUARNET_API ES sectionByPlane(BODY*& body, const VxGePlane& plane, bool keep, bool& cut, BODY*& section);
QUARNET_API ES imprint(BODY* tool, BODY* body, bool flag);
QUARNET_API ES cleanEntity(ENTITY* entity);
QUARNET_API ES cleanBodyEntities(const VxArray<ENTITY*>& entities);

}   // namespace VxDbKel
