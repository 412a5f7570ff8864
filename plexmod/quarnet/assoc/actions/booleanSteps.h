// booleanSteps.h
//
// How the boolean action works through its two sets of operands: entity into entity. Tools are needed again at the next
// run, so they stay.
#pragma once

#include "dbEntity.h"

#include <vector>

struct BooleanStep
{
  int operation;
  VxDbObjectId target, tool;
};

// Each set goes into its first entity. A subtraction takes the second set from that of the first instead, one by one: what
// is taken away need neither touch nor be of one kind.
std::vector<BooleanStep> booleanStepsOf(int operation, const VxArray<VxDbObjectId>* sets);

// InvalidInput for what can never be done with such entities.
Velt::ErrorStatus checkBooleanStep(const BooleanStep& step);
// In an action that runs.
Velt::ErrorStatus runBooleanStep(const BooleanStep& step);
