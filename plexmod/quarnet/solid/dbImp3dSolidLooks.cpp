// Colours and materials of a solid that remembers how it was made: they are the steps' own, or the next rebuild would
// bring back those of before.

#include "dbImp3dSolid.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImp3dSolid::setSubentColor(const VxDbSubentId& id, const VxCmColor& color)
{
  if (takesHistoryRoad() && historyNodeCount() > 0)
    return setSubentLook(id.type() == VxDb::kFaceSubentType || id.type() == VxDb::kEdgeSubentType,
                         [&](VxDbShHistory& history, BODY* own, BODY*& made) {
                           return VxDbShHistory::isComplexIndex(id)
                                    ? history.setSubentColor(id, color, made)
                                    : history.setSubentColor(own, kelSubentPtr(id), color, made);
                         });
  const ErrorStatus status = VxDbImpModelerGeometry::setSubentColor(id, color);
  if (!status)
    stopRecordingAndPurgeHistory();
  return status;
}

ErrorStatus VxDbImp3dSolid::setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material)
{
  const bool isRecorded = takesHistoryRoad();
  if (isRecorded && historyNodeCount() > 0)
    return setSubentLook(id.type() == VxDb::kFaceSubentType, [&](VxDbShHistory& history, BODY* own, BODY*& made) {
      return VxDbShHistory::isComplexIndex(id) ? history.setSubentMaterial(id, material, made)
                                               : history.setSubentMaterial(own, kelSubentPtr(id), material, made);
    });
  const ErrorStatus status = VxDbImpModelerGeometry::setSubentMaterial(id, material);
  if (!status && !isRecorded)
    stopRecordingAndPurgeHistory();
  return status;
}

ErrorStatus VxDbImp3dSolid::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper)
{
  if (!takesHistoryRoad() || historyNodeCount() == 0)
    return VxDbImpModelerGeometry::setSubentMaterialMapper(id, mapper);
  return setSubentLook(id.type() == VxDb::kFaceSubentType, [&](VxDbShHistory& history, BODY* own, BODY*& made) {
    return VxDbShHistory::isComplexIndex(id) ? history.setSubentMaterialMapper(id, mapper, made)
                                             : history.setSubentMaterialMapper(own, kelSubentPtr(id), mapper, made);
  });
}

// A part of a step looks as what is left of it on the solid; a step as a whole has a look of its own.
template<class OfStep, class OfPart>
ErrorStatus VxDbImp3dSolid::readSubentLook(const VxDbSubentId& id, const OfStep& ofStep, const OfPart& ofPart)
{
  if (isNull())
    return Velt::EmptyEntity;
  if (id.type() == VxDb::kClassSubentType)
  {
    const OpenedPart<VxDbShHistoryNode> step(
      [&](VxDbShHistoryNode*& node) { return getNodeAtSubentPath(id, VxDb::kForRead, node); });
    return step ? ofStep(*step) : step.status();
  }
  if (!VxDbShHistory::isComplexIndex(id))
    return ofPart(id);
  const ENTITY* const part = internalSubentPtr(id);
  if (!part)
    return Velt::NoObject;
  const VxDbKelBodyLockGuard lock(*this);
  VxArray<ENTITY*> left;
  VxDbAssocPersSubentManager::findEntitiesInOtherBody(part, lock.body(), left);
  ErrorStatus status = Velt::NoMapper;
  for (const ENTITY* const entity : left)
    if (!(status = ofPart(kelSubentId(entity))))
      return status;
  return status;
}

ErrorStatus VxDbImp3dSolid::getSubentColor(const VxDbSubentId& id, VxCmColor& color)
{
  return readSubentLook(
    id,
    [&](const VxDbShHistoryNode& step) {
      color = step.color();
      return Velt::Ok;
    },
    [&](const VxDbSubentId& own) { return VxDbImpModelerGeometry::getSubentColor(own, color); });
}

ErrorStatus VxDbImp3dSolid::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material)
{
  return readSubentLook(
    id,
    [&](const VxDbShHistoryNode& step) {
      material = step.nodeMaterialId();
      return Velt::Ok;
    },
    [&](const VxDbSubentId& own) { return VxDbImpModelerGeometry::getSubentMaterial(own, material); });
}

ErrorStatus VxDbImp3dSolid::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper)
{
  return readSubentLook(
    id, [](const VxDbShHistoryNode&) { return Velt::InvalidInput; },
    [&](const VxDbSubentId& own) { return VxDbImpModelerGeometry::getSubentMaterialMapper(own, mapper); });
}

ErrorStatus VxDbImp3dSolid::setSubentLook(bool isRightType, const AddStep& add)
{
  if (isNull())
    return Velt::Ok;
  return isRightType ? addStep(add) : Velt::InvalidInput;
}

ErrorStatus VxDbImp3dSolid::setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* drawing)
{
  const ErrorStatus status = VxDbImpModelerGeometry::setColor(color, doSubents, drawing);
  return status ? status : giveColorToHistory(doSubents);
}

ErrorStatus VxDbImp3dSolid::setColorIndex(UInt16 index, bool doSubents)
{
  const ErrorStatus status = VxDbImpModelerGeometry::setColorIndex(index, doSubents);
  return status ? status : giveColorToHistory(doSubents);
}

ErrorStatus VxDbImp3dSolid::giveColorToHistory(bool doSubents)
{
  if (isUndoing() || !historyNodeCount())
    return Velt::Ok;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  return history ? history->setColor(color(), doSubents) : history.status();
}

ErrorStatus VxDbImp3dSolid::setMaterial(const VxDbObjectId& id, bool doSubents)
{
  const ErrorStatus status = VxDbImpModelerGeometry::setMaterial(id, doSubents);
  if (status || isUndoing() || !historyNodeCount())
    return status;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  return history ? history->setMaterial(id, doSubents) : history.status();
}
