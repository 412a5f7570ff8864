// dbAssocFileReadPersIdsCollector.h
//
// The ids that the objects of a drawing use, gathered while it is opened. At the end the naming manager removes all others,
// and nothing is gathered any more. The host makes and deletes the collector; the drawing has it meanwhile.
#pragma once

#include "dbTypes.h"

#include <vector>

class VxDbObject;
class VxString;

class VxDbAssocFileReadPersIdsCollector
{
public:
  static VxDbAssocFileReadPersIdsCollector* of(VxDbDatabase* database);   // null when nothing is gathered there

  const std::vector<UInt32>& ids() const { return m_ids; }   // as often as they were reported
  void add(UInt32 id);
  void addIdsOf(const VxDbObject* object);
  // The ids on objects as they are now: some got theirs after they were reported.
  void addIdsOfReportedObjects();
  void close();

private:
  void addUsedIds(const VxDbObject* object, const VxString& application);

  bool m_closed = false;
  std::vector<UInt32> m_ids;
  std::vector<VxDbObjectId> m_objects;
};
