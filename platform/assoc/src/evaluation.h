// evaluation.h
//
// The pass that is running in a drawing, and data that is kept for the next one. A drawing has one pass at a time.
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
  virtual const VxArray<VxDbObjectId>& marked() const = 0;   // actions that run in this pass
  bool includes(const VxDbObjectId& action) const { return marked().contains(action); }
  // True if the running action is editing the object in place. Then removeActionsControllingObject must leave the
  // actions on the object alone.
  virtual bool isBeingEdited(const VxDbObjectId& object) const = 0;
  // True if the running action writes the object, so that changes of the object are its own.
  virtual bool isOwnChange(const VxDbObjectId& object) const = 0;

  std::vector<VxDbObjectId> toErase;   // actions to erase at the end of the pass

protected:
  ~VxDbAssocPass() = default;
};

// Entities that were written by actions erased since the last pass.
std::map<const VxDbDatabase*, std::set<VxDbObjectId>>& vxdbAssocRememberedEntities();
