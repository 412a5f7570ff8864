// dbImpObjectExtras.h
//
// Data that few objects have. They are stored separately, because most drawings have a hundred thousand objects without
// them.
#pragma once

#include "dbDataStore.h"
#include "dbImpObject.h"
#include "vxResbuf.h"

struct VxDbImpObject::Extras
{
  Extras() = default;
  ~Extras() { vxutRelRb(xData); }
  Extras(const Extras&) = delete;
  Extras& operator=(const Extras&) = delete;

  VxArray<VxDbObjectId> persistentReactors;
  VxArray<VxDbObjectReactor*> reactors;
  VxDbObjectId extensionDictionary;
  resbuf* xData = nullptr;   // one application's data after the other
  std::unique_ptr<VxDsRecordSet> dsRecords;
};
