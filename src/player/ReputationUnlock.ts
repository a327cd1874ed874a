import { propName } from '../core/attr';
import { readProps, type Prop } from '../core/readProps';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { propValue } from './props';
import type { ReputationUnlockParam } from './ReputationUnlockParam';
import { frameOf } from './reputationStages';

/** Milliseconds after which the window can be closed. By then its animation is over. */
const CLOSABLE_AFTER_MS = 1000;
/** Colour of the new values. */
const GREEN = '#54ffa0';

/** The window that presents a new head frame. */
export class ReputationUnlock extends QF_Window<'Temple/com_frameActive'> {
  constructor() {
    super('Temple/com_frameActive', { mode: 'full' });
    this.view.touchable = false;
  }

  /** Shows the frame that a new reputation stage has unlocked. A tap closes the window after its animation. */
  override onDisplay(record: ReputationUnlockParam): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    timer.once(CLOSABLE_AFTER_MS, this, this.setMaskClick, [true]);
    this.update(record);
    return true;
  }

  /** Shows the attributes of the old stage on the left, those of the new stage on the right, and the frame between them. */
  private update({ lastTemID, curTemID }: ReputationUnlockParam): void {
    const { view } = this;
    const newStage = TemplateReader.getTemplateById('Reputation', curTemID);
    if (!newStage) return;
    this.showProps('lst_propL', readProps(TemplateReader.getTemplateById('Reputation', lastTemID)?.prop));
    this.showProps('lst_propR', readProps(newStage.prop), GREEN);
    const frame = frameOf(newStage);
    const hasFrame = !!TemplateReader.getTemplateById('HeadFrame', frame);
    PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_frame'), frame);
    view.getChild('ani_flash').visible = hasFrame;
    if (!hasFrame) return;
    view.getTransition('ani_up').play();
    view.getChild('ani_flash').playOnce();
  }

  /** Lists attributes with their values. If an attribute has a fixed value and a percentage, shows the fixed value. */
  private showProps(name: 'lst_propL' | 'lst_propR', props: Prop[], color?: string): void {
    const list = this.view.getChild(name);
    list.itemRenderer = (index: number, item: UiOf<'Temple/prop_line'>) => {
      const { key, kind, share, flat } = props[index];
      item.getChild('title').text = `${propName(key, kind)}+`;
      const value = item.getChild('text_num');
      value.text = propValue({ share: flat ? 0 : share, flat });
      if (color) value.color = color;
    };
    list.numItems = props.length;
  }
}
