import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { QF_Window } from '../../ui/framework/QF_Window';
import { stageAndLevel } from './hunterRules';
import type { InstanceGWLRUpgradeData } from './InstanceGWLRUpgradeData';

/** Display states (controller pages) of a badge that is shown alone, in full colours. */
const SINGLE_BADGE = 2;
const PASSED = 2;

/** Promotion of the hunter: his old badge and the new one. */
export class InstanceGWLRUpgrade extends QF_Window<'FuBen/ChapterUpgrade'> {
  constructor() {
    super('FuBen/ChapterUpgrade', { mode: 'full' });
    this.view.onClick(this, this.closeInterface);
  }

  /** Shows the badges of both levels, and the attribute that the new one raises. */
  override onDisplay(record: InstanceGWLRUpgradeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.showBadge('btn_left', record.oldLv);
    this.showBadge('btn_right', record.newLv);
    const newRow = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, record.newLv);
    const [attribute = '', value = ''] = ComFunConfig.StringToPropStr(newRow?.prop_show ?? '');
    view.getChild('text_name').text = attribute;
    view.getChild('text_num').text = value;
    // Ignores taps until the animation has ended, so that the player does not close the window by accident.
    view.touchable = false;
    view.getTransition('ani_onshow').play(Callback.of(null, () => (view.touchable = true)));
    return true;
  }

  private showBadge(name: 'btn_left' | 'btn_right', level: number): void {
    const badge = this.view.getChild(name);
    const [stage] = stageAndLevel(level);
    badge.setPage('c_rank', stage - 1);
    badge.setPage('c_row', SINGLE_BADGE);
    badge.setPage('c_active', PASSED);
    badge.title = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, level)?.name ?? '';
  }
}
