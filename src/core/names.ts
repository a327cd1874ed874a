import { TemplateReader } from './TemplateReader';

// What the tables call things; empty for those that they do not know.

type Id = number | string | null | undefined;

export const cityName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.CITY, id)?.name ?? '';

/** A post in a legion. */
export const postName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, id)?.name ?? '';
