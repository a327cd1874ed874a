import { ManageBasis } from '../core/ManageBasis';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';

type Couple = RowOf<typeof TemplateReader.COUPLE_HERO>;
const NONE = -1;
/** The first two tabs show sets of heroes. */
const MISSIONS_TAB = 2;
/** Value of a mission's `state`. */
const MISSION_CLAIMED = 1;
/** Value of `type` in a reply. The other value means a reward box. */
const MISSION_REWARD = 1;

/** State of the hero couples event: the registered heroes, the missions, and the reward boxes for points. */
export class ActivityHeroCoupleData {
  private static _inst: ActivityHeroCoupleData | null = null;

  static get inst(): ActivityHeroCoupleData {
    return (ActivityHeroCoupleData._inst ??= new ActivityHeroCoupleData());
  }

  /** Whether the server has sent the state of the event. */
  initInfo = false;
  /** Ids of the heroes that the player has registered, by the id of their set (heroes who belong together). */
  CoupleInfoMap: Record<string, string[]> = {};
  /** Ids of the complete sets of heroes for which the player has claimed the reward. */
  ExtraRewardMap: Record<string, boolean> = {};
  CoepleMission: Record<string, Messages['ProtoActivity.CoupleMission']> = {};
  ReceivedBoxID: Record<string, boolean> = {};
  score = 0;
  readonly CoupleAimTMArr = [...TemplateReader.getTemplateArray(TemplateReader.COUPLE_AIM)];
  readonly CoupleRewardsTMArr = [...TemplateReader.getTemplateArray(TemplateReader.COUPLE_REWARDS)].sort(
    (a, b) => a.cost - b.cost,
  );

  receiveLogin(): void {}

  clearData(): void {
    this.initInfo = false;
    this.score = 0;
    this.CoepleMission = {};
    this.ReceivedBoxID = {};
    this.storeSets({}, []);
  }

  /** `registered` are the ids of heroes by set, "id,id". `complete` are the sets whose reward is claimed. */
  private storeSets(registered: Record<number, string>, complete: readonly number[]): void {
    this.CoupleInfoMap = Object.fromEntries(Object.entries(registered).map(([id, heroes]) => [id, splitList(heroes)]));
    this.ExtraRewardMap = Object.fromEntries(complete.map((id) => [id, true]));
  }

  /** Stores the whole state of the event. */
  setData({ lol, mission, score, boxid, extraReward }: Reply<'ProtoActivity_ActivityGetLOLMsgReq'>): void {
    this.initInfo = true;
    this.storeSets(lol, extraReward);
    this.CoepleMission = Object.fromEntries(mission.map((progress) => [progress.id, progress]));
    this.ReceivedBoxID = Object.fromEntries(boxid.map((id) => [id, true]));
    this.score = score;
  }

  /** Called after the player has registered a hero or claimed the reward of a complete set. */
  setLOLRewardData({ lol, score, extraReward }: Reply<'ProtoActivity_ActivityGetLOLRewardReq'>): void {
    this.storeSets(lol, extraReward);
    this.score = score;
  }

  /** Called after the player has claimed a mission or a reward box. */
  setMissionRewardData({ type, id, score }: Reply<'ProtoActivity_ActivityGetLOLMissionRewardReq'>): void {
    if (type !== MISSION_REWARD) this.ReceivedBoxID[id] = true;
    else if (this.CoepleMission[id]) this.CoepleMission[id].state = MISSION_CLAIMED;
    this.score = score;
  }

  /** The sets of heroes that a tab shows. */
  getHeroCoupleByType(tab: number): Couple[] {
    return TemplateReader.getTemplateArray(TemplateReader.COUPLE_HERO).filter(({ type }) => type === tab + 1);
  }

  /** Index of the first entry in a tab with a reward to claim, or -1. */
  getRedPointByType(tab: number): number {
    if (!this.initInfo) return NONE;
    if (tab === MISSIONS_TAB) return this.CoupleAimTMArr.findIndex((mission) => this.isMissionDone(mission));
    return this.getHeroCoupleByType(tab).findIndex((couple) => this.hasReward(couple));
  }

  /** Whether a mission is done and its reward not claimed yet. */
  private isMissionDone({ id, type }: RowOf<typeof TemplateReader.COUPLE_AIM>): boolean {
    const progress = this.CoepleMission[id];
    const [goal] = type.split(',');
    return progress?.state !== MISSION_CLAIMED && Number(progress?.reachNum ?? 0) >= Number(goal);
  }

  /** Whether the player can register a hero of this set, or claim the reward for the complete set. */
  private hasReward({ id, hero }: Couple): boolean {
    const heroesOfSet = splitList(hero);
    const ownedHeroes = heroesOfSet.filter((heroId) => ManageBasis.classes.HeroData.getHero()[Number(heroId)]);
    const registered = this.CoupleInfoMap[id] ?? [];
    const canRegister = ownedHeroes.some((heroId) => !registered.includes(heroId));
    const isComplete = ownedHeroes.length === heroesOfSet.length;
    return canRegister || (isComplete && !this.ExtraRewardMap[id]);
  }

  /** Whether there is anything to claim in the event. */
  isRedPoint(): boolean {
    if (!this.initInfo) return false;
    const hasBox = this.CoupleRewardsTMArr.some(({ id, cost }) => cost <= this.score && !this.ReceivedBoxID[id]);
    return hasBox || [0, 1, MISSIONS_TAB].some((tab) => this.getRedPointByType(tab) !== NONE);
  }
}
