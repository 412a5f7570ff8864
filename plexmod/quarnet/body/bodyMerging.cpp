/*
 * Combines the bodies of two entities in the first, and keeps the look of their faces.
 * combineBodies nests two changeBody calls, so both bodies are locked while the kernel works, and
 * a refusal passes through both and leaves each entity with its body.
 */
#include "bodyMerging.h"

#include "dbHeader.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelSolid.h"

using Velt::ErrorStatus;

CurrentLook::CurrentLook(const VxDbImpEntity& entity, bool isKept)
  : color(entity.color()), material(entity.materialId())
{
  if (const VxDbHeader* const header = isKept ? nullptr : databaseHeaderOf(&entity))
  {
    color = header->cecolor();
    material = header->cmaterial();
  }
}

void CurrentLook::giveTo(VxDbImpModelerGeometry& entity) const
{
  // The qualified calls bypass overrides in derived classes.
  entity.VxDbImpModelerGeometry::setColor(color, false, nullptr);
  entity.VxDbImpModelerGeometry::setMaterial(material, false);
}

void giveLookToFaces(BODY* body, const VxDbImpEntity& entity, const CurrentLook& receiver)
{
  VxDbKel::addColor(body, entity.color(), receiver.color);
  VxDbKel::addMaterial(body, entity.materialId(), receiver.material);
}

ErrorStatus combineBodies(VxDbImpModelerGeometry& blank, VxDbImpModelerGeometry& tool, const CombineFunction& combine)
{
  const CurrentLook look(blank);
  const ErrorStatus status = blank.changeBody([&](BODY*& result) {
    return tool.changeBody([&](BODY*& used) {
      // Without any body there are no faces to colour, and `combine` alone decides.
      if (!result && !used)
        return combine(result, used);
      // A kernel operation that fails leaves both bodies as they were. But the colours and materials that the faces get
      // before it must be removed again, too.
      const auto getsLook = [&](const VxDbImpEntity& entity) {
        return entity.color() != look.color || entity.materialId() != look.material;
      };
      // Needed only if at least one entity differs from the current look, since otherwise no face
      // gets anything.
      VxModeler::AutoKelRollback untilCombined(getsLook(blank) || getsLook(tool));
      giveLookToFaces(result, blank, look);
      giveLookToFaces(used, tool, look);
      if (const ErrorStatus refusal = combine(result, used))
        return refusal;
      untilCombined.keep();
      // Sets `used` to null, from which the tool's changeBody sees that its body is gone and
      // empties the entity.
      VxModeler::Base::deleteEntity(std::exchange(used, nullptr));
      return Velt::Ok;
    });
  });
  if (status)
    return status;
  look.giveTo(blank);
  tool.keepEdit();
  return Velt::Ok;
}

ErrorStatus intersectBodyCopies(const BODY* first, const BODY* second, KelOwner<BODY>& common)
{
  KelOwner<BODY> used = copyOf(first);
  // The result arrives in the second operand, so this copy is the one to return.
  common = copyOf(second);
  if (!VxModeler::VxApp::booleanBodies(VxDb::kBoolIntersect, inOut(used), inOut(common)))
    return Velt::Ok;
  // Otherwise the caller could take the copied operand for the result.
  common.reset();
  return Velt::KernelFailure;
}
