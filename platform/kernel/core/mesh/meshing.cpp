#include "meshing.h"

#include "../shape/shapes.h"
#include "plainMesh.h"
#include "seamNodes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepGProp.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

namespace kel {

namespace {

constexpr int kSmallBody = 20;   // faces; below it several threads cost more than they bring

bool isSmall(const TopoDS_Shape& shape)
{
  int faces = 0;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More() && faces <= kSmallBody; face.Next())
    faces++;
  return faces <= kSmallBody;
}

// The engine's other triangulation is ten times as fast for faces with many holes, and twice for the simplest ones. But it
// may crash where borders touch, in a thread of its own where nothing can catch it. So it serves where it is needed, and
// where a face has one border of a few edges, which has nothing to touch.
IMeshTools_MeshAlgoType algorithmFor(const TopoDS_Shape& shape)
{
  constexpr int kMany = 50, kFew = 4;
  bool isPlain = true;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next())
  {
    const int borders = face.Current().NbChildren();
    if (borders > kMany)
      return IMeshTools_MeshAlgoType_Delabella;
    isPlain = isPlain && borders == 1 && TopoDS_Iterator(face.Current()).Value().NbChildren() <= kFew;
  }
  return isPlain ? IMeshTools_MeshAlgoType_Delabella : IMeshTools_MeshAlgoType_Watson;
}

// Where bodies touched at a point, booleans may leave a vertex alone in a face. For the mesher that face has no triangles.
void dropLoneVertices(const TopoDS_Shape& copy)
{
  const BRep_Builder builder;
  for (const TopoDS_Shape& shape : entitiesOf(copy, TopAbs_FACE))
  {
    std::vector<TopoDS_Shape> lone;
    for (TopoDS_Iterator part(shape, false, false); part.More(); part.Next())
      if (part.Value().ShapeType() == TopAbs_VERTEX)
        lone.push_back(part.Value());
    if (lone.empty())
      continue;
    TopoDS_Shape face = shape.Located(TopLoc_Location()).Oriented(TopAbs_FORWARD);
    face.Free(true);
    for (const TopoDS_Shape& vertex : lone)
      builder.Remove(face, vertex);
  }
}

double areaOfTriangles(const Poly_Triangulation& mesh)
{
  double area = 0;
  for (int i = 1; i <= mesh.NbTriangles(); i++)
  {
    int a, b, c;
    mesh.Triangle(i).Get(a, b, c);
    area += gp_Vec(mesh.Node(a), mesh.Node(b)).CrossMagnitude(gp_Vec(mesh.Node(a), mesh.Node(c))) / 2;
  }
  return area;
}

// How far triangles may stray from borders, and how much turn there; and how far from faces.
struct Fineness
{
  double borderChord, angle, chord;
};

// What chords may cut off or add along the borders of a face.
double areaBesideBorders(const TopoDS_Face& face, const Fineness& fineness)
{
  GProp_GProps border;
  BRepGProp::LinearProperties(face, border);
  return fineness.borderChord * border.Mass();
}

// Triangles may spill over the borders of a face, leave a part of it out, or be missing altogether.
bool isMisshapen(const TopoDS_Face& face, const Fineness& fineness)
{
  TopLoc_Location place;
  const Handle(Poly_Triangulation) triangles = BRep_Tool::Triangulation(face, place);
  if (triangles.IsNull())
    return true;
  constexpr double kSlack = 0.01;
  const double area = areaOf(face), found = areaOfTriangles(*triangles);
  // Coarse facets of what is round both ways are smaller.
  const double least = 1 - 2 * kSlack - fineness.angle * fineness.angle / 12;
  if (found <= (1 + kSlack) * area && found >= least * area)
    return false;
  const double beside = areaBesideBorders(face, fineness);
  return found > (1 + kSlack) * area + beside || found < least * area - beside;
}

BRepBuilderAPI_Copy meshedByEngine(const TopoDS_Shape& shape, const Fineness& fineness)
{
  BRepBuilderAPI_Copy copy(shape, false, false);
  IMeshTools_Parameters parameters;
  parameters.Deflection = fineness.borderChord;
  parameters.Angle = fineness.angle;
  parameters.DeflectionInterior = fineness.chord;
  parameters.MeshAlgo = algorithmFor(shape);
  parameters.InParallel = !isSmall(shape);
  dropLoneVertices(copy.Shape());
  BRepMesh_IncrementalMesh mesh;
  mesh.SetShape(copy.Shape());
  mesh.ChangeParameters() = parameters;
  mesh.Perform(meshingWithSeams(parameters.MeshAlgo));
  return copy;
}

// What the plain triangulation makes of a face, if that is better than what it has.
bool isMendedPlainly(const TopoDS_Face& face, const Fineness& fineness)
{
  TopLoc_Location place;
  const Handle(Poly_Triangulation) before = BRep_Tool::Triangulation(face, place);
  triangulatePlainly(face, fineness.chord);
  if (!isMisshapen(face, fineness))
    return true;
  if (!before.IsNull())
    BRep_Builder().UpdateFace(face, before);
  return false;
}

// The faces that are still misshapen when those have been mended that are flat, or thinner than any triangle.
std::vector<TopoDS_Face> misshapenFaces(const TopoDS_Shape& copy, const Fineness& fineness)
{
  std::vector<TopoDS_Face> faces;
  for (const TopoDS_Shape& shape : entitiesOf(copy, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    if (!isMisshapen(face, fineness))
      continue;
    const bool isSimple =
      BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane || areaOf(face) < areaBesideBorders(face, fineness);
    if (!isSimple || !isMendedPlainly(face, fineness))
      faces.push_back(face);
  }
  return faces;
}

// Between planes and lines there is nothing to refine. Cutting up a polygon takes as long as its corners cubed.
// A face or edge with a location may be there twice, as both ends of a prism are, and has only one set of triangles.
bool isPlainPolyhedron(const TopoDS_Shape& shape)
{
  constexpr int mostCorners = 12;
  for (TopExp_Explorer walk(shape, TopAbs_FACE); walk.More(); walk.Next())
  {
    const TopoDS_Face& face = TopoDS::Face(walk.Current());
    if (!face.Location().IsIdentity() || face.NbChildren() != 1 ||
        TopoDS_Iterator(face).Value().NbChildren() > mostCorners ||
        BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane)
      return false;
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (!edge.Current().Location().IsIdentity() || BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())) ||
          BRepAdaptor_Curve(TopoDS::Edge(edge.Current())).GetType() != GeomAbs_Line)
        return false;
  }
  return true;
}

// False when a face was left without triangles.
bool triangulateAll(const TopoDS_Shape& copy, double chord)
{
  for (TopExp_Explorer face(copy, TopAbs_FACE); face.More(); face.Next())
    if (!triangulatePlainly(TopoDS::Face(face.Current()), chord))
      return false;
  return true;
}

}   // namespace

MeshedCopy MeshedCopy::light(const TopoDS_Shape& shape)
{
  MeshedCopy copy;
  copy.m_shape = copy.copyOf(shape);
  return copy;
}

// Nobody writes into vertices.
TopoDS_Shape MeshedCopy::copyOf(const TopoDS_Shape& shape)
{
  if (shape.ShapeType() == TopAbs_VERTEX)
    return shape;
  if (const TopoDS_Shape* const known = m_copies.Seek(shape))
    return known->Oriented(shape.Orientation());
  TopoDS_Shape copy = shape.EmptyCopied().Oriented(TopAbs_FORWARD);
  for (TopoDS_Iterator part(shape.Oriented(TopAbs_FORWARD)); part.More(); part.Next())
    BRep_Builder().Add(copy, copyOf(part.Value()));
  copy.Closed(shape.Closed());
  m_copies.Bind(shape, copy);
  return copy.Oriented(shape.Orientation());
}

TopoDS_Shape MeshedCopy::of(const TopoDS_Shape& part)
{
  return m_byEngine ? m_byEngine->ModifiedShape(part) : m_copies.Find(part).Oriented(part.Orientation());
}

MeshedCopy meshed(const TopoDS_Shape& shape, double chord, double angle)
{
  if (isPlainPolyhedron(shape))
    if (MeshedCopy copy = MeshedCopy::light(shape); triangulateAll(copy.shape(), chord))
      return copy;
  const Fineness wanted{chord, angle, chord};
  BRepBuilderAPI_Copy copy = meshedByEngine(shape, wanted);
  const std::vector<TopoDS_Face> misshapen = misshapenFaces(copy.Shape(), wanted);
  if (misshapen.empty())
    return MeshedCopy(copy);

  // Where two borders part in one direction, chords that turn by the same angle cross. Those that stray equally far do not.
  for (const Fineness& finer : {Fineness{chord / 8, 2 * angle, chord}, {chord / 8, 2 * angle, chord / 8}})
    if (BRepBuilderAPI_Copy other = meshedByEngine(shape, finer); misshapenFaces(other.Shape(), finer).empty())
      return MeshedCopy(other);
  for (const TopoDS_Face& face : misshapen)
    isMendedPlainly(face, wanted);
  return MeshedCopy(copy);
}

}   // namespace kel
