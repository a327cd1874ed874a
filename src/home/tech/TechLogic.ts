import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto, type Reply } from '../../proto/Proto';
import { BuildData } from '../BuildData';
import { ManorLogic } from '../ManorLogic';
import { TechData, type TechInfo } from './TechData';
import type { TreeTech } from './TechTrees';
import { rootOf, FIRST_RESEARCH_SLOT, NO_RESEARCH } from './techRules';
import { isMet, type Need, needsWithoutCost, resourceNeed } from './techConditions';

const { API } = Proto;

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

  /** Stores one technology: the reply to every request below. */
  static recvTech({ manorTechInfo }: { manorTechInfo?: TechInfo }): void {
    if (manorTechInfo) TechLogic.data.updateData(manorTechInfo);
    GameEventManager.event(GameEventType.TECH_UPDATE);
  }

  /** Requests the present state of a technology. */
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

  /**
   * Conditions for a level of a technology. Without `level`, `techID` is a tree, and these are the conditions for it.
   */
  static getTechUnlockNeed(techID: number, level?: number): Need[] {
    const row = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techID);
    const levelOf = (id: number) => TechLogic.data.getTechLevel(id);
    if (level === undefined) return needsWithoutCost(levelOf, row?.prebuilding ?? '');
    const levelRow = TemplateReader.getTechProgress(techID, level);
    if (!levelRow) return [];
    // "type:resource:amount,…"
    const cost = splitList(levelRow.cost).map((entry) => entry.split(':').map(Number));
    return [
      ...needsWithoutCost(levelOf, levelRow.unlock, row?.pretech),
      ...cost.map(([, resource, usualAmount]) => resourceNeed(techID, resource, usualAmount)),
    ];
  }

  /** Whether the player meets all conditions that `getTechUnlockNeed` lists for the same arguments. */
  static isTechUnlock(techID: number, level?: number): boolean {
    return TechLogic.getTechUnlockNeed(techID, level).every(isMet);
  }

  /** Whether a whole tree of technologies is open to the player. */
  static isTechRootUnlock(root: number): boolean {
    return TechLogic.isTechUnlock(root);
  }

  /** Id of the tree (`root`) to which a technology belongs. */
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

  /** Whether any research is running now. */
  static isTechUplevel(): boolean {
    return [...TechLogic.data.m_mapData.values()].some(({ upEndtime }) => upEndtime > 0);
  }

  /** Whether a research runs in queue 1 or 2. */
  static isQueueBusy(queue: number): boolean {
    return TechLogic.data.getTechQueueIdx()[FIRST_RESEARCH_SLOT + queue - 1] !== NO_RESEARCH;
  }
}
