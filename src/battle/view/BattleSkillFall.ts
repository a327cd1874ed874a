import { Pool } from '../../engine/Pool';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BattleViewConfig } from './BattleViewConfig';
import { isOnLeft } from './sides';
import { SkillBanner } from './SkillBanner';

const PIXELS_BELOW_NAME = 35;
const LARGEST_WIDTH = 400;
/** Width of the medallion in front of the name, and of the gap behind it. */
const WIDTH_BESIDE_NAME = 62 + 22;
/** Distances in rows from the caster's head, in the order in which they are tried. */
const ROWS = [0, -1, 1, -2, 2];

/** The banner with the name of a connect skill (a reaction to a buff on an enemy), over a unit that casts it. */
export class BattleSkillFall extends SkillBanner<'Battle/Com_LxSkill'> {
  private static readonly shown = new Set<BattleSkillFall>();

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
    const text = view.getChild('text_skillname');
    // With the room of the longest names, the text has its natural width.
    view.width = LARGEST_WIDTH;
    text.text = name;
    view.width = text.textWidth + WIDTH_BESIDE_NAME;
    view.getController('c_country').selectedIndex = country;
    const isEnemy = !isOnLeft(isAtt);
    view.setPage('c_type', isEnemy);
    view.getChild('n0').setPage('c_enemy', isEnemy);
    banner.show(parent, x, banner.freeBottom(x, y + PIXELS_BELOW_NAME));
    BattleSkillFall.shown.add(banner);
    return banner;
  }

  /** The casters of a joint strike stand close together: returns the lower edge of the nearest row that has room. */
  private freeBottom(x: number, bottom: number): number {
    const { width, height } = this.disobject;
    const isFree = (row: number) =>
      [...BattleSkillFall.shown].every(({ disobject: other }) => {
        const isBeside = Math.abs(other.x + other.width / 2 - x) >= (other.width + width) / 2;
        return isBeside || Math.abs(other.y + other.height - bottom - row * height) >= height;
      });
    const isOnField = (row: number) => bottom + row * height >= BattleViewConfig.SKILL_NAMES_TOP;
    return bottom + height * (ROWS.find((row) => isOnField(row) && isFree(row)) ?? 0);
  }

  override clean(): void {
    BattleSkillFall.shown.delete(this);
    super.clean();
  }
}
