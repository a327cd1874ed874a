/*
 * Reads the territory level, which is already the new one, shows it beside the level before it,
 * and plays the upgrade animation. A click closes the window once the animation has ended.
 */
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';

/** Animation for a new territory level, with its old and new bonus. */
export class TerritoryLevelup extends QF_Window<'Home/com_upgrade_ld'> {
  /**
   * True from the start of the transition until its callback; clicks are ignored meanwhile.
   */
  private isPlaying = false;

  constructor() {
    super('Home/com_upgrade_ld', { autoCenter: false, mode: 'full' });
    this.MaskClick = false;
    this.view.onClick(this, () => {
      if (!this.isPlaying) this.closeInterfaceAndRestore();
    });
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const level = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_TERRITORY_LEVEL);
    // `rate` is in hundredths of a per cent: 250 gives "2.5%". A level without a row gives "0%".
    const bonus = (lv: number) => {
      const row = TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find((one) => one.lv === lv);
      return TemplateReader.getLanguageById2(Text.PROSPERITY_BONUS, `${(row?.rate ?? 0) / 100}%`);
    };
    view.getChild('text_lv1').text = TemplateReader.getLanguageById2(Text.HOME_TERRITORY_LEVEL, level - 1);
    view.getChild('text_lv2').text = TemplateReader.getLanguageById2(Text.HOME_TERRITORY_LEVEL, level);
    view.getChild('text_property').text = bonus(level - 1);
    view.getChild('text_property1').text = bonus(level);
    // Set before `play`, so that the callback's false is the last value written.
    this.isPlaying = true;
    view.getChild('ani_flash').setPlaySettings(0, -1, 1, -1);
    view.getTransition('ani_upgrade').play(Callback.of(this, () => void (this.isPlaying = false)));
    return true;
  }
}
