import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { showGrade } from './gradePictures';

/** All grades with the score that each one needs. */
export class GodOfWarGradesPreview extends QF_Window<'Arena/GodLv'> {
  private readonly grades = TemplateReader.getTemplateArray(TemplateReader.GOD_RANK);

  constructor() {
    super('Arena/GodLv');
    this.view.getChild('lst_lv').setRenderer(this, this.drawGrade);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getChild('lst_lv').numItems = this.grades.length;
    return true;
  }

  /** Draws a grade with its lowest score. The first grade has none, so it shows the score below which it ends. */
  private drawGrade(index: number, item: UiOf<'Arena/GodLv.lst_lv_item'>): void {
    const grade = this.grades[index];
    const isFirstGrade = index === 0;
    const scores = isFirstGrade ? `<${grade.rankmax + 1}` : grade.rankmin;
    showGrade(item, grade);
    item.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.MATCH_POINTS, scores);
  }
}
