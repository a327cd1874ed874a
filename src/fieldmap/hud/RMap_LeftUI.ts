import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { type BaseTreasureClass, KINGS_TREASURE, TreasureStage } from '../../court/BaseTreasureClass';
import { PalaceData } from '../../court/PalaceData';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { InstanceGWLRLogic, type Monster } from '../../pve/monsterHunt/InstanceGWLRLogic';
import { MASTER, SUMMONED } from '../../pve/monsterHunt/hunterRules';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { MailLogic } from '../../social/MailLogic';
import { Page } from '../../ui/framework/Page';
import { cellCentre, cellOfText, type Point, type Rect } from '../grid';
import type { ManResClass } from '../ManResClass';
import type { MarchingClass } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ElementType, GRAIL_ROW, MarchKind } from '../rules';
import {
  ADDITIONAL_FUNCTIONS,
  additionalRows,
  autoTipSeen,
  FIXED_FUNCTIONS,
  FunctionAdditionalID,
  type FunctionRow,
  timeText,
  wantsAutoTip,
} from './functions';
import { MapSlide } from './MapSlide';
import { RMap_BossUI } from './RMap_BossUI';
import { GodHeroRankings } from '../../events/GodHeroRankings';

// The left part of the interface of the field maps. It contains a list of map features, such as mail, search and small
// map, and lists of things that are on the map now: treasures, summoned monsters, the player's carts, or the grails of
// the king war.
//
// The whole interface slides off the screen while the player moves the map (`MainUIChange`). While he chooses plots to
// give up, only the plots and the buttons for this remain.

const { API } = Proto;
type MonsterRow = UiOf<'MainInterface/rmap_monster'>;
type EscortRow = UiOf<'MainInterface/MainInterface_RMapLeft.list_express_item'>;

const REFRESH_MS = 200;
const FOLDING_MS = 300;
/** Indexes into `FIXED_FUNCTIONS`. */
const MAIL = 0;
const SEARCH = 1;
const SMALL_MAP = 2;
const AUTO = 3;
const WAR_FUNCTIONS = [FIXED_FUNCTIONS[MAIL], FIXED_FUNCTIONS[SMALL_MAP]];
/** Pages of the controller `c_scene`. */
enum Mode {
  TREASURE_MAP,
  KING_WAR,
  GIVING_UP_PLOTS,
}

/** Pages of the controller `c_tab`, which folds the list of map features. */
enum Fold {
  OPEN,
  FOLDED,
}

/** Groups of the main interface that are hidden while the player gives up plots. */
const HIDDEN_GROUPS = [
  'gro_chat',
  'com_player_head',
  'gro_mission',
  'gro_rmap_up',
  'lst_mission',
  'lst_Condition',
  'gro_menu_down',
];
const HUNT_DURATION_SETTING = Setting.HUNT_LASTS;
const TREASURE_OPENS_IN_TEXT = 802083;
const ENDS_IN_TEXT = 802084;
const OPENS_IN_TEXT = 802049;
const LEAVES_IN_TEXT = Text.LEAVES_IN;
const KINGS_TREASURE_TEXT = 918010;
const BOSS_TREASURE_TEXT = 918009;
/** Kind of the summoned monsters in `SpecialMapResPos`. */
const SUMMONED_MONSTERS = 3;
const GRAIL_NOTICE_SETTING = Setting.GRAIL_NOTICE;
const GRAIL_NAME_TEXT = Text.HOLY_GRAIL;
const SHORT_LEVEL = 'Lv.';
/** Pages of the controller `c_style`, which shows the kind of target that a row leads to. */
enum Style {
  MONSTER,
  BOSS,
  GRAIL,
  TREASURE,
}

/** Pages of the controller `c_type`, in the list of escorts. */
enum EscortKind {
  CART,
  MONSTER,
}

const BEST_QUALITY = 6;
const UNLIMITED_WIDTH = 10000;

export interface NamedRect extends Rect {
  objName: string;
}

/** Monsters of the hunt that the player has summoned onto the map, the latest first. */
function summonedMonsters(): Monster[] {
  const { monsterHunter } = InstanceGWLRLogic.inst;
  return [0, 1, 2, MASTER]
    .flatMap((slot) => monsterHunter[slot] ?? [])
    .filter(({ status }) => status === SUMMONED)
    .sort((a, b) => b.summonMonsterTime - a.summonMonsterTime);
}

/**
 * Left part of the interface of the field maps: the list of map features (mail, search, small map and others), and
 * lists of monsters, treasures, escorts (carts with goods) and grails (which give points in the king war).
 */
export class RMap_LeftUI extends Page<'MainInterface/MainInterface_RMapLeft'> {
  static inst: RMap_LeftUI | null = null;

  FunctionAddTab: FunctionAdditionalID[] = [];
  isShowAutoTips = true;
  EscortArr: MarchingClass[] = [];
  CallMonsterArr: ManResClass[] = [];
  MonsterInfoArr: Monster[] = [];
  GrailMarchingInfoArr: MarchingClass[] = [];
  GrailResInfoArr: ManResClass[] = [];
  CurrTime = 0;
  isGodHeroOpen = false;
  readonly m_ButtArr = [this.view.getChild('btn_kingtip')];
  readonly m_BossUI = new RMap_BossUI(this.view.getChild('com_zcBoss'), () => this.UpDate());
  private fixedFeatures: readonly FunctionRow[] = FIXED_FUNCTIONS;
  private readonly slide = new MapSlide((variant, show, animated) => this.MainUIChange(variant, show, animated));
  private readonly functions = this.view.getChild('com_function');
  private readonly monsters = this.view.getChild('com_zcBoss').getChild('lst_monster');
  private readonly grails = this.view.getChild('lst_shengbei');
  private readonly escorts = this.view.getChild('list_express');

  constructor() {
    super('MainInterface/MainInterface_RMapLeft');
    RMap_LeftUI.inst ??= this;
    const { view, functions } = this;
    functions.getChild('list_function').setRenderer(this, this.showFunction);
    this.monsters.setRenderer(this, this.ShowMonsterInfo);
    this.grails.setRenderer(this, this.showGrail);
    this.escorts.setRenderer(this, this.showEscort);
    functions.getChild('btn_tab').onClick(this, this.fold, [Fold.FOLDED]);
    functions.getChild('btn_tab2').onClick(this, this.fold, [Fold.OPEN]);
    view.getChild('btn_kingtip').onClick(this, () => openPanel(P.HMAP_KINGWARTIP));
    view.getChild('btn_close').onClick(this, this.CloseOccupied);
    view.getChild('btn_save').onClick(this, this.saveOccupied);
    view.getChild('btn_tip').onClick(this, () => openPanel(P.RMAP_PLAY_TIPS2));
  }

  private get isTreasureMap(): boolean {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
  }

  /** Shows the lists of the current map and keeps them up to date. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.view.setPage('c_scene', this.isTreasureMap ? Mode.TREASURE_MAP : Mode.KING_WAR);
    this.view.setPage('c_season', CrossServerLogic.inst.isCrossService());
    this.UpDate();
    timer.frameOnce(1, this, this.UpDate);
    this.MonsterUpData();
    this.listenForChanges();
    const updateCountdowns = this.MonsterListUpData;
    timer.loop(REFRESH_MS, this, updateCountdowns);
    this.MonsterListUpData();
    return true;
  }

  /** Draws the list of map features, or the list of monsters and grails, again when its contents change. */
  private listenForChanges(): void {
    for (const type of [E.MAIL_UPDATE, E.ACTIVITY_UPDATE, E.PLAYER_ATTR_UPDATE])
      GameEventManager.on(type, this, this.UpDate);
    GameEventManager.onMsg(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq, this, this.UpDate);
    if (this.isTreasureMap) this.listenOnTreasureMap();
    else {
      GameEventManager.on(E.HMAP_GRAIL_MARCHING_UPDATE, this, this.MonsterUpData);
      GameEventManager.on(E.HMAP_GRAIL_UPDATE, this, this.grailChanged);
    }
  }

  /** Updates the lists when treasures, monsters, troop groups or the marked plots have changed. */
  private listenOnTreasureMap(): void {
    const {
      ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq: TREASURE_OPENED,
      ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq: SPECIAL_ELEMENTS,
      ProtoGroups_GroupsUpdateAutoInfoReq: GATHERING_ORDERED,
      ProtoGroups_GroupsReceiveAutoGroupAwardReq: REWARDS_CLAIMED,
      ProtoGroups_GroupsGetAllGroupsReq: GROUPS,
    } = API;
    this.m_BossUI.onDisplay();
    for (const type of [E.REFRESH_MONSTER, E.PALACE_TREASURE_UPDATA, E.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, this.MonsterUpData);
    GameEventManager.onMsg(TREASURE_OPENED, this, this.MonsterUpData);
    GameEventManager.onMsg(SPECIAL_ELEMENTS, this, this.MonsterUpData);
    for (const type of [E.PLAYERGROUPS_UPDATE, E.EVENT_UPDATE_FORCE_BUTTON])
      GameEventManager.on(type, this, this.groupsChanged);
    for (const code of [GATHERING_ORDERED, REWARDS_CLAIMED, GROUPS])
      GameEventManager.onMsg(code, this, this.groupsChanged);
    GameEventManager.on(E.RMAP_OCCUPIED_ADANDON_UPDATA, this, this.ShowOccupiedDesc);
  }

  override onHide(): void {
    super.onHide();
    this.slide.stop();
    this.m_BossUI.onHide();
  }

  override onDestroy(): void {
    super.onDestroy();
    this.onHide();
    if (RMap_LeftUI.inst === this) RMap_LeftUI.inst = null;
  }

  // List of map features

  /** Draws the list of map features again. */
  UpDate(): void {
    const { functions } = this;
    functions.setPage('c_searchani', ResouMapData.RMapHuntable());
    // The king war has no searches, plots and automatic teams, so its list lacks these entries. A separate button opens
    // its rules.
    this.fixedFeatures = this.isTreasureMap ? FIXED_FUNCTIONS : WAR_FUNCTIONS;
    this.FunctionAddTab = this.isTreasureMap ? additionalRows() : [];
    this.watchLegendaryHeroes();
    functions.getChild('list_function').numItems = this.fixedFeatures.length + this.FunctionAddTab.length;
    this.showAutoTip();
    this.showFoldedRedPoint();
  }

  /** When legendary heroes appear, requests their ranking once. Later pushes contain only its changes. */
  private watchLegendaryHeroes(): void {
    const isGodHeroOpen = ResouMapData.isGodHeroOpen() !== 0;
    const hasJustOpened = isGodHeroOpen && !this.isGodHeroOpen;
    if (hasJustOpened) GodHeroRankings.sendUpdateGodHeroRank();
    this.isGodHeroOpen = isGodHeroOpen;
  }

  private showAutoTip(): void {
    this.functions.getChild('com_tips2').visible =
      this.fixedFeatures.includes(FIXED_FUNCTIONS[AUTO]) && this.isShowAutoTips && wantsAutoTip();
  }

  /** While the list is folded, its button shows the red dot of the mail. */
  private showFoldedRedPoint(): void {
    const isFolded = this.functions.getController('c_tab').selectedIndex === Fold.FOLDED;
    this.functions.getChild('btn_tab2').showRedPoint(isFolded && MailLogic.isShowRedDot(), 2, 0, 30);
  }

  /** Folds or unfolds the list of map features. During the animation, other classes measure the list every frame. */
  private fold(page: Fold): void {
    this.functions.setPage('c_tab', page);
    this.showFoldedRedPoint();
    const measure = () => GameEventManager.event(E.RMAP_CHANGE_UI, [true]);
    timer.frameLoop(1, this, measure);
    timer.once(FOLDING_MS, this, () => timer.clear(this, measure));
  }

  /** The map feature in a row of the list. After the fixed ones follow those that the player has only sometimes. */
  private featureOf(row: number): FunctionRow {
    const { fixedFeatures, FunctionAddTab: additionalFeatures } = this;
    return fixedFeatures[row] ?? ADDITIONAL_FUNCTIONS[additionalFeatures[row - fixedFeatures.length]];
  }

  /** Draws a map feature, with a countdown and a red dot if it has them. */
  private showFunction(index: number, row: UiOf<'MainInterface/rmap_function'>): void {
    const feature = this.featureOf(index);
    const { title, icon, isRed, left: secondsLeft } = feature;
    row.name = icon;
    row.getChild('title').text = TemplateReader.getLanguageById(title);
    row.icon = ResConfig.getFunctionOpenIcon(icon);
    row.setPage('c_ani', false);
    row.setPage('c_time', !!secondsLeft);
    if (secondsLeft) row.getChild('text_time').text = timeText(secondsLeft(this.CurrTime));
    row.getChild('com_redTips').visible = isRed?.() ?? false;
    row.offAll(this);
    row.onClick(this, this.openFeature, [feature]);
  }

  private openFeature(feature: FunctionRow): void {
    if (feature === FIXED_FUNCTIONS[AUTO]) {
      autoTipSeen();
      this.isShowAutoTips = false;
      this.UpDate();
    }
    if (feature === ADDITIONAL_FUNCTIONS[FunctionAdditionalID.OccupiedManage]) this.openOccupied();
    feature.click();
  }

  /** Called when the player's troop groups or their automatic orders have changed. */
  private groupsChanged(): void {
    this.isShowAutoTips = true;
    this.redraw(this.functions.getChild('list_function'));
    this.showAutoTip();
    this.showFoldedRedPoint();
  }

  private redraw(list: Pick<UiList, 'numItems'>): void {
    // eslint-disable-next-line no-self-assign
    list.numItems = list.numItems;
  }

  // Giving up plots

  private openOccupied(): void {
    this.view.setPage('c_scene', Mode.GIVING_UP_PLOTS);
    this.setPlotMode(true);
    this.ShowOccupiedDesc();
  }

  CloseOccupied(): void {
    this.view.setPage('c_scene', Mode.TREASURE_MAP);
    this.setPlotMode(false);
  }

  /** Hides everything but the plots while the player chooses which of them to give up, or shows it again. */
  private setPlotMode(on: boolean): void {
    for (const group of HIDDEN_GROUPS) GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, [group, !on]);
    ResouMapData.TiledResInt?.setAbandonOccupied(on);
    for (const panel of [P.MAIN_RESSHOW, P.RMAP_MARCHING_PANEL] as const) {
      if (on) ManageBasis.PanelManage.hidePanel(panel);
      else openPanel(panel);
    }
    GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  private get ownPlots(): number {
    return ResouMapData.getServiceOccupiedNum(CrossServerLogic.inst.getOwnServiceID());
  }

  /** Shows how many plots the player's server will have left. `kept` is below 0 if no plot is marked yet. */
  ShowOccupiedDesc(kept = -1): void {
    const { ownPlots } = this;
    this.view.getChild('text_desc').text = `${kept < 0 ? ownPlots : kept}/${ownPlots}`;
  }

  /** Gives up the marked plots. Their number follows from the text "kept/all". */
  private saveOccupied(): void {
    const [kept, total] = this.view.getChild('text_desc').text.split('/').map(Number);
    ResouMapData.TiledResInt?.OccupiedAreaLayer?.SaveOccupied(total - kept, () => this.CloseOccupied());
  }

  // Lists of monsters, treasures, escorts and grails

  /** Number of treasures that are open or announced. */
  private get treasureCount(): number {
    return PalaceData.inst.TreasureOpenNum();
  }

  /** Lists the treasures and summoned monsters of the treasure map, or the grails of the king war. */
  MonsterUpData(): void {
    this.MonsterInfoArr = [];
    this.GrailMarchingInfoArr = [];
    const rowsBefore = this.monsters.numItems + this.grails.numItems;
    if (this.isTreasureMap) this.listMonsters();
    else this.listGrails();
    const hasOtherSize = this.monsters.numItems + this.grails.numItems !== rowsBefore;
    if (hasOtherSize) GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  private listMonsters(): void {
    this.MonsterInfoArr = summonedMonsters();
    this.monsters.numItems = this.treasureCount + this.MonsterInfoArr.length;
    this.monsters.resizeToFit();
    this.grails.numItems = 0;
  }

  /** Lists the marches that carry a grail, and the grail that waits on the map. */
  private listGrails(): void {
    const carriesGrail = ({ holyGrailId }: MarchingClass) => holyGrailId === SysGameConfig.HEGEMONY_GRAIL;
    this.GrailMarchingInfoArr = [...ResouMapData.getMarchingData().values()].filter(carriesGrail);
    this.monsters.numItems = 0;
    this.grails.numItems = this.GrailMarchingInfoArr.length + this.GrailResInfoArr.length;
  }

  private grailChanged(): void {
    this.MonsterListUpData();
    timer.callLater(this, this.MonsterUpData);
  }

  /** Updates the countdowns in the lists, and adds or removes rows. Called several times a second. */
  MonsterListUpData(): void {
    this.CurrTime = CharData.time;
    this.MonsterUpData();
    this.redraw(this.functions.getChild('list_function'));
    const hasGrailCountChanged = this.listWaitingGrail();
    this.listEscorts();
    if (hasGrailCountChanged) GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  /** Adds the grail that waits on the map to the list of grails. Returns whether the number of rows has changed. */
  private listWaitingGrail(): boolean {
    const { grails, GrailMarchingInfoArr: carriedGrails } = this;
    const rowsBefore = grails.numItems;
    this.GrailResInfoArr = this.isTreasureMap ? [] : this.announcedGrail();
    grails.numItems = carriedGrails.length + this.GrailResInfoArr.length;
    return grails.numItems !== rowsBefore;
  }

  /** Lists the player's escorts (carts with goods) and the monsters that he has called. The king war has neither. */
  private listEscorts(): void {
    const isKingWar = !!ResouMapData.TiledResInt?.MapType;
    const isEscort = ({ marchingType }: MarchingClass) => marchingType === MarchKind.ESCORT;
    const calledMonsters = ResouMapData.SpecialMapResPos.get(SUMMONED_MONSTERS)?.values() ?? [];
    this.EscortArr = isKingWar ? [] : ResouMapData.getMyOwnMarchingData().filter(isEscort);
    this.CallMonsterArr = isKingWar ? [] : [...calledMonsters];
    this.escorts.numItems = this.EscortArr.length + this.CallMonsterArr.length;
    this.escorts.resizeToFit();
  }

  /** The grail of the king war, from some time before it can be taken until a march carries it; otherwise nothing. */
  private announcedGrail(): ManResClass[] {
    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPFACTIONKINGELEMENT, GRAIL_ROW);
    const { x, y } = cellOfText(row?.data ?? '');
    const grail = ResouMapData.getMapResDataToXY(x, y);
    if (grail?.ResTM?.type !== ElementType.WAR_GRAIL || !grail.wildMonsterRefreshTime) return [];
    const secondsUntilOpen = grail.wildMonsterRefreshTime - this.CurrTime;
    return secondsUntilOpen <= numberSetting(GRAIL_NOTICE_SETTING) ? [grail] : [];
  }

  /** Draws a row of the list: first come the treasures, then the monsters that the player has summoned in the hunt. */
  private ShowMonsterInfo(index: number, row: MonsterRow): void {
    const { CurrTime: now, treasureCount } = this;
    row.setPage('c_ani', false);
    row.getChild('gp_red').visible = true;
    row.offAll(this);
    if (index < treasureCount) {
      const treasure = PalaceData.inst.getTreasureByIdx(index, now);
      if (treasure) this.showTreasure(treasure, row);
      return;
    }
    const monster = this.MonsterInfoArr[index - treasureCount];
    if (monster) this.showMonster(monster, row);
  }

  /** Draws a treasure: how many of its chests are left, and when they can be opened. A tap leads to a chest. */
  private showTreasure({ Type: type, NoticeTime, EndTime }: BaseTreasureClass, row: MonsterRow): void {
    const now = this.CurrTime;
    const chestsLeft = ResouMapData.SpecialMapResPos.get(type)?.size ?? 0;
    const isAnnounced = PalaceData.inst.TreasureState(type, now, true) === TreasureStage.ANNOUNCED;
    row.setPage('c_quality', BEST_QUALITY);
    row.setPage('c_style', Style.TREASURE);
    row.getChild('text_num').text = String(chestsLeft);
    row.getChild('gp_red').visible = chestsLeft > 0;
    row.getChild('text_limited').text = isAnnounced
      ? TemplateReader.getLanguageById2(TREASURE_OPENS_IN_TEXT, timeText(NoticeTime - now))
      : TemplateReader.getLanguageById2(ENDS_IN_TEXT, timeText(EndTime - now));
    row.getChild('title').text = TemplateReader.getLanguageById(
      type === KINGS_TREASURE ? KINGS_TREASURE_TEXT : BOSS_TREASURE_TEXT,
    );
    row.onClick(this, () => ResouMapData.JumpSpecialRes(String(type)));
  }

  /** Draws a summoned monster with the time until it leaves the map. A tap shows it there. */
  private showMonster(monster: Monster, row: MonsterRow): void {
    const leavesAt = monster.summonMonsterTime + numberSetting(HUNT_DURATION_SETTING);
    row.setPage('c_quality', monster.monsterPotential - 1);
    row.setPage('c_style', monster.index === MASTER ? Style.BOSS : Style.MONSTER);
    row.getChild('text_time').text = TemplateReader.getLanguageById2(
      LEAVES_IN_TEXT,
      timeText(leavesAt - this.CurrTime),
    );
    row.getChild('title').text = monster.name;
    row.getChild('com_herohead').getChild('lod').url = ResConfig.getHeroHeadUrl(monster.leader);
    row.onClick(this, () => {
      const cell = monster.destinationCoordinateInfo;
      if (cell) this.jump({ x: cell.X, y: cell.Y });
    });
  }

  /** Draws a row of the list of grails: first the marches that carry one, then the grails that wait on the map. */
  private showGrail(index: number, row: MonsterRow): void {
    const { GrailMarchingInfoArr: marches, GrailResInfoArr: waitingGrails } = this;
    row.setPage('c_style', Style.GRAIL);
    row.getChild('gp_red').visible = true;
    row.getChild('com_herohead').getChild('lod').url = ResConfig.getUItemIconUrl(SysGameConfig.HEGEMONY_GRAIL);
    row.offAll(this);
    const march = marches[index];
    const waitingGrail = waitingGrails[index - marches.length];
    if (march) this.showCarriedGrail(march, row);
    else if (waitingGrail) this.showWaitingGrail(waitingGrail, row);
  }

  private showCarriedGrail(march: MarchingClass, row: MonsterRow): void {
    row.visible = true;
    row.getChild('title').text = march.playerName;
    row.getChild('text_time').text = timeText(march.estimateTime - this.CurrTime);
    row.setPage('c_ani', true);
    row.onClick(this, () => ResouMapData.TiledResInt?.MapMarchingJump(march.heroUIdsStr));
  }

  /** Shows when the grail can be taken. */
  private showWaitingGrail(grail: ManResClass, row: MonsterRow): void {
    const secondsLeft = grail.wildMonsterRefreshTime - this.CurrTime;
    const isOpen = secondsLeft <= 0;
    row.visible = secondsLeft <= numberSetting(GRAIL_NOTICE_SETTING);
    row.getChild('title').text = TemplateReader.getLanguageById(GRAIL_NAME_TEXT);
    row.getChild('text_time').text = isOpen
      ? TemplateReader.getLanguageById(Text.OPEN_NOW)
      : TemplateReader.getLanguageById2(OPENS_IN_TEXT, timeText(secondsLeft));
    row.setPage('c_ani', isOpen);
    row.onClick(this, this.jump, [grail.point]);
  }

  /** Draws an escort (a cart with goods) of the player, or a monster that he has called by an item. */
  private showEscort(index: number, row: EscortRow): void {
    row.offAll(this);
    const escort = this.EscortArr[index];
    const monster = this.CallMonsterArr[index - this.EscortArr.length];
    if (escort) this.showCart(escort, row);
    else if (monster) this.showCalledMonster(monster, row);
  }

  /** Shows the escort's quality and remaining time, and whether it is under attack. A tap shows it on the map. */
  private showCart(escort: MarchingClass, row: EscortRow): void {
    const cart = TemplateReader.getTemplateById(TemplateReader.EXPRESS, escort.escortQuality);
    row.setPage('c_type', EscortKind.CART);
    row.setPage('c_attack', escort.isBeAtk);
    row.getChild('text_name').text = cart?.name ?? '';
    row.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(cart?.picture ?? '');
    row.getChild('com_star').setPage('c_star', escort.escortQuality);
    row.getChild('text_time').text = timeText(escort.estimateTime - this.CurrTime);
    row.onClick(this, () => ResouMapData.TiledResInt?.MapMarchingJump(escort.heroUIdsStr));
  }

  private showCalledMonster(monster: ManResClass, row: EscortRow): void {
    row.setPage('c_type', EscortKind.MONSTER);
    row.setPage('c_attack', false);
    row.getChild('text_name').text = `${monster.monsterName}${SHORT_LEVEL}${monster.monsterLv}`;
    row.getChild('com_herohead').getChild('lod').url = ResConfig.getHeroBustUrl(monster.monsterLeader);
    row.onClick(this, this.jump, [monster.point]);
  }

  /** Moves the view to a cell and marks the cell until the map moves. */
  private jump({ x, y }: Point): void {
    const map = ResouMapData.TiledResInt;
    if (!map) return;
    const place = cellCentre(x, y);
    map.MapJumpToPixelPoint(place.x, place.y, false);
    map.MoveOffSeleteItem = true;
    map.ShowSeleteIlluminate(x, y, true);
  }

  // Sliding off the screen while the map moves

  MapMove(variant: number, x: number, y: number, noAnimatedScroll: boolean): void {
    this.slide.move(variant, { x, y }, noAnimatedScroll, this.isSliding(variant));
  }

  MapMoveEnd(variant: number): void {
    this.slide.end(variant, this.isSliding(variant));
  }

  private isSliding(variant: number): boolean {
    return this.view.getTransition(transitionOf(variant)).playing;
  }

  /**
   * Slides the whole interface off the screen, or back (`show`). An interface that is still sliding turns round where it is.
   * If not `animated`, the interface is at its final place at once. Each map `variant` has its own animation.
   */
  MainUIChange(variant: number, show: boolean, animated = false): void {
    const { slide } = this;
    const isThereOrOnItsWay = slide.CurrHideAniStatus === show;
    if (animated && isThereOrOnItsWay) return;
    slide.CurrHideAniStatus = show;
    const secondsToSkip = animated ? this.startOfSlide(variant) : ANIMATION_END;
    const name = transitionOf(variant);
    ManageBasis.classes.MainInterface.playGroups(name, show, secondsToSkip, () => this.MainUIChangeEnd(variant));
    this.reportMovement(animated);
    GameEventManager.event(E.MAP_HIDE_ANI_CHANGE, [variant, show, secondsToSkip]);
    slide.HideAniPlayTime = CharData.time;
  }

  /**
   * Notifies the classes that avoid the places that the interface covers. During an animation, `MainUIChangeEnd` ends the
   * notices.
   */
  private reportMovement(isAnimated: boolean): void {
    const report = () => GameEventManager.event(E.RMAP_CHANGE_UI, [true]);
    report();
    if (isAnimated) timer.frameLoop(1, MapSlide, report);
  }

  /**
   * Seconds to skip at the start of the animation. An unfinished slide in the other direction is turned back from where
   * the interface is now.
   */
  private startOfSlide(variant: number): number {
    const { playing: isTurnedBack, duration } = this.view.getTransition(transitionOf(variant));
    const passed = Math.max(0, CharData.time - this.slide.HideAniPlayTime);
    return isTurnedBack ? Math.max(0, duration - passed) : 0;
  }

  /** Called when a part of the interface has reached its place. */
  private MainUIChangeEnd(variant: number): void {
    if (!this.isSliding(variant)) timer.clearAll(MapSlide);
    GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  // Positions of this interface, for other classes

  /** The areas on the stage that the parts of this interface cover. */
  getRect(): NamedRect[] {
    const parts: [string, UiObject][] = [
      ['MonsterList', this.monsters],
      ['GrailList', this.grails],
      ['EscortList', this.escorts],
      ['FunctionList', this.functions.getChild('list_function')],
      ...this.m_ButtArr.map((button): [string, UiObject] => [button.name, button]),
    ];
    return [...parts.flatMap(([name, part]) => rectOf(name, part)), ...this.m_BossUI.getRect()];
  }

  /**
   * A part of this interface by name, for example to point at it in the tutorial. Rows of the list of map features have
   * names too.
   */
  getBtn(name: string): UiObject | null {
    const { fixedFeatures } = this;
    const list = this.functions.getChild('list_function') as UiList;
    const rowsByName: Record<string, number> = {
      btn_msg: fixedFeatures.indexOf(FIXED_FUNCTIONS[MAIL]),
      btn_Explore: fixedFeatures.indexOf(FIXED_FUNCTIONS[SEARCH]),
      btn_add: fixedFeatures.indexOf(FIXED_FUNCTIONS[AUTO]),
      // The help is always the last row.
      playHelp: list.numItems - 1,
    };
    return name in rowsByName ? list.rowAt(rowsByName[name]) : this.view.findChild(name);
  }
}

/** Offset in seconds that is longer than every animation, so that the interface is at its final place at once. */
const ANIMATION_END = 999;
const transitionOf = (variant: number) => (variant ? 'ani_hide1' : 'ani_hide');

/** Width of a list that its rows cover. */
function coveredWidth(list: UiList): number {
  const { x, width } = list.childrenBounds;
  return width < UNLIMITED_WIDTH ? Math.min(list.width, x + width) : list.width;
}

/**
 * The area on the stage that a part of the interface covers, as a list with one entry; an empty list if the part is
 * hidden or is a list without rows.
 */
export function rectOf(objName: string, part: UiObject): NamedRect[] {
  if (!part.effectivelyVisible) return [];
  const list = 'numItems' in part ? (part as UiList) : null;
  if (list && !list.numItems) return [];
  const width = list ? coveredWidth(list) : part.width;
  const corner = part.localToStage(0, 0);
  const oppositeCorner = part.localToStage(width, part.height);
  const area = {
    x: Math.min(corner.x, oppositeCorner.x),
    y: Math.min(corner.y, oppositeCorner.y),
    width: Math.abs(oppositeCorner.x - corner.x),
    height: Math.abs(oppositeCorner.y - corner.y),
  };
  return area.width || area.height ? [{ objName, ...area }] : [];
}
