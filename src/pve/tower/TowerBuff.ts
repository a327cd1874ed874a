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

  private drawRow(index: number, row: UiOf<'Arena/Resonate.lst_resonate_item'>): void {
    const { type, num } = this.record.aryBuff[index];
    const buff = TemplateReader.getTemplateArray(TemplateReader.TOWER_FOREVER_BUFF).find((one) => one.type === type);
    row.getChild('com_job').setPage('c_state', pageOfCondition(type));
    row.getChild('text_num').text = TemplateReader.getLanguageById2(Text.PLAIN_TIMES, num);
    row.getChild('text_buff').text = (buff?.[`buff${num as 1}`] ?? '')
      .split(',')
      .map(ComFunConfig.StringToStr)
      .join('  ');
  }
}
