import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { choicesOf } from './boxContents';

// Quality of reward entries. An entry such as "3:10002:500" has the kind of reward (3 is an item), its id and its
// count. Lists of rewards are sorted by quality, and a choice box has the highest quality among its choices.

interface Graded {
  grade: number;
  name: string;
}

/**
 * Quality and name of an item, hero or troop type. The quality is that of slot frames: 1 higher than in the tables of
 * heroes and troops.
 */
export function gradeOf(entry: string): Graded | null {
  const [kind, id] = entry.split(':').map(Number);
  if (kind === GameDataConfig.COST_TYPE_ITEM) {
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    return row ? { grade: row.quality, name: row.name } : null;
  }
  if (kind === GameDataConfig.COST_TYPE_HERO) {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    return row ? { grade: row.potential + 1, name: row.name } : null;
  }
  if (kind === GameDataConfig.COST_TYPE_ARMY) {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    return row ? { grade: row.quality + 1, name: row.name } : null;
  }
  return null;
}

const KIND_ORDER = [GameDataConfig.COST_TYPE_ITEM, GameDataConfig.COST_TYPE_HERO, GameDataConfig.COST_TYPE_ARMY];

/**
 * Sorts reward entries: items, then heroes, then troop types, each with the best quality first. Entries of other kinds
 * come last, in their given order.
 */
export function sortEntries(entries: readonly string[]): string[] {
  const keyed = entries.map((entry) => {
    const [kind, id] = entry.split(':').map(Number);
    const place = KIND_ORDER.indexOf(kind);
    const isOtherKind = place < 0;
    return {
      entry,
      kindOrder: isOtherKind ? KIND_ORDER.length : place,
      grade: gradeOf(entry)?.grade ?? 0,
      idOrder: isOtherKind ? 0 : id,
    };
  });
  return keyed
    .sort((a, b) => a.kindOrder - b.kindOrder || b.grade - a.grade || a.idOrder - b.idOrder)
    .map(({ entry }) => entry);
}

/** The highest quality among the choices of a choice box, and their names, each in the color of its quality. */
export function choiceSummary(boxId: string | number): { grade: number; names: string } {
  const choices = choicesOf(boxId).map(gradeOf);
  const coloredName = (choice: Graded | null) =>
    `[color=${choice ? ResConfig.getTxtQulityColor(choice.grade) : ''}]${choice?.name ?? ''}[/color]`;
  return {
    grade: Math.max(1, ...choices.map((choice) => choice?.grade ?? 0)),
    names: choices.map(coloredName).join(','),
  };
}
