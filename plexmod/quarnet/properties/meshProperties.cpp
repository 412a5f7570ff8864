#include "mesh/dbSubDMesh.h"
#include "moduleProperty.h"

using Velt::ErrorStatus;

namespace {

// Leaves `level` as it was if there is no mesh.
ErrorStatus readSmoothLevel(const VxDbSubDMesh& mesh, VxRxValue& level)
{
  int current = 0;
  const ErrorStatus status = mesh.subdLevel(current);
  if (!status)
    level = current;
  return status;
}

// Brings the level as near to the given one as the mesh allows. Stops at the first step that the mesh refuses, so even a huge
// number does not take long.
ErrorStatus approachSmoothLevel(VxDbSubDMesh& mesh, int level)
{
  int current = 0;
  if (const ErrorStatus status = mesh.subdLevel(current))
    return status;
  while (current < level && !mesh.subdDivideUp())
    ++current;
  while (current > level && !mesh.subdDivideDown())
    --current;
  return Velt::Ok;
}

using Mesh = VxDbSubDMesh;
using namespace MemberUnit;

const MemberRow kMembers[] = {
  {L"NumberOfEdges", member<Mesh, &Mesh::numOfEdges>},
  {L"NumberOfSubDividedVertices", member<Mesh, &Mesh::numOfSubDividedVertices>},
  {L"SmoothLevel", member<Mesh, readSmoothLevel, approachSmoothLevel, int>, none, 754, 6333, L"Geometry", 0, nullptr,
   L"Smoothness"},
  {L"NumberOfFaces", member<Mesh, &Mesh::numOfFaces>, none, 757, 6339, L"Mesh", 0, nullptr, L"FaceCount"},
  {L"Watertight", member<Mesh, &Mesh::isWatertight>},
  {L"NumberOfVertices", member<Mesh, &Mesh::numOfVertices>, none, 756, 6338, L"Mesh", 0, nullptr, L"VertexCount"},
  {L"NumberOfSubDividedFaces", member<Mesh, &Mesh::numOfSubDividedFaces>},
  {L"ComputedSurfaceArea", member<Mesh, &Mesh::computeSurfaceArea>},
};

}   // namespace

QUARNET_MEMBERS(VxDbSubDMesh, kMembers)
