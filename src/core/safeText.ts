const JOINER = '\u2060';

/** Makes what a player wrote harmless: text fields take no markup from it. Looks the same. */
export function safeText(text: string): string {
  if (!text.includes('[') && !text.includes('<')) return text;
  return text.replace(/\[(?=color=|\/color\])|<(?=\/?a\b)/gi, (mark) => mark + JOINER);
}

/** What a player shares may be coloured; where it leads its number says. */
export const withoutLinks = (text: string): string => text.replace(/<(?=\/?a\b)/gi, (mark) => mark + JOINER);
