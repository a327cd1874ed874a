import { MessageBoxKind } from '../core/MessageBoxKind';
import type { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';

interface Purchase {
  /** Players can hide the questions of this kind. */
  popupID: MessageBoxID;
  /** The present price in gold. */
  priceOf: () => number;
  /** The level to buy and when it will be finished without gold. The question closes when this text changes. */
  subjectOf: () => string;
  buy: () => void;
}

/**
 * Buys the next level of a building or research, after the player has confirmed the price. The question closes when the
 * price rises, but not when it falls.
 */
export function finishForGold({ popupID, priceOf, subjectOf, buy }: Purchase): void {
  const price = priceOf();
  if (!price) {
    buy();
    return;
  }
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID,
    price,
    about: () => [subjectOf(), priceOf() > price].join(),
    content: TemplateReader.getLanguageById2(Text.ASK_FINISH_FOR_GOLD, price),
    okHandler: Callback.of(null, buy),
  });
}
