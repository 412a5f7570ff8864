// Points on faces, and on which side of a body a point lies.
#pragma once

#include <TopAbs_State.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>
#include <gp_Pnt2d.hxx>

#include <memory>
#include <optional>
#include <vector>

class BRepAdaptor_Surface;

namespace kel {

struct FacePoint
{
  gp_Pnt point;
  gp_Dir normal;   // outward when the face bounds a solid
};

// Returns a point well inside the borders of the face. Nothing if the face is damaged or a sliver.
std::optional<FacePoint> innerPoint(const TopoDS_Face& face);

// Returns the parameters of a point's projection on a plane, cylinder, cone, sphere or torus.
gp_Pnt2d projectedParameters(const BRepAdaptor_Surface&, const gp_Pnt&);

// Returns the normal of a face at the projection of a point.
std::optional<gp_Dir> normalAt(const TopoDS_Face& face, const gp_Pnt& point);

// Tells for many points whether they lie inside a body, which is prepared for that only once.
class PointClassifier
{
public:
  explicit PointClassifier(const TopoDS_Shape& body);
  TopAbs_State classify(const gp_Pnt& point) const;   // with respect to the solids of the body

private:
  struct Solid;
  std::vector<std::shared_ptr<Solid>> solids;
};

}   // namespace kel
