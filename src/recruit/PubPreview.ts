import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { POOL_TITLES, poolOfKind, type ShownRow } from './poolRules';

/** Text of the title above a pool whose `type` belongs to no `PubTab`. */
const RECRUITMENT_TEXT = 702194;
const COMMON_TEXT = 702056;

/** Window with the chance of every reward in all pools (sets of rewards that a draw can bring). */
export class PubPreview extends QF_Window<'Pub/pubrewardshow'> {
  constructor() {
    super('Pub/pubrewardshow');
    const rows: (ShownRow | number)[] = [];
    for (const row of TemplateReader.getTemplateArray(TemplateReader.RateShow)) {
      if (!rows.includes(row.type)) rows.push(row.type);
      rows.push(row);
    }
    const list = this.view.getChild('lst_preview');
    list.itemProvider = (index: number) =>
      typeof rows[index] === 'number' ? 'ui://Pub/Pubpubshowtitle' : 'ui://Pub/rewardtext';
    list.itemRenderer = (index: number, item: UiComponent) => drawRow(rows[index], item);
    list.numItems = rows.length;
  }
}

function drawRow(row: ShownRow | number, item: UiComponent): void {
  if (typeof row === 'number') {
    const pool = poolOfKind(row);
    item.getChild('text_title').text =
      pool === undefined
        ? TemplateReader.getLanguageById2(RECRUITMENT_TEXT, TemplateReader.getLanguageById(COMMON_TEXT))
        : TemplateReader.getLanguageById(POOL_TITLES[pool]);
    return;
  }
  const line = item;
  const [type, id] = row.item.split(':').map(Number);
  const { COST_TYPE_HERO, COST_TYPE_ARMY } = GameDataConfig;
  const table =
    type === COST_TYPE_HERO ? TemplateReader.HERO : type === COST_TYPE_ARMY ? TemplateReader.ARMY : TemplateReader.ITEM;
  line.getChild('text_name').text = TemplateReader.getTemplateById(table, id)?.name ?? '';
  line.getChild('text_des').text = `${row.rate}%`;
}
