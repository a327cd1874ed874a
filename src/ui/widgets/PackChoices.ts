import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { type BoxChoice, ComChooseItem, noChoice } from './ComChooseItem';

/** As choosers know them. */
export enum PackLayout {
  MIDDLE = -1,
  LEFT = 1,
}

type Place = UiOf<'Common/choose_item'>;

/** Packs with boxes to choose from: "reward|box,box". A choice stays with its pack, however often that is drawn, and where. */
export class PackChoices {
  private readonly choosers = new Map<Place, ComChooseItem>();
  /** By lord and pack: another one may log in on the same page. */
  private readonly choices = new Map<string, BoxChoice>();

  /** In the middle where a pack stands alone, from the left on in rows. */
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

  /** A pack that can be bought asks. */
  ask(place: Place, pack: number | string, rewards: string): void {
    const key = `${ManageBasis.CharData.playerUid}:${pack}`;
    const choice = this.choices.get(key) ?? noChoice();
    this.choices.set(key, choice);
    this.chooserAt(place).UpData(rewards, choice);
  }

  /** One that is paid for shows what was chosen. */
  tell(place: Place, rewards: string, chosen = ''): void {
    this.chooserAt(place).UpData2([chosen, rewards.split('|')[0]].filter(Boolean).join(','));
  }

  /** What a choice would do for a hero follows what the player owns. */
  redraw(): void {
    for (const chooser of this.choosers.values()) chooser.redraw();
  }

  /** What a payment names, with the choices; nothing, with a word to the player, while a box has none. */
  extOf(place: Place, order: string): string | null {
    const chosen = this.choosers.get(place)?.getRewardsInfo();
    if (!chosen) prompt(Text.CHOOSE_FROM_BOXES);
    return chosen ? [order, chosen.join(',')].filter(Boolean).join('_') : null;
  }
}
