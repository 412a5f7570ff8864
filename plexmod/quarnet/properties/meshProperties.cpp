#include "meshProperties.h"

using Velt::ErrorStatus;

ErrorStatus readSmoothLevel(const VxDbSubDMesh& mesh, VxRxValue& level)
{
  int current = 0;
  const ErrorStatus status = mesh.subdLevel(current);
  if (!status)
    level = current;
  return status;
}

// The first step that the mesh refuses is the last, so any number from outside is answered at once.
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

namespace {

constexpr int noUnit = MemberRow::noUnit;

const MemberRow members[] = {
  {L"NumberOfEdges", newMember<VxDbSubDMeshNumberOfEdgesProperty>},
  {L"NumberOfSubDividedVertices", newMember<VxDbSubDMeshNumberOfSubDividedVerticesProperty>},
  {L"SmoothLevel", newMember<VxDbSubDMeshSmoothLevelProperty>, noUnit, 754, 6333, L"Geometry", 0, nullptr,
   L"Smoothness"},
  {L"NumberOfFaces", newMember<VxDbSubDMeshNumberOfFacesProperty>, noUnit, 757, 6339, L"Mesh", 0, nullptr,
   L"FaceCount"},
  {L"Watertight", newMember<VxDbSubDMeshWatertightProperty>},
  {L"NumberOfVertices", newMember<VxDbSubDMeshNumberOfVerticesProperty>, noUnit, 756, 6338, L"Mesh", 0, nullptr,
   L"VertexCount"},
  {L"NumberOfSubDividedFaces", newMember<VxDbSubDMeshNumberOfSubDividedFacesProperty>},
  {L"ComputedSurfaceArea", newMember<VxDbSubDMeshComputedSurfaceAreaProperty>},
};

}   // namespace

void VxDbSubDMesh::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  addMembers(builder, members);
}
