import type { TextId } from './texts';

const ANY_TEXT = 101000;

/** The text id of a country's name. Country 0 means any country. */
export const countryName = (country: number | string): TextId => (ANY_TEXT + Number(country)) as TextId;
