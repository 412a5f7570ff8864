// evalContext.h
//
// What travels beside an evaluation graph: values by name, which whoever starts an evaluation hands to the nodes, and
// the map that tells nodes their new numbers. Values are borrowed, mostly the addresses of the caller's locals: nobody
// keeps a context or a pair after the evaluation.
#pragma once

#include "veltStatus.h"
#include "vxString.h"

#include <map>
#include <vector>

using VxDbEvalNodeId = UInt32;   // 0: no node

class VxDbEvalContextPair
{
public:
  explicit VxDbEvalContextPair(const wchar_t* name, void* value = nullptr) : m_name(name), m_value(value) {}

  const wchar_t* name() const { return m_name; }
  void* value() const { return m_value; }
  void setValue(void* value) { m_value = value; }

private:
  VxString m_name;
  void* m_value = nullptr;
};

class VxDbEvalContext
{
public:
  void insertAt(const VxDbEvalContextPair& pair);   // replaces the pair of the same name
  // Fills in the value of the pair's name; Velt::NotFound leaves the pair as it is. A name may be there without a value.
  Velt::ErrorStatus getAt(VxDbEvalContextPair& pair) const;

private:
  std::vector<VxDbEvalContextPair> m_pairs;
};

// Old node ids and the new ones.
class VxDbEvalIdMap
{
public:
  virtual ~VxDbEvalIdMap();
  virtual VxDbEvalNodeId find(VxDbEvalNodeId id) const = 0;   // the id itself when it did not change
};

class VxDbImpEvalIdMap : public VxDbEvalIdMap
{
public:
  VxDbEvalNodeId find(VxDbEvalNodeId id) const override;
  void insert(VxDbEvalNodeId key, VxDbEvalNodeId value) { m_ids[key] = value; }

private:
  std::map<VxDbEvalNodeId, VxDbEvalNodeId> m_ids;
};
