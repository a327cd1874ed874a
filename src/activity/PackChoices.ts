import { prompt } from '../core/prompt';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { ComChooseItem } from '../ui/widgets/ComChooseItem';
import { WAITING } from './ActivityItemInfo';

/** As choosers know them. */
export enum PackLayout {
  MIDDLE = -1,
  LEFT = 1,
}

/** Packs with boxes to choose from: "reward|box,box". */
export class PackChoices {
  /** By the chooser that a row shows. */
  private readonly choosers = new Map<object, ComChooseItem>();

  /** In the middle where a pack stands alone, from the left on in rows. */
  constructor(private readonly layout: PackLayout = PackLayout.LEFT) {}

  /** An open pack asks; one that is paid for shows what was chosen. */
  draw(place: UiOf<'Common/choose_item'>, rewards: string, status: number, chosen = ''): void {
    const chooser = this.choosers.get(place) ?? new ComChooseItem(place, 0, this.layout);
    this.choosers.set(place, chooser);
    chooser.setBuy(status === WAITING ? 0 : 1);
    if (status === WAITING) chooser.UpData(rewards);
    else chooser.UpData2([chosen, rewards.split('|')[0]].filter(Boolean).join(','));
  }

  /** What a payment names, with the choices; nothing, with a word to the player, while a box has none. */
  extOf(place: UiOf<'Common/choose_item'>, pack: string): string | null {
    const chosen = this.choosers.get(place)?.getRewardsInfo();
    if (!chosen) prompt(Text.CHOOSE_FROM_BOXES);
    return chosen ? [pack, chosen.join(',')].filter(Boolean).join('_') : null;
  }
}
