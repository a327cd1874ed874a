/** Parsers of the tables' compact texts. Blanks are kept. */
export class BattleUtils {
  /**
   * Splits a text; pieces that hold the second separator (every piece when forced) become lists of their fields, the others
   * stay texts.
   */
  static paramStrToArr(
    text: string | number | null | undefined,
    separator = ',',
    subSeparator = ':',
    force = false,
  ): (string | string[])[] {
    if (text === undefined || text === null || text === '') return [];
    return String(text)
      .split(separator)
      .map((piece) => (force || piece.includes(subSeparator) ? piece.split(subSeparator) : piece));
  }

  /** Pairs "name:value" by ","; pieces that are no pair are ignored. */
  static paramStrToObj(text: string | number | null | undefined): Record<string, string> {
    const result: Record<string, string> = Object.create(null);
    for (const piece of String(text ?? '').split(',')) {
      const parts = piece.split(':');
      if (parts.length === 2) result[parts[0]] = parts[1];
    }
    return result;
  }

  static StringToArray3(text: string): string[][] {
    if (text === '') return [];
    return text.includes(',') ? BattleUtils.StringToArray(text).map((piece) => piece.split(':')) : [text.split(':')];
  }

  static StringToArray(text: string): string[] {
    return text.replace('{', '').replace('}', '').split(',');
  }
}
