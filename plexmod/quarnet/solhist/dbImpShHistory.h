// dbImpShHistory.h
//
// The working half of a history. It owns a graph: by pointer outside a database, else by id, like the solid owns the
// history.
//
// Who holds which body: after an evaluation every primitive keeps its own, the steps that use others have none, and the
// final one is the solid's. So a new last step can be tried on copies before anything is changed.
#pragma once

#include "dbImpFieldsObject.h"
#include "dbShHistory.h"
#include "grips/solidGripData.h"
#include "historyGraph.h"
#include "kernel/kelOwner.h"
#include "stepChanges.h"

class VxDbImpShSubentDisplay;
struct PartMove;

class VxDbImpShHistory : public VxDbImpFieldsObject
{
  struct Graph : OpenedPart<VxDbEvalGraph>
  {
    Graph(const VxDbImpShHistory& history, VxDb::OpenMode mode)
      : OpenedPart([&](VxDbEvalGraph*& graph) { return history.openGraph(mode, graph, false); })
    {}
  };

public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  bool recordHistory() const { return m_records; }
  Velt::ErrorStatus setRecordHistory(bool record);
  bool showHistory() const { return m_shows; }
  Velt::ErrorStatus setShowHistory(bool show);
  Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);

  // --- the graph (dbImpShHistory.cpp)

  bool hasGraph() const { return !m_graph.isNull(); }
  const VxDbObjectId& graphId() const { return m_graph.id(); }
  Velt::ErrorStatus openGraph(VxDb::OpenMode mode, VxDbEvalGraph*& graph, bool openErased) const;
  VxDbEvalNodeId sinkId() const { return m_sink; }
  // Open as long as the answer lives; none, with the reason, also where there is no graph.
  template<class Step = VxDbShHistoryNode>
  OpenedPart<Step> openNode(VxDbEvalNodeId id, VxDb::OpenMode mode) const
  {
    const Graph graph(*this, VxDb::kForRead);
    if (!graph)
      return OpenedPart<Step>([&](Step*&) { return graph.status(); });
    return OpenedPart<Step>(*graph, id, mode);
  }
  // In their order. None without a graph.
  NodeIds nodeIds() const;
  NodeIds sourceIds() const;
  bool isEvaluable() const;
  Velt::ErrorStatus purgeGraph();

  // --- evaluation (dbImpShHistoryEvaluation.cpp)

  Velt::ErrorStatus reevaluate(KelOwner<BODY>& body, bool checkEvaluable, VxDbShEvaluateCallback* callback);
  // Primitives keep the bodies that they have: only the steps that use them are evaluated.
  // The faces of a body that is only seen may come in another order.
  Velt::ErrorStatus reevaluateUsers(KelOwner<BODY>& body, bool isOnlySeen = false) const;
  Velt::ErrorStatus reevaluateAllPrimitiveNodes(bool onlyWithoutBody) const;
  // A file brings numbers, not bodies: those of primitives are made when somebody wants to see or use them.
  void buildMissingBodies() const { reevaluateAllPrimitiveNodes(true); }

  // --- making (dbImpShHistoryMaking.cpp)

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  // The node is a new one, and goes after a failure.
  Velt::ErrorStatus addPrimitiveNode(std::unique_ptr<VxDbShHistoryNode> node, KelOwner<BODY>& body);
  Velt::ErrorStatus createBrep(const VxCmColor& color, const VxDbObjectId& material, const BODY* body);
  Velt::ErrorStatus booleanOper(const BODY* own, const BODY* others, VxDb::BoolOperType operation,
                                VxDbImpShHistory& other, KelOwner<BODY>& body);
  // Edges and face of the holder, one value for each edge. NoBlend when the kernel makes no such blend.
  Velt::ErrorStatus filletEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges,
                                const VxArray<double>& radii, const VxArray<double>& startSetbacks,
                                const VxArray<double>& endSetbacks, KelOwner<BODY>& body, VxDbObjectId& id);
  Velt::ErrorStatus chamferEdges(const BODY* own, BODY* holder, const VxArray<EDGE*>& edges, FACE* baseFace,
                                 double baseDistance, double otherDistance, KelOwner<BODY>& body, VxDbObjectId& id);
  // A part of the solid's own body gets the look that the new node brings. A step that says nothing else goes.
  Velt::ErrorStatus setSubentDisplay(std::unique_ptr<VxDbShHistoryNode> node, BODY* own, ENTITY* part,
                                     KelOwner<BODY>& body);
  // A part of one step: the new node comes right after that, and later ones for the part go. Explicit bodies carry the look
  // themselves. KernelFailure for steps without a body of their own.
  Velt::ErrorStatus setSubentDisplay(std::unique_ptr<VxDbShHistoryNode> node, const VxDbSubentId& id,
                                     KelOwner<BODY>& body);
  bool hasMaterialMapper() const;
  Velt::ErrorStatus removeHiddenLooks(const BODY* own);   // by later ones
  Velt::ErrorStatus putLooksOnBreps();                    // those of the steps right behind explicit bodies
  Velt::ErrorStatus takeMappersOf(BODY* own);             // as steps
  Velt::ErrorStatus setColor(const VxCmColor& color, const VxCmColor* former);
  Velt::ErrorStatus setMaterial(const VxDbObjectId& material, const VxDbObjectId* former);
  void followLook(const VxCmColor& color, const VxDbObjectId& material);   // of the solid

  // --- steps by their places (dbImpShHistorySteps.cpp)

  VxDbEvalNodeId nodeIdFromPrimitiveIndex(Int64 primitiveIndex) const;   // 0: no such place
  Velt::ErrorStatus convertToBrep(const VxArray<VxDbFullSubentPath>& paths, KelOwner<BODY>& body);
  Velt::ErrorStatus getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode, VxDbShHistoryNode*& node) const;
  ENTITY* internalSubentPtr(const VxDbSubentId& id) const;
  VxDbEntity* subentPtr(const VxDbSubentId& id) const;
  VxDbSubentId subentIdOfEntity(const ENTITY* part) const;
  // In memory it is named for the drawing that it is about to join.
  bool insureSinglePrimitiveIsNamed(VxDbDatabase* joining = nullptr);
  // Those of a session without names have none. True when one got its number now, which no body knows yet.
  bool insurePrimitivesHaveNumbers();
  // With the place of each. Ends when the function answers true; nodes that do not open are passed over.
  using Visit = std::function<bool(VxDbShHistoryNode& node, int primitiveIndex)>;
  void visitNodes(VxDb::OpenMode mode, const Visit& visit) const;

  // --- changes of single steps (dbImpShHistoryParts.cpp). What they refuse, they leave as it was.

  // CannotUnerase when no source would be left. With a source go the steps that have nothing to work on without it.
  Velt::ErrorStatus deleteSteps(const VxArray<Int64>& places, KelOwner<BODY>& body);
  Velt::ErrorStatus moveSteps(const VxArray<Int64>& places, const VxGeMatrix3d& matrix, KelOwner<BODY>& body);
  // Parts of the bodies of primitives, which are explicit bodies from then on.
  Velt::ErrorStatus moveParts(const VxArray<VxDbFullSubentPath>& paths, const PartMove& move, KelOwner<BODY>& body);
  // Parts of one step. A shape keeps them, and there is no new body.
  Velt::ErrorStatus removeParts(const VxArray<VxDbFullSubentPath>& paths, KelOwner<BODY>& body);
  bool isOneBodyWithLooks() const;   // an explicit one, and steps that only colour it

  // --- picking (dbImpShHistoryPicking.cpp). Markers are appended.

  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, int& count, VxDbFullSubentPath*& paths) const;
  // Of a step, or a part of one. Only primitives are drawn: of other steps what they left on the solid's body.
  Velt::ErrorStatus getGsMarkers(const VxDbFullSubentPath& path, const BODY* ofSolid, VxArray<Int64>& markers) const;
  Velt::ErrorStatus getGsMarkersOnSolid(Int64 place, const BODY* ofSolid, VxArray<Int64>& markers) const;

  // --- grips (dbImpShHistoryGrips.cpp), by the place of their step. The history keeps their records until it is told that
  // the grips are gone.

  Velt::ErrorStatus offerGrips(Int64 place, VxArray<VxDbGripData*>& grips, double gripLength,
                               const VxGeVector3d& viewDir, bool withDimensions);
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                   KelOwner<BODY>& body);
  Velt::ErrorStatus reshape(const StepChanges& changes, KelOwner<BODY>& body);
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) const;
  void gripStatus(VxDb::GripStat status, Int64 place);

  VxDbEvalNodeId replacedNode() const { return m_replaced; }
  VxDbEvalNodeId replacingNode() const { return m_replacing; }

  // --- what the database calls

  VxDbObject* clone() override;
  Velt::ErrorStatus subErase(bool erasing) override;
  void viewportDraw(VxGiViewportDraw* draw) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus ensureGraph();
  Velt::ErrorStatus evaluate(const NodeIds& ids, bool checkEvaluable, VxDbShEvaluateCallback* callback,
                             bool isOnlySeen = false) const;
  Velt::ErrorStatus takeResult(KelOwner<BODY>& body) const;
  KelOwner<BODY> recoveryBody() const;
  void takeCurrentLook(VxDbShHistoryNode& node) const;
  // The graph owns the node from now on, which is open as long as the answer lives. One that cannot join is still the
  // caller's. A node connects itself, and opens the graph for that.
  template<class Step>
  OpenedPart<Step> addNode(std::unique_ptr<Step>& node, VxDbEvalNodeId& id)
  {
    return OpenedPart<Step>([&](Step*& added) {
      const Graph graph(*this, VxDb::kForWrite);
      const Velt::ErrorStatus status = graph ? graph->addNode(node.get(), id) : graph.status();
      if (!status)
        added = node.release();
      return status;
    });
  }
  Velt::ErrorStatus removeSteps(const NodeIds& ids);
  Velt::ErrorStatus setOnlyNode(std::unique_ptr<VxDbShHistoryNode> node);
  NodeIds stepsLike(const std::function<bool(const VxDbShHistoryNode&)>& looksLikeSolid) const;
  // Between the decorated step and those that use it.
  Velt::ErrorStatus insertDisplay(std::unique_ptr<VxDbShHistoryNode> node, VxDbEvalNodeId decorated);
  // The steps that give this part alone a look of the same kind.
  NodeIds displayNodesOf(const BODY* own, const ENTITY* part, const VxDbImpShSubentDisplay& look) const;
  ShOperand lastStep(const BODY* ofSolid);
  // The new node becomes the last step. After a failure it is gone with its names, and nothing has changed.
  Velt::ErrorStatus addOperation(std::unique_ptr<VxDbShHistoryNode> node, const BODY* own, KelOwner<BODY>& body,
                                 VxDbObjectId& id);
  // Each once; places where there is none are passed over.
  NodeIds nodeIdsFromPrimitiveIndices(const VxArray<Int64>& places) const;
  // It takes over look and step id. A node that something else than one step uses, or that uses others, stays.
  Velt::ErrorStatus convertNodeToBrep(VxDbEvalNodeId id, KelOwner<BODY> body);
  using PartsChange = std::function<Velt::ErrorStatus(const VxArray<ENTITY*>& parts)>;
  Velt::ErrorStatus changeParts(const VxArray<VxDbFullSubentPath>& paths, const PartsChange& change,
                                KelOwner<BODY>& body);

  VxDbOwnedObjectHolder m_graph;
  VxDbEvalNodeId m_sink = 0;
  bool m_shows = false;
  bool m_records = false;
  VxDbEvalNodeId m_replaced = ~0u;
  VxDbEvalNodeId m_replacing = ~0u;
  GripRecords m_grips;
};
