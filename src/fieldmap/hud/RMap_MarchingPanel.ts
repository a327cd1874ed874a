import { explain } from '../../core/explain';
import { AutoState } from '../../citywar/AutoState';
import { HeroCityWarState } from '../../citywar/HeroCityWarState';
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
import { FrameAnimation } from '../../engine/FrameAnimation';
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
import { TeamOut } from './TeamOut';
import { slideAway } from './slideAway';

// The list of the player's teams at the edge of a field map. On the treasure map his teams are troop groups, in the
// king war they are teams for this war only. A team that is on the map also has a march there.
//
// `MarchingUpData` runs several times a second: it finds the teams, selects one of them (`ResouMapData.CurrTeamUid`),
// and draws the rows. Orders on the map go to the selected team. So a team keeps its row, and taps are ignored for a
// moment after a row has got another team.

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
const NO_TEAM = 0;
/** Place of the revival effect, relative to the middle of the team's portrait. */
const REVIVAL = { x: -43, y: -74, scale: 0.45 };
/** Health of teams is in percent. */
const FULL_HEALTH = 100;
/** Pages of the controller `c_Show` in a row. */
enum RowPage {
  ADD_TEAM = 0,
  TEAM = 2,
  SELECTED_TEAM = 3,
}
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

const isInCityWar = (team: Team): boolean => 'nState' in team && team.nState === HeroState.CITY_WAR;

/** Whether a team without a march can get an order. If it is in a city war, tells the player so. */
function canOrderIdle(team: Team): boolean {
  const isBusy = isInCityWar(team);
  if (isBusy) prompt(Text.TEAM_IN_CITY_WAR);
  return !isBusy;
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
  private heightDirection = 0;
  /** Uid of the team in each row; `NO_TEAM` in the row that adds a team. */
  private rowUids: Team['nUID'][] = [];
  /** Time at which a row has last got another team. */
  private rowsMovedAt = -Infinity;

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

  private get isKingWar(): boolean {
    return !!ResouMapData.TiledResInt?.MapType;
  }

  /** Lists the teams on the current map, and keeps the list up to date. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const isMapLoaded = !!ResouMapData.TiledResInt;
    if (!isMapLoaded) return false;
    this.view.setPage('c_activity', this.isKingWar);
    this.forgetRows();
    this.MarchingUpData();
    timer.loop(REFRESH_MS, this, this.MarchingUpData);
    GameEventManager.on(GameEventType.MAP_HIDE_ANI_CHANGE, this, this.UIChange);
    return true;
  }

  /**
   * Forgets which teams were listed at the last visit. The new rows would otherwise count as moved, and a moved row
   * ignores presses for a moment.
   */
  private forgetRows(): void {
    this.rowUids = [];
    this.rowsMovedAt = -Infinity;
    // `onHide` has stopped the animation of the list's height.
    this.heightDirection = 0;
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
    const edge = SysGameConfig.NotchRight + (this.isKingWar ? 0 : SHORTCUTS_WIDTH);
    this.view.setXY(stage.width - edge, stage.height * middle);
  }

  UIChange(variant: number, show: boolean, offset = 0): void {
    slideAway(this.view, variant ? 'ani_hide1' : 'ani_hide', show, offset);
  }

  /** Folds or unfolds the list of teams. During the animation, other classes measure the list again and again. */
  private fold(): void {
    const page = this.view.getController('Show');
    page.selectedIndex = 1 - page.selectedIndex;
    const measure = () => GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
    timer.loop(50, this, measure);
    timer.once(FOLDING_MS, this, () => timer.clear(this, measure));
  }

  // Finding the player's teams

  /** Updates the list several times a second. If the selected team is gone, the first one is selected. */
  MarchingUpData(): void {
    if (!ResouMapData.TiledResInt) return;
    const maxTeams = this.isKingWar
      ? numberSetting(KING_WAR_TEAMS_SETTING)
      : PropertySLogic.inst.getTotalAttr(GameDataConfig.PROPENTY_S_TYPE_UNIT);
    this.findTeams(maxTeams);
    const teams = this.gGroupsArray;
    const countText = this.view.getChild('text_teamcount');
    const text = `${teams.length}/${maxTeams}`;
    if (countText.text !== text) countText.text = text;
    const isSelectedListed = teams.some(({ nUID }) => nUID === ResouMapData.CurrTeamUid);
    if (!isSelectedListed) ResouMapData.CurrTeamUid = teams[0]?.nUID ?? 0;
    this.layOut(teams);
  }

  /** Finds the teams for the list: those of the king war, or the player's troop groups on the treasure map. */
  private findTeams(maxTeams: number): void {
    // The tutorial replaces the player's troop groups by its own.
    const isLesson = SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_GROUP_FAKE_DATA > 0;
    if (isLesson) this.listGroups(PlayerGroupsData.inst.getGroupsArray(), AddRow.FIRST_ADDS_TEAM);
    else if (this.isKingWar) this.listKingWarTeams();
    else {
      const groups = PlayerGroupsData.inst.getRMapGroupsArray();
      const additionalRow = this.IsCreateMarching(groups.length, maxTeams);
      this.listGroups(groups, additionalRow);
    }
    this.rememberRows();
  }

  /** Lists the player's teams of the king war, the newest first. */
  private listKingWarTeams(): void {
    this.AddType = AddRow.NONE;
    this.GroupsArray = null;
    this.GroupsArray2 = ResouMapData.HMapMarchInfo.sort((a, b) => b.createTime - a.createTime);
  }

  /**
   * Lists troop groups, and perhaps an additional row. New groups are sorted by their last change; the others keep their
   * rows.
   */
  private listGroups(groups: PlayerGroupsItemData[], additionalRow: AddRow): void {
    this.AddType = additionalRow;
    this.GroupsArray2 = null;
    groups.sort((a, b) => b.changeTime - a.changeTime);
    this.GroupsArray = this.keepRows(groups);
  }

  /** Remembers which team is in which row, and when a row has got another team. */
  private rememberRows(): void {
    const rowUids = this.gGroupsArray.map(({ nUID }): Team['nUID'] => nUID);
    if (this.AddType === AddRow.FIRST_ADDS_TEAM) rowUids.unshift(NO_TEAM);
    if (this.AddType === AddRow.LAST_EXPLAINS_LIMIT) rowUids.push(NO_TEAM);
    const hasMoved = this.rowUids.some((uid, row) => row < rowUids.length && uid !== rowUids[row]);
    if (hasMoved) this.rowsMovedAt = timer.now;
    this.rowUids = rowUids;
  }

  /**
   * Keeps each team in its row, because orders go to the team in the selected row. A new team takes the place of the
   * row that added it.
   */
  private keepRows(teams: PlayerGroupsItemData[]): PlayerGroupsItemData[] {
    const { rowUids } = this;
    const newTeams = teams.filter(({ nUID }) => !rowUids.includes(nUID));
    const listedTeams = rowUids.flatMap((uid) => teams.find(({ nUID }) => nUID === uid) ?? []);
    const replacesFirstRow = rowUids[0] === NO_TEAM && this.AddType !== AddRow.FIRST_ADDS_TEAM;
    return replacesFirstRow ? [...newTeams, ...listedTeams] : [...listedTeams, ...newTeams];
  }

  /**
   * Whether rows have moved a moment ago, for example because a team above them has returned home. Presses are then
   * ignored, because the player may have meant another team.
   */
  private get haveRowsJustMoved(): boolean {
    return timer.now - this.rowsMovedAt < MOVED_ROW_LOCK_MS;
  }

  /** The row with which the player can add a team or, at his present limit, learn how to raise it. */
  private IsCreateMarching(teams: number, maxTeams: number): AddRow {
    if (teams < maxTeams) return AddRow.FIRST_ADDS_TEAM;
    return teams < ResouMapData.MAX_TEAM_NUM ? AddRow.LAST_EXPLAINS_LIMIT : AddRow.NONE;
  }

  /** Draws the rows, and makes the list as high as they need. A folded list has no rows. */
  private layOut(teams: readonly Team[]): void {
    const { list } = this;
    const isFolded = this.view.getController('Show').selectedIndex === 1;
    const additionalRows = this.AddType === AddRow.NONE ? 0 : 1;
    const rows = isFolded ? 0 : teams.length + additionalRows;
    const { height } = list.roomFor(Math.min(rows, MAX_VISIBLE_ROWS));
    if (!isFolded) {
      list.numItems = rows;
      if (list.scrollPane) list.scrollPane.bouncebackEffect = rows > MAX_VISIBLE_ROWS;
      this.scrollToSelected(teams);
    }
    this.changeHeight(height, isFolded);
  }

  /** Scrolls to the selected team after the player or another class has selected it. */
  private scrollToSelected(teams: readonly Team[]): void {
    const { CurrTeamUid: selected } = ResouMapData;
    const rowsBefore = this.AddType === AddRow.FIRST_ADDS_TEAM ? 1 : 0;
    const row = teams.findIndex(({ nUID }) => nUID === selected) + rowsBefore;
    if (row >= this.list.numItems || this.SelectedUID === selected) return;
    this.SelectedUID = selected;
    this.list.scrollToView(row, true);
  }

  /**
   * Animates the height of the list. The rows of a folded list disappear at the end. Called several times a second, so
   * an animation that already runs in the same direction continues.
   */
  private changeHeight(height: number, isFolded: boolean): void {
    const { list } = this;
    const direction = Math.sign(height - list.height);
    const isAnimationRunning = direction === this.heightDirection;
    if (!direction || isAnimationRunning) return;
    this.heightDirection = direction;
    Tween.clearAll(list);
    const done = Callback.of(this, () => {
      this.heightDirection = 0;
      if (isFolded) list.numItems = 0;
      GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
    });
    Tween.to(list, { height }, FOLDING_MS, Ease.linear, done);
  }

  // Drawing the rows

  private teamOf(row: number): Team | null {
    const rowsBefore = this.AddType === AddRow.FIRST_ADDS_TEAM ? 1 : 0;
    return this.gGroupsArray[row - rowsBefore] ?? null;
  }

  private marchOf(team: Team): MarchingClass | null {
    return 'gettMarchingData' in team ? team.gettMarchingData() : ResouMapData.getMarchingDataByGroupUid(team.nUID);
  }

  /** Draws a row of the list: a team, or the row that adds a team. */
  private MarchingListRenderer(index: number, row: Row): void {
    const team = this.teamOf(index);
    row.offAll(this);
    const area = row.getChild('btn_click');
    area.offAll(this);
    area.onClick(this, this.tap, [index]);
    if (team) this.showTeam(row, team);
    else this.showAddRow(row);
  }

  private showAddRow(row: Row): void {
    row.setPage('c_Show', RowPage.ADD_TEAM);
    row.setPage('c_1', this.AddType === AddRow.LAST_EXPLAINS_LIMIT);
    // Rows are reused: remove the marks of the team that this row has shown before.
    for (const mark of ['c_autopick', 'c_buff', 'c_battle', 'teamstatus'] as const) row.setPage(mark, false);
  }

  /** Draws a team. The player can drag it onto the map, or recall it. */
  private showTeam(row: Row, team: Team): void {
    const area = row.getChild('btn_click');
    area.on('down', this, (info: PointerInfo) => this.teamOut.watch(info, area, () => this.selectForOrder(team.nUID)));
    const recall = row.getChild('btn_Less');
    recall.offAll(this);
    recall.onClick(this, this.DismissGroups, [team]);
    const [leaderId] = team.aryValidHeroID;
    const quality = HeroData.getHeroById(leaderId)?.potential ?? 0;
    const isSelected = team.nUID === ResouMapData.CurrTeamUid;
    const isAutomatic = 'autoInfo' in team && team.autoInfo.autoState > 0;
    row.setPage('c_Show', isSelected ? RowPage.SELECTED_TEAM : RowPage.TEAM);
    row.setPage('c_autopick', isAutomatic);
    row.getChild('loader_content').url = ResConfig.getHeroHeadUrl(leaderId);
    // Background 1 belongs to quality 0.
    row.getChild('lod_bg').url = ComSlot.ICON_BG[quality + 1];
    ComFunConfig.getzZICON(row.getChild('lod_quality'), quality);
    row.getChild('text_name').text = team.strName;
    const march = this.marchOf(team);
    if (march) this.showMarch(row, team, march);
    else this.showIdle(row, team);
  }

  /** Shows the health of a team on the map, what it is doing, and its remaining time. */
  private showMarch(row: Row, team: Team, march: MarchingClass): void {
    const secondsLeft = march.estimateTime - CharData.time;
    row.getChild('text_Time').text = secondsLeft > 0 ? TimeUtil.numberToTime(secondsLeft) : '';
    const bar = row.getChild('bar_HP');
    bar.max = FULL_HEALTH;
    bar.value = march.HpPer;
    this.showAlarm(row, !!march.isBeAtk);
    this.showBuffs(row, team);
    const isDefeated = march.HpPer <= 0;
    row.getChild('loader_content').grayed = isDefeated;
    // When the team is back at home, an animation shows its revival.
    if (isDefeated) team.isPlayAni = true;
    row.setPage('teamstatus', this.statusOf(march));
  }

  private statusOf(march: MarchingClass): number {
    if (march.HpPer <= 0) return RMap_MarchingPanel.MARCHING_STATUS_FAIL;
    if (march.getMarchIsAtk()) return RMap_MarchingPanel.MARCHING_STATUS_BATTLE;
    return RMap_MarchingPanel.BY_STATUS[march.status] ?? RMap_MarchingPanel.MARCHING_STATUS_BATTLE;
  }

  /** Shows a team that has no march on this map: it is at home, or fights in a city war. */
  private showIdle(row: Row, team: Team): void {
    row.setPage('teamstatus', this.isKingWar ? IDLE_IN_KING_WAR : IDLE_ON_TREASURE_MAP);
    row.getChild('lbl_Zzz').getChild('title').text = TemplateReader.getLanguageById(
      isInCityWar(team) ? IN_CITY_WAR_TEXT : IDLE_TEXT,
    );
    row.getChild('loader_content').grayed = false;
    const bar = row.getChild('bar_HP');
    bar.max = FULL_HEALTH;
    // During the tutorial, teams at home look unhurt.
    bar.value = SysGameConfig.GUIDE_ONGOING ? FULL_HEALTH : team.HpPer;
    row.setPage('c_buff', false);
    this.showAlarm(row, false);
    this.showRevival(row, team);
  }

  /** Plays an effect over the portrait of a team, once after the team was defeated. */
  private showRevival(row: Row, team: Team): void {
    const isRevived = team.isPlayAni;
    if (!isRevived) return;
    team.isPlayAni = false;
    const url = ResConfig.getEffectUrl('revive');
    const effect = new FrameAnimation();
    effect.scale.set(REVIVAL.scale);
    effect.position.set(REVIVAL.x, REVIVAL.y);
    effect.events.on('complete', effect, effect.destroy);
    row.getChild('lod_tx').node.addChild(effect);
    effect.loadAtlas(
      url,
      Callback.of(effect, () => effect.play(url, 0, false)),
    );
  }

  /** Blinks while the team is under attack. */
  private showAlarm(row: Row, isUnderAttack: boolean): void {
    row.setPage('c_battle', isUnderAttack);
    const blink = row.getTransition('t_battle');
    if (isUnderAttack && !blink.playing) blink.repeat();
    else if (!isUnderAttack) blink.stop();
  }

  /** Shows the effects that strengthen the team. */
  private showBuffs(row: Row, team: Team): void {
    const map = this.isKingWar ? FunctionManageIdx.DYNASTY_HEGMONY : FunctionManageIdx.RMAP;
    const key = 'RMapHeroUIDS' in team ? team.heroUidStr : team.nUID;
    const buffs = BuffLogic.getGroupBuffArr(map, key) ?? [];
    row.setPage('c_buff', buffs.length > 0);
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

  /** The first tap on a team selects it. The next one shows it on the map. */
  private tap(index: number): void {
    if (this.haveRowsJustMoved) return;
    const team = this.teamOf(index);
    if (!team) this.addTeam();
    else if (team.nUID === ResouMapData.CurrTeamUid) this.showOnMap(team);
    else {
      ResouMapData.CurrTeamUid = team.nUID;
      this.MarchingUpData();
    }
  }

  /** Moves the view to a team. A team without a march is at home, in its start area. */
  private showOnMap(team: Team): void {
    const march = this.marchOf(team);
    if (!march) this.showStartArea();
    else if (this.isKingWar && march.HpPer <= 0) prompt(REVIVES_IN_TEXT, this.timeToRevival(march));
    else ResouMapData.TiledResInt?.MapMarchingJump(march.heroUIdsStr);
  }

  /** Lets the player choose a troop group for the map, or explains how to get more teams. */
  private addTeam(): void {
    if (this.AddType === AddRow.LAST_EXPLAINS_LIMIT) {
      openPanel(PanelManageIdx.RMAP_CREATE_TROOP);
      return;
    }
    openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
      nFormationID: BattleType.COMBAT_TYPE_LS,
      nType: HeroState.RMAP,
      caller: this,
      method: (group: PlayerGroupsItemData) => (ResouMapData.CurrTeamUid = group.nUID),
    });
  }

  private timeToRevival(march: MarchingClass): string {
    return TimeUtil.numberToTime1(Math.max(0, march.estimateTime - CharData.time));
  }

  /** Shows the start area, where teams without a march are. */
  private showStartArea(): void {
    const variant = ResouMapData.TiledResInt?.MapType ?? 0;
    const area = ResouMapData.getBirthStatus(variant).get(RMap_QuickReturn.GuidelinesBirthID);
    if (!area) return;
    ResouMapData.TiledResInt?.MapJumpToPixelPoint(area.pixelPoint.x, area.pixelPoint.y);
    prompt(AT_HOME_TEXT);
  }

  /** Selects a team that is to be dragged or recalled. Returns whether it can get an order. */
  private selectForOrder(uid: Team['nUID']): boolean {
    const team = this.gGroupsArray.find(({ nUID }) => nUID === uid);
    if (!team) return false;
    ResouMapData.CurrTeamUid = uid;
    this.MarchingUpData();
    const march = this.marchOf(team);
    const isFighting = march?.getMarchIsAtk();
    if (isFighting) return false;
    return march ? this.canOrderMarch(march, team.strName) : canOrderIdle(team);
  }

  /** Whether a march that is not fighting can get an order. If not, tells the player why. */
  private canOrderMarch(march: MarchingClass, teamName: string): boolean {
    const carriesGrail = march.holyGrailId === SysGameConfig.HEGEMONY_GRAIL;
    const isDefeated = march.HpPer <= 0;
    if (!carriesGrail && !isDefeated) return true;
    if (carriesGrail) prompt(Text.GRAIL_BEARER_STAYS);
    else if (this.isKingWar) prompt(REVIVES_IN_TEXT, this.timeToRevival(march));
    else prompt(Text.TEAM_BEATEN, teamName);
    return false;
  }

  /** Called by the button that sends a team home. In the king war the player has teams that are no troop groups. */
  private DismissGroups(team: Team): void {
    if (this.haveRowsJustMoved) return;
    const isTroopGroup = 'autoInfo' in team;
    if (isTroopGroup) {
      this.recallGroup(team);
      return;
    }
    const canGetOrder = this.selectForOrder(team.nUID);
    if (canGetOrder) ResouMapLogic.sendTreasureRecallMarch(team.nUID);
  }

  /** Ends the automatic orders of a troop group, and calls it back from the map. */
  private recallGroup(group: PlayerGroupsItemData): void {
    const isFightingForCity = isInCityWar(group);
    const isSentAutomatically = group.autoInfo.autoState === AutoState.RMAP;
    if (isFightingForCity || isSentAutomatically) PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);
    if (!isFightingForCity) PlayerGroupsLogic.sendGroupsStatusReq(group.nUID, HeroCityWarState.NORMAL);
  }
}
