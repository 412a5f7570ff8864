// dbAssocFileReadPersIdsCollector.h
//
// Collects the ids that the objects of a drawing use while it is opened. Afterwards the naming manager removes all other ids, and
// the collector is closed. The host creates and deletes the collector; the drawing only refers to it.
#pragma once

#include "dbTypes.h"

#include <vector>

class VxDbObject;
class VxString;

class VxDbAssocFileReadPersIdsCollector
{
public:
  static VxDbAssocFileReadPersIdsCollector* of(VxDbDatabase* database);   // null if no ids are being collected

  const std::vector<UInt32>& ids() const { return m_ids; }   // with duplicates
  void add(UInt32 id);
  void addIdsOf(const VxDbObject* object);
  // Adds the present ids of all reported objects, because some objects got ids after they were reported.
  void addIdsOfReportedObjects();
  void close();

private:
  void addUsedIds(const VxDbObject* object, const VxString& application);

  bool m_closed = false;
  std::vector<UInt32> m_ids;
  std::vector<VxDbObjectId> m_objects;
};
