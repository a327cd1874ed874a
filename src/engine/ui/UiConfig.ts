/** A text of a package: itself, or '@' and the id of a language text. */
export function packageText(value: string): string {
  return /^@\d+$/.test(value) ? UiConfig.language(Number(value.slice(1))) : value;
}

/** Settings of the whole user interface, made once at the start. */
export const UiConfig = {
  font: 'AlegreyaSans_500Medium',
  boldFont: 'AlegreyaSans_700Bold',
  titleFont: 'Cinzel_700Bold',
  /** Of letters that none of these has. */
  otherFonts: [] as string[],
  /** The text of a language id; screens write it as '@id'. */
  language: (id: number): string => `#${id}`,
  textColor: '#efe3c8',
  /** The dot that stands for something new, by kind and package. */
  redPoint: (_kind: number, _pkg?: string): string => 'ui://Common/red_point',
  /** Movement in pixels of the page from which a press is a drag. */
  dragDistance: 10,
};
