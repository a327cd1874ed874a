import { costCount } from '../../../core/costs';
import { splitList } from '../../../core/splitList';
import { HeroData } from '../../heroes/HeroData';
import { compareStages, type ItemStage } from '../../heroes/rules';

/** A stage (battle of the campaign) that drops the item of a training slot. */
export interface TrainingStage extends ItemStage {
  rewards: string[];
}

/** The stages that drop an item, the most suitable ones first. */
export function stagesWith(item: number): TrainingStage[] {
  const stages = HeroData.getfbID(item).map((row): TrainingStage => {
    const rewards = splitList(row.rewards_show1);
    const itemReward = rewards.find((reward) => Number(reward.split(':')[1]) === item);
    return {
      id: Number(row.id),
      cityID: Number(row.cityID),
      instanceID: Number(row.instanceID),
      food: Math.max(1, Number(row.battleFood)),
      rewards,
      // How many of the item a victory gives.
      drops: costCount(itemReward),
      isLocked: Number(row.isLock) === 1,
      stars: Number(row.star) || 0,
    };
  });
  return stages.sort(compareStages);
}

/** Number of sweeps (repetitions of a stage without a fight) that give the missing items. */
export function sweepsFor(missing: number, { drops }: TrainingStage): number {
  return missing > 0 && drops ? Math.ceil(missing / drops) : 0;
}
