#include "assoc/actionParamNames.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assoc/params/dbAssocTrimmingBodyActionParam.h"
#include "assoc/params/dbImpAssocTrimmingPathActionParam.h"
#include "assoc/runningEvaluation.h"
#include "dbImpAssocTrimSurfaceActionBody.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "naming/openNamingManager.h"
#include "namingKel.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "surfaces/gatewaySurface.h"
#include "surfaces/nurbs/dbImpNurbSurface.h"

using Velt::ErrorStatus;
using Body = VxDbAssocTrimSurfaceActionBody;
using Imp = VxDbImpAssocTrimSurfaceActionBody;
using Manager = VxDbAssocPersSubentManager;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocTrimSurfaceActionBody, VxDbImpAssocTrimSurfaceActionBody)

QUARNET_FORWARD(ErrorStatus Body::setTrimInfo(VxArray<VxDbSurfaceTrimInfo> trims, bool trimOption),
                setTrimInfo(trims, trimOption))
QUARNET_FORWARD(ErrorStatus Body::makeTrimPermanent(), makeTrimPermanent())
QUARNET_FORWARD(ErrorStatus Body::untrim(), untrim())
QUARNET_FORWARD(double Body::getTrimmedArea() const, trimmedArea())

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxArray<VxDbSurfaceTrimInfo>& trims,
                                 bool trimOption, bool associative, VxArray<VxDbObjectId>& actions)
{
  return VxDbAssocSurfaceActionFactory::createTrimSurfaceAction(surface, trims, trimOption, actions, associative);
}

ErrorStatus getTrimmedArea(const VxDbObject* object, double& area)
{
  area = 0;
  VxArray<VxDbObjectId> edits;
  if (VxDbAssocActionBody::getActionBodiesOnObject(object, true, true, nullptr, &edits))
    return Velt::KernelFailure;
  for (const VxDbObjectId& edit : edits)
    if (const VxDbObjectPointer<Body> trim(edit); trim)
      area += trim->getTrimmedArea();
  return Velt::Ok;
}

// --- tools

template<class Param>
static ErrorStatus addTool(VxDbAssocActionBody& action, const wchar_t* name, const VxDbSurfaceTrimInfo& trim)
{
  VxDbObjectId id;
  int index = -1;
  if (const ErrorStatus status = action.addParam(name, Param::desc(), id, index))
    return status;
  const VxDbObjectPointer<Param> param(id, VxDb::kForWrite);
  return param ? param->setTrimInfo(&trim) : param.status();
}

ErrorStatus Imp::setTrimInfo(const VxArray<VxDbSurfaceTrimInfo>& trims, bool trimOption)
{
  assertWriteEnabled();
  m_trimOption = trimOption;
  for (const VxDbSurfaceTrimInfo& trim : trims)
    if (const ErrorStatus status =
          trim.isCurve() ? addTool<VxDbAssocTrimmingPathActionParam>(*publicSelf(), ActionParam::kTrimmingPath, trim)
                         : addTool<VxDbAssocTrimmingBodyActionParam>(*publicSelf(), ActionParam::kTrimmingFace, trim))
      return status;
  return Velt::Ok;
}

ErrorStatus Imp::getTrimInfo(VxArray<VxDbSurfaceTrimInfo>& trims) const
{
  trims.removeAll();
  VxArray<VxDbSurfaceTrimInfo> faces;
  for (const VxDbObjectId& id : publicSelf()->ownedParams())
  {
    ErrorStatus status = Velt::Ok;
    if (const VxDbObjectPointer<VxDbAssocTrimmingPathActionParam> curve(id); curve)
      status = curve->getTrimInfo(trims);
    else if (const VxDbObjectPointer<VxDbAssocTrimmingBodyActionParam> face(id); face)
      status = face->getTrimInfo(faces[faces.append(VxDbSurfaceTrimInfo())]);
    if (status)
      return status;
  }
  trims.append(faces);
  return Velt::Ok;
}

ErrorStatus Imp::makeTrimPermanent()
{
  setIsSemiAssociative(true);
  ErrorStatus status = Velt::Ok;
  for (const VxDbObjectId& id : publicSelf()->ownedParams())
    if (const VxDbObjectPointer<VxDbAssocActionParam> param(id, VxDb::kForWrite); param)
      if (const ErrorStatus made = param->makeParamConstant(); !status)
        status = made;
  return status;
}

ErrorStatus Imp::untrim()
{
  assertWriteEnabled();
  m_isUntrimmed = true;
  publicSelf()->setStatus(VxDbAssocStatus::changedDirectly);
  VxDbAssocAction::markDependentActionsToEvaluate(publicSelf()->parentAction());
  return Velt::Ok;
}

// --- evaluation. It starts from the surface as it was before the trim.

// Copies the numbers of the cutting curve's edges to the new edges that they have produced. The new edges are named by these
// numbers.
static void numberCuts(const std::vector<CuttingCurve>& curves, const VxArray<EDGE*>& edges)
{
  VxModeler::Origin cut;
  for (EDGE* const edge : edges)
    if (VxModeler::getOrigin(edge, cut) && cut.index < curves.size() && cut.part < curves[cut.index].numbers.size())
      for (const UInt32 number : curves[cut.index].numbers[cut.part])
        VxModeler::VxApp::attachIntAttribToEntity(edge, PersSubentNaming::KELInterface::getProfileEdgeIndexAttribName(),
                                                  number);
}

std::optional<ErrorStatus> Imp::rebuild()
{
  if (m_isUntrimmed)
  {
    publicSelf()->setStatus(VxDbAssocStatus::toErase);
    return std::nullopt;
  }
  VxArray<VxDbSurfaceTrimInfo> trims;
  if (const ErrorStatus status = getTrimInfo(trims))
    return status;

  const std::vector<CuttingCurve> curves = followCurves(trims);
  VxDbKel::TrimSurfaceWithTrimInfo trim;
  VxArray<EDGE*> edges;
  VxArray<VxArray<FACE*>> faces;
  const UInt32 step = getActionStepId(true);
  const ErrorStatus started = trim.start(resultingSurface(), trims, m_trimOption, static_cast<int>(step), edges, faces);
  if (started == Velt::ToolMissesSurface || started == Velt::ToolEndsInside)   // other tools may still trim
    reportEvaluationError(started);
  else if (started)
    return started;
  VxArray<ENTITY*> trimmed;
  trim.setDeleteBlank(false);
  trim.getNewBlankBodies(trimmed);
  if (trimmed.isEmpty())
    return Velt::KernelFailure;
  numberCuts(curves, edges);
  nameCuts(edges, faces, static_cast<BODY*>(trimmed[0]));
  assertWriteEnabled();
  if (const ErrorStatus status = trim.end(resultingSurface(), m_trimmedArea))
    return status;
  return maySplitIntoFaces() ? splitIntoFaces() : ErrorStatus(Velt::Ok);
}

// Returns the transformation that the curve and the surface have undergone together, otherwise identity. A constant curve moves
// with a surface that is moved itself, but not with one that follows its profile.
VxGeMatrix3d Imp::commonMoves(const VxDbAssocActionParam& curve)
{
  VxArray<VxDbObjectId> inputs;
  curve.getDependencies(true, false, inputs);
  const VxGeMatrix3d moves = movesOf(resultingSurfaceDep(false, false));
  const bool wentTogether =
    inputs.isEmpty() ? curve.status() != VxDbAssocStatus::upToDate : movesOf(inputs[0]) == moves;
  return wentTogether ? moves : VxGeMatrix3d();
}

// Compares the cutting curves with those of the last evaluation. If a curve was reversed, the other side of it is kept now, so that
// the same part is trimmed. Curves come first among the tools.
std::vector<CuttingCurve> Imp::followCurves(VxArray<VxDbSurfaceTrimInfo>& trims)
{
  std::vector<CuttingCurve> curves;
  for (const VxDbObjectId& id : publicSelf()->ownedParams())
    if (const VxDbObjectPointer<VxDbAssocTrimmingPathActionParam> param(id, VxDb::kForWrite); param)
    {
      CuttingCurve& curve = curves.emplace_back();
      const int tool = static_cast<int>(curves.size()) - 1;
      ENTITY* const body = tool < trims.length() && trims[tool].isCurve() ? trims[tool].toolBody() : nullptr;
      if (!VxModeler::Query::isEntityBody(body))
        continue;
      curve = followCuttingCurve(*param.object(), static_cast<BODY*>(body), trims[tool].projVector(),
                                 !maySplitIntoFaces(), commonMoves(*param.object()));
      if (!curve.isTurned)
        continue;
      trims[tool].setRelation(trims[tool].relation() == VxDbSurfaceTrimInfo::kKeepNormalSide
                                ? VxDbSurfaceTrimInfo::kKeepOtherSide
                                : VxDbSurfaceTrimInfo::kKeepNormalSide);
      if (maySplitIntoFaces())
        param->imp()->setRelation(trims[tool].relation());
    }
  return curves;
}

void Imp::nameCuts(const VxArray<EDGE*>& edges, const VxArray<VxArray<FACE*>>& faces, BODY* trimmed)
{
  const OpenNamingManager manager(database());
  if (manager)
    manager->reevaluateSurfaceTrim(getActionStepId(true), trimmed, edges, faces);
}

// Makes separate surfaces of the pieces. There is nothing left to trim then, so the action ends.
std::optional<ErrorStatus> Imp::splitIntoFaces()
{
  const VxDbObjectPointer<VxDbNurbSurface> surface(resultingSurface(), VxDb::kForWrite);
  if (!surface || surface->imp()->getFaceCount() < 2 || surface->imp()->splitIntoFaces())
    return Velt::Ok;
  publicSelf()->setStatus(VxDbAssocStatus::toErase);
  return std::nullopt;
}

// False while the user drags: the pieces then stay together.
bool Imp::maySplitIntoFaces() const
{
  return !isSample(draggingState(*publicSelf()));
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPathBasedSurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocTrimSurfaceActionBody");
  fields.value(290, m_trimOption);
  fields.value(290, m_isUntrimmed);
  fields.value(40, m_trimmedArea);
}
