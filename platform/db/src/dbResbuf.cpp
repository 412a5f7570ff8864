/*
 * Builds, copies, compares and files chains of resbuf items, each a group code with a typed value.
 * VxResbufBuilder remembers both ends of its chain, so adding an item needs no walk, and take
 * hands the finished chain over. In a drawing filer a chain is its item count followed by code,
 * type index and value of each item. ValueWriter and readValue must therefore stay in step, type
 * by type.
 */
#include "dbResbuf.h"

#include "dbDatabase.h"
#include "dbDxf.h"

#include <algorithm>

VxResbufBuilder& VxResbufBuilder::addValue(int code, const vds_binary& chunk)
{
  return append(code, VxResBytes(chunk.bytes, chunk.bytes + chunk.length));
}

// The first item also becomes m_first; later ones are linked behind m_last.
VxResbufBuilder& VxResbufBuilder::append(int code, VxResValue value)
{
  resbuf* item = new resbuf(code, std::move(value));
  (m_last ? m_last->next : m_first) = item;
  m_last = item;
  return *this;
}

// The caller owns the chain from here on. The builder is empty again and can be reused.
resbuf* VxResbufBuilder::take()
{
  resbuf* chain = m_first;
  m_first = m_last = nullptr;
  return chain;
}

resbuf* vxdbCopyChain(const resbuf* chain)
{
  VxResbufBuilder copy;
  for (; chain; chain = chain->next)
    copy.addCopy(*chain);
  return copy.take();
}

// The loop stops at the end of the shorter chain, so the last line is needed to tell 2 equal items
// from the same 2 plus a third. Two null chains are equal.
bool vxdbEqualChains(const resbuf* a, const resbuf* b)
{
  for (; a && b; a = a->next, b = b->next)
    if (a->type != b->type || !(a->value == b->value))
      return false;
  return !a && !b;
}

// --- values by group code

VxResbufBuilder& VxResbufBuilder::addReal(int code, double value)
{
  return append(code, value);
}

// Stores the value in the type that the group code asks for, so booleans become Int16. A value
// that does not fit loses its high bits: 70000 in an int16 group becomes 4464.
VxResbufBuilder& VxResbufBuilder::addInteger(int code, Int64 value)
{
  switch (vxdbGroupCodeToType(code))
  {
  case VxDbDxfType::boolean:
  case VxDbDxfType::int16: return append(code, Int16(value));
  case VxDbDxfType::int32: return append(code, Int32(value));
  case VxDbDxfType::real: return append(code, double(value));
  default: return append(code, value);
  }
}

// --- filing

namespace {
// True if the values of a group are references. Returns their kind.
bool refersToObject(int code, VxDb::IdKind& kind)
{
  // Plain handle groups count as references from code 1000 on: 1005 does, 5 does not.
  switch (vxdbGroupCodeToType(code))
  {
  case VxDbDxfType::handle: kind = VxDb::IdKind::softPointer; return code >= 1000;
  case VxDbDxfType::softPointer: kind = VxDb::IdKind::softPointer; return true;
  case VxDbDxfType::hardPointer: kind = VxDb::IdKind::hardPointer; return true;
  case VxDbDxfType::softOwner: kind = VxDb::IdKind::softOwner; return true;
  case VxDbDxfType::hardOwner: kind = VxDb::IdKind::hardOwner; return true;
  default: return false;
  }
}

// Called through std::visit with the value of one item. An empty value writes nothing; the code
// matters for handles alone.
struct ValueWriter
{
  VxDbDwgFiler* filer;
  int code;

  void operator()(std::monostate) const {}
  void operator()(double v) const { filer->writeDouble(v); }
  void operator()(Int16 v) const { filer->writeInt16(v); }
  void operator()(Int32 v) const { filer->writeInt32(v); }
  void operator()(Int64 v) const { filer->writeInt64(v); }
  void operator()(const VxResPoint& v) const { filer->writePoint3d({v[0], v[1], v[2]}); }
  void operator()(const VxString& v) const { filer->writeString(v.c_str()); }
  void operator()(const VxResBytes& v) const
  {
    // The length goes first, as readBytes needs it.
    filer->writeUInt32(UInt32(v.size()));
    filer->writeBytes(v.data(), UInt32(v.size()));
  }
  // A handle that belongs to no object is stored as a number.
  void operator()(VxResHandle v) const
  {
    VxDb::IdKind kind = VxDb::IdKind::softPointer;
    VxDbObjectId id;
    // To be filed as an id, the group must be one for references and the number must find an
    // object in the filer's database. The flag written next tells readValue which form follows.
    const bool refers = refersToObject(code, kind) && filer->database() &&
                        filer->database()->getVxDbObjectId(id, false, v.number) == Velt::Ok;
    filer->writeBool(refers);
    if (refers)
      filer->writeId(kind, id);
    else
      filer->writeUInt64(v.number);
  }
};

// Reads the bytes in small steps, because in a damaged file the count may be far too large to be allocated.
VxResBytes readBytes(VxDbDwgFiler* filer)
{
  constexpr UInt32 kStep = 4096;
  UInt32 left = 0;
  VxResBytes bytes;
  filer->readUInt32(left);
  // A length of 10000 is read as 4096, 4096 and 1808 bytes. If the data end early, the filer's
  // status stops the loop, and at most one step too much was allocated.
  while (left && filer->filerStatus() == Velt::Ok)
  {
    const UInt32 count = std::min(left, kStep);
    bytes.resize(bytes.size() + count);
    // Points to the part just added at the end.
    filer->readBytes(bytes.data() + bytes.size() - count, count);
    left -= count;
  }
  return bytes;
}

VxResValue readValue(VxDbDwgFiler* filer, int code, int type)
{
  // The stored type is the index of the alternative in the variant. The VxRes constants must
  // follow VxResNone in the same order, or values would be read as another type.
  switch (VxResNone + type)
  {
  case VxResReal: {
    double v = 0;
    filer->readDouble(v);
    return v;
  }
  case VxResInt16: {
    Int16 v = 0;
    filer->readInt16(v);
    return v;
  }
  case VxResInt32: {
    Int32 v = 0;
    filer->readInt32(v);
    return v;
  }
  case VxResInt64: {
    Int64 v = 0;
    filer->readInt64(v);
    return v;
  }
  case VxResPoint3d: {
    VxGePoint3d v;
    filer->readPoint3d(v);
    return VxResPoint{v.x, v.y, v.z};
  }
  case VxResText: {
    VxString v;
    filer->readString(v);
    return v;
  }
  case VxResBinary: return readBytes(filer);
  case VxResHandleType: {
    VxDb::IdKind kind = VxDb::IdKind::softPointer;
    VxDbObjectId id;
    UInt64 number = 0;
    bool refers = false;
    filer->readBool(refers);
    // The form follows the flag from ValueWriter. If the reference cannot be read, the handle
    // becomes 0.
    if (!refers)
      filer->readUInt64(number);
    else if (refersToObject(code, kind) && filer->readId(kind, id) == Velt::Ok)
      number = id.handle();
    return VxResHandle{number};
  }
  case VxResNone: return {};
  // The length of an unknown value cannot be known, so the error status ends the loop in
  // vxdbChainIn.
  default: filer->setFilerStatus(Velt::BadRecord); return {};
  }
}
}   // namespace

Velt::ErrorStatus vxdbChainOut(VxDbDwgFiler* filer, const resbuf* chain)
{
  // The items are counted in a pass of their own, because the reader needs the number before the
  // first item.
  UInt32 count = 0;
  for (const resbuf* item = chain; item; item = item->next)
    ++count;
  filer->writeUInt32(count);
  for (const resbuf* item = chain; item; item = item->next)
  {
    filer->writeInt16(item->type);
    filer->writeUInt8(UInt8(item->value.index()));
    std::visit(ValueWriter{filer, item->type}, item->value);
  }
  return filer->filerStatus();
}

// Overwrites chain without releasing it, so the caller must have released an old one. It stays
// null on failure, even if some items were read.
Velt::ErrorStatus vxdbChainIn(VxDbDwgFiler* filer, resbuf*& chain)
{
  chain = nullptr;
  UInt32 count = 0;
  VxResbufBuilder items;
  filer->readUInt32(count);
  // Testing the status in each round keeps a damaged count from adding items after the data have
  // ended.
  for (UInt32 i = 0; i < count && filer->filerStatus() == Velt::Ok; ++i)
  {
    Int16 code = 0;
    UInt8 type = 0;
    filer->readInt16(code);
    filer->readUInt8(type);
    items.addCopy(resbuf(code, readValue(filer, code, type)));
  }
  if (filer->filerStatus() == Velt::Ok)
    chain = items.take();
  return filer->filerStatus();
}
