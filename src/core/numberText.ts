import { SysGameConfig } from './SysGameConfig';
import { TemplateReader } from './TemplateReader';
import type { TextId } from './texts';

/** Added before decimals are cut off, so that a calculation error such as 12.339999999 for 12.34 does no harm. */
const CALCULATION_ERROR = 1e-7;

// Ids of the texts with the language's large units.
const TEN_THOUSAND_TEXT = 105457;
const HUNDRED_MILLION_TEXT = 105458;
const TRILLION_TEXT = 105459;

function unitFor(size: number): [divisor: number, unit: string] {
  if (size < 1e4) return [1, ''];
  if (size < 1e7) return [1e3, 'K'];
  if (size < 1e10) return [1e6, 'M'];
  return [1e9, 'G'];
}

/**
 * Shortens a number to at most four digits: 12345 becomes "12.34K", or "12.35K" if it is rounded to the `nearest`.
 * Numbers below 10 keep all digits.
 */
export function shortNumber(value: number, nearest = false): string {
  const { editions: usesUnitsOfLanguage } = SysGameConfig;
  if (usesUnitsOfLanguage) return shortNumberInLanguage(value);
  const sign = value < 0 ? '-' : '';
  const size = Math.abs(value);
  if (size < 10) return `${sign}${size}`;
  const [divisor, unit] = unitFor(size);
  const amount = size / divisor;
  const shorten = nearest ? round : cutOff;
  return `${sign}${shorten(amount, decimalsOf(amount))}${unit}`;
}

/** Number of decimals with which an amount of at least 10 has four digits. */
function decimalsOf(amount: number): number {
  if (amount >= 1000) return 0;
  return amount >= 100 ? 1 : 2;
}

function round(amount: number, decimals: number): number {
  const factor = 10 ** decimals;
  return Math.round(amount * factor) / factor;
}

/** Cuts off all further decimals. Only 9 in the third place raises the second: 12.349 becomes 12.35. */
function cutOff(amount: number, decimals: number): number {
  const factor = 10 ** decimals;
  const added = decimals === 2 ? 0.001 : 0;
  return Math.floor((amount + added) * factor + CALCULATION_ERROR) / factor;
}

/** The largest of the language's units that a number reaches: its value and the id of its text, 0 for no unit. */
function languageUnit(size: number): [divisor: number, unitText: TextId] {
  if (size < 1e4) return [1, 0];
  if (size < 1e8) return [1e4, TEN_THOUSAND_TEXT];
  if (size < 1e12) return [1e8, HUNDRED_MILLION_TEXT];
  return [1e12, TRILLION_TEXT];
}

/** Shortens a number with the language's own large units. Always rounds down. */
export function shortNumberInLanguage(value: number): string {
  const size = Math.abs(value);
  const [divisor, unitText] = languageUnit(size);
  const amount = size / divisor;
  // Four digits remain: the larger the amount, the fewer decimals.
  const factor = amount >= 1000 ? 1 : amount >= 100 ? 10 : amount >= 10 ? 100 : 1000;
  const short = Math.floor(amount * factor + CALCULATION_ERROR) / factor;
  return `${value < 0 && short ? '-' : ''}${short}${unitText ? TemplateReader.getLanguageById(unitText) : ''}`;
}
