// evalContext.h
//
// Data that are passed to the nodes of an evaluation graph: a context with named values of the caller, and a map from
// old to new node ids. The values are pointers, mostly to local variables of the caller, so a node must not keep a
// context or its pairs after the evaluation.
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
  // Sets the value of the pair to that of the same name, which may be null. If there is no such name, it returns
  // Velt::NotFound and changes nothing.
  Velt::ErrorStatus getAt(VxDbEvalContextPair& pair) const;

private:
  std::vector<VxDbEvalContextPair> m_pairs;
};

// Maps old node ids to new ones.
class VxDbEvalIdMap
{
public:
  virtual ~VxDbEvalIdMap();
  virtual VxDbEvalNodeId find(VxDbEvalNodeId id) const = 0;   // the id itself if it has not changed
};

class VxDbImpEvalIdMap : public VxDbEvalIdMap
{
public:
  VxDbEvalNodeId find(VxDbEvalNodeId id) const override;
  void insert(VxDbEvalNodeId key, VxDbEvalNodeId value) { m_ids[key] = value; }

private:
  std::map<VxDbEvalNodeId, VxDbEvalNodeId> m_ids;
};
