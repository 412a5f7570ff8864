// stepChanges.h
//
// Changes of a history's steps through their grips, and the interface through which the solid applies them.
#pragma once

#include "grips/profileGrip.h"
#include "veltStatus.h"

#include <functional>
#include <utility>
#include <vector>

class VxDbImpShPrimitive;

using StepChange = std::function<Velt::ErrorStatus(VxDbImpShPrimitive& step)>;       // must change nothing if it fails
using StepChanges = std::vector<std::pair<const ShPrimitiveAppData*, StepChange>>;   // each with a grip of the step

// Implemented by the solid to which the history belongs.
class StepOwner : public ProfileGripOwner
{
public:
  // Applies all changes, or none.
  virtual Velt::ErrorStatus reshape(const StepChanges& changes) = 0;

protected:
  ~StepOwner() = default;
};
