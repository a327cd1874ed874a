import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { AutoState } from '../AutoState';
import { HeroState } from '../HeroState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { PlayerGroupsLogic, FieldRecall } from '../PlayerGroupsLogic';
import { Force_AutoBase } from './Force_AutoBase';
import { drawEmpty, drawFieldGroup, type Slot, SlotState } from './slots';

/** Number of teams that the player can have on the field map. */
export const fieldTeams = (): number => ManageBasis.PropertySLogic.getTotalAttr(GameDataConfig.PROPENTY_S_TYPE_UNIT);

/** Recalls a group from the field map. A group that is still in a city war stays there, and only loses its orders. */
export function endOrders({ nUID, nState }: PlayerGroupsItemData): void {
  if (nState === HeroState.CITY_WAR) PlayerGroupsLogic.sendCancelAutoGroupsReq([nUID]);
  else PlayerGroupsLogic.sendRecallQHMarch([nUID], FieldRecall.GIVEN_GROUPS);
}

/** Page of the troop window for the automatic dispatch to the field map: groups gather resources and hunt monsters. */
export class Force_AutoRMap extends Force_AutoBase {
  readonly autoType = AutoState.RMAP;
  protected readonly panel = PanelManageIdx.FORCE_AUTO_RMap;
  private teamMaxNum = 0;

  protected slots() {
    const most = (this.teamMaxNum = fieldTeams());
    const groups = PlayerGroupsData.inst.getRMapGroupsArray();
    // While the player can still get more teams, one further slot shows him how.
    const canGetMore = most < ResouMapData.MAX_TEAM_NUM;
    return { groups, most, shown: canGetMore ? most + 1 : most };
  }

  /** Draws a slot: empty, with a group, or the last one, which shows how to get more teams. */
  protected onItemRenderer(index: number, slot: Slot): void {
    const group = this.slotGroups[index];
    slot.getChild('btn_click').offAll(this).onClick(this, this.onClickGroup, [index]);
    const isExtraSlot = index === this.teamMaxNum;
    if (isExtraSlot) drawEmpty(slot, SlotState.MORE);
    else if (!group) drawEmpty(slot);
    else {
      drawFieldGroup(slot, group);
      slot.getChild('btn_delete').offAll(this).onClick(this, this.deleteTeam, [group]);
    }
  }

  private onClickGroup(index: number): void {
    const group = this.slotGroups[index];
    const isExtraSlot = index === this.teamMaxNum;
    if (isExtraSlot) openPanel(PanelManageIdx.RMAP_CREATE_TROOP);
    else openPanel(PanelManageIdx.FORCE_AUTO_RMap, group ? { groupsArr: [group] } : {});
  }

  private deleteTeam(group: PlayerGroupsItemData): void {
    endOrders(group);
  }

  protected recall(): void {
    const uids = this.atuoCityGroupsArr.map(({ nUID }) => nUID);
    PlayerGroupsLogic.sendRecallQHMarch(uids, FieldRecall.WHOLE_DISPATCH);
  }
}
