const JOINER = '\u2060';

/** Disables markup in a text that a player wrote, by adding invisible characters. The text looks the same. */
export function safeText(text: string): string {
  if (!text.includes('[') && !text.includes('<')) return text;
  return text.replace(/\[(?=color=|\/color\])|<(?=\/?a\b)/gi, (mark) => mark + JOINER);
}

/** Disables links but keeps colours. For texts that players share, whose link target comes from a separate number. */
export const withoutLinks = (text: string): string => text.replace(/<(?=\/?a\b)/gi, (mark) => mark + JOINER);
