/** Contact of the customer service for players who have recharged enough. */
export interface SuperVipContact {
  look: number;
  /** A contact number, or "pay_" and a number, which names the picture of a QR code. */
  text: string;
  isCode: boolean;
  threshold: number;
  /** Amount that the player still has to recharge. */
  remaining: number;
}

/** VIP experience that a player gets for each unit of money. */
const EXPERIENCE_PER_PAYMENT = 10;

/**
 * Reads the entry of a distribution channel (platform that offers the game) in "channel,look,contact,threshold|…".
 * `look` is a state of the UI controller `c_plat`. If the channel has several entries, the last one counts.
 */
export function superVipContact(entries: string, channel: unknown, vipExp: number): SuperVipContact {
  const entry = entries
    .split('|')
    .map((text) => text.split(','))
    .findLast(([entryChannel]) => !!entryChannel && Number(entryChannel) === Number(channel));
  const [, look = 0, text = '', threshold = 0] = entry ?? [];
  const paid = Math.floor(vipExp / EXPERIENCE_PER_PAYMENT);
  return {
    look: Number(look),
    text,
    isCode: /^pay_\d+$/.test(text),
    threshold: Number(threshold),
    remaining: Number(threshold) - paid,
  };
}
