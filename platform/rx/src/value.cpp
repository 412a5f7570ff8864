#include "rxValue.h"

#include "impClass.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <cwchar>

// --- value types

VxRxValueType::VxRxValueType(const wchar_t* name, const IVxRxEnumeration* tags, const IVxRxNonBlittableType* copier,
                             size_t size, VxRxMakeMembersFn makeMembers, void* userData)
  : VxRxClass(std::make_unique<VxRxImpClass>(
      ClassDefinition{name, L"VxRxBoxedValue", 0, 0, 0, nullptr, {}, {}, makeMembers, userData})),
    m_size(size), m_enumeration(tags), m_copier(copier)
{
  ClassRegistry::instance().adopt(this);
}

VxRxValueType::VxRxValueType(const wchar_t* name, size_t size, VxRxMakeMembersFn makeMembers, void* userData)
  : VxRxValueType(name, nullptr, nullptr, size, makeMembers, userData)
{}

VxRxValueType::VxRxValueType(const wchar_t* name, const IVxRxEnumeration& tags, size_t size,
                             VxRxMakeMembersFn makeMembers, void* userData)
  : VxRxValueType(name, &tags, nullptr, size, makeMembers, userData)
{}

VxRxValueType::VxRxValueType(const wchar_t* name, const IVxRxNonBlittableType& copier, size_t size,
                             VxRxMakeMembersFn makeMembers, void* userData)
  : VxRxValueType(name, nullptr, &copier, size, makeMembers, userData)
{}

int VxRxValueType::putText(const wchar_t* text, wchar_t* buffer, size_t size)
{
  size_t length = std::wcslen(text);
  if (buffer)
  {
    if (size == 0)
      return 0;
    length = std::min(length, size - 1);
    std::wmemcpy(buffer, text, length);
    buffer[length] = 0;
  }
  return static_cast<int>(length);
}

// --- the value types of values that hold nothing

namespace {
struct NothingType : VxRxValueType
{
  explicit NothingType(const wchar_t* name) : VxRxValueType(name, 0, nullptr, nullptr) {}
  int toString(const void*, wchar_t* buffer, size_t size) const override { return putText(L"", buffer, size); }
  bool equalTo(const void*, const void*) const override { return true; }
};

struct VariesMark
{};

const VxRxValueType& emptyType()
{
  static const VxRxValueType& type = *new NothingType(L"<empty>");
  return type;
}
}   // namespace

template<>
struct VxRxValueType::Desc<VariesMark>
{
  static const VxRxValueType& value()
  {
    static const VxRxValueType& type = *new NothingType(L"<varies>");
    return type;
  }
};

// --- values

VxRxValue::VxRxValue() : m_type(&emptyType())
{}

VxRxValue::VxRxValue(const wchar_t* text) : VxRxValue()
{
  become(VxRxValueType::Desc<const wchar_t*>::value(), &text);
}

VxRxValue::VxRxValue(const VxRxValue& other) : VxRxValue()
{
  become(other.type(), other.data());
}

VxRxValue& VxRxValue::operator=(const VxRxValue& other)
{
  if (this != &other)
    become(other.type(), other.data());
  return *this;
}

VxRxValue::~VxRxValue()
{
  std::free(destroy());
}

// Destroys the value and leaves it empty. Returns its heap block, or null if it had none, for reuse.
void* VxRxValue::destroy()
{
  void* block = isInline() ? nullptr : m_storage.heap;
  if (const IVxRxNonBlittableType* copier = m_type->copier())
    copier->destruct(data());
  m_type = &emptyType();
  return block;
}

// A failure on the way, out of memory or a throwing copy, leaves the value empty, never half made.
void VxRxValue::become(const VxRxValueType& type, const void* value)
{
  const IVxRxNonBlittableType* copier = type.copier();
  if (m_type == &type)
  {
    if (copier)
      copier->assign(data(), value);
    else
      std::memcpy(data(), value, type.size());
    return;
  }
  std::unique_ptr<void, decltype(&std::free)> block(destroy(), &std::free);
  void* place = m_storage.bytes;
  if (type.size() > kInlineSize)
  {
    void* larger = std::realloc(block.get(), type.size());
    if (!larger)
      throw std::bad_alloc();
    block.release();
    block.reset(place = larger);
  }
  if (copier)
    copier->construct(place, value);
  else
    std::memcpy(place, value, type.size());
  if (type.size() > kInlineSize)
    m_storage.heap = block.release();
  m_type = &type;
}

bool VxRxValue::isEmpty() const
{
  return m_type == &emptyType();
}

bool VxRxValue::operator==(const VxRxValue& other) const
{
  return m_type == other.m_type && m_type->equalTo(data(), other.data());
}

VxString VxRxValue::toString() const
{
  std::wstring text(m_type->toString(data(), nullptr, 0), L'\0');
  m_type->toString(data(), text.data(), text.size() + 1);
  return text.c_str();
}

const VxRxValue& VxRxValue::varies()
{
  static const VxRxValue& value = *new VxRxValue(VariesMark());
  return value;
}

VxRxValue* VxRxValue::unbox(VxRxObject* object)
{
  VxRxBoxedValue* boxed = vxrxCast<VxRxBoxedValue>(object);
  return boxed ? &boxed->value : nullptr;
}

const VxRxValue* VxRxValue::unbox(const VxRxObject* object)
{
  return unbox(const_cast<VxRxObject*>(object));
}

// --- boxed values

VxRxClass* VxRxBoxedValue::isA() const
{
  return const_cast<VxRxValueType*>(&value.type());
}

VxRxObject* VxRxBoxedValue::clone() const
{
  return new VxRxBoxedValue(value);
}

Velt::ErrorStatus VxRxBoxedValue::copyFrom(const VxRxObject* other)
{
  const VxRxValue* source = VxRxValue::unbox(other);
  if (!source)
    return Velt::InvalidInput;
  value = *source;
  return Velt::Ok;
}
