import { BattleText } from './BattleText';
import { TemplateReader } from '../../core/TemplateReader';

// Texts that appear over units: numbers for hits, names and changes of attributes for buffs. `BattleTextPlay` shows
// them.

/** The kind (`BattleText.TEXT_NUM_CRIT` …) decides the look of a text. */
export type TextItem = [kind: number, text: string | number, scale: number];

/**
 * Returns the text for a hit: the change of hit points (`prop.hp`), such as "+20" or "-20", in the colour of its
 * `kind`. Without `prop`, it is only the picture of the `kind`, such as "dodged".
 */
export function getSkillText(
  kind: number,
  _crit: boolean,
  prop: Record<string, number | undefined> | null | undefined,
  scale: number,
): TextItem[] {
  const isPictureOnly = !prop;
  if (isPictureOnly) return [[kind, '', scale]];
  if (prop.hp === undefined) return [];
  const change = Math.trunc(prop.hp);
  const sign = change > 0 ? '+' : '';
  return [[kind, `${sign}${change}`, scale]];
}

/**
 * Returns the texts for what a buff does to a unit. `record` contains the changes by attribute, such as `hp`. `kind`
 * decides the look of the texts.
 */
export function getBuffText(
  kind: number,
  record: Record<string, number | undefined>,
  _ignored: unknown,
  scale: number,
): TextItem[] {
  return Object.entries(record)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => [kind, textOfChange(key, value!), scale]);
}

export function getText(word: string): TextItem[] {
  return [[BattleText.TEXT_BUFF, word, 1]];
}

/**
 * Text for the change of an attribute by a buff: a number for hit points and absorbed damage, otherwise also the
 * attribute's name. Prevented damage (`nodmg`) is shown by a picture only.
 */
function textOfChange(attribute: string, change: number): string {
  const isNumberOnly = attribute === 'hp' || attribute === 'protect';
  if (isNumberOnly) return String(Math.trunc(Math.abs(change)));
  if (attribute === 'nodmg') return '';
  return `${TemplateReader.getPropertyToName(attribute) || attribute}${change}`;
}
