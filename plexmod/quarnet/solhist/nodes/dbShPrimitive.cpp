/*
 * Passes the position, drawing, subentity and marker calls of a primitive step to its
 * implementation object. Three functions are answered here: the path query, which finds nothing by
 * design, the creation of a grip for the history, and the link between a selection and the body of
 * this step. None of these three changes the step.
 */
#include "dbImpShPrimitive.h"
#include "solhist/dbShSubents.h"

QUARNET_DEFINE_CLASS(VxDbShPrimitive)

QUARNET_FORWARD(VxGePoint3d VxDbShPrimitive::position() const, position())
QUARNET_FORWARD(Velt::ErrorStatus VxDbShPrimitive::setPosition(const VxGePoint3d& position), setPosition(position))
QUARNET_FORWARD(double VxDbShPrimitive::rotation() const, rotation())
QUARNET_FORWARD(void VxDbShPrimitive::modified(), modified())
QUARNET_FORWARD(void VxDbShPrimitive::list() const, list())
QUARNET_FORWARD(bool VxDbShPrimitive::worldDraw(VxGiWorldDraw* draw, int primitiveIndex),
                worldDraw(draw, primitiveIndex))
QUARNET_FORWARD(void VxDbShPrimitive::viewportDraw(VxGiViewportDraw* draw, int primitiveIndex),
                viewportDraw(draw, primitiveIndex))
QUARNET_FORWARD(VxDbSubentId VxDbShPrimitive::kelSubentId(const ENTITY* part) const, kelSubentId(part))
QUARNET_FORWARD(ENTITY* VxDbShPrimitive::kelSubentPtr(const VxDbSubentId& id) const, kelSubentPtr(id))
QUARNET_FORWARD(VxDbEntity* VxDbShPrimitive::subentPtr(const VxDbSubentId& id) const, subentPtr(id))
QUARNET_FORWARD(Velt::ErrorStatus VxDbShPrimitive::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path,
                                                                            VxArray<Int64>& markers, int primitiveIndex)
                  const,
                getGsMarkersAtSubentPath(path, markers, primitiveIndex))
QUARNET_FORWARD(ENTITY* VxDbShPrimitive::getEntityAtGsMarker(Int64 marker) const, getEntityAtGsMarker(marker))
QUARNET_FORWARD(Velt::ErrorStatus VxDbShPrimitive::regenerate(), regenerate())

Velt::ErrorStatus VxDbShPrimitive::getSubentPathsAtGsMarker(int, Int64, const VxGePoint3d&, const VxGeMatrix3d&,
                                                            int& count, VxDbFullSubentPath*& paths, int,
                                                            const VxDbObjectId*) const
{
  // Both outputs are set although nothing is found, so the caller can loop over the paths or free
  // them without reading uninitialised values.
  count = 0;
  paths = nullptr;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbShPrimitive::addHistoryGrip(VxArray<VxDbGripData*>& grips, const VxGeMatrix3d& matrix,
                                                  const VxGePoint3d& point, const VxGeVector3d& vector,
                                                  UInt32 mode) const
{
  // Two objects are made for one grip: the data that describe it to the history, and the general
  // grip record that points to them. Neither is kept by the step.
  auto* const own = new HistoryGripAppData;
  // The grip refers to its step by node id, not by pointer.
  own->node = imp()->nodeId();
  own->mode = mode;
  own->matrix = matrix;
  own->point = point;
  own->vector = vector;
  auto* const grip = new VxDbGripData;
  grip->point = point;
  grip->appData = own;
  // The data hang on an untyped pointer, so their class is recorded beside it for whoever has to
  // recognise them later.
  grip->appDataClass = own->isA();
  grips.append(grip);
  return Velt::Ok;
}

void VxDbShPrimitive::resolve(VxDbShSubents& selection) const
{
  // The selection gets the node's own body, not a copy, so its parts can be used only until the
  // next evaluation replaces that body.
  selection.setStepBody(bodyForSharing());
}
