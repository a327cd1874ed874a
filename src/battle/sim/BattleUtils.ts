/** Parsers for the compact texts in table cells. Spaces are kept. */
export class BattleUtils {
  /**
   * Splits a text at `separator`. Pieces that contain `subSeparator` become lists of fields; with `force` all pieces
   * do.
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

  /** Parses "name:value" pairs that are separated by ",". Other pieces are ignored. */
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
