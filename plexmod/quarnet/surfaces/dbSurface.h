// dbSurface.h
//
// A surface as the rest of the host sees it: one kernel sheet, open or closed, or none yet. All kinds of surfaces derive
// from it.
//
// Bodies are copied, handed over and locked as those of solids (solid/db3dSolid.h).
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

class BODY;
class ENTITY;
class VxDbImpSurface;

class QUARNET_API VxDbSurface : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(VxDbSurface, VxDbEntity, VxDbImpSurface)
  QUARNET_CLASS_ID(0x53326B74, 0xD48C, 0x47F5, {0xB3, 0x43, 0x42, 0x3A, 0x58, 0x98, 0x11, 0xE7})
public:
  enum WireframeType : Int32 { kIsolines = 0, kIsoparms = 1 };

  bool isPlanar() const override { return false; }   // whatever its shape
  bool usesGraphicsCache() const override { return true; }

  virtual Velt::ErrorStatus getArea(double& area) const;
  virtual BODY* KELBodyCopy(bool = false) const;
  virtual const BODY* getLockedKELBody();
  virtual void unlockKELBody();
  virtual BODY* getLockedWritableKELBody();
  virtual void commitWritableKELBody();
  // The former body is not deleted: whoever replaces it has used it up.
  virtual Velt::ErrorStatus setKELBody(const void* body);
  virtual VxDbSubentId internalSubentId(void* kelEntity);
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) const;
};
