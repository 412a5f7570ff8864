// Attributes of classes, value types and members that tell a user interface how to show them: names, units, the place
// in a palette.
//
// A collection owns its attributes and keeps them in the order in which they were added.
#pragma once

#include "rxObject.h"
#include "vxString.h"

#include <memory>
#include <vector>

class VxRxAttribute : public VxRxObject
{
public:
  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

class VxRxAttributeCollection
{
public:
  Velt::ErrorStatus add(VxRxAttribute* attribute);
  VxRxAttribute* get(const VxRxClass* attributeClass) const;   // the first one of that class, or null
  int count() const { return static_cast<int>(m_attributes.size()); }
  VxRxAttribute* at(int index) const { return m_attributes[index].get(); }
  void clear() { m_attributes.clear(); }

private:
  std::vector<std::unique_ptr<VxRxAttribute>> m_attributes;
};

// The unit of a number, such as a length or an angle. The value is formatted in the corresponding units of the drawing.
class VxRxUnitTypeAttribute : public VxRxAttribute
{
public:
  enum Unit : unsigned { kPlain = 0, kLength = 1, kRotation = 2, kArea = 4, kAngle = 65536 };
  explicit VxRxUnitTypeAttribute(unsigned unit) : m_unit(unit) {}
  unsigned unit() const { return m_unit; }
  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  unsigned m_unit;
};

// The value is one of the objects under this path of the drawing, such as "/LinetypeTableId/Items".
class VxRxRefersToAttribute : public VxRxAttribute
{
public:
  explicit VxRxRefersToAttribute(const wchar_t* path) : m_path(path) {}
  const wchar_t* path() const { return m_path.c_str(); }
  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  VxString m_path;
};

// The value is displayed as one of its own members.
class VxRxDisplayAsAttribute : public VxRxAttribute
{
public:
  explicit VxRxDisplayAsAttribute(const wchar_t* member) : m_member(member) {}
  const wchar_t* member() const { return m_member.c_str(); }
  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  VxString m_member;
};

// A text of the resource table, by its number.
class VxRxResourceTextAttribute : public VxRxAttribute
{
public:
  explicit VxRxResourceTextAttribute(int id) : m_id(id) {}
  int id() const { return m_id; }
  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  int m_id;
};

class VxRxLocalizedNameAttribute : public VxRxResourceTextAttribute
{
public:
  using VxRxResourceTextAttribute::VxRxResourceTextAttribute;
  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

class VxRxAlternateLocalizedNameAttribute : public VxRxResourceTextAttribute
{
public:
  using VxRxResourceTextAttribute::VxRxResourceTextAttribute;
  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

class VxRxDescriptionAttribute : public VxRxResourceTextAttribute
{
public:
  VxRxDescriptionAttribute(int id, int) : VxRxResourceTextAttribute(id) {}
  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

// The group of a palette that lists the member, and its place there.
class VxRxUiPlacementAttribute : public VxRxAttribute
{
public:
  VxRxUiPlacementAttribute(const wchar_t* category, float order) : m_category(category), m_order(order) {}
  const wchar_t* category() const { return m_category.c_str(); }
  float order() const { return m_order; }
  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  VxString m_category;
  float m_order;
};

// The name that automation clients know the member by.
class VxRxCOMAttribute : public VxRxAttribute
{
public:
  explicit VxRxCOMAttribute(const wchar_t* name) : m_name(name) {}
  const wchar_t* name() const { return m_name.c_str(); }
  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  VxString m_name;
};

// Marks a member that viewers show as well.
class VxRxViewerAttribute : public VxRxAttribute
{
public:
  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

// Marks a member whose value has members that the palette shows too.
class VxRxGenerateDynamicPropertiesAttribute : public VxRxAttribute
{
public:
  VxRxClass* isA() const override;
  static VxRxClass* desc();
};
