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
import { Text, type TextId } from '../../core/texts';
import { PalaceData } from '../../court/PalaceData';
import { timer } from '../../engine/Timers';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import { GodHeroLogic } from '../../events/GodHeroLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import type { Messages } from '../../generated/proto/messages';
import { InstanceGWLRLogic } from '../../pve/monsterHunt/InstanceGWLRLogic';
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

const { API } = Proto;
type MonsterRow = UiOf<'MainInterface/rmap_monster'>;
type Hunted = Messages['ProtoPlayerMonsterHunter.MonsterHunter'];

const REFRESH_MS = 200;
const FOLDING_MS = 300;
/** Indexes into `FIXED_FUNCTIONS`. */
const MAIL = 0;
const SEARCH = 1;
const AUTO = 3;
const WAR_FUNCTIONS = [FIXED_FUNCTIONS[MAIL], FIXED_FUNCTIONS[2]];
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
const SUMMONED_STATUS = 11;
const HUNTED_SLOTS = [0, 1, 2, 3];
const BOSS_SLOT = 3;
const HUNT_DURATION_SETTING = Setting.HUNT_LASTS;
const ANNOUNCED_TEXT = 802083;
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
const BEST_QUALITY = 6;
const UNLIMITED_WIDTH = 10000;

export interface NamedRect extends Rect {
  objName: string;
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
  MonsterInfoArr: Hunted[] = [];
  GrailMarchingInfoArr: MarchingClass[] = [];
  GrailResInfoArr: ManResClass[] = [];
  CurrTime = 0;
  isGodHeroOpen = false;
  readonly m_ButtArr = [this.view.getChild('btn_kingtip')];
  readonly m_BossUI = new RMap_BossUI(this.view.getChild('com_zcBoss'), () => this.UpDate());
  private fixed: readonly FunctionRow[] = FIXED_FUNCTIONS;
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
    functions.getChild('btn_tab').onClick(this, this.fold, [1]);
    functions.getChild('btn_tab2').onClick(this, this.fold, [0]);
    view.getChild('btn_kingtip').onClick(this, () => openPanel(P.HMAP_KINGWARTIP));
    view.getChild('btn_close').onClick(this, this.CloseOccupied);
    view.getChild('btn_save').onClick(this, this.saveOccupied);
    view.getChild('btn_tip').onClick(this, () => openPanel(P.RMAP_PLAY_TIPS2));
  }

  private get isTreasureMap(): boolean {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.setPage('c_scene', this.isTreasureMap ? 0 : 1);
    this.view.setPage('c_season', CrossServerLogic.inst.isCrossService());
    this.UpDate();
    this.MonsterUpData();
    timer.frameOnce(1, this, this.UpDate);
    for (const type of [E.MAIL_UPDATE, E.ACTIVITY_UPDATE, E.PLAYER_ATTR_UPDATE])
      GameEventManager.on(type, this, this.UpDate);
    GameEventManager.onMsg(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq, this, this.UpDate);
    if (this.isTreasureMap) this.listenOnTreasureMap();
    else {
      GameEventManager.on(E.HMAP_GRAIL_MARCHING_UPDATE, this, this.MonsterUpData);
      GameEventManager.on(E.HMAP_GRAIL_UPDATE, this, this.grailChanged);
    }
    timer.loop(REFRESH_MS, this, this.MonsterListUpData);
    this.MonsterListUpData();
    return true;
  }

  private listenOnTreasureMap(): void {
    this.m_BossUI.onDisplay();
    for (const type of [E.REFRESH_MONSTER, E.PALACE_TREASURE_UPDATA, E.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, this.MonsterUpData);
    GameEventManager.onMsg(
      API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq,
      this,
      this.MonsterUpData,
    );
    GameEventManager.onMsg(
      API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq,
      this,
      this.MonsterUpData,
    );
    for (const type of [E.PLAYERGROUPS_UPDATE, E.EVENT_UPDATE_FORCE_BUTTON])
      GameEventManager.on(type, this, this.groupsChanged);
    for (const code of [
      API.ProtoGroups_GroupsUpdateAutoInfoReq,
      API.ProtoGroups_GroupsReceiveAutoGroupAwardReq,
      API.ProtoGroups_GroupsGetAllGroupsReq,
    ])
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

  UpDate(): void {
    const { functions } = this;
    functions.setPage('c_searchani', ResouMapData.RMapHuntable());
    // The king war has no searches, plots and automatic teams, so its list lacks these entries. A separate button opens
    // its rules.
    this.fixed = this.isTreasureMap ? FIXED_FUNCTIONS : WAR_FUNCTIONS;
    this.FunctionAddTab = this.isTreasureMap ? additionalRows() : [];
    const isGodHeroOpen = ResouMapData.isGodHeroOpen() !== 0;
    if (isGodHeroOpen && !this.isGodHeroOpen) GodHeroLogic.sendUpdateGodHeroRank();
    this.isGodHeroOpen = isGodHeroOpen;
    functions.getChild('list_function').numItems = this.fixed.length + this.FunctionAddTab.length;
    this.showAutoTip();
    this.showFoldedRedPoint();
  }

  private showAutoTip(): void {
    this.functions.getChild('com_tips2').visible =
      this.fixed.includes(FIXED_FUNCTIONS[AUTO]) && this.isShowAutoTips && wantsAutoTip();
  }

  private showFoldedRedPoint(): void {
    const isFolded = this.functions.getController('c_tab').selectedIndex === 1;
    this.functions.getChild('btn_tab2').showRedPoint(isFolded && MailLogic.isShowRedDot(), 2, 0, 30);
  }

  private fold(page: number): void {
    this.functions.setPage('c_tab', page);
    this.showFoldedRedPoint();
    const measure = () => GameEventManager.event(E.RMAP_CHANGE_UI, [true]);
    timer.frameLoop(1, this, measure);
    timer.once(FOLDING_MS, this, () => timer.clear(this, measure));
  }

  private showFunction(index: number, row: UiOf<'MainInterface/rmap_function'>): void {
    const added = this.FunctionAddTab[index - this.fixed.length];
    const { title, icon, isRed, left, click } = this.fixed[index] ?? ADDITIONAL_FUNCTIONS[added];
    row.name = icon;
    row.getChild('title').text = TemplateReader.getLanguageById(title);
    row.icon = ResConfig.getFunctionOpenIcon(icon);
    row.setPage('c_ani', 0);
    row.setPage('c_time', left ? 1 : 0);
    if (left) row.getChild('text_time').text = timeText(left(this.CurrTime));
    row.getChild('com_redTips').visible = isRed?.() ?? false;
    row.offAll(this);
    row.onClick(this, () => {
      if (this.fixed[index] === FIXED_FUNCTIONS[AUTO]) {
        autoTipSeen();
        this.isShowAutoTips = false;
        this.UpDate();
      }
      if (added === FunctionAdditionalID.OccupiedManage) this.openOccupied();
      click();
    });
  }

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
    this.view.setPage('c_scene', 2);
    this.setPlotMode(true);
    this.ShowOccupiedDesc();
  }

  CloseOccupied(): void {
    this.view.setPage('c_scene', 0);
    this.setPlotMode(false);
  }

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

  ShowOccupiedDesc(kept = -1): void {
    const { ownPlots } = this;
    this.view.getChild('text_desc').text = `${kept < 0 ? ownPlots : kept}/${ownPlots}`;
  }

  private saveOccupied(): void {
    const [kept, total] = this.view.getChild('text_desc').text.split('/').map(Number);
    const plots = ResouMapData.TiledResInt?.OccupiedAreaLayer;
    if (!plots) return;
    plots.CloseOccupied = () => this.CloseOccupied();
    plots.SaveOccupied(total - kept);
  }

  // Lists of monsters, treasures, escorts and grails

  private get treasures(): number {
    return PalaceData.inst.TreasureOpenNum();
  }

  MonsterUpData(): void {
    this.MonsterInfoArr = [];
    this.GrailMarchingInfoArr = [];
    const before = this.monsters.numItems + this.grails.numItems;
    if (this.isTreasureMap) {
      const { monsterHunter } = InstanceGWLRLogic.inst;
      this.MonsterInfoArr = HUNTED_SLOTS.flatMap((slot) => monsterHunter[slot] ?? [])
        .filter(({ status }) => status === SUMMONED_STATUS)
        .sort((a, b) => b.summonMonsterTime - a.summonMonsterTime);
      this.monsters.numItems = this.treasures + this.MonsterInfoArr.length;
      this.monsters.resizeToFit();
      this.grails.numItems = 0;
    } else {
      this.GrailMarchingInfoArr = [...ResouMapData.getMarchingData().values()].filter(
        ({ holyGrailId }) => holyGrailId === SysGameConfig.HEGEMONY_GRAIL,
      );
      this.monsters.numItems = 0;
      this.grails.numItems = this.GrailMarchingInfoArr.length + this.GrailResInfoArr.length;
    }
    if (this.monsters.numItems + this.grails.numItems !== before) GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  private grailChanged(): void {
    this.MonsterListUpData();
    timer.callLater(this, this.MonsterUpData);
  }

  /** Updates the countdowns in the lists, and adds or removes rows. */
  MonsterListUpData(): void {
    this.CurrTime = CharData.time;
    this.MonsterUpData();
    this.EscortArr = [];
    this.CallMonsterArr = [];
    this.GrailResInfoArr = this.isTreasureMap ? [] : this.announcedGrail();
    if (!ResouMapData.TiledResInt?.MapType) {
      this.EscortArr = [...ResouMapData.getMyOwnMarchingData()].filter(
        ({ marchingType }) => marchingType === MarchKind.ESCORT,
      );
      this.CallMonsterArr = [...(ResouMapData.SpecialMapResPos.get(SUMMONED_MONSTERS)?.values() ?? [])];
    }
    this.redraw(this.functions.getChild('list_function'));
    const grails = this.isTreasureMap ? 0 : this.GrailMarchingInfoArr.length + this.GrailResInfoArr.length;
    const isChanged = this.grails.numItems !== grails;
    this.grails.numItems = grails;
    this.escorts.numItems = this.EscortArr.length + this.CallMonsterArr.length;
    this.escorts.resizeToFit();
    if (isChanged) GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  private announcedGrail(): ManResClass[] {
    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPFACTIONKINGELEMENT, GRAIL_ROW);
    const { x, y } = cellOfText(row?.data ?? '');
    const grail = ResouMapData.getMapResDataToXY(x, y);
    if (grail?.ResTM?.type !== ElementType.WAR_GRAIL || !grail.wildMonsterRefreshTime) return [];
    return grail.wildMonsterRefreshTime - this.CurrTime <= numberSetting(GRAIL_NOTICE_SETTING) ? [grail] : [];
  }

  private ShowMonsterInfo(index: number, row: MonsterRow): void {
    const { CurrTime: now, treasures } = this;
    row.setPage('c_ani', 0);
    row.getChild('gp_red').visible = true;
    row.offAll(this);
    const text = (id: TextId, left: number) => TemplateReader.getLanguageById2(id, timeText(left));
    if (index < treasures) {
      const treasure = PalaceData.inst.getTreasureByIdx(index, now);
      if (!treasure) return;
      const { Type: type, NoticeTime, EndTime } = treasure;
      const treasuresLeft = ResouMapData.SpecialMapResPos.get(type)?.size ?? 0;
      row.setPage('c_quality', BEST_QUALITY);
      row.setPage('c_style', Style.TREASURE);
      row.getChild('text_num').text = String(treasuresLeft);
      row.getChild('gp_red').visible = treasuresLeft > 0;
      row.getChild('text_limited').text =
        PalaceData.inst.TreasureState(type, now, true) === 1
          ? text(ANNOUNCED_TEXT, NoticeTime - now)
          : text(ENDS_IN_TEXT, EndTime - now);
      row.getChild('title').text = TemplateReader.getLanguageById(
        type === 1 ? KINGS_TREASURE_TEXT : BOSS_TREASURE_TEXT,
      );
      row.onClick(this, () => ResouMapData.JumpSpecialRes(String(type)));
      return;
    }
    const monster = this.MonsterInfoArr[index - treasures];
    if (!monster) return;
    row.setPage('c_quality', monster.monsterPotential - 1);
    row.setPage('c_style', monster.index === BOSS_SLOT ? Style.BOSS : Style.MONSTER);
    row.getChild('text_time').text = text(
      LEAVES_IN_TEXT,
      monster.summonMonsterTime + numberSetting(HUNT_DURATION_SETTING) - now,
    );
    row.getChild('title').text = monster.name;
    row.getChild('com_herohead').getChild('lod').url = ResConfig.getHeroHeadUrl(monster.leader);
    row.onClick(this, () => {
      const cell = monster.destinationCoordinateInfo;
      if (cell) this.jump({ x: cell.X, y: cell.Y });
    });
  }

  private showGrail(index: number, row: MonsterRow): void {
    const { CurrTime: now } = this;
    row.setPage('c_style', Style.GRAIL);
    row.getChild('gp_red').visible = true;
    row.getChild('com_herohead').getChild('lod').url = ResConfig.getUItemIconUrl(SysGameConfig.HEGEMONY_GRAIL);
    row.offAll(this);
    const march = this.GrailMarchingInfoArr[index];
    if (march) {
      row.visible = true;
      row.getChild('title').text = march.playerName;
      row.getChild('text_time').text = timeText(march.estimateTime - now);
      row.setPage('c_ani', 1);
      row.onClick(this, () => ResouMapData.TiledResInt?.MapMarchingJump(march.heroUIdsStr));
      return;
    }
    const grail = this.GrailResInfoArr[index - this.GrailMarchingInfoArr.length];
    if (!grail) return;
    const secondsLeft = grail.wildMonsterRefreshTime - now;
    row.visible = secondsLeft <= numberSetting(GRAIL_NOTICE_SETTING);
    row.getChild('title').text = TemplateReader.getLanguageById(GRAIL_NAME_TEXT);
    row.getChild('text_time').text =
      secondsLeft > 0
        ? TemplateReader.getLanguageById2(OPENS_IN_TEXT, timeText(secondsLeft))
        : TemplateReader.getLanguageById(Text.OPEN_NOW);
    row.setPage('c_ani', secondsLeft > 0 ? 0 : 1);
    row.onClick(this, this.jump, [grail.point]);
  }

  private showEscort(index: number, row: UiOf<'MainInterface/MainInterface_RMapLeft.list_express_item'>): void {
    row.offAll(this);
    const escort = this.EscortArr[index];
    if (escort) {
      const cart = TemplateReader.getTemplateById(TemplateReader.EXPRESS, escort.escortQuality);
      row.setPage('c_type', 0);
      row.setPage('c_attack', escort.isBeAtk);
      row.getChild('text_name').text = cart?.name ?? '';
      row.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(cart?.picture ?? '');
      row.getChild('com_star').setPage('c_star', escort.escortQuality);
      row.getChild('text_time').text = timeText(escort.estimateTime - this.CurrTime);
      row.onClick(this, () => ResouMapData.TiledResInt?.MapMarchingJump(escort.heroUIdsStr));
      return;
    }
    const monster = this.CallMonsterArr[index - this.EscortArr.length];
    if (!monster) return;
    row.setPage('c_type', 1);
    row.setPage('c_attack', 0);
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

  MainUIChange(variant: number, show: boolean, animated = false): void {
    const { slide } = this;
    if (animated && slide.CurrHideAniStatus === show) return;
    slide.CurrHideAniStatus = show;
    const name = transitionOf(variant);
    const { playing, duration } = this.view.getTransition(name);
    const passed = Math.max(0, CharData.time - slide.HideAniPlayTime);
    const offset = !animated ? ANIMATION_END : playing ? Math.max(0, duration - passed) : 0;
    const measure = () => GameEventManager.event(E.RMAP_CHANGE_UI, [true]);
    ManageBasis.classes.MainInterface.playGroups(name, show, offset, () => this.MainUIChangeEnd(variant));
    measure();
    if (animated) timer.frameLoop(1, MapSlide, measure);
    GameEventManager.event(E.MAP_HIDE_ANI_CHANGE, [variant, show, offset]);
    slide.HideAniPlayTime = CharData.time;
  }

  private MainUIChangeEnd(variant: number): void {
    if (!this.isSliding(variant)) timer.clearAll(MapSlide);
    GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  // Positions of this interface, for other classes

  /** The areas on the stage that the parts of this interface cover. */
  getRect(): NamedRect[] {
    const parts: [string, UiObject][] = [
      ['MonsterList', this.monsters],
      ['EscortList', this.escorts],
      ['FunctionList', this.functions.getChild('list_function')],
      ...this.m_ButtArr.map((button): [string, UiObject] => [button.name, button]),
    ];
    return [...parts.flatMap(([name, part]) => rectOf(name, part)), ...this.m_BossUI.getRect()];
  }

  getBtn(name: string): UiObject | null {
    const list = this.functions.getChild('list_function') as UiList;
    const place = (row: number) => this.fixed.indexOf(FIXED_FUNCTIONS[row]);
    const rows: Record<string, number> = {
      btn_msg: place(MAIL),
      btn_Explore: place(SEARCH),
      btn_add: place(AUTO),
      playHelp: list.numItems - 1,
    };
    return name in rows ? list.rowAt(rows[name]) : this.view.findChild(name);
  }
}

/** Offset in seconds that is longer than every animation, so that the interface is at its final place at once. */
const ANIMATION_END = 999;
const transitionOf = (variant: number) => (variant ? 'ani_hide1' : 'ani_hide');

export function rectOf(objName: string, part: UiObject): NamedRect[] {
  if (!part.effectivelyVisible) return [];
  const list = 'numItems' in part ? (part as UiList) : null;
  if (list && !list.numItems) return [];
  const inner = list ? (part as UiComponent).childrenBounds : null;
  const width = inner && inner.width < UNLIMITED_WIDTH ? Math.min(part.width, inner.x + inner.width) : part.width;
  const from = part.localToStage(0, 0);
  const to = part.localToStage(width, part.height);
  const x = Math.min(from.x, to.x);
  const y = Math.min(from.y, to.y);
  const size = { width: Math.abs(to.x - from.x), height: Math.abs(to.y - from.y) };
  return size.width || size.height ? [{ objName, x, y, ...size }] : [];
}
