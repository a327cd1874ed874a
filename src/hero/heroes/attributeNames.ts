import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';

/** Key of an attribute, id of the text with its name, and 1 if its value is in ten-thousandths. */
type PropertyRow = readonly [key: string, language: TextId, share?: number];

export const PROPERTIES: readonly PropertyRow[] = [
  ['atk', Text.ATTACK, 0],
  ['def', Text.DEFENCE],
  ['maxhp', Text.HEALTH],
  ['crit', Text.CRITICAL, 0],
  ['decrit', 103006, 0],
  ['hit', Text.ACCURACY, 0],
  ['dodge', 103011, 0],
  ['spd', 103012, 0],
  ['atkspd', 103013, 0],
  ['pcount_QinHuang', 105295, 0],
  ['p', 800141, 0],
  ['pspd_QinHuang', 105169, 0],
  ['h_QinHuang', 103023, 0],
  ['dedmg', 103024, 0],
  ['dmg', 103025, 0],
  ['bdmg', 103015, 1],
  ['debdmg', 103016, 1],
  ['critdmgup', 103026, 1],
  ['decritdmg', 103027, 1],
  ['bdmgb', 103028, 1],
  ['debdmgb', 103029, 1],
];

/** Attributes that are shown as percentages. */
export const SHARES: Readonly<Record<string, number>> = Object.fromEntries(
  PROPERTIES.filter(([, , share]) => share).map(([key]) => [key, 1]),
);

export function newPropByName(): Record<string, string> {
  return Object.fromEntries(PROPERTIES.map(([key, language]) => [key, TemplateReader.getLanguageById(language)]));
}

export function getLgIDbyNameText(key: string): string {
  const language = PROPERTIES.find(([known]) => known === key)?.[1];
  return language ? TemplateReader.getLanguageById(language) : TemplateReader.getPropertyToName(key);
}

/** Reads "key_share_value": name of the attribute, share in per cent ("" for none) and flat value. */
export function parseProp(text: string): [name: string, percentage: string, value: number] {
  const [key, share, value] = text.split('_');
  return [getLgIDbyNameText(key), Number(share) ? String(Number(share) / 100) : '', Number(value) || 0];
}
