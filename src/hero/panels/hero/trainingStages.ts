import { costCount } from '../../../core/costs';
import { splitList } from '../../../core/splitList';
import { HeroData } from '../../heroes/HeroData';

/** A hero stage that brings a training item. */
export interface TrainingStage {
  id: number;
  cityID: number;
  /** Its number in the city, from 1. */
  instanceID: number;
  food: number;
  rewards: string[];
  /** How many of the item one sweep brings. */
  drops: number;
  isLocked: boolean;
  stars: number;
}

/** Those that can be swept come first, the cheapest for the wanted count at the top. */
export function stagesWith(item: number, wanted: number): TrainingStage[] {
  const stages = HeroData.getfbID(item).map((row): TrainingStage => {
    const rewards = splitList(row.rewards_show1);
    return {
      id: Number(row.id),
      cityID: Number(row.cityID),
      instanceID: Number(row.instanceID),
      food: Math.max(1, Number(row.battleFood)),
      rewards,
      drops: costCount(rewards.find((reward) => Number(reward.split(':')[1]) === item)),
      isLocked: Number(row.isLock) === 1,
      stars: Number(row.star) || 0,
    };
  });
  const price = ({ food, drops }: TrainingStage) => (food * wanted) / drops;
  return stages.sort((a, b) => {
    if (a.isLocked !== b.isLocked) return Number(a.isLocked) - Number(b.isLocked);
    if (!a.stars || !b.stars) return Number(!a.stars) - Number(!b.stars);
    return a.cityID === b.cityID ? b.instanceID - a.instanceID : price(a) - price(b) || b.cityID - a.cityID;
  });
}

export function sweepsFor(missing: number, { drops }: TrainingStage): number {
  return missing > 0 && drops ? Math.ceil(missing / drops) : 0;
}
