/*
 * Carries what the steps of a solid's history have in common: the shown body, its transform,
 * colour and material, and the step id under which its faces are named. An evaluation drops the
 * old body and lets the derived class rebuild it, while a move changes the existing body directly.
 * A move that can be reversed is recorded for undo as a matrix instead of a full image. Filing
 * lists the fields once for both directions, and copies within the process also take over the body
 * from their source.
 */
#include "dbImpShHistoryNode.h"

#include "body/moveRecord.h"
#include "dbDatabase.h"
#include "dbHeader.h"
#include "dbStyle.h"
#include "hostHelpers.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/kernelRuntime.h"
#include "naming/dbAssocPersSubentManager.h"
#include "naming/dbAssocPersSubentManagerCloner.h"
#include "solhist/shEvaluation.h"
#include "solhist/stepNames.h"

using Velt::ErrorStatus;

namespace {

// Judges by the class that the id reports, so the object need not be opened.
bool isMaterial(const VxDbObjectId& id)
{
  return !id.isNull() && id.objectClass() && id.objectClass()->isDerivedFrom(VxDbMaterial::desc());
}

// True for filers that copy an object within this process, while the source still exists.
bool meetsItsCopy(const VxDbDwgFiler& filer)
{
  const VxDb::FilerType type = filer.filerType();
  return type == VxDb::kCopyFiler || type == VxDb::kDeepCloneFiler || type == VxDb::kWblockCloneFiler;
}

}   // namespace

// --- evaluation

ErrorStatus VxDbImpShHistoryNode::evaluate(const VxDbEvalContext* context)
{
  assertWriteEnabled(false, false);
  const bool canBuild = kernelReady();
  NodeEvalScope scope(static_cast<VxDbShHistoryNode*>(self()), context);
  // Comes before rebuild(), because an override may keep a body that is still good, and rebuild()
  // may then return at once.
  dropBody();
  if (!scope.isCancelled())
    scope.finish(canBuild ? rebuild(context) : Velt::KernelFailure);
  // Other failures go to the scope only; the caller learns of nothing but a lack of memory.
  return scope.lacksMemory() ? Velt::OutOfMemory : Velt::Ok;
}

// --- position, colour and material

void VxDbImpShHistoryNode::setTransform(const VxGeMatrix3d& transform)
{
  assertWriteEnabled();
  m_transform = transform;
}

ErrorStatus VxDbImpShHistoryNode::transformBy(const VxGeMatrix3d& matrix)
{
  if (!matrix.isUniScaledOrtho(VxGeContext::gTol))
    return Velt::NotUniform;
  // Decides how undo works: a matrix that can be moved back needs only the short record below, any
  // other a full image, which must be taken before the body changes.
  const bool needsImage = !canBeMovedBack(matrix);
  assertWriteEnabled(needsImage, true);
  if (body() && !m_shown.transformBy(matrix))
    return Velt::KernelFailure;
  if (!needsImage)
    writeMoveRecord(*this, matrix);
  return Velt::Ok;
}

// Tries the move a second time without the body if only the body was the obstacle. A changed
// m_transform shows that an override has already applied the matrix, and a second try would apply
// it twice.
ErrorStatus VxDbImpShHistoryNode::follow(const VxGeMatrix3d& matrix)
{
  const VxGeMatrix3d before = m_transform;
  const auto move = [&] { return transformBy(matrix); };
  const ErrorStatus status = vxStatusOf(move);
  if (!status || status == Velt::NotUniform || m_transform != before)
    return status;
  dropBody();   // only the body could not be moved
  return vxStatusOf(move);
}

// Returns exactly 1 for a scale within the tolerance, so that repeated moves do not make lengths
// drift. A scale of 2 returns 2.
double VxDbImpShHistoryNode::growth(const VxGeMatrix3d& matrix)
{
  const double scale = matrix.scale();
  return std::abs(scale - 1) > VxGeContext::gTol.equalVector() ? scale : 1;
}

ErrorStatus VxDbImpShHistoryNode::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass != self()->isA())
    return VxDbImpEvalExpr::applyPartialUndo(filer, recordClass);
  Int16 code = 0;
  VxGeMatrix3d back;
  filer->readInt16(code);
  if (code != kMoveRecordCode)
    return filer->filerStatus();
  const ErrorStatus status = readMoveBack(filer, back);
  // Goes through the virtual transformBy(), so that derived classes move their own data back as
  // well.
  return status ? status : transformBy(back);
}

void VxDbImpShHistoryNode::setColor(const VxCmColor& color)
{
  assertWriteEnabled();
  m_color = color;
}

void VxDbImpShHistoryNode::setMaterial(const VxDbObjectId& id)
{
  assertWriteEnabled();
  m_material = id;
}

// A material of its own comes first, then the two from the drawing's header, in this order. The
// result is null if neither is a material.
VxDbObjectId VxDbImpShHistoryNode::material() const
{
  VxDbDatabase* const drawing = this->drawing();
  if (!m_material.isNull() || !drawing || drawing->materialDictionaryId().isNull())
    return m_material;
  for (const VxDbObjectId& id : {drawing->header()->globalMaterial(), drawing->header()->cmaterial()})
    if (isMaterial(id))
      return id;
  return VxDbObjectId();
}

// --- names

VxDbDatabase* VxDbImpShHistoryNode::drawing() const
{
  // A node that is not yet resident has no drawing of its own, so the one it is about to join is
  // used for its names.
  return m_joining && !isResident() ? m_joining : ownOrWorkingDatabase(this);
}

void VxDbImpShHistoryNode::setStepId(UInt32 id)
{
  assertWriteEnabled();
  m_stepId = id;
}

void VxDbImpShHistoryNode::ensureStep(VxDbDatabase* joining)
{
  // Must be set before the step is created, because drawing() reads it.
  m_joining = joining;
  if (m_stepId)
    return;
  if (const UInt32 step = StepNames::create(drawing()))
    setStepId(step);
}

void VxDbImpShHistoryNode::deleteStep()
{
  if (m_stepId)
    StepNames::remove(drawing(), m_stepId);
  m_stepId = 0;
}

Velt::ErrorStatus VxDbImpShHistoryNode::getGripPoints(double, const VxGeVector3d&, bool, GripRecords&,
                                                      VxArray<VxDbGripData*>&)
{
  return Velt::NothingToOffer;
}

Velt::ErrorStatus VxDbImpShHistoryNode::moveGripPoints(const VxArray<void*>&, const VxGeVector3d&, int,
                                                       std::vector<double>&)
{
  return Velt::NothingToOffer;
}

void VxDbImpShHistoryNode::collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>&) const
{
  if (m_stepId)
    stepIds.append(m_stepId);
}

void VxDbImpShHistoryNode::clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner)
{
  if (!m_stepId)
    return;
  // The body still carries the source's step id in its names, so it is remapped after the node has
  // its new id.
  setStepId(cloner->cloneStep(m_stepId));
  if (body())
    cloner->remapStepIdsInClonedBody(body());
}

// An erased node keeps its step id, and uses it again when it is restored.
ErrorStatus VxDbImpShHistoryNode::subErase(bool erasing)
{
  const ErrorStatus status = VxDbImpEvalExpr::subErase(erasing);
  if (status || !m_stepId || isUndoing())
    return status;
  erasing ? StepNames::remove(drawing(), m_stepId) : StepNames::restore(drawing(), m_stepId);
  return Velt::Ok;
}

// --- filing

void VxDbImpShHistoryNode::listFields(VxDbFields& fields)
{
  constexpr FormatVersion kFirstWithMaterials(26, 12);
  VxDbImpEvalExpr::listFields(fields);
  fields.beginClass(L"VxDbShHistoryNode");
  const FormatVersion version = listFormatVersion(fields);
  m_readVersion = version;
  int code = 40;
  // The entries are listed row by row under ascending codes from 40: with four rows of four, 40 to
  // 55.
  for (auto& row : m_transform.entry)
    for (double& entry : row)
      fields.required(code++, entry);
  fields.value(62, m_color);
  fields.value(92, m_stepId);
  if (fields.isReading())
  {
    if (m_stepId == UINT32_MAX)
      m_stepId = 0;   // damaged; with names of such a step, the drawing's table of names could not be read any more
    VxDbAssocPersSubentManager::notifyAboutReadId(drawing(), fields, m_stepId);
  }
  if (version >= kFirstWithMaterials)
    fields.value(347, m_material);
  else if (VxDbDatabase* const drawing = this->drawing())
    m_material = drawing->header()->byLayerMaterial();
  // A null id makes material() fall back to the drawing's materials.
  if (fields.isReading() && !isMaterial(m_material))
    m_material.setNull();
}

ErrorStatus VxDbImpShHistoryNode::dwgOutFields(VxDbDwgFiler* filer)
{
  const ErrorStatus status = VxDbImpEvalExpr::dwgOutFields(filer);
  if (status || !meetsItsCopy(*filer))
    return status;
  // The address has a meaning only in this process, so it is written for copies alone.
  // dwgInFields() must read it under the same condition, or the data after it would be misread.
  return filer->writeAddress(this);
}

ErrorStatus VxDbImpShHistoryNode::dwgInFields(VxDbDwgFiler* filer)
{
  if (const ErrorStatus status = VxDbImpEvalExpr::dwgInFields(filer))
    return status;
  if (meetsItsCopy(*filer))
  {
    void* source = nullptr;
    filer->readAddress(source);
    if (filer->filerStatus())
      return filer->filerStatus();
    if (source)
      m_shown = static_cast<VxDbImpShHistoryNode*>(source)->m_shown;
    // A source with a body must give the copy one too; otherwise the copy fails instead of going
    // on without a shape.
    if (source && !body() && static_cast<VxDbImpShHistoryNode*>(source)->body())
    {
      filer->setFilerStatus(Velt::KernelFailure);
      return Velt::KernelFailure;
    }
  }
  else if (filer->filerType() == VxDb::kUndoFiler)
    afterUndo();
  return filer->filerStatus();
}
