// dbShPrimitive.h
//
// A step that works on no other, such as a box, a sphere or an explicit body. It keeps its own body besides that of the solid,
// draws it, and knows its faces, edges and vertices. The primitive index is the index of the node in the history, from 1.
#pragma once

#include "dbShHistoryNode.h"

class ENTITY;
class VxDbEntity;
class VxDbFullSubentPath;
class VxDbImpShPrimitive;
class VxDbShSubents;
class VxGiViewportDraw;
class VxGiWorldDraw;

class QUARNET_API VxDbShPrimitive : public VxDbShHistoryNode
{
  QUARNET_BASE_CLASS(VxDbShPrimitive, VxDbShHistoryNode, VxDbImpShPrimitive)
public:
  VxGePoint3d position() const;
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);   // for the next evaluation
  double rotation() const;                                      // about the z axis of the user's coordinate system

  Velt::ErrorStatus regenerate();   // builds the body, without the rest of the history
  void modified();                  // must be called after the body was changed in place
  void list() const;

  bool worldDraw(VxGiWorldDraw* draw, int primitiveIndex);
  void viewportDraw(VxGiViewportDraw* draw, int primitiveIndex);

  // Ids that a history gives out contain the primitive index in bits 24 to 31.
  VxDbSubentId kelSubentId(const ENTITY* part) const;    // the whole step if `part` does not belong to it
  ENTITY* kelSubentPtr(const VxDbSubentId& id) const;    // null without a primitive index
  VxDbEntity* subentPtr(const VxDbSubentId& id) const;   // a new entity with the shape of the part, for the caller
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                             int primitiveIndex) const;
  ENTITY* getEntityAtGsMarker(Int64 marker) const;
  // Returns no path: the markers belong to the history, and only it knows what they mean.
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount = 0,
                                             const VxDbObjectId* inserts = nullptr) const;
  void resolve(VxDbShSubents& selection) const;   // makes the selection refer to parts of this body

  // Appends a grip whose data are a HistoryGripAppData with these values (grips/solidGripData.h). Both belong to the caller.
  Velt::ErrorStatus addHistoryGrip(VxArray<VxDbGripData*>& grips, const VxGeMatrix3d& matrix, const VxGePoint3d& point,
                                   const VxGeVector3d& vector, UInt32 mode) const;
};
