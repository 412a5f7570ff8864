#include "dbImpAssocEdgeBlendActionBody.h"

#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocParamExchange.h"
#include "kelEdit.h"
#include "kernel/gatewayEdit.h"
#include "naming/dbAssocKelBasedEntityPersSubentId.h"
#include "naming/dbAssocPersSubentManagerCloner.h"
#include "naming/openNamingManager.h"
#include "surfaces/dbImpSurface.h"

#include <vector>

using Velt::ErrorStatus;
using Chamfer = VxDbAssocEdgeChamferActionBody;
using Factory = VxDbAssocSurfaceActionFactory;
using Fillet = VxDbAssocEdgeFilletActionBody;
using Imp = VxDbImpAssocEdgeBlendActionBody;
using Manager = VxDbAssocPersSubentManager;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocEdgeFilletActionBody, VxDbImpAssocEdgeFilletActionBody)
QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocEdgeChamferActionBody, VxDbImpAssocEdgeChamferActionBody)

// --- what callers set

QUARNET_FORWARD(ErrorStatus Fillet::setInputEdges(const VxArray<VxDbFullSubentPath>& edges), setInputEdges(edges))
QUARNET_FORWARD(ErrorStatus Fillet::setRadius(double radius, const VxString& expression, const VxString& evaluatorId),
                setNumber(ActionParam::kFilletRadius, radius, expression, evaluatorId))
QUARNET_FORWARD(double Fillet::radius(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kFilletRadius, expression, evaluatorId))
QUARNET_FORWARD(ErrorStatus Chamfer::setBaseDistance(double distance, const VxString& expression,
                                                     const VxString& evaluatorId),
                setNumber(ActionParam::kChamferDistance, distance, expression, evaluatorId, 0))
QUARNET_FORWARD(double Chamfer::baseDistance(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kChamferDistance, expression, evaluatorId, 0))
QUARNET_FORWARD(ErrorStatus Chamfer::setOtherDistance(double distance, const VxString& expression,
                                                      const VxString& evaluatorId),
                setNumber(ActionParam::kChamferDistance, distance, expression, evaluatorId, 1))
QUARNET_FORWARD(double Chamfer::otherDistance(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kChamferDistance, expression, evaluatorId, 1))

ErrorStatus Fillet::createInstance(const VxArray<VxDbFullSubentPath>& edges, double radius, bool associative,
                                   VxDbObjectId& action)
{
  return Factory::createEdgeFilletAction(edges, radius, action, associative);
}

ErrorStatus Chamfer::createInstance(const VxArray<VxDbFullSubentPath>& edges, const VxDbSubentId& baseFace,
                                    double baseDistance, double otherDistance, bool associative, VxDbObjectId& action)
{
  return Factory::createEdgeChamferAction(edges, baseFace, baseDistance, otherDistance, action, associative);
}

ErrorStatus Chamfer::setInput(const VxArray<VxDbFullSubentPath>& edges, const VxDbSubentId& baseFace)
{
  const ErrorStatus status = imp()->setInputEdges(edges);
  return status ? status : imp()->setBaseFace(baseFace);
}

ErrorStatus Imp::setInputEdges(const VxArray<VxDbFullSubentPath>& edges)
{
  if (edges.isEmpty() || edges[0].objectIds().isEmpty())
    return Velt::InvalidInput;
  VxArray<VxDbEdgeRef> references;
  for (const VxDbFullSubentPath& edge : edges)
  {
    if (VxDbCompoundObjectId(edge.objectIds()) != VxDbCompoundObjectId(edges[0].objectIds()))
      return Velt::InvalidInput;
    references.append(VxDbEdgeRef(edge));
  }
  if (const VxDbObjectId present = resultingSurface(); present.isNull())
  {
    if (const ErrorStatus status = setResultingSurface(edges[0].leafId(), false))
      return status;
  }
  else if (present != edges[0].leafId())
    return Velt::InvalidInput;
  return exchangeParams(*this, VxArray<VxDbObjectId>(ownedParams()),
                        [&] { return addInputPath(VxDbPathRef(references), ActionParam::kFilletChamferEdge); });
}

ErrorStatus VxDbImpAssocEdgeChamferActionBody::setBaseFace(const VxDbSubentId& face)
{
  if (face.type() != VxDb::kFaceSubentType)
    return Velt::WrongSubentType;
  const VxDbObjectPointer<VxDbEntity> surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  auto* const naming = vxrxCast<VxDbAssocPersSubentIdPE>(surface->queryX(VxDbAssocPersSubentIdPE::desc()));
  if (!naming)
    return Velt::MissingSection;
  std::unique_ptr<VxDbAssocPersSubentId> named(
    naming->createNewPersSubent(surface.object(), database(), VxDbCompoundObjectId(), face));
  if (!named)
    return Velt::InvalidInput;
  assertWriteEnabled();
  if (m_baseFace)
    m_baseFace->release(surface.object(), database());
  m_baseFace = std::move(named);
  return Velt::Ok;
}

// --- the blend

namespace {

// Faces and edges keep their names through the blend, and new ones get names.
class BlendNames final : public IVxDbAssocPersSubentManagerReevaluateCallback
{
public:
  explicit BlendNames(VxDbImpAssocSurfaceActionBody& action) : m_action(action) {}
  void preReevaluateBlend(VxDbKel::BlendAnnotations* annotations) override
  {
    tell(&Manager::preReevaluateBlend, annotations);
  }
  void reevaluateBlend(VxDbKel::BlendAnnotations* annotations) override
  {
    tell(&Manager::reevaluateBlend, annotations);
  }

private:
  void tell(void (Manager::*what)(UInt32, VxDbKel::BlendAnnotations*), VxDbKel::BlendAnnotations* annotations)
  {
    const UInt32 step = m_action.getActionStepId(true);
    if (const OpenNamingManager manager(m_action.database()); manager)
      (manager.object()->*what)(step, annotations);
  }

  VxDbImpAssocSurfaceActionBody& m_action;
};

}   // namespace

std::optional<ErrorStatus> Imp::rebuild()
{
  VxArray<VxArray<Edges>> paths;
  if (getInputPaths(paths))
    return Velt::InputsUnusable;
  std::vector<VxDbSubentId> ids;
  for (const VxArray<Edges>& path : paths)
    for (const Edges& group : path)
      for (const VxDbEdgeRef& edge : group)
        if (!edge.subentId().isNull())
          ids.push_back(edge.subentId());
  if (ids.empty())
    return Velt::InputsUnusable;
  VxArray<VxDbSubentId*> edges;
  for (VxDbSubentId& id : ids)
    edges.append(&id);

  const VxDbAssocEvaluationObjectPointer<VxDbSurface> surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  VxArray<VxDbSubentId> baseFace;
  if (m_baseFace && (m_baseFace->getTransientSubentIds(surface.object(), database(), baseFace) || baseFace.isEmpty()))
    return Velt::InputsUnusable;
  VxDbImpSurface& shape = *surface->imp();
  findHandles(shape, edges, baseFace);
  BlendNames names(*this);
  const std::optional<ErrorStatus> status = blend({shape, edges, baseFace, names});
  if (status == ErrorStatus(Velt::Ok))
    nameRest(shape);
  return status;
}

std::optional<ErrorStatus> VxDbImpAssocEdgeFilletActionBody::blend(const Blend& input) const
{
  const double radius = number(ActionParam::kFilletRadius);
  VxArray<double> radii, setbacks;
  for (int i = 0; i < input.edges.length(); ++i)
  {
    radii.append(radius);
    setbacks.append(0);
  }
  return input.surface.filletEdges(input.edges, radii, setbacks, setbacks, &input.names);
}

std::optional<ErrorStatus> VxDbImpAssocEdgeChamferActionBody::blend(const Blend& input) const
{
  if (input.baseFace.isEmpty())
    return std::nullopt;
  return input.surface.chamferEdges(input.edges, input.baseFace, number(ActionParam::kChamferDistance, 0),
                                    number(ActionParam::kChamferDistance, 1), &input.names);
}

void Imp::nameRest(VxDbImpSurface& surface)
{
  constexpr UInt32 kNameOfFaces = 123456, kNameOfOthers = 234567;
  {
    const VxDbKelBodyLockGuard lock(surface);
    if (Manager::doesBodyHaveAllMandatoryPersSubentNamingData(lock.body()))
      return;
  }
  const UInt32 step = getActionStepId(true);
  surface.changeBody([&](BODY*& body) {
    Manager::assignGivenPersSubentNamingDataToEntitiesWithoutAny(body, step, kNameOfFaces, 0, kNameOfOthers, 0);
    return Velt::Ok;
  });
}

// --- handles

ErrorStatus Imp::getEdgeBlendHandleData(int index, VxGePoint3d& point, VxGeVector3d& first, VxGeVector3d& second) const
{
  if (index < 0 || index >= m_handles.length())
    return Velt::InvalidInput;
  point = m_handles[index].point;
  first = m_handles[index].first;
  second = m_handles[index].second;
  return Velt::Ok;
}

void Imp::findHandles(VxDbImpSurface& surface, const VxArray<VxDbSubentId*>& edges,
                      const VxArray<VxDbSubentId>& baseFace)
{
  assertWriteEnabled();
  m_handles.removeAll();
  const VxDbKelBodyLockGuard lock(surface);
  VxArray<ENTITY*> faces;
  for (const VxDbSubentId& piece : baseFace)
    faces.append(surface.kelSubentPtr(piece));
  for (const VxDbSubentId* const id : edges)
  {
    auto* const edge = static_cast<EDGE*>(surface.kelSubentPtr(*id));
    Handle handle;
    if (!edge)
      break;
    if (VxModeler::LOP::BlendEdge::getEdgePointNormalData(edge, VxDbKel::pieceAt(edge, faces), handle.point,
                                                          handle.first, handle.second))
      m_handles.append(handle);
  }
}

// --- the name of the base face

ErrorStatus Imp::collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds, VxArray<UInt32>& persSubentIds)
{
  if (const auto* const id = vxrxCast<VxDbAssocKelBasedEntityPersSubentId>(m_baseFace.get()); id && id->persId())
    persSubentIds.append(id->persId());
  return VxDbImpAssocPathBasedSurfaceActionBody::collectPersSubentNamingDataOverride(stepIds, persSubentIds);
}

ErrorStatus Imp::clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner)
{
  const ErrorStatus status = VxDbImpAssocPathBasedSurfaceActionBody::clonePersSubentNamingDataOverride(cloner);
  if (auto* const id = vxrxCast<VxDbAssocKelBasedEntityPersSubentId>(m_baseFace.get()); id && id->persId())
    id->setPersId(cloner->clonePersSubent(id->persId()));
  return status;
}

ErrorStatus Imp::subErase(bool erasing)
{
  if (erasing && !isUndoing() && m_baseFace)
    m_baseFace->release(VxDbObjectPointer<VxDbEntity>(resultingSurface()).object(), database());
  return VxDbImpAssocPathBasedSurfaceActionBody::subErase(erasing);
}

// --- filing

void Imp::listBaseFace(VxDbFields& fields)
{
  bool hasBaseFace = m_baseFace != nullptr;
  fields.required(290, hasBaseFace);
  if (fields.status() || !hasBaseFace)
  {
    m_baseFace.reset();
    return;
  }
  ErrorStatus status = Velt::Ok;
  if (!fields.isReading())
    status = fields.dwgFiler() ? VxDbAssocPersSubentId::dwgOut(database(), fields.dwgFiler(), m_baseFace.get())
                               : VxDbAssocPersSubentId::dxfOut(database(), fields.dxfFiler(), m_baseFace.get());
  else
  {
    VxDbAssocPersSubentId* read = nullptr;
    if (VxDbDwgFiler* const filer = fields.dwgFiler())
      status =
        VxDbAssocPersSubentId::createObjectAndDwgInFields(database() ? database() : filer->database(), filer, read);
    else if (VxDbDxfFiler* const tagged = fields.dxfFiler())
      status =
        VxDbAssocPersSubentId::createObjectAndDxfInFields(database() ? database() : tagged->database(), tagged, read);
    m_baseFace.reset(read);
  }
  if (status)
    fields.refuse(status);
}

// Records of the first version contain no handles, so the next evaluation must find them.
void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPathBasedSurfaceActionBody::listFields(fields);
  if (!fields.beginClass(L"VxDbAssocEdgeFilletChamferActionBody"))
    return;
  UInt16 version = 1;
  fields.value(90, version);
  if (version > 1)
    return fields.refuse(Velt::UnknownVersion);
  listBaseFace(fields);
  if (version == 0)
  {
    m_handles.removeAll();
    if (fields.filerType() == VxDb::kFileFiler && fields.dwgFiler())
      publicSelf()->setStatus(VxDbAssocStatus::changedDirectly);
    return;
  }
  VxArray<VxGePoint3d> points;
  VxArray<VxGeVector3d> first, second;
  for (const Handle& handle : m_handles)
  {
    points.append(handle.point);
    first.append(handle.first);
    second.append(handle.second);
  }
  fields.list(90, points, [&](VxGePoint3d& point) { fields.value(10, point); });
  for (VxArray<VxGeVector3d>* directions : {&first, &second})
    fields.list(90, *directions, [&](VxGeVector3d& direction) { fields.value(10, direction); });
  if (!fields.isReading())
    return;
  m_handles.removeAll();
  for (int i = 0; i < points.length() && i < first.length() && i < second.length(); ++i)
    m_handles.append({points[i], first[i], second[i]});
}
