/*
 * Connects the battle code to the rest of the game as soon as the module is loaded. Server replies
 * go to `CampaginLogic`, which uses `battleScreen` to reach the display, while the battle scene
 * and its panels are entered in the lists of the UI framework. Two battle types also register how
 * to find and start the battle that follows a victory.
 */
import { BattleType } from '../core/BattleType';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { SceneType } from '../core/SceneType';
import { addPanels } from '../ui/framework/addPanels';
import { GuideMissionLogic } from '../tasks/GuideMissionLogic';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { WorldMapData } from '../worldmap/WorldMapData';
import { battleScreen } from './battleScreen';
import { CampaginLogic } from './CampaginLogic';
import { offerNextBattle } from './nextBattles';
import type { BattleData } from './sim/BattleData';
import { BattleDataStatsPanelData } from './view/BattleDataStatsPanelData';
import { BattleEffectPlay } from './view/BattleEffectPlay';
import { BattleHeroShowData } from './view/BattleHeroShowData';
import { BattleLosePanelData } from './view/BattleLosePanelData';
import { BattleScene } from './view/BattleScene';
import { BattleWinPanelData } from './view/BattleWinPanelData';

const classes = provide({ BattleEffectPlay, CampaginLogic });

CampaginLogic.init(battleScreen);

addHandlers({
  ProtoCampaign_CampaignBatValidReq: CampaginLogic.recvBattleInfo,
  ProtoCampaign_CampaignViewCommendReq: CampaginLogic.recvBattleInfo,
  ProtoCampaign_CampaignInstBattleReq: CampaginLogic.recvInstBattle,
  ProtoCampaign_CampaignViewReportReq: CampaginLogic.recvViewReport,
  ProtoCampaign_CampaignBattleResultReq: CampaginLogic.recvBattleResult,
  // The arrow function passes on the reply alone, so `recvBattleRewards` never sees further
  // arguments of the handler call.
  ProtoCampaign_CampaignBattleCallBackReq: (reply) => CampaginLogic.recvBattleRewards(reply),
});
addHooks({ CampaginLogic });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_LINEUP, GuideMissionLogic.recvBattleInfo);

QF_SceneManage.initSceneObject.push({
  ID: SceneType.BATTLE,
  _class: BattleScene,
  name: 'BattleScene',
  resName: ['Common', 'Battle', 'BattleStage', 'SceneSwitch', 'UIAni'],
});

const { POPUPLAYER } = PanelManageLayer;
/**
 * The panel classes come from a dynamic import and are named by text, so each `_class` has to
 * match an export of `panels.ts`. The data classes are imported normally, and each call of
 * `record` creates a new object.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.BATTLE_WIN,
    _class: 'BattleWinPanel',
    resName: ['Battle'],
    parentID: POPUPLAYER,
    record: () => new BattleWinPanelData(),
  },
  {
    name: PanelManageIdx.BATTLE_LOSE,
    _class: 'BattleLosePanel',
    resName: ['Battle'],
    parentID: POPUPLAYER,
    record: () => new BattleLosePanelData(),
  },
  {
    name: PanelManageIdx.BATTLE_DATA_STATS,
    _class: 'BattleDataStatsPanel',
    resName: ['Battle'],
    parentID: POPUPLAYER,
    record: () => new BattleDataStatsPanelData(),
  },
  {
    name: PanelManageIdx.BATTLE_HERO_SHOW,
    _class: 'BattleHeroShow',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new BattleHeroShowData(),
  },
);

/**
 * After a victory, offers the next battle of the same mode. `find` returns the id of that battle, or 0 if there is
 * none.
 */
function offerNextStage(type: BattleType, find: (instId: number) => number): void {
  offerNextBattle(type, {
    possible: (battle: BattleData) => {
      // The id is kept on the battle because `start` reads it from there without searching again.
      // So `possible` has to run first, with the same battle object. If `find` returns 0,
      // `nextParams` becomes 0 and the answer is false.
      battle.nextParams = find(battle.instId);
      return !!battle.nextParams;
    },
    start: (battle: BattleData) => CampaginLogic.reqBattleInfo(type, battle.nextParams as number),
  });
}
offerNextStage(BattleType.COMBAT_TYPE_ZX, (instId) => WorldMapData.getFbId(WorldMapData.getCityIdByInstanceID(instId)));
offerNextStage(BattleType.COMBAT_TYPE_YXZ, (instId) => WorldMapData.getNextHeroId(instId));

/**
 * Affects types only: declaration merging adds the classes and panels registered above to the
 * interfaces of `features`.
 */
declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
