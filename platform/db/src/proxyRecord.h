// proxyRecord.h
//
// What a proxy stores: the real class of the object, and everything that its classes filed, as bytes or as tagged
// values, depending on the file it was read from.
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
  std::vector<UInt8> bytes;   // the data, followed by the list of their references
  resbuf* chain = nullptr;
};

// Returns what a drawing of this release stores about a class. For a proxy, use the class in its record instead.
StoredClass vxdbStoredClass(const VxRxClass* cls, VxDb::VxDbDwgVersion version, int maintenance);

// The proxy's record when the object is a proxy, else null.
VxDbProxyRecord* vxdbProxyRecord(const VxDbObject* object);

// A new proxy for an object of the class, to be filled by dwgIn or dxfIn from what the object wrote.
VxDbObject* vxdbMakeProxy(const StoredClass& cls);

// Returns the runtime class that the objects of a stored class have in this session: the class itself, or that of the
// proxies.
VxRxClass* vxdbRuntimeClass(const StoredClass& cls);

// An object of the class, or null when it must be a proxy.
VxDbObject* vxdbMakeObject(const StoredClass& cls);

// True if a reader and its filer ended with statuses after which the object cannot be used and a proxy must take its
// place.
bool vxdbNeedsProxy(Velt::ErrorStatus readerStatus, Velt::ErrorStatus filerStatus);

// Reads the object that the proxy stands for, when its class is known by now. Null when it stays a proxy.
VxDbObject* vxdbReviveProxy(VxDbObject* proxy, VxDbDatabase* database);
