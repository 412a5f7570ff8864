// stepNames.h
//
// Access to the names that steps of a history give through the drawing's naming manager. Every step has a number, and the faces,
// edges and vertices of its body are known by that number as long as the solid exists. In a drawing without a manager steps have no
// numbers, and histories work all the same.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"
#include "vxArray.h"

#include <functional>

class BODY;
class VxDbAssocPersSubentManager;
class VxDbDatabase;

namespace StepNames {
UInt32 create(VxDbDatabase* drawing);   // 0 if the drawing keeps no names
void remove(VxDbDatabase* drawing, UInt32 step);
void restore(VxDbDatabase* drawing, UInt32 step);   // under its old number
// Names the parts of a body that was just built, before it is moved to its position.
Velt::ErrorStatus nameBody(VxDbDatabase* drawing, UInt32 step, BODY* body);
// Names parts through a function of the caller.
using GiveNames = std::function<void(VxDbAssocPersSubentManager& manager)>;
Velt::ErrorStatus nameBody(VxDbDatabase* drawing, UInt32 step, const GiveNames& giveNames);
// Gives every part a name from the step. Former names remain, because other objects may refer to a part by them.
Velt::ErrorStatus completeNames(VxDbDatabase* drawing, UInt32 step, BODY* body);
// Updates the names after the bodies of these steps were mirrored. False if the drawing keeps no names.
bool mirror(VxDbDatabase* drawing, const VxArray<UInt32>& steps);
}   // namespace StepNames
