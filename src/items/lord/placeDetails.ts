import { ComFunConfig } from '../../core/ComFunConfig';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { EquipData } from '../EquipData';
import { TemplateReader } from '../../core/TemplateReader';
import { UiList } from '../../engine/ui/UiList';
import type { UiOf } from '../../engine/ui/UiComponent';
import { showSource } from '../../ui/widgets/costLine';
import { splitList } from '../../core/splitList';

// Details of a place of a suit, such as the helmet: what its level gives now and at the next level, and what levels cost.

/** Page of the controller `c_type`: an attribute of a place. */
const ATTRIBUTE_LINE = 0;

const LEVEL_TEXT = 4001084;

type View = UiOf<'Bag/win_strengthen'>;

/** Shows the level of the selected place beside the next one. */
export function showLevel(view: View, level: number, isHighest: boolean): void {
  const line = view.getChild('com_lv');
  line.setPage('c_max', isHighest);
  line.getChild('text_prop').text = TemplateReader.getLanguageById(LEVEL_TEXT);
  line.getChild('text_value').text = String(level);
  line.getChild('text_valueNext').text = String(level + 1);
}

/** Lists attributes with their values at the current level and, if there is one, at the next level. */
export function drawAttributes(view: View, currentTexts: string[], nextTexts: string[] | undefined): void {
  const list = view.getChild('list_prop');
  list.itemRenderer = (index: number, line: UiOf<'Bag/win_strengthen.list_prop_item'>) => {
    const current = EquipData.StringToAttributes(currentTexts[index]);
    const next = nextTexts?.[index] ? EquipData.StringToAttributes(nextTexts[index]) : null;
    line.setPage('c_type', ATTRIBUTE_LINE);
    line.setPage('c_max', !next);
    line.getChild('text_prop').text = current.name;
    line.getChild('text_valuePercent').text = current.Per;
    line.getChild('text_value').text = current.base || '+0';
    if (!next) return;
    line.getChild('text_valuePercentN').text = next.Per;
    line.getChild('text_valueNext').text = next.base || '+0';
  };
  list.numItems = currentTexts.length;
}

/** Lists the items that an upgrade costs. A tap on an item shows where to get it. */
export function drawCosts(list: UiList, price: string): void {
  const costs = splitList(price);
  list.itemRenderer = (index: number, item: UiOf<'Bag/intensify_cost'>) => {
    const cost = costs[index];
    item.getChild('text_cost').text = ComFunConfig.frameColorCurrItem2(cost);
    const slot = item.getChild('btn_item');
    ComSlot.setComSlot(slot, cost, false).setOnClick(false);
    slot.offAll(drawCosts).onClick(drawCosts, () => showSource(cost));
  };
  list.numItems = costs.length;
}
