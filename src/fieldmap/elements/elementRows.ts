/*
 * Finds the table row of an element or area by its id. Variant 0 selects the tables of the
 * treasure map, another number those of the king war.
 */
import { type RowOf, TemplateReader } from '../../core/TemplateReader';

/**
 * Rows from both tables get this type, hence the casts below.
 */
export type ElementRow = RowOf<typeof TemplateReader.HLMAPELEMENT>;
export type AreaRow = RowOf<typeof TemplateReader.HLMAPAREA>;

/** The treasure map and the king war have separate tables with the same columns. */
export function elementRow(id: number, variant: number): ElementRow | undefined {
  const table = variant ? TemplateReader.HLMAPFACTIONKINGELEMENT : TemplateReader.HLMAPELEMENT;
  return TemplateReader.getTemplateById(table, id) as ElementRow | undefined;
}

export function areaRow(id: number, variant: number): AreaRow | undefined {
  const table = variant ? TemplateReader.HLMAPFACTIONKINGAREA : TemplateReader.HLMAPAREA;
  return TemplateReader.getTemplateById(table, id) as AreaRow | undefined;
}
