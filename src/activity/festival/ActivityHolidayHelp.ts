/*
 * Splits one language text, whose id is `param2` of the activity's definition, at its line breaks
 * and shows the parts as items of a list.
 */
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';

/** Page with the help text of the festival. */
export class ActivityHolidayHelp extends ActivityPage<'Holiday/Com_help'> {
  constructor() {
    super('Holiday/Com_help');
  }

  refresh({ temActivityDefine: define }: ActivityInfo): void {
    // Empty lines are kept: "a\n\nb" gives three items, the middle one blank.
    const lines = TemplateReader.getLanguageById(define.param2).split('\n');
    const list = this.view.getChild('lst_text');
    list.setRenderer(this, (index: number, item: UiOf<'Holiday/Com_help.lst_text_item'>) => {
      item.getChild('text_desc').text = lines[index];
    });
    list.numItems = lines.length;
  }
}
