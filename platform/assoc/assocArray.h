// assocArray.h
//
// Copies of one block in rows and columns, held together by an action. In the drawing the array is a single block
// reference; its anonymous block has one reference for each item. An item may be moved, turned or scaled against its
// place in the array, and keeps that when the array changes its spacing.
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
  VxDbObjectId blockReference() const { return m_reference; }   // that stands for the item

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

  // An array of the block in the given space; `array` is the reference that shows it.
  static Velt::ErrorStatus createInstance(const VxDbObjectId& block, const VxDbObjectId& space, int columns, int rows,
                                          double columnSpacing, double rowSpacing, VxDbObjectId& array,
                                          VxDbObjectId& action);

  static bool isAssociativeArray(const VxDbEntity* entity);
  // Null for an entity that is no array, or has no such item.
  static VxDbObjectId getControllingActionBody(const VxDbEntity* entity, const VxDbItemLocator* item = nullptr);

  VxDbObjectId getArrayEntity() const;
  // Items are sub-entities of the array, numbered from 1 row by row. Null without such an item; else still the body's.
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
