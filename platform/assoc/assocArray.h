// assocArray.h
//
// An action that arranges copies of a block in rows and columns. In the drawing the array is a single block reference
// to an anonymous block, which has one reference for each item. An item may be moved, rotated or scaled relative to its
// place in the array, and keeps this whenever the action runs again.
#pragma once

#include "assocActionBody.h"

#include <optional>

struct VxDbItemLocator
{
  Int32 column = 0;
  Int32 row = 0;

  bool operator==(const VxDbItemLocator& other) const { return column == other.column && row == other.row; }
};

class VxDbAssocArrayItem
{
public:
  const VxDbItemLocator& locator() const { return m_locator; }
  const VxGeMatrix3d* relativeTransform() const { return m_relative ? &*m_relative : nullptr; }   // null: none
  VxDbObjectId blockReference() const { return m_reference; }   // the item's reference in the anonymous block

private:
  friend class VxDbImpAssocArrayActionBody;

  VxDbItemLocator m_locator;
  std::optional<VxGeMatrix3d> m_relative;
  VxDbObjectId m_reference;
};

class VxDbAssocArrayActionBody : public VxDbAssocActionBody
{
  VXDB_CLASS_WITH_IMP(VxDbAssocArrayActionBody)
public:
  explicit VxDbAssocArrayActionBody(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // Makes an array of the block in the given space. `array` returns the reference that shows it.
  static Velt::ErrorStatus createInstance(const VxDbObjectId& block, const VxDbObjectId& space, int columns, int rows,
                                          double columnSpacing, double rowSpacing, VxDbObjectId& array,
                                          VxDbObjectId& action);

  static bool isAssociativeArray(const VxDbEntity* entity);
  // Null for an entity that is no array, or has no such item.
  static VxDbObjectId getControllingActionBody(const VxDbEntity* entity, const VxDbItemLocator* item = nullptr);

  VxDbObjectId getArrayEntity() const;
  // Returns the item that the path leads to, which the body owns; null if there is none. Items are sub-entities of the
  // array, numbered from 1 row by row.
  const VxDbAssocArrayItem* getItemAt(const VxDbFullSubentPath& path) const;
};

class VxDbImpAssocArrayActionBody : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  Velt::ErrorStatus build(const VxDbObjectId& block, const VxDbObjectId& items, int columns, int rows,
                          double columnSpacing, double rowSpacing);
  const VxDbAssocArrayItem* getItemAt(const VxDbFullSubentPath& path) const;
  const VxDbAssocArrayItem* getItemAt(const VxDbItemLocator& locator) const;
  Velt::ErrorStatus setRelativeTransform(const VxDbItemLocator& locator, const VxGeMatrix3d& matrix);

  void evaluateOverride() override;   // puts every item in its place

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus place(const VxDbAssocArrayItem& item) const;

  double m_columnSpacing = 0;
  double m_rowSpacing = 0;
  VxArray<VxDbAssocArrayItem> m_items;
};
