// Colours and materials of a solid that remembers how it was made: they are the steps' own, or the next rebuild would
// bring back those of before.

#include "dbImp3dSolid.h"
#include "solhist/dbShHistory.h"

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
