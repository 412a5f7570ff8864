// expression.h
//
// Computes arithmetic expressions for the values of actions and variables. Angles are in radians: deg(30) converts from degrees.
// The constant pi is defined.
#pragma once

#include "assocTypes.h"

#include <vector>

class VxDbAssocAction;

// Returns the names that the expression uses. Fails with Velt::InvalidInput and a message if the expression cannot be parsed.
Velt::ErrorStatus vxdbAssocNamesIn(const VxString& expression, std::vector<VxString>& names, VxString& message);
Velt::ErrorStatus vxdbAssocCompute(const VxString& expression, const std::vector<std::pair<VxString, double>>& values,
                                   double& result, VxString& message);

// The result of an expression that may use all variables visible in a network.
struct VxDbAssocComputed
{
  VxDbEvalVariant value;             // of the requested type
  VxArray<VxDbObjectId> variables;   // those that the expression uses
};
Velt::ErrorStatus vxdbAssocCompute(const VxString& expression, const VxDbObjectId& network, const VxDbEvalVariant& type,
                                   VxDbAssocComputed& computed, VxString& message);

// Checks a new value with the global callbacks of variables.
Velt::ErrorStatus vxdbAssocValidate(const VxString& name, const VxString& expression, const VxDbEvalVariant& value,
                                    VxString& message);

// Makes the action depend on the variables, and returns the new dependencies.
void vxdbAssocAddVariableDependencies(VxDbAssocAction& action, const VxArray<VxDbObjectId>& variables,
                                      VxArray<VxDbObjectId>& dependencies);
