// dbBlockReference.h
//
// A block that is shown at another place: moved, rotated, scaled or mirrored. The reference has a matrix and the id of
// the block; its shape is that of the block's entities.
//
// Attributes are texts that belong to the single reference. They are entities that it owns.
#pragma once

#include "dbEntity.h"
#include "dbSymbolTables.h"

class VxDbAttribute : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbAttribute)
public:
  VxDbAttribute();
  VxDbAttribute(const VxGePoint3d& position, const wchar_t* text, const wchar_t* tag);

  VxGePoint3d position() const;
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);
  VxString tag() const;
  double height() const;
  Velt::ErrorStatus setHeight(double height);
};

class VxDbAttributeIterator : public VxDbOwnedObjectsIterator
{
public:
  using VxDbOwnedObjectsIterator::VxDbOwnedObjectsIterator;
  VxDbObjectId objectId() const { return id(); }
};

class VxDbBlockReference : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbBlockReference)
public:
  VxDbBlockReference();
  VxDbBlockReference(const VxGePoint3d& position, const VxDbObjectId& block);

  VxDbObjectId blockTableRecord() const;
  Velt::ErrorStatus setBlockTableRecord(const VxDbObjectId& block);
  // Returns the transformation from the block's space to the space in which the reference lies.
  VxGeMatrix3d blockTransform() const;
  Velt::ErrorStatus setBlockTransform(const VxGeMatrix3d& matrix);   // InvalidInput for a singular matrix
  VxGePoint3d position() const;
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);

  // The attribute stays open for write. The reference must be in a database: Velt::NotInDatabase.
  Velt::ErrorStatus appendAttribute(VxDbAttribute* attribute);
  Velt::ErrorStatus appendAttribute(VxDbObjectId& id, VxDbAttribute* attribute);
  std::unique_ptr<VxDbAttributeIterator> attributeIterator() const;

protected:
  explicit VxDbBlockReference(VxDbSystemInternals* none) : VxDbEntity(none) {}
};
