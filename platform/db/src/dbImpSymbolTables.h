// dbImpSymbolTables.h
//
// The records of symbol tables. The tables themselves are VxDbImpNamedObjects.
#pragma once

#include "dbColor.h"
#include "dbImpObject.h"

class VxDbImpSymbolTableRecord : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;

  VxString name;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
};

class VxDbImpLayerTableRecord : public VxDbImpSymbolTableRecord
{
public:
  using VxDbImpSymbolTableRecord::VxDbImpSymbolTableRecord;

  UInt16       bits = 0; // VxDbLayerTableRecord::Bit
  VxCmColor    color;
  VxDbObjectId linetype;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus subClose() override;
  bool              locksEntities() override;
};

class VxDbImpBlockTableRecord : public VxDbImpSymbolTableRecord
{
public:
  using VxDbImpSymbolTableRecord::VxDbImpSymbolTableRecord;

  // In the order of the block, with erased ones: an entity that comes back is where it was. That is also how an
  // appended entity is undone, so appending costs the undo log nothing of the block.
  const std::vector<VxDbObjectId>& entities() const { return m_entities; }
  std::vector<VxDbObjectId>        livingEntities() const;
  void                             append(const VxDbObjectId& entity);
  // Takes an entity out that is in the list, puts any other at the end; with an undo record of its own.
  void                             enterOrLeave(const VxDbObjectId& entity);

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;

private:
  void toggle(const VxDbObjectId& entity, size_t& place);

  std::vector<VxDbObjectId> m_entities;
};
