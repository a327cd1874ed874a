import { ResConfig } from '../../core/ResConfig';
import { Pool } from '../../engine/Pool';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleViewConfig } from './BattleViewConfig';
import { isOnLeft } from './sides';
import { SkillBanner } from './SkillBanner';

/** Distance of the name from the middle of the portrait, and from the end of its plate. */
const NAME_FROM_PORTRAIT = 54;
const NAME_FROM_END = 20;

type Side = 'left' | 'right';

/** The name of a power skill (a skill that needs full morale), with the portrait of the hero who prepares it. */
export class BattleSkillName extends SkillBanner<'Battle/Com_SkillName'> {
  /** The latest banner of each side. */
  private static readonly latest: Partial<Record<Side, BattleSkillName>> = {};

  constructor() {
    super('Com_SkillName', 'ani_skillname');
  }

  /** Shows the name in the colour of the hero's side. The banner of the side's previous skill disappears. */
  static play(
    parent: UiComponent,
    name: string,
    x: number,
    y: number,
    { isAtt, defId }: Pick<BattleUnitData, 'isAtt' | 'defId'>,
  ): BattleSkillName {
    const side = isOnLeft(isAtt) ? 'left' : 'right';
    BattleSkillName.latest[side]?.clean();
    const banner = Pool.take('BattleSkillName', () => new BattleSkillName());
    BattleSkillName.latest[side] = banner;
    const { disobject: view } = banner;
    const portrait = view.getChild('com_head');
    portrait.getChild('icon').url = ResConfig.getHeroHeadUrl(defId);
    portrait.setPage('c_enemy', side === 'right');
    view.getChild('n0').setPage('c_enemy', side === 'right');
    banner.placeName(name, x, side);
    banner.show(parent, x, y, BattleConfig.PLAY_SPEED_NOW);
    return banner;
  }

  /**
   * Places the name beside the portrait: away from the enemies, so that the banners of two fighting heroes do not cover
   * each other, or towards them if there is no room at the edge of the field.
   */
  private placeName(name: string, heroX: number, side: Side): void {
    const { disobject: view } = this;
    const text = view.getChild('text_skillname');
    text.text = name;
    const plate = view.getChild('n0');
    plate.setSize(NAME_FROM_PORTRAIT + text.textWidth + NAME_FROM_END, plate.height);
    const hasRoomOnLeft = heroX > plate.width;
    const hasRoomOnRight = BattleViewConfig.WIDTH - heroX > plate.width;
    const isOnLeftOfPortrait = side === 'left' ? hasRoomOnLeft : !hasRoomOnRight;
    const middle = view.width / 2;
    plate.x = isOnLeftOfPortrait ? middle - plate.width : middle;
    text.x = plate.x + (isOnLeftOfPortrait ? NAME_FROM_END : NAME_FROM_PORTRAIT);
  }

  override clean(): void {
    const { latest } = BattleSkillName;
    if (latest.left === this) delete latest.left;
    if (latest.right === this) delete latest.right;
    super.clean();
  }
}
