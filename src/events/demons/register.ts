/*
 * Connects the demon army to the rest of the program as a side effect of being loaded: it
 * registers the handlers of four messages, the hooks and two panels.
 */
import { addHandlers, addHooks } from '../../core/features';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import { EveDemonArmyData } from '../EveDemonArmyData';
import { EveDemonArmyLogic } from '../EveDemonArmyLogic';

addHandlers({
  ProtoWorldBoss_DemonArmyTrialInfoReq: EveDemonArmyLogic.recvDemonArmyTrialInfo,
  ProtoWorldBoss_DemonArmyTrialRankReq: EveDemonArmyLogic.recvDemonArmyTrialRank,
  ProtoWorldBoss_DemonArmyTrialRewardReq: EveDemonArmyLogic.recvDemonArmyTrialReward,
  ProtoWorldBoss_DemonArmyTrialBattleReq: EveDemonArmyLogic.recvDemonArmyTrialBattle,
});
// The data is wrapped in a function, so `inst` is read when the hook is called and not while this
// module loads.
addHooks({ EveDemonArmyLogic, EveDemonArmyData: () => EveDemonArmyData.inst });

const { PANELLAYER } = PanelManageLayer;

/**
 * The dynamic import defers loading the panels' code until the callback runs. Each `_class` must
 * match a name exported by `./panels`.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.DEMON_ARMY,
    _class: 'DemonArmy',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.EVE_DEMONARMY,
  },
  {
    name: PanelManageIdx.DEMON_ARMY_DESCRIPTIONWINDOW,
    _class: 'DemonArmyDescription',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
);

/**
 * Adds the types of these panels to the shared interface by declaration merging, with no effect at
 * run time.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
