import { ComFunConfig } from '../../core/ComFunConfig';
import { numberSetting } from '../../core/numberSetting';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED, WAITING } from '../ActivityItemInfo';
import { drawSaleButton } from '../stateButton';
import { type LevelRow, levelsGained, termsOf } from './warOrderRules';

// The two offers that unlock the paid rewards of a war order: the order alone, and the order with extra levels.

const LEVELS_AT_ONCE_TEXT = 108161;

// Names of the offers in the view
const ORDER_ALONE = 'n1';
const ORDER_WITH_LEVELS = 'com_high';

/** Draws both offers for a player who has reached `level`. `rows` are the levels of the war order. */
export function updatePart(
  view: UiComponent<'WarOrder/CrossWarOrder_Layer'>,
  { activityId, temActivityDefine: define }: ActivityInfo,
  rows: readonly LevelRow[],
  level: number,
): void {
  const { products, levelsWithOrder } = termsOf(define.id);
  const [orderAlone, orderWithLevels] = products;
  const extraLevels = levelsGained(rows, level, numberSetting(levelsWithOrder));
  const levelsText = extraLevels
    ? TemplateReader.getLanguageById2(LEVELS_AT_ONCE_TEXT, extraLevels)
    : TemplateReader.getLanguageById(Text.HIGHEST_WAR_LEVEL);
  const drawOffer = (name: typeof ORDER_ALONE | typeof ORDER_WITH_LEVELS, product: number, text: string) => {
    const offer = view.getChild(name);
    offer.setPage('c_state', name === ORDER_WITH_LEVELS);
    fillRewards(offer.getChild('lst_rewardshow'), showcase(rows));
    offer.getChild('text_lv').text = text;
    // At the highest level, there are no extra levels to sell.
    const isForSale = name === ORDER_ALONE || extraLevels > 0;
    const payment = { product, ext: String(activityId), taken: Text.SOLD_OUT };
    drawSaleButton(offer.getChild('btn_buy'), isForSale ? WAITING : CLAIMED, payment);
  };
  drawOffer(ORDER_ALONE, orderAlone, '');
  drawOffer(ORDER_WITH_LEVELS, orderWithLevels, levelsText);
}

/** The paid rewards that the offers display, from the rows marked with `exhibition`. */
export function showcase(rows: readonly LevelRow[]): string {
  return mergeDrop(rows.filter(({ exhibition }) => exhibition).flatMap(({ payrewards }) => splitList(payrewards)));
}

/** Combines equal items, and sorts them by quality, the best first. An entry is "type:id:count". */
export function mergeDrop(entries: readonly string[]): string {
  const idOf = (entry: string) => Number(entry.split(':')[1]);
  const quality = (entry: string) => itemRow(idOf(entry))?.quality ?? 0;
  return ComFunConfig.combineAry(entries)
    .sort((a, b) => quality(b) - quality(a) || idOf(b) - idOf(a))
    .join(',');
}
