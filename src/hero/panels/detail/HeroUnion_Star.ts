/*
 * Fills two blocks through one helper, the end of the previous level beside the level just
 * reached, then starts the opening animation.
 */
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { HeroUnionTrack } from '../../heroes/HeroDataClass';
import { Celebration } from '../shared/Celebration';
import { skillDesc } from '../shared/fates';
import { unionRow } from '../../heroes/heroUnions';
import { LAST_STEP, showEffects } from '../shared/unions';
import type { HeroUnion_StarData } from './unionRecords';

/** Window that opens when a union line of a hero has reached a new level. */
export class HeroUnion_Star extends Celebration<'Hero3/com_union_layer'> {
  constructor() {
    super('Hero3/com_union_layer');
  }

  override onDisplay(record: HeroUnion_StarData): boolean {
    super.onDisplay(record);
    const { type, lv, num } = record;
    // The record holds only the new state, so the old one is derived: for `lv` 3, this block shows
    // level 2 at its last step.
    this.showLevel(this.view.getChild('com_skill1'), { type, lv: lv - 1, num: LAST_STEP }, false);
    this.showLevel(this.view.getChild('com_skill2'), { type, lv, num }, true);
    this.celebrate(this.view.getTransition('ani_in'), this.view.getChild('ani_flash'));
    return true;
  }

  private showLevel(block: UiOf<'Hero3/union_level'>, line: HeroUnionTrack, isReached: boolean): void {
    // If no row is found, the block still gets its page and stars, and the skill and attributes
    // are passed on as undefined.
    const row = unionRow(line);
    block.setPage('c_state', isReached);
    block.getChild('com_star').setPage('c_star', line.lv);
    block.getChild('text_skill').text = skillDesc(row?.skill);
    showEffects(block.getChild('lst_prop'), [row?.prop]);
  }
}
