// dbImpSymbolTables.h
//
// The records of symbol tables. The tables themselves are VxDbImpNamedObjects.
#pragma once

#include "dbImpFieldsObject.h"

class VxDbImpSymbolTableRecord : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  VxString name;

protected:
  void listFields(VxDbFields& fields) override;
};

class VxDbImpLayerTableRecord : public VxDbImpSymbolTableRecord
{
public:
  using VxDbImpSymbolTableRecord::VxDbImpSymbolTableRecord;

  Int16 bits = 0;   // VxDbLayerTableRecord::Bit
  VxCmColor color;
  VxDbObjectId linetype;

  Velt::ErrorStatus subClose() override;
  bool locksEntities() override;

protected:
  void listFields(VxDbFields& fields) override;
};

class VxDbImpBlockTableRecord : public VxDbImpSymbolTableRecord
{
public:
  using VxDbImpSymbolTableRecord::VxDbImpSymbolTableRecord;

  // In the order of the block, with erased entities, so that an entity that is restored has its old place. Undoing an
  // append only erases the entity, so the block needs no undo record for it.
  const VxArray<VxDbObjectId>& entities() const { return m_entities; }
  void append(const VxDbObjectId& entity);
  // Removes an entity that is in the list, appends any other. Writes an undo record of its own.
  void enterOrLeave(const VxDbObjectId& entity);
  bool getExtents(VxDbExtents& extents) const;

protected:
  void listFields(VxDbFields& fields) override;

private:
  void toggle(const VxDbObjectId& entity, int& place);

  VxArray<VxDbObjectId> m_entities;
};
