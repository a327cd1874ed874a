import type { BattleBuffData } from './BattleBuffData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import type { BuffPlayData } from './BuffPlayData';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';

/** A row of a table by column names. */
export type Row = Record<string, any>;

/** A table as the archive holds it. */
export interface BattleTable {
  key: string[];
  data: unknown[][];
}

/** Tables by file name ("Hero", "Skill" …). */
export type BattleTables = Record<string, BattleTable>;

export interface BattleTableReader {
  getTemplateById(table: string, key: string | number): Row | undefined;
  getTemplateArray(table: string, filter?: Row): Row[];
}

/** Ids that may need 64 bits are decimal texts here, everything else is a number. */
export interface HeroBattleInfo {
  heroUid?: string;
  defId: number;
  lv?: number;
  star?: number;
  rank?: number;
  talent?: number;
  /** Skill id to level. */
  skill?: Record<string, number>;
  /** Attribute name to value. */
  props?: Record<string, number>;
  avgSkLv?: number;
  power?: number;
  name?: string;
  isChief?: number;
  /** 0: the quality of the template. */
  qua?: number;
  battleBaseProps?: Record<string, number>;
}

export interface CampaignHeroAndArmyInfo {
  heroInfo: HeroBattleInfo;
  armyInfo?: HeroBattleInfo;
  /** 1 to 6. */
  pos: number;
}

export interface CampaignBatBase {
  idStr: string;
  skills?: Record<string, number>;
  intMap?: Record<string, number>;
}

export interface CampaignBatBaseInfo {
  icon?: number;
  zhanguLv?: number;
  /** Damage to enemies per 10000; absent means full damage. */
  dmgRate?: number;
  isPlayer?: number;
  boomLv?: number;
  playerUid?: string;
  cardshow?: number;
  /** By unit type. */
  baseMap?: Record<string, CampaignBatBase>;
  speProps?: string;
  armyNum?: number;
  homeLv?: number;
}

export interface CampaignGroupInfo {
  atkLanArr?: number[];
  defLanArr?: number[];
  atkGroupNum: number[];
  defGroupNum: number[];
}

/** All that a battle needs to know beside the tables. */
export interface BattleSetup {
  type: number;
  instId?: number;
  /** Whole numbers from 0 to 9999; the first 50 are used in a cycle. */
  rands: number[];
  atkInfos: CampaignHeroAndArmyInfo[];
  defInfos: CampaignHeroAndArmyInfo[];
  mapId?: number;
  /** One record per wave. */
  atkBaseArr: CampaignBatBaseInfo[];
  defBaseArr: CampaignBatBaseInfo[];
  groupInfo?: CampaignGroupInfo;
  mask?: string;
  battleStr?: string;
  limitif?: number;
  oriPlayer?: string;
}

/** Settings of the device that a battle must not see change while it runs. */
export interface BattleOptions {
  /** No followers and no simulator for them: all that a run without a screen needs. */
  isServer?: boolean;
  /** Figures of a soldier group, the main unit included. */
  figures?: number;
  /** False halves the map. Both sides of a comparison must agree on it. */
  displayHd?: boolean;
  /** Units stop behind friends. Leave it off wherever the server must come to the same outcome. */
  displayBlock?: boolean;
}

/** What a presentation listens to. None of these may touch the battle or draw its random numbers. */
export interface BattlePlayControl {
  rush(): void;
  rushEnd(): void;
  playDieByIndex(index: string): void;
  syncPoint(): void;
  refreshSec(steps: number): void;
  playBuff(change: BuffPlayData): void;
  playPowerSkillPre(unit: BattleUnitData, skill: BattleSkillData): void;
  playSkill(unit: BattleUnitData, skill: BattleSkillData, cast: SkillProcData): void;
  playSkillAfter(unit: BattleUnitData, skill: BattleSkillData, hit: SkillPlayData): void;
  /** The battle stands still until `doCskillContinue` of the controller is called. */
  playTeamSkill(
    controller: BattleProcessControler,
    units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    hpchange: number,
    kind: string,
  ): void;
  playRevive(unit: BattleUnitData): void;
  /** `done` must be called once: at once when `quickEnd` is set, else after the end has been shown. */
  playBattleEnd(quickEnd: boolean, newWave: boolean, done: () => void): void;
  jumpBattleToEnd(): void;
}

/** A cell of a parsed parameter text: a text, a number that grew with the level, or a list of fields. */
export type Param = string | number | string[];

/** The free value that an event hands to the skills it triggers. */
export type TriggerExt =
  | number
  | BattleUnitData[]
  | BattleSkillData
  | BattleBuffData
  | { key: string; connetKey?: string }
  | { organizer?: BattleUnitData }
  | undefined;
