/*
 * Importing this module registers the ranking windows, and `KingMissionLogic` for its server reply
 * and its hooks. The window classes themselves are loaded through the dynamic import of
 * `./panels`.
 */
import { addHandlers, addHooks } from '../../core/features';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import { KingMissionLogic } from '../KingMissionLogic';

addHandlers({ ProtoMission_KingMissionComReq: KingMissionLogic.recvGetInfo });
addHooks({ KingMissionLogic });

const parentID = PanelManageLayer.PANELLAYER;
/**
 * `_class` must be the name of an export of `./panels`. `resName` covers the first parts of the UI
 * paths in use, such as 'MainInterface/win_rank' with rows of 'Common/prize_place'.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.EVENT_KING_MISSION_RANK,
    _class: 'EveKingMissionRank',
    resName: ['Common', 'AcEvent'],
    parentID,
    functionID: FunctionManageIdx.KING_MISSION,
  },
  { name: PanelManageIdx.GOD_HERO_RANK, _class: 'GodHeroRank', resName: ['Common'], parentID },
  { name: PanelManageIdx.RMAP_RANKING, _class: 'RMapRanking', resName: ['Common', 'MainInterface'], parentID },
);

declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
