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

// A point well inside the borders of the face; none when the face is damaged or a sliver.
std::optional<FacePoint> innerPoint(const TopoDS_Face& face);

// The parameters of a point's foot on a plane, cylinder, cone, ball or ring.
gp_Pnt2d footOn(const BRepAdaptor_Surface&, const gp_Pnt&);

// The face's normal at the foot of a point.
std::optional<gp_Dir> normalAt(const TopoDS_Face& face, const gp_Pnt& point);

// Asks one body about many points; what it learns about the body is kept until it goes.
class Locator
{
public:
  explicit Locator(const TopoDS_Shape& body);
  TopAbs_State locate(const gp_Pnt& point) const;   // with respect to the solids of the body

private:
  struct Solid;
  std::vector<std::shared_ptr<Solid>> solids;
};

}   // namespace kel
