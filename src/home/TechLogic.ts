import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import { Proto, type Reply } from '../proto/Proto';
import { BuildData } from './BuildData';
import { ManorLogic } from './ManorLogic';
import { TechData, type TechInfo, type TreeTech } from './TechData';
import { rootOf, techNeeds, FIRST_RESEARCH_SLOT, NO_RESEARCH } from './techRules';

const { API } = Proto;

export interface BuildingNeed {
  buildID: number;
  buildLevel: number;
  /**
   * `buildNum`: number of buildings that must have the level `buildLevel`. `buildCurNum`: number of buildings that have
   * it.
   */
  buildNum: number;
  buildCurNum: number;
}

interface TechNeed {
  techID: number;
  techLevel: number;
  techCurLevel: number;
}

export interface ItemNeed {
  itemID: number;
  itemNum: number;
  itemCurNum: number;
}

export type Need = BuildingNeed | TechNeed | ItemNeed;

export function isMet(need: Need): boolean {
  if ('buildID' in need) return need.buildCurNum >= need.buildNum;
  return 'techID' in need ? need.techCurLevel >= need.techLevel : need.itemCurNum >= need.itemNum;
}

/** The condition that the player has a number of buildings with a certain level, and how many he has. */
function buildingNeed({ id, level, count }: { id: number; level: number; count: number }): BuildingNeed {
  const buildings = BuildData.instance.getBuildArrayByBuildID(id);
  const buildCurNum = buildings.filter((building) => building.level >= level).length;
  return { buildID: id, buildLevel: level, buildNum: count, buildCurNum };
}

const techNeed = ({ id, level }: { id: number; level: number }): TechNeed => ({
  techID: id,
  techLevel: level,
  techCurLevel: TechLogic.data.getTechLevel(id),
});

/** The buildings and technologies that a tree or a level needs. `techNeeds` explains the arguments. */
function needsWithoutCost(unlock: string, pretech?: string): Need[] {
  const { buildings, techs } = techNeeds(unlock, pretech);
  return [...buildings.map(buildingNeed), ...techs.map(techNeed)];
}

/** The player's bonuses can make the research of `techID` cheaper than the table says (`usualAmount`). */
const resourceNeed = (techID: number, resource: number, usualAmount: number): ItemNeed => ({
  itemID: resource,
  itemNum: PropertySLogic.getTechAttr(techID, resource, usualAmount),
  itemCurNum: CharData.getResValue(resource),
});

/** Sends the requests of the academy, handles the replies, and checks the conditions of technologies. */
export class TechLogic {
  private static _data: TechData | null = null;

  static get data(): TechData {
    return (TechLogic._data ??= new TechData());
  }

  static receiveLogin(): void {}

  static clearData(): void {
    TechLogic._data = null;
  }

  // Requests and replies

  static sendTechGetInfo(): void {
    Requests.send(API.ProtoManor_ManorGetTechInfoReq);
  }

  /** Stores all technologies after the login. */
  static recvTechGetInfo(reply: Reply<'ProtoManor_ManorGetTechInfoReq'>): void {
    BuildData.instance.m_totaltechLineNum = reply.totalManorCollegeTechLineNum;
    TechLogic.data.init(reply.manorTechInfos);
    GameEventManager.event(GameEventType.TECH_UPDATE);
  }

  /** Handles every reply that contains a single technology. */
  static recvTech({ manorTechInfo }: { manorTechInfo?: TechInfo }): void {
    if (manorTechInfo) TechLogic.data.updateData(manorTechInfo);
    GameEventManager.event(GameEventType.TECH_UPDATE);
  }

  static sendOneTechinfo(techId: number): void {
    Requests.send(API.ProtoManor_ManorGetOneTechInfoReq, { techId }, { once: techId });
  }

  /** Starts to research the next level of a technology. `level`: its present one. */
  static sendTechUplevel(techId: number, level: number): void {
    const isSent = Requests.send(API.ProtoManor_ManorTechUpgradeReq, { techId, techLv: level + 1 }, { once: true });
    if (isSent) TechLogic.reportStart(techId, level + 1);
  }

  /** Buys the next level of a technology for gold. `level`: its present one. */
  static sendTechImmediatelyUplevel(techId: number, level: number): void {
    const isSent = Requests.send(
      API.ProtoManor_ManorImmediateTechUpgradeReq,
      { techId, techLv: level + 1 },
      { once: techId, freeAtFirst: true },
    );
    if (isSent) TechLogic.reportStart(techId, level + 1);
  }

  /** Sends the start of a research to the statistics, which group technologies by their tree. */
  private static reportStart(techId: number, level: number): void {
    ManageBasis.DataStatistics?.TechonologyUpload(Math.floor(techId / 10000), techId, level);
  }

  /** Speeds up research by items. Without an item, finishes a research whose remaining time is free. */
  static sendTechUplevelCD({
    techID,
    itemID = 0,
    itemValue = 0,
  }: {
    techID: number;
    itemID?: number;
    itemValue?: number;
  }): void {
    // Items that the player lacks are bought in the shop.
    const shopId = itemID ? ManorLogic.getShopResBundleShopID(D.SHOP_TYPE_TECH_CD, itemID) : 0;
    Requests.send(
      API.ProtoManor_ManorSpeedTechUpgradeReq,
      { techId: techID, itemId: itemID, itemNum: itemValue, shopId },
      { once: techID },
    );
  }

  // Conditions of technologies

  /** Conditions for a level of a technology; without `level`, the conditions for a tree. */
  static getTechUnlockNeed(techID: number, level?: number): Need[] {
    const row = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techID);
    if (level === undefined) return needsWithoutCost(row?.prebuilding ?? '');
    const levelRow = TemplateReader.getTechProgress(techID, level);
    if (!levelRow) return [];
    // "type:resource:amount,…"
    const cost = splitList(levelRow.cost).map((entry) => entry.split(':').map(Number));
    return [
      ...needsWithoutCost(levelRow.unlock, row?.pretech),
      ...cost.map(([, resource, usualAmount]) => resourceNeed(techID, resource, usualAmount)),
    ];
  }

  /** Whether the player meets all conditions for a level of a technology; without `level`, those for a tree. */
  static isTechUnlock(techID: number, level?: number): boolean {
    return TechLogic.getTechUnlockNeed(techID, level).every(isMet);
  }

  static isTechRootUnlock(root: number): boolean {
    return TechLogic.isTechUnlock(root);
  }

  static getRoodID(techID: number): number {
    return rootOf(techID);
  }

  /** Whether the research for the next level of any technology could start now. `_queues` has no effect. */
  static isUpgradeable(_queues = 0): boolean {
    const { data } = TechLogic;
    const canBeResearched = ({ techID, techLevel, techMaxLevel }: TreeTech) => {
      const isRunning = data.getTech(techID).upEndtime > 0;
      return techLevel < techMaxLevel && !isRunning && TechLogic.isTechUnlock(techID, techLevel + 1);
    };
    return data
      .getTechTreeRoot()
      .filter((root) => TechLogic.isTechRootUnlock(root))
      .flatMap((root) => data.getTechTree(root))
      .some(canBeResearched);
  }

  static isTechUplevel(): boolean {
    return [...TechLogic.data.m_mapData.values()].some(({ upEndtime }) => upEndtime > 0);
  }

  /** Whether a research runs in queue 1 or 2. */
  static isQueueBusy(queue: number): boolean {
    return TechLogic.data.getTechQueueIdx()[FIRST_RESEARCH_SLOT + queue - 1] !== NO_RESEARCH;
  }
}
