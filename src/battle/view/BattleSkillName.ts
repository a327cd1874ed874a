import { Pool } from '../../engine/Pool';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BattleConfig } from '../sim/BattleConfig';
import { SkillBanner } from './SkillBanner';

/** The name of a power skill (a skill that needs full morale), over the hero who prepares it. */
export class BattleSkillName extends SkillBanner<'Battle/Com_SkillName'> {
  constructor() {
    super('Com_SkillName', 'ani_skillname');
  }

  static play(parent: UiComponent, name: string, x: number, y: number): BattleSkillName {
    const banner = Pool.take('BattleSkillName', () => new BattleSkillName());
    banner.disobject.getChild('text_skillname').text = name;
    banner.show(parent, x, y, BattleConfig.PLAY_SPEED_NOW);
    return banner;
  }
}
