/*
 * Finds item rows by id; without a row, the quality is 0.
 */
import { TemplateReader } from '../core/TemplateReader';

export const itemRow = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.ITEM, id);
export const qualityOf = (id: number | string) => itemRow(id)?.quality ?? 0;
