// liveCuts.h
//
// What the live section has made of the bodies that it cuts: cutting takes far longer than drawing. Few entities are ever
// cut, so the pieces lie in one table beside them. Whoever changes a body says so here.
#pragma once

class VxDbImpModelerGeometry;

void forgetLiveCut(const VxDbImpModelerGeometry& entity);   // from any thread
