import { TemplateReader, type RowOf } from '../../core/TemplateReader';

type SkillRow = RowOf<typeof TemplateReader.SKILL>;
export type SkillValue = number | string;

const CHANGES_ATTRIBUTES = 'changeprop';
const SUMMONS = 'callHero';

/** Reads a value of a table cell: as a number if possible, otherwise as text. */
export function readValue(text: string): SkillValue {
  return text.trim() === '' || Number.isNaN(Number(text)) ? text : Number(text);
}

/**
 * Values for the description of a skill. `judgement` returns the values of the skill's condition, not those of its
 * effect. `part` 1 returns only the growth by level, 2 only the values at level 1.
 */
export function skillValues(row: SkillRow, level: number, judgement = false, part = 0): SkillValue[] {
  const changes = row.action === CHANGES_ATTRIBUTES;
  const split = (cell: unknown): string[] => {
    const text = String(cell ?? '');
    if (text === '') return [];
    if (!changes) return text.split(',');
    return judgement ? text.split('_') : text.split(',').flatMap((entry) => entry.split('_'));
  };
  const values = split(judgement ? row.judgeParam : row.actParam).map(readValue);
  const steps = split(judgement ? row.judgelvParam : row.lvparam);
  const reached = Math.max(1, level || 0);
  if (row.action === SUMMONS && values.length && !steps.length && !judgement) describeSummon(values, reached);

  const start: SkillValue[] = [];
  const growth: SkillValue[] = [];
  for (const step of steps) {
    const [place, increment] = step.split(':').map(Number);
    if (!(place > 0) || Number.isNaN(increment)) continue;
    const at = place - 1;
    start[at] = values[at] ?? 0;
    growth[at] = increment * (reached - 1);
    values[at] = (Number(values[at]) || 0) + growth[at];
  }
  if (!part) return values;
  return Array.from(values, (_value, i) => (part === 1 ? growth : start)[i] ?? 0);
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
