/*
 * Answers questions about single points with the engine's own tools: a point within a face, the
 * normal there, and how a point lies to a body. Normals are taken from the bare surface and
 * flipped for reversed faces. For a body, the constructor loads one classifier for each solid, and
 * classify() asks them in turn until one contains the point.
 */
#include "pointsOnFaces.h"

#include "shapes.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <IntTools_Context.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

std::optional<FacePoint> innerPoint(const TopoDS_Face& face)
{
  const Handle(IntTools_Context) context = new IntTools_Context;
  gp_Pnt point;
  gp_Pnt2d at;
  gp_Dir normal;
  // PointInFace returns 0 on success. The normal can still fail after that, where the surface has
  // none.
  if (BOPTools_AlgoTools3D::PointInFace(face, point, at, context) != 0 ||
      !BOPTools_AlgoTools3D::GetNormalToSurface(BRep_Tool::Surface(face), at.X(), at.Y(), normal))
    return {};
  return FacePoint{point, face.Orientation() == TopAbs_REVERSED ? normal.Reversed() : normal};
}

gp_Pnt2d projectedParameters(const BRepAdaptor_Surface& surface, const gp_Pnt& point)
{
  double u = 0, v = 0;
  switch (surface.GetType())
  {
  case GeomAbs_Plane: ElSLib::Parameters(surface.Plane(), point, u, v); break;
  case GeomAbs_Cylinder: ElSLib::Parameters(surface.Cylinder(), point, u, v); break;
  case GeomAbs_Cone: ElSLib::Parameters(surface.Cone(), point, u, v); break;
  case GeomAbs_Sphere: ElSLib::Parameters(surface.Sphere(), point, u, v); break;
  // Every type not listed above is read as a torus, so callers must rule out splines and other
  // surfaces first.
  default: ElSLib::Parameters(surface.Torus(), point, u, v);
  }
  return {u, v};
}

std::optional<gp_Dir> normalAt(const TopoDS_Face& face, const gp_Pnt& point)
{
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(point, Precision::Confusion());
  gp_Dir normal;
  if (!BOPTools_AlgoTools3D::GetNormalToSurface(surface, at.X(), at.Y(), normal))
    return {};
  return face.Orientation() == TopAbs_REVERSED ? normal.Reversed() : normal;
}

struct PointClassifier::Solid
{
  Bnd_Box box;
  // Mutable because Perform() keeps its result in the classifier, while classify() is const.
  // Copies of a PointClassifier share these objects, so calls on them must not overlap.
  mutable BRepClass3d_SolidClassifier classifier;
};

// Returns the number of poles of a spline surface; 0 for all others.
static int countPoles(const Adaptor3d_Surface& surface)
{
  if (surface.GetType() == GeomAbs_OffsetSurface)
    return countPoles(*surface.BasisSurface());
  const bool isSpline = surface.GetType() == GeomAbs_BSplineSurface || surface.GetType() == GeomAbs_BezierSurface;
  return isSpline ? surface.NbUPoles() * surface.NbVPoles() : 0;
}

// Returns the solid with its simplest face first. The engine projects every point on the first face, which takes long
// on a spline surface.
static TopoDS_Shape withPlainestFaceFirst(const TopoDS_Shape& solid)
{
  std::vector<TopoDS_Shape> faces = entitiesOf(solid, TopAbs_FACE);
  // The first of several equals wins, so a solid whose first face has no poles is returned
  // unchanged.
  const auto plainest = std::min_element(faces.begin(), faces.end(), [](const auto& one, const auto& other) {
    return countPoles(BRepAdaptor_Surface(TopoDS::Face(one), false)) <
           countPoles(BRepAdaptor_Surface(TopoDS::Face(other), false));
  });
  if (plainest == faces.begin())
    return solid;
  // With 16, 9, 0 and 4 poles, the order becomes 0, 16, 9, 4.
  std::rotate(faces.begin(), plainest, plainest + 1);
  return compoundOf(shellsOf(faces));
}

PointClassifier::PointClassifier(const TopoDS_Shape& body)
{
  for (const TopoDS_Shape& solid : entitiesOf(body, TopAbs_SOLID))
  {
    solids.push_back(std::make_shared<Solid>());
    solids.back()->box = boxOf(solid);
    solids.back()->classifier.Load(withPlainestFaceFirst(solid));
  }
}

TopAbs_State PointClassifier::classify(const gp_Pnt& point) const
{
  TopAbs_State state = TopAbs_OUT;
  for (const auto& solid : solids)
  {
    // A cheap test that spares the classifier: outside the box, a point can be neither in the
    // solid nor on it.
    if (solid->box.IsOut(point))
      continue;
    solid->classifier.Perform(point, Precision::Confusion());
    if (solid->classifier.State() == TopAbs_IN)
      return TopAbs_IN;
    // The search goes on, because a point on the border of one solid may be inside another, and IN
    // outranks ON.
    if (solid->classifier.State() == TopAbs_ON)
      state = TopAbs_ON;
  }
  return state;
}

}   // namespace kel
