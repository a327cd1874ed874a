import { BagData } from '../BagData';
import { Callback } from '../../engine/Callback';
import { ComFunConfig } from '../../core/ComFunConfig';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { gemRow } from '../gems';
import { itemRow } from '../itemRow';
import { openPanel } from '../../core/openPanel';

// Several gems of a level can be combined into one of the next level, for silver.

const QUESTION_TEXT = 4001069;

export type ItemRow = RowOf<typeof TemplateReader.ITEM>;

export interface Combination {
  next: number;
  /** Price for one gem, and the id of its currency. */
  price: number;
  currency: number;
  /** Number of gems that make one gem of the next level. */
  used: number;
}

/** How to combine a gem into the next level; null if that is not possible. */
export function combinationOf(gem: number): Combination | null {
  const next = Number(gemRow(gem)?.nxtId);
  const [silver, gems] = BagData.ItemTemplateDataToArray(next > 0 ? gemRow(next)?.cost : '');
  return silver && gems ? { next, price: silver.itemNum, currency: Number(silver.itemID), used: gems.itemNum } : null;
}

/** Number of gems that can be made at once, at least 1. */
export function mostCombinations(
  gems: number,
  money: number,
  { used, price }: Pick<Combination, 'used' | 'price'>,
): number {
  return Math.max(1, Math.min(Math.floor(gems / used), Math.floor(money / price)));
}

/** Asks the player whether he wants to spend `count` times the price of a combination. */
export function askToCombine(
  gem: ItemRow,
  { price, next, used }: Combination,
  count: number,
  combine: () => void,
): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: MessageBoxID.SMITHY_MERGESTONE,
    price: count * price,
    okHandler: Callback.of(null, combine),
    content: TemplateReader.getLanguageById(QUESTION_TEXT, [
      ComFunConfig.frameValue(count * price),
      used * count,
      gem.name,
      count,
      itemRow(next)?.name,
    ]),
  });
}
