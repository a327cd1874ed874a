import { BattleType } from '../core/BattleType';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { DynastyLogic } from '../court/DynastyLogic';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import { BuffLogic } from '../player/BuffLogic';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { ChatLogic } from '../social/ChatLogic';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { cellOfText } from './grid';
import { HegemonyMap } from './HegemonyMap';
import { RMap_LeftUI } from './hud/RMap_LeftUI';
import { enterWar } from './kingWar/enterWar';
import { Phase, phaseAt, phaseEnds } from './kingWar/phase';
import { roomOf, startCells } from './kingWar/startCells';
import { colourSides } from './kingWar/sideColours';
import { RMap_QuickReturn } from './RMap_QuickReturn';
import { REQUEST_CODES, sendForFamily } from './requests';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { GRAIL_ROW } from './rules';

const { API } = Proto;
const FIRST_KING_WAR_AREA = 1001;
const BATTLE_NOTICE_TYPE = 4;
const MAX_TEAMS = 2;
const FIRST_TEAM_NAME_TEXT = 912059;
const NO_ROOM_TEXT = 606001;
const FOUR_SERVERS_VARIANT = 3;
/** Number of cells that the castle in the middle of a start area covers. */
const CASTLE_CELLS = 9;

interface Team {
  heros: readonly (number | string)[];
}
type Phantoms = Record<number, { pHeroUID?: number | string; pArmyUID?: number | string } | undefined>;

/** The scene of the king war, in which legions fight for the throne. */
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
    const { inst: war } = FourServerWarLogic;
    const now = CharData.time;
    if (war.isOpen() && now >= war.getStarTime() && now <= war.getStarTime() + phaseEnds()[2])
      return FOUR_SERVERS_VARIANT;
    if (CrossServerLogic.inst.isCrossService()) return 1;
    return Math.max(1, (DynastyLogic.inst.m_data?.getGroupIdx() ?? 0) + 1);
  }

  setMapType(variant: number): void {
    this.m_HegemonyMap?.setMapType(variant);
  }

  override SceneEnable(): void {
    super.SceneEnable();
    ResouMapData.EnteredTheMap = true;
    // Another war may have been fought on these maps since the last visit, so delete the old data.
    const { MapResPos, AreaInfo, BirthStatus } = ResouMapData;
    for (const oldVariant of [1, 2, 3, 4])
      for (const store of [MapResPos, AreaInfo, BirthStatus, ResouMapLogic.ResouRegion]) store.delete(oldVariant);
    const variant = HegemonyScene.variant();
    const map = (this.m_HegemonyMap = new HegemonyMap(variant));
    this.addChild(map);
    map.onDisplay();
    ResouMapData.HegemonyShowTime = 0;
    ResouMapLogic.enterKingWar(true);
    ResouMapLogic.sendQueryCollectionInfo();
    this.requestWarState();
    this.addChild(new RMap_QuickReturn(map));
    const { HMAP_KINGwAR_TIME, HMAP_UPUI, HMAP_MISSION, HMAP_BATTLE_MAIL, MAIN_INTERFACE, RMAP_MARCHING_PANEL } =
      PanelManageIdx;
    for (const panel of [
      HMAP_KINGwAR_TIME,
      HMAP_MISSION,
      HMAP_BATTLE_MAIL,
      MAIN_INTERFACE,
      RMAP_MARCHING_PANEL,
      // `HMAP_UPUI` is opened last, because its notices fly over the other panels.
      HMAP_UPUI,
    ] as const)
      openPanel(panel);
    this.goTo(FIRST_KING_WAR_AREA);
    GameEventManager.onMsg(API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq, this, this.AreaUpData);
    GameEventManager.onMsg(API.ProtoFactionKing_FactionKingGetMarchInfoReq, this, this.GetAllMarchInfo);
    this.showRulesOrTeams(variant);
    RMap_LeftUI.inst?.MainUIChange(1, true);
    stage.on('blur', this, this.StageBLUR);
    stage.on('focus', this, this.StageFOCUS);
  }

  /**
   * Requests the buffs, the battle notices and the cells around the grail, because the opening of the grail is
   * announced even while it is out of view. `saveBattleMail` keeps the notices until the panel that shows them has
   * loaded.
   */
  private requestWarState(): void {
    GameEventManager.onMsg(API.ProtoChat_ChatGetChatPushNoticeInfoReq, this, ResouMapData.saveBattleMail);
    BuffLogic.sendGetPlayerBuffs(FunctionManageIdx.DYNASTY_HEGMONY);
    ChatLogic.sendNoticeType(BATTLE_NOTICE_TYPE);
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

  private goTo(area: number): void {
    HegemonyMap.MapJumpToArea(area);
    RMap_QuickReturn.GuidelinesBirthID = area;
  }

  /** On the first visit the player reads the rules before choosing his teams. */
  private showRulesOrTeams(variant: number): void {
    const key = `${HegemonyScene.HEGEMONY_SCENE_SHOW_KINGWARTIP}:${variant}`;
    if (GameLocalStorage.getItem(key)) {
      this.createTeam();
      return;
    }
    GameLocalStorage.setItem(key, 'true');
    openPanel(PanelManageIdx.HMAP_KINGWARTIP, { isDelaClos: true });
  }

  StageBLUR(): void {
    this.gameStage = true;
  }

  StageFOCUS(): void {
    if (this.gameStage) ResouMapLogic.sendGetFactionKingAreaFogInfo();
    this.gameStage = false;
  }

  private AreaUpData({
    pointOfDepartureInfo,
  }: Pick<Reply<'ProtoFactionKing_FactionKingGetStartAreaInfoReq'>, 'pointOfDepartureInfo'>): void {
    if (!this.isAreaUp) return;
    const ownStart = pointOfDepartureInfo.find(
      ({ factionUid }) => factionUid && factionUid === ResouMapData.MyFactionUid(),
    );
    // After a reconnect the server reports the start areas again. The view must not jump to the same area a second
    // time.
    if (ownStart && ownStart.areaId !== RMap_QuickReturn.GuidelinesBirthID) this.goTo(ownStart.areaId);
    colourSides();
    this.m_HegemonyMap?.MapResUpData();
    const top = ManageBasis.PanelManage.getPanelById(PanelManageIdx.HMAP_UPUI, false);
    top?.SetSMapLocation();
    top?.UpScoreShow();
  }

  // Receiving and creating the player's teams

  private GetAllMarchInfo(): void {
    this.isGetAllMarchInfo = true;
    GameEventManager.offMsg(API.ProtoFactionKing_FactionKingGetMarchInfoReq, this, this.GetAllMarchInfo);
    if (this.isCreateMarch || ResouMapData.HMapMarchInfo.length < this.expectedTeams) this.createTeam();
  }

  createTeam(): void {
    const AREAS = API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq;
    if (!this.m_HegemonyMap || ResouMapData.HMapMarchInfo.length >= MAX_TEAMS) return;
    if (!ResouMapData.getBirthStatus().size) {
      GameEventManager.onMsg(AREAS, this, this.createTeam);
      return;
    }
    GameEventManager.offMsg(AREAS, this, this.createTeam);
    if (!this.isGetAllMarchInfo) {
      this.isCreateMarch = true;
      return;
    }
    this.isCreateMarch = false;
    // A player whose side has no start area can only watch: don't ask him to choose teams.
    if (!this.ownArea) return;
    openPanel(PanelManageIdx.COMMON_BATTLE_TEAM, {
      mapHero: {},
      BatleType: BattleType.COMBAT_TYPE_DYNASTY_PVE,
      closeHandler: Callback.of(null, () => ManageBasis.SceneManage.ComeBackScene()),
    });
  }

  private get ownArea() {
    const ownFaction = ResouMapData.MyFactionUid();
    return [...ResouMapData.getBirthStatus().values()].find(
      ({ factionUid }) => factionUid && factionUid === ownFaction,
    );
  }

  /** Places the chosen teams on the map. Returns whether the window for choosing them can close. */
  createTeamCallback(teams: Record<number, Team>, phantoms: Phantoms): boolean {
    const area = this.ownArea;
    if (!area?.birthTM) return false;
    const land = {
      columns: ResouMapData.MapSizewidth,
      rows: ResouMapData.MapSizeheight,
      isTaken: (x: number, y: number) =>
        ResouMapData.getNoMoveNodeByXY(x, y) ||
        !!ResouMapData.getMarchingStation2(x, y) ||
        !!ResouMapData.getMapResDataToXY(x, y),
    };
    const room = roomOf(area.birthTM.area, land);
    const { length: placed } = ResouMapData.HMapMarchInfo;
    const missing = MAX_TEAMS - placed;
    const size = (room.right - room.left) * (room.bottom - room.top) - CASTLE_CELLS;
    const others = ResouMapData.getMarchingArrByFactionId(ResouMapData.MyFactionUid()).length;
    const isFull = phaseAt(CharData.time).phase === Phase.PREPARES && size < others + missing;
    const cells = isFull ? [] : startCells(room, land, missing);
    if (!cells.length) {
      prompt(NO_ROOM_TEXT);
      return false;
    }
    this.expectedTeams = placed;
    cells.forEach(({ x, y }, i) => {
      const heroes = (teams[i]?.heros ?? []).filter((uid) => Number(uid) > 0);
      if (!heroes.length) return;
      this.expectedTeams++;
      const { pHeroUID, pArmyUID } = phantoms[i] ?? {};
      const name = TemplateReader.getLanguageById((FIRST_TEAM_NAME_TEXT + placed + i) as TextId);
      ResouMapLogic.sendCreateCollectOrHunt(name, `${heroes.join(',')},0`, `${pHeroUID || -1},${pArmyUID || -1}`, x, y);
    });
    ResouMapLogic.sendGetMarchInfo();
    return true;
  }

  // Leaving the scene

  override SceneDisableNotice(): void {
    super.SceneDisableNotice();
    ResouMapData.ShowMainUI(true);
  }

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
    RMap_LeftUI.inst?.MainUIChange(1, true);
  }

  override onDestroy(): void {
    super.onDestroy();
    stage.offAllCaller(this);
    if (HegemonyScene._inst === this) HegemonyScene._inst = null;
  }
}
