#include "surfaceSubEntities.h"

#include "assoc/actionParamNames.h"
#include "assoc/actionValues.h"
#include "assoc/actions/dbAssocEdgeChamferActionBody.h"
#include "assoc/actions/dbAssocEdgeFilletActionBody.h"
#include "assocActionBody.h"
#include "dbEntity.h"
#include "dbOpen.h"
#include "moduleProperty.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbSurfaceFaceSubEntity)
QUARNET_DEFINE_CLASS(VxDbSurfaceEdgeSubEntity)
QUARNET_DEFINE_CLASS(VxDbSurfaceVertexSubEntity)

namespace {

using Face = VxDbSurfaceFaceSubEntity;

// Identifies a value of a fillet or chamfer action. If the face comes from several such actions, the first one is used.
struct BlendValue
{
  const wchar_t* name;
  int index;
  VxRxClass* (*action)();
};
constexpr BlendValue kRadius{ActionParam::kFilletRadius, 0, VxDbAssocEdgeFilletActionBody::desc},
  kFirstDistance{ActionParam::kChamferDistance, 0, VxDbAssocEdgeChamferActionBody::desc},
  kSecondDistance{ActionParam::kChamferDistance, 1, VxDbAssocEdgeChamferActionBody::desc};

template<const BlendValue& which>
ErrorStatus blendValue(const Face& face, double& value)
{
  if (!face.entity())
    return Velt::WrongClass;
  const VxDbObjectPointer<VxDbAssocActionBody> body(
    vxdbAssocActionBodyOfSubent(face.entity(), face.subentId(), 0, which.action()));
  VxDbEvalVariant found;
  VxString expression, evaluator;
  const bool isKnown = body && !body->getValueParam(which.name, found, expression, evaluator, which.index);
  return isKnown && found.getNumber(value) ? Velt::Ok : Velt::NotApplicable;
}

// Only changes the action, which is evaluated at the end of the command.
template<const BlendValue& which>
ErrorStatus setBlendValue(Face& face, const double& value)
{
  double present = 0;
  if (const ErrorStatus status = blendValue<which>(face, present))
    return status;
  constexpr int kValidation = 6, kFirstAction = 0;
  VxDbEvalVariant next(value);
  const ErrorStatus status =
    vxdbSetAssocActionValueParam(VxDbFullSubentPath(face.entity()->objectId(), face.subentId()), which.name, L"", next,
                                 which.index, kValidation, kFirstAction, which.action());
  return status ? Velt::NotApplicable : Velt::Ok;
}

template<const BlendValue& which>
constexpr auto kBlendMember = member<Face, blendValue<which>, setBlendValue<which>>;

constexpr const wchar_t* kGeometry = L"Geometry";
using MemberUnit::length;

const MemberRow kFaceMembers[] = {
  {L"FilletRadius", kBlendMember<kRadius>, length, 252, 7276, kGeometry, 20},
  {L"ChamferDistance1", kBlendMember<kFirstDistance>, length, 957, 7274, kGeometry, 21},
  {L"ChamferDistance2", kBlendMember<kSecondDistance>, length, 958, 7275, kGeometry, 22},
};

}   // namespace

QUARNET_MEMBERS(VxDbSurfaceFaceSubEntity, kFaceMembers)
