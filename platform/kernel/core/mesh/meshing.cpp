#include "meshing.h"

#include "../shape/shapes.h"
#include "plainMesh.h"
#include "seamNodes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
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

// On a bent face with holes the triangles may spill over the borders, and on one of free form that closes in itself some may
// be missing.
bool isMisshapen(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  const bool hasHoles = face.NbChildren() > 1 && surface.GetType() != GeomAbs_Plane;
  const bool isClosed = surface.GetType() > GeomAbs_Torus && (surface.IsUClosed() || surface.IsVClosed());
  if (!hasHoles && !isClosed)
    return false;
  TopLoc_Location place;
  const Handle(Poly_Triangulation) triangles = BRep_Tool::Triangulation(face, place);
  if (triangles.IsNull())
    return false;
  constexpr double kMost = 1.01, kLeast = 0.97;   // coarse facets of what is round are smaller
  const double share = areaOfTriangles(*triangles) / areaOf(face);
  return share > kMost || (isClosed && share < kLeast);
}

BRepBuilderAPI_Copy meshedByEngine(const TopoDS_Shape& shape, double chord, double angle)
{
  BRepBuilderAPI_Copy copy(shape, false, false);
  IMeshTools_Parameters parameters;
  parameters.Deflection = chord;
  parameters.Angle = angle;
  parameters.MeshAlgo = algorithmFor(shape);
  parameters.InParallel = !isSmall(shape);
  dropLoneVertices(copy.Shape());
  BRepMesh_IncrementalMesh mesh;
  mesh.SetShape(copy.Shape());
  mesh.ChangeParameters() = parameters;
  mesh.Perform(meshingWithSeams(parameters.MeshAlgo));
  return copy;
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
  BRepBuilderAPI_Copy copy = meshedByEngine(shape, chord, angle);
  std::vector<TopoDS_Face> misshapen;
  TopLoc_Location place;
  for (TopExp_Explorer walk(copy.Shape(), TopAbs_FACE); walk.More(); walk.Next())
  {
    const TopoDS_Face& face = TopoDS::Face(walk.Current());
    if (BRep_Tool::Triangulation(face, place).IsNull())
      triangulatePlainly(face, chord);   // a hole touches the outline
    else if (isMisshapen(face))
      misshapen.push_back(face);
  }
  if (misshapen.empty())
    return MeshedCopy(copy);

  // Where two borders part in one direction, chords that turn by the same angle cross. Those that stray equally far do not.
  BRepBuilderAPI_Copy finer = meshedByEngine(shape, chord / 8, 2 * angle);
  bool isWhole = true;
  for (TopExp_Explorer walk(finer.Shape(), TopAbs_FACE); isWhole && walk.More(); walk.Next())
  {
    const TopoDS_Face& face = TopoDS::Face(walk.Current());
    isWhole = !BRep_Tool::Triangulation(face, place).IsNull() && !isMisshapen(face);
  }
  if (isWhole)
    return MeshedCopy(finer);
  for (const TopoDS_Face& face : misshapen)
  {
    const Handle(Poly_Triangulation) triangles = BRep_Tool::Triangulation(face, place);
    triangulatePlainly(face, chord);
    if (isMisshapen(face))
      BRep_Builder().UpdateFace(face, triangles);
  }
  return MeshedCopy(copy);
}

}   // namespace kel
