/**
 * Translates a text of a UI package: '@' with the id of a language text, or an English text that may have a
 * translation.
 */
export function packageText(value: string): string {
  if (/^@\d+$/.test(value)) return UiConfig.language(Number(value.slice(1)));
  // A plain number is shown as it is: `language` could mistake it for the id of a text.
  return !value || /^\d+$/.test(value) ? value : UiConfig.language(value) || value;
}

/** Settings of the whole user interface, set once at the start. */
export const UiConfig = {
  font: 'AlegreyaSans_500Medium',
  boldFont: 'AlegreyaSans_700Bold',
  titleFont: 'Cinzel_700Bold',
  /** Fonts for letters that `font`, `boldFont` and `titleFont` lack. */
  otherFonts: [] as string[],
  /** Returns the text of a language id, or the translation of an English text; '' if there is none. */
  language: (id: number | string): string => (typeof id === 'number' ? `#${id}` : ''),
  textColor: '#efe3c8',
  /** URL of the red dot. A package can draw its own. */
  redPoint: (_kind: number, pkg = 'Common'): string => `ui://${pkg}/red_point`,
  /** A press becomes a drag when it moves this many page pixels. */
  dragDistance: 10,
};
