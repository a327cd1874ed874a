import { TemplateReader } from './TemplateReader';

// Names from the tables. An id without a row gives an empty name.

type Id = number | string | null | undefined;

export const cityName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.CITY, id)?.name ?? '';

export const itemName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.name ?? '';
export const heroName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.HERO, id)?.name ?? '';
export const buildingName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.BUILD, id)?.name ?? '';
export const skillName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.SKILL, id)?.name ?? '';

/** The name of a position in a legion. */
export const postName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, id)?.name ?? '';

/** The name of a city officer's rank. */
export const rankName = (id: Id): string =>
  TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, id)?.name ?? '';
