import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionData } from '../LegionData';

/** What freeing a city brings: the first time, with a mark when the player has it already, and each time. */
export function showCrusadeRewards(firstTime: UiList, eachTime: UiList, cityId: number): void {
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  const holiday = ManageBasis.classes.ActivityLogic?.getActivityHolidayWelfare() ?? '';
  fillRewards(eachTime, (row?.award ?? '') + holiday);
  const firsts = splitList(row?.rewards_first);
  const isTaken = LegionData.inst.m_mapTFFirstCityID[cityId] ?? false;
  firstTime.itemRenderer = (index: number, slot: UiComponent) =>
    void ComSlot.setComSlot(slot, firsts[index]).setReceive(isTaken);
  firstTime.numItems = firsts.length;
}
