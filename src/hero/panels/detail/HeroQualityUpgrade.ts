import { ComFunConfig } from '../../../core/ComFunConfig';
import type { ComPublicData } from '../../../core/ComPublicData';
import { guideDone } from '../../../core/guide';
import { showHeroPortrait } from '../../../core/heroPortrait';
import { ResConfig } from '../../../core/ResConfig';
import { HeroData } from '../../heroes/HeroData';
import { Celebration } from '../shared/Celebration';
import { showQualitySkills, showQualityValues } from '../shared/qualities';

/** Window that opens when a hero has reached a higher quality. It shows his new values and skills. */
export class HeroQualityUpgrade extends Celebration<'Hero3/HeroInfoUI_Upgrade_Layer'> {
  constructor() {
    super('Hero3/HeroInfoUI_Upgrade_Layer');
    this.view.getChild('lod_bg').url = ResConfig.getHeroShowBg();
  }

  override onDisplay(record: ComPublicData): boolean {
    const hero = HeroData.getHeroById(Number(record.param));
    if (!hero) return false;
    super.onDisplay(record);
    const { view } = this;
    const { id, name, potential } = hero;
    for (const [grade, title, quality] of [
      ['lod_grade2', 'text_name1', potential - 1],
      ['lod_grade1', 'text_name2', potential],
    ] as const) {
      ComFunConfig.getzZICON(view.getChild(grade), quality);
      view.getChild(title).text = name;
      view.getChild(title).color = ResConfig.getTxtQulityColor(quality + 1);
    }
    showQualityValues(view.getChild('lst_prop'), id, potential - 1, potential);
    showQualitySkills(view.getChild('lst_skill'), hero, HeroData.getHeroAllSkill(id, potential)[1]);
    showHeroPortrait(view.getChild('lod_hero'), null, id);
    this.celebrate(view.getTransition('ani_show'));
    guideDone();
    return true;
  }

  override onHide(): void {
    super.onHide();
    guideDone();
  }
}
