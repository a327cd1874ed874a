import type { TextId } from './texts';

const ANY_TEXT = 101000;

/** The text with a country's name; 0 stands for any country. */
export const countryName = (country: number | string): TextId => (ANY_TEXT + Number(country)) as TextId;
