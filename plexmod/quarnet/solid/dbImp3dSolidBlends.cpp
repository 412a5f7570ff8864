// Edges of solids rounded and cut off. All edges of a call or none.

#include "body/bodyMerging.h"
#include "dbImp3dSolid.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "kernel/gatewayEdit.h"
#include "solhist/dbShSubents.h"

using Velt::ErrorStatus;

namespace {

// An edge that is not there keeps its place; the kernel then refuses them all.
VxArray<EDGE*> edgesOf(const BODY* body, const VxArray<VxDbSubentId*>& ids)
{
  const VxDbShSubents selection(body, ids);
  VxArray<EDGE*> edges;
  for (int i = 0; !selection.resolve() && i < selection.count(); ++i)
  {
    ENTITY* const entity = selection.entityAt(i);
    edges.append(VxModeler::Query::isEntityEdge(entity) ? static_cast<EDGE*>(entity) : nullptr);
  }
  return edges;
}

}   // namespace

ErrorStatus VxDbImp3dSolid::chamferEdges(const VxArray<VxDbSubentId*>& ids, const VxDbSubentId& baseFace,
                                         double baseDist, double otherDist, VxDbObjectId&)
{
  if (takesHistoryRoad())
    return Velt::KernelFailure;   // no step can be added yet
  const CurrentLook look(*this);
  return edit(false, [&](BODY* body) {
    bool changed = false;
    return VxDbKel::chamferEdges(edgesOf(body, ids), faceAt(&baseFace), baseDist, otherDist, color(), look.color,
                                 materialId(), look.material, changed, nullptr);
  });
}

ErrorStatus VxDbImp3dSolid::filletEdges(const VxArray<VxDbSubentId*>& ids, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                        VxDbObjectId&)
{
  if (takesHistoryRoad())
    return Velt::KernelFailure;
  return filletInPlace(ids, radii, startSetbacks, endSetbacks, nullptr, nullptr, nullptr);
}

ErrorStatus VxDbImp3dSolid::filletEdgesTransient(const VxArray<VxDbSubentId*>& ids, const VxArray<double>& radii,
                                                 const VxArray<double>& startSetbacks,
                                                 const VxArray<double>& endSetbacks, VxArray<bool>& edgeFlags,
                                                 std::multimap<void*, VxDbSubentId>* faceOfEdge,
                                                 VxArray<VxDbSubentId>* blendFaces)
{
  if (faceOfEdge)
    faceOfEdge->clear();
  if (blendFaces)
    blendFaces->removeAll();
  return filletInPlace(ids, radii, startSetbacks, endSetbacks, &edgeFlags, faceOfEdge, blendFaces);
}

ErrorStatus VxDbImp3dSolid::filletInPlace(const VxArray<VxDbSubentId*>& ids, const VxArray<double>& radii,
                                          const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                          const VxArray<bool>* edgeFlags,
                                          std::multimap<void*, VxDbSubentId>* faceOfEdge,
                                          VxArray<VxDbSubentId>* blendFaces)
{
  const CurrentLook look(*this);
  return edit(false, [&](BODY* body) {
    std::optional<VxDbKel::BlendAnnotations> annotations;
    if (faceOfEdge || blendFaces)
      annotations.emplace(body, 1);
    bool changed = false;
    const ErrorStatus status =
      VxDbKel::filletEdges(edgesOf(body, ids), radii, startSetbacks, endSetbacks, color(), look.color, materialId(),
                           look.material, changed, edgeFlags, annotations ? &*annotations : nullptr);
    VxArray<FACE*> faces;
    if (!status && annotations)
      annotations->getAllBlendFaces(faces);
    for (FACE* face : faces)
    {
      const VxDbSubentId id = kelSubentId(face);
      VxArray<EDGE*> edges;
      annotations->getOriginalEdgesForBlendFace(face, edges);
      if (blendFaces)
        blendFaces->append(id);
      for (EDGE* edge : edges)
        if (faceOfEdge)
          faceOfEdge->emplace(edge, id);
    }
    return status;
  });
}
