/*
 * Connects the contest to the rest of the program. Loading the module is enough, since it exports
 * nothing: its top-level calls map message names to methods of LimitTimeArenaLogic, give access to
 * the shared LimitTimeArenaData and describe four windows. The type declarations at the end extend
 * the core interfaces to match.
 */
import { addHandlers, addHooks, type TypesOf } from '../../core/features';
import { ComPublicData } from '../../core/ComPublicData';
import type { GameEventType } from '../../core/GameEventType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import type { FightPoints } from './limitArenaRecords';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

// Four names share recvTeam, so a change to that method affects all four messages.
addHandlers({
  ProtoActivity_ActArenaGetInfoReq: LimitTimeArenaLogic.recvLimitArenaInfo,
  ProtoActivity_ActArenaGetRankReq: LimitTimeArenaLogic.recvRank,
  ProtoActivity_ActArenaTeamUpReq: LimitTimeArenaLogic.recvTeam,
  ProtoActivity_ActArenaOnAtkUpReq: LimitTimeArenaLogic.recvTeam,
  ProtoActivity_ActArenaGiveUpTargetReq: LimitTimeArenaLogic.recvTeam,
  ProtoActivity_ActArenaMyGroupUpReq: LimitTimeArenaLogic.recvTeam,
  ProtoActivity_ActArenaTargetInfoReq: LimitTimeArenaLogic.recvGetTargetInfoInfo,
  ProtoActivity_ActArenaGetSelfAwardReq: LimitTimeArenaLogic.recvGetSelfAward,
  ProtoActivity_ActArenaMyPointUpReq: LimitTimeArenaLogic.recvGetMyPointUp,
  ProtoActivity_ActArenaTargetUpReq: LimitTimeArenaLogic.recvGetTargetOrGroupUp,
  ProtoActivity_ActArenaStateUpReq: LimitTimeArenaLogic.recvArenaStateUp,
});
// Passed as a function, so that registering does not itself read `inst`.
addHooks({ LimitTimeArenaData: () => LimitTimeArenaData.inst });

const resName = ['AcEvent', 'Resource', 'Common', 'Head'];
/**
 * Shared by the three smaller windows; `record` is a function, so each call yields a new object.
 */
const popup = { resName, parentID: PanelManageLayer.POPUPLAYER, record: () => new ComPublicData() };
/**
 * Each `_class` must equal an export name of limitArenaPanels, which is imported dynamically
 * rather than with this module.
 */
const panels = addPanels(
  () => import('./limitArenaPanels'),
  {
    name: P.LIMIT_TIME_ARENA_MAIN,
    _class: 'LimitTimeArenaMain',
    resName,
    parentID: PanelManageLayer.PANELLAYER,
    functionID: FunctionManageIdx.ACTIVITY,
  },
  { name: P.LIMIT_TIME_ARENA_DETAIL, _class: 'LimitTimeArenaDetail', ...popup },
  { name: P.LIMIT_TIME_ARENA_RANK, _class: 'LimitTimeArenaRank', ...popup },
  { name: P.LIMIT_TIME_ARENA_TEAM, _class: 'LimitTimeArenaTeam', ...popup },
);

declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
  interface EventData {
    /** Number of the starting point from which a team sets off to a berth (position to take and hold). */
    [GameEventType.ACT_LIMIT_ARENA_BERTH_SHOW]: [from: string];
    [GameEventType.ACT_LIMIT_ARENA_TARGE_SHOW]: [target: string];
    /**
     * One object carries the points of both sides and the holder's streak.
     */
    [GameEventType.ACT_LIMIT_ARENA_TARGE_POINTUP]: [points: FightPoints];
  }
}
