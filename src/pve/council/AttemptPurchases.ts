import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { lacksLegion } from './councilSweeps';
import { FBInteriorLogic } from './FBInteriorLogic';
import { ModePart } from './interiorModes';
import { FBInteriorID } from './interiorRules';

/** A game mode in the list of the war council. */
export type ModeCard = UiOf<'ImperialHouse/com_main.lis_item_item'>;

/** The field with the number of attempts to buy, its buttons for one less and one more, and its page of `c_input`. */
const PURCHASE_FIELD = { page: 1, input: 'btn_input1', oneLess: 'btn_sub1', oneMore: 'btn_add1' } as const;
/** The endless trial has its own field, because only attempts for its elite battles are sold. */
const ELITE_PURCHASE_FIELD = { page: 2, input: 'btn_input2', oneLess: 'btn_sub2', oneMore: 'btn_add2' } as const;
/** Page of `c_input` for a mode without such a field. */
const NO_PURCHASE_PAGE = 0;

/** The numbers of attempts that the player buys for the sweeps of the war council, one for each mode. */
export class AttemptPurchases {
  constructor(private readonly changed: () => void) {}

  /** Draws the number of attempts to buy for a mode. The player can type it, or change it by one. */
  draw(card: ModeCard, id: number, canBuy: boolean): void {
    const field = id === FBInteriorID.SSMJ ? ELITE_PURCHASE_FIELD : PURCHASE_FIELD;
    card.setPage('c_input', canBuy ? field.page : NO_PURCHASE_PAGE);
    const purchases = FBInteriorLogic.getSettingsValue(id);
    const input = card.getChild(field.input);
    // An update must not overwrite what the player is typing.
    if (!input.focused) input.text = String(purchases);
    input.offAll(this);
    input.on('leave', this, () => this.onInput(id, input.text));
    for (const [name, changed] of [
      [field.oneLess, purchases - 1],
      [field.oneMore, purchases + 1],
    ] as const) {
      const button = card.getChild(name);
      button.offAll(this);
      button.onClick(this, this.onOperValue, [id, changed]);
    }
  }

  /** Sets how many attempts are bought for a mode, after a tap on plus or minus. */
  private onOperValue(id: number, purchases: number): void {
    if (purchases < 0) return;
    if (lacksLegion(id)) prompt(Text.NO_LEGION);
    else if (purchases > FBInteriorLogic.getSurplusBuyValue(id)) prompt(Text.NO_ATTEMPT_LEFT);
    else if (!canUseAttempts(id)) prompt(Text.NOTHING_TO_SWEEP);
    else {
      FBInteriorLogic.setPurchases(id, purchases);
      this.changed();
    }
  }

  /**
   * Sets how many attempts are bought for a mode, after the player has typed a number. Too high numbers are reduced.
   */
  private onInput(id: number, text: string): void {
    const typedNumber = Math.floor(Number(text)) || 0;
    const purchases = clamp(typedNumber, 0, FBInteriorLogic.getSurplusBuyValue(id));
    const isChanged = purchases !== FBInteriorLogic.getSettingsValue(id);
    if (isChanged && !canUseAttempts(id)) prompt(Text.NOTHING_TO_SWEEP);
    else FBInteriorLogic.setPurchases(id, purchases);
    // Shows the stored number in place of the typed text.
    this.changed();
  }
}

/** Whether bought attempts for a mode could be used. In the endless trial, they are for elite battles only. */
const canUseAttempts = (id: number) => FBInteriorLogic.isMopup(id, ModePart.ELITE_STAGES);
