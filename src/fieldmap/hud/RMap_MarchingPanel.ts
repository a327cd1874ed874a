import { explain } from '../../core/explain';
import { AutoState } from '../../citywar/AutoState';
import { HeroState } from '../../citywar/HeroState';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import type { PlayerGroupsItemData } from '../../citywar/PlayerGroupsItemData';
import { PlayerGroupsLogic } from '../../citywar/PlayerGroupsLogic';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MOVED_ROW_LOCK_MS } from '../../core/keepRows';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { type BuffInfo, BuffLogic } from '../../player/BuffLogic';
import { CharData } from '../../player/CharData';
import { PropertySLogic } from '../../player/PropertySLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { HMapMarchData } from '../HMapMarchData';
import { type MarchingClass, MarchStatus } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { RMap_QuickReturn } from '../RMap_QuickReturn';
import { slideAway } from './MapSlide';
import { TeamOut } from './TeamOut';

type Row = UiOf<'Resource/MarchingPanel.list_item'>;
type Team = PlayerGroupsItemData | HMapMarchData;

const REFRESH_MS = 200;
const FOLDING_MS = 300;
const MAX_VISIBLE_ROWS = 4;
/**
 * Width in pixels of the shortcut buttons at the right edge of the treasure map. The list of teams is to the left of
 * them.
 */
const SHORTCUTS_WIDTH = 104;
const KING_WAR_TEAMS_SETTING = Setting.KING_WAR_TEAMS;
const IDLE_TEXT = Text.IDLE;
const IN_CITY_WAR_TEXT = Text.ON_DUTY;
const AT_HOME_TEXT = 800273;
const REVIVES_IN_TEXT = Text.TEAM_REVIVES;
const MARCHING_HELP_TEXT = Text.MARCHING_HELP;
/** Pages of the controller `teamstatus` for idle teams. */
const IDLE_IN_KING_WAR = 8;
const IDLE_ON_TREASURE_MAP = 9;

/**
 * Additional row of the list. The first row can add a team; the last row can explain how the player gets more teams.
 */
enum AddRow {
  NONE,
  FIRST_ADDS_TEAM,
  LAST_EXPLAINS_LIMIT,
}

/**
 * List of the player's teams at the edge of the field maps. A team can be selected, followed, dragged to a target, or
 * recalled.
 */
export class RMap_MarchingPanel extends QF_Window<'Resource/MarchingPanel'> {
  static readonly MARCHING_STATUS_FAIL = 1;
  static readonly MARCHING_STATUS_BATTLE = 2;
  static readonly MARCHING_STATUS_WALK = 3;
  static readonly MARCHING_STATUS_PICK = 4;
  static readonly MARCHING_STATUS_BACK = 5;
  static readonly MARCHING_STATUS_STAND = 6;
  static readonly MARCHING_STATUS_UNDERFLOOR = 7;
  private static readonly BY_STATUS: Partial<Record<MarchStatus, number>> = {
    [MarchStatus.MOVES]: RMap_MarchingPanel.MARCHING_STATUS_WALK,
    [MarchStatus.COLLECTS]: RMap_MarchingPanel.MARCHING_STATUS_PICK,
    [MarchStatus.RETURNS]: RMap_MarchingPanel.MARCHING_STATUS_BACK,
    [MarchStatus.RETREATS]: RMap_MarchingPanel.MARCHING_STATUS_BACK,
    [MarchStatus.STATIONED]: RMap_MarchingPanel.MARCHING_STATUS_STAND,
    [MarchStatus.AMBUSHES]: RMap_MarchingPanel.MARCHING_STATUS_UNDERFLOOR,
  };

  AddType = AddRow.NONE;
  SelectedUID: number | string = -1;
  GroupsArray: PlayerGroupsItemData[] | null = null;
  GroupsArray2: HMapMarchData[] | null = null;
  private readonly list = this.view.getChild('list');
  private readonly teamOut = new TeamOut(() => this.list.scrollPane?.cancelDragging());
  /** Direction of the list's height animation: 1 while the list grows, -1 while it shrinks, otherwise 0. */
  private heightTurns = 0;
  /**
   * `places`: uid of the team in each row; 0 in the row that adds a team. `movedAt`: time at which a row last moved.
   */
  private places: Team['nUID'][] = [];
  private movedAt = -Infinity;

  constructor() {
    super('Resource/MarchingPanel', { autoCenter: false });
    this.removeMask();
    const { view, list } = this;
    list.setRenderer(this, this.MarchingListRenderer);
    view.getChild('btn_expand').onSwitch(this, this.fold);
    const help = view.getChild('btn_tips');
    help.visible = !SysGameConfig.NOSHOWPAYFLAG;
    help.onClick(this, () => explain(MARCHING_HELP_TEXT, help));
    view.on('down', this, () => GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP));
  }

  get gGroupsArray(): readonly Team[] {
    return this.GroupsArray ?? this.GroupsArray2 ?? [];
  }

  private get variant(): number {
    return ResouMapData.TiledResInt?.MapType ?? 0;
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    if (!ResouMapData.TiledResInt) return false;
    this.view.setPage('c_activity', this.variant ? 1 : 0);
    this.heightTurns = 0;
    this.places = [];
    this.movedAt = -Infinity;
    this.MarchingUpData();
    timer.loop(REFRESH_MS, this, this.MarchingUpData);
    GameEventManager.on(GameEventType.MAP_HIDE_ANI_CHANGE, this, this.UIChange);
    return true;
  }

  override onHide(): void {
    super.onHide();
    Tween.clearAll(this.list);
    GameEventManager.offAllCaller(this);
    this.teamOut.deleteTeamDrag();
  }

  override resize(): void {
    super.resize();
    if (!this.view) return;
    this.view.setPivot(1, 0.5, true);
    const middle = CharData.isSmallGame() ? 0.55 : 0.5;
    const edge = SysGameConfig.NotchRight + (this.variant ? 0 : SHORTCUTS_WIDTH);
    this.view.setXY(stage.width - edge, stage.height * middle);
  }

  UIChange(variant: number, show: boolean, offset = 0): void {
    slideAway(this.view, variant ? 'ani_hide1' : 'ani_hide', show, offset);
  }

  private fold(): void {
    const page = this.view.getController('Show');
    page.selectedIndex = 1 - page.selectedIndex;
    const measure = () => GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
    timer.loop(50, this, measure);
    timer.once(FOLDING_MS, this, () => timer.clear(this, measure));
  }

  // Finding the player's teams

  MarchingUpData(): void {
    if (!ResouMapData.TiledResInt) return;
    const maxTeams = this.variant
      ? numberSetting(KING_WAR_TEAMS_SETTING)
      : PropertySLogic.inst.getTotalAttr(GameDataConfig.PROPENTY_S_TYPE_UNIT);
    this.findTeams(maxTeams);
    const teams = this.gGroupsArray;
    const count = this.view.getChild('text_teamcount');
    const text = `${teams.length}/${maxTeams}`;
    if (count.text !== text) count.text = text;
    if (!teams.some(({ nUID }) => nUID === ResouMapData.CurrTeamUid)) ResouMapData.CurrTeamUid = teams[0]?.nUID ?? 0;
    this.layOut(teams);
  }

  private findTeams(most: number): void {
    const groups = PlayerGroupsData.inst;
    const isLesson = SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_GROUP_FAKE_DATA > 0;
    this.GroupsArray = this.GroupsArray2 = null;
    this.AddType = AddRow.NONE;
    if (isLesson) {
      this.GroupsArray = groups.getGroupsArray();
      this.AddType = AddRow.FIRST_ADDS_TEAM;
    } else if (this.variant) {
      this.GroupsArray2 = ResouMapData.HMapMarchInfo.sort((a, b) => b.createTime - a.createTime);
    } else {
      this.GroupsArray = groups.getRMapGroupsArray();
      this.AddType = this.IsCreateMarching(this.GroupsArray.length, most);
    }
    this.GroupsArray?.sort((a, b) => b.changeTime - a.changeTime);
    if (this.GroupsArray) this.GroupsArray = this.keepRows(this.GroupsArray);
    const places = this.gGroupsArray.map(({ nUID }): Team['nUID'] => nUID);
    if (this.AddType) places.splice(this.AddType === AddRow.FIRST_ADDS_TEAM ? 0 : places.length, 0, 0);
    if (this.places.some((uid, row) => row < places.length && uid !== places[row])) this.movedAt = timer.now;
    this.places = places;
  }

  /**
   * Keeps each team in its row, because orders go to the team in the selected row. A new team takes the place of the
   * row that added it.
   */
  private keepRows(teams: PlayerGroupsItemData[]): PlayerGroupsItemData[] {
    const { places } = this;
    const fresh = teams.filter(({ nUID }) => !places.includes(nUID));
    const existing = places.flatMap((uid) => teams.find(({ nUID }) => nUID === uid) ?? []);
    return places[0] === 0 && this.AddType !== AddRow.FIRST_ADDS_TEAM
      ? [...fresh, ...existing]
      : [...existing, ...fresh];
  }

  /**
   * Whether a press on a row counts. When a team returns home, the rows below it move up. A press just after that is
   * ignored, because the player may have meant another team.
   */
  private get mayPress(): boolean {
    return timer.now - this.movedAt >= MOVED_ROW_LOCK_MS;
  }

  private IsCreateMarching(teams: number, most: number): AddRow {
    return teams < most
      ? AddRow.FIRST_ADDS_TEAM
      : teams < ResouMapData.MAX_TEAM_NUM
        ? AddRow.LAST_EXPLAINS_LIMIT
        : AddRow.NONE;
  }

  private layOut(teams: readonly Team[]): void {
    const { list } = this;
    const isFolded = this.view.getController('Show').selectedIndex === 1;
    const rows = isFolded ? 0 : teams.length + (this.AddType ? 1 : 0);
    const { height } = list.roomFor(Math.min(rows, MAX_VISIBLE_ROWS));
    if (!isFolded) {
      list.numItems = rows;
      if (list.scrollPane) list.scrollPane.bouncebackEffect = rows > MAX_VISIBLE_ROWS;
      const row =
        teams.findIndex(({ nUID }) => nUID === ResouMapData.CurrTeamUid) +
        (this.AddType === AddRow.FIRST_ADDS_TEAM ? 1 : 0);
      if (rows > row && this.SelectedUID !== ResouMapData.CurrTeamUid) {
        this.SelectedUID = ResouMapData.CurrTeamUid;
        list.scrollToView(row, true);
      }
    }
    const direction = Math.sign(height - list.height);
    if (!direction || direction === this.heightTurns) return;
    this.heightTurns = direction;
    Tween.clearAll(list);
    const done = Callback.of(this, () => {
      this.heightTurns = 0;
      if (isFolded) list.numItems = 0;
      GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
    });
    Tween.to(list, { height }, FOLDING_MS, Ease.linear, done);
  }

  // Drawing the rows

  private teamOf(row: number): Team | null {
    return this.gGroupsArray[this.AddType === AddRow.FIRST_ADDS_TEAM ? row - 1 : row] ?? null;
  }

  private marchOf(team: Team): MarchingClass | null {
    return 'gettMarchingData' in team ? team.gettMarchingData() : ResouMapData.getMarchingDataByGroupUid(team.nUID);
  }

  private MarchingListRenderer(index: number, row: Row): void {
    const team = this.teamOf(index);
    row.offAll(this);
    const area = row.getChild('btn_click');
    area.offAll(this);
    area.onClick(this, this.tap, [index]);
    if (!team) {
      row.setPage('c_Show', 0);
      row.setPage('c_1', this.AddType === AddRow.LAST_EXPLAINS_LIMIT);
      for (const page of ['c_autopick', 'c_buff', 'c_battle', 'teamstatus'] as const) row.setPage(page, 0);
      return;
    }
    area.on('down', this, (info: PointerInfo) => this.teamOut.watch(info, area, () => this.selectForOrder(team.nUID)));
    const recall = row.getChild('btn_Less');
    recall.offAll(this);
    recall.onClick(this, this.DismissGroups, [team]);
    const leader = HeroData.getHeroById(team.aryValidHeroID[0]);
    row.setPage('c_Show', team.nUID === ResouMapData.CurrTeamUid ? 3 : 2);
    row.setPage('c_autopick', 'autoInfo' in team && team.autoInfo.autoState ? 1 : 0);
    row.getChild('loader_content').url = ResConfig.getHeroHeadUrl(team.aryValidHeroID[0]);
    row.getChild('lod_bg').url = ComSlot.ICON_BG[(leader?.potential ?? 0) + 1];
    ComFunConfig.getzZICON(row.getChild('lod_quality'), leader?.potential ?? 0);
    row.getChild('text_name').text = team.strName;
    const march = this.marchOf(team);
    if (march) this.showMarch(row, team, march);
    else this.showIdle(row, team);
  }

  private showMarch(row: Row, team: Team, march: MarchingClass): void {
    const secondsLeft = march.estimateTime - CharData.time;
    row.getChild('text_Time').text = secondsLeft > 0 ? TimeUtil.numberToTime(secondsLeft) : '';
    const bar = row.getChild('bar_HP');
    bar.max = 100;
    bar.value = march.HpPer;
    this.showAlarm(row, !!march.isBeAtk);
    this.showBuffs(row, team);
    const isBeaten = march.HpPer <= 0;
    row.getChild('loader_content').grayed = isBeaten;
    if (isBeaten) team.isPlayAni = true;
    row.setPage(
      'teamstatus',
      isBeaten
        ? RMap_MarchingPanel.MARCHING_STATUS_FAIL
        : march.getMarchIsAtk()
          ? RMap_MarchingPanel.MARCHING_STATUS_BATTLE
          : (RMap_MarchingPanel.BY_STATUS[march.status] ?? RMap_MarchingPanel.MARCHING_STATUS_BATTLE),
    );
  }

  private showIdle(row: Row, team: Team): void {
    const isAtWar = 'nState' in team && team.nState === HeroState.CITY_WAR;
    row.setPage('teamstatus', this.variant ? IDLE_IN_KING_WAR : IDLE_ON_TREASURE_MAP);
    row.getChild('lbl_Zzz').getChild('title').text = TemplateReader.getLanguageById(
      isAtWar ? IN_CITY_WAR_TEXT : IDLE_TEXT,
    );
    row.getChild('loader_content').grayed = false;
    const bar = row.getChild('bar_HP');
    bar.max = 100;
    bar.value = SysGameConfig.GUIDE_ONGOING ? 100 : team.HpPer;
    row.setPage('c_buff', 0);
    this.showAlarm(row, false);
    if (!team.isPlayAni) return;
    team.isPlayAni = false;
    const face = row.getChild('loader_content');
    face.alpha = 0.2;
    Tween.to(face, { alpha: 1 }, 900);
  }

  private showAlarm(row: Row, on: boolean): void {
    row.setPage('c_battle', on);
    const blink = row.getTransition('t_battle');
    if (on && !blink.playing) blink.play(undefined, -1);
    else if (!on) blink.stop();
  }

  private showBuffs(row: Row, team: Team): void {
    const place = this.variant ? FunctionManageIdx.DYNASTY_HEGMONY : FunctionManageIdx.RMAP;
    const key = 'RMapHeroUIDS' in team ? team.heroUidStr : team.nUID;
    const buffs = BuffLogic.getGroupBuffArr(place, key) ?? [];
    row.setPage('c_buff', buffs.length ? 1 : 0);
    const list = row.getChild('list_buff');
    list.itemRenderer = (index, icon) => this.ListMarchingBuff(icon, buffs[index]);
    list.numItems = buffs.length;
  }

  private ListMarchingBuff(icon: UiOf<'Resource/MarchingPanel.list_item.list_buff_item'>, buff: BuffInfo): void {
    const { funcId, heroUidStr } = buff;
    const slot = icon.getChild('com_item');
    ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_ITEM}:${buff.BuffTm?.item ?? 0}:0`);
    slot.touchable = false;
    icon.offAll(this);
    icon.onClick(this, () => openPanel(PanelManageIdx.HMAP_BUFF_SHOW, { funcId, heroUidStr }));
  }

  // Taps on a row

  private tap(index: number): void {
    if (!this.mayPress) return;
    const team = this.teamOf(index);
    if (!team) {
      if (this.AddType === AddRow.LAST_EXPLAINS_LIMIT) openPanel(PanelManageIdx.RMAP_CREATE_TROOP);
      else
        openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
          nFormationID: BattleType.COMBAT_TYPE_LS,
          nType: HeroState.RMAP,
          caller: this,
          method: (group: PlayerGroupsItemData) => (ResouMapData.CurrTeamUid = group.nUID),
        });
      return;
    }
    if (team.nUID !== ResouMapData.CurrTeamUid) {
      ResouMapData.CurrTeamUid = team.nUID;
      this.MarchingUpData();
      return;
    }
    const march = this.marchOf(team);
    if (!march) this.showStart();
    else if (this.variant && march.HpPer <= 0) prompt(REVIVES_IN_TEXT, this.timeToRevival(march));
    else ResouMapData.TiledResInt?.MapMarchingJump(march.heroUIdsStr);
  }

  private timeToRevival(march: MarchingClass): string {
    return TimeUtil.numberToTime1(Math.max(0, march.estimateTime - CharData.time));
  }

  private showStart(): void {
    const area = ResouMapData.getBirthStatus(this.variant).get(RMap_QuickReturn.GuidelinesBirthID);
    if (!area) return;
    ResouMapData.TiledResInt?.MapJumpToPixelPoint(area.pixelPoint.x, area.pixelPoint.y);
    prompt(AT_HOME_TEXT);
  }

  /** Selects a team that is to be dragged or recalled. If it cannot move, tells the player why and returns false. */
  private selectForOrder(uid: Team['nUID']): boolean {
    const team = this.gGroupsArray.find(({ nUID }) => nUID === uid);
    if (!team) return false;
    ResouMapData.CurrTeamUid = uid;
    this.MarchingUpData();
    const march = this.marchOf(team);
    if (march?.getMarchIsAtk()) return false;
    if (march?.holyGrailId === SysGameConfig.HEGEMONY_GRAIL) prompt(Text.GRAIL_BEARER_STAYS);
    else if (march && march.HpPer <= 0 && this.variant) prompt(REVIVES_IN_TEXT, this.timeToRevival(march));
    else if (march && march.HpPer <= 0) prompt(Text.TEAM_BEATEN, team.strName);
    else if (!march && 'nState' in team && team.nState === HeroState.CITY_WAR) prompt(Text.TEAM_IN_CITY_WAR);
    else return true;
    return false;
  }

  /** Recalls a team from the map, or ends its automatic dispatch. */
  private DismissGroups(team: Team): void {
    if (!this.mayPress) return;
    if (!('autoInfo' in team)) {
      if (this.selectForOrder(team.nUID)) ResouMapLogic.sendTreasureRecallMarch(team.nUID);
      return;
    }
    const { nUID, nState, autoInfo } = team;
    const isAtWar = nState === HeroState.CITY_WAR;
    if (isAtWar || autoInfo.autoState === AutoState.RMAP) PlayerGroupsLogic.sendCancelAutoGroupsReq([nUID]);
    if (!isAtWar) PlayerGroupsLogic.sendGroupsStatusReq(nUID, 0);
  }
}
