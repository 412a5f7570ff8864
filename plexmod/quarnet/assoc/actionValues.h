// actionValues.h
//
// Values of actions as others set them who know the entity and not its actions, such as a palette.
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

// Of a whole entity: the value of what made it, for action -1, or of the action-th edit of the class. Of a face, edge or
// vertex: of the action-th one of the class that it comes from; then nothing happens when there is none. The options are
// those of VxParamaValidationCallback. An expression goes before the value, which becomes what was really set.
QUARNET_API Velt::ErrorStatus vxdbSetAssocActionValueParam(const VxDbFullSubentPath& path, const VxString& name,
                                                           const VxString& expression, VxDbEvalVariant& value,
                                                           int valueIndex, int options, int action,
                                                           VxRxClass* bodyClass);

// The index-th action of the class, or of any, that a face, edge or vertex comes from; null when there are not so many.
VxDbObjectId vxdbAssocActionBodyBehind(const VxDbObject* object, const VxDbSubentId& part, int index,
                                       const VxRxClass* bodyClass);
