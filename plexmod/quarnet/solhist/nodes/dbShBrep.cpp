/*
 * Keeps a given body in the step and carries it through drawings, undo and DXF. There are no sizes
 * to build from, so rebuild leaves the shape alone and completes the names of its parts. Saving
 * and loading first let the base class handle its fields and then add the body, so both directions
 * must keep the same order and conditions.
 */
#include "dbShBrep.h"

#include "dbDxf.h"
#include "dbImpShBrep.h"
#include "kernel/gatewayGeometry.h"
#include "opmx/bodyStream.h"
#include "opmx/bodyText.h"
#include "opmx/oneBody.h"
#include "solhist/stepNames.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShBrep, VxDbImpShBrep)

namespace {

constexpr int kFittingVersion = -1;

// True for filers that carry the body. With others, a copy takes its body from the source.
bool carriesBody(const VxDbDwgFiler& filer)
{
  // Writing and reading both ask this function; if they differed, the reader would look for a body
  // that is not there, or leave one unread.
  const VxDb::FilerType type = filer.filerType();
  return type == VxDb::kFileFiler || type == VxDb::kUndoFiler || type == VxDb::kPageFiler;
}

}   // namespace

ErrorStatus VxDbImpShBrep::rebuild(const VxDbEvalContext*)
{
  const ErrorStatus status = body() ? StepNames::completeNames(drawing(), stepId(), body()) : Velt::Ok;
  m_shown.changed();
  return status;
}

ShapeGrips VxDbImpShBrep::grips(double) const
{
  VxDbExtents extents;
  if (!body() || VxDbKel::getBodyExtents(body(), extents, false))
    return {};
  const VxGePoint3d low = extents.minPoint(), high = extents.maxPoint();
  // A body from (0, 0, 0) to (4, 2, 6) gets its grips from the point (2, 1, 0), the middle of the
  // bottom of its extents.
  return gripsOfBody({(low.x + high.x) / 2, (low.y + high.y) / 2, low.z});
}

VxDbImpShPrimitive::Restore VxDbImpShBrep::captureState()
{
  // The copy is held by value, so later changes to the step do not reach it. The cast is
  // unchecked: the function may only be applied to a step of this class.
  return [before = m_shown](VxDbImpShPrimitive& step) {
    step.assertWriteEnabled();
    static_cast<VxDbImpShBrep&>(step).m_shown = before;
  };
}

ErrorStatus VxDbImpShBrep::dwgOutFields(VxDbDwgFiler* filer)
{
  const ErrorStatus status = VxDbImpShPrimitive::dwgOutFields(filer);
  if (status || !carriesBody(*filer))
    return status;
  return vxdbModelerSaveEntityToDwgFiler(filer, body(), database(), kFittingVersion);
}

ErrorStatus VxDbImpShBrep::dwgInFields(VxDbDwgFiler* filer)
{
  const ErrorStatus status = VxDbImpShPrimitive::dwgInFields(filer);
  if (status || !carriesBody(*filer))
    return status;
  KelOwner<BODY> read;
  if (const ErrorStatus failure = readOneBody(filer, read))
    filer->setFilerStatus(failure);
  setBody(std::move(read));
  return filer->filerStatus();
}

ErrorStatus VxDbImpShBrep::dxfOutFields(VxDbDxfFiler* filer)
{
  if (const ErrorStatus status = VxDbImpShPrimitive::dxfOutFields(filer))
    return status;
  const std::unique_ptr<VxDbFields> fields = VxDbFields::writer(filer);
  fields->beginClass(L"VxDbShBrep");
  listFormatVersion(*fields);
  if (!body())
    return filer->filerStatus();
  return vxdbModelerSaveEntityToDxfFiler(filer, body(), database(), kFittingVersion);
}

ErrorStatus VxDbImpShBrep::dxfInFields(VxDbDxfFiler* filer)
{
  if (const ErrorStatus status = VxDbImpShPrimitive::dxfInFields(filer))
    return status;
  if (!filer->atSubclassData(L"VxDbShBrep"))
    return filer->filerStatus();
  resbuf version;
  // Passes over the two items of the format version, which stand before the body.
  filer->readItem(&version);
  filer->readItem(&version);
  KelOwner<BODY> read;
  if (const ErrorStatus status = readOneBody(filer, read))
    return filer->setError(status, L"%s", veltErrorStatusText(status));
  if (read || !database())   // a record that was changed by hand may have no body: then the present body stays
    setBody(std::move(read));
  return Velt::Ok;
}
