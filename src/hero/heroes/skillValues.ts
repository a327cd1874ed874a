import { TemplateReader, type RowOf } from '../../core/TemplateReader';

type SkillRow = RowOf<typeof TemplateReader.SKILL>;
export type SkillValue = number | string;

const CHANGES_ATTRIBUTES = 'changeprop';
const SUMMONS = 'callHero';

/** A value as the tables write it: a number where it reads as one. */
export function readValue(text: string): SkillValue {
  return text.trim() === '' || Number.isNaN(Number(text)) ? text : Number(text);
}

/**
 * The numbers that a skill's description names. `judgement` takes those of its condition instead of its effect;
 * `part` 1 gives only what the level has added, 2 only what it started with.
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

/** Values 4 to 6 are the summoned fighter's shares of attack, defence and health, beside which he has his own. */
function describeSummon(values: SkillValue[], level: number): void {
  const fighter = TemplateReader.getTemplateById(TemplateReader.SUMMONNPC, values[0]);
  if (!fighter) return;
  const growth = fighter.lvProperty.split(',').map(Number);
  [fighter.atk, fighter.def, fighter.maxhp].forEach((base, i) => {
    values[3 + i] = `${Math.floor(Number(values[3 + i] ?? 0) / 100)}%+${Math.floor(base + (growth[i] || 0) * level)}`;
  });
}
