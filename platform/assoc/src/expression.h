// expression.h
//
// Arithmetic in the values of actions and variables. Angles are radians: deg(30) makes them of degrees; pi has its name.
#pragma once

#include "assocTypes.h"

#include <vector>

class VxDbAssocAction;

// The names that the expression uses; Velt::InvalidInput with a message when it cannot be read.
Velt::ErrorStatus vxdbAssocNamesIn(const VxString& expression, std::vector<VxString>& names, VxString& message);
Velt::ErrorStatus vxdbAssocCompute(const VxString& expression, const std::vector<std::pair<VxString, double>>& values,
                                   double& result, VxString& message);

// The same with the variables that actions of the network see.
struct VxDbAssocComputed
{
  VxDbEvalVariant value;             // of the type that was asked for
  VxArray<VxDbObjectId> variables;   // whose values went in
};
Velt::ErrorStatus vxdbAssocCompute(const VxString& expression, const VxDbObjectId& network, const VxDbEvalVariant& type,
                                   VxDbAssocComputed& computed, VxString& message);

// Asks those who watch over values.
Velt::ErrorStatus vxdbAssocValidate(const VxString& name, const VxString& expression, const VxDbEvalVariant& value,
                                    VxString& message);

// The action depends on the variables from now on; the dependencies are new.
void vxdbAssocFollowVariables(VxDbAssocAction& action, const VxArray<VxDbObjectId>& variables,
                              VxArray<VxDbObjectId>& dependencies);
