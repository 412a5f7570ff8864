// One frame for all edits: an edit either does what a formula says, and every face is still known, or it fails and
// nothing has changed.
#pragma once

#include "../kernelTest.h"

#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>

#include <functional>

namespace kel::test {

struct EditCase
{
  const char* name;
  TopoDS_Shape body;
  std::function<Status(Body&)> edit;
  double volume;      // 0: has to fail
  size_t faces = 0;   // 0: as before
};

void check(const EditCase&);

TopoDS_Shape block(double x, double y, double z);                               // from the origin
TopoDS_Shape drilled(const TopoDS_Shape&, double x, double y, double radius);   // upwards, all through

// About the middle, a circle where nothing but its corners is left.
struct RoundRectangle
{
  double length, width, radius;
};
TopoDS_Shape outline(const RoundRectangle&, double height);

// From the floor up, with walls that lean inwards by this angle: first its corners are rounded, then its top.
TopoDS_Shape lid(double length, double width, double height, double draft, double corner, double top);

// Found by place; the test fails when there is none.
Face* faceAt(const Body&, const gp_Dir& normal);   // the outermost flat one in that direction
Face* bentFace(const Body&);                       // the first one
Edge* edgeAt(const Body&, const gp_Pnt& middle);
Vertex* vertexAt(const Body&, const gp_Pnt&);

}   // namespace kel::test
