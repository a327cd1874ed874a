/*
 * Connects the counterattack with the rest of the client as soon as this module is imported: the
 * handler of its server message, its logic object and its two panels.
 */
import { addHandlers, addHooks } from '../../core/features';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import { NpcCounterattackLogic } from '../NpcCounterattackLogic';

addHandlers({ ProtoCityWar_CityWarGetActInfoReq: NpcCounterattackLogic.recvCityWarGetActInfoResp });
addHooks({ NpcCounterattackLogic: () => NpcCounterattackLogic.inst });

const { PANELLAYER } = PanelManageLayer;

/**
 * The dynamic import keeps the code of the windows out of this module. Each `_class` is the name
 * of an export of `panels.ts`.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.NPC_COUNTERATTACK,
    _class: 'NpcCounterattack',
    resName: ['Common', 'MonsterAtk'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.NPC_COUNTER_ATTACK,
  },
  {
    name: PanelManageIdx.NPCATK_RANK,
    _class: 'NpcAtkRank',
    resName: ['Common', 'AcEvent', 'CityWar'],
    parentID: PANELLAYER,
  },
);

/**
 * Merges the panels into `PanelTypes` for the type checker, with no effect at run time.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
