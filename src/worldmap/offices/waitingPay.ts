import { MINUTE } from '../../core/day';
import { GameDataConfig } from '../../core/GameDataConfig';
import { num } from '../../core/num';
import { splitList } from '../../core/splitList';
import { CharData } from '../../player/CharData';
import { CityData } from '../CityData';
import { incomeOf } from './officePay';
import { type Office, postIn } from './officeRules';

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
    for (const { reward } of incomeOf(cityId, postIn(cityId, index))) add(reward, minutes);
  }
  // Pay that is left from earlier periods and offices is collected together with the current pay.
  for (const reward of splitList(CityData.inst.PlayerPosInfo.ownReward)) add(reward, 1);
  return [...countByItem].map(([item, count]) => `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`);
}
