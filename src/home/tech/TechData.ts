import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { readProps } from '../../core/readProps';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import { CharData } from '../../player/CharData';
import { DURATION, PropertySLogic } from '../../player/PropertySLogic';
import type { Reply } from '../../proto/Proto';
import { BuildData } from '../BuildData';
import { FIRST_RESEARCH_SLOT, NO_RESEARCH } from './techRules';
import { TechTrees } from './TechTrees';
import { BuildingId } from '../BuildingId';
import { showGains } from '../city/floatTexts';

export type TechInfo = NonNullable<Reply<'ProtoManor_ManorGetOneTechInfoReq'>['manorTechInfo']>;

export interface Tech {
  techID: number;
  techLevel: number;
  /** End of the running research in server seconds; 0 if none is running. */
  upEndtime: number;
  /** Seconds that the running research takes from its start to its end. */
  upMaxTime: number;
  /** Number of its slot in the queue strip, from 1. The first two slots belong to construction. */
  queueIdx: number;
}

/** Seconds that the next level of a technology takes, with the player's bonuses. */
const fullTime = ({ techID, techLevel }: Pick<Tech, 'techID' | 'techLevel'>): number =>
  PropertySLogic.getTechAttr(techID, DURATION, TemplateReader.getTechProgress(techID, techLevel + 1)?.costTime ?? 0);

/**
 * The player's technologies, their running research and their bonuses. `init` stores them after the login, and
 * `updateData` each one that changes later. `TechTrees` has the trees that the technologies form.
 */
export class TechData extends TechTrees {
  readonly m_mapData = new Map<number, Tech>();
  /** Stage position of the floating text for a new level. The window of a technology sets it when it opens. */
  m_nTipX = stage.width / 2;
  m_nTipY = stage.height / 2;

  init(infos: readonly TechInfo[]): void {
    for (const info of infos) this.store(info, 'TechData_init');
  }

  /** Stores a technology that has changed on the server, and announces a new level. */
  updateData(info: TechInfo): void {
    const previousLevel = this.getTechLevel(info.techId);
    this.store(info, 'TechData_updateData');
    if (info.techLv > previousLevel) this.announce(info);
  }

  /** Computes the durations of running research again, because bonuses that shorten it arrive later. */
  updateMaxTimes(): void {
    for (const tech of this.m_mapData.values()) if (tech.upEndtime) tech.upMaxTime = fullTime(tech);
  }

  /** Stores a technology. Reports an error if the tables lack the level that is being researched. */
  private store(info: TechInfo, errorName: string): void {
    const { techId: techID, techLv: techLevel } = info;
    const upEndtime = num(info.techUpGradeEndTime);
    const isRunning = upEndtime > 0;
    const hasNextLevel = isRunning && !!TemplateReader.getTechProgress(techID, techLevel + 1);
    if (isRunning && !hasNextLevel) {
      const missingLevel = `_playerUid:${CharData.playerUid}_techID:${techID}_techLevel:${techLevel + 1}`;
      report(errorName, missingLevel);
      ManageBasis.SdkProcess.alertGlobalError(errorName, missingLevel);
    }
    this.m_mapData.set(techID, {
      techID,
      techLevel,
      upEndtime,
      upMaxTime: hasNextLevel ? fullTime({ techID, techLevel }) : 0,
      queueIdx: info.upgradeQueue + FIRST_RESEARCH_SLOT,
    });
  }

  /** Shows the gains of a new level as floating text. In the city, stars fly from the academy. */
  private announce({ techId, techLv, addProsperity }: TechInfo): void {
    const gains = splitList(TemplateReader.getTechProgress(techId, techLv)?.text);
    const prosperity = num(addProsperity);
    if (prosperity > 0) gains.push(TemplateReader.getLanguageById2(Text.PROSPERITY_GAINED, prosperity));
    showGains(gains, { x: this.m_nTipX, y: this.m_nTipY });
    const academy = BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY);
    if (academy && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM))
      GameEventManager.event(GameEventType.BOOM_UPDATE, { landID: academy.landID });
  }

  /** A technology of the player. One that he has never researched has level 0. */
  getTech(techID: number): Tech {
    const neverResearched = { techID, techLevel: 0, upEndtime: 0, upMaxTime: 0, queueIdx: FIRST_RESEARCH_SLOT };
    return this.m_mapData.get(techID) ?? neverResearched;
  }

  getTechLevel(techID: number): number {
    return this.getTech(techID).techLevel;
  }

  // Running research

  /** Seconds until a research ends; 0 if it is not running. */
  getTechUplevelNeedTime(techID: number): number {
    const { upEndtime } = this.getTech(techID);
    return upEndtime ? Math.max(upEndtime - CharData.time, 0) : 0;
  }

  getTechUplevelStampTime(techID: number): number {
    return this.getTech(techID).upEndtime;
  }

  getTechUplevelMaxTime(techID: number): number {
    return this.getTech(techID).upMaxTime;
  }

  /** Whether so little time is left that the player can complete the research free of charge. */
  isTechUplevelFree(techID: number): boolean {
    return this.getTechUplevelNeedTime(techID) <= numberSetting(Setting.FREE_RESEARCH_SECONDS);
  }

  /** Running research by slot of the queue strip, from 0. The first two slots belong to construction. */
  getTechQueueIdx(): (Tech | typeof NO_RESEARCH)[] {
    const techs = [...this.m_mapData.values()];
    return [0, 1, 2, 3].map(
      // `queueIdx` is counted from 1.
      (slot) => techs.find((tech) => tech.upEndtime && tech.queueIdx === slot + 1) ?? NO_RESEARCH,
    );
  }

  // Bonuses by technologies

  /** The bonus that a level of a technology gives, such as 5 percent more production of wood. Its column `techParam` has the form "kind:bonus". */
  decodeTechProgressParam(
    techID: number,
    level: number,
  ): { type?: string; percentageValue?: number; fixedValue?: number } {
    const param = TemplateReader.getTechProgress(techID, level)?.techParam;
    const bonus = param ? readProps(param.slice(param.indexOf(':') + 1))[0] : undefined;
    return bonus ? { type: bonus.key, percentageValue: bonus.share, fixedValue: bonus.flat } : {};
  }

  /** The percentages and the absolute values of a bonus are added up over all technologies of the player. */
  getPropertySPercentageValue(key: string): number {
    return this.sum(key, 'percentageValue');
  }

  getPropertySFixedValue(key: string): number {
    return this.sum(key, 'fixedValue');
  }

  private sum(key: string, field: 'percentageValue' | 'fixedValue'): number {
    return [...this.m_mapData.values()]
      .map(({ techID, techLevel }) => this.decodeTechProgressParam(techID, techLevel))
      .reduce((sum, bonus) => sum + (bonus.type === key ? (bonus[field] ?? 0) : 0), 0);
  }
}
