// dbImpPersSubentManager.h
//
// Implementation of the object in which earlier releases keep names. Its engine has content only after a drawing of
// such a release was read.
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
