// Colours and materials of solids. In a solid with a history, the steps keep them: otherwise the next rebuild would
// bring back the former ones.

#include "body/partKinds.h"
#include "dbDatabase.h"
#include "dbFile.h"
#include "dbImp3dSolid.h"
#include "solhist/dbShHistory.h"
#include "solhist/dbShSubentDisplayData.h"
#include "solhist/dbShSubents.h"
#include "solhist/historyGraph.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImp3dSolid::setSubentLook(const VxDbSubentId& id, bool isRightType, const VxDbShSubentDisplayData& look)
{
  if (isNull())
    return Velt::Ok;
  // The type is judged after the test for an empty solid, so an empty one gives Ok even for an id
  // of the wrong type.
  if (!isRightType)
    return Velt::InvalidInput;
  // addStep supplies the solid's own body, in which the part is looked up, and takes the new body
  // through made.
  return addStep([&](VxDbShHistory& history, BODY* own, BODY*& made) {
    VxDbShSubents part(own, id);
    return history.setSubentDisplay(part, look, made);
  });
}

ErrorStatus VxDbImp3dSolid::setSubentColor(const VxDbSubentId& id, const VxCmColor& color)
{
  // The colour becomes a step only if steps on parts are recorded and the history has at least
  // one. Otherwise it goes straight onto the body.
  if (recordsStepsOnParts() && historyNodeCount() > 0)
    return setSubentLook(id, hasColors(id), VxDbShColorProperty(color));
  const ErrorStatus status = VxDbImpModelerGeometry::setSubentColor(id, color);
  // The history knows nothing of this change, so it is given up. After a failed change it is kept.
  if (!status)
    stopRecordingAndPurgeHistory();
  return status;
}

ErrorStatus VxDbImp3dSolid::setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material)
{
  const bool isRecorded = recordsStepsOnParts();
  // Only faces take a material here, and a material from another drawing is refused with
  // InvalidInput.
  if (isRecorded && historyNodeCount() > 0)
    return setSubentLook(id, isFace(id) && !DbUtil::isOfOtherDrawing(material, database()),
                         VxDbShMaterialProperty(material));
  const ErrorStatus status = VxDbImpModelerGeometry::setSubentMaterial(id, material);
  // If recording is on and the history merely has no steps yet, it is left alone, so later steps
  // are still recorded.
  if (!status && !isRecorded)
    stopRecordingAndPurgeHistory();
  return status;
}

ErrorStatus VxDbImp3dSolid::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper)
{
  if (!recordsStepsOnParts() || historyNodeCount() == 0)
    return VxDbImpModelerGeometry::setSubentMaterialMapper(id, mapper);
  return setSubentLook(id, isFace(id), VxDbShMaterialMapperProperty(mapper));
}

// Reads a property of a part that belongs to a step. Parts of the solid's own body are left to the base class.
ErrorStatus VxDbImp3dSolid::getSubentLook(const VxDbSubentId& id, bool isRightType, VxDbShSubentDisplayData& look)
{
  // Reading from an empty solid is an error, whereas setSubentLook answers Ok for one.
  if (isNull())
    return Velt::EmptyEntity;
  if (!isRightType)
    return Velt::InvalidInput;
  const OpenedHistory history(m_history, VxDb::kForRead);
  const VxDbKelBodyLockGuard lock(*this);
  // The part is looked up in the locked body, so the lock must outlive it. Being declared earlier,
  // it is released later.
  VxDbShSubents part(lock.body(), id);
  return history ? history->getSubentDisplay(part, look, isUndoing()) : Velt::NoObject;
}

// Reads a property of a whole step.
template<class Read>
ErrorStatus VxDbImp3dSolid::readStep(const VxDbSubentId& id, const Read& read)
{
  if (isNull())
    return Velt::EmptyEntity;
  // read runs only while the step is open. If the step cannot be opened, the caller's variable
  // keeps its value and the status tells why.
  const OpenedStep step(*this, id, VxDb::kForRead);
  if (step)
    read(*step);
  return step.status();
}

ErrorStatus VxDbImp3dSolid::getSubentColor(const VxDbSubentId& id, VxCmColor& color)
{
  // There are three cases: an id of class type means a whole step, a complex index means a part of
  // a step, and anything else is a part of the solid's own body.
  if (id.type() == VxDb::kClassSubentType)
    return readStep(id, [&](const VxDbShHistoryNode& step) { color = step.color(); });
  if (!VxDbShHistory::isComplexIndex(id))
    return VxDbImpModelerGeometry::getSubentColor(id, color);
  // The property starts with the caller's value, so a request that getSubentLook refuses for its
  // type writes the same colour back.
  VxDbShColorProperty look(color);
  const ErrorStatus status = getSubentLook(id, hasColors(id), look);
  color = look.color;
  return status;
}

ErrorStatus VxDbImp3dSolid::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material)
{
  if (id.type() == VxDb::kClassSubentType)
    return readStep(id, [&](const VxDbShHistoryNode& step) { material = step.nodeMaterialId(); });
  // For parts of the solid's own body the empty case is answered here, before the base class is
  // asked.
  if (!VxDbShHistory::isComplexIndex(id))
    return isNull() ? Velt::EmptyEntity : VxDbImpModelerGeometry::getSubentMaterial(id, material);
  VxDbShMaterialProperty look(material);
  const ErrorStatus status = getSubentLook(id, isFace(id), look);
  material = look.material;
  return status;
}

ErrorStatus VxDbImp3dSolid::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper)
{
  if (!VxDbShHistory::isComplexIndex(id))
    return isNull() ? Velt::EmptyEntity : VxDbImpModelerGeometry::getSubentMaterialMapper(id, mapper);
  VxDbShMaterialMapperProperty look(mapper);
  const ErrorStatus status = getSubentLook(id, isFace(id), look);
  mapper = look.mapper;
  return status;
}

ErrorStatus VxDbImp3dSolid::setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* drawing)
{
  // The former colour must be read before the base class replaces it, since the history may need
  // it below.
  const VxCmColor former = this->color();
  const ErrorStatus status = VxDbImpModelerGeometry::setColor(color, doSubents, drawing);
  // The solid itself has its new colour by now. During an undo, or without steps, the history is
  // not touched.
  if (status || isUndoing() || !historyNodeCount())
    return status;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  // With doSubents the history gets null in place of the former colour. The new colour is read
  // back from the solid, so the steps get the one it really has.
  return history ? history->setColor(this->color(), doSubents ? nullptr : &former) : history.status();
}

ErrorStatus VxDbImp3dSolid::setMaterial(const VxDbObjectId& id, bool doSubents)
{
  // As in setColor, the former value has to be saved before the base class changes it.
  const VxDbObjectId former = materialId();
  const ErrorStatus status = VxDbImpModelerGeometry::setMaterial(id, doSubents);
  if (status || isUndoing() || !historyNodeCount())
    return status;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  return history ? history->setMaterial(id, doSubents ? nullptr : &former) : history.status();
}
