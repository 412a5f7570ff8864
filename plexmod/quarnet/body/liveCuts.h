// liveCuts.h
//
// What the live section has made of the bodies that it cuts: cutting takes far longer than drawing. Few entities are ever
// cut, so the pieces lie in one table beside them. Whoever changes a body says so here. The answers come from section/.
#pragma once

class VxDbImpModelerGeometry;

bool isInLiveSection(const VxDbImpModelerGeometry& entity);   // where it is drawn now
void forgetLiveCut(const VxDbImpModelerGeometry& entity);     // from any thread
