/*
 * Keeps the player's technology levels and running research in one map and derives times, tree
 * progress, power and bonuses from it. Server records enter through `init` or `updateData`; both
 * pass them to `store`, which replaces the whole entry, but only `updateData` announces a gained
 * level. Tree figures are computed from the templates and the map at each call, so they need no
 * refresh. Stored durations do: `updateMaxTimes` has to run after the bonuses change.
 */
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { readProps } from '../core/readProps';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import type { Reply } from '../proto/Proto';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { BuildData } from './BuildData';
import { treePercent, treeStars } from './techRules';
import { BuildingId } from './BuildingId';

export type TechInfo = NonNullable<Reply<'ProtoManor_ManorGetOneTechInfoReq'>['manorTechInfo']>;

/**
 * Upper bounds for the id scan in `getTechTree`. Both must stay below 100, or the ids of
 * neighbouring layers or trees would overlap.
 */
const LAYERS = 30;
const PLACES = 10;
/** Number of building queues. In the queue strip, they come before the research queues. */
const QUEUES_BEFORE = 2;

export interface Tech {
  techID: number;
  techLevel: number;
  /** End of the running research in server seconds; 0 if none is running. */
  upEndtime: number;
  /**
   * Full duration of the running research, not the time left; 0 if none is running or the next
   * level has no template row.
   */
  upMaxTime: number;
  /**
   * Position in the queue strip, counted from 1 and including the building queues.
   */
  queueIdx: number;
}

export interface TreeTech {
  layer: number;
  techID: number;
  techLevel: number;
  techMaxLevel: number;
}

/**
 * Takes the cost of the next level, since `techLevel` is the level already reached, and passes it
 * through the player's bonuses. A missing row counts as 0 seconds.
 */
const fullTime = ({ techID, techLevel }: Pick<Tech, 'techID' | 'techLevel'>): number =>
  PropertySLogic.getTechAttr(techID, 0, TemplateReader.getTechProgress(techID, techLevel + 1)?.costTime ?? 0);

export const treeRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.TECH_TREE, id);

/** The player's technologies and running research. */
export class TechData {
  /**
   * Holds only technologies that the server has reported. Read single ones through `getTech`,
   * which fills in level 0 for the rest.
   */
  readonly m_mapData = new Map<number, Tech>();
  /** Stage position of the floating text for a new level. */
  m_nTipX = stage.width / 2;
  m_nTipY = stage.height / 2;

  init(infos: readonly TechInfo[]): void {
    // Adds to the map without emptying it, and announces nothing.
    for (const info of infos) this.store(info, 'TechData_init');
  }

  updateData(info: TechInfo): void {
    // Must be read before `store` overwrites the entry. A change from level 4 to 5 is announced; a
    // research that starts at level 4 is not.
    const before = this.getTechLevel(info.techId);
    this.store(info, 'TechData_updateData');
    if (info.techLv > before) this.announce(info);
  }

  /** Computes the durations of running research again, because bonuses that shorten it arrive later. */
  updateMaxTimes(): void {
    for (const tech of this.m_mapData.values()) if (tech.upEndtime) tech.upMaxTime = fullTime(tech);
  }

  private store(info: TechInfo, errorName: string): void {
    const { techId: techID, techLv: techLevel } = info;
    const upEndtime = num(info.techUpGradeEndTime);
    const next = upEndtime > 0 ? TemplateReader.getTechProgress(techID, techLevel + 1) : undefined;
    // A running research without a row for its next level is reported under the caller's name, but
    // still stored, with a duration of 0.
    if (upEndtime > 0 && !next) {
      const missing = `_playerUid:${CharData.playerUid}_techID:${techID}_techLevel:${techLevel + 1}`;
      report(errorName, missing);
      ManageBasis.SdkProcess?.alertGlobalError(errorName, missing);
    }
    // The server's queue 1 becomes 3 here, behind the two building queues.
    this.m_mapData.set(techID, {
      techID,
      techLevel,
      upEndtime,
      upMaxTime: next ? fullTime({ techID, techLevel }) : 0,
      queueIdx: info.upgradeQueue + QUEUES_BEFORE,
    });
  }

  private announce({ techId, techLv, addProsperity }: TechInfo): void {
    const lines = splitList(TemplateReader.getTechProgress(techId, techLv)?.text);
    if (num(addProsperity) > 0) lines.push(TemplateReader.getLanguageById2(Text.PROSPERITY_GAINED, num(addProsperity)));
    if (lines.length)
      CommonLabelController.addController({
        strConName: 'Com_FloatText',
        strTxName: 'fadeIn',
        x: this.m_nTipX,
        y: this.m_nTipY,
        mapParam: { aryItem: lines.map((des) => ({ des, moveType: 0 })) },
      });
    // Independent of the floating text: the event is sent even if there were no lines to show. The
    // new level is already stored at this point.
    const academy = BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY);
    if (academy && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM))
      GameEventManager.event(GameEventType.BOOM_UPDATE, { landID: academy.landID });
  }

  /**
   * Returns the stored entry itself, but for an unknown technology a new object that is not put
   * into the map, so changes to that one are lost.
   */
  getTech(techID: number): Tech {
    return (
      this.m_mapData.get(techID) ?? {
        techID,
        techLevel: 0,
        upEndtime: 0,
        upMaxTime: 0,
        queueIdx: QUEUES_BEFORE,
      }
    );
  }

  getTechLevel(techID: number): number {
    return this.getTech(techID).techLevel;
  }

  // Running research

  getTechUplevelNeedTime(techID: number): number {
    const { upEndtime } = this.getTech(techID);
    // An end time of 1000 at server time 940 gives 60. Once the end has passed, the result stays 0
    // until the server reports the new level.
    return upEndtime ? Math.max(upEndtime - CharData.time, 0) : 0;
  }

  getTechUplevelStampTime(techID: number): number {
    return this.getTech(techID).upEndtime;
  }

  getTechUplevelMaxTime(techID: number): number {
    return this.getTech(techID).upMaxTime;
  }

  isTechUplevelFree(techID: number): boolean {
    // No running research also means 0 seconds left, which passes this test too, so callers need
    // to know that one is running.
    return this.getTechUplevelNeedTime(techID) <= numberSetting(Setting.FREE_RESEARCH_SECONDS);
  }

  /** Running research by slot of the queue strip; -1 for none. The first two slots belong to construction. */
  getTechQueueIdx(): (Tech | -1)[] {
    // Slots count from 0 but `queueIdx` from 1, so the research with `queueIdx` 3 appears in slot
    // 2.
    return [0, 1, 2, 3].map(
      (slot) => [...this.m_mapData.values()].find((tech) => tech.upEndtime && tech.queueIdx === slot + 1) ?? -1,
    );
  }

  // Technology trees

  getTechTreeRoot(): number[] {
    // Trees and their technologies share one template table; `root` 1 marks the trees.
    return TemplateReader.getTemplateArray(TemplateReader.TECH_TREE)
      .filter((row) => row.root === 1)
      .map((row) => row.id);
  }

  getTechTree(root: number): TreeTech[] {
    const tree: TreeTech[] = [];
    for (let layer = 1; layer <= LAYERS; layer++) {
      // Ids are composed of tree, layer and place: tree 3, layer 2, place 4 is 30204. The first
      // gap ends a layer, and a layer without place 1 ends the tree, so the template ids must be
      // continuous.
      const first = 10000 * root + 100 * layer;
      if (!treeRow(first + 1)) break;
      for (let place = 1; place <= PLACES; place++) {
        const row = treeRow(first + place);
        if (!row) break;
        const techID = first + place;
        tree.push({ layer, techID, techLevel: this.getTechLevel(techID), techMaxLevel: row.level });
      }
    }
    return tree;
  }

  getTechPercent(root: number): number {
    const tree = this.getTechTree(root);
    // Weighs by levels, not by technologies: level 3 of 5 and level 0 of 5 count as 3 of 10.
    return treePercent(
      tree.reduce((sum, { techLevel }) => sum + techLevel, 0),
      tree.reduce((sum, { techMaxLevel }) => sum + techMaxLevel, 0),
    );
  }

  getTechProgress(root: number): number {
    return this.getTechPercent(root) / 100;
  }

  getTechStarLevel(root: number): number {
    return treeStars(this.getTechPercent(root));
  }

  getTechPower(root = 0): number {
    // Values from 100 up are technology ids, smaller ones are trees, and 0 means all trees. Ids
    // from `getTechTree` start at 10101, so the call below recurses just one step.
    if (root >= 100) return TemplateReader.getTechProgress(root, this.getTechLevel(root))?.power ?? 0;
    return (root ? [root] : this.getTechTreeRoot())
      .flatMap((id) => this.getTechTree(id))
      .reduce((sum, { techID }) => sum + this.getTechPower(techID), 0);
  }

  // Bonuses by technologies

  decodeTechProgressParam(
    techID: number,
    level: number,
  ): { type?: string; percentageValue?: number; fixedValue?: number } {
    const param = TemplateReader.getTechProgress(techID, level)?.techParam;
    // Drops everything up to the first colon; without a colon the whole text is read. Only the
    // first property counts.
    const prop = param ? readProps(param.slice(param.indexOf(':') + 1))[0] : undefined;
    return prop ? { type: prop.key, percentageValue: prop.share, fixedValue: prop.flat } : {};
  }

  getPropertySPercentageValue(key: string): number {
    return this.sum(key, 'percentageValue');
  }

  getPropertySFixedValue(key: string): number {
    return this.sum(key, 'fixedValue');
  }

  private sum(key: string, field: 'percentageValue' | 'fixedValue'): number {
    // Counts reached levels only, so a running research adds nothing for its next level.
    // Technologies without a parameter contribute 0.
    return [...this.m_mapData.values()]
      .map(({ techID, techLevel }) => this.decodeTechProgressParam(techID, techLevel))
      .reduce((sum, param) => sum + (param.type === key ? (param[field] ?? 0) : 0), 0);
  }
}
