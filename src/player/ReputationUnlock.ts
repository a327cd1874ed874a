import { propName } from '../core/attr';
import { readProps, type Prop } from '../core/readProps';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { propValue } from './props';
import { frameOf } from './Reputation';
import type { ReputationUnlockParam } from './ReputationUnlockParam';

/** Milliseconds after which the window can be closed. By then its animation is over. */
const CLOSABLE_AFTER_MS = 1000;
const RAISED = '#54ffa0';

/** The window that presents a new head frame. */
export class ReputationUnlock extends QF_Window<'Temple/com_frameActive'> {
  constructor() {
    super('Temple/com_frameActive', { mode: 'full' });
    this.view.touchable = false;
  }

  override onDisplay(record: ReputationUnlockParam): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    timer.once(CLOSABLE_AFTER_MS, this, this.setMaskClick, [true]);
    this.update(record);
    return true;
  }

  private update({ lastTemID, curTemID }: ReputationUnlockParam): void {
    const { view } = this;
    const now = TemplateReader.getTemplateById('Reputation', curTemID);
    if (!now) return;
    this.showProps('lst_propL', readProps(TemplateReader.getTemplateById('Reputation', lastTemID)?.prop));
    this.showProps('lst_propR', readProps(now.prop), RAISED);
    const frame = frameOf(now);
    const exists = !!TemplateReader.getTemplateById('HeadFrame', frame);
    PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_frame'), frame);
    view.getChild('ani_flash').visible = exists;
    if (!exists) return;
    view.getTransition('ani_up').play();
    view.getChild('ani_flash').setPlaySettings(0, -1, 1);
    view.getChild('ani_flash').playing = true;
  }

  private showProps(name: 'lst_propL' | 'lst_propR', props: Prop[], color?: string): void {
    const list = this.view.getChild(name);
    list.itemRenderer = (index: number, item: UiOf<'Temple/prop_line'>) => {
      item.getChild('title').text = `${propName(props[index].key, props[index].kind)}+`;
      const value = item.getChild('text_num');
      const { share, flat } = props[index];
      value.text = propValue({ share: flat ? 0 : share, flat });
      if (color) value.color = color;
    };
    list.numItems = props.length;
  }
}
