#include "meshSubEntities.h"

#include "mesh/dbSubDMesh.h"
#include "mesh/subDMeshCreaseType.h"
#include "moduleProperty.h"
#include "valueTypes.h"

#include <cmath>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbSubDMeshSubEntity)
QUARNET_DEFINE_CLASS(VxDbSubDMeshFaceSubEntity)
QUARNET_DEFINE_CLASS(VxDbSubDMeshEdgeSubEntity)
QUARNET_DEFINE_CLASS(VxDbSubDMeshVertexSubEntity)

using namespace MemberUnit;

// --- creases: how many levels a part stays sharp

namespace {

using MeshPart = VxDbSubDMeshSubEntity;
constexpr double kNever = 0, kAlways = -1, kDiffers = -2;

bool isNear(double level, double other)
{
  constexpr double kTolerance = 1e-6;
  return std::abs(level - other) < kTolerance;
}

// ValuesDiffer if the edges of a face or vertex have different creases.
ErrorStatus creaseLevel(const MeshPart& part, double& level)
{
  const auto* const mesh = VxDbSubDMesh::cast(part.entity());
  const ErrorStatus status = mesh ? mesh->getCrease(part.subentId(), level) : Velt::WrongClass;
  return status == Velt::NotApplicable ? Velt::ValuesDiffer : status;
}

ErrorStatus setCreaseLevel(MeshPart& part, const double& level)
{
  auto* const mesh = VxDbSubDMesh::cast(part.entity());
  if (!mesh)
    return Velt::WrongClass;
  VxArray<VxDbFullSubentPath> paths;
  paths.append(VxDbFullSubentPath(mesh->objectId(), part.subentId()));
  return mesh->setCrease(paths, level);
}

ErrorStatus creaseType(const MeshPart& part, SubDMeshCreaseType& type)
{
  double level = kNever;
  const ErrorStatus status = creaseLevel(part, level);
  type = isNear(level, kNever) ? kMeshCreaseNone : isNear(level, kAlways) ? kMeshCreaseAlways : kMeshCreaseByLevel;
  return isNear(level, kDiffers) ? Velt::ValuesDiffer : status;
}

ErrorStatus setCreaseType(MeshPart& part, const SubDMeshCreaseType& type)
{
  switch (type)
  {
  case kMeshCreaseNone: return setCreaseLevel(part, kNever);
  case kMeshCreaseAlways: return setCreaseLevel(part, kAlways);
  case kMeshCreaseByLevel: return setCreaseLevel(part, 1);
  default: return Velt::Ok;
  }
}

bool showsLevel(const VxRxObject* object)
{
  const auto* const part = vxrxCast<MeshPart>(object);
  SubDMeshCreaseType type = kMeshCreaseNone;
  const ErrorStatus status = part ? creaseType(*part, type) : Velt::WrongClass;
  return status == Velt::ValuesDiffer || (!status && type == kMeshCreaseByLevel);
}

const MemberRow kCreaseMembers[] = {
  {L"CreaseType", member<MeshPart, creaseType, setCreaseType>, none, 764, 6351, L"Crease", 0},
  {L"Crease", memberWhere<showsLevel, MeshPart, creaseLevel, setCreaseLevel>, plain, 766, 6353, L"Crease", 0, nullptr,
   L"CreaseLevel"},
};

}   // namespace

QUARNET_MEMBERS(VxDbSubDMeshSubEntity, kCreaseMembers)

// --- faces

ErrorStatus VxDbSubDMeshFaceSubEntity::getColor(VxCmColor& color) const
{
  const auto* const mesh = VxDbSubDMesh::cast(entity());
  const ErrorStatus status = mesh ? mesh->getSubentColor(subentId(), color) : Velt::WrongClass;
  return status == Velt::NotApplicable ? VxDbSubDMeshSubEntity::getColor(color) : status;
}

ErrorStatus VxDbSubDMeshFaceSubEntity::setColor(const VxCmColor& color)
{
  auto* const mesh = VxDbSubDMesh::cast(entity());
  return mesh ? mesh->setSubentColor(subentId(), color) : Velt::WrongClass;
}

ErrorStatus VxDbSubDMeshFaceSubEntity::getMaterial(VxDbObjectId& id) const
{
  const auto* const mesh = VxDbSubDMesh::cast(entity());
  const ErrorStatus status = mesh ? mesh->getSubentMaterial(subentId(), id) : Velt::WrongClass;
  if (status != Velt::NotApplicable)
    return status;
  id = mesh->materialId();
  return Velt::Ok;
}

ErrorStatus VxDbSubDMeshFaceSubEntity::setMaterial(const VxDbObjectId& id)
{
  auto* const mesh = VxDbSubDMesh::cast(entity());
  return mesh ? mesh->setSubentMaterial(subentId(), id) : Velt::WrongClass;
}

void VxDbSubDMeshFaceSubEntity::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  using Face = VxDbSubDMeshFaceSubEntity;
  addMember(builder, {L"Material", member<Face, &Face::getMaterial, &Face::setMaterial>, none, 663, 7001,
                      L"3D Visualization", 0, nullptr, nullptr, L"/MaterialDictionaryId/Items", L"Name"});
}

// --- vertices

ErrorStatus VxDbSubDMeshVertexSubEntity::getPosition(VxGePoint3d& position) const
{
  const auto* const mesh = VxDbSubDMesh::cast(entity());
  return mesh ? mesh->getSubDividedVertexAt(subentId(), position) : Velt::WrongClass;
}

ErrorStatus VxDbSubDMeshVertexSubEntity::setPosition(const VxGePoint3d& position)
{
  auto* const mesh = VxDbSubDMesh::cast(entity());
  int level = 0;
  if (const ErrorStatus status = mesh ? mesh->subdLevel(level) : Velt::WrongClass)
    return status;
  return level == 0 ? mesh->setVertexAt(subentId(), position) : Velt::NoMeshData;
}

void VxDbSubDMeshVertexSubEntity::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  using Vertex = VxDbSubDMeshVertexSubEntity;
  addMember(builder, {L"Position", member<Vertex, &Vertex::getPosition, &Vertex::setPosition>, none, 31, 6361,
                      L"Geometry", 0, nullptr, L"Coordinates"});
}
