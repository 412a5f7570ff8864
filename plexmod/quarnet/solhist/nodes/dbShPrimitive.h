// dbShPrimitive.h
//
// A step that needs no other: a box, a sphere, a body as it came. It keeps its body beside the solid's, draws it, and knows
// its faces, edges and vertices. The primitive index is the node's place in the history, from 1.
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

  Velt::ErrorStatus regenerate();   // the body anew, without the rest of the history
  void modified();                  // somebody has changed the body in place
  void list() const;

  bool worldDraw(VxGiWorldDraw* draw, int primitiveIndex);
  void viewportDraw(VxGiViewportDraw* draw, int primitiveIndex);

  // Ids of parts have the primitive index in bits 24 to 31, where a history gives them out.
  VxDbSubentId kelSubentId(const ENTITY* part) const;    // the node as a whole for what is no part of it
  ENTITY* kelSubentPtr(const VxDbSubentId& id) const;    // null without a primitive index
  VxDbEntity* subentPtr(const VxDbSubentId& id) const;   // a new entity like the part, the caller's
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                             int primitiveIndex) const;
  ENTITY* getEntityAtGsMarker(Int64 marker) const;
  // None: markers are those of the history, which knows what they mean.
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount = 0,
                                             const VxDbObjectId* inserts = nullptr) const;
  void resolve(VxDbShSubents& selection) const;   // which then means parts of this body

  // One more grip, whose data are a HistoryGripAppData with these values (grips/solidGripData.h). Both are the caller's.
  Velt::ErrorStatus addHistoryGrip(VxArray<VxDbGripData*>& grips, const VxGeMatrix3d& matrix, const VxGePoint3d& point,
                                   const VxGeVector3d& vector, UInt32 mode) const;
};
