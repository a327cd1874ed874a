import { ResConfig } from '../../core/ResConfig';
import { Side } from '../../worldmap/cityRules';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import type { Messages } from '../../generated/proto/messages';
import type { Reply } from '../../proto/Proto';
import { copyOf } from '../../proto/codec';
import { CityWarGroupData } from './CityWarGroupData';
import { GroupLineData } from './GroupLineData';
import { Party } from './lineRules';

export const LINES = [0, 1, 2] as const;

type Entered = Reply<'ProtoCityWar_CityWarEnterReq'>;

/** Values of `CityWarData.guideState`. The tutorial has a war that the client simulates without the server. */
export enum TutorialWar {
  /** The war is real: the server runs it. */
  NONE,
  /** The client simulates the war, and the player has not chosen his group yet. */
  WAITING,
  /** The client simulates the war, and the player's group is in the battle. */
  RUNNING,
}

/** Effect that the war scene shows for a used skill. */
export enum SkillEffect {
  /** Shows on each battle line how many groups have joined the attackers. */
  RESERVES = 2,
  /** Plays an animation over every group of the legion that has used the skill. */
  CHEER,
}

const DEFAULT_BACKGROUND = 1;

/** The picture of the battlefield of a city. `cid`: country of the city, 0 if it has none. */
export const battlefieldPicture = ({ cid }: Pick<CityWarData, 'cid'>): string =>
  ResConfig.getCityWarBG(cid || DEFAULT_BACKGROUND);

/** The pictures of the attackers' camp and of the city, each in the colour of its side. */
export function picturesOfSides({ cid }: Pick<CityWarData, 'cid'>, areDefendersBlue: boolean) {
  const [attackers, defenders] = areDefendersBlue ? ['red', 'blue'] : ['blue', 'red'];
  return {
    camp: `res/bg/CityWar/camp_${attackers}.webp`,
    city: `res/bg/CityWar/city_${cid || DEFAULT_BACKGROUND}_${defenders}.webp`,
  };
}

/**
 * Data of the city war that the player has opened. A city has three battle lines. For each line and side, some groups are on
 * the field (`groupDataArr`), and others wait to enter the line (`atkLines`, `defLines`).
 *
 * `data` loads the war. Afterwards `CityWarLogic` changes the object with
 * each message of the server, or `CityWarSim` in the tutorial.
 */
export class CityWarData {
  // From the server. The names are those of its message, which `data` copies.
  cityId = 0;
  /** `WarType`: 1 war of a legion, 2 attack by NPCs. */
  warType = 0;
  /** The player's side: 1 attacks, 2 defends, 0 takes no part. */
  myType = 0;
  /** Server time in seconds at which the next phase begins. */
  timeLeft = 0;
  /** Server time in seconds at which the battle ends; -1 while attackers are on the field. */
  batEndTime = 0;
  /** Groups that each side has left: attackers, defenders of players, and the city's own defenders. */
  atkLeft = 0;
  defLeft = 0;
  defNpcLeft = 0;
  /** Groups of NPCs with which each side has begun. */
  defTotalNpc = 0;
  atkTotalNpc = 0;
  /** Names and emblems of the legions on both sides. */
  atkName = '';
  defName = '-1';
  atkIcon = 0;
  defIcon = 0;
  /** The side (`Party`) that moves first on each line, joined by ","; `lineFirstAtkArr` has the present ones. */
  lineFirstAtk = '-1';
  /** Two values that the client does not use. */
  lineCantMove = '-1';
  deadNum = 0;
  /** Server time in seconds at which the player's legion was last called to this war. */
  lastMassTime = 0;
  /** Skills that legions have used in this war, with their bonuses, by legion. */
  cityTech: Record<string, Messages['ProtoCityWar.CityTech']> = {};

  // From the client
  /** Id of an attacking army of NPCs, and the reward for beating it. */
  atkReward = '';
  atkNpcId = 0;
  guideState = TutorialWar.NONE;
  /** Whether the battle is over. */
  end = false;
  /** Whether the battle has begun, according to the state of the city. */
  hasBegun = false;
  /** The groups on the field, of both sides. */
  groupDataArr: CityWarGroupData[] = [];
  /** The groups that wait to enter each line: `atkLines` and `defLines` list these six. */
  readonly atkGroupData1 = new GroupLineData();
  readonly atkGroupData2 = new GroupLineData();
  readonly atkGroupData3 = new GroupLineData();
  readonly defGroupData1 = new GroupLineData();
  readonly defGroupData2 = new GroupLineData();
  readonly defGroupData3 = new GroupLineData();
  readonly atkLines = [this.atkGroupData1, this.atkGroupData2, this.atkGroupData3];
  readonly defLines = [this.defGroupData1, this.defGroupData2, this.defGroupData3];
  /** The side that moves first on each line. After a fight, it is the winner's. */
  lineFirstAtkArr: (string | number)[] = [];
  /** Not used by the client. */
  lineCantMoveArr: string[] = [];
  /** The groups of each line in the order in which they move. */
  lineOrders: CityWarGroupData[][] = [[], [], []];
  /** From the table row of the city. `cid`: its country. */
  cityName = '';
  cityBuff = '';
  cid = 0;

  /** Loads the reply of the server. The object is reused for the next war, so fields that the reply lacks are reset. */
  set data(reply: Entered) {
    this.atkReward = '';
    this.atkNpcId = 0;
    this.guideState = TutorialWar.NONE;
    this.end = this.hasBegun = false;
    Object.assign(this, { groupDataArr: [], lineCantMoveArr: [], lineFirstAtkArr: reply.lineFirstAtk.split(',') });
    const { groups, atkGroupline1, atkGroupline2, atkGroupline3, defGroupline1, defGroupline2, defGroupline3, ...war } =
      copyOf(reply);
    Object.assign(this, war);
    [atkGroupline1, atkGroupline2, atkGroupline3].forEach((text, i) => (this.atkLines[i].data = text));
    [defGroupline1, defGroupline2, defGroupline3].forEach((text, i) => (this.defLines[i].data = text));
    for (const text of groups) this.addGroup(CityWarGroupData.of(text));
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, this.cityId);
    if (row) {
      this.cityName = row.name;
      this.cityBuff = row.buff;
      this.cid = row.cid;
    }
  }

  /**
   * Updates the skills that legions use in this war. `cityTech` may contain only the legion that has just used a skill,
   * so the skills of other legions are kept.
   */
  updateSkills(cityTech: CityWarData['cityTech']): void {
    this.cityTech = { ...this.cityTech, ...cityTech };
  }

  /**
   * Bonus to an attribute that a legion's skills give in this war: in hundredths of a percent (`percentageValue`), and
   * as a number. `key`: name of the attribute. The bonuses of a legion have the form "attribute_percentage_number,…".
   */
  getCityTechProp(legionId: number | string, key: string): { percentageValue: number; fixedValue: number } {
    const sum = { percentageValue: 0, fixedValue: 0 };
    for (const bonus of splitList(this.cityTech[legionId]?.prop)) {
      const [attribute, percentage, fixed] = bonus.split('_');
      if (attribute !== key) continue;
      sum.percentageValue += Number(percentage) || 0;
      sum.fixedValue += Number(fixed) || 0;
    }
    return sum;
  }

  // Groups that wait to enter a battle line

  /** A group of the player has joined a side, and waits to enter a battle line. `look`: ids of its pictures. */
  addWaitLine(side: number, line: number, groupUid: number | string, look: string): void {
    this.myType = side;
    const waiting = (side === Side.ATTACK ? this.atkLines : this.defLines)[line];
    if (waiting) waiting.addGroup([String(groupUid), look]);
    else report(`CityWarData addLine Error ${side} ${line} ${groupUid} ${look}`);
  }

  /** Removes a waiting group of the player from all lines. Side and line are not needed. */
  removeWaitLine(_side: number, _line: number, groupUid: number | string): void {
    for (const line of [...this.atkLines, ...this.defLines]) line.removeGroup(groupUid);
  }

  /** Removes all waiting groups of the player. `side`: his side from now on. */
  retreat(side: number): void {
    this.myType = side;
    for (const line of [...this.atkLines, ...this.defLines]) {
      line.myGroup = [];
      line.icon = '';
    }
  }

  /** Divides an arriving NPC army among the three lines; the last line gets the remainder. */
  lineUpAttackers(): void {
    const third = Math.floor(this.atkTotalNpc / 3);
    const remainder = this.atkTotalNpc - 2 * third;
    this.atkLeft = this.atkTotalNpc;
    this.atkLines.forEach((line, i) => line.setnum(i < 2 ? third : remainder));
  }

  /** Whether groups of the player wait on a side: on that of the attackers, or of the defenders. */
  isMyWaitGroup(attacks: boolean): boolean {
    return (attacks ? this.atkLines : this.defLines).some(({ myGroup }) => myGroup.length > 0);
  }

  /** Always true, even before the battle, which `hasBegun` reports. */
  isInBattle(): boolean {
    return true;
  }

  // Groups on the battle lines

  getGroup(uid: number | string): CityWarGroupData | undefined {
    return this.groupDataArr.find((group) => Number(group.uId) === Number(uid));
  }

  /** Adds a group, or replaces it if it is already there. */
  addGroup(group: CityWarGroupData): void {
    this.removeGroup(group.uId);
    group.prop.atk = this.getCityTechProp(group.legionId, 'atk');
    this.groupDataArr.push(group);
    if (group.party === Party.ATTACK) this.batEndTime = -1;
  }

  removeGroup(uid: number | string): void {
    const at = this.groupDataArr.findIndex((group) => Number(group.uId) === Number(uid));
    if (at >= 0) this.groupDataArr.splice(at, 1);
  }

  /** Any group of a legion on one side. */
  getSameLegion(legionId: number, party: number): CityWarGroupData | undefined {
    return this.groupDataArr.find((group) => group.legionId === legionId && group.party === party);
  }
}
