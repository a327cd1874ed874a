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
import { drawGroup, drawNewGroup, type GroupRow } from './groupRow';
import { GroupRows } from './GroupRows';
import { chooseTeam } from './groupTeam';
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

export function pageOf({ nState, nStateSecond }: PlayerGroupsItemData): GroupPage {
  if (nState === HeroState.NORMAL)
    return nStateSecond === HeroCityWarState.RMAP ? GroupPage.SETTING_OUT : GroupPage.IDLE;
  if (nState === HeroState.CAMP) return GroupPage.IN_BARRACKS;
  if (nState === HeroState.CITY_AUTO) return GroupPage.AUTOMATIC;
  if (nStateSecond === HeroCityWarState.DEAD) return GroupPage.BEATEN;
  return nState === HeroState.CITY_WAR ? GroupPage.IN_WAR : GroupPage.MARCHING;
}

/** Page of the troop window that lists all troop groups of the player, those at home first. */
export class Force_Groups extends Page<'Force/Force_Team'> {
  private readonly m_List = this.view.getChild('lst_team');
  private m_aryGroups: PlayerGroupsItemData[] = [];
  private readonly rows = new GroupRows();

  constructor() {
    super('Force/Force_Team');
    this.m_List.setVirtual();
    this.m_List.setRenderer(this, this.onItemRenderer);
    this.view.getChild('btn_form').onClick(this, () => chooseTeam());
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.rows.clear();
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
    this.m_List.numItems = this.m_aryGroups.length + 1;
    this.view.getChild('gro_first').visible = !this.m_aryGroups.length;
  }

  onSortGroup(a: PlayerGroupsItemData, b: PlayerGroupsItemData): number {
    return a.nState - b.nState || a.nCreateTime - b.nCreateTime || a.nUID - b.nUID;
  }

  private onItemRenderer(index: number, row: GroupRow): void {
    const group = this.m_aryGroups[index - 1];
    row.offAll(this);
    if (!group) {
      drawNewGroup(row);
      row.onClick(this, () => chooseTeam());
      return;
    }
    row.setPage('c_state', pageOf(group));
    drawGroup(row, group);
    for (const [button, name] of (['btn_item0', 'btn_item1'] as const).entries())
      row.getChild(name).offAll(this).onClick(this, this.onClickJump, [group.nUID, button]);
  }

  private onClickJump(uid: number, button: number): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    const isFirst = button === 0;
    // Ignore a repeated tap: the button that has just called a group home now dismisses the group.
    if (!group || (isFirst && isRepeatedTap())) return;
    switch (pageOf(group)) {
      case GroupPage.IDLE:
        if (isFirst) PlayerGroupsLogic.sendGroupsDismissGroupsReq(uid);
        else chooseTeam(uid);
        break;
      case GroupPage.SETTING_OUT:
        if (isFirst) PlayerGroupsLogic.sendGroupsDismissGroupsReq(uid);
        else followMarch(group);
        break;
      case GroupPage.IN_WAR:
        if (isFirst) withdraw(group);
        else goToWar(group.getCityID());
        break;
      case GroupPage.IN_BARRACKS:
        if (isFirst) LegionLogic.sendBarracksDelete(group.nBattleUID);
        else openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: BARRACKS_TAB });
        break;
      case GroupPage.AUTOMATIC:
        if (isFirst) PlayerGroupsLogic.sendCancelAutoGroupsReq([uid]);
        else toWarOf(group.autoInfo.autoCityInfo.curCityId);
        break;
      default:
        if (group.nState === HeroState.CITY_WAR) goToWar(group.getCityID());
        else followMarch(group);
    }
  }
}
