import { type Team, type Phantom, heroesIn, sendNewTeam, freeStartCells } from './kingWarTeams';
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { DynastyLogic } from '../../court/DynastyLogic';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { BuffLogic } from '../../player/BuffLogic';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { FourServerWarLogic } from '../../pvp/season/FourServerWarLogic';
import { sendNoticeType } from '../../social/notices';
import { SceneBasis } from '../../ui/framework/SceneBasis';
import { cellOfText } from '../grid';
import { HegemonyMap } from './HegemonyMap';
import { RMap_LeftUI } from '../hud/RMap_LeftUI';
import { enterWar } from './enterWar';
import { Phase, phaseEnds } from './phase';
import { colourSides } from './sideColours';
import { RMap_QuickReturn } from '../marches/RMap_QuickReturn';
import { REQUEST_CODES, sendForFamily } from '../requests';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { GRAIL_ROW } from '../rules';

// The king war has maps of its own, on which the sides fight for points: legions or, in wars between servers, servers.
// This scene opens the map and the panels of the war, and requests all its data.
//
// `SceneEnable` opens everything. On his first visit the player reads the rules, and then chooses his teams
// (`createTeam`). `createTeamCallback` places them on the map. When the server has reported the start areas,
// `AreaUpData` moves the view to that of his side. `SceneDisable` leaves the war.

const { API } = Proto;
const FIRST_KING_WAR_AREA = 1001;
const BATTLE_NOTICE_TYPE = 4;
const MAX_TEAMS = 2;
const NO_ROOM_TEXT = 606001;
const FOUR_SERVERS_VARIANT = 3;
/** Selects the interface of the king war. All maps of the king war have the same interface. */
const KING_WAR_INTERFACE = 1;

/** The scene of the king war. */
export class HegemonyScene extends SceneBasis {
  private static _inst: HegemonyScene | null = null;
  static readonly HEGEMONY_SCENE_SHOW_KINGWARTIP = 'kingWarTip';

  /** Whether the view jumps to the start area of the player's side when the server reports the start areas. */
  isAreaUp = true;
  isGetAllMarchInfo = false;
  isCreateMarch = false;
  gameStage = false;
  /** Number of teams that the player has chosen last. If the server reports fewer teams, he can choose again. */
  private expectedTeams = 0;
  override isShowLowPerformanceTips = true;
  private m_HegemonyMap: HegemonyMap | null = null;

  constructor() {
    super();
    HegemonyScene._inst = this;
  }

  static readonly enter = enterWar;

  static get inst(): HegemonyScene {
    return (HegemonyScene._inst ??= new HegemonyScene());
  }

  /** The scene while its map is open, otherwise null. Unlike `inst`, never creates a scene. */
  static get shown(): HegemonyScene | null {
    return HegemonyScene._inst?.m_HegemonyMap ? HegemonyScene._inst : null;
  }

  /**
   * Variant of the king war map on which the player fights now. In a war of legions, each group of legions has its own
   * variant, from 1.
   */
  static variant(): number {
    if (isFourServerWarRunning()) return FOUR_SERVERS_VARIANT;
    const isSeason = CrossServerLogic.inst.isCrossService();
    if (isSeason) return 1;
    // The group is -1 if the player's legion does not fight: he then watches the first map.
    const group = DynastyLogic.inst.m_data?.getGroupIdx() ?? 0;
    return Math.max(1, group + 1);
  }

  setMapType(variant: number): void {
    this.m_HegemonyMap?.setMapType(variant);
  }

  /** Opens the map and the panels of the king war, and requests all data of the war. */
  override SceneEnable(): void {
    super.SceneEnable();
    ResouMapData.EnteredTheMap = true;
    this.deleteOldMaps();
    const variant = HegemonyScene.variant();
    const map = (this.m_HegemonyMap = new HegemonyMap(variant));
    this.addChild(map);
    map.onDisplay();

    // Unknown until the server has reported when the war opens.
    ResouMapData.HegemonyShowTime = 0;
    ResouMapLogic.enterKingWar({ withTeams: true });
    ResouMapLogic.sendQueryCollectionInfo();
    this.requestWarState();
    this.addChild(new RMap_QuickReturn(map));
    this.openPanels();

    // `AreaUpData` moves the view to the player's start area as soon as the server has reported it.
    this.goTo(FIRST_KING_WAR_AREA);
    GameEventManager.onMsg(API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq, this, this.AreaUpData);
    GameEventManager.onMsg(API.ProtoFactionKing_FactionKingGetMarchInfoReq, this, this.GetAllMarchInfo);

    this.showRulesOrTeams(variant);
    this.bringBackInterface();
    stage.on('blur', this, this.StageBLUR);
    stage.on('focus', this, this.StageFOCUS);
  }

  /** Deletes the data of all king war maps, because another war may have been fought there since the last visit. */
  private deleteOldMaps(): void {
    const { MapResPos, AreaInfo, BirthStatus } = ResouMapData;
    for (const variant of [1, 2, 3, 4])
      for (const store of [MapResPos, AreaInfo, BirthStatus, ResouMapLogic.ResouRegion]) store.delete(variant);
  }

  /** Shows the interface again, because it slides off the screen while the map moves. */
  private bringBackInterface(): void {
    RMap_LeftUI.inst?.slide.MainUIChange(KING_WAR_INTERFACE, true);
  }

  /** Opens the panels of the king war and those that all field maps have. */
  private openPanels(): void {
    const { HMAP_KINGwAR_TIME, HMAP_UPUI, HMAP_MISSION, HMAP_BATTLE_MAIL, MAIN_INTERFACE, RMAP_MARCHING_PANEL } =
      PanelManageIdx;
    for (const panel of [
      HMAP_KINGwAR_TIME,
      HMAP_BATTLE_MAIL,
      MAIN_INTERFACE,
      // `HMAP_MISSION` lies on the bar of `MAIN_INTERFACE`.
      HMAP_MISSION,
      RMAP_MARCHING_PANEL,
      // `HMAP_UPUI` is opened last, because its notices fly over the other panels.
      HMAP_UPUI,
    ] as const)
      openPanel(panel);
  }

  /**
   * Requests the buffs, the battle notices and the cells around the grail, because the opening of the grail is
   * announced even while it is out of view. `saveBattleMail` keeps the notices until the panel that shows them has
   * loaded.
   */
  private requestWarState(): void {
    GameEventManager.onMsg(API.ProtoChat_ChatGetChatPushNoticeInfoReq, this, ResouMapData.saveBattleMail);
    BuffLogic.sendGetPlayerBuffs(FunctionManageIdx.DYNASTY_HEGMONY);
    sendNoticeType(BATTLE_NOTICE_TYPE);
    const grail = TemplateReader.getTemplateById(TemplateReader.HLMAPFACTIONKINGELEMENT, GRAIL_ROW);
    if (!grail) return;
    const { x, y } = cellOfText(grail.data);
    ResouMapLogic.sendGetQingHuangTreasureInfo({ x: x - 1, y: y - 1, width: 2, height: 2 });
  }

  /**
   * Requests the player's teams, because the server may not have received all of them before the connection was lost.
   * The known teams stay in their list until the reply arrives.
   */
  override socketReconnect(): void {
    this.requestWarState();
    GameEventManager.onMsg(API.ProtoFactionKing_FactionKingGetMarchInfoReq, this, this.GetAllMarchInfo);
    sendForFamily(REQUEST_CODES.teams);
  }

  /** Moves the view to a start area. The arrow for returning there (`RMap_QuickReturn`) points to this area from now. */
  private goTo(area: number): void {
    HegemonyMap.MapJumpToArea(area);
    RMap_QuickReturn.GuidelinesBirthID = area;
  }

  /** On the first visit to a map, the player reads the rules before choosing his teams. */
  private showRulesOrTeams(variant: number): void {
    const rulesShownKey = `${HegemonyScene.HEGEMONY_SCENE_SHOW_KINGWARTIP}:${variant}`;
    if (GameLocalStorage.getItem(rulesShownKey)) {
      this.createTeam();
      return;
    }
    GameLocalStorage.setItem(rulesShownKey, 'true');
    // The window with the rules calls `createTeam` when it closes. `isDelaClos`: it cannot be closed at once.
    openPanel(PanelManageIdx.HMAP_KINGWARTIP, { isDelaClos: true });
  }

  StageBLUR(): void {
    this.gameStage = true;
  }

  /**
   * Requests the explored fog again when the player returns to the game window. The map may have stood still meanwhile,
   * without exploring the fog around moving marches.
   */
  StageFOCUS(): void {
    if (this.gameStage) ResouMapLogic.sendGetFactionKingAreaFogInfo();
    this.gameStage = false;
  }

  /**
   * Called when the server has reported the start areas of all sides: moves the view to that of the player's side, and
   * shows the flags and colours of all sides. If the player has come by a link to a cell, nothing changes.
   */
  private AreaUpData({
    pointOfDepartureInfo: startAreas,
  }: Pick<Reply<'ProtoFactionKing_FactionKingGetStartAreaInfoReq'>, 'pointOfDepartureInfo'>): void {
    const hasComeByLink = !this.isAreaUp;
    if (hasComeByLink) return;
    const ownArea = startAreas.find(({ factionUid }) => factionUid && factionUid === ResouMapData.MyFactionUid());
    if (ownArea) this.goToOnce(ownArea.areaId);
    colourSides();
    this.m_HegemonyMap?.MapResUpData();
    // The flags are on the small map too, and the colours in the list of the sides' points.
    const topPanel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.HMAP_UPUI, false);
    topPanel?.map.SetSMapLocation();
    topPanel?.UpScoreShow();
  }

  /** The server reports the start areas again after a reconnect. Then the view must not jump there a second time. */
  private goToOnce(areaId: number): void {
    const { GuidelinesBirthID: lastShownArea } = RMap_QuickReturn;
    if (areaId !== lastShownArea) this.goTo(areaId);
  }

  // Receiving and creating the player's teams

  /** Called when the server has reported the player's teams. If some are missing, he chooses them again. */
  private GetAllMarchInfo(): void {
    this.isGetAllMarchInfo = true;
    GameEventManager.offMsg(API.ProtoFactionKing_FactionKingGetMarchInfoReq, this, this.GetAllMarchInfo);
    const areTeamsMissing = ResouMapData.HMapMarchInfo.length < this.expectedTeams;
    if (this.isCreateMarch || areTeamsMissing) this.createTeam();
  }

  /**
   * Lets the player choose his teams, unless all of them are on the map. If the start areas or the player's teams have
   * not been received yet, this function is called again when they arrive.
   */
  createTeam(): void {
    const hasAllTeams = ResouMapData.HMapMarchInfo.length >= MAX_TEAMS;
    if (!this.m_HegemonyMap || hasAllTeams) return;
    const isDataMissing = this.waitForMissingData();
    if (isDataMissing) return;
    // A player whose side has no start area can only watch: don't ask him to choose teams.
    if (!this.ownArea) return;
    openPanel(PanelManageIdx.COMMON_BATTLE_TEAM, {
      mapHero: {},
      BatleType: BattleType.COMBAT_TYPE_DYNASTY_PVE,
      // A player who closes the window without choosing teams leaves the king war.
      closeHandler: Callback.of(null, () => ManageBasis.SceneManage.ComeBackScene()),
    });
  }

  /**
   * If the start areas or the player's teams have not been received yet, returns true and makes their arrival call
   * `createTeam` again.
   */
  private waitForMissingData(): boolean {
    const startAreasReceived = API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq;
    const areAreasMissing = !ResouMapData.getBirthStatus().size;
    if (areAreasMissing) {
      GameEventManager.onMsg(startAreasReceived, this, this.createTeam);
      return true;
    }
    GameEventManager.offMsg(startAreasReceived, this, this.createTeam);
    const areTeamsMissing = !this.isGetAllMarchInfo;
    // The arrival of the teams calls `createTeam` if `isCreateMarch` is set.
    this.isCreateMarch = areTeamsMissing;
    return areTeamsMissing;
  }

  /** The start area of the player's side, if it has one. */
  private get ownArea() {
    const ownFaction = ResouMapData.MyFactionUid();
    return [...ResouMapData.getBirthStatus().values()].find(
      ({ factionUid }) => factionUid && factionUid === ownFaction,
    );
  }

  /**
   * Called when the player has chosen his teams: places them on free cells of his start area. `phantoms`: the figures
   * that the teams show instead of their own. Returns whether the window for choosing teams can close.
   */
  createTeamCallback(teams: Record<number, Team>, phantoms: Record<number, Phantom | undefined>): boolean {
    const area = this.ownArea?.birthTM;
    if (!area) return false;
    const { length: teamsOnMap } = ResouMapData.HMapMarchInfo;
    const cells = freeStartCells(area.area, MAX_TEAMS - teamsOnMap);
    if (!cells.length) {
      prompt(NO_ROOM_TEXT);
      return false;
    }
    // Each team has its own cell. The cell of a team without heroes stays free.
    const newTeams = cells
      .map((cell, i) => ({ cell, heroes: heroesIn(teams[i]), phantom: phantoms[i], teamNumber: teamsOnMap + i }))
      .filter(({ heroes }) => heroes.length > 0);
    // `GetAllMarchInfo` compares this number with the teams that the server has created.
    this.expectedTeams = teamsOnMap + newTeams.length;
    for (const { cell, heroes, phantom, teamNumber } of newTeams) sendNewTeam(heroes, phantom, teamNumber, cell);
    ResouMapLogic.sendGetMarchInfo();
    return true;
  }

  // Leaving the scene

  override SceneDisableNotice(): void {
    super.SceneDisableNotice();
    ResouMapData.ShowMainUI(true);
  }

  /** Leaves the king war: closes its panels and its map. */
  override SceneDisable(): void {
    super.SceneDisable();
    ResouMapLogic.sendExitTreasure();
    GameEventManager.offAllCaller(this);
    stage.offAllCaller(this);
    const { HMAP_KINGwAR_TIME, HMAP_UPUI, HMAP_MISSION, HMAP_BATTLE_MAIL } = PanelManageIdx;
    for (const panel of [HMAP_KINGwAR_TIME, HMAP_UPUI, HMAP_MISSION, HMAP_BATTLE_MAIL])
      ManageBasis.PanelManage.hidePanel(panel);
    RMap_QuickReturn.shown?.dispose();
    this.m_HegemonyMap?.dispose();
    this.m_HegemonyMap = null;
    // The interface slides off the screen while the player moves the map.
    this.bringBackInterface();
  }

  override onDestroy(): void {
    super.onDestroy();
    stage.offAllCaller(this);
    if (HegemonyScene._inst === this) HegemonyScene._inst = null;
  }
}

/** Whether four servers fight against each other now, on their own map. */
function isFourServerWarRunning(): boolean {
  const { inst: war } = FourServerWarLogic;
  const now = CharData.time;
  return war.isOpen() && now >= war.getStarTime() && now <= war.getStarTime() + phaseEnds()[Phase.CLOSES];
}
