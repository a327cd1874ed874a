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
/** A contact such as "pay_3" names the picture of a QR code. Other contacts are numbers to show. */
const PICTURE_OF_CODE = /^pay_\d+$/;

/**
 * Reads the customer service's contact for a distribution channel (platform that offers the game) from
 * "channel,look,contact,threshold|…". `look` is a state of the UI controller `c_plat`. If the channel has several
 * entries, the last one counts.
 */
export function superVipContact(entries: string, channel: unknown, vipExp: number): SuperVipContact {
  const entry = entries
    .split('|')
    .map((text) => text.split(','))
    .findLast(([entryChannel]) => !!entryChannel && Number(entryChannel) === Number(channel));
  const [, look = 0, contact = '', threshold = 0] = entry ?? [];
  const rechargedAmount = Math.floor(vipExp / EXPERIENCE_PER_PAYMENT);
  return {
    look: Number(look),
    text: contact,
    isCode: PICTURE_OF_CODE.test(contact),
    threshold: Number(threshold),
    remaining: Number(threshold) - rechargedAmount,
  };
}
