#include "meshing.h"

#include <BRepMesh_IncrementalMesh.hxx>
#include <TopExp_Explorer.hxx>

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

}   // namespace

BRepBuilderAPI_Copy meshed(const TopoDS_Shape& shape, double chord, double angle)
{
  BRepBuilderAPI_Copy copy(shape, false, false);
  IMeshTools_Parameters parameters;
  parameters.Deflection = chord;
  parameters.Angle = angle;
  parameters.MeshAlgo = IMeshTools_MeshAlgoType_Delabella;
  parameters.InParallel = !isSmall(shape);
  const BRepMesh_IncrementalMesh mesh(copy.Shape(), parameters);
  return copy;
}

}   // namespace kel
