import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { AutoState } from '../AutoState';
import { HeroCityWarState } from '../HeroCityWarState';
import { HeroState } from '../HeroState';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { groupsAutoNumStr } from './groupsAutoNumStr';

export type Slot = UiOf<'Force/force_slot'>;
/** Narrower slot of the windows that set up a dispatch. Its children are the same. */
export type NarrowSlot = UiOf<'Force/war_slot'>;
export const asSlot = (slot: NarrowSlot): Slot => slot as UiComponent as Slot;

/** Pages of the controller `c_state`, which shows the state of the group in a slot. */
export enum SlotState {
  EMPTY,
  MARCHING,
  LOCKED,
  CHOSEN,
  /** On the field map, but neither gathering nor hunting. */
  WITHOUT_WORK,
  WAITING,
  MORE,
  IN_CITY,
  ELSEWHERE,
  /** Sent to the field map by the player himself. Looks like a waiting group. */
  SENT_BY_PLAYER = WAITING,
}

/** Pages of the controller `c_cost`: how the player can unlock the slot. */
export enum SlotCost {
  /** The slot is open. */
  NONE,
  GOLD,
  PLAYER_LEVEL,
}

const AUTOMATIC_TEXT: TextId = 109025;
/** What a group of the automatic dispatch does on the field map. */
const WORK_TEXTS: Partial<Record<HeroCityWarState, TextId>> = {
  [HeroCityWarState.RMAP_Collection]: 109046,
  [HeroCityWarState.RMAP_Hunting]: 109047,
};

/**
 * Whether the player has the week card or the privilege card (paid subscriptions), which allow longer automatic
 * dispatches.
 */
export const hasCard = (): boolean => RechargeLogic.isWeekCard() || ActivityPrivilegeLogic.inst.m_data.open === 1;

/** Text that says that a group is at a city; empty if there is no such city. */
const placeText = (cityId: number) =>
  cityName(cityId) ? TemplateReader.getLanguageById2(Text.AT_PLACE, cityName(cityId)) : '';
export const marchOf = ({ nUID }: PlayerGroupsItemData) => ResouMapData.getMarchingDataByGroupUid(nUID, 0);

export function drawEmpty(slot: Slot, state = SlotState.EMPTY): void {
  slot.setPage('c_state', state);
  slot.setPage('c_cost', SlotCost.NONE);
  slot.getChild('loader_content').url = '';
}

/** Draws a group in a slot. `place`: text that says where the group is or what it does. */
function drawGroup(slot: Slot, group: PlayerGroupsItemData, state: SlotState, place: string): void {
  slot.setPage('c_state', state);
  slot.setPage('c_cost', SlotCost.NONE);
  slot.getChild('loader_content').url = ResConfig.getHeroHeadUrl(group.aryValidHeroID[0]);
  slot.getChild('text_teamName').text = group.strName;
  slot.getChild('text_teamPosition').text = place;
  const { autoState, autoCityInfo } = group.autoInfo;
  // Only the automatic city war tires groups.
  const canTire = autoState === AutoState.CITY || autoState === AutoState.CITY_IDLE;
  slot.getChild('text_tired').text = canTire
    ? TemplateReader.getLanguageById2(Text.TEAM_FATIGUE, autoCityInfo.curPl)
    : '';
}

/** Shows a group of the automatic city war in a slot of the window, with the city where it fights or waits. */
export function drawCityGroup(slot: Slot, group: PlayerGroupsItemData): void {
  switch (group.autoInfo.autoState) {
    case AutoState.CITY: {
      const isInCity = group.nState === HeroState.CITY_AUTO;
      drawGroup(slot, group, isInCity ? SlotState.IN_CITY : SlotState.ELSEWHERE, cityWorkText(group));
      break;
    }
    case AutoState.CITY_IDLE: {
      // The group has no new city yet, but may still be in the war for its last one.
      const lastWar = placeText(group.getCityID());
      drawGroup(slot, group, SlotState.WAITING, lastWar || TemplateReader.getLanguageById(Text.IDLE));
      break;
    }
    default:
      // The player has chosen the group for a dispatch that has not begun yet.
      drawGroup(slot, group, SlotState.CHOSEN, '');
  }
}

/** The city where a group of the automatic city war fights or waits. */
function cityWorkText(group: PlayerGroupsItemData): string {
  // Before its first city, a group may still have to return from the field map.
  const isOnFieldMap = !!marchOf(group);
  if (isOnFieldMap) return TemplateReader.getLanguageById(Text.ON_DUTY);
  return placeText(group.getCityID()) || placeText(group.autoInfo.autoCityInfo.curCityId);
}

/** Shows a group on the field map in a slot of the window, whether it was sent automatically or by hand. */
export function drawFieldGroup(slot: Slot, group: PlayerGroupsItemData): void {
  const { autoState } = group.autoInfo;
  // The player has given the group to the automatic city war, so it returns from the field map.
  const isReturning = autoState === AutoState.CITY;
  const hasNoWork = isReturning || group.nStateSecond === HeroCityWarState.NORMAL;
  const stateAtWork = autoState === AutoState.NORMAL ? SlotState.SENT_BY_PLAYER : SlotState.MARCHING;
  drawGroup(slot, group, hasNoWork ? SlotState.WITHOUT_WORK : stateAtWork, fieldWorkText(group));
}

/** What a group does on the field map. For an automatic dispatch, also says how many marches are left. */
function fieldWorkText(group: PlayerGroupsItemData): string {
  const textOf = TemplateReader.getLanguageById;
  switch (group.autoInfo.autoState) {
    case AutoState.NORMAL: {
      const march = marchOf(group);
      return march ? ResouMapData.getMarchingStatusText(march, 0) : textOf(Text.IDLE);
    }
    case AutoState.CITY:
      return textOf(Text.TO_THE_CITY);
    default:
      return textOf(WORK_TEXTS[group.nStateSecond] ?? AUTOMATIC_TEXT) + groupsAutoNumStr(group);
  }
}

/** Shows a group that the player has chosen for a dispatch which has not begun yet. */
export function drawChosen(slot: Slot, group: PlayerGroupsItemData, place = '', state = SlotState.CHOSEN): void {
  drawGroup(slot, group, state, place);
}
