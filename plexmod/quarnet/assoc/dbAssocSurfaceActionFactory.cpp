#include "dbAssocSurfaceActionFactory.h"

#include "assocActionBody.h"
#include "hostHelpers.h"
#include "surfaces/dbSurfaceTrimInfo.h"
#include "surfaces/gatewaySurface.h"

using Velt::ErrorStatus;
using Factory = VxDbAssocSurfaceActionFactory;

namespace {

// Whoever wants no lasting link is content without an action.
ErrorStatus withoutAction(VxDbObjectId& action, bool associative)
{
  action.setNull();
  return associative ? Velt::NotApplicable : Velt::Ok;
}

}   // namespace

Factory* Factory::instance()
{
  static Factory factory;
  return &factory;
}

bool Factory::isEnabled() const
{
  return hostSetting(L"SURFACEASSOCIATIVITY").value_or(0) > 0;
}

Int32 Factory::draggingOption() const
{
  return hostSetting(L"SURFACEASSOCIATIVITYDRAG").value_or(0);
}

ErrorStatus Factory::createExtrudedSurfaceAction(const VxDbObjectId&, const VxDbPathRef&, const VxGeVector3d&,
                                                 const VxDbSweepOptions&, bool associative, VxDbObjectId& action)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createRevolvedSurfaceAction(const VxDbObjectId&, const VxDbPathRef&, const VxDbPathRef&, double,
                                                 double, const VxDbRevolveOptions&, bool, bool associative,
                                                 VxDbObjectId& action)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createSweptSurfaceAction(const VxDbObjectId&, const VxDbPathRef&, const VxDbPathRef&,
                                              const VxDbSweepOptions&, bool associative, VxDbObjectId& action)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createLoftedSurfaceAction(const VxDbObjectId&, const VxArray<VxDbGeomRef*>&,
                                               const VxArray<VxDbPathRef>&, const VxDbPathRef&, const VxDbLoftOptions&,
                                               const VxArray<Int32>&, const VxArray<double>&, VxDbObjectId& action,
                                               bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createNetworkSurfaceAction(const VxDbObjectId&, const VxArray<VxDbPathRef>&,
                                                const VxArray<VxDbPathRef>&, const VxArray<Int32>&,
                                                const VxArray<double>&, VxDbObjectId& action, bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createBlendSurfaceAction(const VxDbObjectId&, const VxDbLoftProfileData*,
                                              const VxDbLoftProfileData*, const VxDbBlendOptions&, VxDbObjectId& action,
                                              bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createPatchSurfaceAction(const VxDbObjectId&, const VxArray<VxDbEdgeRef>&,
                                              const VxArray<VxDbEdgeRef>&, const VxArray<VxDbVertexRef>&, Int32, double,
                                              VxDbObjectId& action, bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createPatchSurfaceAction(const VxDbObjectId&, const VxArray<VxDbEdgeRef>&,
                                              const VxArray<VxDbEdgeRef>&, const VxArray<VxDbVertexRef>&,
                                              VxDbObjectId& action, bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createPlaneSurfaceAction(const VxDbObjectId&, const VxDbPathRef&, VxDbObjectId& action,
                                              bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createOffsetSurfaceAction(const VxDbObjectId&, const VxDbObjectId&, double, VxDbObjectId& action,
                                               bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createExtendSurfaceAction(const VxDbObjectId&, const VxArray<VxDbEdgeRef>&, double, Int32,
                                               VxDbObjectId& action, bool associative)
{
  return withoutAction(action, associative);
}

// Without an action the trim is made at once.
ErrorStatus Factory::createTrimSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbSurfaceTrimInfo>& trims,
                                             bool trimFlag, VxArray<VxDbObjectId>& actions, bool associative)
{
  constexpr auto toolMisses = ErrorStatus(20091), curveEndsInside = ErrorStatus(20092);
  actions.removeAll();
  if (associative)
    return Velt::NotApplicable;
  VxDbKel::TrimSurfaceWithTrimInfo trim;
  VxArray<EDGE*> edges;
  VxArray<VxArray<FACE*>> faces;
  const ErrorStatus status = trim.start(surface, trims, trimFlag, 0, edges, faces);
  if (status && status != toolMisses && status != curveEndsInside)   // then the other tools trim
    return status;
  double area = 0;
  return trim.end(surface, area);
}

ErrorStatus Factory::createFilletSurfaceAction(const VxDbObjectId&, const VxDbObjectId&, const VxGePoint3d&,
                                               const VxDbObjectId&, const VxGePoint3d&, double, VxDb::FilletTrimMode,
                                               const VxGeVector3d&, VxDbObjectId& action, bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createEdgeFilletAction(const VxArray<VxDbFullSubentPath>&, double, VxDbObjectId& action,
                                            bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createEdgeChamferAction(const VxArray<VxDbFullSubentPath>&, const VxDbSubentId&, double, double,
                                             VxDbObjectId& action, bool associative)
{
  return withoutAction(action, associative);
}

ErrorStatus Factory::createBoolOperAction(VxDb::BoolOperType, const VxArray<VxDbObjectId>*,
                                          VxArray<VxDbObjectId>& actions)
{
  actions.removeAll();
  return Velt::NotApplicable;
}

ErrorStatus Factory::setBodyValueParam(const VxString& name, const VxString& expression, const VxDbEvalVariant& value,
                                       VxDbAssocActionBody* body)
{
  if (!body)
    return Velt::InvalidInput;
  VxString message;
  return body->setValueParam(name, value, expression, VxString(), message, true);
}
