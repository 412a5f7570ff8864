// stepChanges.h
//
// Steps of a history that are changed through their grips, and the solid after them.
#pragma once

#include "grips/profileGrip.h"
#include "veltStatus.h"

#include <functional>
#include <utility>
#include <vector>

class VxDbImpShPrimitive;

using StepChange = std::function<Velt::ErrorStatus(VxDbImpShPrimitive& step)>;   // which succeeds or changes nothing
using StepChanges = std::vector<std::pair<const ShPrimitiveAppData*, StepChange>>;   // each with a grip of the step

// The implementation of the solid that the history belongs to.
class StepOwner : public ProfileGripOwner
{
public:
  // All of them, or everything stays as it was.
  virtual Velt::ErrorStatus reshape(const StepChanges& changes) = 0;

protected:
  ~StepOwner() = default;
};
