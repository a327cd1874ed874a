/** What turning cards costs; the game server keeps these rules too. */

export const CARDS = 5;
const FREE = 2;

/** With the glory privilege all cards are free. */
export const freeTurns = (privileged: boolean): number => (privileged ? CARDS : FREE);

const pricesOf = (setting: string) => setting.split(',').map(Number);

/** The next card after so many. */
export function cardPrice(setting: string, turned: number, privileged: boolean): number {
  const paid = turned - freeTurns(privileged);
  return paid < 0 ? 0 : (pricesOf(setting)[paid] ?? 0);
}

/** Everything that can be turned, of so many offers. */
export function allCardsPrice(setting: string, privileged: boolean, offers = 1): number {
  if (privileged) return 0;
  return offers * pricesOf(setting).reduce((sum, price) => sum + price, 0);
}
