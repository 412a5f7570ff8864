// Fillets and chamfers on edges of surfaces. A call changes all given edges or none.

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocPersSubent.h"
#include "body/bodyMerging.h"
#include "dbImpSurface.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelDraw.h"
#include "kelTopo.h"
#include "kernel/gatewayEdit.h"

using Velt::ErrorStatus;
using Factory = VxDbAssocSurfaceActionFactory;

namespace {

struct BlendInput
{
  const VxDbImpSurface& surface;
  VxModeler::BodySubentIds parts;
  VxArray<EDGE*> edges;
  CurrentLook look;
  VxDbKel::BlendAnnotations annotations;
};
using Blend = std::function<ErrorStatus(BlendInput&)>;

Blend chamferOf(const VxArray<VxDbSubentId>& baseFace, double baseDistance, double otherDistance)
{
  return [=](BlendInput& input) {
    VxArray<ENTITY*> face;
    for (const VxDbSubentId& piece : baseFace)
      face.append(input.parts.kelSubentPtr(piece));
    if (!std::all_of(face.begin(), face.end(), [](ENTITY* piece) { return VxModeler::Query::isEntityFace(piece); }))
      return ErrorStatus(Velt::InvalidInput);
    bool changed = false;
    return VxDbKel::chamferEdges(input.edges, face, baseDistance, otherDistance, input.surface.color(),
                                 input.look.color, input.surface.materialId(), input.look.material, changed,
                                 &input.annotations);
  };
}

Blend filletOf(const VxArray<double>& radii, const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks)
{
  return [=](BlendInput& input) {
    bool changed = false;
    return VxDbKel::filletEdges(input.edges, radii, startSetbacks, endSetbacks, input.surface.color(), input.look.color,
                                input.surface.materialId(), input.look.material, changed, nullptr, &input.annotations);
  };
}

// Blends edges of `body`, the surface's own body or a copy. Ignores ids that are no edges of it.
ErrorStatus blendBody(const VxDbImpSurface& surface, BODY* body, const VxArray<VxDbSubentId*>& ids,
                      IVxDbAssocPersSubentManagerReevaluateCallback* callback, const Blend& blend)
{
  BlendInput input{surface, VxModeler::BodySubentIds(body), VxArray<EDGE*>(), CurrentLook(surface), {body, 1}};
  for (const VxDbSubentId* const id : ids)
    if (ENTITY* const edge = id ? input.parts.kelSubentPtr(*id) : nullptr; VxModeler::Query::isEntityEdge(edge))
      input.edges.append(static_cast<EDGE*>(edge));
  if (callback)
    callback->preReevaluateBlend(&input.annotations);
  const ErrorStatus status = blend(input);
  if (!status && callback)
    callback->reevaluateBlend(&input.annotations);
  return status;
}

ErrorStatus blendInPlace(VxDbImpSurface& surface, const VxArray<VxDbSubentId*>& ids,
                         IVxDbAssocPersSubentManagerReevaluateCallback* callback, const Blend& blend)
{
  surface.assertWriteEnabled();
  if (!ownOrWorkingDatabase(&surface))
    return Velt::NoDatabase;
  if (surface.isNull())
    return Velt::Ok;
  return surface.finishManualEdit(
    surface.changeBody([&](BODY*& body) { return blendBody(surface, body, ids, callback, blend); }));
}

// Tries the blend on a copy of the body: the real edit is made later, by an action, and a failure must be reported now.
ErrorStatus tryOnCopy(VxDbImpSurface& surface, const VxArray<VxDbSubentId*>& ids, const Blend& blend)
{
  if (!ownOrWorkingDatabase(&surface))
    return Velt::NoDatabase;
  const KelOwner<BODY> copy = surface.copyBody();
  return copy ? blendBody(surface, copy.get(), ids, nullptr, blend) : Velt::KernelFailure;
}

constexpr ErrorStatus kNoShape = Velt::NoMeshData;

VxArray<VxDbFullSubentPath> pathsTo(const VxArray<VxDbSubentId*>& edges, const VxDbObjectId& surface)
{
  VxArray<VxDbFullSubentPath> paths;
  for (const VxDbSubentId* const edge : edges)
    if (edge)
      paths.append(VxDbFullSubentPath(surface, *edge));
  return paths;
}

}   // namespace

ErrorStatus VxDbImpSurface::chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<VxDbSubentId>& baseFace,
                                         double baseDistance, double otherDistance,
                                         IVxDbAssocPersSubentManagerReevaluateCallback* callback)
{
  return blendInPlace(*this, edges, callback, chamferOf(baseFace, baseDistance, otherDistance));
}

ErrorStatus VxDbImpSurface::filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                        IVxDbAssocPersSubentManagerReevaluateCallback* callback)
{
  return blendInPlace(*this, edges, callback, filletOf(radii, startSetbacks, endSetbacks));
}

ErrorStatus VxDbImpSurface::chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                         double baseDistance, double otherDistance, bool associative)
{
  if (isNull())
    return kNoShape;
  VxArray<VxDbSubentId> whole;
  whole.append(baseFace);
  if (!associative)
    return chamferEdges(edges, whole, baseDistance, otherDistance, nullptr);
  if (const ErrorStatus status = tryOnCopy(*this, edges, chamferOf(whole, baseDistance, otherDistance)))
    return status;
  VxDbObjectId action;
  return Factory::createEdgeChamferAction(pathsTo(edges, objectId()), baseFace, baseDistance, otherDistance, action,
                                          true);
}

ErrorStatus VxDbImpSurface::filletEdges(const VxArray<VxDbSubentId*>& edges, double radius, bool associative)
{
  if (isNull())
    return kNoShape;
  VxArray<double> radii, setbacks;
  for (int i = 0; i < edges.length(); ++i)
  {
    radii.append(radius);
    setbacks.append(0);
  }
  if (!associative)
    return filletEdges(edges, radii, setbacks, setbacks, nullptr);
  if (const ErrorStatus status = tryOnCopy(*this, edges, filletOf(radii, setbacks, setbacks)))
    return status;
  VxDbObjectId action;
  return Factory::createEdgeFilletAction(pathsTo(edges, objectId()), radius, action, true);
}
