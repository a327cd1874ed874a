import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { leftButtonAnswer } from '../core/leftButtonAnswer';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { CityData } from '../worldmap/CityData';
import { Side } from '../worldmap/cityRules';
import { CityWarLogic } from './CityWarLogic';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { MessageBoxKind } from '../core/MessageBoxKind';

/**
 * Whether the player is asked to call his legion to the city: his rank must allow it, and the legion must not have been
 * called there yet.
 */
export function mayCallLegion(cityId: number): boolean {
  const isAlreadyCalled = CityData.inst.getCityInfo(cityId)?.isFire();
  if (SysGameConfig.GUIDE_ONGOING || isAlreadyCalled || !CityData.isAllowFire(cityId)) return false;
  const rank = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, LegionData.inst.ownJob);
  return rank?.declare === 1 && LegionData.isAutoFire() && CityData.isNormalCity(cityId);
}

/**
 * Sends a group into a city war, after all necessary questions. A player who attacks is asked whether he also calls his
 * legion, except for a group from the legion's barracks. `onSent` is called when the group is sent.
 */
export function sendToWar(group: PlayerGroupsItemData, cityId: number, side: number, onSent: () => void): void {
  const dispatch = (callsLegion: boolean) =>
    confirmCityLevel(cityId, side, () => {
      CityWarLogic.dispatchGroup(side, '', group.nUID, callsLegion);
      onSent();
    });
  const isInBarracks = group.nState === HeroState.CAMP;
  const canCallLegion = side === Side.ATTACK && !isInBarracks && mayCallLegion(cityId);
  if (!canCallLegion) {
    dispatch(false);
    return;
  }
  const dispatchLater = (callsLegion: boolean) => Callback.of(null, dispatch, [callsLegion]);
  const { inst } = LegionData;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    checkSelected: true,
    // Only the buttons close the question, not a tap beside it.
    IsMaskClick: false,
    content: TemplateReader.getLanguageById(Text.ASK_RALLY, [inst.getSurplusJihuoValue(), inst.getMaxJihuoValue()]),
    okHandler: dispatchLater(true),
    ...leftButtonAnswer(Text.NO, dispatchLater(false)),
  });
}

/** Calls `proceed`. If the player attacks a city whose guards are far above his level, first asks him to confirm. */
export function confirmCityLevel(cityId: number, side: number, proceed: () => void): void {
  const level = CityData.inst.getCityInfo(cityId)?.m_cityLevel ?? 0;
  const lowestLevel = TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.cityLvMin ?? 0;
  const isFarAbovePlayer = level > CharData.lv + numberSetting(Setting.CITY_LEVELS_ABOVE);
  // Cities at their lowest level are attacked without a question.
  const needsQuestion = side === Side.ATTACK && isFarAbovePlayer && level > lowestLevel;
  if (!needsQuestion) {
    proceed();
    return;
  }
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: MessageBoxID.CITY_DEMOTION,
    content: TemplateReader.getLanguageById(Text.GUARDS_ARE_STRONGER, [level]),
    okHandler: Callback.of(null, proceed),
  });
}
