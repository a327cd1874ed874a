/*
 * Connects the tower to the rest of the client as a side effect of being imported: it exports
 * nothing, and its calls run once, when the module loads. Server responses and battle results are
 * routed to `TowerLogic`, while the shop reads its progress from `TowerData`. The constants
 * `classes` and `panels` serve only to derive the types declared at the end.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addHandlers, addHooks, provide } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { shopProgress } from '../../shop/shopProgress';
import { addPanels } from '../../ui/framework/addPanels';
import { TowerBuffParam } from './TowerBuffParam';
import { TowerData } from './TowerData';
import { TowerLogic } from './TowerLogic';

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
const classes = provide({ TowerData });
/**
 * The arrow function delays the import of the panels' code until it is called.
 */
const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.TOWER_MAIN,
    _class: 'TowerMain',
    resName: ['Arena', 'Common', 'Head'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.HOME_TOWER,
  },
  {
    name: PanelManageIdx.TOWER_BUFF,
    _class: 'TowerBuff',
    resName: ['Arena', 'Common'],
    parentID: POPUPLAYER,
    // A function, so that each call creates a new parameter object instead of sharing one.
    record: () => new TowerBuffParam(),
  },
);

// Keys name the request, values handle its response. The methods are passed as bare references, so
// they must not count on `this`.
addHandlers({
  ProtoCampaign_CampaignTowerForeverInfoReq: TowerLogic.recvCampaignTowerForeverInfoResp,
  ProtoCampaign_CampaignTowerForeverActivityTimeReq: TowerLogic.recvCampaignTowerForeverActivityTimeResp,
  ProtoCampaign_CampaignSaveTowerForeverHeroReq: TowerLogic.recvCampaignSaveTowerForeverHeroResp,
  ProtoCampaign_CampaignTowerForeverRankReq: TowerLogic.recvCampaignTowerForeverRankResp,
  ProtoCampaign_CampaignBattleTowerForeverReq: TowerLogic.recvCampaignBattleTowerForeverResp,
  ProtoCampaign_CampaignTowerForeverInstanceReq: TowerLogic.recvCampaignTowerForeverInstanceResp,
  ProtoCampaign_CampaignTowerForeverWarReportReq: TowerLogic.recvReport,
});
addHooks({ TowerLogic });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_TOWER, TowerLogic.recvBattle);
// Read at each call, so the value is current. Layers count from 1 at the top, so a smaller number
// means more progress: layer 3 gives 3, but 0 becomes Infinity, or it would rank above layer 1.
shopProgress.set(GameDataConfig.SHOP_TYPE_TOWER, () => TowerData.inst.MaxLayer || Infinity);

/**
 * Merges the types of the entries above into the shared interfaces; this has no effect at run
 * time.
 */
declare module '../../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
