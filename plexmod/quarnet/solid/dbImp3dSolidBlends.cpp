// Fillets and chamfers of solids. A call blends all its edges or none.

#include "body/bodyMerging.h"
#include "dbImp3dSolid.h"
#include "kelAttribs.h"
#include "kernel/gatewayEdit.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/dbImpShHistory.h"
#include "solhist/dbShSubents.h"

using Velt::ErrorStatus;

// Frame shared by the recorded blends: the caller's add builds the new body from the opened
// history and the locked present body, and that body is installed only if add succeeds.
ErrorStatus VxDbImp3dSolid::addStep(const AddStep& add)
{
  assertWriteEnabled();
  // The limit is tested before recordPresentBody() can start a history, so a refusal here leaves
  // no new steps behind.
  if (const ErrorStatus status = checkHistoryNodeLimit(historyNodeCount(), 1))
    return status;
  // Must be read before recordPresentBody(), which puts a first node into an empty history.
  // Afterwards the count could not tell whether this call began it.
  const bool isBegun = historyNodeCount() == 0;
  if (const ErrorStatus status = recordPresentBody())
    return status;
  // Steps that were recorded while names were switched off get theirs now. Otherwise the new step would not find its
  // edges again after the next change.
  const HistoryChange nameSteps = [](VxDbShHistory& history, BODY*& made) {
    // The history is evaluated again only if ensureStepIds() returns true, which spares the work
    // when it has nothing to add.
    const bool isBuiltAnew = history.imp()->ensureStepIds();
    return isBuiltAnew && history.reevaluate(made, true, nullptr) ? Velt::NodeFailed : Velt::Ok;
  };
  if (const ErrorStatus status = changeByHistory(nameSteps))
    return status;
  // The names of edges are derived from those of faces, so the faces need names first.
  if (!VxDbAssocPersSubentManager::doesBodyHaveSomePersSubentNamingData(VxDbKelBodyLockGuard(*this).body()))
    rebuildWithNames();
  KelOwner<BODY> result;
  ErrorStatus status = Velt::Ok;
  {
    // The block ends the access to the history and the lock on the body before setBody() replaces
    // that body.
    const OpenedHistory history(m_history, VxDb::kForWrite);
    const VxDbKelBodyLockGuard lock(*this);
    BODY* made = nullptr;
    // The const_cast is safe: the step only gives names to the body's edges.
    status = history ? add(*history, const_cast<BODY*>(lock.body()), made) : history.status();
    // Ownership is taken whatever the status is, so a body that comes along with an error is freed
    // on return.
    result.reset(made);
  }
  if (status)
  {
    // Only a history begun by this call is dropped. Steps from earlier calls stay.
    if (isBegun)
      purgeHistoryGraph();
    return status;
  }
  setBody(std::move(result));
  shapeEdited();
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::chamferEdges(const VxArray<VxDbSubentId*>& ids, const VxDbSubentId& baseFace,
                                         double baseDist, double otherDist, VxDbObjectId& chamfer)
{
  // An empty solid has no body that a history could start from, so it takes the direct path, which
  // leaves chamfer untouched.
  if (recordsStepsOnParts() && !isNull())
    return addStep([&](VxDbShHistory& history, BODY* own, BODY*& made) {
      // The ids are resolved in here, not before addStep(), because addStep() may rebuild the body
      // first and edges found earlier would belong to the old one.
      VxDbShSubents edges(own, ids), face(own, baseFace);
      return history.chamferEdges(edges, face, baseDist, otherDist, made, chamfer);
    });
  const CurrentLook look(*this);
  return edit(false, [&](BODY* body) {
    bool changed = false;
    return VxDbKel::chamferEdges(VxDbShSubents(body, ids).edges(), faceAt(&baseFace), baseDist, otherDist, color(),
                                 look.color, materialId(), look.material, changed, nullptr);
  });
}

ErrorStatus VxDbImp3dSolid::filletEdges(const VxArray<VxDbSubentId*>& ids, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                        VxDbObjectId& fillet)
{
  if (isNull())
    return Velt::Ok;
  // A single value applies to all edges, and an empty array means 0.
  const auto spread = [&](const VxArray<double>& values) {
    // With three ids, {2} becomes {2, 2, 2} and an empty array becomes {0, 0, 0}. Two or more
    // values are copied as they are, so a wrong count is still visible to the length test below.
    VxArray<double> all = values;
    for (int i = values.length(); values.length() < 2 && i < ids.length(); ++i)
      all.append(values.isEmpty() ? 0 : values[0]);
    return all;
  };
  const VxArray<double> each[] = {spread(radii), spread(startSetbacks), spread(endSetbacks)};
  // The radii are tested as passed in, since spread() has already turned an empty array into
  // zeros. Setbacks may be empty, but two setbacks for three edges are refused.
  for (const VxArray<double>& values : each)
    if (radii.isEmpty() || values.length() != ids.length())
      return Velt::InvalidInput;
  if (!recordsStepsOnParts())
    return filletInPlace(ids, each[0], each[1], each[2], nullptr, nullptr, nullptr);
  return addStep([&](VxDbShHistory& history, BODY* own, BODY*& made) {
    VxDbShSubents edges(own, ids);
    return history.filletEdges(edges, each[0], each[1], each[2], made, fillet);
  });
}

// Blends directly even if the solid records steps. Unlike filletEdges(), it passes the arrays on
// without spreading single values.
ErrorStatus VxDbImp3dSolid::filletEdgesTransient(const VxArray<VxDbSubentId*>& ids, const VxArray<double>& radii,
                                                 const VxArray<double>& startSetbacks,
                                                 const VxArray<double>& endSetbacks, VxArray<bool>& edgeFlags,
                                                 std::multimap<void*, VxDbSubentId>* faceOfEdge,
                                                 VxArray<VxDbSubentId>* blendFaces)
{
  // filletInPlace() only adds entries, so both results are emptied here. After a failed blend they
  // are then empty instead of holding old faces.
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
    // The annotations link new faces to the edges they came from. They must exist before the blend
    // runs, and are made only if the caller wants one of the results.
    if (faceOfEdge || blendFaces)
      annotations.emplace(body, 1);
    bool changed = false;
    const ErrorStatus status =
      VxDbKel::filletEdges(VxDbShSubents(body, ids).edges(), radii, startSetbacks, endSetbacks, color(), look.color,
                           materialId(), look.material, changed, edgeFlags, annotations ? &*annotations : nullptr);
    VxArray<FACE*> faces;
    // After a failure faces stays empty and the loop below does nothing. It also means that
    // annotations is set whenever the loop runs.
    if (!status && annotations)
      annotations->getAllBlendFaces(faces);
    for (FACE* face : faces)
    {
      const VxDbSubentId id = kelSubentId(face);
      VxArray<EDGE*> edges;
      annotations->getOriginalEdgesForBlendFace(face, edges);
      if (blendFaces)
        blendFaces->append(id);
      // A face that came from two edges gives two entries with the same id, and an edge that led
      // to two faces appears twice as a key, hence the multimap.
      for (EDGE* edge : edges)
        if (faceOfEdge)
          faceOfEdge->emplace(edge, id);
    }
    return status;
  });
}
