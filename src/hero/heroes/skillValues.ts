import { TemplateReader, type RowOf } from '../../core/TemplateReader';

type SkillRow = RowOf<typeof TemplateReader.SKILL>;
export type SkillValue = number | string;

const CHANGES_ATTRIBUTES = 'changeprop';
const SUMMONS = 'callHero';
/** `part` of `skillValues` that returns how much the values have grown. */
const GROWTH_PART = 1;

/** Reads a value of a table cell: as a number if possible, otherwise as text. */
export function readValue(text: string): SkillValue {
  return text.trim() === '' || Number.isNaN(Number(text)) ? text : Number(text);
}

/**
 * Values for the description of a skill at this level. `judgement` returns the values of the skill's condition, not those
 * of its effect. `part` 1 or 2 returns a part of the values that grow, and 0 for all others: if a value is 100 at level 1
 * and grows by 10 with each level, then at level 5 part 1 is the growth, 40, and part 2 the value at level 1, 100.
 */
export function skillValues(row: SkillRow, level: number, judgement = false, part = 0): SkillValue[] {
  const values = valuesIn(row, judgement ? row.judgeParam : row.actParam, judgement).map(readValue);
  const growingValues = valuesIn(row, judgement ? row.judgelvParam : row.lvparam, judgement);
  const reachedLevel = Math.max(1, level || 0);
  const isSummon = row.action === SUMMONS && !judgement;
  if (isSummon && values.length && !growingValues.length) describeSummon(values, reachedLevel);

  const firstLevelValues: SkillValue[] = [];
  const growths: SkillValue[] = [];
  for (const { index, growthPerLevel } of growingValues.flatMap(readGrowth)) {
    const growth = growthPerLevel * (reachedLevel - 1);
    firstLevelValues[index] = values[index] ?? 0;
    growths[index] = growth;
    values[index] = (Number(values[index]) || 0) + growth;
  }
  if (!part) return values;
  const parts = part === GROWTH_PART ? growths : firstLevelValues;
  return Array.from(values, (_value, i) => parts[i] ?? 0);
}

/** Reads "place:growth per level" of a value that grows. Places are counted from 1. Other texts are left out. */
function readGrowth(text: string): { index: number; growthPerLevel: number }[] {
  const [place, growthPerLevel] = text.split(':').map(Number);
  const isValid = place > 0 && !Number.isNaN(growthPerLevel);
  return isValid ? [{ index: place - 1, growthPerLevel }] : [];
}

/**
 * Splits a cell with the values of a skill: "a,b". Skills that change attributes have "attribute_share_amount,…" for
 * their effect, and "a_b" for their condition.
 */
function valuesIn({ action }: SkillRow, cell: unknown, judgement: boolean): string[] {
  const text = String(cell ?? '');
  if (text === '') return [];
  if (action !== CHANGES_ATTRIBUTES) return text.split(',');
  return judgement ? text.split('_') : text.split(',').flatMap((attribute) => attribute.split('_'));
}

/**
 * For a skill that summons a fighter, values 4 to 6 are percentages of attack, defence and health. Adds the fighter's
 * own value to each, as in "20%+300".
 */
function describeSummon(values: SkillValue[], level: number): void {
  const fighter = TemplateReader.getTemplateById(TemplateReader.SUMMONNPC, values[0]);
  if (!fighter) return;
  const growth = fighter.lvProperty.split(',').map(Number);
  [fighter.atk, fighter.def, fighter.maxhp].forEach((base, i) => {
    values[3 + i] = `${Math.floor(Number(values[3 + i] ?? 0) / 100)}%+${Math.floor(base + (growth[i] || 0) * level)}`;
  });
}
