/*
 * Builds shapes with Open CASCADE as input for save tests and runs the save and restore calls on
 * strings in memory. Small helpers make splines, wires, faces and compounds, which samples()
 * combines with primitives and boolean results into a list of named shapes. A test turns such a
 * shape into a body, may give it attributes with addAttributes, and passes its entities to saved;
 * restored reads the stream back and itself checks that status, error number and entity list
 * agree.
 */
#include "samples.h"

#include "kelSave.h"
#include "tree/attribs.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepOffsetAPI_MakeOffsetShape.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRep_Builder.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_OffsetCurve.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <gp_Elips.hxx>

namespace kel::test {
namespace {

// Interpolates a curve through the points in their order. With closed set the curve is periodic
// and returns to the first point by itself, so that point must not be repeated at the end.
Handle(Geom_BSplineCurve) splineThrough(const std::vector<gp_Pnt>& points, bool closed)
{
  Handle(TColgp_HArray1OfPnt) array = new TColgp_HArray1OfPnt(1, int(points.size()));
  for (size_t i = 0; i < points.size(); ++i)
    array->SetValue(int(i) + 1, points[i]);
  GeomAPI_Interpolate spline(array, closed, 1e-7);
  spline.Perform();
  return spline.Curve();
}

TopoDS_Wire wireOf(const TopoDS_Edge& edge)
{
  return BRepBuilderAPI_MakeWire(edge).Wire();
}

// The plane is found from the wire, so the edge must be closed and flat.
TopoDS_Face faceInside(const TopoDS_Edge& edge)
{
  return BRepBuilderAPI_MakeFace(wireOf(edge)).Face();
}

// All points share one z, which keeps the curve flat enough for faceInside.
TopoDS_Edge roundSpline(double z)
{
  const std::vector<gp_Pnt> points = {{4, 0, z}, {1, 3, z}, {-3, 1, z}, {-2, -3, z}, {2, -2, z}};
  return BRepBuilderAPI_MakeEdge(splineThrough(points, true)).Edge();
}

TopoDS_Shape allEdgesRound(const TopoDS_Shape& shape, double radius)
{
  BRepFilletAPI_MakeFillet fillet(shape);
  // The explorer meets an edge once for each face that uses it: a box with 12 edges gives 24
  // visits, so edges are added repeatedly, with the same radius.
  for (TopExp_Explorer edge(shape, TopAbs_EDGE); edge.More(); edge.Next())
    fillet.Add(radius, TopoDS::Edge(edge.Current()));
  return fillet.Shape();
}

TopoDS_Shape together(std::initializer_list<TopoDS_Shape> shapes)
{
  const BRep_Builder builder;
  TopoDS_Compound all;
  // Must precede Add, as it creates the compound that receives the shapes.
  builder.MakeCompound(all);
  for (const TopoDS_Shape& shape : shapes)
    builder.Add(all, shape);
  return all;
}

// Changes only the location of the shape and leaves its geometry as it is. The product applies the
// turn first: the point (1, 2, 3) lies on the axis, stays there, and ends at (5000001, -2999998,
// 203).
TopoDS_Shape movedFar(const TopoDS_Shape& shape)
{
  gp_Trsf turn, move;
  turn.SetRotation(gp_Ax1(gp_Pnt(1, 2, 3), gp_Dir(1, 2, 2)), 0.7);
  move.SetTranslation(gp_Vec(5e6, -3e6, 200));
  return shape.Moved(TopLoc_Location(move * turn));
}

}   // namespace

std::vector<Sample> samples()
{
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(10, 6, 4).Shape();
  // Runs from z = -1 to 5, past both sides of the box (0 to 4), so the hole goes through and no
  // end face coincides with a box face.
  const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(5, 3, -1), gp::DZ()), 2, 6).Shape();
  // Starts at z = 1 and leaves through the top, so a floor of thickness 1 remains.
  const TopoDS_Shape slot = BRepPrimAPI_MakeBox(gp_Pnt(4, -1, 1), 2, 8, 9).Shape();
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(4, 0, 8).Shape();
  // Only its side x = 1 meets the cone, whose radius is at most 4; the other sides lie outside.
  const TopoDS_Shape besideAxis = BRepPrimAPI_MakeBox(gp_Pnt(1, -9, -9), 20, 20, 30).Shape();
  // Reaches at most 3 from x = 8, so it stays clear of the Z axis when revolved around it.
  const TopoDS_Edge ellipse = BRepBuilderAPI_MakeEdge(gp_Elips(gp_Ax2(gp_Pnt(8, 0, 0), gp::DY()), 3, 1)).Edge();
  const TopoDS_Shape ring = BRepPrimAPI_MakeTorus(6, 2).Shape();

  // True asks for a solid. The sections are joined in the order they are added, here by rising z.
  BRepOffsetAPI_ThruSections loft(true);
  loft.AddWire(wireOf(roundSpline(0)));
  loft.AddWire(wireOf(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(gp_Pnt(0, 0, 5), gp::DZ()), 2)).Edge()));
  loft.AddWire(wireOf(roundSpline(9)));

  BRepOffsetAPI_MakeOffsetShape offset;
  // Extruding an edge instead of a face gives an open sheet without end caps.
  offset.PerformBySimple(BRepPrimAPI_MakePrism(roundSpline(0), gp_Vec(0, 0, 5)).Shape(), 0.5);

  TColgp_Array1OfPnt poles(1, 4);
  poles(1) = gp_Pnt(0, 0, 0);
  poles(2) = gp_Pnt(1, 3, 0);
  poles(3) = gp_Pnt(4, 3, 1);
  poles(4) = gp_Pnt(5, 0, 2);
  const Handle(Geom_Curve) bezier = new Geom_BezierCurve(poles);
  const Handle(Geom_Curve) bow = splineThrough({{0, 0, 0}, {3, 1, 0}, {6, 0, 0}}, false);
  const Handle(Geom_Curve) parallel = new Geom_OffsetCurve(bow, 0.5, gp::DZ());

  BRepBuilderAPI_MakeWire corner(BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 0), gp_Pnt(1, 0, 0)),
                                 BRepBuilderAPI_MakeEdge(gp_Pnt(1, 0, 0), gp_Pnt(1, 2, 0)));
  const TopoDS_Face upright = BRepBuilderAPI_MakeFace(gp_Pln(gp_Pnt(0, 0, 20), gp::DX()), 0, 1, 0, 2).Face();
  // Spans x from -1 to 1 and exceeds the ring, which reaches 8 from its centre, in y and z, so two
  // separate pieces remain.
  const TopoDS_Shape slab = BRepPrimAPI_MakeBox(gp_Pnt(-1, -20, -5), 2, 40, 10).Shape();

  gp_Trsf mirror;
  // A gp_Ax2 mirrors at a plane, which swaps left and right; no rotation could do that.
  mirror.SetMirror(gp_Ax2(gp_Pnt(1, 2, 3), gp_Dir(1, 2, 3)));

  return {
    {"box", box},
    {"cylinder", BRepPrimAPI_MakeCylinder(1, 2).Shape()},
    {"cone", cone},
    {"cone cut beside its axis", engineBoolean(Combine::subtract, cone, besideAxis).shape},   // its cut is a hyperbola
    {"sphere", BRepPrimAPI_MakeSphere(2).Shape()},
    {"torus", ring},
    {"torus cut in two", engineBoolean(Combine::subtract, ring, slab).shape},
    {"drilled, slotted plate",
     engineBoolean(Combine::subtract, engineBoolean(Combine::subtract, box, drill).shape, slot).shape},
    {"hollow", engineBoolean(Combine::subtract, box, BRepPrimAPI_MakeSphere(gp_Pnt(5, 3, 2), 1).Shape()).shape},
    {"rounded box", allEdgesRound(box, 0.7)},
    {"elliptical ring", BRepPrimAPI_MakeRevol(faceInside(ellipse), gp::OZ()).Shape()},
    {"half a spline ring",
     BRepPrimAPI_MakeRevol(faceInside(roundSpline(0)), gp_Ax1(gp_Pnt(9, 0, 0), gp::DY()), M_PI).Shape()},
    {"spline prism", BRepPrimAPI_MakePrism(faceInside(roundSpline(0)), gp_Vec(1, 0, 5)).Shape()},
    {"loft", loft.Shape()},
    {"splines only", BRepBuilderAPI_NurbsConvert(engineBoolean(Combine::subtract, box, drill).shape, true).Shape()},
    {"offset sheet", offset.Shape()},
    {"mirrored", BRepBuilderAPI_Transform(engineBoolean(Combine::subtract, box, slot).shape, mirror, true).Shape()},
    {"placed far out", movedFar(engineBoolean(Combine::subtract, box, drill).shape)},
    {"wires", together({wireOf(BRepBuilderAPI_MakeEdge(bezier).Edge()), wireOf(roundSpline(3)), corner.Wire(),
                        wireOf(BRepBuilderAPI_MakeEdge(parallel).Edge())})},
    {"point", BRepBuilderAPI_MakeVertex(gp_Pnt(1, 2, 3)).Shape()},
    {"solid, sheet, wire and point",
     together({box, upright, wireOf(roundSpline(30)), BRepBuilderAPI_MakeVertex(gp_Pnt(9, 9, 9)).Shape()})},
    {"whole plane", BRepBuilderAPI_MakeFace(gp_Pln(gp_Pnt(1, 2, 3), gp_Dir(1, 1, 0))).Face()},
  };
}

// Gives faces, edges and vertices values that tell them apart: index 5 gets colour 1005 as a face,
// 2005 as an edge and 3005 as a vertex.
void addAttributes(Body& body)
{
  const auto mark = [](const auto& nodes, uint32_t kind) {
    for (auto* node : nodes)
      changeAttribs(*node, [&, index = KelAccess::index(*node)](KelAttribs& attribs) {
        attribs.color = 1000 * kind + index;
        // Covers a repeated name, an empty name and the largest number. The index is converted to
        // a signed type before it is negated.
        attribs.numbers = {{"place", -Int64(index)}, {"place", INT64_MAX}, {"", 5}};
        attribs.names = {{kind, index, 0}, {UINT32_MAX, 2, 3}};
      });
  };
  mark(body.faces, 1);
  mark(body.edges, 2);
  mark(body.vertices, 3);
  changeAttribs(body, [](KelAttribs& attribs) {
    attribs.material = UINT64_MAX;
    attribs.visualStyle = 0;
    attribs.mapper = KelAttribs::Mapper{{1, -2, 3, 4}, {1, 0, 0, 1e300}};
  });
}

// Returns an empty string if saving fails, dropping what was already written.
std::string saved(const std::vector<ENTITY*>& entities)
{
  std::string stream;
  const auto write = [&](const void* bytes, int count) {
    stream.append(static_cast<const char*>(bytes), size_t(count));
    return Velt::Ok;
  };
  if (!VxModeler::Base::saveEntities(entities.data(), int(entities.size()), write, L"Tests", 25.4, 218, 0))
    stream.clear();
  return stream;
}

Restored restored(const std::string& stream)
{
  Restored result;
  // Return zeros past the end, as the data store does.
  const auto read = [&](void* buffer, int count) {
    // The count goes on past the end, so it shows how much was asked for: reading 4 bytes at
    // position 8 of a 10-byte stream gives two bytes and two zeros, and leaves read at 12.
    for (int i = 0; i < count; ++i, ++result.read)
      static_cast<char*>(buffer)[i] = result.read < stream.size() ? stream[result.read] : 0;
    return Velt::Ok;
  };
  int error = 0;
  result.ok = VxModeler::Base::restoreEntities({read, {}, {}}, result.entities, &result.version, error, 0);
  // These checks hold for damaged streams too: a failure must report error 1 and leave no
  // entities, and a success must deliver at least one.
  EXPECT_EQ(error, result.ok ? 0 : 1);
  EXPECT_EQ(result.entities.empty(), !result.ok);
  for (const ENTITY* entity : result.entities)
    result.bodies.emplace_back(bodyOf(entity));
  return result;
}

}   // namespace kel::test
