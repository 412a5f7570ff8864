// booleanSteps.h
//
// The single steps of a boolean action, each of which changes one entity, the target, by another, the tool. Tools are kept, because
// the next evaluation needs them again.
#pragma once

#include "dbEntity.h"

#include <vector>

struct BooleanStep
{
  int operation;
  VxDbObjectId target, tool;
};

// Each of the two sets is combined into its first entity. A subtraction instead unites the first set, and subtracts the entities of
// the second set from it one by one, since these need neither touch nor be of one kind.
std::vector<BooleanStep> booleanStepsOf(int operation, const VxArray<VxDbObjectId>* sets);

// InvalidInput if entities of these classes can never be combined in this way.
Velt::ErrorStatus checkBooleanStep(const BooleanStep& step);
// Must be called by an action that is being evaluated.
Velt::ErrorStatus runBooleanStep(const BooleanStep& step);
