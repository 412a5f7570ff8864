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

  // In the order of the block, with erased ones: an entity that comes back is where it was. That is also how an
  // appended entity is undone, so appending costs the undo log nothing of the block.
  const VxArray<VxDbObjectId>& entities() const { return m_entities; }
  void append(const VxDbObjectId& entity);
  // Takes an entity out that is in the list, puts any other at the end; with an undo record of its own.
  void enterOrLeave(const VxDbObjectId& entity);
  bool getExtents(VxDbExtents& extents) const;

protected:
  void listFields(VxDbFields& fields) override;

private:
  void toggle(const VxDbObjectId& entity, int& place);

  VxArray<VxDbObjectId> m_entities;
};
