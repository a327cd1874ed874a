import { TemplateReader } from '../../core/TemplateReader';
import type { PartData } from './details';
import { TechLogic } from '../../home/tech/TechLogic';

type Element = PartData['hlTMData'];

const rowOf = (element: Element) => TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, element?.tid ?? 0);

/** Name and level of the technology that an element of the map requires. */
export function technologyFor(element: Element): { name: string; level?: number } {
  const technology = rowOf(element);
  const tree = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, technology?.parent ?? 0);
  return { name: tree?.name ?? '', level: technology?.lv };
}

/** Level of the building that unlocks this technology. */
export function techBuildLevel(element: Element): number {
  const needs = TechLogic.getTechUnlockNeed(TechLogic.getRoodID(rowOf(element)?.parent ?? 0));
  return Math.max(0, ...needs.map((need) => ('buildID' in need ? need.buildLevel : 0)));
}
