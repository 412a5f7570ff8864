// dbBody.h
//
// Any kernel body as an entity of the drawing: a solid, a sheet, wires, or a mixture; and the way to files that hold
// kernel bodies alone.
//
// Bodies are copied, handed over and locked as those of solids (db3dSolid.h).
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

class BODY;
class ENTITY;
class VxDbImpBody;

class QUARNET_API VxDbBody : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(VxDbBody, VxDbEntity, VxDbImpBody)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // Writes the bodies of the given entities, each in the colour of its entity. Entities of other kinds are passed over;
  // InvalidInput when nothing is left.
  static Velt::ErrorStatus kelOut(const wchar_t* fileName, const VxArray<void*>& entities);
  // Appends one new entity for each in the file, in its order, without those that have no counterpart in a drawing.
  static Velt::ErrorStatus kelIn(const wchar_t* fileName, VxArray<void*>& entities);

  bool usesGraphicsCache() const override { return true; }

  virtual bool isNull() const;
  virtual BODY* KELBodyCopy(bool = false) const;
  virtual const BODY* getLockedKELBody();
  virtual void unlockKELBody();
  virtual BODY* getLockedWritableKELBody();
  virtual void commitWritableKELBody();
  virtual Velt::ErrorStatus setKELBody(const void* body);   // null empties the entity
  virtual VxDbSubentId internalSubentId(void* kelEntity);
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) const;
  virtual UInt32 numChanges() const;

  void invalidateCachedBodySubentIds();
};
