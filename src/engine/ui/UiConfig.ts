/** A text of a package: '@' and the id of a language text, or English that may have a translation. */
export function packageText(value: string): string {
  if (/^@\d+$/.test(value)) return UiConfig.language(Number(value.slice(1)));
  // A number alone is no text, but might be the id of one.
  return !value || /^\d+$/.test(value) ? value : UiConfig.language(value) || value;
}

/** Settings of the whole user interface, made once at the start. */
export const UiConfig = {
  font: 'AlegreyaSans_500Medium',
  boldFont: 'AlegreyaSans_700Bold',
  titleFont: 'Cinzel_700Bold',
  /** Of letters that none of these has. */
  otherFonts: [] as string[],
  /** The text of a language id, or the translation of an English text: nothing when there is none. */
  language: (id: number | string): string => (typeof id === 'number' ? `#${id}` : ''),
  textColor: '#efe3c8',
  /** The dot that stands for something new, by kind and package. */
  redPoint: (_kind: number, _pkg?: string): string => 'ui://Common/red_point',
  /** Movement in pixels of the page from which a press is a drag. */
  dragDistance: 10,
};
