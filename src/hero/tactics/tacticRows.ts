import { FunctionManage } from '../../core/FunctionManage';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';

// The tables of tactics. `Method` has the tactics and their sites, `MethodItem` the steps by which a tactic is upgraded.

export type MethodRow = RowOf<typeof TemplateReader.METHOD>;
export type StepRow = RowOf<typeof TemplateReader.METHOD_ITEM>;

/** Types of tactics: those for heroes, and those for troops. */
export const HEROES = 1;
export const TROOPS = 2;

/**
 * Numbers of the five sites (positions for one unit) of a tactic. The id of a site is the tactic's id plus its number.
 */
export const SITE_NUMBERS = [1, 2, 3, 4, 5] as const;

export function methodRow(id: number): MethodRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.METHOD, id);
}

export function isOpen(row: MethodRow): boolean {
  return FunctionManage.inst.IsOpen(row.functionid);
}

export function findStep(key: string): StepRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.METHOD_ITEM, key);
}
