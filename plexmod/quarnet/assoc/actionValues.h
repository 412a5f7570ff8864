// actionValues.h
//
// Access to values of actions for callers that know the entity but not its actions, such as palettes.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class VxDbEvalVariant;
class VxDbFullSubentPath;
class VxDbObject;
class VxDbObjectId;
class VxDbSubentId;
class VxRxClass;
class VxString;

// Sets a value of an action. For a whole entity, `action` is -1 for the action that created it, otherwise an index among the edits
// of class `bodyClass`. For a face, edge or vertex, it is an index among the actions of this class from which the part comes;
// nothing happens if there is none. The options are those of VxParamaValidationCallback. If there is an expression, it determines
// the value. `value` returns what was set.
QUARNET_API Velt::ErrorStatus vxdbSetAssocActionValueParam(const VxDbFullSubentPath& path, const VxString& name,
                                                           const VxString& expression, VxDbEvalVariant& value,
                                                           int valueIndex, int options, int action,
                                                           VxRxClass* bodyClass);

// Returns the body of the index-th action from which a face, edge or vertex comes. Counts only bodies of the class, or all if it is
// null. Null if there are fewer.
VxDbObjectId vxdbAssocActionBodyOfSubent(const VxDbObject* object, const VxDbSubentId& part, int index,
                                         const VxRxClass* bodyClass);
