import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import { BossState, WorldBossData } from '../events/WorldBossData';
import { WorldBossLogic } from '../events/WorldBossLogic';
import { GodHeroLogic } from '../events/GodHeroLogic';
import { CharData } from '../player/CharData';
import { InstanceGWLRLogic } from '../pve/monsterHunt/InstanceGWLRLogic';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { RMap_LeftUI } from './hud/RMap_LeftUI';
import { RMap_QuickReturn } from './RMap_QuickReturn';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { BOSS_KEY, FIRST_START_AREA } from './rules';
import { TiledResouMap } from './TiledResouMap';

const TIPS_BELOW_LEVEL = 801048;
const TIPS_SHOWN = 'RMapShowPlayInfoTime';

/** The scene of the treasure map. */
export class RMapScene extends SceneBasis {
  private static _inst: RMapScene | null = null;
  private m_TiledResourceMap: TiledResouMap | null = null;
  override isShowLowPerformanceTips = true;

  constructor() {
    super();
    RMapScene._inst = this;
  }

  static get inst(): RMapScene | null {
    return RMapScene._inst;
  }

  override SceneEnable(): void {
    super.SceneEnable();
    ResouMapData.EnteredTheMap = true;
    const hunters = InstanceGWLRLogic.inst;
    if (!Object.keys(hunters.monsterHunter).length) hunters.monsterHunterReq();
    ResouMapLogic.sendEventLog();
    ResouMapLogic.sendQueryCollectionInfo();
    // Others have changed it meanwhile. What is known is shown until the server has told.
    ResouMapLogic.ResouRegion.delete(0);
    const map = (this.m_TiledResourceMap = new TiledResouMap());
    this.addChild(map);
    map.onDisplay();
    ResouMapLogic.sendGetTreasureOccupySpaceInfo();
    ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
    ResouMapLogic.sendGetAllMarchRouteInfo();
    ResouMapLogic.sendGetStartAreaInfo();
    ResouMapLogic.sendTreasureGetPlayerOccupySpaceInfo();
    this.askLegends();
    this.addChild(new RMap_QuickReturn(map));
    openPanel(PanelManageIdx.MAIN_INTERFACE);
    openPanel(PanelManageIdx.RMAP_MARCHING_PANEL);
    RMap_LeftUI.inst?.MainUIChange(0, true);
    this.showStart();
    this.meetBoss(map);
    this.ShowPlayTips();
    GameEventManager.on(GameEventType.GUIDE_OVER, this, this.ShowPlayTips);
  }

  /** Whoever comes while the beast is there sees it first, unless he wants to go elsewhere. */
  private meetBoss(map: TiledResouMap): void {
    const { worldBossOpenId, worldBossStatuInfo } = WorldBossData.inst;
    if (worldBossOpenId !== WorldBossData.RMAPBoss) return;
    this.enterFight();
    if (worldBossStatuInfo.state === BossState.FIGHTS && !SysGameConfig.GUIDE_ONGOING) map.MapMarchingJump(BOSS_KEY);
  }

  private enterFight(): void {
    const { worldBossOpenId, worldBossStatuInfo } = WorldBossData.inst;
    if (worldBossOpenId !== WorldBossData.RMAPBoss || worldBossStatuInfo.state > BossState.OVER) return;
    WorldBossLogic.sendWorldBossGetInto();
    WorldBossLogic.sendWorldBossInit();
    WorldBossLogic.sendWorldBossRankAward();
  }

  override socketReconnect(): void {
    this.enterFight();
    ResouMapLogic.sendTreasureGetPlayerOccupySpaceInfo();
    this.askLegends();
  }

  /** Who has done most against them: news of it bring only what has changed. */
  private askLegends(): void {
    if (ResouMapData.isGodHeroOpen()) GodHeroLogic.sendUpdateGodHeroRank();
  }

  /** The player's start area; where it lies is known after the first answer. */
  private showStart(): void {
    const { PublicAreaID } = ResouMapData;
    RMap_QuickReturn.GuidelinesBirthID = PublicAreaID;
    TiledResouMap.MapJumpToArea(PublicAreaID || FIRST_START_AREA);
  }

  /** How to play, once a day for beginners; whoever comes for a march reads it on his next visit. */
  ShowPlayTips(): void {
    const today = TimeUtil.getDateTimeStr(CharData.time, TimeUtil.ymd);
    const isBeginner = CharData.lv < numberSetting(TIPS_BELOW_LEVEL);
    if (SysGameConfig.GUIDE_ONGOING || !ResouMapData.IsShowPlayInfo || TiledResouMap.MarchingJumpUId) return;
    ResouMapData.IsShowPlayInfo = false;
    if (!isBeginner || GameLocalStorage.getItem(TIPS_SHOWN) === today) return;
    GameLocalStorage.setItem(TIPS_SHOWN, today);
    openPanel(PanelManageIdx.RMAP_PLAY_TIPS);
  }

  /** Shows the treasure or the called monster that a link names, once the server has told where it is. */
  override jumpTo(parameters: ReadonlyMap<string, string>): void {
    const special = parameters.get('ResourceJumpSpecialID');
    if (!special) return;
    ResouMapLogic.SpecialResJumpID = special;
    ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
  }

  override SceneDisableNotice(): void {
    super.SceneDisableNotice();
    ResouMapData.ShowMainUI(true);
  }

  override SceneDisable(): void {
    super.SceneDisable();
    RMap_LeftUI.inst?.MainUIChange(0, true);
    GameEventManager.offAllCaller(this);
    RMap_QuickReturn.shown?.dispose();
    ResouMapLogic.sendExitTreasure();
    // Whoever comes back later no longer means the team that he had tapped.
    ResouMapLogic.TappedTeam = 0;
    this.m_TiledResourceMap?.dispose();
    this.m_TiledResourceMap = null;
    ResouMapData.IsCreateMatchingLoop = false;
  }

  override onDestroy(): void {
    super.onDestroy();
    RMapScene._inst = null;
  }
}
