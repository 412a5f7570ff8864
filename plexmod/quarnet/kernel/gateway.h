// gateway.h
//
// Access to the kernel for other modules. The functions in the namespace VxDbKel return the host's status numbers, and
// fail if there is no kernel, where a direct call would end the process. Those for colours, materials, mappers and
// visual styles are the kernel's own, in the same namespace (kelAttribs.h).
//
// This header saves, restores, copies and moves entities. gatewaySolid.h, gatewaySurface.h and gatewayEdit.h make and
// change bodies, gatewayTopology.h and gatewayGeometry.h query them.
#pragma once

#include "kelBase.h"
#include "kelSave.h"
#include "quarnetApi.h"

class VxDbDatabase;

namespace VxDbKel {

// The data about its origin that a saved body starts with. `saveVersion` is ten times the major version of the kernel
// plus the minor one, for example 2120 for 212.0; 0 stands for the current version.
struct SaveHeader
{
  const wchar_t* product = L"Morvane Veltrix";
  double scale = 1.0;   // 25.4 for drawings in inches
  int major = 0, minor = 0;

  // If `db` is null, the scale is that of the host's current drawing.
  SaveHeader(VxDbDatabase* db, int saveVersion);
};

QUARNET_API bool isValidModelerSaveVersion(int version);
QUARNET_API Velt::ErrorStatus approximateForSave(ENTITY* entity, int version);

QUARNET_API Velt::ErrorStatus saveEntities(const VxArray<ENTITY*>& entities,
                                           const VxModeler::Base::WriteFunction& write, VxDbDatabase* db, int version,
                                           bool option);
QUARNET_API Velt::ErrorStatus saveEntities(const VxArray<ENTITY*>& entities, const VxString& path, bool text,
                                           VxDbDatabase* db, int version, bool option);
// Restores all entities or none. They belong to the caller.
QUARNET_API Velt::ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxModeler::Base::ReadFunction& read,
                                              const VxModeler::Base::SeekFunction& seek,
                                              const VxModeler::Base::TellFunction& tell, int* version, bool option1,
                                              bool option2, bool option3);
QUARNET_API Velt::ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxString& path, bool text, int* version,
                                              bool option1, bool option2, bool option3, bool option4);

QUARNET_API Velt::ErrorStatus setJournaling(bool on);

QUARNET_API Velt::ErrorStatus copyEntity(const ENTITY* source, ENTITY*& copy, bool option1, bool option2);
QUARNET_API Velt::ErrorStatus deleteEntity(ENTITY*& entity);   // does not reset the pointer
QUARNET_API Velt::ErrorStatus transformBody(BODY* body, const VxGeMatrix3d& matrix);

// Copies an entity and records which part of the copy belongs to which part of the original.
class QUARNET_API VxDbKelCopy
{
public:
  VxDbKelCopy(const ENTITY* source, bool option1, bool option2);
  ~VxDbKelCopy();
  VxDbKelCopy(const VxDbKelCopy&) = delete;
  VxDbKelCopy& operator=(const VxDbKelCopy&) = delete;

  ENTITY* copiedEntity() const;
  ENTITY* getCopy(const ENTITY* original) const;
  ENTITY* getOriginal(const ENTITY* copy) const;
  void setDeleteCopiedEntity(bool on);   // whether the copy is deleted together with this object

private:
  VxModeler::KelUtils::VxKelCopy* m_copy;   // null without a kernel
};

}   // namespace VxDbKel
