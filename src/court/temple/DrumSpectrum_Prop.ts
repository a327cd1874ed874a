import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { DrumSpectrumPartDt } from '../DrumSpectrumDt';
import { scoreRowId } from '../scoreRules';
import { TempleData } from '../TempleData';
import { gainLines } from './lines';

const VOICES = [1, 2, 3, 4, 5, 6];

/** All attributes that the player has gained from a musical score so far. */
function propsOfScore({ index, step, acts }: DrumSpectrumPartDt): string[] {
  const row = (number: number) =>
    TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(index, number)) as
      | Record<string, unknown>
      | undefined;
  const texts: string[] = [];
  for (let done = 1; done <= step; done++)
    for (const column of ['upprop', ...VOICES.map((place) => `prop${place}`)])
      texts.push(...splitList(row(done)?.[column]));
  acts.forEach((sings, place) => sings && texts.push(...splitList(row(step + 1)?.[`prop${place + 1}`])));
  return texts;
}

/** Lists the attributes of all musical scores together. */
export class DrumSpectrum_Prop extends QF_Window<'Common/com_prop'> {
  private lines: string[] = [];

  constructor() {
    super('Common/com_prop');
    this.view.getChild('lst_propL').setRenderer(this, (i: number, row: UiOf<'Common/com_prop.lst_propL_item'>) => {
      row.getChild('title').text = this.lines[i];
      row.getChild('text_num').text = '';
    });
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.lines = gainLines((TempleData.drumSpectrumDt?.dts ?? []).flatMap(propsOfScore));
    this.view.setPage('c_state', this.lines.length ? 0 : 1);
    this.view.getChild('lst_propL').numItems = this.lines.length;
    return true;
  }
}
