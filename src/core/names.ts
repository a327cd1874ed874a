import { TemplateReader } from './TemplateReader';

// What the tables call things; empty for those that they do not know.

type Id = number | string | null | undefined;

export const cityName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.CITY, id)?.name ?? '';

export const itemName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.name ?? '';
export const heroName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.HERO, id)?.name ?? '';
export const buildingName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.BUILD, id)?.name ?? '';
export const skillName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.SKILL, id)?.name ?? '';

/** A post in a legion. */
export const postName = (id: Id): string => TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, id)?.name ?? '';

/** A rank of merit among officers. */
export const rankName = (id: Id): string =>
  TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, id)?.name ?? '';
