// dbProxy.h
//
// Stands in for an object that this session cannot make or read: its class is not known, or its record is newer or
// damaged. The proxy has the object's place, owner and extended data, keeps everything else as it came and writes it
// back unchanged. Once the class is known, the next read of the drawing gives the object itself again.
#pragma once

#include "dbEntity.h"

struct VxDbProxyRecord;

class VxDbProxyObject : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbProxyObject)
public:
  VxDbProxyObject();
  const VxDbProxyRecord& record() const;
  const wchar_t* originalClassName() const;
};

class VxDbProxyEntity : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbProxyEntity)
public:
  VxDbProxyEntity();
  const VxDbProxyRecord& record() const;
  const wchar_t* originalClassName() const;
};
