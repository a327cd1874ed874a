import { MINUTE } from '../../core/day';
import { GameDataConfig } from '../../core/GameDataConfig';
import { num } from '../../core/num';
import { splitList } from '../../core/splitList';
import { CharData } from '../../player/CharData';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { incomeOf } from './officePay';
import { type Office, officeTemplate } from './offices';

/** Pay that the player has earned and not collected yet: "type:item:count" for each item. */
export function waitingPay(ownOffice: Office | null): string[] {
  const countByItem = new Map<string, number>();
  const add = (reward: string, times: number) => {
    const [, item, count] = reward.split(':');
    countByItem.set(item, (countByItem.get(item) ?? 0) + Number(count) * times);
  };
  if (ownOffice) {
    const { cityId, index, cityPosUnit } = ownOffice;
    const lastPaid = num(cityPosUnit.changeTime) / 1000;
    const minutes = Math.max(0, Math.floor((CharData.time - lastPaid) / MINUTE));
    for (const { reward } of incomeOf(cityId, officeTemplate(cityId, index))) add(reward, minutes);
  }
  // Pay that is left from earlier periods and offices is collected together with the current pay.
  for (const reward of splitList(ManageBasis.CityData.PlayerPosInfo.ownReward)) add(reward, 1);
  return [...countByItem].map(([item, count]) => `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`);
}

/** Server time in seconds from which the player can collect the pay of his office: some time after he last did so. */
export const payTimeOf = ({ cityPosUnit }: Office): number =>
  num(cityPosUnit.changeTime) / 1000 + numberSetting(Setting.PAY_DAY);

/** Whether the player can collect pay at `time`. Pay that is left from an earlier office can be collected at once. */
export function isPayDue(time: number): boolean {
  const ownOffice = ManageBasis.CityData.getMyOfficerInfo();
  const isOwnPayDue = !!ownOffice && time >= payTimeOf(ownOffice);
  return isOwnPayDue || !!ManageBasis.CityData.PlayerPosInfo.ownReward;
}
