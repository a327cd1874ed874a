import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { timer } from '../engine/Timers';
import { LegionLogic } from '../legion/LegionLogic';
import { Page } from '../ui/framework/Page';
import { withdraw } from './callBack';
import { followMarch, goToWar, toWarOf } from './groupPlaces';
import { drawGroup, drawNewGroup, type GroupRow, ROWS_BEFORE_GROUPS } from './groupRow';
import { GroupRows } from './GroupRows';
import { chooseTeam, moreGroups } from './groupTeam';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';

const BARRACKS_TAB = 5;

/** Pages of the controller `c_state`, which selects the texts and buttons in the row of a group. */
enum GroupPage {
  IDLE = 1,
  MARCHING = 2,
  IN_WAR = 3,
  IN_BARRACKS = 4,
  BEATEN = 5,
  SETTING_OUT = 21,
  AUTOMATIC = 27,
}

/**
 * Page of the troop window that lists all troop groups of the player, those at home first. A troop group is a named team of
 * heroes that is sent as one, for example into a city war or to the field map.
 *
 * The first row forms a new group. Each other row shows where its group is (`pageOf`) and has two buttons: the first calls
 * the group home, and the second opens the place where the group is. `update` draws the list after each change.
 */
export class Force_Groups extends Page<'Force/Force_Team'> {
  private readonly m_List = this.view.getChild('lst_team');
  private m_aryGroups: PlayerGroupsItemData[] = [];
  /** Keeps each group in its row while the page is open. */
  private readonly rows = new GroupRows();

  constructor() {
    super('Force/Force_Team');
    this.m_List.setVirtual();
    this.m_List.setRenderer(this, this.onItemRenderer);
    this.view.getChild('btn_recruit').onClick(this, () => openPanel(PanelManageIdx.PUB_DLG));
    this.view.getChild('btn_form').onClick(this, () => chooseTeam());
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.rows.sortAnew();
    this.update();
    GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, this, this.updateSoon);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Several groups often change at once: redraw only once. */
  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  update(): void {
    this.m_aryGroups = this.rows.update(PlayerGroupsData.inst.getGroupsArray().sort((a, b) => this.onSortGroup(a, b)));
    this.m_List.numItems = ROWS_BEFORE_GROUPS + this.m_aryGroups.length;
    this.view.getChild('gro_first').visible = !this.m_aryGroups.length;
    // The step that the player can take now has the gold button.
    const hasEnoughHeroes = moreGroups() > 0;
    this.view.getChild('btn_recruit').setPage('c_next', !hasEnoughHeroes);
    this.view.getChild('btn_form').setPage('c_next', hasEnoughHeroes);
  }

  onSortGroup(a: PlayerGroupsItemData, b: PlayerGroupsItemData): number {
    return a.nState - b.nState || a.nCreateTime - b.nCreateTime || a.nUID - b.nUID;
  }

  /** Draws the first row, which forms a new group, or the row of one of the player's groups. */
  private onItemRenderer(index: number, row: GroupRow): void {
    const group = this.m_aryGroups[index - ROWS_BEFORE_GROUPS];
    // Rows are reused: this one may have formed a new group until now.
    row.offAll(this);
    if (!group) {
      drawNewGroup(row);
      row.onClick(this, () => chooseTeam());
      return;
    }
    row.setPage('c_state', pageOf(group));
    drawGroup(row, group);
    row.getChild('btn_item0').offAll(this).onClick(this, this.onClickJump, [group.nUID, callHomeOrDismiss]);
    row.getChild('btn_item1').offAll(this).onClick(this, this.onClickJump, [group.nUID, changeOrVisit]);
  }

  /** Called when the player taps a button in the row of a group. `act`: what this button does. */
  private onClickJump(uid: number, act: (group: PlayerGroupsItemData) => void): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    if (group) act(group);
  }
}

/** What the row of a group shows: where the group is, and what the player can do with it there. */
export function pageOf({ nState, nStateSecond }: PlayerGroupsItemData): GroupPage {
  if (nState === HeroState.NORMAL)
    return nStateSecond === HeroCityWarState.RMAP ? GroupPage.SETTING_OUT : GroupPage.IDLE;
  if (nState === HeroState.CAMP) return GroupPage.IN_BARRACKS;
  if (nState === HeroState.CITY_AUTO) return GroupPage.AUTOMATIC;
  if (nStateSecond === HeroCityWarState.DEAD) return GroupPage.BEATEN;
  return nState === HeroState.CITY_WAR ? GroupPage.IN_WAR : GroupPage.MARCHING;
}

/** Calls a group home from where it is. Dismisses a group that is at home. */
function callHomeOrDismiss(group: PlayerGroupsItemData): void {
  // Ignore a repeated tap: the button that has just called a group home now dismisses the group.
  if (isRepeatedTap()) return;
  switch (pageOf(group)) {
    case GroupPage.IDLE:
    case GroupPage.SETTING_OUT:
      PlayerGroupsLogic.sendGroupsDismissGroupsReq(group.nUID);
      break;
    case GroupPage.IN_WAR:
      withdraw(group);
      break;
    case GroupPage.IN_BARRACKS:
      LegionLogic.sendBarracksDelete(group.nBattleUID);
      break;
    case GroupPage.AUTOMATIC:
      PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);
      break;
    default:
      // Marching and fallen groups do not have this button: the row still shows the group's previous state.
      changeOrVisit(group);
  }
}

/** Opens the place where a group is, such as its war or its march. For a group at home, lets the player change it. */
function changeOrVisit(group: PlayerGroupsItemData): void {
  switch (pageOf(group)) {
    case GroupPage.IDLE:
      chooseTeam(group.nUID);
      break;
    case GroupPage.IN_BARRACKS:
      openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: BARRACKS_TAB });
      break;
    case GroupPage.AUTOMATIC:
      toWarOf(group.autoInfo.autoCityInfo.curCityId);
      break;
    default:
      if (group.nState === HeroState.CITY_WAR) goToWar(group.getCityID());
      else followMarch(group);
  }
}
