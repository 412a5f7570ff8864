// Members: what a class shows of its objects to palettes, automation and other modules.
//
// A class names a builder at its registration, which adds the class's members when they are first needed. From then on
// members stay for the life of the process: callers keep pointers to them, and use a pointer found through one object
// for all others. Members check the object and the value themselves.
//
// Statuses of a member: WrongClass for an object that it does not know, NotApplicable where it does not apply or cannot
// be written, InvalidInput for a value it cannot take. A reader that fails may still have set the value; value and
// status are passed on as they come.
#pragma once

#include "rxAttributes.h"
#include "rxValue.h"
#include "vxArray.h"

#include <memory>
#include <vector>

class VxRxMemberOverrule;

class VxRxMember : public VxRxObject
{
public:
  VxRxMember(const wchar_t* name, const VxRxValueType& type, VxRxClass* owner);
  VxRxMember(const VxRxMember&) = delete;
  VxRxMember& operator=(const VxRxMember&) = delete;
  static void* operator new(size_t size) noexcept;   // null when there is no memory
  static void operator delete(void* p) noexcept;
  static void deleteMember(VxRxMember* member);   // only for members that were not added to a class

  const wchar_t* name() const { return m_name.c_str(); }
  VxRxClass* owner() const { return m_owner; }
  const VxRxValueType& type() const { return *m_type; }
  VxRxAttributeCollection& attributes() { return *m_attributes; }
  const VxRxAttributeCollection& attributes() const { return *m_attributes; }

  VxRxClass* isA() const override;
  static VxRxClass* desc();

protected:
  // Returns the overrule that follows `current`, or the first one if `current` is null. Null if there is none: then the
  // member itself does the work.
  VxRxMemberOverrule* nextOverrule(const VxRxMemberOverrule* current) const;
  void showAttributesOf(const VxRxMember& other) { m_attributes = other.m_attributes; }

private:
  friend class VxRxMemberOverrule;
  friend class VxRxMemberCollectionBuilder;
  friend void vxdbImpSetOwnerForEnumTag(VxRxClass*, VxRxEnumTag*);

  VxString m_name;
  VxRxClass* m_owner;
  const VxRxValueType* m_type;
  std::shared_ptr<VxRxAttributeCollection> m_attributes;
  std::vector<VxRxMemberOverrule*> m_overrules;
};

// One value of an enumeration.
class VxRxEnumTag : public VxRxMember
{
public:
  VxRxEnumTag(const wchar_t* name, const VxRxValue& value) : VxRxMember(name, value.type(), nullptr), m_value(value) {}
  const VxRxValue& value() const { return m_value; }

  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  VxRxValue m_value;
};
void vxdbImpSetOwnerForEnumTag(VxRxClass* enumeration, VxRxEnumTag* tag);

class VxRxPropertyBase : public VxRxMember
{
public:
  using VxRxMember::VxRxMember;

  Velt::ErrorStatus localName(const VxRxObject* object, VxString& name) const { return subLocalName(object, name); }
  const VxArray<VxRxMember*>& children() const;   // the members of its value, shown as members of the object
  Velt::ErrorStatus children(const VxRxObject* object, VxArray<VxRxMember*>& members) const;   // those of this object

  VxRxClass* isA() const override;
  static VxRxClass* desc();

protected:
  virtual Velt::ErrorStatus subLocalName(const VxRxObject* object, VxString& name) const;
  virtual Velt::ErrorStatus subChildren(VxArray<VxRxMember*>& members) const;   // called once
  virtual Velt::ErrorStatus subChildrenEx(const VxRxObject* object, VxArray<VxRxMember*>& members) const;

private:
  friend VxRxPropertyBase* makeSubProperty(const VxRxPropertyBase*, const wchar_t*, const wchar_t*,
                                           bool (*)(const VxRxObject*), bool (*)(const VxRxObject*));

  mutable bool m_childrenKnown = false;
  mutable VxArray<VxRxMember*> m_children;
  mutable std::vector<VxRxPropertyBase*> m_subProperties;
};

class VxRxProperty : public VxRxPropertyBase
{
public:
  VxRxProperty(const wchar_t* name, const VxRxValueType& type, VxRxClass* owner = nullptr)
    : VxRxPropertyBase(name, type, owner)
  {}

  Velt::ErrorStatus getValue(const VxRxObject* object, VxRxValue& value) const;
  Velt::ErrorStatus setValue(VxRxObject* object, const VxRxValue& value) const;

  VxRxClass* isA() const override;
  static VxRxClass* desc();

protected:
  friend class VxRxPropertyOverrule;
  virtual Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const;
  virtual Velt::ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const;
};

// Walks the values of an indexed property; the caller deletes it. The object must outlive it.
class VxRxValueIterator
{
public:
  virtual ~VxRxValueIterator() = default;
  virtual bool done() const = 0;
  virtual void next() = 0;
  virtual Velt::ErrorStatus getValue(VxRxValue& value) const = 0;
};

class VxRxIndexedProperty : public VxRxPropertyBase
{
public:
  VxRxIndexedProperty(const wchar_t* name, const VxRxValueType& type, VxRxClass* owner = nullptr)
    : VxRxPropertyBase(name, type, owner)
  {}

  VxRxValueIterator* newValueIterator(const VxRxObject* object) const { return subNewValueIterator(object); }
  Velt::ErrorStatus tryGetCount(const VxRxObject* object, int& count) const;
  Velt::ErrorStatus getValue(const VxRxObject* object, int index, VxRxValue& value) const
  {
    return subGetValue(object, index, value);
  }
  Velt::ErrorStatus setValue(VxRxObject* object, int index, const VxRxValue& value) const
  {
    return subSetValue(object, index, value);
  }
  Velt::ErrorStatus insertValue(VxRxObject* object, int index, const VxRxValue& value) const
  {
    return subInsertValue(object, index, value);
  }
  Velt::ErrorStatus removeValue(VxRxObject* object, int index) const { return subRemoveValue(object, index); }

  VxRxClass* isA() const override;
  static VxRxClass* desc();

protected:
  friend class VxRxCollectionPropertyOverrule;
  virtual VxRxValueIterator* subNewValueIterator(const VxRxObject* object) const;
  virtual Velt::ErrorStatus subTryGetCount(const VxRxObject* object, int& count) const;
  virtual Velt::ErrorStatus subGetValue(const VxRxObject* object, int index, VxRxValue& value) const;
  virtual Velt::ErrorStatus subSetValue(VxRxObject* object, int index, const VxRxValue& value) const;
  virtual Velt::ErrorStatus subInsertValue(VxRxObject* object, int index, const VxRxValue& value) const;
  virtual Velt::ErrorStatus subRemoveValue(VxRxObject* object, int index) const;
};

// Receives the members of a class from its builder.
class VxRxMemberCollectionBuilder
{
public:
  explicit VxRxMemberCollectionBuilder(VxRxClass* owner) : m_owner(owner) {}
  VxRxClass* owner() const { return m_owner; }
  void add(VxRxMember* member);   // null is ignored

private:
  VxRxClass* m_owner;
};

// For subChildren: makes a member of the parent's value available as a property of the object itself. The parent owns
// the property and makes it only once. It returns NotApplicable for objects that `applies` refuses, and on writing also
// for those for which `readOnly` is true; null predicates mean "always" and "never". Null if the parent's value has no
// such member.
VxRxPropertyBase* makeSubProperty(const VxRxPropertyBase* parent, const wchar_t* typeName, const wchar_t* member,
                                  bool (*applies)(const VxRxObject*), bool (*readOnly)(const VxRxObject*));

// --- overrules
//
// An overrule replaces a member for the objects that it knows and passes calls for others on. Modules install it in the
// member builder of the class that it is for. So a member first builds the members of the object's own class, then
// looks for overrules. Overrules belong to the module that created them and are never deleted: a module that is
// unloaded only detaches them.

class VxRxOverruleBase : public VxRxObject
{
public:
  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

class VxRxMemberOverrule : public VxRxOverruleBase
{
public:
  struct Record
  {
    VxRxMember* member;
    VxRxMemberOverrule* overrule;
  };
  // Attaches an overrule before all others, or after them. Refused without a member, for a member of another kind and
  // for an overrule that is attached already.
  static Velt::ErrorStatus addOverrule(VxRxMember* member, VxRxMemberOverrule* overrule, bool atEnd);
  static Velt::ErrorStatus removeOverrules(const VxArray<Record>& records);   // those that are not attached are ignored

  VxRxClass* isA() const override;
  static VxRxClass* desc();

protected:
  static VxRxMemberOverrule* next(const VxRxMember* member, const VxRxMemberOverrule* current)
  {
    return member->nextOverrule(current);
  }
};

// The functions of this base class call the next overrule, or the property itself after the last one.
class VxRxPropertyOverrule : public VxRxMemberOverrule
{
public:
  virtual Velt::ErrorStatus getValue(const VxRxProperty* property, const VxRxObject* object, VxRxValue& value);
  virtual Velt::ErrorStatus setValue(const VxRxProperty* property, VxRxObject* object, const VxRxValue& value);

  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

class VxRxCollectionPropertyOverrule : public VxRxMemberOverrule
{
public:
  virtual Velt::ErrorStatus tryGetCount(const VxRxIndexedProperty* property, const VxRxObject* object, int& count);

  VxRxClass* isA() const override;
  static VxRxClass* desc();
};
