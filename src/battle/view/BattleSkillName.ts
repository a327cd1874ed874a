import { Pool } from '../../engine/Pool';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BattleConfig } from '../sim/BattleConfig';
import { isOnLeft } from './sides';
import { SkillBanner } from './SkillBanner';

/** Width of the plate beside the name, on both sides together. */
const PLATE_MARGINS = 28;

/** The name of a power skill (a skill that needs full morale), over the hero who prepares it. */
export class BattleSkillName extends SkillBanner<'Battle/Com_SkillName'> {
  constructor() {
    super('Com_SkillName', 'ani_skillname');
  }

  /** Shows the name in the colour of the hero's side. */
  static play(parent: UiComponent, name: string, x: number, y: number, isAtt = true): BattleSkillName {
    const banner = Pool.take('BattleSkillName', () => new BattleSkillName());
    const { disobject: view } = banner;
    const text = view.getChild('text_skillname');
    text.text = name;
    const plate = view.getChild('n0');
    plate.setPage('c_enemy', !isOnLeft(isAtt));
    plate.setSize(text.textWidth + PLATE_MARGINS, plate.height);
    plate.x = (view.width - plate.width) / 2;
    banner.show(parent, x, y, BattleConfig.PLAY_SPEED_NOW);
    return banner;
  }
}
