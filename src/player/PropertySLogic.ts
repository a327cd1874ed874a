import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { readProps, type Prop } from '../core/readProps';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { MinisterLogic } from '../court/MinisterLogic';
import { LegionData } from '../legion/LegionData';
import { Proto, type Reply } from '../proto/Proto';
import { CityData } from '../worldmap/CityData';
import { type AttributeMap, numbers, PropertySData } from './PropertySData';

const { API } = Proto;
const PERCENT = D.PROPERTY_VALUE_TYPE_PERCENTAGE;

/** An entry of an attribute text from a table. */
interface PropertyEntry {
  type: string;
  proportionValue: number;
  fixedValue: number;
  temName: 'Property' | 'PropertyS';
  typeName: string;
  /** `proportionValue` in per cent. */
  proValue_B: number;
  /** `proportionValue` as a fraction: 1 is 100 %. */
  proValue_W: number;
}

/**
 * The player's total attributes: capacities, production, and the cost of building and research. Their keys are put
 * together from short words: "mwood" is the production of wood, "mwoodPer" a percentage on it, and "conrwood" the wood
 * that a research costs. The server adds them up and sends them after the login and after each change. Bonuses for
 * positions at court and in the legion are not part of these sums: callers add them.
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
  static getTechAttr(techId: number, itemId = 0, fallback = 0): number {
    const attributes = PropertySLogic.getTechInfo(techId);
    if (itemId) return costOf(attributes, D.PROPENTY_S_TYPE_R, itemId) ?? fallback;
    const duration = attributes?.[D.PROPENTY_S_TYPE_CON + D.PROPENTY_S_TYPE_RT] ?? fallback;
    return ActivityPrivilegeLogic.isRYTX() ? ActivityPrivilegeLogic.getTechRYTXLevelupTime(duration) : duration;
  }

  static getBuildAttr(landId: number, itemId = 0, fallback = 0): number {
    return buildingCost(PropertySLogic.data.mapBuild[landId]?.mapAttr, itemId, fallback);
  }

  static getCreateBuildAttr(buildId: number, itemId = 0, fallback = 0): number {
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

  // Bonuses that the server does not include in its sums

  /**
   * The bonus on harvests of a resource that the player gets for his position in the legion. `key` names the resource,
   * for example "mwoodPer".
   */
  static getLegionJobAttr(key: string): number {
    if (!key || !LegionData.isHaveLegion()) return 0;
    const fame = TemplateReader.getTemplateById('FactionFame', CityData.getFameID()) as
      | Record<string, unknown>
      | undefined;
    // The columns "BuildingLevy1" to "BuildingLevy4" have the bonuses of a position: "item:bonus,…".
    const bonuses = String(fame?.[`BuildingLevy${LegionData.inst.ownJob}`] ?? '').split(',');
    for (const entry of bonuses) {
      const [item, bonus] = entry.split(':').map(Number);
      if (harvestKeyOf(item) === key && bonus > 0) return bonus;
    }
    return 0;
  }

  /**
   * The bonus that the player's position at court gives to an attribute of all resources (`typeKey`, such as "mPer") or
   * of a single one (`objectKey`, such as "mwoodPer"), in ten-thousandths.
   */
  static getMinisterAttr(typeKey: string, objectKey: string): number {
    const frame = TemplateReader.getHeadFrameTemplateByMinisterID(MinisterLogic.inst.getOwnMinisterID());
    // The table has entries such as "m_500_0", without the ending "Per", and "mPer_500_1", with the ending.
    const isWanted = ({ key, share, flat }: Prop) => {
      if (key === objectKey) return true;
      if (key === typeKey) return flat > 0;
      const keyWithEnding = key + PERCENT;
      return share > 0 && [typeKey, objectKey].includes(keyWithEnding);
    };
    return readProps(frame?.props)
      .filter(isWanted)
      .reduce((sum, { share }) => sum + share, 0);
  }

  // Converting attribute values

  static getPercentage(value: number): number {
    return value / 100;
  }

  static getProportion(value: number): number {
    return value / 10000;
  }

  /** Reads "1:key_share_flat,…|2:…". Keys after "2:" are from the table `PropertyS`, all others from `Property`. */
  static formatString(text: string): PropertyEntry[] {
    return splitList(text, '|').flatMap((group) => {
      const [, table, attributes] = /^(?:([12]):)?(.*)$/.exec(group)!;
      return readProps(attributes).map(({ key, share: tenThousandths, flat }) => ({
        type: key,
        proportionValue: tenThousandths,
        fixedValue: flat,
        temName: table === '2' ? ('PropertyS' as const) : ('Property' as const),
        typeName: TemplateReader.getPropertyToName(key),
        // In per cent.
        proValue_B: tenThousandths / 100,
        // As a fraction.
        proValue_W: tenThousandths / 10000,
      }));
    });
  }
}

/** Key of the bonus on harvests of a resource, for example "mwoodPer"; "" for other items. */
function harvestKeyOf(item: number): string {
  const resource = D.changeItemIDToObject(item);
  return resource && D.PROPENTY_S_TYPE_M + resource + PERCENT;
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
