// What all tests of edits share: a successful edit must give the expected volume and keep every face known; a failed
// one must leave the body unchanged.
#pragma once

#include "../kernelTest.h"

#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>

#include <functional>

namespace kel::test {

constexpr double kMustFail = 0;

struct EditCase
{
  const char* name;
  TopoDS_Shape body;
  std::function<Status(Body&)> edit;
  double volume;      // kMustFail if the edit must be refused
  size_t faces = 0;   // 0 if it must not change
};

void check(const EditCase&);

TopoDS_Shape block(double x, double y, double z);                               // one corner at the origin
TopoDS_Shape drilled(const TopoDS_Shape&, double x, double y, double radius);   // vertical hole through the whole body

// A rectangle with rounded corners, centred on the z axis. A circle if the radius is half of both sides.
struct RoundRectangle
{
  double length, width, radius;
};
TopoDS_Shape outline(const RoundRectangle&, double height);

// Returns a block whose walls are inclined inwards by `draft`, with fillets of radius `corner` on its vertical edges
// and then of radius `top` around its top.
TopoDS_Shape roundedFrustum(double length, double width, double height, double draft, double corner, double top);

// These functions find an entity by its position. The test fails if there is none.
Face* faceAt(const Body&, const gp_Dir& normal);   // the outermost flat face with this normal
Face* firstCurvedFace(const Body&);
Edge* edgeAt(const Body&, const gp_Pnt& middle);
Vertex* vertexAt(const Body&, const gp_Pnt&);

}   // namespace kel::test
