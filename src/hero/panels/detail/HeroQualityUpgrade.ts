import { ComFunConfig } from '../../../core/ComFunConfig';
import type { ComPublicData } from '../../../core/ComPublicData';
import { guideDone } from '../../../core/guide';
import { showHeroPortrait } from '../../../core/heroPortrait';
import { ResConfig } from '../../../core/ResConfig';
import { HeroData } from '../../heroes/HeroData';
import { SkillList } from '../../heroes/rules';
import { Celebration } from '../shared/Celebration';
import { showQualitySkills, showQualityValues } from '../shared/qualities';

/** Window that opens when a hero has reached a higher quality. It shows his new values and skills. */
export class HeroQualityUpgrade extends Celebration<'Hero3/HeroInfoUI_Upgrade_Layer'> {
  constructor() {
    super('Hero3/HeroInfoUI_Upgrade_Layer');
    this.view.getChild('lod_bg').url = ResConfig.getHeroShowBg();
  }

  /** Shows the hero with the id `record.param` at his previous and at his new quality. */
  override onDisplay(record: ComPublicData): boolean {
    const hero = HeroData.getHeroById(Number(record.param));
    if (!hero) return false;
    super.onDisplay(record);
    const { view } = this;
    const { id, potential: newQuality } = hero;
    const oldQuality = newQuality - 1;
    this.showName(hero.name, oldQuality, 'lod_grade2', 'text_name1');
    this.showName(hero.name, newQuality, 'lod_grade1', 'text_name2');
    showQualityValues(view.getChild('lst_prop'), id, oldQuality, newQuality);
    showQualitySkills(view.getChild('lst_skill'), hero, HeroData.getHeroAllSkill(id, newQuality)[SkillList.BATTLE]);
    view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(newQuality);
    showHeroPortrait(view.getChild('lod_hero'), null, id);
    // Plays the opening animation. Taps do nothing until it has ended.
    this.celebrate(view.getTransition('ani_show'));
    guideDone();
    return true;
  }

  /** Shows the icon of a quality, and the hero's name in the colour of this quality. */
  private showName(
    heroName: string,
    quality: number,
    gradeIcon: 'lod_grade1' | 'lod_grade2',
    nameText: 'text_name1' | 'text_name2',
  ): void {
    const { view } = this;
    ComFunConfig.getzZICON(view.getChild(gradeIcon), quality);
    view.getChild(nameText).text = heroName;
    // The number of a colour is higher by 1 than that of its quality.
    view.getChild(nameText).color = ResConfig.getTxtQulityColor(quality + 1);
  }

  override onHide(): void {
    super.onHide();
    guideDone();
  }
}
