import type { UiComponent } from '../../engine/ui/UiComponent';
import { PlantformGiftList } from './PlantformGiftList';
import type { Gift } from './PlantformPage';

const REACHED_COLOR = '#00ff00';
const NOT_REACHED_COLOR = '#ff0000';

/**
 * Gifts for reaching goals, with the player's progress. All of them can be claimed only in the "game box", the
 * platform's own program.
 */
export abstract class PlantformProgressList extends PlantformGiftList {
  protected onlyInBox(): boolean {
    return true;
  }

  protected override renderMore(gift: Gift, item: UiComponent): void {
    const { proc = 0, totalproc = 0 } = this.activity.mapItem.get(Number(gift.row.id)) ?? {};
    const text = item.getChild('text_num');
    text.text = `${proc}/${totalproc}`;
    text.color = Number(proc) >= Number(totalproc) ? REACHED_COLOR : NOT_REACHED_COLOR;
  }
}
