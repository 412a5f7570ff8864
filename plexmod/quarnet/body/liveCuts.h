// liveCuts.h
//
// Cache of the pieces that the live section leaves of bodies, because cutting takes far longer than drawing. Few entities are ever
// cut, so the pieces are in one table instead of in the entities. Whoever changes a body must call forgetLiveCut. The functions are
// implemented in section/.
#pragma once

class VxDbImpModelerGeometry;

bool isInLiveSection(const VxDbImpModelerGeometry& entity);   // true if the live section cuts it
void forgetLiveCut(const VxDbImpModelerGeometry& entity);     // may be called on any thread
