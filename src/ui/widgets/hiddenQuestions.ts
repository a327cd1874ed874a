import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { splitList } from '../../core/splitList';
import { TimeUtil } from '../../core/TimeUtil';
import type { MessageBoxData } from './MessageBoxData';

// Questions that the player does not want to be asked again. With the question, the price that he has agreed to is
// stored: at a higher price he is asked again.

/** Key of the questions that are not asked again today, in the storage of the device. */
export const ACCEPTED_TODAY_KEY = 'NO_MORE_REMINDERS_TODAY';
/** Questions that are not asked again until the connection ends: the accepted prices by the id of the question. */
export const acceptedPrices = new Map<number, number>();
/** Ids of similar questions: the choice for one of them counts for all. `MessageBox` reads them from a table. */
export const similarQuestions = new Set<number>();

/** Whether the player has chosen not to be asked this question again, at this price or a higher one. */
export function isHidden(id: number, price: number): boolean {
  return [acceptedPrices, pricesAcceptedToday()].some((prices) => isConfirmed(prices, id, price));
}

/** Does not ask this question again until the connection ends, unless the price is higher. */
export function hideQuestion(id: number, price: number): void {
  for (const hiddenId of similarQuestions.has(id) ? similarQuestions : [id]) acceptedPrices.set(hiddenId, price);
}

const today = () => TimeUtil.getDateTimeStr(ManageBasis.CharData?.time ?? 0, TimeUtil.ymd);

/**
 * Questions that are not asked again today: the price that the player has agreed to, by the id of the question. Stored
 * as "date:id=price,…"; a price of 0 is left out.
 */
function pricesAcceptedToday(): Map<number, number> {
  const [date, entries] = (GameLocalStorage.getItem(ACCEPTED_TODAY_KEY) ?? '').split(':');
  return new Map(
    (date === today() ? splitList(entries) : []).map((entry) => {
      const [id, price = 0] = entry.split('=').map(Number);
      return [id, price];
    }),
  );
}

function isConfirmed(prices: ReadonlyMap<number, number>, id: number, price: number): boolean {
  const acceptedPrice = prices.get(id);
  return acceptedPrice !== undefined && price <= acceptedPrice;
}

/** Whether the player does not want to be asked this question again at this price. */
export function isSuppressed({ popupID, price, state }: MessageBoxData): boolean {
  if (!popupID) return false;
  if (state === MessageBoxKind.HIDEABLE_QUESTION) return isConfirmed(acceptedPrices, popupID, price);
  return state === MessageBoxKind.QUESTION_HIDEABLE_TODAY && isConfirmed(pricesAcceptedToday(), popupID, price);
}

/** Remembers not to ask this question again, until the connection ends or for the rest of the day. */
export function saveChoice({ popupID, price, state }: MessageBoxData): void {
  if (state === MessageBoxKind.HIDEABLE_QUESTION) hideQuestion(popupID, price);
  else if (state === MessageBoxKind.QUESTION_HIDEABLE_TODAY) {
    const entries = [...pricesAcceptedToday().set(popupID, price)].map(([id, acceptedPrice]) =>
      acceptedPrice ? `${id}=${acceptedPrice}` : id,
    );
    GameLocalStorage.setItem(ACCEPTED_TODAY_KEY, `${today()}:${entries.join()},`);
  }
}
