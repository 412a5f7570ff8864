// gateway.h
//
// The kernel for the rest of the host: the namespace VxDbKel turns the kernel's answers into the host's status numbers
// and knows the conventions around them. Colours, materials, mappers and visual styles of the same namespace are the
// kernel's own (kelAttribs.h).
//
// This header: saving, restoring, copying and moving entities. gatewaySolid.h, gatewaySurface.h and gatewayEdit.h make
// and change bodies, gatewayTopology.h and gatewayGeometry.h ask about them.
#pragma once

#include "kelBase.h"
#include "kelSave.h"
#include "quarnetApi.h"

class VxDbDatabase;

namespace VxDbKel {

// What every saved body says of its origin. A save version 212 0 of the kernel is 2120 here; 0 is the current one.
struct SaveHeader
{
  const wchar_t* product = L"Morvane Veltrix";
  double scale = 1.0;   // 25.4 for drawings in inches
  int major = 0, minor = 0;

  // Without a database the host's current drawing decides.
  SaveHeader(VxDbDatabase* db, int saveVersion);
};

QUARNET_API bool isValidModelerSaveVersion(int version);
QUARNET_API Velt::ErrorStatus approximateForSave(ENTITY* entity, int version);

QUARNET_API Velt::ErrorStatus saveEntities(const VxArray<ENTITY*>& entities,
                                           const VxModeler::Base::WriteFunction& write, VxDbDatabase* db, int version,
                                           bool option);
QUARNET_API Velt::ErrorStatus saveEntities(const VxArray<ENTITY*>& entities, const VxString& path, bool text,
                                           VxDbDatabase* db, int version, bool option);
// All entities, which are the caller's, or none.
QUARNET_API Velt::ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxModeler::Base::ReadFunction& read,
                                              const VxModeler::Base::SeekFunction& seek,
                                              const VxModeler::Base::TellFunction& tell, int* version, bool option1,
                                              bool option2, bool option3);
QUARNET_API Velt::ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxString& path, bool text, int* version,
                                              bool option1, bool option2, bool option3, bool option4);

QUARNET_API Velt::ErrorStatus setJournaling(bool on);

QUARNET_API Velt::ErrorStatus copyEntity(const ENTITY* source, ENTITY*& copy, bool option1, bool option2);
QUARNET_API Velt::ErrorStatus deleteEntity(ENTITY*& entity);   // the reference is left as it was
QUARNET_API Velt::ErrorStatus transformBody(BODY* body, const VxGeMatrix3d& matrix);

// A copy of an entity that knows which part came from which.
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
  void setDeleteCopiedEntity(bool on);   // with this object

private:
  VxModeler::KelUtils::VxKelCopy* m_copy;   // null without a kernel
};

}   // namespace VxDbKel
