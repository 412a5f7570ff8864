/*
 * Runs an edit on a body and holds the result against what its case expects, and builds the
 * blocks, outlines and lookups that such cases need. `check` numbers the faces by colour and notes
 * the geometry before the edit, so that it can afterwards recognise survivors and see whether the
 * shared shape was touched. After a refused edit it compares faces, edges and tree with their
 * earlier state and stops. After a successful one it goes on to volume, soundness and saving. The
 * lookups search by position and report a test failure if nothing is there.
 */
#include "editTest.h"

#include "../save/samples.h"
#include "blend/blends.h"
#include "planar.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "tree/attribs.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeWedge.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <cmath>
#include <sstream>

namespace kel::test {

namespace {

// Returns geometry and topology as text, without the flags that the engine sets when it has looked at a shape.
std::string written(const TopoDS_Shape& shape)
{
  std::stringstream text;
  BRepTools::Write(shape, text, false, false, TopTools_FormatVersion_CURRENT);
  std::string line, all;
  // The flags stand on lines of their own with seven digits, such as 0101000. A line is kept if it
  // has another length or any character besides 0 and 1.
  while (std::getline(text, line))
    if (line.size() != 7 || line.find_first_not_of("01") != std::string::npos)
      all += line + '\n';
  return all;
}

}   // namespace

void check(const EditCase& c)
{
  SCOPED_TRACE(c.name);
  const BodyPtr body = bodyFrom(c.body);
  ASSERT_TRUE(body);
  // Each face gets its own index as colour and loses its origin. So a face that still has colour i
  // after the edit is the old face i, and a new face needs an origin of its own to be recognised.
  for (Face* face : body->faces)
    changeAttribs(*face, [&](KelAttribs& attribs) {
      attribs.color = KelAccess::index(*face);
      attribs.origin.reset();
    });
  const std::vector<Face*> faces = body->faces;
  const std::vector<Edge*> edges = body->edges;
  const TopoDS_Shape shape = shapeOf(*body);
  const std::string before = written(shape), tree = describe(*body);

  const Status status = c.edit(*body);

  EXPECT_TRUE(written(shape) == before) << "copies of the body share this shape";
  EXPECT_EQ(treeFault(*body), "");
  if (c.volume == kMustFail)
  {
    EXPECT_NE(status, Velt::Ok) << volumeOf(shapeOf(*body));
    EXPECT_EQ(body->faces, faces);
    EXPECT_EQ(body->edges, edges);
    EXPECT_EQ(describe(*body), tree);
    return;
  }
  ASSERT_EQ(status, Velt::Ok);
  const TopoDS_Shape after = shapeOf(*body);
  EXPECT_NEAR(volumeOf(after), c.volume, 1e-6 * c.volume);
  EXPECT_EQ(flawOf(after), "");
  EXPECT_FALSE(crossesItself(after));
  EXPECT_EQ(body->faces.size(), c.faces ? c.faces : faces.size());
  for (size_t i = 0; i < faces.size(); ++i)
  {
    // An edit may delete faces, so the old pointer must be looked up before its attributes are
    // read.
    if (asFace(faces[i]))
    {
      EXPECT_EQ(attribsOf(*faces[i]).color, i);
    }
  }
  for (const Face* face : body->faces)
    EXPECT_TRUE(attribsOf(*face).color || attribsOf(*face).origin) << "nobody knows where a face comes from";
  EXPECT_TRUE(restored(saved({body.get()})).ok) << "the drawing would lose it";
}

TopoDS_Shape block(double x, double y, double z)
{
  return BRepPrimAPI_MakeBox(x, y, z).Shape();
}

TopoDS_Shape drilled(const TopoDS_Shape& body, double x, double y, double radius)
{
  return engineBoolean(Combine::subtract, body,
                       BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(x, y, -1), gp::DZ()), radius, 1000).Shape())
    .shape;
}

TopoDS_Shape outline(const RoundRectangle& section, double height)
{
  const auto [length, width, radius] = section;
  const double x = length / 2, y = width / 2;
  if (radius == x && radius == y)
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ({{0, 0, height}, gp::DZ()}, radius)));
  BRepBuilderAPI_MakeWire wire;
  const gp_Pnt2d corners[] = {{x, y}, {-x, y}, {-x, -y}, {x, -y}};
  for (int i = 0; i < 4; ++i)
  {
    // `on` runs along the side to the next corner and `in` points into the rectangle. For 20 x 10
    // with radius 3, corner (10, 5) gets an arc from (10, 2) over about (9.12, 4.12) to (7, 5),
    // then a line to (-7, 5). The radius must stay below half the shorter side here, or a line
    // would have no length.
    const gp_Vec2d on(gp_Dir2d(gp_Vec2d(corners[i], corners[(i + 1) % 4]))), in(-on.Y(), on.X());
    const auto at = [&](const gp_Pnt2d& corner, const gp_Vec2d& way) {
      const gp_Pnt2d place = corner.Translated(way);
      return gp_Pnt(place.X(), place.Y(), height);
    };
    if (radius > 0)
      wire.Add(BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(at(corners[i], in * radius),
                                                          at(corners[i], (on + in) * (radius * (1 - M_SQRT1_2))),
                                                          at(corners[i], on * radius))
                                         .Value()));
    wire.Add(BRepBuilderAPI_MakeEdge(at(corners[i], on * radius), at(corners[(i + 1) % 4], on * -radius)));
  }
  return wire.Wire();
}

TopoDS_Shape roundedFrustum(double length, double width, double height, double draft, double corner, double top)
{
  const double in = height * std::tan(draft);
  // The wedge narrows along its own y axis. These axes turn that one upwards, so the block stands
  // on z = 0 and reaches from -width to 0 along y.
  TopoDS_Shape body = bodyForm(BRepPrimAPI_MakeWedge(gp_Ax2({}, gp::DY().Reversed(), gp::DX()), length, height, width,
                                                     in, in, length - in, width - in)
                                 .Shape());
  for (const bool areUpright : {true, false})
  {
    const double radius = areUpright ? corner : top;
    std::vector<EdgeBlend> edges;
    // Both groups of edges reach the top, but only the upright ones also touch the floor. The
    // edges are collected anew in the second pass, so the rim includes the arcs of the corner
    // fillets.
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (const Bnd_Box box = boxOf(edge);
          radius > 0 && box.CornerMax().Z() > height - 1e-3 && (box.CornerMin().Z() < 1e-3) == areUpright)
        edges.push_back({TopoDS::Edge(edge), radius});
    if (!edges.empty())
      body = blendEdges(body, edges).shape;
  }
  return body;
}

Face* faceAt(const Body& body, const gp_Dir& normal)
{
  Face* found = nullptr;
  double farthest = -HUGE_VAL;
  // Several faces may share a normal, as on a step. The one with the greatest distance along the
  // normal wins, and of equal ones the first.
  for (Face* face : body.faces)
    if (const auto plane = planeOf(face->shape); plane && plane->Axis().Direction().IsEqual(normal, 1e-6))
      if (const double place = gp_Vec(gp::Origin(), plane->Location()).Dot(normal); place > farthest)
      {
        farthest = place;
        found = face;
      }
  EXPECT_TRUE(found);
  return found;
}

Face* firstCurvedFace(const Body& body)
{
  for (Face* face : body.faces)
    if (!planeOf(face->shape))
      return face;
  ADD_FAILURE() << "no curved face";
  return nullptr;
}

Edge* edgeAt(const Body& body, const gp_Pnt& middle)
{
  for (Edge* edge : body.edges)
  {
    const BRepAdaptor_Curve curve(edge->shape);
    if (curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2).Distance(middle) < 1e-6)
      return edge;
  }
  ADD_FAILURE() << "no edge there";
  return nullptr;
}

Vertex* vertexAt(const Body& body, const gp_Pnt& point)
{
  for (Vertex* vertex : body.vertices)
    if (BRep_Tool::Pnt(vertex->shape).Distance(point) < 1e-6)
      return vertex;
  ADD_FAILURE() << "no vertex there";
  return nullptr;
}

}   // namespace kel::test
