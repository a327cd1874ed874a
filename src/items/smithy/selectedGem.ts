import { CharData } from '../../player/CharData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { type Combination, type ItemRow, combinationOf, mostCombinations } from './gemCombination';
import { EquipData } from '../EquipData';
import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import { ownedCount } from '../BagData';

// Shows how the selected gem is combined, in the window `SmithyGem`.

/** Places of the gems that are combined. The new gem appears in place 5. */
const USED_GEMS = [1, 2, 3, 4] as const;
const NEW_GEM = 5;
/** Pages of the controller `c_gemMax`. */
enum Selection {
  CAN_BE_COMBINED,
  HIGHEST_LEVEL,
  NONE,
}

type GemView = UiOf<'Smithy/GemstoneConbine'>;

/** Shows how the selected gem is combined: the four gems, the new one, their attributes and the price. */
export function drawSelected(view: GemView, selected: ItemRow | undefined): void {
  const gem = selected?.id ?? 0;
  const combination = selected ? combinationOf(gem) : null;
  view.setPage('c_gemMax', selectionPage(selected, combination));
  // The gem appears as often as the player has it, at most four times.
  for (const place of USED_GEMS) fillPlace(view, place, ownedCount(gem) >= place ? gem : 0);
  fillPlace(view, NEW_GEM, combination?.next ?? 0);
  drawAttributes(view, gem, combination);
  drawPrices(view, gem, combination);
}

function selectionPage(selected: ItemRow | undefined, combination: Combination | null): Selection {
  if (!selected) return Selection.NONE;
  return combination ? Selection.CAN_BE_COMBINED : Selection.HIGHEST_LEVEL;
}

/** Shows the attribute of the gem beside that of the next level. A gem of the highest level has only its own, centred. */
function drawAttributes(view: GemView, gem: number, combination: Combination | null): void {
  const texts = view.getChild('com_stoneProp');
  texts.getChild('text_propL').text = combination ? attributeOf(gem, { withName: true }) : '';
  texts.getChild('text_propR').text = combination ? attributeOf(combination.next) : '';
  const centredText = view.getChild('text_propM');
  const isHighestLevel = !!gem && !combination;
  centredText.text = isHighestLevel ? attributeOf(gem, { withName: true }) : '';
  const background = view.getChild('img_costL');
  centredText.x = background.x + background.width / 2 - centredText.width / 2;
}

/**
 * Shows the price for one new gem, and for as many as the player can make at once. Without a selected gem and for
 * gems of the highest level, `combination` is null.
 */
function drawPrices(view: GemView, gem: number, combination: Combination | null): void {
  const priceForOne = view.getChild('com_costSingle');
  const priceForMany = view.getChild('com_costMany');
  priceForOne.visible = priceForMany.visible = !!combination;
  const buttons = [view.getChild('btn_merge'), view.getChild('btn_autoMerge')];
  if (!combination) {
    for (const button of buttons) button.enabled = false;
    return;
  }
  const { currency, price, used } = combination;
  const money = CharData.getResValue(currency);
  // With exactly the price, the player cannot combine the gems.
  const canPay = ownedCount(gem) >= used && money > price;
  for (const button of buttons) button.enabled = canPay;
  priceForOne.icon = priceForMany.icon = ResConfig.getUItemIconUrl(currency);
  priceForOne.title = ComFunConfig.frameAbridgeColorCurrAndNeed(money, price);
  const mostAtOnce = mostCombinations(ownedCount(gem), money, combination);
  priceForMany.title = ComFunConfig.frameAbridgeColorCurrAndNeed(money, mostAtOnce * price);
}

/** Shows a gem in one of the five places; 0 shows an empty place. */
function fillPlace(view: GemView, place: 1 | 2 | 3 | 4 | 5, gem: number): void {
  const cell = view.getChild(`com_stone${place}`);
  const row = gem ? itemRow(gem) : undefined;
  cell.setPage('c_goSet', !row);
  nameItem(cell.getChild('text_name'), row);
  if (row) ComSlot.setComSlot(cell.getChild('com_icon'), `${ComSlot.ITEM}:${gem}:0`);
  else ComSlot.clear(cell.getChild('com_icon'));
}

/** The first attribute of a gem, such as "Attack  +40", or without its name "+40". */
function attributeOf(gem: number, { withName = false } = {}): string {
  const [text] = EquipData.parseProp(itemRow(gem)?.data ?? '');
  if (!text) return '';
  const { name, Per, base } = EquipData.StringToAttributes(text);
  return (withName ? `${name}  ` : '') + Per + base;
}
