interface SuperVipContact {
  look: number;
  /** A number, or "pay_" and a number for a code to scan. */
  text: string;
  isCode: boolean;
  threshold: number;
  /** Still to be recharged. */
  remaining: number;
}

/** The channel's entry of "channel,look,contact,threshold|…"; the last one counts. */
export function superVipContact(entries: string, channel: unknown, vipExp: number): SuperVipContact {
  const entry = entries
    .split('|')
    .map((text) => text.split(','))
    .findLast(([own]) => !!own && Number(own) === Number(channel));
  const [, look = 0, text = '', threshold = 0] = entry ?? [];
  return {
    look: Number(look),
    text,
    isCode: /^pay_\d+$/.test(text),
    threshold: Number(threshold),
    remaining: Number(threshold) - Math.floor(vipExp / 10),
  };
}
