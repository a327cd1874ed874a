import { GameDataConfig } from '../core/GameDataConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { gradeColor } from './gradeColor';
import { POOL_TITLES, poolOfKind } from './poolRules';
import type { ShownRow } from './poolEntries';

/** Text of the title above a pool whose `type` belongs to no `PubTab`. */
const RECRUITMENT_TEXT = 702194;
const COMMON_TEXT = 702056;

/** Window with the chance of every reward in all pools (sets of rewards that a draw can bring). */
export class PubPreview extends QF_Window<'Pub/pubrewardshow'> {
  constructor() {
    super('Pub/pubrewardshow');
    // A number is the title of the pool with this `type`.
    const rows: (ShownRow | number)[] = [];
    for (const reward of TemplateReader.getTemplateArray(TemplateReader.RateShow)) {
      if (!rows.includes(reward.type)) rows.push(reward.type);
      rows.push(reward);
    }
    const list = this.view.getChild('lst_preview');
    list.itemProvider = (index: number) =>
      typeof rows[index] === 'number' ? 'ui://Pub/Pubpubshowtitle' : 'ui://Pub/rewardtext';
    list.itemRenderer = (index: number, item: UiComponent) => {
      const row = rows[index];
      if (typeof row === 'number') item.getChild('text_title').text = titleOf(row);
      else drawReward(row, item);
    };
    list.numItems = rows.length;
  }
}

/** Title of the pool with this `type` in the tables. */
function titleOf(type: number): string {
  const pool = poolOfKind(type);
  if (pool !== undefined) return TemplateReader.getLanguageById(POOL_TITLES[pool]);
  return TemplateReader.getLanguageById2(RECRUITMENT_TEXT, TemplateReader.getLanguageById(COMMON_TEXT));
}

/** Shows the name of a reward and its chance. */
function drawReward({ item: reward, rate }: ShownRow, line: UiComponent): void {
  const [type, id] = reward.split(':').map(Number);
  const row = TemplateReader.getTemplateById(tableOf(type), id);
  const name = line.getChild('text_name');
  name.text = row?.name ?? '';
  // Items have their own quality, which numbers the colours directly.
  name.color = row && 'potential' in row ? gradeColor(row.potential) : ResConfig.getTxtQulityColor(row?.quality ?? 0);
  line.getChild('text_des').text = `${rate}%`;
}

function tableOf(type: number) {
  if (type === GameDataConfig.COST_TYPE_HERO) return TemplateReader.HERO;
  return type === GameDataConfig.COST_TYPE_ARMY ? TemplateReader.ARMY : TemplateReader.ITEM;
}
