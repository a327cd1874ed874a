import type { ComPublicData } from '../../core/ComPublicData';
import { ResConfig } from '../../core/ResConfig';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { QF_Window } from '../../ui/framework/QF_Window';
import { DescriptionWindow } from '../../ui/widgets/DescriptionWindow';
import { DescriptionWindowData } from '../../ui/widgets/DescriptionWindowData';
import { RMap_LeftUI } from '../hud/RMap_LeftUI';

// Small windows that explain the field map to the player.

const MS_UNTIL_HINT = 2000;
const GIVE_UP_PLOTS_TEXT = 9900236;
/** Pictures of `RMapOpen`. */
const PICTURES = [ResConfig.getImg('img_open1'), 'ui://Common/img_bjls'];
const FIRST_PICTURE = 0;
/** Value of `tab` with which the button for help opens `RMapOpen`. */
const HELP_TAB = 1;

/** Hint that explains how to release a dragged march. Shown to players who drag a march for a long time. */
export class RMapDragHint extends QF_Window<'Resource/RMapDragHint'> {
  constructor() {
    super('Resource/RMapDragHint', { autoCenter: false, maskAlpha: 0 });
    this.removeMask();
    this.touchable = false;
  }

  override resize(): void {
    super.resize();
    this.view?.setPivot(0.5, 0.5, true);
    this.view?.setXY(stage.width / 2, stage.height * 0.85);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.visible = false;
    timer.once(MS_UNTIL_HINT, this, () => (this.view.visible = true));
    return true;
  }
}

/** Introduction to the field map. Beginners see it once a day. */
export class RMapOpen extends QF_Window<'Resource/RMapOpen'> {
  constructor() {
    super('Resource/RMapOpen');
    this.setMaskClick(false);
    this.view.getChild('btn_clsoe').onClick(this, this.closeInterfaceAndRestore);
    this.view.getChild('btn_clsoe2').onClick(this, this.closeInterfaceAndRestore);
    this.view.getController('c_type').on('change', this, this.showPicture);
  }

  /** Shows one picture when the player asks for help, and two pictures when the map introduces itself. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const isHelp = record?.tab === HELP_TAB;
    this.view.setPage('c_state', isHelp);
    this.view.getChild('lst_type').numItems = isHelp ? 1 : 2;
    this.view.setPage('c_type', FIRST_PICTURE);
    this.view.getChild('lst_type').selectedIndex = FIRST_PICTURE;
    this.showPicture();
    return true;
  }

  /** Shrinks the window into the help button, so that the player sees where he can open the window again. */
  override closeInterface(): void {
    const help = RMap_LeftUI.inst?.getBtn('playHelp') ?? null;
    if (help) this.playHideAnim2(0, help);
    else super.closeInterface();
  }

  private showPicture(): void {
    this.view.getChild('lod').url = PICTURES[this.view.getController('c_type').selectedIndex];
  }
}

/** Explains how plots are given up. */
export class RMapPlotsHelp extends DescriptionWindow {
  override onDisplay(): boolean {
    return super.onDisplay(Object.assign(new DescriptionWindowData(), { LgID: GIVE_UP_PLOTS_TEXT }));
  }
}
