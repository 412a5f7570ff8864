// Values of any type, which members of objects return and accept.
//
// A value knows its value type. Types are compared by address: each C++ type has one VxRxValueType object, reached
// through VxRxValueType::Desc<T>::value(), made on first use and kept for the life of the process. A value type is
// also a runtime class: the members it has are those of a boxed value, an object that holds such a value.
//
// To give a type of your own a value type, declare the specialisation of Desc in a header that every user of the
// type includes, define it once, and let the type derive from one of the templates below:
//
//     template<> struct VxRxValueType::Desc<Colour> { static const VxRxValueType& value(); };
#pragma once

#include "rxClass.h"
#include "vxArray.h"
#include "vxString.h"

#include <cstdint>
#include <new>

class VxRxEnumTag;

struct IVxRxEnumeration
{
  virtual unsigned count() const = 0;
  virtual const VxRxEnumTag& getAt(unsigned index) const = 0;   // index below count()

protected:
  ~IVxRxEnumeration() = default;
};

// The copy functions of a type that is not trivially copyable.
struct IVxRxNonBlittableType
{
  virtual void construct(void* dest, const void* source) const = 0;
  virtual void assign(void* dest, const void* source) const = 0;
  virtual void destruct(void* value) const = 0;

protected:
  ~IVxRxNonBlittableType() = default;
};

class VxRxValueType : public VxRxClass
{
public:
  VxRxValueType(const wchar_t* name, size_t size, VxRxMakeMembersFn makeMembers, void* userData);
  VxRxValueType(const wchar_t* name, const IVxRxEnumeration& tags, size_t size, VxRxMakeMembersFn makeMembers,
                void* userData);
  VxRxValueType(const wchar_t* name, const IVxRxNonBlittableType& copier, size_t size, VxRxMakeMembersFn makeMembers,
                void* userData);

  // Writes the text of a value, truncated to fit the buffer, and returns the number of characters written. Without a
  // buffer, returns the length of the whole text. The terminator is not counted.
  virtual int toString(const void* value, wchar_t* buffer, size_t size) const = 0;
  virtual bool equalTo(const void* a, const void* b) const = 0;

  size_t size() const { return m_size; }
  const IVxRxEnumeration* enumeration() const { return m_enumeration; }   // null unless the type is an enumeration
  const IVxRxNonBlittableType* copier() const { return m_copier; }        // null if the type is trivially copyable

  VxRxClass* isA() const override;
  static VxRxClass* desc();

  template<class T>
  struct Desc
  {
    static_assert(!sizeof(T), "no value can be of this type, or the header that declares its Desc is missing; "
                              "numbers must be double, int or bool");
    static const VxRxValueType& value();
  };

protected:
  static int putText(const wchar_t* text, wchar_t* buffer, size_t size);   // writes a text as toString requires

private:
  VxRxValueType(const wchar_t* name, const IVxRxEnumeration* tags, const IVxRxNonBlittableType* copier, size_t size,
                VxRxMakeMembersFn makeMembers, void* userData);

  size_t m_size;
  const IVxRxEnumeration* m_enumeration;
  const IVxRxNonBlittableType* m_copier;
};

template<>
struct VxRxValueType::Desc<bool>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<std::int16_t>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<int>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<double>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxString>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<const wchar_t*>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxRxClass*>
{
  static const VxRxValueType& value();
};

class VxRxValue
{
public:
  VxRxValue();                      // empty
  VxRxValue(const wchar_t* text);   // borrows the text; make it a VxString to keep it
  template<class T>
  VxRxValue(const T& value) : VxRxValue()
  {
    static_assert(sizeof(T) > kInlineSize || alignof(T) <= alignof(Storage), "too strictly aligned to live in a value");
    become(VxRxValueType::Desc<T>::value(), &value);
  }
  VxRxValue(const VxRxValue& other);
  VxRxValue& operator=(const VxRxValue& other);
  ~VxRxValue();

  const VxRxValueType& type() const { return *m_type; }
  bool isEmpty() const;
  bool operator==(const VxRxValue& other) const;   // the same type, and equal as that type sees it
  bool operator!=(const VxRxValue& other) const { return !(*this == other); }
  VxString toString() const;

  // Stands for "several values that differ" and for "not known"; equals only itself.
  static const VxRxValue& varies();

  // The value in a boxed value, or null for any other object.
  static VxRxValue* unbox(VxRxObject* object);
  static const VxRxValue* unbox(const VxRxObject* object);

  void* data() { return isInline() ? m_storage.bytes : m_storage.heap; }
  const void* data() const { return const_cast<VxRxValue*>(this)->data(); }

private:
  static constexpr size_t kInlineSize = 24;
  union Storage
  {
    unsigned char bytes[kInlineSize];
    void* heap;
  };

  bool isInline() const { return m_type->size() <= kInlineSize; }
  void become(const VxRxValueType& type, const void* value);
  void* destroy();

  const VxRxValueType* m_type;
  Storage m_storage = {};
};

// The value as a T, or null when it is null or of another type.
template<class T>
T* rxvalue_cast(VxRxValue* value)
{
  return value && &value->type() == &VxRxValueType::Desc<T>::value() ? static_cast<T*>(value->data()) : nullptr;
}
template<class T>
const T* rxvalue_cast(const VxRxValue* value)
{
  return rxvalue_cast<T>(const_cast<VxRxValue*>(value));
}

// A value as an object, so that the members of its type can be read and written. Its class is its value type.
class VxRxBoxedValue : public VxRxObject
{
public:
  explicit VxRxBoxedValue(const VxRxValue& v) : value(v) {}
  VxRxValue value;

  VxRxClass* isA() const override;
  VxRxObject* clone() const override;
  Velt::ErrorStatus copyFrom(const VxRxObject* other) override;
  static VxRxClass* desc();
};

// --- bases for value types

// A trivially copyable type: a number, a pointer, a plain struct.
template<class T>
class VxRxValueTypePOD : public VxRxValueType
{
public:
  using VxRxValueType::VxRxValueType;
  VxRxValueTypePOD(const wchar_t* name, VxRxMakeMembersFn makeMembers = nullptr, void* userData = nullptr)
    : VxRxValueType(name, sizeof(T), makeMembers, userData)
  {}
  bool equalTo(const void* a, const void* b) const override
  {
    return *static_cast<const T*>(a) == *static_cast<const T*>(b);
  }
};

VxRxEnumTag* vxrxNewEnumTag(VxRxClass* enumeration, const wchar_t* name, int value);

// An enumeration; its constructor adds the tags.
template<class T>
class VxRxEnumType : public VxRxValueTypePOD<T>, public IVxRxEnumeration
{
public:
  explicit VxRxEnumType(const wchar_t* name, VxRxMakeMembersFn makeMembers = nullptr, void* userData = nullptr)
    : VxRxValueTypePOD<T>(name, static_cast<const IVxRxEnumeration&>(*this), sizeof(T), makeMembers, userData)
  {}

  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    const int number = static_cast<int>(*static_cast<const T*>(value));
    return this->putText(VxString::format(L"%d", number).c_str(), buffer, size);
  }
  unsigned count() const override { return m_tags.length(); }
  const VxRxEnumTag& getAt(unsigned index) const override { return *m_tags[index]; }

  void addTag(const wchar_t* tagName, T value)
  {
    m_tags.append(vxrxNewEnumTag(this, tagName, static_cast<int>(value)));
  }

private:
  VxArray<VxRxEnumTag*> m_tags;
};

// A type that is copied by its copy constructor and assignment.
template<class T>
class VxRxNonBlittableType : public VxRxValueType, public IVxRxNonBlittableType
{
public:
  explicit VxRxNonBlittableType(const wchar_t* name, VxRxMakeMembersFn makeMembers = nullptr, void* userData = nullptr)
    : VxRxValueType(name, static_cast<const IVxRxNonBlittableType&>(*this), sizeof(T), makeMembers, userData)
  {}

  void construct(void* dest, const void* source) const override { new (dest) T(*static_cast<const T*>(source)); }
  void assign(void* dest, const void* source) const override
  {
    *static_cast<T*>(dest) = *static_cast<const T*>(source);
  }
  void destruct(void* value) const override { static_cast<T*>(value)->~T(); }
};
