#include "meshing.h"

#include "shapes.h"

#include <BRepMesh_Context.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Builder.hxx>
#include <IMeshData_Status.hxx>
#include <TopExp_Explorer.hxx>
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
  parameters.MeshAlgo = IMeshTools_MeshAlgoType_Delabella;
  parameters.InParallel = !isSmall(shape);
  dropLoneVertices(copy.Shape());
  BRepMesh_IncrementalMesh mesh(copy.Shape(), parameters);
  if (mesh.GetStatusFlags() & IMeshData_SelfIntersectingWire)
  {
    // A hole that touches the outline crosses it as a polygon, and the face was left out. The others stay as they are.
    const Handle(IMeshTools_Context) unrefined = new BRepMesh_Context(parameters.MeshAlgo);
    unrefined->SetModelHealer({});
    mesh.Perform(unrefined);
  }
  return copy;
}

}   // namespace kel
