import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { troopOf, missingStandards } from '../standards';

/** Milliseconds from the start of the card's turn until its back is in view. */
const HALF_TURN_MS = 180;

/** The visible side of a card. */
enum Side {
  BACK_WITH_PRICE,
  BACK,
  FACE,
}

/** A reward card that the player can turn over after a victory. */
export class TurnCard {
  isOpen = false;
  /** The player has received the card's reward. */
  isTaken = false;

  constructor(readonly view: UiOf<'FuBen/turn_card'>) {
    view.getChild('com_gold').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  }

  /** Turns the card face up with its reward. `isMissed`: the player does not get this reward. */
  showFace(reward = '', { isMissed = false } = {}): void {
    const { view } = this;
    this.isOpen = true;
    view.alpha = 1;
    view.setPage('c1', Side.FACE);
    view.getTransition('ani_show').play();
    const slot = view.getChild('com_icon');
    slot.setScale(1, 1);
    if (reward) ComSlot.setComSlot(slot, reward).showSecondAniSlot(troopOf(reward) > 0);
    view.getChild('gp_unget').visible = isMissed;
    view.getChild('text_tips2').visible = isMissed;
    view.getChild('text_tips').text = isMissed ? '' : missingStandards(reward);
  }

  turnFaceDown(): void {
    const { view } = this;
    this.isOpen = false;
    view.getChild('text_tips').text = '';
    view.getChild('gp_unget').visible = view.getChild('text_tips2').visible = false;
    view.getTransition('ani_hide').play();
    timer.once(HALF_TURN_MS, this, () => view.setPage('c1', Side.BACK));
  }

  /** Shows on the back of the card what it costs to turn it over; nothing if it is free. */
  showPrice(price: number): void {
    const { view } = this;
    view.setPage('c1', price ? Side.BACK_WITH_PRICE : Side.BACK);
    view.getChild('com_gold').title = String(price);
    view.getChild('text_tips2').visible = price > 0;
  }
}
