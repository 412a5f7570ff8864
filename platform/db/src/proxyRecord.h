// proxyRecord.h
//
// What a proxy keeps: the class that the object really has, and all that its own classes wrote, as bytes or as tagged
// values, whichever it was read from.
#pragma once

#include "dbProxy.h"
#include "drawingFile.h"
#include "vxResbuf.h"

struct VxDbProxyRecord
{
  VxDbProxyRecord() = default;
  ~VxDbProxyRecord() { vxutRelRb(chain); }
  VxDbProxyRecord(const VxDbProxyRecord&) = delete;
  VxDbProxyRecord& operator=(const VxDbProxyRecord&) = delete;

  // True if the content can be written like that of any object, which is so for text in a text drawing of the same
  // release. Everything else is written inside the proxy, with the release that it was made for.
  bool isPlainIn(VxDb::VxDbDwgVersion version, int maintenance) const
  {
    return cls.isText && cls.version == version && cls.maintenance == maintenance;
  }

  StoredClass cls;            // isText: the content is the chain
  std::vector<UInt8> bytes;   // with the list of their references
  resbuf* chain = nullptr;
};

// What a drawing of the release says of a class. A proxy's record has that of its object.
StoredClass vxdbStoredClass(const VxRxClass* cls, VxDb::VxDbDwgVersion version, int maintenance);

// The proxy's record when the object is a proxy, else null.
VxDbProxyRecord* vxdbProxyRecord(const VxDbObject* object);

// A new proxy for an object of the class, to be filled by dwgIn or dxfIn from what the object wrote.
VxDbObject* vxdbMakeProxy(const StoredClass& cls);

// What an object of the class will be in this session: the class itself, or that of the proxies.
VxRxClass* vxdbRuntimeClass(const StoredClass& cls);

// An object of the class, or null when it must be a proxy.
VxDbObject* vxdbMakeObject(const StoredClass& cls);

// The status of a reader, and of its filer, after which the object cannot be used and a proxy takes its place.
bool vxdbNeedsProxy(Velt::ErrorStatus readerStatus, Velt::ErrorStatus filerStatus);

// Reads the object that the proxy stands for, when its class is known by now. Null when it stays a proxy.
VxDbObject* vxdbReviveProxy(VxDbObject* proxy, VxDbDatabase* database);
