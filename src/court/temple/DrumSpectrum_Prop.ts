import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { DrumSpectrumPartDt } from '../DrumSpectrumDt';
import { scoreRowId } from '../scoreRules';
import { TempleData } from '../TempleData';
import { gainLines } from './lines';

/** Columns with the attributes that the six voices of a step give. */
const VOICE_COLUMNS = ['prop1', 'prop2', 'prop3', 'prop4', 'prop5', 'prop6'];

/**
 * All attributes that the player has gained from a musical score so far: those of the completed steps with all their
 * voices, and those of the active voices of the present step.
 */
function propsOfScore({ index, step, acts }: DrumSpectrumPartDt): string[] {
  const stepRow = (number: number) =>
    TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(index, number)) as
      | Record<string, unknown>
      | undefined;
  const attributes: string[] = [];
  for (let completedStep = 1; completedStep <= step; completedStep++)
    for (const column of ['upprop', ...VOICE_COLUMNS]) attributes.push(...splitList(stepRow(completedStep)?.[column]));
  const presentStep = stepRow(step + 1);
  const activeColumns = VOICE_COLUMNS.filter((_column, voice) => acts[voice]);
  for (const column of activeColumns) attributes.push(...splitList(presentStep?.[column]));
  return attributes;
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
    const isEmpty = !this.lines.length;
    this.view.setPage('c_state', isEmpty);
    this.view.getChild('lst_propL').numItems = this.lines.length;
    return true;
  }
}
