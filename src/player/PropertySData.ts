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

  /** Stores the totals and the attributes of each research, legion skill, building, and building that can be built. */
  update(info: Messages['ProtoPropertyS.PropertySAttrInfo']): void {
    const {
      techAttr: researches,
      factionAttr: legionSkills,
      buildAttr: buildings,
      createBuildAttr: newBuildings,
    } = info;
    Object.assign(this.mapTotal, info.totalAttr);
    for (const { techId, techAttr } of researches) this.mapTech[techId] = numbers(techAttr);
    for (const { factionSkillId, factionAttr } of legionSkills) this.mapFaction[factionSkillId] = numbers(factionAttr);
    for (const { manorId: landID, buildAttr } of buildings)
      this.mapBuild[landID] = { landID, mapAttr: numbers(buildAttr) };
    for (const { buildId, buildAttr } of newBuildings)
      this.mapCreateBuild[buildId] = { buildId, mapAttr: numbers(buildAttr) };
    if (buildings.length || newBuildings.length) GameEventManager.event(GameEventType.PROPERTYS_BUILD_ATTR_UPDATE);
  }
}
