// dbConvert.h
//
// Conversions between entities and geometry, and other small services around entities. Objects that are returned by
// pointer are new and belong to the caller; arguments stay the caller's.
//
//   entity                                          geometry
//   line                                            VxGeLineSeg3d
//   circle, arc                                     VxGeCircArc3d
//   ellipse                                         VxGeEllipArc3d
//   ray, endless line                               VxGeRay3d, VxGeLine3d
//   polyline of segments and arcs                   VxGeCompositeCurve3d, also of a single piece
//   polyline that is a curve's control frame        VxGeNurbCurve3d of degree 2 or 3 over its vertices
//   spline, and what derives from it                VxGeNurbCurve3d with the same parameters
//
// and back; a flat chain of segments and arcs becomes a lightweight polyline.
#pragma once

#include "dbCurves.h"

class VxDbDatabase;

// Always succeeds for a usable curve: a chain that is not planar becomes a 3D polyline or a spline. If a normal is
// given, that of a planar result points to the same side, and arcs run counter-clockwise about it.
Velt::ErrorStatus vxdbConvertGelibCurveToVxDbCurve(const VxGeCurve3d* curve, VxDbCurve*& out,
                                                   const VxGeVector3d* normal = nullptr,
                                                   const VxGeTol& tol = VxGeContext::gTol);
Velt::ErrorStatus vxdbConvertVxDbCurveToGelibCurve(const VxDbCurve* curve, VxGeCurve3d*& out,
                                                   const VxGeTol& tol = VxGeContext::gTol);
Velt::ErrorStatus vxdbConvertEntityToSpline(const VxDbEntity* entity, VxDbSpline*& spline);

// Velt::InvalidInput for entities without thickness.
Velt::ErrorStatus vxdbGetEntityThickness(const VxDbEntity* entity, double& thickness, VxGeVector3d& normal);
Velt::ErrorStatus vxdbSetEntityThickness(VxDbEntity* entity, double thickness);

// Joins curves that follow each other, given in any order and direction, into one. Velt::InvalidInput unless all of
// them form one chain.
Velt::ErrorStatus vxdbJoinEntities(const VxArray<VxDbEntity*>& curves, VxDbEntity*& joined);
// Joins lines into as few polylines as possible. Velt::InvalidInput, and no polyline, if one of the entities is not a
// line.
Velt::ErrorStatus vxdbJoinLinesIntoPolylines(const VxArray<VxDbEntity*>& lines, VxArray<VxDbEntity*>& polylines);

// Adds a new entity to the current space of the database, or of the working database if that is null. The entity stays
// open for write. If this fails, it still belongs to the caller. The last two arguments have no effect.
Velt::ErrorStatus vxdbPostToDb(VxDbEntity* entity, VxDbDatabase* database = nullptr, bool = true,
                               const wchar_t* = nullptr);

// True if sections cut the entity: never for the entities of this library.
bool vxdbIsObjectSectionable(const VxDbEntity* entity);

// --- the user coordinate system of the working database; without such a database it is the world's

VxGeMatrix3d getWcsToUcsMatrix();
bool vxdbWcs2Ucs(const VxGePoint3d& point, VxGePoint3d& out, bool asVector);
bool vxdbUcs2Wcs(const VxGePoint3d& point, VxGePoint3d& out, bool asVector);
void cvwtu(double point[3]);
void cvwtuv(double vector[3]);
