import { explain } from '../../core/explain';
import { AutoState } from '../../citywar/AutoState';
import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import type { PlayerGroupsItemData } from '../../citywar/PlayerGroupsItemData';
import { PlayerGroupsLogic } from '../../citywar/PlayerGroupsLogic';
import { BattleType } from '../../core/BattleType';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { PropertySLogic } from '../../player/PropertySLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { RMap_QuickReturn } from '../marches/RMap_QuickReturn';
import { TeamOut } from './TeamOut';
import { slideAway } from './slideAway';
import { AddRow, isTroopGroup, ListedTeams, marchOf, type Team } from './ListedTeams';
import { FOLDING_MS, ListHeight } from './ListHeight';
import { type TeamRow, drawAddRow, drawTeam, isInCityWar } from './teamRow';

// The list of the player's teams at the edge of a field map. On the treasure map his teams are troop groups, in the
// king war they are teams for this war only. A team that is on the map also has a march there.
//
// `MarchingUpData` runs several times a second: it finds the teams, selects one of them (`ResouMapData.CurrTeamUid`),
// and draws the rows. Orders on the map go to the selected team. So a team keeps its row, and taps are ignored for a
// moment after a row has got another team.

const REFRESH_MS = 200;
const MAX_VISIBLE_ROWS = 4;
/**
 * Width in pixels of the shortcut buttons at the right edge of the treasure map. The list of teams is to the left of
 * them.
 */
const SHORTCUTS_WIDTH = 104;
/** Distance of the list from the right edge of the screen on the maps of the king war, which have no shortcuts. */
const WAR_MARGIN = 10;
const AT_HOME_TEXT = 800273;
/** Pages of the controller `Show`, which folds the list. */
enum Fold {
  OPEN,
  FOLDED,
}

/**
 * List of the player's teams at the edge of the field maps. A team can be selected, followed, dragged to a target, or
 * recalled.
 */
export class RMap_MarchingPanel extends QF_Window<'Resource/MarchingPanel'> {
  /** Not the selected team, but the one to which the list has scrolled last. */
  SelectedUID: number | string = -1;
  /** The teams and their rows, as `MarchingUpData` has last found them. */
  private teams = new ListedTeams();
  private readonly list = this.view.getChild('list');
  /** Drags a team from its row onto the map. */
  private readonly teamOut = new TeamOut(() => this.list.scrollPane?.cancelDragging());
  private readonly listHeight = new ListHeight(this.list);

  constructor() {
    super('Resource/MarchingPanel', { autoCenter: false });
    this.removeMask();
    const { view, list } = this;
    list.setRenderer(this, this.MarchingListRenderer);
    view.getChild('btn_expand').onSwitch(this, this.fold);
    const help = view.getChild('btn_tips');
    help.visible = !SysGameConfig.NOSHOWPAYFLAG;
    help.onClick(this, () => explain(Text.MARCHING_HELP, help));
    // Closes the open menus of the main interface.
    view.on('down', this, () => GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP));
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
    // The rows of the last visit would count as moved, and a moved row ignores presses for a moment.
    this.teams = new ListedTeams();
    this.MarchingUpData();
    timer.loop(REFRESH_MS, this, this.MarchingUpData);
    GameEventManager.on(GameEventType.MAP_HIDE_ANI_CHANGE, this, this.UIChange);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.listHeight.stop();
    GameEventManager.offAllCaller(this);
    this.teamOut.deleteTeamDrag();
  }

  override resize(): void {
    super.resize();
    if (!this.view) return;
    this.view.setPivot(1, 0.5, true);
    const middle = CharData.isSmallGame() ? 0.55 : 0.5;
    const edge = SysGameConfig.NotchRight + (this.isKingWar ? WAR_MARGIN : SHORTCUTS_WIDTH);
    this.view.setXY(stage.width - edge, stage.height * middle);
  }

  /** Slides the list off the screen, or back (`show`). `variant`: which of its two animations is played. */
  UIChange(variant: number, show: boolean, offset = 0): void {
    slideAway(this.view, variant ? 'ani_hide1' : 'ani_hide', show, offset);
  }

  /** Folds or unfolds the list of teams. During the animation, other classes measure the list again and again. */
  private fold(): void {
    const page = this.view.getController('Show');
    page.selectedIndex = page.selectedIndex === Fold.FOLDED ? Fold.OPEN : Fold.FOLDED;
    const measure = () => GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
    timer.loop(50, this, measure);
    timer.once(FOLDING_MS, this, () => timer.clear(this, measure));
  }

  /** Called several times a second: finds the player's teams, and draws them. */
  MarchingUpData(): void {
    if (!ResouMapData.TiledResInt) return;
    const { teams } = this;
    // On the treasure map, technologies and the VIP level raise the number of teams.
    const maxTeams = this.isKingWar
      ? numberSetting(Setting.KING_WAR_TEAMS)
      : PropertySLogic.inst.getTotalAttr(GameDataConfig.PROPENTY_S_TYPE_UNIT);
    teams.update(this.isKingWar, maxTeams);
    // If the selected team is gone, the first one is selected.
    const isSelectedListed = teams.gGroupsArray.some(({ nUID }) => nUID === ResouMapData.CurrTeamUid);
    if (!isSelectedListed) ResouMapData.CurrTeamUid = teams.gGroupsArray[0]?.nUID ?? 0;
    this.draw(maxTeams);
  }

  /** Draws the rows, and makes the list as high as they need. A folded list has no rows. */
  private draw(maxTeams: number): void {
    const { view, list, teams } = this;
    const countText = view.getChild('text_teamcount');
    const text = `${teams.gGroupsArray.length}/${maxTeams}`;
    if (countText.text !== text) countText.text = text;

    const isFolded = view.getController('Show').selectedIndex === Fold.FOLDED;
    const rows = isFolded ? 0 : teams.rowCount;
    const { height } = list.roomFor(Math.min(rows, MAX_VISIBLE_ROWS));
    if (!isFolded) {
      list.numItems = rows;
      if (list.scrollPane) list.scrollPane.bouncebackEffect = rows > MAX_VISIBLE_ROWS;
      // Scrolls to the selected team once after the player or another class has selected it.
      const { CurrTeamUid: selectedTeam } = ResouMapData;
      const { SelectedUID: lastScrolledTo } = this;
      const selectedRow = teams.rowOf(selectedTeam);
      if (selectedRow >= 0 && lastScrolledTo !== selectedTeam) {
        this.SelectedUID = selectedTeam;
        list.scrollToView(selectedRow, true);
      }
    }
    this.listHeight.animateTo(height, () => {
      // The rows of a folded list disappear at the end.
      if (isFolded) list.numItems = 0;
      GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
    });
  }

  /** Draws a row of the list: a team, which the player can drag onto the map or recall, or the row that adds a team. */
  private MarchingListRenderer(index: number, row: TeamRow): void {
    const team = this.teams.teamIn(index);
    row.offAll(this);
    const area = row.getChild('btn_click');
    area.offAll(this);
    area.onClick(this, this.tap, [index]);
    if (!team) {
      drawAddRow(row, this.teams.AddType === AddRow.LAST_EXPLAINS_LIMIT);
      return;
    }
    drawTeam(row, team, marchOf(team));
    // A finger that leaves the row drags the team onto the map.
    area.on('down', this, (info: PointerInfo) => this.teamOut.watch(info, area, () => this.selectForOrder(team.nUID)));
    const recall = row.getChild('btn_Less');
    recall.offAll(this);
    recall.onClick(this, this.DismissGroups, [team]);
  }

  // Taps on a row

  /** The first tap on a team selects it. The next one shows it on the map. */
  private tap(index: number): void {
    if (this.teams.haveRowsJustMoved) return;
    const team = this.teams.teamIn(index);
    if (!team) this.addTeam();
    else if (team.nUID === ResouMapData.CurrTeamUid) this.showOnMap(team);
    else this.select(team);
  }

  private select(team: Team): void {
    ResouMapData.CurrTeamUid = team.nUID;
    this.MarchingUpData();
  }

  /** Moves the view to a team. A team without a march is at home, in its start area. */
  private showOnMap(team: Team): void {
    const map = ResouMapData.TiledResInt;
    const march = marchOf(team);
    if (march) {
      const isDefeatedInWar = !isTroopGroup(team) && march.HpPer <= 0;
      if (isDefeatedInWar) prompt(Text.TEAM_REVIVES, timeToRevival(march));
      else map?.MapMarchingJump(march.heroUIdsStr);
      return;
    }
    // `GuidelinesBirthID`: id of the start area of the player's side.
    const startArea = ResouMapData.getBirthStatus(map?.MapType ?? 0).get(RMap_QuickReturn.GuidelinesBirthID);
    if (!startArea) return;
    map?.MapJumpToPixelPoint(startArea.pixelPoint.x, startArea.pixelPoint.y);
    prompt(AT_HOME_TEXT);
  }

  /** Lets the player choose a troop group for the map, or explains how to get more teams. */
  private addTeam(): void {
    if (this.teams.AddType === AddRow.LAST_EXPLAINS_LIMIT) {
      // In spite of its name, this window only explains how to get more teams.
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

  /** Called when the player starts to drag a team, or sends it home. Returns whether the team can get an order. */
  private selectForOrder(uid: Team['nUID']): boolean {
    // The team may have gone since its row was drawn.
    const team = this.teams.gGroupsArray.find(({ nUID }) => nUID === uid);
    if (!team) return false;
    this.select(team);
    return canGetOrder(team);
  }

  /** Called by the button that sends a team home. */
  private DismissGroups(team: Team): void {
    if (this.teams.haveRowsJustMoved) return;
    const isInKingWar = !isTroopGroup(team);
    if (isInKingWar) {
      if (this.selectForOrder(team.nUID)) ResouMapLogic.sendTreasureRecallMarch(team.nUID);
      return;
    }
    if (isInCityWar(team)) {
      PlayerGroupsLogic.sendCancelAutoGroupsReq([team.nUID]);
      return;
    }
    // A group that is still sent automatically would set out again at once.
    const isSentAutomatically = team.autoInfo.autoState === AutoState.RMAP;
    if (isSentAutomatically) PlayerGroupsLogic.sendCancelAutoGroupsReq([team.nUID]);
    PlayerGroupsLogic.sendGroupsStatusReq(team.nUID, HeroCityWarState.NORMAL);
  }
}

/** Whether a team can get an order. If not, tells the player why, unless he sees that the team is fighting. */
function canGetOrder(team: Team): boolean {
  const march = marchOf(team);
  if (!march) {
    const isBusy = isInCityWar(team);
    if (isBusy) prompt(Text.TEAM_IN_CITY_WAR);
    return !isBusy;
  }
  const isFighting = march.getMarchIsAtk();
  if (isFighting) return false;
  const carriesGrail = march.holyGrailId === SysGameConfig.HEGEMONY_GRAIL;
  const isDefeated = march.HpPer <= 0;
  if (carriesGrail) prompt(Text.GRAIL_BEARER_STAYS);
  else if (isDefeated && isTroopGroup(team)) prompt(Text.TEAM_BEATEN, team.strName);
  else if (isDefeated) prompt(Text.TEAM_REVIVES, timeToRevival(march));
  return !carriesGrail && !isDefeated;
}

const timeToRevival = (march: MarchingClass): string =>
  TimeUtil.numberToTime1(Math.max(0, march.estimateTime - CharData.time));
