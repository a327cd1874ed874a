import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { otherAnswer } from '../core/otherAnswer';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { CityData } from '../worldmap/CityData';
import { CityWarLogic } from './CityWarLogic';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

const ATTACK = 1;

/** The player has the right to call his legion to the city, and wants to be asked. */
export function mayCallLegion(cityId: number): boolean {
  return (
    !SysGameConfig.GUIDE_ONGOING &&
    !CityData.inst.getCityInfo(cityId)?.isFire() &&
    CityData.isAllowFire(cityId) &&
    TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, LegionData.inst.ownJob)?.declare === 1 &&
    LegionData.isAutoFire() &&
    CityData.isNormalCity(cityId)
  );
}

/** Sends a group into the war for a city, after what there is to ask; `sent` runs when it goes. */
export function sendToWar(group: PlayerGroupsItemData, cityId: number, side: number, sent: () => void): void {
  const go = (callsLegion: boolean) =>
    askForLevel(cityId, side, () => {
      CityWarLogic.dispatchGroup(side, '', group.nUID, callsLegion);
      sent();
    });
  if (side !== ATTACK || group.nState === HeroState.CAMP || !mayCallLegion(cityId)) {
    go(false);
    return;
  }
  const { inst } = LegionData;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: 1,
    checkSelected: true,
    IsMaskClick: false,
    content: TemplateReader.getLanguageById(Text.ASK_RALLY, [inst.getSurplusJihuoValue(), inst.getMaxJihuoValue()]),
    okHandler: Callback.of(null, go, [true]),
    ...otherAnswer(Text.NO, Callback.of(null, go, [false])),
  });
}

/** Cities have stronger guards with every war that they lose. */
export function askForLevel(cityId: number, side: number, go: () => void): void {
  const level = CityData.inst.getCityInfo(cityId)?.m_cityLevel ?? 0;
  const least = TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.cityLvMin ?? 0;
  if (side !== ATTACK || level <= least || level <= CharData.lv + numberSetting(Setting.CITY_LEVELS_ABOVE)) {
    go();
    return;
  }
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: 0,
    popupID: MessageBoxID.CITY_DEMOTION,
    content: TemplateReader.getLanguageById(Text.WOULD_LOSE_LEVEL, [level]),
    okHandler: Callback.of(null, go),
  });
}
