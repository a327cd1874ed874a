import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { pageOfCondition } from '../../pvp/conditionPage';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { TowerBuffParam } from './TowerBuffParam';

const TITLE_TEXT = 705007;

/**
 * Window with the bonuses of a tower layer. Each bonus depends on how many teams of the layer have the same condition
 * for their heroes.
 */
export class TowerBuff extends QF_Window<'Arena/Resonate'> {
  private record!: TowerBuffParam;

  constructor() {
    super('Arena/Resonate');
    this.view.getChild('lst_resonate').setRenderer(this, this.drawRow);
  }

  override onDisplay(record: TowerBuffParam): boolean {
    super.onDisplay(record);
    this.record = record;
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(TITLE_TEXT, record.layer);
    const list = this.view.getChild('lst_resonate');
    list.numItems = record.aryBuff.length;
    return true;
  }

  /** Draws a condition, the number of teams that have it, and the bonus for this number. */
  private drawRow(index: number, row: UiOf<'Arena/Resonate.lst_resonate_item'>): void {
    const { type: condition, num: teams } = this.record.aryBuff[index];
    const bonusRow = TemplateReader.getTemplateArray(TemplateReader.TOWER_FOREVER_BUFF).find(
      ({ type }) => type === condition,
    );
    // The columns are `buff1`, `buff2` and so on, for one team, two teams and so on.
    const bonuses = bonusRow?.[`buff${teams as 1}`] ?? '';
    row.getChild('com_job').setPage('c_state', pageOfCondition(condition));
    row.getChild('text_num').text = TemplateReader.getLanguageById2(Text.PLAIN_TIMES, teams);
    row.getChild('text_buff').text = bonuses.split(',').map(ComFunConfig.StringToStr).join('  ');
  }
}
