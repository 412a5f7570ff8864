#include "meshing.h"

#include "plainMesh.h"
#include "shapes.h"

#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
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

}   // namespace

BRepBuilderAPI_Copy meshed(const TopoDS_Shape& shape, double chord, double angle)
{
  BRepBuilderAPI_Copy copy(shape, false, false);
  IMeshTools_Parameters parameters;
  parameters.Deflection = chord;
  parameters.Angle = angle;
  parameters.MeshAlgo = algorithmFor(shape);
  parameters.InParallel = !isSmall(shape);
  dropLoneVertices(copy.Shape());
  const BRepMesh_IncrementalMesh mesh(copy.Shape(), parameters);
  // Faces with a hole that touches the outline are left out.
  TopLoc_Location place;
  for (TopExp_Explorer face(copy.Shape(), TopAbs_FACE); face.More(); face.Next())
    if (BRep_Tool::Triangulation(TopoDS::Face(face.Current()), place).IsNull())
      triangulatePlainly(TopoDS::Face(face.Current()), chord);
  return copy;
}

}   // namespace kel
