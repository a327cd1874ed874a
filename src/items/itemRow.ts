import { TemplateReader } from '../core/TemplateReader';

export const itemRow = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.ITEM, id);
/** What a gem becomes, and what making it costs. */
export const gemRow = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.STONECOMBINE, id);
export const qualityOf = (id: number | string) => Number(itemRow(id)?.quality ?? 0);
