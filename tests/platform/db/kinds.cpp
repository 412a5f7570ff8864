/*
 * Builds the sample entities that the tests run over, and turns an entity into bytes so that two
 * of them can be compared. The list pairs a name with a factory, and each call of a factory makes
 * a new entity, so a test may change it or give it away without affecting another. The factories
 * build the shape and then pass it through dressed, directly or by way of upright, which gives it
 * the common properties. Comparing bytes finds a difference in any field that is filed, without
 * code for each kind.
 */
#include "kinds.h"

#include "dbFaces.h"
#include "dbHatch.h"
#include "dbMemoryFiler.h"
#include "dbSpline.h"

namespace {
// About (0.27, 0.53, 0.80), a unit vector along none of the axes. Code that confuses the plane of
// an entity with the world's xy plane gives visibly wrong results with it.
const VxGeVector3d tilted = VxGeVector3d(1, 2, 3).normal();

// Sets the thickness, if the kind has one, and the properties that every entity has.
template<class T>
std::unique_ptr<VxDbEntity> dressed(std::unique_ptr<T> entity)
{
  entity->setColorIndex(3);
  entity->setLinetypeScale(2.5);
  return entity;
}
template<class T>
std::unique_ptr<VxDbEntity> upright(std::unique_ptr<T> entity)
{
  // Not every kind has a thickness, so this is a template of its own, and it must run while the
  // static type is still known. After dressed only the base class is left.
  entity->setThickness(1.25);
  return dressed(std::move(entity));
}

std::unique_ptr<VxDbPolyline> polyline(const VxGeVector3d& normal, bool closed)
{
  auto made = std::make_unique<VxDbPolyline>();
  made->addVertexAt(0, {0, 0}, 0.0, 0.1, 0.2);
  made->addVertexAt(1, {4, 0}, 0.5, 0.2, 0.4);
  made->addVertexAt(2, {4, 3}, -0.25, 0.4, 0.0);
  // The last vertex leaves the remaining arguments to their defaults, while the three before it
  // set them, so both forms are covered.
  made->addVertexAt(3, {-1, 5});
  made->setNormal(normal);
  made->setElevation(2.0);
  made->setClosed(closed);
  return made;
}

VxGePoint3dArray corners()
{
  // The five points do not lie in one plane, so a kind that flattens its points or loses z is
  // noticed.
  VxGePoint3dArray points;
  for (const VxGePoint3d& point : {VxGePoint3d(0, 0, 0), VxGePoint3d(3, 1, 0), VxGePoint3d(4, 5, 1),
                                   VxGePoint3d(1, 6, -2), VxGePoint3d(-2, 3, 0.5)})
    points.append(point);
  return points;
}

VxGeFitData roundFit()
{
  VxGeFitData fit;
  fit.points = corners();
  // Closing is asked for by the flag alone. The last point, (-2, 3, 0.5), does not repeat the
  // first.
  fit.periodic = true;
  return fit;
}
}   // namespace

const std::vector<EntityKind>& entityKinds()
{
  // Being local, the list is made on the first call, whatever the order in which the files'
  // globals are initialised, and the returned reference stays valid. Making the list runs no
  // factory, so tilted is not needed yet.
  static const std::vector<EntityKind> kinds = {
    {"line",
     [] {
       auto line = std::make_unique<VxDbLine>(VxGePoint3d(1, 2, 3), VxGePoint3d(4, 6, 3));
       // The line runs along (3, 4, 0), which is not at a right angle to this normal. So the
       // normal cannot be derived from the end points and must be filed itself.
       line->setNormal(tilted);
       return upright(std::move(line));
     }},
    {"arc", [] { return upright(std::make_unique<VxDbArc>(VxGePoint3d(1, 2, 3), tilted, 2.0, 0.5, 4.0)); }},
    {"circle", [] { return upright(std::make_unique<VxDbCircle>(VxGePoint3d(1, 2, 3), tilted, 2.0)); }},
    {"ellipse",
     [] {
       // Taking the axis from perpVector keeps it at a right angle to the normal, whatever tilted
       // is.
       return dressed(
         std::make_unique<VxDbEllipse>(VxGePoint3d(1, 2, 3), tilted, tilted.perpVector() * 3.0, 0.4, 0.3, 5.0));
     }},
    {"ray",
     [] {
       auto ray = std::make_unique<VxDbRay>();
       ray->setBasePoint({1, 2, 3});
       ray->setUnitDir(tilted);
       return dressed(std::move(ray));
     }},
    {"xline",
     [] {
       auto line = std::make_unique<VxDbXline>();
       line->setBasePoint({1, 2, 3});
       line->setUnitDir(tilted);
       return dressed(std::move(line));
     }},
    {"point",
     [] {
       auto point = std::make_unique<VxDbPoint>(VxGePoint3d(1, 2, 3));
       point->setNormal(tilted);
       point->setEcsRotation(0.7);
       return upright(std::move(point));
     }},
    {"splineOfFitPoints",
     [] { return dressed(std::make_unique<VxDbSpline>(corners(), VxGeVector3d(1, 0, 0), VxGeVector3d(0, 1, 0))); }},
    {"splinePeriodic", [] { return dressed(std::make_unique<VxDbSpline>(VxGeNurbCurve3d(roundFit()))); }},
    {"splineRational",
     [] {
       // A circular arc cannot be expressed exactly by a spline without weights, so this gives a
       // rational curve.
       const VxGeCircArc3d arc({1, 2, 3}, tilted, tilted.perpVector(), 2.0, 0.5, 4.0);
       return dressed(std::make_unique<VxDbSpline>(VxGeNurbCurve3d(arc)));
     }},
    {"splineEmpty", [] { return dressed(std::make_unique<VxDbSpline>()); }},
    {"polyline", [] { return upright(polyline(tilted, false)); }},
    {"polylineClosed", [] { return upright(polyline(VxGeVector3d::kZAxis, true)); }},
    {"polyline2d",
     [] {
       VxArray<double> bulges;
       // One value for each of the five corners, with both signs and zero among them.
       for (const double bulge : {0.5, 0.0, -1.0, 0.0, 0.3})
         bulges.append(bulge);
       auto made = std::make_unique<VxDb2dPolyline>(VxDb::kSimplePoly, corners(), 1.5, true, 0.2, 0.3, &bulges);
       made->setNormal(tilted);
       return upright(std::move(made));
     }},
    {"polyline2dFitted",
     [] { return upright(std::make_unique<VxDb2dPolyline>(VxDb::kQuadSplinePoly, corners(), 1.5)); }},
    {"polyline3d", [] { return dressed(std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, corners(), true)); }},
    {"face",
     [] {
       auto face = std::make_unique<VxDbFace>(VxGePoint3d(0, 0, 0), VxGePoint3d(2, 0, 1), VxGePoint3d(2, 3, 2),
                                              VxGePoint3d(0, 3, 1));
       face->makeEdgeInvisibleAt(2);
       return dressed(std::move(face));
     }},
    {"solid",
     [] {
       // The corners go in zigzag, not around the outline: the edge follows the first, second,
       // fourth and third point.
       return upright(std::make_unique<VxDbSolid>(VxGePoint3d(0, 0, 1), VxGePoint3d(4, 0, 1), VxGePoint3d(1, 2, 1),
                                                  VxGePoint3d(3, 2, 1)));
     }},
    {"trace",
     [] {
       return upright(std::make_unique<VxDbTrace>(VxGePoint3d(0, 0, 0), VxGePoint3d(0, 1, 1), VxGePoint3d(5, 0, 0),
                                                  VxGePoint3d(5, 1, 1)));
     }},
    {"polyFaceMesh",
     [] {
       auto mesh = std::make_unique<VxDbPolyFaceMesh>();
       // The vertices come before the faces, whose numbers count them from 1. A negative number
       // means the same vertex but hides the edge that starts there, and the second face has only
       // three corners.
       for (const VxGePoint3d& corner : corners())
         mesh->appendVertex(VxDbPolyFaceMeshVertex(corner));
       mesh->appendFaceRecord(VxDbFaceRecord(1, 2, -3, 4));
       mesh->appendFaceRecord(VxDbFaceRecord(1, -4, 5));
       return dressed(std::move(mesh));
     }},
    {"mline",
     [] {
       auto mline = std::make_unique<VxDbMline>();
       for (const VxGePoint3d& corner : {VxGePoint3d(0, 0, 0), VxGePoint3d(5, 0, 0), VxGePoint3d(5, 4, 0)})
         mline->appendVertex(corner);
       return dressed(std::move(mline));
     }},
    {"hatch",
     [] {
       auto hatch = std::make_unique<VxDbHatch>();
       hatch->setNormal(tilted);
       hatch->setElevation(2.0);
       hatch->setPattern(VxDbHatch::kPreDefined, L"BRICKS");
       // The pointers carry no type, so both arrays must have the same length and order: types[i]
       // tells what edges[i] points to.
       VxArray<void*> edges;
       VxArray<int> types;
       // The centre lies 2.0 along the normal, the same as the elevation set above, so the circle
       // is in the plane of the hatch.
       edges.append(new VxGeCircArc3d(VxGePoint3d() + tilted * 2.0, tilted, 3.0));
       types.append(VxDbHatch::kCircArc);
       hatch->appendLoop(VxDbHatch::kExternal, edges, types);
       return dressed(std::move(hatch));
     }},
    {"polyline3dFitted",
     [] { return dressed(std::make_unique<VxDb3dPolyline>(VxDb::kCubicSplinePoly, corners(), true)); }},
  };
  return kinds;
}

std::vector<UInt8> contentOf(const VxDbEntity& entity)
{
  VxDbCopyFiler filer;
  entity.dwgOut(&filer);
  return filer.buffer().bytes();
}
