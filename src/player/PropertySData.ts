import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

export type AttributeMap = Record<string, number>;

/** Converts the values of a message's map to numbers. */
export function numbers(map: Record<string, bigint | number>): AttributeMap {
  return Object.fromEntries(
    Object.entries(map).map(([key, value]) => [key, typeof value === 'bigint' ? num(value) : value]),
  );
}

/** Attributes from the server: the player's totals, then those of each single source (research, legion, buildings). */
export class PropertySData {
  mapTotal: AttributeMap = {};
  mapTech: Record<number, AttributeMap> = {};
  mapFaction: Record<number, AttributeMap> = {};
  mapBuild: Record<number, { landID: number; mapAttr: AttributeMap }> = {};
  mapCreateBuild: Record<number, { buildId: number; mapAttr: AttributeMap }> = {};

  init(info: Messages['ProtoPropertyS.PropertySAttrInfo'] | undefined): void {
    this.mapTotal = {};
    this.mapTech = {};
    this.mapFaction = {};
    this.mapBuild = {};
    this.mapCreateBuild = {};
    if (info) this.update(info);
  }

  /** Adds attributes to those that are stored. For a source that is in the message, they replace the old ones. */
  update({
    totalAttr,
    techAttr,
    factionAttr,
    buildAttr,
    createBuildAttr,
  }: Messages['ProtoPropertyS.PropertySAttrInfo']): void {
    Object.assign(this.mapTotal, totalAttr);
    for (const tech of techAttr) this.mapTech[tech.techId] = numbers(tech.techAttr);
    for (const skill of factionAttr) this.mapFaction[skill.factionSkillId] = numbers(skill.factionAttr);
    for (const { manorId: landID, buildAttr: attributes } of buildAttr)
      this.mapBuild[landID] = { landID, mapAttr: numbers(attributes) };
    for (const { buildId, buildAttr: attributes } of createBuildAttr)
      this.mapCreateBuild[buildId] = { buildId, mapAttr: numbers(attributes) };
    if (buildAttr.length || createBuildAttr.length) GameEventManager.event(GameEventType.PROPERTYS_BUILD_ATTR_UPDATE);
  }
}
