/*
 * Connects the season contest to the rest of the program when it is imported: it provides classes
 * by name, assigns handlers to server messages, adds hooks and declares the windows. It exports
 * nothing; other code reaches these entries through the core registries, whose types are extended
 * at the end.
 */
import { ComPublicData } from '../core/ComPublicData';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { CrossRankLogic } from '../events/CrossRankLogic';
import { ActivityCrossPreheatLogic } from '../events/ActivityCrossPreheatLogic';
import { addPanels } from '../ui/framework/addPanels';
import { CrossServerLogic } from './season/CrossServerLogic';
import { CrossSettlementLogic } from './season/CrossSettlementLogic';
import { CrossCartoonData } from './season/CrossCartoonData';
import { FourServerWarLogic } from './season/FourServerWarLogic';
import { FourWarWgbyLogic } from './season/FourWarWgbyLogic';
import { getCurTimeDay } from './season/seasonDay';

/**
 * `CrossReport` is here a plain object with one function, not the window class that bears the same
 * name below.
 */
const classes = provide({
  CrossCartoonData,
  CrossReport: { getCurTimeDay },
  CrossSettlementLogic,
  FourWarWgbyLogic,
});

addHandlers({
  ProtoCrossRank_CrossServerResultReq: CrossSettlementLogic.recvCrossServerResult,
  ProtoCrossRank_CrossRankInfoReq: CrossRankLogic.recvRankInfo,
  ProtoFourWar_FourWarWgbyReq: FourWarWgbyLogic.wgbyResp,
  ProtoFourWar_FourWarPreInfoReq: ActivityCrossPreheatLogic.recvPreInfoGetResp,
  ProtoFourWar_FourWarHistoryInfoReq: ActivityCrossPreheatLogic.recvHistoryGetResp,
  ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq: FourServerWarLogic.recvGetFactionsInfoReq,
});
addHooks({
  ActivityCrossPreheatLogic,
  // An arrow function delays reading `inst`, so building this table does not create the instance.
  CrossServerLogic: () => CrossServerLogic.inst,
  CrossSettlementLogic: () => CrossSettlementLogic.inst,
  FourServerWarLogic: () => FourServerWarLogic.inst,
  FourWarWgbyLogic,
});

const common = { resName: ['ActivityCross', 'Common'], parentID: PanelManageLayer.PANELLAYER };
/**
 * The windows' code sits behind a dynamic import, so `_class` names each class by a string instead
 * of referring to it.
 */
const panels = addPanels(
  () => import('./season/seasonPanels'),
  { name: P.ACTIVITY_CROSS_SUPREMACY, _class: 'CrossSupremacy', ...common },
  { name: P.COMMON_CROSS_CARTOON, _class: 'CrossCartoon', ...common, record: () => new ComPublicData() },
  { name: P.COMMON_CROSS_REPORT, _class: 'CrossReport', ...common },
  {
    name: P.COMMON_CROSS_REPORT_POINTSDETAILS,
    _class: 'CrossReportPointsDetails',
    ...common,
    // A function, so that each call makes a new record.
    record: () => new ComPublicData(),
  },
  { name: P.COMMON_CROSS_SETTLEMENT, _class: 'CrossSettlement', ...common },
);

/**
 * Derives the types from the tables above, so a new entry there is typed without a change here.
 */
declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
