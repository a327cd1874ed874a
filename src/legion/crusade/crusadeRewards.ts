import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import { LegionData } from '../LegionData';

/**
 * `HOLIDAY_FIELD` is the fourth field in the text of a reward that a holiday event adds. `HOLIDAY_MARK` is the mark in
 * the corner of such a reward.
 */
const HOLIDAY_FIELD = '-1';
const HOLIDAY_MARK = 1;

/** Shows the rewards together with those that a holiday event adds. */
export function fillCrusadeRewards(list: UiList, rewards = ''): void {
  const holidayRewards = ManageBasis.classes.ActivityLogic?.getActivityHolidayWelfare() ?? '';
  const entries = splitList(rewards + holidayRewards);
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const [, , , addedBy] = entries[index].split(':');
    ComSlot.setComSlot(slot, entries[index]).setAngleMark(addedBy === HOLIDAY_FIELD ? HOLIDAY_MARK : 0);
  };
  list.numItems = entries.length;
}

/**
 * Shows the rewards for conquering a city: those for the first time, marked if the player has them already, and those
 * for each time.
 */
export function showCrusadeRewards(firstTime: UiList, eachTime: UiList, cityId: number): void {
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  fillCrusadeRewards(eachTime, row?.award);
  fillPrizes(firstTime, row?.rewards_first, LegionData.inst.m_mapTFFirstCityID[cityId] ?? false);
}
