import type { RowOf, TemplateReader } from '../../core/TemplateReader';

export type ArmyRow = RowOf<typeof TemplateReader.ARMY>;

/** A troop type: the player's own, or what the table says of one that he lacks. */
export class ArmyClassData {
  id = 0;
  /** 0 while the player does not own it. */
  uid = 0;
  lv = 0;
  /** 0 not owned, 1 owned, 2 ready to be activated. */
  islock = 0;
  star = 0;
  patk = 0;
  pdef = 0;
  pmaxhp = 0;
  mcrit = 0;
  mhit = 0;
  quality = 0;
  job = 0;
  exp = 0;
  /** Skill of each slot. */
  skills: number[] = [];
  /** The hero whom it follows. */
  ithero = 0;
  power = 2333;
  wakeSite = 0;
  prop: Record<string, number> = {};
  armyData: Partial<ArmyRow> = {};
  /** Support reached on each root, from 1 to 4. */
  talentSite: number[] = [];
  phantomInfo: string[] = [];
  aryPhantomCards: object[] = [];
}
