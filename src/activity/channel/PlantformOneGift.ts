import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type Gift, PlantformPage } from './PlantformPage';

/** A page with a single gift. Its button claims the gift, or opens the platform's page where the player can earn it. */
export abstract class PlantformOneGift extends PlantformPage {
  private gift: Gift | undefined;

  constructor(component: string) {
    super(component);
    this.view.getChild('btn_go').onClick(this, () => this.pressButton(this.gift, this.extra()));
  }

  /** Data that is passed to the platform's page when the button opens it; null for none. */
  protected extra(): string | null {
    return null;
  }

  protected find(): Gift | undefined {
    return this.firstGift();
  }

  protected refresh(): void {
    this.gift = this.find();
    fillRewards(this.view.getChild('lst_item'), this.gift?.row.rewards);
    this.showButton(this.gift);
  }

  protected get giftId(): number | string {
    return this.gift?.row.id ?? '';
  }
}
