import type { TableFiles } from '../../core/TableRows';
import type { BattleBuffData } from './BattleBuffData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import type { BuffPlayData } from './BuffPlayData';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';

/** Values by name: a table row whose columns are not known, or the properties of a unit that tables name. */
export type Row = Record<string, any>;
/** A row of the table with this file name, such as "Skill". */
export type TableRow<Name extends keyof TableFiles> = TableFiles[Name];
/** A row of the skills of heroes or of soldiers. */
export type SkillRow = TableRow<'Skill' | 'ArmySkill'>;

/** A table as it is stored: column names, and rows of cells in their order. */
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

/** Ids that may need 64 bits are decimal texts; all other values are numbers. */
export interface HeroBattleInfo {
  heroUid?: string;
  defId: number;
  lv?: number;
  star?: number;
  rank?: number;
  talent?: number;
  /** Levels by skill id. */
  skill?: Record<string, number>;
  /** Values by attribute name. */
  props?: Record<string, number>;
  avgSkLv?: number;
  power?: number;
  name?: string;
  isChief?: number;
  /** Quality of the unit. 0 means that the quality in the unit's template is used. */
  qua?: number;
  battleBaseProps?: Record<string, number>;
}

export interface CampaignHeroAndArmyInfo {
  heroInfo: HeroBattleInfo;
  armyInfo?: HeroBattleInfo;
  /** Place in the formation, 1 to 6. */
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
  /** Special units (mount, weapon, drum, equipment, king) by unit type. */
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

/** All data that a battle needs besides the tables. */
export interface BattleSetup {
  type: number;
  instId?: number;
  /** Whole numbers from 0 to 9999; the first 50 are used in a cycle. */
  rands: number[];
  atkInfos: CampaignHeroAndArmyInfo[];
  defInfos: CampaignHeroAndArmyInfo[];
  mapId?: number;
  /** Data of each side besides its units, with one entry for each wave. */
  atkBaseArr: CampaignBatBaseInfo[];
  defBaseArr: CampaignBatBaseInfo[];
  groupInfo?: CampaignGroupInfo;
  mask?: string;
  battleStr?: string;
  limitif?: number;
  oriPlayer?: string;
}

/** Device settings. A battle copies them at its start, so that later changes have no effect on it. */
export interface BattleOptions {
  /** Leaves out followers (soldiers that are only shown) and their simulator, which are only needed on a screen. */
  isServer?: boolean;
  /** Number of soldiers shown in a group, including the main unit. */
  figures?: number;
  /** False halves the size of the map. Two runs of a battle only agree if they use the same value. */
  displayHd?: boolean;
  /** Units stop behind allies in their way. Must be off if the server has to get the same outcome. */
  displayBlock?: boolean;
}

/** Shows a battle. These methods must not change the battle or use up its random numbers. */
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
  /** No steps run until `doCskillContinue` of the controller is called. */
  playTeamSkill(
    controller: BattleProcessControler,
    units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    hpchange: number,
    kind: string,
  ): void;
  playRevive(unit: BattleUnitData): void;
  /** Must call `done` exactly once: immediately if `quickEnd` is set, otherwise after the end has been shown. */
  playBattleEnd(quickEnd: boolean, newWave: boolean, done: () => void): void;
  jumpBattleToEnd(): void;
}

/** A cell of a parsed parameter text: a text, a number that grew with the level, or a list of fields. */
export type Param = string | number | string[];

/** Additional data of an event for the skills that it triggers. */
export type TriggerExt =
  | number
  | BattleUnitData[]
  | BattleSkillData
  | BattleBuffData
  | { key: string; connetKey?: string }
  | { organizer?: BattleUnitData }
  | undefined;
