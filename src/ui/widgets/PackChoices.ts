import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { type BoxChoice, ComChooseItem, noChoice } from './ComChooseItem';

/** Values of the parameter `layout` of `ComChooseItem`. */
export enum PackLayout {
  MIDDLE = -1,
  LEFT = 1,
}

type Place = UiOf<'Common/choose_item'>;

/**
 * Packs for sale that contain choice boxes, from each of which the player chooses one reward. The text of a pack has
 * the form "reward|box,box". The choices are kept for each pack, even when its row is drawn again or in another place.
 */
export class PackChoices {
  private readonly choosers = new Map<Place, ComChooseItem>();
  /**
   * The choices by player and pack. The key contains the player, because another player may log in on the same page.
   */
  private readonly choices = new Map<string, BoxChoice>();

  /** `layout`: `MIDDLE` for a single pack, `LEFT` for packs in the rows of a list. */
  constructor(
    private readonly layout: PackLayout = PackLayout.LEFT,
    private readonly background = 0,
  ) {}

  private chooserAt(place: Place): ComChooseItem {
    const chooser = this.choosers.get(place) ?? new ComChooseItem(place, 0, this.layout);
    this.choosers.set(place, chooser);
    chooser.setChooseBgIdx(this.background);
    return chooser;
  }

  /** Shows a pack that can be bought, with its choice boxes. */
  showForSale(place: Place, pack: number | string, rewards: string): void {
    const key = `${ManageBasis.CharData.playerUid}:${pack}`;
    const choice = this.choices.get(key) ?? noChoice();
    this.choices.set(key, choice);
    this.chooserAt(place).UpData(rewards, choice);
  }

  /** Shows a pack that is already bought, with the chosen rewards. */
  showBought(place: Place, rewards: string, chosen = ''): void {
    this.chooserAt(place).UpData2([chosen, rewards.split('|')[0]].filter(Boolean).join(','));
  }

  /** Redraws the choices after the player's belongings have changed. */
  redraw(): void {
    for (const chooser of this.choosers.values()) chooser.redraw();
  }

  /**
   * Text that a payment sends to the server: the order and the chosen rewards. Returns null and shows a message while a
   * choice is missing.
   */
  paymentText(place: Place, order: string): string | null {
    const chosen = this.choosers.get(place)?.getRewardsInfo();
    if (!chosen) prompt(Text.CHOOSE_FROM_BOXES);
    return chosen ? [order, chosen.join(',')].filter(Boolean).join('_') : null;
  }
}
