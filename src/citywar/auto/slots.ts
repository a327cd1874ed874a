import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { RechargeLogic } from '../../shop/RechargeLogic';
import { AutoState } from '../AutoState';
import { HeroCityWarState } from '../HeroCityWarState';
import { HeroState } from '../HeroState';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { groupsAutoNumStr } from './groupsAutoNumStr';

export type Slot = UiOf<'Force/force_slot'>;

/** Pages of the controller `c_state`, which shows the state of the group in a slot. */
export enum SlotState {
  EMPTY,
  MARCHING,
  LOCKED,
  CHOSEN,
  MAY_GO,
  WAITING,
  MORE,
  IN_CITY,
  ELSEWHERE,
}

const TO_THE_CITY_TEXT = 800105;
const AUTOMATIC_TEXT: TextId = 109025;
const GATHERING_TEXT: TextId = 109046;
const HUNTING_TEXT: TextId = 109047;

/**
 * Whether the player has the week card or the privilege card (paid subscriptions), which allow longer automatic
 * dispatches.
 */
export const hasCard = (): boolean => RechargeLogic.isWeekCard() || ActivityPrivilegeLogic.inst.m_data.open === 1;

const placeText = (id: number) => TemplateReader.getLanguageById2(Text.AT_PLACE, cityName(id));
export const marchOf = ({ nUID }: PlayerGroupsItemData) => ResouMapData.getMarchingDataByGroupUid(nUID, 0);

export function drawEmpty(slot: Slot, state = SlotState.EMPTY): void {
  slot.setPage('c_state', state);
  slot.setPage('c_cost', 0);
  slot.getChild('loader_content').url = '';
}

function drawGroup(slot: Slot, group: PlayerGroupsItemData, state: SlotState, place: string): void {
  slot.setPage('c_state', state);
  slot.setPage('c_cost', 0);
  slot.getChild('loader_content').url = ResConfig.getHeroHeadUrl(group.aryValidHeroID[0]);
  slot.getChild('text_teamName').text = group.strName;
  slot.getChild('text_teamPosition').text = place;
  const { autoState, autoCityInfo } = group.autoInfo;
  slot.getChild('text_tired').text =
    autoState === AutoState.CITY || autoState === AutoState.CITY_IDLE
      ? TemplateReader.getLanguageById2(Text.TEAM_FATIGUE, autoCityInfo.curPl)
      : '';
}

/** Shows a group of the automatic city war in a slot of the window. */
export function drawCityGroup(slot: Slot, group: PlayerGroupsItemData): void {
  const { autoState, autoCityInfo } = group.autoInfo;
  const groupCity = group.getCityID();
  if (autoState === AutoState.CITY_IDLE) {
    drawGroup(
      slot,
      group,
      SlotState.WAITING,
      cityName(groupCity) ? placeText(groupCity) : TemplateReader.getLanguageById(Text.IDLE),
    );
  } else if (autoState === AutoState.CITY) {
    const state = group.nState === HeroState.CITY_AUTO ? SlotState.IN_CITY : SlotState.ELSEWHERE;
    const city = cityName(groupCity) ? groupCity : autoCityInfo.curCityId;
    const place = marchOf(group) ? TemplateReader.getLanguageById(Text.ON_DUTY) : cityName(city) ? placeText(city) : '';
    drawGroup(slot, group, state, place);
  } else drawGroup(slot, group, SlotState.CHOSEN, '');
}

/** Shows a group on the field map in a slot of the window, whether it was sent automatically or by hand. */
export function drawFieldGroup(slot: Slot, group: PlayerGroupsItemData): void {
  const { autoState } = group.autoInfo;
  const isIdle = group.nStateSecond === HeroCityWarState.NORMAL;
  const text = TemplateReader.getLanguageById;
  if (autoState === AutoState.NORMAL) {
    const march = marchOf(group);
    const place = march ? ResouMapData.getMarchingStatusText(march, 0) : text(Text.IDLE);
    drawGroup(slot, group, isIdle ? SlotState.MAY_GO : SlotState.WAITING, place);
  } else if (autoState === AutoState.CITY) drawGroup(slot, group, SlotState.MAY_GO, text(TO_THE_CITY_TEXT));
  else {
    const work =
      { [HeroCityWarState.RMAP_Collection]: GATHERING_TEXT, [HeroCityWarState.RMAP_Hunting]: HUNTING_TEXT }[
        group.nStateSecond as number
      ] ?? AUTOMATIC_TEXT;
    const place = `${text(work)}${groupsAutoNumStr(group)}`;
    drawGroup(slot, group, isIdle ? SlotState.MAY_GO : SlotState.MARCHING, place);
  }
}

export function drawChosen(slot: Slot, group: PlayerGroupsItemData, place = '', state = SlotState.CHOSEN): void {
  drawGroup(slot, group, state, place);
}
