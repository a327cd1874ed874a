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
import { CharData } from '../player/CharData';
import { InstanceGWLRLogic } from '../pve/monsterHunt/InstanceGWLRLogic';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { RMap_LeftUI } from './hud/RMap_LeftUI';
import { RMap_QuickReturn } from './marches/RMap_QuickReturn';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { BOSS_KEY, FIRST_START_AREA } from './rules';
import { TiledResouMap } from './ground/TiledResouMap';
import { TREASURE_VARIANT } from './shownMap';
import { GodHeroRankings } from '../events/GodHeroRankings';

// The treasure map: players gather resources, hunt monsters and take plots there. This scene opens the map, requests
// what is on it and closes it again. The map itself is `TiledResouMap`.
//
// `SceneEnable` opens the map at the player's start area, or at the boss if he is fighting. `socketReconnect` requests
// what the client has missed while the connection was lost. `SceneDisable` leaves the map.

const TIPS_BELOW_LEVEL_SETTING = 801048;
/** Map pixels from the start area to the centre of the view when the map opens. */
const FIRST_VIEW_BELOW_CASTLE = 160;
const TIPS_SHOWN_KEY = 'RMapShowPlayInfoTime';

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

  /** Opens the map at the player's start area, or at the boss, and requests what is on the map. */
  override SceneEnable(): void {
    super.SceneEnable();
    ResouMapData.EnteredTheMap = true;
    // The interface of the map lists the monsters that the player has tracked down.
    const monsterHunt = InstanceGWLRLogic.inst;
    const isHuntKnown = Object.keys(monsterHunt.monsterHunter).length > 0;
    if (!isHuntKnown) monsterHunt.monsterHunterReq();
    ResouMapLogic.sendEventLog();
    ResouMapLogic.sendQueryCollectionInfo();
    // The map may have changed since the last visit, so all blocks of cells are requested again. The old elements stay
    // visible until the replies arrive.
    ResouMapLogic.ResouRegion.delete(TREASURE_VARIANT);
    const map = (this.m_TiledResourceMap = new TiledResouMap());
    this.addChild(map);
    map.onDisplay();
    // The map itself requests the elements in view.
    ResouMapLogic.sendGetTreasureOccupySpaceInfo();
    ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
    ResouMapLogic.sendGetAllMarchRouteInfo();
    ResouMapLogic.sendGetStartAreaInfo();
    ResouMapLogic.sendTreasureGetPlayerOccupySpaceInfo();
    this.requestGodHeroRank();

    // Adds the interface, and an arrow that points to the player's start area while this area is out of view.
    this.addChild(new RMap_QuickReturn(map));
    openPanel(PanelManageIdx.MAIN_INTERFACE);
    openPanel(PanelManageIdx.RMAP_MARCHING_PANEL);
    const isInterfaceShown = true;
    RMap_LeftUI.inst?.slide.MainUIChange(TREASURE_VARIANT, isInterfaceShown);
    const { PublicAreaID: ownStartArea } = ResouMapData;
    RMap_QuickReturn.GuidelinesBirthID = ownStartArea;

    // Before the server has reported the player's start area, the map shows the first one. If the player has asked for
    // another place, `followJump` of the map moves the view there afterwards.
    TiledResouMap.MapJumpToArea(ownStartArea || FIRST_START_AREA);
    // Teams usually wait below their castle, where the menu would cover them if the castle were in the centre.
    map.MapMove(0, FIRST_VIEW_BELOW_CASTLE);
    this.requestBoss();
    const isBossFighting = isBossOnThisMap() && WorldBossData.inst.worldBossStatuInfo.state === BossState.FIGHTS;
    if (isBossFighting && !SysGameConfig.GUIDE_ONGOING) map.MapMarchingJump(BOSS_KEY);

    this.ShowPlayTips();
    GameEventManager.on(GameEventType.GUIDE_OVER, this, this.ShowPlayTips);
  }

  /**
   * Requests the whole ranking of the fights against the legendary heroes, because pushes contain only changes of the
   * ranking.
   */
  private requestGodHeroRank(): void {
    if (ResouMapData.isGodHeroOpen()) GodHeroRankings.sendUpdateGodHeroRank();
  }

  /**
   * If there is a boss on this map, requests his state and the damage ranking. From now on, the server also sends each
   * attack on him.
   */
  private requestBoss(): void {
    const isClosed = WorldBossData.inst.worldBossStatuInfo.state > BossState.OVER;
    if (!isBossOnThisMap() || isClosed) return;
    WorldBossLogic.sendWorldBossGetInto();
    WorldBossLogic.sendWorldBossInit();
    WorldBossLogic.sendWorldBossRankAward();
  }

  /** Shows beginners once a day how to play. A player who comes to follow a march sees these tips at his next visit. */
  ShowPlayTips(): void {
    const comesToFollowMarch = !!TiledResouMap.MarchingJumpUId;
    if (SysGameConfig.GUIDE_ONGOING || !ResouMapData.IsShowPlayInfo || comesToFollowMarch) return;
    ResouMapData.IsShowPlayInfo = false;
    const isBeginner = CharData.lv < numberSetting(TIPS_BELOW_LEVEL_SETTING);
    const today = TimeUtil.getDateTimeStr(CharData.time, TimeUtil.ymd);
    const wereShownToday = GameLocalStorage.getItem(TIPS_SHOWN_KEY) === today;
    if (!isBeginner || wereShownToday) return;
    GameLocalStorage.setItem(TIPS_SHOWN_KEY, today);
    openPanel(PanelManageIdx.RMAP_PLAY_TIPS);
  }

  /** Jumps to the treasure or summoned monster that a link names, as soon as the server has reported its place. */
  override jumpTo(parameters: ReadonlyMap<string, string>): void {
    const kindAndItem = parameters.get('ResourceJumpSpecialID');
    if (!kindAndItem) return;
    ResouMapLogic.SpecialResJumpID = kindAndItem;
    ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
  }

  /** Requests what the server has not sent while the connection was lost. `ResouMapLogic` requests the rest. */
  override socketReconnect(): void {
    this.requestBoss();
    ResouMapLogic.sendTreasureGetPlayerOccupySpaceInfo();
    this.requestGodHeroRank();
  }

  override SceneDisableNotice(): void {
    super.SceneDisableNotice();
    ResouMapData.ShowMainUI(true);
  }

  /** Leaves the map. */
  override SceneDisable(): void {
    super.SceneDisable();
    // The interface slides off the screen while the player moves the map: bring it back.
    RMap_LeftUI.inst?.slide.MainUIChange(TREASURE_VARIANT, true);
    GameEventManager.offAllCaller(this);
    RMap_QuickReturn.shown?.dispose();
    ResouMapLogic.sendExitTreasure();
    // Without this reset, the next order after a return to the map would go to the team that was tapped before.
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

/** Whether the boss appears on the treasure map at present, not on the world map. */
const isBossOnThisMap = (): boolean => WorldBossData.inst.worldBossOpenId === WorldBossData.RMAPBoss;
