import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { BuildData } from '../BuildData';

/** Animation for a new territory level, with its old and new bonus. */
export class TerritoryLevelup extends QF_Window<'Home/com_upgrade_ld'> {
  private isPlaying = false;

  constructor() {
    super('Home/com_upgrade_ld', { autoCenter: false, mode: 'full' });
    this.MaskClick = false;
    this.view.onClick(this, () => {
      if (!this.isPlaying) this.closeInterfaceAndRestore();
    });
  }

  /** Plays the animation with the level before and the new one. A tap closes the window only after it. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const greatHall = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, GameDataConfig.BUILD_ID_DA_DIAN);
    view.getChild('lod_hall').url = greatHall;
    const newLevel = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_TERRITORY_LEVEL);
    const previousLevel = newLevel - 1;
    view.getChild('text_lv1').text = TemplateReader.getLanguageById2(Text.HOME_TERRITORY_LEVEL, previousLevel);
    view.getChild('text_lv2').text = TemplateReader.getLanguageById2(Text.HOME_TERRITORY_LEVEL, newLevel);
    view.getChild('text_property').text = bonusText(previousLevel);
    view.getChild('text_property1').text = bonusText(newLevel);
    this.isPlaying = true;
    view.getChild('ani_flash').playOnce();
    view.getTransition('ani_upgrade').play(Callback.of(this, () => void (this.isPlaying = false)));
    return true;
  }
}

/** The amount by which a territory level raises the bonuses of prosperity. */
function bonusText(level: number): string {
  const row = TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find(({ lv }) => lv === level);
  return TemplateReader.getLanguageById2(Text.PROSPERITY_BONUS, `${(row?.rate ?? 0) / 100}%`);
}
