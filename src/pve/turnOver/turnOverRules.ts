/** Prices of reward cards, shared with the game server. */

export const CARDS = 5;
const FREE_CARDS = 2;

/** Number of free cards. With the glory privilege all are free. */
export const freeTurns = (privileged: boolean): number => (privileged ? CARDS : FREE_CARDS);

const pricesOf = (setting: string) => setting.split(',').map(Number);

/** Price of the next card after `turned` others. */
export function cardPrice(setting: string, turned: number, privileged: boolean): number {
  const paid = turned - freeTurns(privileged);
  return paid < 0 ? 0 : (pricesOf(setting)[paid] ?? 0);
}

/** Price for turning over all cards of `offers` offers. An offer has `CARDS` cards. */
export function allCardsPrice(setting: string, privileged: boolean, offers = 1): number {
  if (privileged) return 0;
  return offers * pricesOf(setting).reduce((sum, price) => sum + price, 0);
}
