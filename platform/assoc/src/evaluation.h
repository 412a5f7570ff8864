// evaluation.h
//
// What runs at the moment, and what waits for the next pass. One pass at a time runs in a drawing.
#pragma once

#include "assocManager.h"

#include <map>
#include <set>
#include <vector>

class VxDbAssocPass
{
public:
  static VxDbAssocPass* of(const VxDbDatabase* database);   // null outside an evaluation

  virtual VxDbAssocEvaluationCallback* callback() = 0;
  virtual VxDbAssocAction* runningAction() const = 0;
  virtual const VxArray<VxDbObjectId>& marked() const = 0;   // actions that run in it
  bool includes(const VxDbObjectId& action) const { return marked().contains(action); }
  // The running action works on the object in place: whoever wants to remove what controls it means something else.
  virtual bool isBeingEdited(const VxDbObjectId& object) const = 0;
  // Changes of the object are the running action's own.
  virtual bool isOwnChange(const VxDbObjectId& object) const = 0;

  std::vector<VxDbObjectId> toErase;   // actions that go when the pass is over

protected:
  ~VxDbAssocPass() = default;
};

// Entities that an erased action has edited.
std::map<const VxDbDatabase*, std::set<VxDbObjectId>>& vxdbAssocRememberedEntities();
