// dbClone.h
//
// Copying objects together with what they own. References among the copied objects lead to the copies. All others stay
// as they are within a drawing. In another drawing they lead to the layer, linetype or material of the same name;
// otherwise their target is copied too, or becomes null if the reference is a soft one.
//
// The id mapping leads from each original to its copy. It is complete before the first copy is filled.
#pragma once

#include "dbTypes.h"

#include <unordered_map>
#include <vector>

class VxDbIdPair
{
public:
  VxDbIdPair() = default;
  explicit VxDbIdPair(const VxDbObjectId& key) : m_key(key) {}
  VxDbIdPair(const VxDbObjectId& key, const VxDbObjectId& value, bool isCloned, bool isPrimary = false)
    : m_key(key), m_value(value), m_isCloned(isCloned), m_isPrimary(isPrimary)
  {}

  VxDbObjectId key() const { return m_key; }
  VxDbObjectId value() const { return m_value; }
  bool isCloned() const { return m_isCloned; }   // false: references go to an object that was there already
  // The caller asked for it; false if it was copied because another object needs it.
  bool isPrimary() const { return m_isPrimary; }
  void setValue(const VxDbObjectId& value) { m_value = value; }

private:
  VxDbObjectId m_key;
  VxDbObjectId m_value;
  bool m_isCloned = false;
  bool m_isPrimary = false;
};

class VxDbIdMapping
{
public:
  // The kind is the VxDb::FilerType of the filer that fills the copies.
  VxDbIdMapping(VxDbDatabase* origin = nullptr, VxDbDatabase* destination = nullptr, int kind = 6)
    : m_origin(origin), m_destination(destination), m_kind(kind)
  {}

  VxDbDatabase* origin() const { return m_origin; }
  VxDbDatabase* destination() const { return m_destination; }
  int kind() const { return m_kind; }

  bool compute(VxDbIdPair& pair) const;   // looks up the pair's key and fills in the rest; false if the key is unknown
  void assign(const VxDbIdPair& pair);    // adds the pair, or replaces the one with the same key
  const std::vector<VxDbIdPair>& pairs() const { return m_pairs; }   // in the order of their first assignment

private:
  VxDbDatabase* m_origin = nullptr;
  VxDbDatabase* m_destination = nullptr;
  int m_kind = 6;
  std::vector<VxDbIdPair> m_pairs;
  std::unordered_map<VxDbObjectId, size_t> m_byKey;
};

// Iterates over the pairs of a mapping. Pairs that are added meanwhile come last.
class VxDbIdMappingIterator
{
public:
  explicit VxDbIdMappingIterator(const VxDbIdMapping& mapping) : m_mapping(mapping) {}

  void start() { m_next = 0; }
  bool done() const { return m_next >= m_mapping.pairs().size(); }
  void next() { ++m_next; }
  bool getMap(VxDbIdPair& pair) const
  {
    if (done())
      return false;
    pair = m_mapping.pairs()[m_next];
    return true;
  }

private:
  const VxDbIdMapping& m_mapping;
  size_t m_next = 0;
};

// Lets a library above the database take part in every cloning. addObjects appends more objects to copy; at that time
// all copies have ids but no contents, so look at the originals. Pairs that postProcess assigns also change the
// references in the copies.
class VxDbCloneHook
{
public:
  virtual ~VxDbCloneHook();
  virtual void addObjects(VxDbIdMapping&, VxArray<VxDbObjectId>&) {}
  virtual void postProcess(VxDbIdMapping&) {}
};
void vxdbSetCloneHook(VxDbCloneHook* hook);   // one per process; null removes it
