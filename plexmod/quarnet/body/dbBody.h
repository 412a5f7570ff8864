// dbBody.h
//
// An entity of the drawing that holds any kernel body: a solid, a sheet, wires, or a mixture. It also reads and writes
// files that contain only kernel bodies.
//
// The functions that copy, set and lock the body work like those of VxDb3dSolid (db3dSolid.h).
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

  // Writes the bodies of the given entities, each in the colour of its entity. Skips entities without a body;
  // InvalidInput if there are no others.
  static Velt::ErrorStatus kelOut(const wchar_t* fileName, const VxArray<void*>& entities);
  // Appends a new entity for each kernel entity in the file, in the same order. Skips those that have no counterpart in
  // a drawing.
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
