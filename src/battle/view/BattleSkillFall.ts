import { Pool } from '../../engine/Pool';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { isOnLeft } from './sides';
import { SkillBanner } from './SkillBanner';

const PIXELS_BELOW_NAME = 35;

/** The banner with the name of a connect skill (a reaction to a buff on an enemy), over a unit that casts it. */
export class BattleSkillFall extends SkillBanner<'Battle/Com_LxSkill'> {
  constructor() {
    super('Com_LxSkill', 'ani_skill');
  }

  /** Shows the banner with the emblem of the unit's country and in the colour of its side. */
  static play(
    parent: UiComponent,
    country: number,
    name: string,
    isAtt: boolean,
    x: number,
    y: number,
  ): BattleSkillFall {
    const banner = Pool.take('BattleSkillFall', () => new BattleSkillFall());
    const { disobject: view } = banner;
    view.getChild('text_skillname').text = name;
    view.getController('c_country').selectedIndex = country;
    const isEnemy = !isOnLeft(isAtt);
    view.setPage('c_type', isEnemy);
    view.getChild('n0').setPage('c_enemy', isEnemy);
    banner.show(parent, x, y + PIXELS_BELOW_NAME);
    return banner;
  }
}
