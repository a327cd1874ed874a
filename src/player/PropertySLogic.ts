import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { type AttributeMap, numbers, PropertySData } from './PropertySData';

const { API } = Proto;

/** In place of a resource id, where a function returns an amount: the duration of a construction or research. */
export const DURATION = 0;

/**
 * The player's total attributes: capacities, production, and the cost of building and research. Their keys are put
 * together from short words: "mwood" is the production of wood, "mwoodPer" a percentage on it, and "conrwood" the wood
 * that a research costs. The server adds them up and sends them after the login and after each change. Bonuses for
 * positions at court and in the legion are not part of these sums: see `officeBonuses`.
 */
export class PropertySLogic {
  private static _inst: PropertySLogic | null = null;
  private store = new PropertySData();

  static get inst(): PropertySLogic {
    return (PropertySLogic._inst ??= new PropertySLogic());
  }

  static get data(): PropertySData {
    return PropertySLogic.inst.store;
  }

  receiveLogin(): void {}

  clearData(): void {
    this.store = new PropertySData();
  }

  // Requests and replies

  static sendGetInfo(): void {
    Requests.send(API.ProtoPropertyS_PropertySGetInfoReq);
  }

  static recvGetInfo(reply: Reply<'ProtoPropertyS_PropertySGetInfoReq'>): void {
    PropertySLogic.data.init(reply.propertySInfo);
    GameEventManager.eventMsg(API.ProtoPropertyS_PropertySGetInfoReq, reply);
    GameEventManager.event(GameEventType.PROPERTYS_LOGIC_UPDATE);
  }

  static recvUpdateInfo(push: Reply<'ProtoPropertyS_PropertySUpdateReq'>): void {
    PropertySLogic.data.init(push.propertySInfo);
    GameEventManager.event(GameEventType.PROPERTYS_LOGIC_UPDATE);
  }

  static sendUpdateTechInfo(techTreeId: number): void {
    Requests.send(API.ProtoPropertyS_PropertySTechInfoReq, { techTreeId });
  }

  static recvUpdateTechInfo({ techAttr }: Reply<'ProtoPropertyS_PropertySTechInfoReq'>): void {
    for (const tech of techAttr) PropertySLogic.data.mapTech[tech.techId] = numbers(tech.techAttr);
    GameEventManager.event(GameEventType.PROPERTYS_LOGIC_TECH_UPDATE);
  }

  // Total attributes, costs and durations

  getTotalAttr(key: number | string): number {
    return this.store.mapTotal[key] ?? 0;
  }

  static getTechInfo(techId: number): AttributeMap | null {
    return PropertySLogic.data.mapTech[techId] ?? null;
  }

  /**
   * Duration of a research or, with `itemId`, how much of that resource the research costs. `fallback` is the value
   * from the table, used if the server has sent none.
   */
  static getTechAttr(techId: number, itemId = DURATION, fallback = 0): number {
    const attributes = PropertySLogic.getTechInfo(techId);
    if (itemId) return costOf(attributes, D.PROPENTY_S_TYPE_R, itemId) ?? fallback;
    const duration = attributes?.[D.PROPENTY_S_TYPE_CON + D.PROPENTY_S_TYPE_RT] ?? fallback;
    return ActivityPrivilegeLogic.isRYTX() ? ActivityPrivilegeLogic.getTechRYTXLevelupTime(duration) : duration;
  }

  static getBuildAttr(landId: number, itemId = DURATION, fallback = 0): number {
    return buildingCost(PropertySLogic.data.mapBuild[landId]?.mapAttr, itemId, fallback);
  }

  static getCreateBuildAttr(buildId: number, itemId = DURATION, fallback = 0): number {
    return buildingCost(PropertySLogic.data.mapCreateBuild[buildId]?.mapAttr, itemId, fallback);
  }

  /** The part of an attribute's key that names the resource of a building, or "" if the building yields none. */
  static getPropentySobjectByBuildID(buildId: number): string {
    switch (buildId) {
      case D.BUILD_ID_MIN_HU:
        return D.PROPENTY_S_OBJECT_MONEY;
      case D.BUILD_ID_NONG_TIAN:
        return D.PROPENTY_S_OBJECT_FOOD;
      case D.BUILD_ID_FA_MU_CHANG:
        return D.PROPENTY_S_OBJECT_WOOD;
      case D.BUILD_ID_CAI_SHI_CHANG:
        return D.PROPENTY_S_OBJECT_STONE;
      case D.BUILD_ID_TIE_KUANG_CHANG:
        return D.PROPENTY_S_OBJECT_IRON;
      case D.BUILD_ID_MI_YIN:
        return D.PROPENTY_S_OBJECT_SILVER;
      case D.BUILD_ID_SI_JIN:
        return D.PROPENTY_S_OBJECT_GOLD;
      default:
        return '';
    }
  }

  // Converting attribute values

  static getPercentage(value: number): number {
    return value / 100;
  }

  static getProportion(value: number): number {
    return value / 10000;
  }
}

/**
 * How much of a resource a research (`kind` "r") or a building ("b") costs. The server's values have keys such as
 * "conrwood". Undefined if the server has sent none.
 */
function costOf(values: AttributeMap | null | undefined, kind: string, itemId: number): number | undefined {
  return values?.[D.PROPENTY_S_TYPE_CON + kind + D.changeItemIDToObject(itemId)];
}

/** Duration of a building's construction or, with `itemId`, how much of that resource it costs. */
function buildingCost(values: AttributeMap | undefined, itemId: number, fallback: number): number {
  if (itemId) return costOf(values, D.PROPENTY_S_TYPE_B, itemId) ?? fallback;
  const duration = values?.[D.PROPENTY_S_TYPE_CON + D.PROPENTY_S_TYPE_BT] ?? fallback;
  return ActivityPrivilegeLogic.isRYTX() ? ActivityPrivilegeLogic.getBuildRYTXLevelupTime(duration) : duration;
}
