import { CharData } from '../../player/CharData';
import { type MethodRow, type StepRow, findStep, isOpen, methodRow } from './tacticRows';
import { TacticalData, type TacticalInfo } from './TacticalData';
import { costCount } from '../../core/costs';
import { nextStep, stepKey } from './tacticRules';

// Which tactic the items of a gift help.

/**
 * The first tactic that the player can upgrade, or unlock with the items of a gift: its table row, level, star and
 * highest star. The items of the gift are [type, id, count].
 */
export function getItemSuggestByType(
  type: number,
  gift: readonly (readonly (number | string)[])[],
): [MethodRow, level: number, star: number, most?: number] | undefined {
  for (const tactic of TacticalData.inst.getAryTacticalByType(type)) {
    const record = TacticalData.inst.MapTactical[tactic.id];
    const upgradableStep = record && getUpgreateByGift(record, gift);
    if (upgradableStep) return [tactic, record.lv, record.star, upgradableStep.star_max];
    // A locked tactic has level 0 and no stars.
    if (!record && canUnlockWith(gift, tactic.cost)) return [tactic, 0, 0];
  }
  return undefined;
}

/** The present step of a tactic if the player can upgrade it further, whatever the gift contains. */
export function getUpgreateByGift(record: TacticalInfo, _gift: readonly unknown[] = []): StepRow | undefined {
  const row = methodRow(record.tid);
  return row && isOpen(row) && nextStep(record, findStep) ? findStep(stepKey(record)) : undefined;
}

/** Whether the player can unlock a tactic of this cost with his items and those of a gift, each [type, id, count]. */
function canUnlockWith(gift: readonly (readonly (number | string)[])[], cost: string): boolean {
  const unlockItem = Number(cost.split(':')[1]);
  const isForSale = unlockItem > 0;
  if (!isForSale) return false;
  const givenCount = gift
    .filter(([, item]) => Number(item) === unlockItem)
    .reduce((sum, [, , count]) => sum + Number(count), 0);
  return CharData.getResValue(unlockItem) + givenCount >= costCount(cost);
}
