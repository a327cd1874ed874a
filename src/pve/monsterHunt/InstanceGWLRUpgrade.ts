import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { QF_Window } from '../../ui/framework/QF_Window';
import { stageAndLevel } from './hunterRules';
import type { InstanceGWLRUpgradeData } from './InstanceGWLRUpgradeData';

const PASSED = 2;
const SINGLE_BADGE = 2;

/** Promotion of the hunter: his old badge and the new one. */
export class InstanceGWLRUpgrade extends QF_Window<'FuBen/ChapterUpgrade'> {
  constructor() {
    super('FuBen/ChapterUpgrade', { mode: 'full' });
    this.view.onClick(this, this.closeInterface);
  }

  override onDisplay(record: InstanceGWLRUpgradeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const rowOf = (level: number) => TemplateReader.getTemplateById(TemplateReader.FBHUNTER, level);
    for (const [name, level] of [
      ['btn_left', record.oldLv],
      ['btn_right', record.newLv],
    ] as const) {
      const badge = view.getChild(name);
      badge.setPage('c_rank', stageAndLevel(level)[0] - 1);
      badge.setPage('c_row', SINGLE_BADGE);
      badge.setPage('c_active', PASSED);
      badge.title = rowOf(level)?.name ?? '';
    }
    const [prop = '', value = ''] = ComFunConfig.StringToPropStr(rowOf(record.newLv)?.prop_show ?? '');
    view.getChild('text_name').text = prop;
    view.getChild('text_num').text = value;
    // Ignores taps until the animation has ended, so that the player does not close the window by accident.
    view.touchable = false;
    view.getTransition('ani_onshow').play(Callback.of(null, () => (view.touchable = true)));
    return true;
  }
}
