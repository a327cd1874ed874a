import type { RowOf, TemplateReader } from '../../core/TemplateReader';

export type ArmyRow = RowOf<typeof TemplateReader.ARMY>;

/** A troop type: the player's own record, or one made from the table if he does not own it. */
export class ArmyClassData {
  id = 0;
  /** 0 if the player does not own the troop type. */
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
  /** Skill id of each slot. */
  skills: number[] = [];
  /** Template id of the hero who leads these troops, 0 for none. */
  ithero = 0;
  power = 2333;
  wakeSite = 0;
  prop: Record<string, number> = {};
  armyData: Partial<ArmyRow> = {};
  /**
   * Id of the last activated site (upgrade step) in each of the four supports, by the number of the support from 1 to
   * 4.
   */
  talentSite: number[] = [];
  phantomInfo: string[] = [];
  aryPhantomCards: object[] = [];
}
