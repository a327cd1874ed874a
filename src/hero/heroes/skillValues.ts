import { TemplateReader, type RowOf } from '../../core/TemplateReader';

export type SkillRow = RowOf<typeof TemplateReader.SKILL>;
export type SkillValue = number | string;

const CHANGES_ATTRIBUTES = 'changeprop';
const SUMMONS = 'callHero';

/** Which values of a skill are wanted. */
export enum Source {
  EFFECT,
  CONDITION,
}

/**
 * Values of a skill at a level, and the two parts of those that grow: if a value is 100 at level 1 and grows by 10 with
 * each level, then at level 5 it is 140, of which 40 have grown.
 */
interface ValuesAtLevel {
  values: SkillValue[];
  growths: SkillValue[];
  firstLevelValues: SkillValue[];
}

/** Reads a value of a table cell: as a number if possible, otherwise as text. */
export function readValue(text: string): SkillValue {
  return text.trim() === '' || Number.isNaN(Number(text)) ? text : Number(text);
}

/** Values for the description of a skill at this level: those of level 1 and what they have gained since then. */
export function skillValues(row: SkillRow, level: number, source: Source): ValuesAtLevel {
  const isEffect = source === Source.EFFECT;
  const [valuesCell, growthsCell] = isEffect ? [row.actParam, row.lvparam] : [row.judgeParam, row.judgelvParam];
  const values = valuesIn(row, valuesCell, source).map(readValue);
  const growthTexts = valuesIn(row, growthsCell, source);
  const reachedLevel = Math.max(1, level || 0);
  const isSummon = isEffect && row.action === SUMMONS;
  // A summoned fighter has attributes of his own, which rise with the level.
  const growsWithFighter = isSummon && values.length > 0 && !growthTexts.length;
  if (growsWithFighter) addFighterValues(values, reachedLevel);
  return withGrowth(values, growthTexts.flatMap(readGrowth), reachedLevel - 1);
}

/** Adds the growth of `gainedLevels` levels to the values of level 1. Values that do not grow have 0 in both parts. */
function withGrowth(
  valuesAtLevel1: readonly SkillValue[],
  growingValues: readonly Growth[],
  gainedLevels: number,
): ValuesAtLevel {
  const values = valuesAtLevel1.slice();
  const firstLevelValues: SkillValue[] = [];
  const growths: SkillValue[] = [];
  for (const { index, growthPerLevel } of growingValues) {
    const growth = growthPerLevel * gainedLevels;
    firstLevelValues[index] = values[index] ?? 0;
    growths[index] = growth;
    values[index] = (Number(values[index]) || 0) + growth;
  }
  const withZeros = (parts: SkillValue[]) => Array.from(values, (_value, i) => parts[i] ?? 0);
  return { values, growths: withZeros(growths), firstLevelValues: withZeros(firstLevelValues) };
}

interface Growth {
  /** Index of the value that grows. */
  index: number;
  growthPerLevel: number;
}

/** Reads "place:growth per level" of a value that grows. Places are counted from 1. Other texts are left out. */
function readGrowth(text: string): Growth[] {
  const [place, growthPerLevel] = text.split(':').map(Number);
  const isValid = place > 0 && !Number.isNaN(growthPerLevel);
  return isValid ? [{ index: place - 1, growthPerLevel }] : [];
}

/**
 * Splits a cell with the values of a skill: "a,b". Skills that change attributes have "attribute_share_amount,…" for
 * their effect, and "a_b" for their condition.
 */
function valuesIn({ action }: SkillRow, cell: unknown, source: Source): string[] {
  const text = String(cell ?? '');
  if (text === '') return [];
  if (action !== CHANGES_ATTRIBUTES) return text.split(',');
  if (source === Source.CONDITION) return text.split('_');
  return text.split(',').flatMap((attribute) => attribute.split('_'));
}

/**
 * For a skill that summons a fighter, values 4 to 6 are percentages of attack, defence and health. Adds the fighter's
 * own value to each, as in "20%+300".
 */
function addFighterValues(values: SkillValue[], level: number): void {
  const fighter = TemplateReader.getTemplateById(TemplateReader.SUMMONNPC, values[0]);
  if (!fighter) return;
  const growth = fighter.lvProperty.split(',').map(Number);
  [fighter.atk, fighter.def, fighter.maxhp].forEach((base, i) => {
    values[3 + i] = `${Math.floor(Number(values[3 + i] ?? 0) / 100)}%+${Math.floor(base + (growth[i] || 0) * level)}`;
  });
}
