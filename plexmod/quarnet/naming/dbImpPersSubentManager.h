// dbImpPersSubentManager.h
//
// The working half of what earlier releases know of naming. Its engine has content only after such a drawing was read.
#pragma once

#include "dbImpFieldsObject.h"
#include "namingCore.h"

class VxDbImpPersSubentManager : public VxDbImpFieldsObject
{
public:
  explicit VxDbImpPersSubentManager(VxDbObject* self);

  PersSubentNaming::PersSubentManager& engine() { return m_engine; }

protected:
  void listFields(VxDbFields& fields) override;

private:
  bool writeOfNamingManager(PersSubentNaming::OutputStream& stream);

  PersSubentNaming::PersSubentManager m_engine;
};
