import { type RowOf, TemplateReader } from '../core/TemplateReader';

// The table of reputation: each row is a stage. A level has several stages, and each payment buys the next one.

export type Stage = RowOf<'Reputation'>;

export const stageAt = (id: number): Stage | undefined => TemplateReader.getTemplateById('Reputation', id);

/** Id of the head frame (border of the player's portrait) that a reputation stage unlocks, or 0. */
export function frameOf(stage: Stage | undefined): number {
  // `rewards` has the form "type:item:count,…". The column `data` of the first item is the id of a head frame.
  const item = (stage?.rewards ?? '').split(',')[0].split(':')[1];
  return item ? Number(TemplateReader.getTemplateById('Item', item)?.data ?? 0) : 0;
}
